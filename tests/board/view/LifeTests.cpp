#include "board/rules/EliminateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "framework/logging/HLog.h"
#include "tests/Times.h"
#include "tests/board/view/ShownBoard.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

using ZelFramework::Utility::HRandom;

/// Something on a board of normal pieces: in how many columns and rows, and how often it is hit. What covers several
/// grids is hit in one of them, of others each.
struct Life {
    std::string Name;
    std::string Cell;
    int Columns = 1, Rows = 1;
    int Hits = 1;
    std::string Goal = "normal1";
    std::string Middle = Cell;  ///< where that is another one
    int Wanted = 99;            ///< of the goal; what gives them away closes with the last one
    EliminateReason Reason = EliminateReason::Row;

    friend std::ostream& operator<<(std::ostream& pStream, const Life& pLife) { return pStream << pLife.Cell; }
};

const Life kLives[] = {
    {"barrelbomb", "barrelbomb4", 1, 1, 4, "barrelbomb1"},
    {"bird", "bird(2)", 3, 1, 1, "bird", "bird(3)"},
    {"bottle", "bottle2", 1, 1, 2, "bottle1"},
    {"bunny", "bunny(0,2)", 3, 1, 1, "bunny", "bunny(0,3)"},
    {"cabinet", "cabinet10", 2, 2, 3, "cabinet9"},
    {"camera", "camera", 1, 1, 3, "camera", "camera", 3},
    {"chain", "normal1 chain3", 2, 1, 3, "chain1"},
    {"cloud", "normal1 cloud1(1,1)", 3, 1, 1, "cloud1", "normal2 cloud1(2,1)"},
    {"coco", "coco2", 1, 1, 2, "coco1"},
    {"coin", "coin", 1, 1, 1, "coin"},
    {"crab", "crab4(1)", 3, 1, 4, "crab1", "crab4"},
    {"divinghelmet", "divinghelmet", 1, 1, 3, "divinghelmet"},
    {"dolphin", "dolphin3(0,1)", 2, 1, 3, "dolphin1"},
    {"footcloth", "row footcloth", 1, 2, 1, "footcloth"},
    {"ice", "ice2", 3, 2, 2, "ice1"},
    {"jelly", "normal1 jelly4(1)", 3, 2, 4, "jelly1"},
    {"jellyfish", "jellyfish6(1234,1)", 3, 3, 6, "jellyfish6"},
    {"jewelry", "jewelry3", 1, 1, 3, "jewelry"},
    {"lightbox", "lightbox8", 2, 2, 8, "lightbox8"},
    {"magicdove", "magicdove1", 1, 1, 2, "magicdove1", "magicdove1", 2},
    {"mermaid", "ice1 mermaid(1,1)", 2, 1, 1, "mermaid"},
    {"mole", "mole3", 1, 1, 3, "purplegrass1", "mole3", 3},
    {"nest", "nest4(1,1)", 2, 2, 4, "bird"},
    {"newcloud", "normal1 newcloud2", 3, 2, 2, "newcloud1"},
    {"parterre", "parterre5", 2, 2, 5, "parterre5"},
    {"persiennes", "any persiennes(2,3,normal1,24,1)", 3, 2, 4, "persiennes", "any persiennes(2,3,normal1,24,1)", 99,
     EliminateReason::Test},
    {"popcorn", "popcorn2", 1, 1, 2, "popcorn1"},
    {"popcornmachine", "popcornmachine3", 1, 1, 3, "popcorn1"},
    {"puffer", "puffer5(1)", 2, 2, 5, "puffer1"},
    {"punchstrengthtester", "punchstrengthtester4(0,1)", 3, 2, 4, "punchstrengthtester1"},
    {"purplegrass", "purplegrass2", 3, 2, 2, "purplegrass1"},
    {"rocket", "rocket6(4321,1)", 2, 2, 6, "rocket4"},
    {"sandwich", "sandwich2", 1, 1, 1, "sandwich1"},
    {"sharkcage", "sharkcage5", 2, 2, 5, "sharkcage5"},
    {"stamp", "stamp2", 2, 1, 2, "stampalbum", "normal1 stampalbum(1)", 1},
    {"suitcase", "suitcase3", 1, 1, 3, "jewelry"},
    {"sunflower", "sunflower4(2,1)", 4, 1, 2, "sunflower7"},
    {"sushi", "sushi2(1)", 3, 1, 2, "sushi2"},
    {"tile", "tile2", 3, 2, 2, "tile1"},
    {"tortoise", "tortoise", 1, 1, 1, "tortoise"},
    {"walrus", "walrus4", 1, 1, 4, "walrus1"},
    {"woodbox", "woodbox4", 1, 1, 4, "woodbox1"},
    {"woodboxred", "woodboxred3", 1, 1, 3, "woodboxred1"},
};

/// A strip of pictures, some beside each other in a row.
class Film {
public:
    static constexpr int Width = 400, Height = 400, InARow = 5;

    /// What is around the middle of the screen.
    void Add(const Engine::Texture& pScreen) {
        const std::vector<uint8_t> pixels = pScreen.ReadPixels();
        const int left = (pScreen.Width() - Width) / 2, bottom = (pScreen.Height() - Height) / 2;
        std::vector<uint8_t>& picture = mPictures.emplace_back();
        for (int y = 0; y < Height; ++y) {
            const auto row = pixels.begin() + 4 * ((bottom + y) * pScreen.Width() + left);
            picture.insert(picture.end(), row, row + 4 * Width);
        }
    }
    std::string ToPng() const {
        const int count = static_cast<int>(mPictures.size());
        const int rows = (count + InARow - 1) / InARow;
        const auto whole = Engine::Texture::Create(Width * std::min(count, InARow), Height * rows);
        for (int i = 0; i < count; ++i) {
            whole->Write(i % InARow * Width, (rows - 1 - i / InARow) * Height, Width - 4, Height - 4,
                         Cut(mPictures[static_cast<size_t>(i)]));
        }
        return whole->ToPng();
    }

private:
    /// A little smaller, so that a gap shows.
    static std::vector<uint8_t> Cut(const std::vector<uint8_t>& pPicture) {
        std::vector<uint8_t> result;
        for (int y = 0; y < Height - 4; ++y) {
            const auto row = pPicture.begin() + 4 * y * Width;
            result.insert(result.end(), row, row + 4 * (Width - 4));
        }
        return result;
    }
    std::vector<std::vector<uint8_t>> mPictures;
};

/// Every obstacle from the first moment to the last one. With the environment variable PICTURES its life can be looked
/// at in NAME.png in that folder, at the size of a phone: at rest, soon after each hit and a little later, and on its
/// way to the goal. KIND names one of them:
///
///     PICTURES=/tmp/look KIND=tile build/release/board_view_tests --gtest_filter=*Lives*
class Lives : public testing::TestWithParam<Life>, public ShownBoard {
protected:
    Lives() : ShownBoard(std::getenv("PICTURES")) { DrawsFrames = false; }
};

TEST_P(Lives, OfObstacles) {
    const Life& life = GetParam();
    constexpr int Size = 9;
    const int left = (Size - life.Columns) / 2, bottom = (Size - life.Rows) / 2;
    std::string rows;
    for (int row = Size - 1; row >= 0; --row) {
        rows += row == Size - 1 ? "\"" : ", \"";
        for (int column = 0; column < Size; ++column) {
            const bool isInside =
                column >= left && column < left + life.Columns && row >= bottom && row < bottom + life.Rows;
            const bool isMiddle = column == Size / 2 && row == Size / 2;
            rows += isInside ? isMiddle ? 'X' : 'x' : static_cast<char>('1' + (column + 2 * row) % 4);
        }
        rows += '"';
    }
    Open(R"~({"moves": 99, "colors": 4, "goals": [")~" + life.Goal + " " + std::to_string(life.Wanted) +
         R"~(", "normal5 1"], "legend": {"x": ")~" + life.Cell + R"~(", "X": ")~" + life.Middle +
         R"~(", "1": "normal1", "2": "normal2", "3": "normal3", "4": "normal4"}, "board": [)~" + rows + "]}");
    Env->LogicApi->InitCloudCtrls();
    const auto& goals = Env->Context.Get<GoalMgr>().Data;
    const int goal = goals.EntryAt(0).first;
    View->AddGoalPos(goal, {0.5f * static_cast<float>(Engine::Device::Get().ScreenWidth),
                            0.9f * static_cast<float>(Engine::Device::Get().ScreenHeight)});

    Film film;
    const auto look = [&](int pFrames) {
        Play(pFrames);
        if (std::getenv("PICTURES")) {
            Engine::Display::Draw();
            film.Add(Engine::Display::Screen());
        }
    };
    look(40);
    const GridPosition corner{Env->MinValidRow + bottom, Env->MinValidCol + left};
    for (int hit = 1; hit <= life.Hits; ++hit) {
        const int index = Env->EliminateApi->NextEliminateIndex();
        for (int i = 0; i < life.Columns * life.Rows; ++i) {
            Entity& grid = GridAt(corner + GridPosition{i / life.Columns, i % life.Columns});
            Env->EliminateApi->EliminateGrid(grid, {.Reason = life.Reason, .EliIndex = index});
        }
        look(8);
        look(14);
        if (hit == life.Hits) {
            for (const int frames : {16, 20, 20, 20, 20}) {
                look(frames);
            }
        }
        Play(60);
    }
    Play(300);
    EXPECT_EQ(life.Wanted + Game.Goals[goal], *goals.Find(goal)) << "all that was collected has arrived";
    const size_t live = View->GetPool().CountLive();
    View->GetPool().DespawnUnlinked();
    EXPECT_EQ(View->GetPool().CountLive(), live) << "nothing is left over";
    if (const char* folder = std::getenv("PICTURES")) {
        Engine::WriteFile(std::filesystem::path(folder) / (life.Name + ".png"), film.ToPng());
    }
}

std::vector<Life> Chosen() {
    std::vector<Life> lives(std::begin(kLives), std::end(kLives));
    if (const char* kind = std::getenv("KIND")) {
        std::erase_if(lives, [&](const Life& pLife) { return pLife.Name != kind; });
    }
    return lives;
}
INSTANTIATE_TEST_SUITE_P(All, Lives, testing::ValuesIn(Chosen()), [](const auto& pInfo) { return pInfo.param.Name; });

// ---- All of them together

/// Some kinds side by side, each in a place of its own, with pieces around them.
std::string MixedBoard(HRandom& pChance) {
    constexpr int Rows = 11, Columns = 9, Kinds = 12;
    std::vector<std::string> board(Rows, std::string(Columns, '*'));
    std::string legend;
    using Names = std::set<std::string>;
    Names goals, kinds = {pChance.GetInt(0, 2) ? "footcloth" : "mole"};  // never both: a mole's sand needs a bare floor
    for (char mark = 'a'; mark < 'a' + Kinds; ++mark) {
        const Life& life = kLives[pChance.GetInt(0, static_cast<int>(std::size(kLives)))];
        const int left = pChance.GetInt(0, Columns - life.Columns + 1), top = pChance.GetInt(0, Rows - life.Rows + 1);
        bool isFree = kinds.insert(life.Name).second;
        const auto each = [&](auto&& pVisit) {
            for (int i = 0; i < life.Columns * life.Rows; ++i) {
                pVisit(
                    board[static_cast<size_t>(top + i / life.Columns)][static_cast<size_t>(left + i % life.Columns)]);
            }
        };
        each([&](char pTaken) { isFree = isFree && pTaken == '*'; });
        if (!isFree) {
            continue;
        }
        each([&](char& pPlace) { pPlace = mark; });
        const char middle = static_cast<char>(mark - 'a' + 'A');
        board[static_cast<size_t>(top + life.Rows / 2)][static_cast<size_t>(left + life.Columns / 2)] = middle;
        goals.insert(life.Goal);
        legend += std::string(legend.empty() ? "" : ", ") + '"' + mark + "\": \"" + life.Cell + "\", \"" + middle +
                  "\": \"" + life.Middle + '"';
    }
    std::string wanted;
    for (const std::string& goal : goals) {
        wanted += (wanted.empty() ? "\"" : ", \"") + goal + " 99\"";
    }
    std::string rows;
    for (const std::string& row : board) {
        rows += (rows.empty() ? "\"" : ", \"") + row + '"';
    }
    return R"({"moves": 99, "colors": 4, "goals": [)" + wanted + R"(], "legend": {)" + legend + R"(}, "board": [)" +
           rows + "]}";
}

/// Played and hit at random, and left at any moment.
TEST(MixedBoards, ShowWhatIsThereAndNothingElse) {
    ShownBoard shown(false);
    shown.DrawsFrames = false;
    HRandom first(0);
    LevelOf(MixedBoard(first), "level");  // reads the tables
    ZelFramework::HLog::Setup({});
    std::string errors;
    const int listener = Engine::Log::AddListener([&](const Engine::LogEntry& pEntry) {
        if (pEntry.Level == Engine::LogLevel::Error) {
            errors.append(pEntry.Text).append("\n");
        }
    });
    const EliminateReason reasons[] = {EliminateReason::Row,    EliminateReason::Fly,  EliminateReason::ColorRound,
                                       EliminateReason::Hammer, EliminateReason::Bomb, EliminateReason::Test};
    for (int play = 0; play < Times(5); ++play) {
        HRandom chance(static_cast<uint64_t>(play));
        const std::string text = MixedBoard(chance);
        SCOPED_TRACE(std::to_string(play) + ": " + text);
        shown.Open(text);
        shown.Env->LogicApi->SetLevelState(LevelState::Before);
        for (int step = chance.GetInt(1, 40); step > 0; --step) {
            EcsEnv& env = *shown.Env;
            const GridPosition place(chance.GetInt(env.MinValidRow, env.MaxValidRow + 1),
                                     chance.GetInt(env.MinValidCol, env.MaxValidCol + 1));
            const int action = chance.GetInt(0, 9);
            if (action < 6) {
                env.EliminateApi->EliminateGrid(
                    shown.GridAt(place),
                    {.Reason = reasons[action], .EliIndex = env.EliminateApi->NextEliminateIndex()});
            } else if (const auto moves = env.HintApi->TryFindHints({.SingleProps = true}); !moves.empty()) {
                env.InputApi->ProcessOperation(moves[0].CurPos, moves[0].Dir);
            }
            if (chance.GetInt(0, 4) == 0) {
                shown.PlayInLongFrames(2, chance.GetInt(2, 33));
            } else {
                shown.Play(chance.GetInt(1, 60));
            }
            for (const Entity& entity : env.Context.Each<LogicView>()) {
                const IEliminateView* view = entity.Get<LogicView>().CellView;
                EXPECT_TRUE(!view || (view->HasSpawn() && view->Shown() == &entity));
            }
        }
        if (play % 4 == 0) {  // once all has come to rest
            shown.Play(900);
            const size_t live = shown.View->GetPool().CountLive();
            shown.View->GetPool().DespawnUnlinked();
            EXPECT_EQ(shown.View->GetPool().CountLive(), live);
        }
        shown.Close();
        EXPECT_EQ(shown.View->GetPool().CountLive(), 0u);
        ASSERT_EQ(errors, "");
        ASSERT_FALSE(testing::Test::HasFailure());
    }
    Engine::Log::RemoveListener(listener);
    ZelFramework::HLog::Dispose();
}

/// What is seen at rest, a line for each picture; moving parts may be anywhere in their clips.
std::multiset<std::string> Seen() {
    std::multiset<std::string> seen;
    for (const Engine::Renderer* renderer : Engine::Renderer::All()) {
        const auto* sprite = dynamic_cast<const Engine::SpriteRenderer*>(renderer);
        if (!sprite || !sprite->Visible || !sprite->Sprite || sprite->Color.a < 0.02f) {
            continue;
        }
        std::string path;
        const Engine::SceneObject* object = &sprite->Owner();
        for (; object->Parent() && object->Parent()->Parent(); object = object->Parent()) {
            path = "/" + object->Name + path;
        }
        const glm::vec3 place = object->Position();
        seen.insert(ZelFramework::Format("{0}{1} {2} {3}: {4} {5} {6} {7}", object->Name, path,
                                         std::lrint(10 * place.x), std::lrint(10 * place.y), sprite->Sprite->Name(),
                                         sprite->Order, static_cast<int>(sprite->Masking), sprite->Window != nullptr));
    }
    return seen;
}

/// A view that has shown other things before looks as a new one does. PLAYS says how many mixed boards are tried.
TEST(UsedViews, LookLikeNewOnes) {
    const char* plays = std::getenv("PLAYS");
    std::vector<std::pair<std::string, LevelData>> levels;
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() == ".json") {
            levels.emplace_back(file.path().stem(), ShippedLevel(file.path().stem()));
        }
    }
    for (int i = 0; i < (plays ? std::atoi(plays) : 10); ++i) {
        HRandom chance(static_cast<uint64_t>(i));
        const std::string text = MixedBoard(chance);
        levels.emplace_back(text, LevelOf(text, "mixed"));
    }
    std::ranges::sort(levels, {}, &std::pair<std::string, LevelData>::first);

    constexpr int Hits = 6, Rests = 2;
    const auto show = [](ShownBoard& pShown, const LevelData& pLevel) {
        std::vector<std::multiset<std::string>> pictures;
        Engine::Random::Seed(1);
        pShown.DrawsFrames = false;
        pShown.Open(pLevel);
        pShown.Env->LogicApi->SetLevelState(LevelState::Before);
        pShown.Play(300);
        pictures.push_back(Seen());
        HRandom chance(1);
        EcsEnv& env = *pShown.Env;
        for (int rest = 0; rest < Rests; ++rest) {
            for (int hit = 0; hit < Hits; ++hit) {
                const GridPosition place(chance.GetInt(env.MinValidRow, env.MaxValidRow + 1),
                                         chance.GetInt(env.MinValidCol, env.MaxValidCol + 1));
                if (Entity* grid = env.LogicApi->GetGrid(place)) {
                    env.EliminateApi->EliminateGrid(
                        *grid, {.Reason = EliminateReason::Row, .EliIndex = env.EliminateApi->NextEliminateIndex()});
                }
                pShown.Play(10);
            }
            pShown.Play(400);
            pictures.push_back(Seen());
        }
        pShown.Close();
        return pictures;
    };
    std::vector<std::vector<std::multiset<std::string>>> used;
    {
        ShownBoard shown(false);
        for (const auto& [name, level] : levels) {
            used.push_back(show(shown, level));
        }
    }
    for (size_t i = 0; i < levels.size(); ++i) {
        SCOPED_TRACE(levels[i].first);
        ShownBoard shown(false);
        const auto fresh = show(shown, levels[i].second);
        EXPECT_GT(fresh[0].size(), 100u);
        for (size_t rest = 0; rest < fresh.size(); ++rest) {
            std::vector<std::string> gone, more;
            std::ranges::set_difference(fresh[rest], used[i][rest], std::back_inserter(gone));
            std::ranges::set_difference(used[i][rest], fresh[rest], std::back_inserter(more));
            EXPECT_EQ(gone, more) << "at rest " << rest;
        }
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate

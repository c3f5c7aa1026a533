/*
 * Plays whole boards with their views and checks that the picture follows the rules and that no
 * view is left behind. One test hits each kind of obstacle until its hits are used up, one plays
 * random boards and leaves them midway, and one compares views that have been used before with new
 * ones. They open a level on a ShownBoard, advance it frame by frame and look at the pool of views
 * or at the visible sprites. Film collects cuts of the screen when pictures are asked for.
 */
#include "board/rules/EliminateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "framework/logging/HLog.h"
#include "tests/LogLines.h"
#include "tests/Times.h"
#include "tests/board/Kinds.h"
#include "tests/board/view/ShownBoard.h"

#include <gmock/gmock.h>

#include <regex>

namespace Tolvar::Eliminate {
namespace {

/// A strip of pictures, some beside each other in a row.
class Film {
public:
    static constexpr int Width = 400, Height = 400, InARow = 5;

    /// What is around the middle of the screen.
    void Add(const Engine::Texture& pScreen) {
        const std::vector<uint8_t> pixels = pScreen.ReadPixels();
        // The cut has to fit on the screen. With PICTURES the screen is 1080 by 1920, which gives
        // left 340 and bottom 760. Without it the width is 180 and left would be negative, so
        // look() adds pictures only when the variable is set.
        const int left = (pScreen.Width() - Width) / 2, bottom = (pScreen.Height() - Height) / 2;
        std::vector<uint8_t>& picture = mPictures.emplace_back();
        for (int y = 0; y < Height; ++y) {
            const auto row = pixels.begin() + 4 * ((bottom + y) * pScreen.Width() + left);
            picture.insert(picture.end(), row, row + 4 * Width);
        }
    }
    std::string ToPng() const {
        const int count = static_cast<int>(mPictures.size());
        // Rounds up, so that a row that is not full still gets its space: 8 pictures need (8 + 4)
        // / 5 = 2 rows.
        const int rows = (count + InARow - 1) / InARow;
        const auto whole = Engine::Texture::Create(Width * std::min(count, InARow), Height * rows);
        for (int i = 0; i < count; ++i) {
            // Heights count from the bottom, so the first picture goes into the highest row and
            // the strip reads like text. Of 8 pictures, number 7 lands at x 800 and y 0.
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
            // The source advances by the full 400 pixels a line although 396 are copied. The
            // result must have just the size that ToPng() passes to Write().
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
class Lives : public testing::TestWithParam<Kind>, public ShownBoard {
protected:
    // A display is opened only when pictures are wanted. Play() leaves drawing out, because look()
    // draws the few frames that are kept.
    Lives() : ShownBoard(std::getenv("PICTURES")) { DrawsFrames = false; }
};

TEST_P(Lives, OfObstacles) {
    const Kind& kind = GetParam();
    const Kind::Area& area = kind.Size;
    constexpr int Size = 9;
    // Centres the area, rounding down: 2 columns start at column 3 and 3 columns do as well.
    // Column 4 and row 4 are thus inside for any size from 1 to 9, and the area has exactly one
    // 'X'.
    const int left = (Size - area.Columns) / 2, bottom = (Size - area.Rows) / 2;
    std::string rows;
    for (int row = Size - 1; row >= 0; --row) {
        rows += row == Size - 1 ? "\"" : ", \"";
        for (int column = 0; column < Size; ++column) {
            const bool isInside =
                column >= left && column < left + area.Columns && row >= bottom && row < bottom + area.Rows;
            const bool isMiddle = column == Size / 2 && row == Size / 2;
            // The colour moves on by one along a row and by two up a column, so neighbours in
            // either direction differ and the surroundings hold no line of equal pieces at the
            // start.
            rows += isInside ? isMiddle ? 'X' : 'x' : static_cast<char>('1' + (column + 2 * row) % 4);
        }
        rows += '"';
    }
    // The second goal names a piece that is not among the surrounding ones, so collecting what the
    // kind gives does not by itself meet all goals.
    Open(R"~({"moves": 99, "colors": 4, "goals": [")~" + kind.Goal + " " + std::to_string(kind.Wanted) +
         R"~(", "normal5 1"], "legend": {"x": ")~" + kind.Cell + R"~(", "X": ")~" + kind.Middle +
         R"~(", "1": "normal1", "2": "normal2", "3": "normal3", "4": "normal4"}, "board": [)~" + rows + "]}");
    Env->LogicApi->InitCloudCtrls();
    const auto& goals = Env->Context.Get<GoalMgr>().Data;
    const int goal = goals.EntryAt(0).first;
    // Gives what is collected a place to fly to, in the middle near the top of the screen.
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
    for (int hit = 1; hit <= kind.Hits; ++hit) {
        // All grids of the area share one index within a hit, and the next hit takes a new one.
        // kind.Hits therefore counts passes over the whole area, not single grids.
        const int index = Env->EliminateApi->NextEliminateIndex();
        for (int i = 0; i < area.Columns * area.Rows; ++i) {
            // Walks the area row by row from its lower left: with 2 columns, i = 3 is row 1,
            // column 1.
            Entity& grid = GridAt(corner + GridPosition{i / area.Columns, i % area.Columns});
            Env->EliminateApi->EliminateGrid(grid, {.Reason = kind.Reason, .EliIndex = index});
        }
        look(8);
        look(14);
        if (hit == kind.Hits) {
            // Together with the two looks above, the last hit is seen 8, 22, 38, 58, 78, 98 and
            // 118 frames after it.
            for (const int frames : {16, 20, 20, 20, 20}) {
                look(frames);
            }
        }
        Play(60);
    }
    // Five more seconds let the last pieces reach the goal before anything is counted.
    Play(300);
    // The rules count a goal down when a piece is collected, the game when it has arrived. The
    // published amounts are negative: with 3 wanted and all 3 arrived, 3 + -3 equals the 0 that is
    // left.
    EXPECT_EQ(kind.Wanted + Game.Goals[goal], *goals.Find(goal)) << "all that was collected has arrived";
    const size_t live = View->GetPool().CountLive();
    // Takes back the views that nothing links to any more. An unchanged count means that there
    // were none.
    View->GetPool().DespawnUnlinked();
    EXPECT_EQ(View->GetPool().CountLive(), live) << "nothing is left over";
    if (const char* folder = std::getenv("PICTURES")) {
        Engine::WriteFile(std::filesystem::path(folder) / (kind.Name + ".png"), film.ToPng());
    }
}

std::vector<Kind> Chosen() {
    // Works on a copy, as SomeKinds() and other users need the full list.
    std::vector<Kind> kinds = Kinds;
    if (const char* chosen = std::getenv("KIND")) {
        std::erase_if(kinds, [&](const Kind& pKind) { return pKind.Name != chosen; });
    }
    return kinds;
}
// The name of a kind becomes part of the test's name, so it must be unique and consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(All, Lives, testing::ValuesIn(Chosen()), [](const auto& pInfo) { return pInfo.param.Name; });

// ---- All of them together

/// Some kinds side by side, each in a place of its own, with pieces around them.
std::string MixedBoard(HRandom& pChance) {
    // The choice of kinds and their placing draw from the same chance, so one seed gives the same
    // board again.
    KindsLevel level(11, 9);
    for (const Kind& kind : SomeKinds(12, pChance)) {
        level.Put(kind, pChance);
    }
    return level.Text();
}

/// Played and hit at random, and left at any moment.
TEST(MixedBoards, ShowWhatIsThereAndNothingElse) {
    ShownBoard shown(false);
    shown.DrawsFrames = false;
    HRandom first(0);
    LevelOf(MixedBoard(first), "level");  // reads the tables
    ZelFramework::HLog::Setup({});
    // Listens from here on; what was logged while the tables were read does not count.
    const Engine::LogLines errors(Engine::LogLevel::Error);
    const EliminateReason reasons[] = {EliminateReason::Row,    EliminateReason::Fly,  EliminateReason::ColorRound,
                                       EliminateReason::Hammer, EliminateReason::Bomb, EliminateReason::Test};
    // The number of the play is its seed, so a failing play can be repeated from the number in its
    // trace.
    for (int play = 0; play < Times(5); ++play) {
        HRandom chance(static_cast<uint64_t>(play));
        const std::string text = MixedBoard(chance);
        SCOPED_TRACE(std::to_string(play) + ": " + text);
        shown.Open(text);
        shown.Env->LogicApi->SetLevelState(LevelState::Before);
        // Between 1 and 39 steps, as the upper bound is left out. Most plays are closed while
        // things are still moving.
        for (int step = chance.GetInt(1, 40); step > 0; --step) {
            EcsEnv& env = *shown.Env;
            const GridPosition place(chance.GetInt(env.MinValidRow, env.MaxValidRow + 1),
                                     chance.GetInt(env.MinValidCol, env.MaxValidCol + 1));
            // 0 to 8: the first six pick a reason from the list above and hit a grid, the other
            // three make a hinted move if there is one. A longer list of reasons needs a larger
            // limit here and in the comparison below.
            const int action = chance.GetInt(0, 9);
            if (action < 6) {
                env.EliminateApi->EliminateGrid(
                    shown.GridAt(place),
                    {.Reason = reasons[action], .EliIndex = env.EliminateApi->NextEliminateIndex()});
            } else if (const auto moves = env.HintApi->TryFindHints({.SingleProps = true}); !moves.empty()) {
                env.InputApi->ProcessOperation(moves[0].CurPos, moves[0].Dir);
            }
            // One step in four runs as two long frames, in which the logic advances 2 to 32 times
            // before the views are updated once.
            if (chance.GetInt(0, 4) == 0) {
                shown.PlayInLongFrames(2, chance.GetInt(2, 33));
            } else {
                shown.Play(chance.GetInt(1, 60));
            }
            // The link must hold in both directions. A view that went back to the pool, or now
            // shows another entity, while this one still points to it, would be found here.
            for (const Entity& entity : env.Context.Each<LogicView>()) {
                const IEliminateView* view = entity.Get<LogicView>().CellView;
                EXPECT_TRUE(!view || (view->HasSpawn() && view->Shown() == &entity));
            }
        }
        // Views without a link may still be finishing a clip just after a hit, so the pool is
        // compared only after 15 seconds of rest. The other plays are closed at once, to test
        // leaving midway.
        if (play % 4 == 0) {  // once all has come to rest
            shown.Play(900);
            const size_t live = shown.View->GetPool().CountLive();
            shown.View->GetPool().DespawnUnlinked();
            EXPECT_EQ(shown.View->GetPool().CountLive(), live);
        }
        shown.Close();
        EXPECT_EQ(shown.View->GetPool().CountLive(), 0u);
        ASSERT_THAT(errors, testing::IsEmpty());
        // Stops at the first play that fails, since the next ones would go on with the same board
        // and pool.
        ASSERT_FALSE(testing::Test::HasFailure());
    }
    ZelFramework::HLog::Dispose();
}

/// What is seen at rest, a line for each picture; moving parts may be anywhere in their clips.
std::multiset<std::string> Seen() {
    // These pictures differ from run to run by chance alone, so their endings are replaced:
    // "sprite_elicell_photo_abc" becomes "sprite_elicell_photo_*".
    static const std::regex sChosenByChance("(sprite_elicell_(tile1|photo_))[a-z]+");
    std::multiset<std::string> seen;
    for (const Engine::Renderer* renderer : Engine::Renderer::All()) {
        const auto* sprite = dynamic_cast<const Engine::SpriteRenderer*>(renderer);
        // A sprite that is almost transparent counts as unseen, so the end of a fade does not
        // matter.
        if (!sprite || !sprite->Visible || !sprite->Sprite || sprite->Color.a < 0.02f) {
            continue;
        }
        std::string path;
        const Engine::SceneObject* object = &sprite->Owner();
        // Climbs to the object just below the root and gathers the names on the way. For
        // root/cell/body/eye it ends at cell with the path "/body/eye". The position is then taken
        // from cell, which keeps parts that move inside it out of the comparison.
        for (; object->Parent() && object->Parent()->Parent(); object = object->Parent()) {
            path = "/" + object->Name + path;
        }
        const glm::vec3 place = object->Position();
        const std::string picture = std::regex_replace(sprite->Sprite->Name(), sChosenByChance, "$1*");
        // Positions are rounded to tenths, so 1.04 and 0.98 both give 10. Equal lines are kept as
        // often as they occur, because a sprite shown twice is a difference too.
        seen.insert(ZelFramework::Format("{0}{1} {2} {3}: {4} {5} {6} {7}", object->Name, path,
                                         std::lrint(10 * place.x), std::lrint(10 * place.y), picture, sprite->Order,
                                         static_cast<int>(sprite->Masking), sprite->Window != nullptr));
    }
    return seen;
}

/// A view that has shown other things before looks as a new one does. With TIMES more mixed boards are tried.
TEST(UsedViews, LookLikeNewOnes) {
    std::vector<std::pair<std::string, LevelData>> levels;
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() == ".json") {
            levels.emplace_back(file.path().stem(), ShippedLevel(file.path().stem()));
        }
    }
    for (int i = 0; i < Times(10); ++i) {
        HRandom chance(static_cast<uint64_t>(i));
        const std::string text = MixedBoard(chance);
        levels.emplace_back(text, LevelOf(text, "mixed"));
    }
    // The order of a directory is not fixed, and what a used view has shown before depends on the
    // order of the levels.
    std::ranges::sort(levels, {}, &std::pair<std::string, LevelData>::first);

    constexpr int Hits = 6, Rests = 2;
    const auto show = [](ShownBoard& pShown, const LevelData& pLevel) {
        std::vector<std::multiset<std::string>> pictures;
        // Both runs of a level start from the same seeds, here and for the hits below, so that
        // only the history of the views can tell them apart.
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
                // Some places have no grid. Their numbers are drawn all the same, so both runs
                // stay in step.
                if (Entity* grid = env.LogicApi->GetGrid(place)) {
                    env.EliminateApi->EliminateGrid(
                        *grid, {.Reason = EliminateReason::Row, .EliIndex = env.EliminateApi->NextEliminateIndex()});
                }
                pShown.Play(10);
            }
            pShown.Play(400);
            // One picture before the hits and one after each round of six make three for a level.
            pictures.push_back(Seen());
        }
        pShown.Close();
        return pictures;
    };
    std::vector<std::vector<std::multiset<std::string>>> used;
    {
        // One board shows all levels in turn, so its pool hands on used views. It has to be gone
        // before the new boards are made, because its destructor quits the world.
        ShownBoard shown(false);
        for (const auto& [name, level] : levels) {
            used.push_back(show(shown, level));
        }
    }
    for (size_t i = 0; i < levels.size(); ++i) {
        SCOPED_TRACE(levels[i].first);
        ShownBoard shown(false);
        const auto fresh = show(shown, levels[i].second);
        // Guards against two empty pictures that would agree without showing anything.
        EXPECT_GT(fresh[0].size(), 100u);
        for (size_t rest = 0; rest < fresh.size(); ++rest) {
            // What only the new views show and what only the used ones show. The two lists have no
            // line in common, so they are equal only when both are empty; comparing them prints
            // both sides of a difference.
            std::vector<std::string> gone, more;
            std::ranges::set_difference(fresh[rest], used[i][rest], std::back_inserter(gone));
            std::ranges::set_difference(used[i][rest], fresh[rest], std::back_inserter(more));
            EXPECT_EQ(gone, more) << "at rest " << rest;
        }
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate

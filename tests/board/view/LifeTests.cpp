#include "board/rules/EliminateApi.h"
#include "tests/board/view/ShownBoard.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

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
            for (const int frames : {16, 20, 20, 20}) {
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

}  // namespace
}  // namespace Tolvar::Eliminate

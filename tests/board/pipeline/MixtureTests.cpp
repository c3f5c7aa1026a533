#include "board/pipeline/LogicDataCreator.h"
#include "tests/board/AtRest.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

struct Element {
    const char* Name;
    const char* Goal = nullptr;
    int Rows = 1, Columns = 1;
};
constexpr Element Elements[] = {
    {"woodbox4 ice2", "woodbox1"},
    {"woodboxred1", "woodboxred1"},
    {"any(2) chain2", "chain1"},
    {"rainbow ice1", "ice1"},
    {"row chain1"},
    {"any jelly2(1)", "jelly1"},
    {"any newcloud1", "newcloud1"},
    {"any purplegrass1", "purplegrass1"},
    {"any stampalbum(1,1)", "stampalbum"},
    {"stamp1"},
    {"any footcloth", "footcloth"},
    {"any exit"},
    {"bird", "bird"},
    {"bunny(0,1)", "bunny"},
    {"barrelbomb1"},
    {"bottle1"},
    {"camera", "camera"},
    {"coco1", "coco1"},
    {"coin", "coin"},
    {"crab2(1)", "crab1"},
    {"divinghelmet", "divinghelmet"},
    {"magicdove1", "magicdove1"},
    {"popcornmachine3", "popcorn1"},
    {"puffer2(1)", "puffer1"},
    {"sandwich2", "sandwich2"},
    {"suitcase3", "jewelry"},
    {"sushi2(1)", "sushi2"},
    {"tortoise", "tortoise"},
    {"walrus2", "walrus1"},
    {"cabinet9", "cabinet9", 2, 2},
    {"lightbox8", "lightbox8", 2, 2},
    {"nest2(1,1)", nullptr, 2, 2},
    {"parterre3", "parterre5", 2, 2},
    {"rocket5(4321,1)", nullptr, 2, 2},
    {"sharkcage4", "sharkcage5", 2, 2},
    {"dolphin2(0,1)", "dolphin1", 1, 2},
    {"jellyfish6(1234,1)", "jellyfish6", 3, 3},
    {"sunflower2(2,1)", "sunflower7", 1, 4},
    {"punchstrengthtester6(0,1)", nullptr, 2, 3},
    {"any ice1 mermaid(2,0)", "mermaid", 4, 2},
    {"any persiennes(2,3,normal2,15,1)", nullptr, 2, 3},
};

struct Mixtures : BoardFixture {
    /// Where nothing else is yet, one big one or some small ones.
    static void Scatter(const Element& pElement, char pSign, Rows& pRows, ZelFramework::Utility::HRandom& pChance) {
        const bool isBig = pElement.Rows * pElement.Columns > 1;
        for (int i = isBig ? 5 : 0; i < 6; ++i) {
            const auto row = static_cast<size_t>(pChance.GetInt(0, 10 - pElement.Rows));
            const auto column = static_cast<size_t>(pChance.GetInt(0, 10 - pElement.Columns));
            const auto width = static_cast<size_t>(pElement.Columns);
            const std::span part(pRows.begin() + static_cast<std::ptrdiff_t>(row), static_cast<size_t>(pElement.Rows));
            if (std::ranges::all_of(part, [&](const std::string& pRow) {
                    return pRow.substr(column, width) == std::string(width, '*');
                })) {
                for (std::string& each : part) {
                    each.replace(column, width, width, pSign);
                }
            }
        }
    }
};

/// What no level has combined yet plays as well, whether or not it is asked for. See Rest for more plays.
TEST_F(Mixtures, PlayOn) {
    Refill = R"("normal1 9", "normal2 9", "normal3 9", "normal4 9", "bomb 1")";
    const int seeds = PlaysOr(200);
    const int first = testing::UnitTest::GetInstance()->random_seed() * seeds;
    for (int seed = first + 1; seed <= first + seeds; ++seed) {
        SCOPED_TRACE(seed);
        ZelFramework::Utility::HRandom chance(seed);
        Rows rows(9, std::string(9, '*'));
        std::set<std::string> goals = {"normal1"};
        Legend.clear();
        for (const char sign : {'a', 'b', 'c', 'd', 'e'}) {
            const Element& element = Elements[chance.GetInt(0, static_cast<int>(std::size(Elements)))];
            Legend[sign] = element.Name;
            if (element.Goal && chance.GetInt(0, 4) > 0) {
                goals.insert(element.Goal);
            }
            Scatter(element, sign, rows, chance);
        }
        Goals.clear();
        for (const std::string& goal : goals) {
            Goals += (Goals.empty() ? "\"" : ", \"") + goal + " 30\"";
        }
        Draw(rows);
        Env->AllowHint = true;
        Env->LogicApi->SetLevelState(LevelState::Before);
        PlayAtRandom(*Env, seed, 20);
        LogicDataCreator::ClearBoard(*Env);
        EXPECT_EQ(Env->Context.Entities().Size() - Env->Context.Count<IsGrid>() - Env->Context.Is<IsFootclothLevel>(),
                  18u)
            << "the board and the managers";
    }
    std::cout << "All boards: " << gRestedBoards << "\n";
}

}  // namespace
}  // namespace Tolvar::Eliminate

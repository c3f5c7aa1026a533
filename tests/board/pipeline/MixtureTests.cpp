/*
 * Plays random moves on generated 9 by 9 boards that combine obstacles from `More`, one board per
 * seed. Each round scatters the kinds, thins the goals, builds the board from the level text,
 * plays on it and then clears it. The entity count at the end shows whether play left anything
 * behind.
 */
#include "board/pipeline/LogicDataCreator.h"
#include "tests/Times.h"
#include "tests/board/AtRest.h"
#include "tests/board/Kinds.h"
#include "tools/ShippedLevels.h"

#include <iostream>

namespace Tolvar::Eliminate {
namespace {

const std::vector<Kind> More = {
    {"a box in ice", "woodbox4 ice2", {}, 4, "woodbox1"},
    {"chained pieces", "any(2) chain2", {}, 2, "chain1"},
    {"a rainbow in ice", "rainbow ice1", {}, 1, "ice1"},
    {"a chained rocket", "row chain1", {}, 1, "chain1"},
    {"an exit", "any exit", {}, 1, "bird"},
    {"an upright sunflower", "sunflower4(2,0)", Kind::Big(1, 4), 2, "sunflower7"},
    {"a hanging sunflower", "sunflower4(2,2)", Kind::Big(1, 4), 2, "sunflower7"},
    {"a sunflower that grows left", "sunflower4(2,3)", Kind::Big(4, 1), 2, "sunflower7"},
    {"an upright mermaid", "ice1 mermaid(1,0)", Kind::Big(1, 2), 1, "mermaid"},
};

}  // namespace

/// What no level has combined yet plays as well, whether or not it is asked for. See Rest for more plays.
TEST(Mixtures, PlayOn) {
    const int seeds = Times(200);
    // Runs with different gtest seeds share no board: with 200 boards a run, random_seed() 0 gives
    // seeds 1 to 200, and 1 gives 201 to 400.
    const int first = testing::UnitTest::GetInstance()->random_seed() * seeds;
    for (int seed = first + 1; seed <= first + seeds; ++seed) {
        HRandom chance(seed);
        KindsLevel level(9, 9);
        for (const Kind& kind : SomeKinds(5, chance, More)) {
            level.Scatter(kind, 6, chance);
        }
        std::erase_if(level.Goals, [&](const std::string&) { return chance.GetInt(0, 4) == 0; });
        // The thinning above can drop every goal, so one is put back and the level never goes
        // without.
        level.Goals.insert("normal1");
        const std::string text =
            level.Text(R"("refill": ["normal1 9", "normal2 9", "normal3 9", "normal4 9", "bomb 1"], )");
        SCOPED_TRACE(std::to_string(seed) + ": " + text);
        const std::unique_ptr<EcsEnv> board = MakeBoard(ShippedSettings(), ShippedConfigs());
        BuildAsDesigned(*board, LevelOf(text, "mixture"));
        board->AllowHint = true;
        board->LogicApi->SetLevelState(LevelState::Before);
        PlayAtRandom(*board, seed, 20);
        LogicDataCreator::ClearBoard(*board);
        LogicContext& context = board->Context;
        // Grids and the footcloth level depend on the level, so they are taken off; what remains
        // must come to the same 18 for every seed.
        EXPECT_EQ(context.Entities().Size() - context.Count<IsGrid>() - context.Is<IsFootclothLevel>(), 18u)
            << "the board and the managers";
    }
    std::cout << "All boards: " << gRestedBoards << "\n";
}

}  // namespace Tolvar::Eliminate

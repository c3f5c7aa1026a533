/*
 * Lets different players choose moves on small drawn boards and then play a whole shipped level.
 * Brain draws a board, brings it to the state Before, runs it and asks for one move; Players adds
 * the tables that the tree search needs. The models made by Fond have zeros for all weights that
 * depend on the board, so the choice follows from their last three numbers alone.
 */
#include "autotest/AutoMachine.h"
#include "autotest/ai/AIBrain.h"
#include "autotest/ai/DecisionTreePlayer.h"
#include "board/rules/HintApi.h"
#include "tests/board/BoardFixture.h"

using namespace Tolvar::AutoTestNew;

namespace Tolvar::Eliminate {
namespace {

/// A model that always likes the same kind of moves: sideways, up and down, clicks. It knows no kind that lies on boards.
std::shared_ptr<const JxAIInference> Fond(const std::string& pOfMoves) {
    // Adds up to 40000 zeros between the leading 1 and the last three numbers. It has to follow
    // the layout that JxAIInference reads: with too few numbers the constructor throws, as a test
    // below expects.
    constexpr int Weights = 4 * 8 + 89 * 32 + 32 + 4 * (32 * 32 * 9 + 32) + 32 * 3;
    std::string text = "1 ";
    for (int i = 0; i < Weights; ++i) {
        text += "0 ";
    }
    return std::make_shared<const JxAIInference>(text + pOfMoves);
}

struct Brain : BoardFixture {
    OperationModel Choose(const std::string& pFondOf) {
        Draw({"23432", "1-343", "21154"});
        Env->LogicApi->SetLevelState(LevelState::Before);
        Run(1);
        return *AIBrain(Fond(pFondOf), 1).AITurn(*Env);
    }
};

TEST_F(Brain, MakesTheBestMoveThatTheBoardOffers) {
    // A click is a move without a direction, hence Zero.
    EXPECT_EQ(Choose("0 0 1").Dir, GridPosition::Zero) << "the rocket goes off";
    const OperationModel up = Choose("0 1 0");
    // Up and down are one kind to this model, so either sign will do.
    EXPECT_EQ(std::abs(up.Dir.Row), 1);
    EXPECT_EQ(up.Dir.Column, 0);
}

/// The board refuses that, so it would be tried for ever.
TEST_F(Brain, SetsOffNoRainbowThatHasNothingToTake) {
    // With nothing but two rainbows, swapping them is the move that remains, even for the model
    // that likes clicks best.
    Draw({"rr"});
    Env->LogicApi->SetLevelState(LevelState::Before);
    Run(1);
    AIBrain fondOfClicks(Fond("0 0 1"), 1);
    LookAheadPlayer lookAhead(1);
    for (MovePlayer* player : {static_cast<MovePlayer*>(&fondOfClicks), static_cast<MovePlayer*>(&lookAhead)}) {
        EXPECT_NE(player->AITurn(*Env)->Dir, GridPosition::Zero) << player->GetAIName();
    }
}

TEST_F(Brain, IsNotMadeOfHalfAModel) {
    EXPECT_THROW(Fond("0 0"), std::runtime_error);
}

struct Players : Brain {
    const std::shared_ptr<ZelFramework::Core::SchemeMgr> mTables = SchemeTables().Load();
    // Declared after mTables, which has to be loaded when this is initialized.
    DecisionTreePlayer mTree{{.CuttingScoreThreshold = 100'000, .SearchMaxCount = 1000, .LuckRatio = 0.5f}, *mTables};
};

/// One looks a move ahead, one two.
TEST_F(Players, SeeAWin) {
    Goals = R"("normal1 3")";
    Draw({"23432", "14343", "21154"});
    Env->LogicApi->SetLevelState(LevelState::Before);
    Run(60);
    LookAheadPlayer lookAhead(1);
    // Row 0 is the line drawn last, 21154. Swapping its 2 with the 1 above makes 11154, and those
    // three are the whole goal. The move may start from either of the two places.
    const GridPosition first = PlaceOf({0, 0}), second = PlaceOf({1, 0});
    for (MovePlayer* player : {static_cast<MovePlayer*>(&lookAhead), static_cast<MovePlayer*>(&mTree)}) {
        const OperationModel move = *player->AITurn(*Env);
        EXPECT_TRUE((move.CurPos == first && move.CurPos + move.Dir == second) ||
                    (move.CurPos == second && move.CurPos + move.Dir == first))
            << player->GetAIName() << move.ToString();
    }
}

TEST_F(Players, WinALevel) {
    AIBrain model(std::make_shared<const JxAIInference>(ReadSource("assets/models/moves.txt")), 1);
    for (MovePlayer* player : {static_cast<MovePlayer*>(&model), static_cast<MovePlayer*>(&mTree)}) {
        // Each player gets a board of its own, so the second doesn't find the level already won.
        Env = MakeBoard(ShippedSettings(), ShippedConfigs());
        Env->AllowHint = true;
        InitLogicData(*Env, ShippedLevel("level_001_005"));
        const int moves = PlayOut(*Env, *player);
        EXPECT_EQ(Env->LogicApi->GetLevelState(), LevelState::Success) << player->GetAIName() << ", " << moves;
        EXPECT_EQ(Env->LogicApi->GetUseStep(), moves);
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate

#include "autotest/ai/AIBrain.h"
#include "board/rules/HintApi.h"
#include "tests/board/BoardFixture.h"

using namespace Tolvar::AutoTestNew;

namespace Tolvar::Eliminate {
namespace {

/// A model that always likes the same kind of moves: to the right, to the left, up, down, clicks.
std::shared_ptr<const JxAIInference> Fond(const std::string& pOfMoves) {
    constexpr int Weights = 4 * 59 * 8 + 89 * 48 * 9 + 48 + 3 * (48 * 48 * 9 + 48) + 48 * 5;
    std::string text;
    for (int i = 0; i < Weights; ++i) {
        text += "0 ";
    }
    return std::make_shared<const JxAIInference>(text + pOfMoves);
}

struct Brain : BoardFixture {
    OperationModel Choose(const std::string& pFondOf) {
        Draw({"23432",
              "1-343",
              "21154"});
        Env->LogicApi->SetLevelState(LevelState::Before);
        Run(1);
        return *AIBrain(Fond(pFondOf), 1).AITurn(*Env);
    }
};

TEST_F(Brain, MakesTheBestMoveThatTheBoardOffers) {
    EXPECT_EQ(Choose("0 0 0 0 1").Dir, GridPosition::Zero) << "the rocket goes off";
    const OperationModel up = Choose("0 0 1 1 0");
    EXPECT_EQ(std::abs(up.Dir.Row), 1);
    EXPECT_EQ(up.Dir.Column, 0);
}

TEST_F(Brain, IsNotMadeOfHalfAModel) {
    EXPECT_THROW(Fond("0 0 0 0"), std::runtime_error);
}

/// What is left to do becomes less with the moves of a player who looks ahead.
TEST_F(Brain, OfAPlayerWhoLooksAheadSeesAWin) {
    Goals = R"("normal1 3")";
    Draw({"23432",
          "14343",
          "21154"});
    Env->LogicApi->SetLevelState(LevelState::Before);
    Run(60);
    const OperationModel move = *LookAheadPlayer(1).AITurn(*Env);
    const GridPosition first = PlaceOf({0, 0}), second = PlaceOf({1, 0});
    EXPECT_TRUE((move.CurPos == first && move.CurPos + move.Dir == second) ||
                (move.CurPos == second && move.CurPos + move.Dir == first))
        << move.ToString();
}

}  // namespace
}  // namespace Tolvar::Eliminate

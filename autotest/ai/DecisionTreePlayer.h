#pragma once

#include "autotest/ai/Players.h"
#include "engine/core/Curve.h"
#include "engine/core/Data.h"

#include <map>

namespace ZelFramework::Core {
class SchemeMgr;
}
namespace ZelFramework::Scheme {
struct AutoTestScoreItem;
}

namespace Tolvar::AutoTestNew {

/// What a search for the best move goes by.
struct AutoTestItemCfg {
    int CuttingScoreThreshold = 0;     ///< a first move that is worth more ends the search
    int SearchMaxCount = 0;            ///< moves that may be tried
    float LuckRatio = 0;               ///< what counts of the second move
    Engine::Curve ScoreDecreaseCurve;  ///< what something counts that happens so many ticks after the move
    FIELDS(CuttingScoreThreshold, SearchMaxCount, LuckRatio, ScoreDecreaseCurve)
};

/// The settings of test players, of which the entry at UseIndex holds.
struct AutoTestCfg {
    int UseIndex = 0;
    std::vector<AutoTestItemCfg> CfgList;
    FIELDS(UseIndex, CfgList)

    /// The shipped ones. Throws when they are damaged.
    static AutoTestItemCfg Load();
};

/// Tries every move on a copy of the board, and on each result every move that could follow. What happens is worth what
/// the table AutoTestScore says. All processors take part.
class DecisionTreePlayer : public MovePlayer {
public:
    static constexpr int SUCCESS_SCORE = std::numeric_limits<int>::max() / 3;

    DecisionTreePlayer(AutoTestItemCfg pCfg, const ZelFramework::Core::SchemeMgr& pTables);
    std::string GetAIName() const override { return "DecisionTree"; }
    std::optional<OperationModel> AITurn(Eliminate::EcsEnv& pEnv) override;

private:
    struct Outcome {
        std::unique_ptr<Eliminate::EcsEnv> Board;
        int Score = 0;
    };
    Outcome Try(const Eliminate::EcsEnv& pEnv, const Eliminate::HintData& pMove) const;
    int CalculateSingleScore(Eliminate::EcsEnv& pEnv, const Eliminate::EliDataItem& pItem) const;

    const AutoTestItemCfg mCfg;
    // Copies of the table's rows: other threads may still look ahead when the game ends
    std::map<int, std::shared_ptr<const ZelFramework::Scheme::AutoTestScoreItem>> mScores;
};

}  // namespace Tolvar::AutoTestNew

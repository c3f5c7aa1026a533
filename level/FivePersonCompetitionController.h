#pragma once

#include "board/view/BoardView.h"
#include "level/ActivitySettings.h"

namespace Tolvar {

/// Counts what a level earns for the competition that scripts run: every cell that a rainbow links, the whole board for
/// two rainbows, and each move that is left. It is shown in levels where scripts ask for that.
class FivePersonCompetitionController {
public:
    static constexpr int BONUS_TIME_STEP_SCORE = 5;

    FivePersonCompetitionController(const Eliminate::FivePersonCompetitionItemViewConfig& pConfig,
                                    Eliminate::BoardView& pBoard);
    ~FivePersonCompetitionController();

    int TotalScore = 0;
    bool IsEnableFivePersonCompetitionView = false;
    /// Gives up its views; must come before the pool lets go of them.
    void Reset() {
        IsEnableFivePersonCompetitionView = false;
        mCounter = nullptr;
    }
    /// A move that was left has become a piece there.
    void TryCollectInBonusTime(Eliminate::GridPosition pPlace);

private:
    using Value = ZelFramework::Value;
    void Handle_OnRainbowLinkBegin(int, const Value& pPlace, const Value&);
    void Handle_OnRainbow2Trigger(int, const Value& pPlace, const Value& pIsSuper);
    void Earn(int pCount, float pSeconds, Eliminate::GridPosition pPlace);

    const Eliminate::FivePersonCompetitionItemViewConfig& mConfig;
    Eliminate::EliminatePool& mPool;
    Eliminate::ActivityCounterView* mCounter = nullptr;  // the last one, perhaps back in its pool
};

}  // namespace Tolvar

#pragma once

#include "board/rules/DDAApi.h"
#include "difficulty/inlevel/DDAConfigMgr.h"
#include "framework/events/EventService.h"

#include <algorithm>

namespace Tolvar::Eliminate::DDA {

/// Sets how hard a board is. It decides nothing: strategies, the show after a win and developers tell it what to set,
/// and the board takes it over with its next tick. Once all goals are met it has only plain pieces fall in.
class DDAController {
public:
    static constexpr Vector4Int DEFAULT_RATIO = {11'000, 11'000, 0, 10'000};

    DDAController(EcsEnv& pEnv, ZelFramework::Core::EventService& pBoardEvents,
                  DynamicDifficultyAdjustment::DDAGame& pGame);
    ~DDAController() { mBoardEvents.UnsubscribeByTarget(this); }

    bool UseDDA = false;
    Vector4Int Ratio;
    int MaxRow = 0, MaxCol = 0;  ///< of the grids that are shown
    DDAConfigMgr ConfigMgr;

    /// Off means four zeros.
    void ForceSetDDA(bool pUseDDA, const Vector4Int& pRatio);
    /// The board has it already; see LiveGame.
    void SetDDAGUI(bool pEnable, const Vector4Int& pRatio) {
        UseDDA = pEnable;
        Ratio = pRatio;
    }

    /// Stores the ratios, the third within its bounds, and does not apply them; see SetDDAGUI.
    void ApplyRatio(const Vector4Int& pRatio) {
        Ratio = {pRatio.x, pRatio.y, std::clamp(pRatio.z, 0, Vector4Int::MULTIPLIER), pRatio.w};
    }
    void SetDifficultyMax() { ApplyRatio({2'000, 2'000, Vector4Int::MULTIPLIER, Vector4Int::MULTIPLIER}); }
    /// What scripts say of a level, or 2 when they say nothing.
    int GetDDAIndex(int pLevel) const;

    // ---- What moves and special pieces are worth, as parts of the goals

    /// The worth of the special pieces on the board, without those that the move has used up.
    float CalculatePropValue(float pNormalizeConnectivityRate, int pGoalTotalLayer, int pRemainGoalLayer,
                             int pInputEffectType) const;
    static void StripProp(int pInputEffectType, std::vector<CellType>& pProps);
    float CalculateInputValue(int pInputEffectType, float pNormalizeConnectivityRate, int pGoalTotalLayer,
                              int pRemainGoalLayer) const;

    /// Tells scripts of a move.
    void Record_New(const DynamicDifficultyAdjustment::Emotion::LevelPlayData& pLevel,
                    const DynamicDifficultyAdjustment::Emotion::StepData& pStep);

private:
    void OnRunningBefore(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void OnAllGoalsCompleted(int, const ZelFramework::Value&, const ZelFramework::Value&);

    EcsEnv& mEnv;
    ZelFramework::Core::EventService& mBoardEvents;
    DynamicDifficultyAdjustment::DDAGame& mGame;
};

}  // namespace Tolvar::Eliminate::DDA

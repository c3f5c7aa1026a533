/*
 * Holds the ratios that set how hard the board is, hands them to the board, and puts a value on
 * moves and special pieces. Two board events drive it: one before play measures the shown area,
 * and one when all goals are met switches the board to fixed settings. The value methods use that
 * measured area, so they need the first event to have come. Their results are parts of the level's
 * whole goal, which lets moves and pieces be compared with each other.
 */
#include "difficulty/inlevel/DDAController.h"

#include "board/model/BoardEvents.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropPair.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::EliminateEvent;
using ZelFramework::Value;

namespace Tolvar::Eliminate::DDA {

using Effect = InputEffectType;

DDAController::DDAController(EcsEnv& pEnv, ZelFramework::Core::EventService& pBoardEvents,
                             DynamicDifficultyAdjustment::DDAGame& pGame)
    : ConfigMgr(pGame), mEnv(pEnv), mBoardEvents(pBoardEvents), mGame(pGame) {
    // The handlers are bound to this object, and the destructor takes them back by target; the
    // event service must therefore outlive the controller.
    mBoardEvents.Subscribe<&DDAController::OnRunningBefore>(EliminateEvent::Eli_Level_OnRunningBefore, *this);
    mBoardEvents.Subscribe<&DDAController::OnAllGoalsCompleted>(EliminateEvent::Eli_Goal_AllCompleted, *this);
}

void DDAController::ForceSetDDA(bool pUseDDA, const Vector4Int& pRatio) {
    // The own copy is set first and the board is then given that copy, so the two hold the same
    // values. Switching off discards pRatio.
    SetDDAGUI(pUseDDA, pUseDDA ? pRatio : Vector4Int::Zero);
    mEnv.DDAApi->SetDDA(UseDDA, Ratio);
}

int DDAController::GetDDAIndex(int pLevel) const {
    const std::optional<int> index = mGame.GetDDAIndex(pLevel);
    if (!index) {
        ZelFramework::HLog::Warning("DDAController GetDDAIndex error! mGetDDAIndexFunc is null!");
    }
    return index.value_or(2);
}

void DDAController::OnRunningBefore(int, const Value&, const Value&) {
    // The corners start beyond each other, so the first shown grid sets both. A high row still at
    // -1 afterwards means that no grid is shown.
    GridPosition low = {std::numeric_limits<int>::max(), std::numeric_limits<int>::max()}, high = {-1, -1};
    mEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (pGrid.Is<IsShowing>()) {
            const GridPosition place = pGrid.Get<GridPos>().Value;
            low = {std::min(low.Row, place.Row), std::min(low.Column, place.Column)};
            high = {std::max(high.Row, place.Row), std::max(high.Column, place.Column)};
        }
    });
    // Both ends count: shown rows 1 to 8 make 8 rows. This is the box around the shown grids, so
    // holes inside it count as well.
    MaxRow = high.Row < 0 ? 0 : high.Row - low.Row + 1;
    MaxCol = high.Row < 0 ? 0 : high.Column - low.Column + 1;
}

void DDAController::OnAllGoalsCompleted(int, const Value&, const Value&) {
    constexpr int Colors = 4;
    // The colour count is touched just when it differs; the creation data and the ratios below are
    // set in either case.
    if (mEnv.CurLevelData->ColorCount != Colors) {
        mEnv.GenerateApi->SetColorCount(Colors);
    }
    mEnv.GenerateApi->ForceSetBasicCreateDatas();
    ForceSetDDA(true, {1'000, 1'000, 10'000, 10'000});
}

// ---- Values

void DDAController::StripProp(int pInputEffectType, std::vector<CellType>& pProps) {
    const auto remove = [](std::vector<CellType>& pFrom, CellType pType) {
        // Takes out one piece at most, as a move uses up one and others of its type stay. When
        // none is found the range is empty and nothing is erased; erasing the end iterator by
        // itself would be undefined.
        const auto found = std::ranges::find(pFrom, pType);
        pFrom.erase(found, found == pFrom.end() ? found : found + 1);
    };
    for (const CellType prop : {CellType::Row, CellType::Col, CellType::Fly, CellType::Bomb, CellType::Rainbow}) {
        if (LogicApi::Prop2InputEffectType(prop) == pInputEffectType) {
            remove(pProps, prop);
        }
    }
    // Every pair with this effect is tried on its own copy, and the copy that lost the most pieces
    // wins. A pair found in full beats one of which just half is there; of equals the first stays.
    std::vector<CellType> rest = pProps;
    for (const PropPair& pair : PropPair::All()) {  // several where lines of either direction do the same
        std::vector<CellType> without = pProps;
        if (pair.InputEffect == pInputEffectType) {
            remove(without, pair.First);
            remove(without, pair.Second);
        }
        if (without.size() < rest.size()) {
            rest = std::move(without);
        }
    }
    pProps = std::move(rest);
}

float DDAController::CalculatePropValue(float pNormalizeConnectivityRate, int pGoalTotalLayer, int pRemainGoalLayer,
                                        int pInputEffectType) const {
    std::vector<CellType> props = mEnv.LogicApi->GetAllPropInBoard();
    StripProp(pInputEffectType, props);
    // The better connected the goals are, the less a piece adds. At a rate of 0.3, k is 0.7: on 9
    // columns a Row is worth 6.3 and a Fly 4 * 0.7 + 1 = 3.8, together 10.1.
    const float k = std::clamp(1 - pNormalizeConnectivityRate, 0.0f, 1.0f);
    const auto rows = static_cast<float>(MaxRow), columns = static_cast<float>(MaxCol);
    float sum = 0;
    for (const CellType prop : props) {
        switch (prop) {
            case CellType::Row: sum += columns * k; break;
            case CellType::Col: sum += rows * k; break;
            case CellType::Fly: sum += 4 * k + 1; break;
            case CellType::Bomb: sum += 21 * k; break;
            case CellType::Rainbow: sum += rows * columns * 0.25f * k; break;
            default: break;
        }
    }
    // Pieces cannot clear more than is left: 10.1 with 8 layers left of 40 counts as 8 / 40 = 0.2.
    // The total is the divisor and has to be above 0.
    return std::min(sum, static_cast<float>(pRemainGoalLayer)) / static_cast<float>(pGoalTotalLayer);
}

float DDAController::CalculateInputValue(int pInputEffectType, float pNormalizeConnectivityRate, int pGoalTotalLayer,
                                         int pRemainGoalLayer) const {
    const float rate = pNormalizeConnectivityRate;
    const float k = std::clamp(1 - rate, 0.0f, 1.0f);
    // A raised share for effects that strike after a Fly. It reaches its limit of 1 once k is 0.8,
    // that is at a rate of 0.2 or less.
    const float more = std::min(1.25f * k, 1.0f);
    const auto rows = static_cast<float>(MaxRow), columns = static_cast<float>(MaxCol);
    // On a 9 by 9 board this is 81 * 0.29 = 23.49 pieces.
    const float ofOneColor = rows * columns * 0.29f;
    const auto value = [&]() -> float {
        switch (pInputEffectType) {
            case Effect::Eliminate: return 3 * k;
            case Effect::Trigger_Row: return columns * k;
            case Effect::Trigger_Col: return rows * k;
            case Effect::Trigger_Fly: return 4 * k + 1;
            case Effect::Trigger_Bomb: return 21 * k;
            case Effect::Trigger_Rainbow: return ofOneColor * k;
            case Effect::Trigger_Line2: return (rows + columns - 1) * k;
            case Effect::Trigger_FlyRow: return 4 * k + more * columns;
            case Effect::Trigger_FlyCol: return 4 * k + more * rows;
            case Effect::Trigger_Fly2: return 4 * k + 3;
            case Effect::Trigger_BombRow:
            case Effect::Trigger_BombCol: return 3 * (rows + columns) * k;
            case Effect::Trigger_BombFly: return 4 * k + 21 * more;
            case Effect::Trigger_Bomb2: return 46.2f * k;
            // The product of rate and k peaks at a rate of 0.5 and is 0 at both ends. On 9 by 9
            // the peak is 9 * 23.49 * 0.25, about 52.9. RainbowFly below grows with the rate
            // instead, and Rainbow2 does not depend on it.
            case Effect::Trigger_RainbowLine: return (rows + columns) * 0.5f * ofOneColor * rate * k;
            case Effect::Trigger_RainbowFly: return ofOneColor * rate;
            case Effect::Trigger_RainbowBomb: return 16.8f * ofOneColor * rate * k;
            case Effect::Trigger_Rainbow2: return rows * columns * 0.9f;
            default: return 0;
        }
    };
    return std::min(value(), static_cast<float>(pRemainGoalLayer)) / static_cast<float>(pGoalTotalLayer);
}

void DDAController::Record_New(const DynamicDifficultyAdjustment::Emotion::LevelPlayData& pLevel,
                               const DynamicDifficultyAdjustment::Emotion::StepData& pStep) {
    // The move must be counted in UseStepCount already, as CurStep is taken from there. An index
    // is given just while adjustment is on, and both rate fields carry the same connectivity rate.
    mGame.EventRecord({.Level = pLevel.Level,
                       .TryCount = pLevel.TryNumber,
                       .CurStep = pLevel.UseStepCount,
                       .NRemainingGoals = static_cast<float>(pStep.RemainGoalLayer),
                       .DDAIndex = pLevel.DDAData.IsEnable
                                       ? pLevel.DDAData.DDAIndex
                                       : DynamicDifficultyAdjustment::DDAExpectedStepCountData::None,
                       .DDADifficulty = pLevel.DDAData.DDAVersion,
                       .EliOpType = pStep.Operation,
                       .CR = pStep.ConnectivityRate,
                       .NCR = pStep.ConnectivityRate});
}

}  // namespace Tolvar::Eliminate::DDA

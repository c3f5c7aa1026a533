/*
 * Holds what strategies share, and helpers that the coin adjuster uses too. AdjustAfterStep checks
 * the record before it hands it to the strategy's own Adjust. SettleVersion brings the player's
 * version up to date and then tells whether that version may be adjusted. SetNextRatio is where a
 * chosen ratio reaches both the record and the controller.
 */
#include "difficulty/adjust/IStrategy.h"

#include "board/model/EcsEnv.h"
#include "board/model/LevelData.h"
#include "difficulty/DDALog.h"
#include "difficulty/inlevel/DDAController.h"

#include <algorithm>

namespace Tolvar::DynamicDifficultyAdjustment {

void IStrategy::AdjustAfterStep(Emotion::LevelPlayData* pData) {
    // Asked first, so a strategy that is not in use logs no error about a missing record. A record
    // without moves is passed over silently.
    if (!IsAsked()) {
        return;
    }
    if (!pData) {
        DDALog::Error("{0} Adjust error: arg LevelPlayData is null", mName);
    } else if (!pData->StepDataList.empty()) {
        Adjust(*pData);
    }
}

// Only stores and logs the state; the controller is not told here.
void IStrategy::SetDDAState(bool pEnableLevelAdjust, int pDDAIndex) {
    EnableCurrentLevelAdjust = pEnableLevelAdjust;
    DDAIndex = pDDAIndex;
    DDALog::Info("SetDDAState 当前关卡{0}动态难度调整({1}), 难度: {2}", DDALog::OnOff(pEnableLevelAdjust), mName,
                 pDDAIndex);
}

bool IStrategy::SettleVersion() {
    // The update may raise the version, so it has to come before the check.
    DDAVersion = TryUpdateAdjustVersion(mBoard.Config, mBoard.Game);
    return CheckIsValidAdjustVersion(mBoard.Config, mBoard.Game.GetUid(), DDAVersion);
}

std::optional<int> IStrategy::TryGetDDAIndex(int pLevel) const {
    const std::optional<int> index = mBoard.Game.GetDDAIndex(pLevel);
    if (!index) {
        DDALog::Warning("{0} GetDDAIndex error! mGetDDAIndexFunc is null!", mName);
    }
    // An index outside the limits is treated like none, but without a warning.
    return index && *index >= MIN_DDA_INDEX && *index <= MAX_DDA_INDEX ? index : std::nullopt;
}

void NoteRatio(Emotion::StepData& pStep, const Vector4Int& pRatio) {
    pStep.IsEnableDDA = true;
    pStep.DDARatio1 = pRatio.x;
    pStep.DDARatio2 = pRatio.y;
    pStep.DDARatio3 = pRatio.z;
    pStep.DDARatio4 = pRatio.w;
}

void SetNextRatio(const DDABoard& pBoard, Emotion::StepData& pStep, const Vector4Int& pRatio) {
    // Record and controller get the same ratio, so the step shows what was asked for.
    NoteRatio(pStep, pRatio);
    pBoard.Controller.ForceSetDDA(true, pRatio);
}

bool CheckIsValidAdjustVersion(const DDAConfig& pConfig, const std::string& pUid, int pVersion) {
    // A listed player passes with any version, even 0. For others 0 fails, even if the settings
    // hold 0 as well.
    return std::ranges::count(pConfig.ValidAdjustVersion_UserWhiteList, pUid) ||
           (pVersion != 0 && pVersion == pConfig.AdjustVersion);
}

// With AdjustVersion 3 and ValidAdjustVersion holding 2, a player at 2 moves to 3 and one at 1
// stays there. A player at 0 gets 3 in level 1 and keeps 0 in later levels.
int TryUpdateAdjustVersion(const DDAConfig& pConfig, DDAGame& pGame) {
    const int version = pGame.GetDDAVersion();
    const bool isNewPlayer = version == 0 && pGame.GetLevel() == 1;
    const bool isEarlier = version != 0 && version != pConfig.AdjustVersion;
    if (isNewPlayer || (isEarlier && std::ranges::count(pConfig.ValidAdjustVersion, version))) {
        pGame.SetDDAVersion(pConfig.AdjustVersion);
        return pConfig.AdjustVersion;
    }
    return version;
}

bool CheckIsCoinLevel(const Eliminate::EcsEnv& pEnv) {
    // The null check comes first, so a board without level data is no coin level.
    return pEnv.CurLevelData &&
           std::ranges::count(pEnv.CurLevelData->GoalDatas, CoinGoal, &Eliminate::GoalItem::CellId);
}

int GetLevelColorCount(const Eliminate::EcsEnv& pEnv) {
    // Without level data the 0 falls outside the 2 to 4 colours that AdjustCoinLevel accepts.
    return pEnv.CurLevelData ? pEnv.CurLevelData->ColorCount : 0;
}

}  // namespace Tolvar::DynamicDifficultyAdjustment

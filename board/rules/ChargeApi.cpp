/*
 * Turns eliminations into charge points, and a full bar into colourful pieces that complete
 * matches. Points reach ChargeScore through the OnEliDataItem hook, while ChargeMgr holds
 * CurScore, a second value that decides when a release may start. CheckCanReleaseCharge picks the
 * groups; ReleaseCharge pays for them, locks their grids and queues them; each ApplyChargeEffect
 * call sends off one group. OnCellCharged then unlocks that group and applies its match. CallOff
 * undoes what is still pending of these steps.
 */
#include "board/rules/ChargeApi.h"

#include "board/rules/ChargeMatchUtil.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/rules/PropPair.h"
#include "ids/GlobalEvent.h"

#include <algorithm>
#include <cmath>

using HMath::HInt;
using ZelFramework::GlobalEvent;

namespace Tolvar::Eliminate {

ChargeApi::ChargeApi(EcsEnv& pEnv) : State{pEnv.Settings->Charge.Enable}, mEnv(pEnv) {
    // The hook keeps this, so the object must stay at its address for as long as the hook may be
    // called.
    pEnv.OnEliDataItem = [this](const EliDataItem& pItem) { ApplyToChargeSys(pItem); };
}

// ---- Filling

int ChargeApi::GetChargeScore(EliDataItemType pType, CellType pCell, ColorType pColor) const {
    const EliChargeCfg& cfg = mEnv.Settings->Charge;
    if (pType == EliDataItemType::Eliminate) {
        // Scores are listed from colour 1 on. A colour numbered 0 wraps round to the largest
        // size_t, fails the range check and earns 0.
        const size_t color = static_cast<size_t>(pColor) - 1;
        return pCell == CellType::Normal && color < cfg.EliNormalScore.size() ? cfg.EliNormalScore[color] : 0;
    }
    if (pType == EliDataItemType::TriggerProp) {
        // Skills count from Row, so Row itself reads TriggerScore[0]. The index is used only once
        // CheckIsProp has agreed.
        const int skill = static_cast<int>(pCell) - static_cast<int>(CellType::Row);
        return LogicApi::CheckIsProp(pCell) ? cfg.TriggerScore[static_cast<size_t>(skill)] : 0;
    }
    const auto pair = std::ranges::find(PropPair::All(), pType, &PropPair::Item);
    return pair != PropPair::All().end() ? cfg.TriggerScore[static_cast<size_t>(pair->Skill)] : 0;
}

void ChargeApi::ApplyToChargeSys(const EliDataItem& pItem) {
    if (!State.Enable) {
        return;
    }
    const HInt score = GetChargeScore(pItem.DataType, pItem.Cell, pItem.Color);
    // The multiple is in tenths: a score of 4 with a multiple of 15 adds 6, and 10 changes
    // nothing.
    const HInt add = score * mEnv.ChargeScoreMultiple / 10;
    if (add > 0) {
        AddChargeScore(add);
    }
}

void ChargeApi::AddChargeScore(HInt pScore) {
    if (State.Enable) {
        mEnv.Context.Get<ChargeScore>().Value += pScore;
        mEnv.EventApi->PublishGlobal(GlobalEvent::Global_ChargePop);
    }
}

// ---- Full

bool ChargeApi::IsInPlay() const {
    const LevelState state = mEnv.LogicApi->GetLevelState();
    return State.Enable && (state == LevelState::Running || state == LevelState::Success);
}

bool ChargeApi::CheckIsChargeFull() const {
    return IsInPlay() && mEnv.Context.Get<ChargeScore>().Value >= mEnv.Context.Get<ChargeMgr>().TargetScore;
}

bool ChargeApi::CheckChargeIsReady() const {
    const ChargeMgr& bar = mEnv.Context.Get<ChargeMgr>();
    // Goes by CurScore, whereas CheckIsChargeFull goes by ChargeScore, so the two can differ for a
    // while.
    return State.Enable && bar.Enable && bar.CurScore >= bar.TargetScore && !CheckChargeReadyOverTime();
}

bool ChargeApi::CheckChargeReadyOverTime() const {
    const auto isOver = [](const ReadyChargeTimer& pTimer) { return pTimer.CurFrame > pTimer.MaxFrame; };
    return State.Enable && isOver(mEnv.Context.Get<ReadyChargeTimer>());
}

int ChargeApi::CalculateChargeLv() const {
    const float score = mEnv.Context.Get<ChargeScore>().Value.RawFloat();
    // Rounds down to whole bars: a score of 250 with a target of 100 gives 2.
    return static_cast<int>(std::floor(score / mEnv.Context.Get<ChargeMgr>().TargetScore.RawFloat()));
}

std::vector<MatchResult> ChargeApi::CheckCanReleaseCharge() {
    const ChargeMgr& bar = mEnv.Context.Get<ChargeMgr>();
    if (!IsInPlay() || bar.CurScore < bar.TargetScore) {
        return {};
    }
    LogicApi& logic = *mEnv.LogicApi;
    // This comes before the stability check, so the view is told even while the board still moves
    // and no groups are returned.
    mEnv.ViewApi->ReleaseChargeReady();
    if (!logic.CheckBoardIsStable() || logic.CheckCloudIsMoving()) {
        return {};
    }
    ColorGrid colors(mEnv.MaxRow, mEnv.MaxCol);
    logic.EachGrid([&](const Entity& pGrid) {
        const Entity* piece = pGrid.CellIn<Mid>();
        const bool canTurn = !pGrid.Is<IsHideGrid>() && !LogicApi::CheckHasChain(pGrid);  // else nothing would come
        if (piece && canTurn && pGrid.Is<IsShowing>() && LogicApi::IsResting(pGrid) &&
            !LogicApi::CheckGridHasSelectedByRainbow(&pGrid) && LogicApi::CheckGridIsJoinMatch(pGrid)) {
            colors.At(pGrid.Get<GridPos>().Value) = static_cast<int>(piece->Get<CellColor>().Value);
        }
    });
    // All or nothing: at level 2 with a GenCount of 3, five groups are too few for six and are
    // dropped. The bar stays full then, but each group found has still used a draw of
    // EliminateRand.
    const int count = CalculateChargeLv() * mEnv.Settings->Charge.GenCount;
    std::vector<MatchResult> groups = ChargeMatchUtil::GetMatchResults(count, colors, mEnv.EliminateRand.Rand);
    return static_cast<int>(groups.size()) < count ? std::vector<MatchResult>() : groups;
}

// ---- Released

void ChargeApi::ReleaseCharge(std::vector<MatchResult> pGroups) {
    if (!State.Enable || pGroups.empty()) {
        return;
    }
    const EliChargeCfg& cfg = mEnv.Settings->Charge;
    Entity& manager = *mEnv.Context.EntityOf<ChargeMgr>();
    ChargeMgr& bar = manager.Get<ChargeMgr>();
    HInt& score = manager.Get<ChargeScore>().Value;
    // The price is worked out before either score changes, because CalculateChargeLv reads the
    // ChargeScore that is lowered below. With a target of 100, a score of 250 and a CurScore of
    // 230, the price is 200 and both end at 50.
    const HInt used = bar.TargetScore * CalculateChargeLv();
    bar.CurScore = std::max(bar.CurScore, score) - used;
    score -= used;
    bar.CurFrame = 0;
    bar.Enable = false;
    manager.Get<ReadyChargeTimer>().CurFrame = 0;

    for (const MatchResult& group : pGroups) {
        for (const GridPosition point : group.MatchedPoints) {
            // The lock has no end of its own; OnCellCharged or CallOff takes it off.
            mEnv.LogicApi->LockGrid(*mEnv.LogicApi->GetGrid(point), GridLockReason::Charge, LogicApi::Forever);
        }
    }
    mEnv.ViewApi->ChargeLockArea(pGroups);
    mEnv.ViewApi->ReleaseCharge(0, static_cast<float>(cfg.ChargePrepareTime) / 1000, pGroups.front().CombinePoint);
    manager.Add<Eliminate::ApplyChargeEffect>(
        {.TargetFrame = Ticks(cfg.ChargePrepareTime), .Datas = std::move(pGroups)});
}

void ChargeApi::ApplyChargeEffect() {
    Entity& manager = *mEnv.Context.EntityOf<ChargeMgr>();
    if (!State.Enable || !manager.Has<Eliminate::ApplyChargeEffect>()) {
        return;
    }
    const EliChargeCfg& cfg = mEnv.Settings->Charge;
    auto& waiting = manager.Get<Eliminate::ApplyChargeEffect>();
    // The queue is not empty here: ReleaseCharge refuses an empty list, and the component goes
    // with its last group. Moving the group out first keeps it alive past erase and Remove.
    const MatchResult group = std::move(waiting.Datas.front());
    waiting.Datas.erase(waiting.Datas.begin());
    if (waiting.Datas.empty()) {
        manager.Remove<Eliminate::ApplyChargeEffect>();
        mEnv.ViewApi->ChargeEnd();
    } else {
        waiting.TargetFrame = Ticks(cfg.ChargeReleaseIntervalTime + cfg.TurretLaunchAnimTime);
        waiting.CurFrame = 0;
        mEnv.ViewApi->ReleaseCharge(static_cast<float>(cfg.TurretLaunchAnimTime) / 1000,
                                    static_cast<float>(cfg.ChargeReleaseIntervalTime) / 1000,
                                    waiting.Datas.front().CombinePoint);
    }
    mEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliApplyChargeEffect);

    Entity& grid = *mEnv.LogicApi->GetGrid(group.CombinePoint);
    grid.Replace<ChargeLockData>({group});
    const int launch = Ticks(cfg.TurretLaunchTime);
    mEnv.Context.CreateEntity().Add<ChargeItem>({.TargetPos = group.CombinePoint, .TargetFrame = launch});
    // The conversion waits for launch and flight together: with 10 ticks to launch and 20 to fly,
    // the piece comes after 30. The GenerateByCharge tag is how CallOff finds it again.
    mEnv.GenerateApi->DelayConvertToOtherCell(launch + Ticks(cfg.ChargeItemFlyTime),
                                              {.Reason = EliminateReason::ConvertToOtherCell,
                                               .Color = ColorType::Colorful,
                                               .EliType = EliType::Charge,
                                               .EliIndex = mEnv.EliminateApi->NextEliminateIndex()},
                                              CellGeneratingType::GenerateByCharge,
                                              {CellType::Normal, ColorType::Colorful}, grid, 0);
}

void ChargeApi::OnCellCharged(Entity& pGrid) {
    // After CallOff the data is gone, so a piece that still arrives sets off no match.
    if (!pGrid.Has<ChargeLockData>()) {
        return;
    }
    // Copied, because Remove takes the component away before the points are used.
    const MatchResult group = pGrid.Get<ChargeLockData>().Mr;
    pGrid.Remove<ChargeLockData>();
    for (const GridPosition point : group.MatchedPoints) {
        LogicApi::Unlock(*mEnv.LogicApi->GetGrid(point), GridLockReason::Charge);
    }
    mEnv.MatchApi->ApplyMatch(group);
}

void ChargeApi::CallOff() {
    for (Entity& manager : mEnv.Context.Each<Eliminate::ApplyChargeEffect>()) {
        manager.Remove<Eliminate::ApplyChargeEffect>();
        mEnv.ViewApi->ChargeEnd();
    }
    for (Entity& grid : mEnv.Context.Each<LockingGrid>()) {
        LogicApi::Unlock(grid, GridLockReason::Charge);
    }
    for (Entity& grid : mEnv.Context.Each<ChargeLockData>()) {  // its piece may be on the way already
        grid.Remove<ChargeLockData>();
    }
    // Other conversions share this component, so the generating type tells which ones belong to a
    // charge.
    for (Entity& conversion : mEnv.Context.Each<DelayConvertToOtherCell>()) {
        if (conversion.Get<DelayConvertToOtherCell>().GeneratingType == CellGeneratingType::GenerateByCharge) {
            conversion.Remove<DelayConvertToOtherCell>();
            conversion.Set<IsDestroy>(true);
        }
    }
    for (Entity& item : mEnv.Context.Each<ChargeItem>()) {
        if (!item.Is<IsDestroy>()) {
            item.Destroy();
        }
    }
}

}  // namespace Tolvar::Eliminate

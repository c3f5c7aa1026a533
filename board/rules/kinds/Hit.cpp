/*
 * Carries out the steps from which the rules of the kinds are built: admit and record a hit, take
 * hit points, destroy the cell, tell the view and pass hits on to others. Admission comes first,
 * as it also sets how long the grid is busy, and destruction follows only when no hit point is
 * left. For big cells the damage and the count of bombs belong to the whole, while the hit itself
 * holds one part; removal then spreads to all parts.
 */
#include "board/rules/kinds/Hit.h"

#include "board/model/components/Props.h"
#include "board/rules/PropApi.h"
#include "config/tables/Board.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {

void Hit::Count(bool pIsFelt) {
    // Records the hit points from before the hit, so it has to run ahead of Damage.
    Record(Cell.Get<Hp>().Value, Cell.Get<CellColor>().Value);
    EliminateFrame = Ticks(Cfg.Logic.EliminatingTime);
    if (pIsFelt) {
        Vibrate();
    }
}

bool Hit::Accept(bool pIsFelt) {
    if (IsRefusedBomb(Cell, 1)) {
        return false;
    }
    Count(pIsFelt);
    return true;
}

bool Hit::IsRefusedBomb(Entity& pCounter, int pLimit) const {
    const Entity* source = Env.Context.Find(Data.SrcEntity);
    // The increment stands last, so that only bombs set off by a rainbow are counted, and asking
    // twice would count one bomb twice. With a limit of 1 the first bomb makes the count 1 and
    // passes; the second makes it 2 and is refused. A cell without the counter refuses none.
    return Data.Reason == EliminateReason::Bomb && pCounter.Has<ValidEliminateData_Bomb>() && source &&
           source->Is<IsTriggerByRainbow>() && ++pCounter.Get<ValidEliminateData_Bomb>().Count > pLimit;
}

// ---- What it does

bool Hit::Damage(bool pIsAll) const {
    int& hp = Cell.Get<Hp>().Value;
    hp = pIsAll ? 0 : hp - 1;
    // Zero is written through the reference but not passed to SetHp: the caller goes on to
    // Destroy, which reports it with OnCellHpZero.
    if (hp != 0) {
        Logic.SetHp(Cell, hp);
    }
    return hp == 0;
}

void Hit::Destroy(int pDestroyFrame, bool pIsCounted) const {
    Logic.OnCellHpZero(Cell);
    Cell.Replace<DestroyCell>({.TargetFrame = pDestroyFrame});
    if (pIsCounted) {
        Logic.OnCellDestroy(Cell, false);
    }
}

bool Hit::Leave(int pDestroyTicks, float pSeconds) const {
    ShowDestroyed(pSeconds);
    Destroy(pDestroyTicks);
    AddToFootclothFilter();
    return true;
}

void Hit::AddToFootclothFilter() const {
    const GridPosition place = Place();
    Env.EliminateApi->TryAddExtraPropInfo(Data, {&place, 1});
}

bool Hit::HitFloor() {
    if (!Accept() || !Damage()) {
        return false;
    }
    ShowDestroyed();
    Destroy(DestroyTicks(), false);
    return true;
}

bool Hit::HitEndless(int pBusyTime) {
    if (IsRefusedBomb(Cell, 1)) {
        return false;
    }
    Record(0);
    EliminateFrame = Ticks(pBusyTime);
    Logic.TryCollectGoal(Cell);
    return true;
}

// ---- What is seen

static SwapDirection GetEliminateDir(GridPosition pWay) {
    using enum SwapDirection;
    // Columns go before rows: 2 columns and -1 row give Right, and only a way without columns can
    // give Up or Down.
    return pWay.Column > 0 ? Right : pWay.Column < 0 ? Left : pWay.Row > 0 ? Up : pWay.Row < 0 ? Down : None;
}

void Hit::ShowHit() const {
    const Entity* source = Env.Context.Find(Data.SrcEntity);
    const auto* from = source ? source->TryGet<GridPos>() : nullptr;
    Tell({.Cmd = ViewCmdType::CellEliminate,
          .EliDir = from ? GetEliminateDir(Place() - from->Value) : SwapDirection::None,
          .TargetColor = Data.Color});
}

void Hit::ShowDestroyed(float pDuration) const {
    if (Cell.Has<LogicView>()) {
        const float duration = pDuration < 0 ? Cfg.View.CellNormalDestroyAnimTime : pDuration;
        Tell({.Cmd = ViewCmdType::CellDestroy, .Duration = duration});
    } else if (Logic.CheckIsNewPoint(Place())) {
        Cell.TryRemove<ResourceInfo>();  // it went before it was seen
    } else if (Env.IsEnableView) {
        const bool isNormal = Type() == CellType::Normal;
        const std::string name = isNormal ? Engine::NameOf(Cell.Get<CellColor>().Value) : Engine::NameOf(Type());
        ZelFramework::HLog::Error(isNormal ? "消除普通颜色棋子 error! {0} {1}" : "消除 {0} error! pos : {1}", name,
                                  Place().ToString());
    }
}

// ---- What it does to others

void Hit::HitLater(GridPosition pPlace, EliminateReason pReason, EliType pType, int pTicks) const {
    if (Entity* grid = Logic.GetGrid(pPlace)) {
        // Each call draws a new wave index, so a big cell does not take two such hits for the same
        // one.
        Env.EliminateApi->DelayEliminateGrid(*grid, NewHit(pReason, pType), pTicks);
    }
}

ThrowCellData Hit::Throw(Entity& pSource, const ThrowRules& pRules, ThrowingTargetSelector pSelector) const {
    return {
        .TargetFrame = Ticks(Cfg.Logic.ThrowCheckIntervalTime),
        .Cell = pRules.ThrowCellType,
        .Color = pRules.ThrowCellColor,
        .Hp = pRules.ThrowCellHp,
        .CellParams = -1,
        .Count = pRules.ThrowCnt,
        .EliData = {.Reason = EliminateReason::ConvertToOtherCell, .EliType = EliType::Throwing, .SrcEntity = pSource},
        .StartPos = Place(),
        .ThrowDelayTime = pRules.GenCellDelayTime,
        .ThrowDelayInOneTime = pRules.GenIntervalInOneTime,
        .DelayUnlockTimeAfterThrowing = pRules.GenSelfLockTime,
        .Selector = pSelector,
        .GenCellFlyVelocity = pRules.GenCellFlyVelocity,
        .GenCellFlyMinTime = pRules.GenCellFlyMinTime,
        .SrcCell = pSource};
}

void Hit::FreeOfFlies(Entity* pCell) const {
    if (pCell && pCell->Has<BeFlySelectedData>()) {
        Env.PropApi->UnlockBeAttackByFly(*pCell);
        Env.PropApi->ChangeFlyTarget(*pCell);
    }
}

void Hit::Release(Entity* pCell) const {
    if (pCell) {
        // The mark is cleared even when nothing flies to the cell yet; FreeOfFlies alone would
        // leave it as it is.
        pCell->Set<IsSelectedByFly>(false);
        FreeOfFlies(pCell);
    }
}

// ---- Big cells

bool Hit::Accept(Entity& pWhole, const BigCellRules& pRules) {
    // Set before the checks, so a refused hit carries the busy time as well.
    EliminateFrame = Ticks(pRules.EliminatingTime);
    if (auto* record = pWhole.TryGet<EliDataRecord>()) {
        // If wave 7 reaches three parts, the first stores 7 and the other two stop here. The index
        // is stored before the bomb is judged, so a refused bomb has used up its wave, too.
        // Without a record, each part counts.
        if (Contains(record->EliIndexLst, Data.EliIndex)) {
            return false;
        }
        record->EliIndexLst.push_back(Data.EliIndex);
        record->CurFrame = 0;
    }
    return !IsRefusedBomb(pWhole, pRules.BombEliminateCountLimit);
}

int Hit::Damage(Entity& pWhole) const {
    int& hp = pWhole.Get<Hp>().Value;
    // The record gets the hit points from before the hit, the caller those after it.
    Record(hp);
    std::vector<GridPosition> places;
    LogicApi::EachPart(pWhole, [&](const Entity& pPart) { places.push_back(pPart.Get<GridPos>().Value); });
    Env.EliminateApi->TryAddExtraPropInfo(Data, places);
    return --hp;
}

void Hit::ChangeStage(Entity& pWhole, int pHp) const {
    Logic.UpdateBigCell(pWhole, Type(), ColorType::None, pHp, pWhole.Get<GridPos>().Value);
}

void Hit::ShowStage(Entity& pWhole, int pHp) const {
    ChangeStage(pWhole, pHp);
    Env.ViewApi->OnHpChanged(pWhole, pHp, -1);
}

void Hit::LockParts(Entity& pWhole, int pTime) const {
    LogicApi::EachPart(pWhole, [&](Entity& pPart) {
        pPart.Replace<LockCellEliminate>(
            {.TargetFrame = Ticks(pTime), .LockReason = CellLockReason::CabinetDoorDestroy});
    });
}

bool Hit::Remove(Entity& pWhole, int pDestroyTicks, bool pIsGoal, float pSeconds) const {
    // Hands on the busy time that Accept has set; without that call before it, the parts would get
    // 0.
    LogicApi::EachPart(pWhole, [&](Entity& pPart) { Logic.RemovePart(pPart, pDestroyTicks, EliminateFrame); });
    pWhole.Replace<DestroyCell>({.TargetFrame = pDestroyTicks});
    if (pIsGoal) {
        // Collected once, through the part that was hit, and not for each part.
        Logic.TryCollectGoal(Cell);
    }
    Env.ViewApi->Tell(pWhole, {.Cmd = ViewCmdType::CellDestroy, .Duration = pSeconds});
    return true;
}

bool Hit::HitWhole(Entity& pWhole, const BigCellRules& pRules) {
    if (!Accept(pWhole, pRules)) {
        return false;
    }
    const int hp = Damage(pWhole);
    Vibrate();
    // From 2 the hit shows the stage for 1 and returns false; from 1 it comes to 0 and returns
    // true. A later wave makes it -1, which shows nothing and returns false, so the whole is not
    // removed twice.
    if (hp > 0) {
        ShowStage(pWhole, hp);
    }
    return hp == 0;
}

}  // namespace Tolvar::Eliminate

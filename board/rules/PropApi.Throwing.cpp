/*
 * Throws pieces from one grid to others. StartThrowing stores the request on the start grid, and
 * Process_Throwing tries to carry it out; with too few landings the request stays there for
 * another try. TryThrowing sorts possible landings into tiers, sends a piece to each chosen one
 * and then removes the thrower if the request asks for it. Start and landing grids are locked for
 * different reasons, and the order of these locks matters when a piece lands where it was thrown.
 */
#include "board/rules/PropApi.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using HMath::HInt;
using ZelFramework::HLog;
using ZelFramework::Utility::HRandom;

namespace Tolvar::Eliminate {

namespace {

/// Where thrown pieces may land, the best places in the first tier.
struct Landings {
    EcsEnv& Env;
    const ThrowCellData& Throw;
    std::array<std::vector<GridPosition>, 5> Tiers{};

    LogicApi& Logic = *Env.LogicApi;
    static constexpr int Nowhere = -1;

    // These tests hold for all selectors. They keep out covered grids and those that a fly, a
    // rainbow or a pending conversion has already claimed.
    static bool IsFree(const Entity& pGrid) {
        return LogicApi::IsInCurBoard(pGrid) && !pGrid.CellIn<Top>() && !pGrid.Has<EliminateAndGenerateCellData>() &&
               !LogicApi::CheckGridHasSelectedByRainbow(&pGrid) && !LogicApi::CheckHasBeFlySelected(pGrid) &&
               !pGrid.Has<BeFlySelectedData>() && !pGrid.Has<BeRainbowSelected>();
    }

    /// The tier of a grid for what lands among the pieces.
    int TierOfPiece(const Entity& pGrid) const {
        const bool isStart = pGrid.Get<GridPos>().Value == Throw.StartPos;
        const Entity* mid = pGrid.CellIn<Mid>();
        // Who throws itself away leaves a place.
        const bool isVacated = Throw.IsDelayDestroySrcCell && mid && mid == Env.Context.Find(Throw.SrcCell);
        // The lock on the start grid is ignored, because StartThrowing may have put it there. That
        // grid counts just when the thrower on it is about to go; other grids must be unlocked.
        if (pGrid.Get<GState>().Value != GridState::Idle || (isStart ? !isVacated : pGrid.Has<LockingGrid>())) {
            return Nowhere;
        }
        if (!mid || isStart) {
            // An empty place is the first choice for Nest and the second for other selectors,
            // which replace normal pieces first.
            return Throw.Selector == ThrowingTargetSelector::Nest         ? 0
                   : Logic.CheckUpHasHideGrid(pGrid.Get<GridPos>().Value) ? Nowhere
                                                                          : 1;
        }
        if (!mid->Has<LogicView>()) {
            return Nowhere;  // not on the board yet
        }
        const CellType type = mid->Get<Cell>().CellType;
        if (type == CellType::Normal) {
            // A Suitcase takes Color5 pieces last, after other normal pieces and empty places.
            return Throw.Selector == ThrowingTargetSelector::Suitcase &&
                           mid->Get<CellColor>().Value == ColorType::Color5
                       ? 2
                       : 0;
        }
        const bool isSame = type == Throw.Cell && Throw.Selector != ThrowingTargetSelector::Suitcase;
        // A piece of the thrown type is a last resort, and just with exactly 1 Hp; at 2 it is
        // refused.
        return isSame && mid->Get<Hp>().Value == 1 ? 2 : Nowhere;
    }

    /// Sand covers the floor.
    int TierOfSand(const Entity& pGrid) const {
        if (pGrid.Has<IsThrowingBottomCell>()) {
            return Nowhere;
        }
        const CellType mid = LogicApi::MidType(pGrid);
        const Entity* cell = pGrid.CellIn<Mid>();
        const bool isLarge = cell && (cell->Has<BigCellRef>() || KindRules::Of(mid).FillsItsGrid);
        if (const Entity* bottom = pGrid.CellIn<Bottom>()) {
            const int hp = bottom->Get<Hp>().Value;
            // Existing sand comes after bare floor: 1 Hp gives tier 2, 2 Hp gives tier 3, or 4
            // under a large piece. A floor of another type or with 3 Hp is refused.
            return bottom->Get<Cell>().CellType != Throw.Cell || hp < 1 || hp > 2 ? Nowhere
                   : hp == 1                                                      ? 2
                   : isLarge                                                      ? 4
                                                                                  : 3;
        }
        // On bare floor, grids with small pieces or none come before those with large ones.
        return KindRules::Of(mid).Closes ? Nowhere : isLarge ? 1 : 0;
    }

    void Enter(const Entity& pGrid) {
        const int tier = !IsFree(pGrid)                                       ? Nowhere
                         : Throw.Selector == ThrowingTargetSelector::MoleSand ? TierOfSand(pGrid)
                                                                              : TierOfPiece(pGrid);
        if (tier != Nowhere) {
            Tiers[static_cast<size_t>(tier)].push_back(pGrid.Get<GridPos>().Value);
        }
    }
};

}  // namespace

static std::vector<GridPosition> FindThrowingPosLst(EcsEnv& pEnv, const ThrowCellData& pThrow) {
    Landings landings{pEnv, pThrow};
    auto& [first, second, third, fourth, fifth] = landings.Tiers;
    const auto count = static_cast<size_t>(pThrow.Count);
    HRandom& chance = pEnv.EliminateRand.Rand;

    if (pThrow.Selector == ThrowingTargetSelector::Nest) {
        // The highest rows that have room.
        const Board& board = pEnv.LogicApi->GetBoard();
        // A row is entered whole before the count is tested. With 3 wanted and rows offering 2 and
        // 4 places, the list holds 6, and the shuffle lets any of them be among the first 3 used.
        for (int row = board.Rows - 1; row >= 0 && first.size() < count; --row) {
            for (int column = 0; column < board.Columns; ++column) {
                if (const Entity* grid = pEnv.LogicApi->GetGrid({row, column})) {
                    landings.Enter(*grid);
                }
            }
        }
        chance.Shuffle(first);
        return first;
    }

    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) { landings.Enter(pGrid); });
    std::vector<GridPosition> places;
    const auto take = [&](const std::vector<GridPosition>& pTier) {
        // The inner minimum keeps the unsigned subtraction from wrapping. With 5 wanted and 3
        // found, at most 2 more are taken.
        const size_t taken = std::min(pTier.size(), count - std::min(count, places.size()));
        places.insert(places.end(), pTier.begin(), pTier.begin() + static_cast<std::ptrdiff_t>(taken));
    };
    if (pThrow.Selector == ThrowingTargetSelector::MoleSand) {
        for (auto& tier : landings.Tiers) {
            if (places.size() < count) {
                chance.Shuffle(tier);
                take(tier);
            }
        }
        return places;
    }
    chance.Shuffle(first);
    // A tier is shuffled just when places from it may be needed. CreateFly draws from the same
    // generator, so an extra shuffle here would change later random results.
    if (first.size() < count) {
        chance.Shuffle(second);
        if (first.size() + second.size() < count) {
            chance.Shuffle(third);
        }
    }
    // The tiers are taken in order of preference. The list may still end up shorter than Count,
    // which TryThrowing has to check.
    take(first);
    take(second);
    take(third);
    return places;
}

void PropApi::StartThrowing(ThrowCellData pThrow) {
    Entity* grid = mEnv.LogicApi->GetGrid(pThrow.StartPos);
    if (!grid) {
        return;
    }
    // A grid holds one request at a time. A second one is dropped, not queued, and the first keeps
    // its data and lock.
    if (grid->Has<ThrowCellData>()) {
        HLog::Warning("{0} Grid 上已有棋子投掷数据组件：ThrowCellData", pThrow.StartPos.ToString());
        return;
    }
    // The lock has no end because nobody knows when enough landings will turn up; Process_Throwing
    // lifts or replaces it on success. The selector is read before pThrow is moved from.
    if (pThrow.Selector != ThrowingTargetSelector::Nest) {
        mEnv.LogicApi->LockGrid(*grid, GridLockReason::Default, LogicApi::Forever);
    }
    grid->Add<ThrowCellData>(std::move(pThrow));
    Process_Throwing(*grid);
}

Entity& PropApi::CreateThrowCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition) {
    Entity& cell = mEnv.LogicApi->CreateCell(pType, pColor, pHp, pPosition, 0);
    cell.TryRemove<ResourceInfo>();  // its picture does not wait for the next tick
    cell.Add<LogicView>({.ViewType = ViewType::CellView});
    mEnv.ViewApi->InitView(cell);
    return cell;
}

void PropApi::Process_Throwing(Entity& pGrid) {
    auto& pending = pGrid.Get<ThrowCellData>();
    if (!TryThrowing(pending)) {
        // The request and the lock stay on the grid, and the count starts again for the next try.
        pending.CurFrame = 0;
        return;
    }
    // The start grid can also be a landing of this very throw. Its new lock must then survive, or
    // the grid would be free before the piece arrives.
    const bool isLanding = LogicApi::IsLockedFor(pGrid, GridLockReason::GenThrowing);  // of another throw
    if (pending.Selector != ThrowingTargetSelector::Nest && !isLanding) {
        if (const int ticks = Ticks(pending.DelayUnlockTimeAfterThrowing)) {
            mEnv.LogicApi->LockGrid(pGrid, GridLockReason::Default, ticks, true);
        } else {
            pGrid.TryRemove<LockingGrid>();
        }
    }
    pGrid.Remove<ThrowCellData>();
}

bool PropApi::TryThrowing(const ThrowCellData& pThrow) {
    const std::vector<GridPosition> places = FindThrowingPosLst(mEnv, pThrow);
    // It is all or nothing: no piece leaves until there is a landing for each.
    if (static_cast<int>(places.size()) < pThrow.Count) {
        return false;
    }
    for (int i = 0; i < pThrow.Count; ++i) {
        // With a delay of 100 and 50 between pieces, the third leaves after 100 + 50 * 2 = 200
        // milliseconds.
        ThrowingCell(pThrow, *mEnv.LogicApi->GetGrid(places[static_cast<size_t>(i)]),
                     pThrow.ThrowDelayTime + pThrow.ThrowDelayInOneTime * i);
    }
    OnThrowingSuccess(pThrow);
    return true;
}

void PropApi::ThrowingCell(const ThrowCellData& pThrow, Entity& pLanding, HInt pDelay) {
    const HMath::HVector3 start = mEnv.LogicApi->GetGrid(pThrow.StartPos)->Get<Position>().Value;
    const HMath::HVector3 end = pLanding.Get<Position>().Value;
    // A distance of 6 at velocity 12 takes 500 milliseconds; a minimum of 600 would stretch that
    // to 600.
    const HInt flight = HMath::HMathUtil::Max(HMath::HVector3::Distance(start, end) * 1000 / pThrow.GenCellFlyVelocity,
                                              pThrow.GenCellFlyMinTime);
    const int ticks = Ticks(flight + pDelay);
    // What lies on the floor marks just the floor as taken, so the piece above gets no lock from
    // this throw.
    if (KindRules::Of(pThrow.Cell).LayOnFloor) {
        mEnv.LogicApi->SetThrowingBottomCell(pLanding, ticks + Cfg().ThrowLockFrame);
    } else {
        // If the start grid is the landing, it may still have the endless lock from StartThrowing.
        // That one goes first, and the new lock lasts ThrowLockFrame ticks beyond the landing.
        LogicApi::Unlock(pLanding, GridLockReason::Default);
        mEnv.LogicApi->LockGrid(pLanding, GridLockReason::GenThrowing, ticks + Cfg().ThrowLockFrame);
        mEnv.FallDownApi->EndFall(pLanding);
    }

    EliData hit = pThrow.EliData;
    hit.EliIndex = mEnv.EliminateApi->NextEliminateIndex();
    mEnv.GenerateApi->DelayConvertToOtherCell(
        ticks, hit, CellGeneratingType::GenerateAnywhere,
        {.Type = pThrow.Cell, .Color = pThrow.Color, .Hp = pThrow.Hp, .Params = pThrow.CellParams}, pLanding, 0);
    // The landing is already scheduled, so a missing source costs just the view command.
    if (Entity* source = mEnv.Context.Find(hit.SrcEntity)) {
        const float delay = pDelay.RawFloat() / 1000;
        constexpr int ShownLonger = 3;
        // The ticks include the wait before the start, so it is subtracted: a wait of 0.2 seconds
        // and a flight of 0.5 give about 0.5 plus three ticks.
        mEnv.ViewApi->Tell(*source, {.Cmd = ViewCmdType::ThrowingCell,
                                     .Duration = mEnv.Clock.Frame2Time(ticks + ShownLonger) - delay,
                                     .Delay = delay,
                                     .TargetPos = end.ConvertViewVector3()});
    }
}

void PropApi::OnThrowingSuccess(const ThrowCellData& pThrow) {
    Entity* thrower = mEnv.Context.Find(pThrow.SrcCell);
    if (!pThrow.IsDelayDestroySrcCell || !thrower) {
        return;
    }
    // Both times include the throw delay, so the thrower is still there when its first piece
    // leaves.
    const int destroyTicks = Ticks(Cfg().DestroyCellTime + pThrow.ThrowDelayTime);
    const int eliminatingTicks = Ticks(Cfg().EliminatingTime + pThrow.ThrowDelayTime);
    if (thrower->Has<BigCell>()) {
        // A big piece covers several grids, and each has to stop falling and be given up
        // separately.
        LogicApi::EachPart(*thrower, [&](Entity& pPart) {
            mEnv.LogicApi->GridOf(pPart)->TryRemove<FallingCell>();
            mEnv.LogicApi->RemovePart(pPart, destroyTicks, eliminatingTicks);
        });
        mEnv.ViewApi->Tell(*thrower, {ViewCmdType::CellDestroy});
    } else {
        mEnv.LogicApi->GridOf(*thrower)->TryRemove<FallingCell>();
        LogicApi::Vacate(*mEnv.LogicApi->GridOf(*thrower), eliminatingTicks);
        // A single thrower that still has Hp is removed without the zero Hp handling and without a
        // destroy command to the view.
        if (thrower->Get<Hp>().Value == 0) {
            mEnv.LogicApi->OnCellHpZero(*thrower);
            mEnv.ViewApi->Tell(*thrower, {ViewCmdType::CellDestroy});
        }
    }
    thrower->Replace<DestroyCell>({.TargetFrame = destroyTicks});
}

}  // namespace Tolvar::Eliminate

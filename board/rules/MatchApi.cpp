/*
 * Finds groups of equal colour on the board and carries them out. Requests and locks are left as
 * components on the board entity, while the searches refill one shared colour map from the grids
 * and hand it to MatchUtil. SetSwapData has to run on the results before ChangeCombinePoint and
 * ApplyMatch, since both read IsAfterSwap. ApplyMatch may hold back matches that a falling piece
 * is about to enlarge; for each one left it eliminates the pieces, sends them flying if they
 * combine, hits the neighbours and spreads the footcloth.
 */
#include "board/rules/MatchApi.h"
#include "board/model/BoardEvents.h"
#include "board/model/components/Props.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"

#include <algorithm>

using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

// ---- Asking for a search

void MatchApi::TryMatchInCurFrame() {
    mEnv.Context.EntityOf<Board>()->Set<IsNeedMatchAll>(true);
}

// Each request is a further entry in the list, so a later one does not replace an earlier one,
// unlike the single flag of TryMatchInCurFrame.
void MatchApi::TryMatchInDelayFrame(int pTicks) {
    mEnv.Context.Get<IsNeedDelayMatchAll>().DelayFrameLst.push_back(pTicks);
}

// A lock can only be lengthened. With a target of 10 and 4 ticks gone, 6 are left: a call for 5
// changes nothing, a call for 8 puts a new lock of 8 in its place.
void MatchApi::LockMatch(int pTicks) {
    const auto* lock = mEnv.Context.EntityOf<Board>()->TryGet<Eliminate::LockMatch>();
    if (!lock || lock->TargetFrame - lock->CurFrame < pTicks) {
        mEnv.Context.EntityOf<Board>()->Replace<Eliminate::LockMatch>({.TargetFrame = pTicks});
    }
}

void MatchApi::UnlockMatch() {
    Entity& board = *mEnv.Context.EntityOf<Board>();
    board.TryRemove<Eliminate::LockMatch>();
}

// ---- Searching

const ColorGrid& MatchApi::InitColorMap() {
    // The map is kept between searches and built anew only when the board's size changes. Old
    // colours cannot linger, as the loop below writes each place. Callers get a reference to it,
    // so the next search overwrites what they hold.
    if (mColorMap.Rows() != mEnv.MaxRow || mColorMap.Columns() != mEnv.MaxCol) {
        mColorMap = ColorGrid(mEnv.MaxRow, mEnv.MaxCol);
    }
    // The list is read by a running iterator, not by position: it must hold the grids row by row
    // from row 0, with at least MaxRow × MaxCol entries.
    const std::vector<EntityRef>& grids = mEnv.LogicApi->GetBoard().Grids;
    auto next = grids.begin();
    for (int row = 0; row < mEnv.MaxRow; ++row) {
        for (int column = 0; column < mEnv.MaxCol; ++column) {
            mColorMap.At(row, column) = LogicApi::GetMatchColorInt(mEnv.Context.Find(*next++));
        }
    }
    return mColorMap;
}

std::vector<MatchResult> MatchApi::FindMatch() {
    InitColorMap();
    return MatchUtil::GetMatchResult(mColorMap);
}

// While matching is locked, a swap finds nothing. The other two searches here do not look at the
// lock, so their callers have to.
std::optional<MatchResult> MatchApi::TryGetMatchResultAtPointAfterSwap(GridPosition pPosition) {
    if (mEnv.Context.EntityOf<Board>()->Has<Eliminate::LockMatch>()) {
        return {};
    }
    return MatchUtil::TryGetMatchResultAtPointAfterSwap(pPosition, InitColorMap());
}

std::optional<MatchResult> MatchApi::TryFindMatchInPosByAllMatch(GridPosition pPosition) {
    return MatchUtil::TryGetMatchResultAtPointByAllMatch(pPosition, InitColorMap());
}

// ---- Where the pieces of a match meet

void MatchApi::SetSwapData(std::vector<MatchResult>& pResults) {
    // Ties each match to the first swap that has an end in it and makes that end the combine
    // point. If both ends lie in the match, the beginning wins.
    bool isAny = false;
    for (MatchResult& result : pResults) {
        result.IsAfterSwap = false;
        for (const Entity& entity : mEnv.Context.Each<SwapGridData>()) {
            const SwapGridData& swap = entity.Get<SwapGridData>();
            const bool isBegin = Contains(result.MatchedPoints, swap.BeginPos);
            if (isBegin || Contains(result.MatchedPoints, swap.EndPos)) {
                result.CombinePoint = isBegin ? swap.BeginPos : swap.EndPos;
                result.IsAfterSwap = isAny = true;
                break;
            }
        }
    }
    // The swaps go only after all results are done, because one swap can complete two matches, one
    // at each end. As soon as one match has used a swap, all of them go; if none has, they stay
    // for a later call.
    if (isAny) {
        for (Entity& entity : mEnv.Context.Each<SwapGridData>()) {
            entity.Destroy();
        }
    }
}

// Chooses where the special piece comes to be. A line makes none, so its point stays as it is.
void MatchApi::ChangeCombinePoint(MatchResult& pResult) {
    if (pResult.MatchType == MatchType::Normal) {
        return;
    }
    const auto isFree = [this](GridPosition pPoint) { return !mEnv.LogicApi->GetGrid(pPoint)->CellIn<Top>(); };
    const auto restedAt = [this](GridPosition pPoint) {
        const auto* rest = mEnv.LogicApi->GetGrid(pPoint)->TryGet<FallingCompletedData>();
        return rest ? rest->FallCompletedFrame : 0;
    };
    GridPosition point = pResult.CombinePoint;
    // Without a swap, the point moves to the piece that came to rest last; a grid without a record
    // counts as 0. On a tie the present point is kept: with frames 0, 120 and 120 it stays on
    // either 120, but from the 0 it moves to the first 120.
    if (!pResult.IsAfterSwap && mEnv.Settings->Logic.EnableMatchPointSelector) {
        const GridPosition latest = *std::ranges::max_element(pResult.MatchedPoints, {}, restedAt);
        point = restedAt(latest) == restedAt(point) ? point : latest;
    }
    // A point with something in its Top layer cannot be used, so the first matched point without
    // one takes its place. If all are covered, the combine point is left as it came.
    const auto free = isFree(point) ? pResult.MatchedPoints.end() : std::ranges::find_if(pResult.MatchedPoints, isFree);
    if (free != pResult.MatchedPoints.end()) {
        pResult.CombinePoint = *free;
    } else if (isFree(point)) {
        pResult.CombinePoint = point;
    }
}

// ---- Matches that a falling piece is about to make larger wait for it

bool MatchApi::HasSameColorFallingDown(GridPosition pPosition, ColorType pColor) {
    // Tells whether a piece of the colour is on its way to this position, first in the grid itself
    // and then upwards through its column. Grids without a Mid piece are passed over; a missing or
    // hidden grid ends the search.
    LogicApi& logic = *mEnv.LogicApi;
    const auto arrives = [&](const Entity& pGrid) {
        const GridState state = pGrid.Get<GState>().Value;
        return (state == GridState::Falling || state == GridState::Generating) && LogicApi::GetColor(&pGrid) == pColor;
    };
    const auto isOther = [&](const Entity& pGrid) { return LogicApi::GetColor(&pGrid) != pColor; };

    const Entity* grid = logic.GetGrid(pPosition);
    if (!grid || !grid->Is<IsShowing>()) {
        return false;
    }
    if (grid->CellIn<Mid>()) {
        if (arrives(*grid)) {
            return true;
        }
        const GridState state = grid->Get<GState>().Value;
        // A resting piece of another colour closes the way. One that is still falling or being
        // generated does not, so the search goes on above it.
        if (state != GridState::Falling && state != GridState::Generating && isOther(*grid)) {
            return false;
        }
    }
    for (int i = 1; i < mEnv.MaxRow; ++i) {
        grid = logic.GetGrid(pPosition + GridPosition::Up * i);
        if (!grid || !grid->Is<IsShowing>()) {
            return false;
        }
        if (grid->CellIn<Mid>()) {
            // Higher up the rule is stricter: the first piece that cannot move or has another
            // colour ends the search, even if it is falling. A movable one of the right colour
            // that is at rest lets it go on.
            if (!LogicApi::CheckGridIsMovable(*grid) || isOther(*grid)) {
                return false;
            }
            if (arrives(*grid)) {
                return true;
            }
        }
    }
    return false;
}

bool MatchApi::CheckNeedFilter(const MatchResult& pResult) {
    const ColorType color = LogicApi::GetMatchColor(mEnv.LogicApi->GetGrid(pResult.CombinePoint));
    return std::ranges::any_of(pResult.MatchedPoints, [&](GridPosition pPoint) {
        // Down is left out, as pieces come from above. For a row match in columns 2 to 4 this
        // looks at columns 1 and 5 beside it and at the three grids above.
        for (const GridPosition step : {GridPosition::Left, GridPosition::Up, GridPosition::Right}) {
            if (!Contains(pResult.MatchedPoints, pPoint + step) && HasSameColorFallingDown(pPoint + step, color)) {
                return true;
            }
        }
        return false;
    });
}

void MatchApi::ApplyMatch(std::vector<MatchResult>& pResults) {
    if (mEnv.Settings->Logic.EnableMatchFilter) {
        // A special match made by a swap is never held back, so the player's move takes effect at
        // once. Those removed here leave their pieces untouched, for a later search to find. The
        // whole list is filtered before anything is applied, so each check sees the board as it
        // was searched.
        std::erase_if(pResults, [this](const MatchResult& pResult) {
            return (pResult.MatchType == MatchType::Normal || !pResult.IsAfterSwap) && CheckNeedFilter(pResult);
        });
    }
    for (const MatchResult& result : pResults) {
        ApplyMatch(result);
    }
}

// ---- One match

void MatchApi::ApplyMatch(const MatchResult& pResult) {
    const bool isLine = pResult.MatchType == MatchType::Normal;
    // The cast needs each MatchType other than Normal to have the same value as the CellType that
    // it makes.
    const auto prop = isLine ? CellType::None : static_cast<CellType>(pResult.MatchType);

    const bool hasFootcloth = EliminatePieces(pResult, prop);
    if (!isLine || pResult.IsColorFul) {
        CombinePieces(pResult, prop);
    }
    if (prop == CellType::Rainbow && mEnv.LogicApi->CheckIsSuperRainbow()) {
        mEnv.AddCurLevelGenSdbCount(1);
    }
    mEnv.AudioApi->PlaySound(isLine                      ? Sound::NormalMatch
                             : prop == CellType::Rainbow ? Sound::RainbowCombine
                                                         : Sound::PropCombine);
    if (isLine) {
        mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    }
    EliminateNeighbours(pResult);
    // One unchained grid with footcloth is enough to spread it to the whole match: if one of five
    // has it, all five are given it, except those with a chain.
    for (const GridPosition point : pResult.MatchedPoints) {
        Entity& grid = *mEnv.LogicApi->GetGrid(point);
        if (hasFootcloth && !LogicApi::CheckHasChain(grid)) {
            mEnv.LogicApi->CreateFootcloth(grid, FootclothSide::InPlace, true);
        }
    }
}

// Eliminates the pieces under one shared EliIndex and returns whether the match touched footcloth,
// which the caller spreads at the end.
bool MatchApi::EliminatePieces(const MatchResult& pResult, CellType pProp) {
    const bool isLine = pProp == CellType::None;
    EliData data = {.Reason = isLine ? EliminateReason::ColorMatch : EliminateReason::ColorCombineMatch,
                    .Color = pResult.Color,
                    .EliType = EliType::ColorMatch,
                    .EliIndex = mEnv.EliminateApi->NextEliminateIndex(),
                    .IsColorFul = pResult.IsColorFul};
    bool hasFootcloth = false;
    int index = -1;
    for (const GridPosition point : pResult.MatchedPoints) {
        // Counted before the check for a missing piece, so the indices follow the matched points:
        // if the second of three is empty, the others keep 0 and 2.
        ++index;
        Entity& grid = *mEnv.LogicApi->GetGrid(point);
        Entity* piece = grid.CellIn<Mid>();
        hasFootcloth |= !LogicApi::CheckHasChain(grid) &&
                        (mEnv.LogicApi->CheckHasFootcloth(grid) || LogicApi::CheckCellHasFootclothTempTag(piece));
        if (!piece) {
            if (isLine) {
                HLog::Error("ApplyMatch error! tempGrid.mid.Cell is null");
            } else {
                HLog::Error("合成道具出错! Prop：{0}，合成棋子为空GridPos：{1}", pProp, point.ToString());
            }
            continue;
        }
        const Entity& goesTo = isLine ? grid : *mEnv.LogicApi->GetGrid(pResult.CombinePoint);
        piece->Replace<NormalEliminateData>(
            {.IsNormalMatch = isLine, .EliminateIndex = index, .EliminatePos = goesTo.Get<Position>().Value});
        // In a special match the combine point is left out here, since EliminateAndGenerateCell
        // below deals with it and puts the new piece there.
        if (isLine || point != pResult.CombinePoint) {
            data.SrcEntity = *piece;
            mEnv.EliminateApi->EliminateGrid(grid, data);
            if (auto* tag = piece->TryGet<OpEffectTag>(); tag && tag->Index == 0) {
                tag->ValidFrame = -1;
            }
        }
    }
    if (!isLine) {
        // The loop left its last piece in data, which must not pass for the source of the new one.
        data.SrcEntity = {};
        data.IsColorFul = false;
        mEnv.GenerateApi->EliminateAndGenerateCell(data, CellGeneratingType::GenerateAnywhere, {.Type = pProp},
                                                   *mEnv.LogicApi->GetGrid(pResult.CombinePoint));
        mEnv.RecordEliDataItem(EliDataItemType::CombineProp, pProp, ColorType::None, 1);
        mEnv.EventApi->Publish(ZelFramework::EliminateEvent::Eli_GenPropByMatch, pProp);
        mEnv.Game.Publish(ZelFramework::AutoTestEvent::GenPropByMatch, pProp);
    }
    return hasFootcloth;
}

/// They fly to where the special piece comes to be, or in a line to the piece of any colour that completed it.
void MatchApi::CombinePieces(const MatchResult& pResult, CellType pProp) {
    // Called for special matches and for lines with IsColorFul set. Chained pieces stay where they
    // are and get no animation.
    const EliViewCfg& cfg = mEnv.Settings->View;
    const bool isLine = pProp == CellType::None;
    const float duration = pResult.IsColorFul ? cfg.CombineAnimTime_Colorful : cfg.CombineAnimTime;
    const float interval = pResult.IsColorFul ? cfg.CombineDelayIntervalTime_Colorful : cfg.CombineDelayIntervalTime;
    const float firstDelay = pResult.IsColorFul ? cfg.CombineDelayAnimTime_Colorful : cfg.CombineDelayAnimTime;
    const GridPosition center = pResult.CombinePoint;
    const Entity& target = *mEnv.LogicApi->GetGrid(center);
    float lastEnd = 0;
    for (const GridPosition point : pResult.MatchedPoints) {
        const Entity& grid = *mEnv.LogicApi->GetGrid(point);
        Entity* piece = grid.CellIn<Mid>();
        if (!piece || LogicApi::CheckHasChain(grid)) {
            continue;
        }
        const GridPosition way = point - center;
        const int ring = LogicApi::CalculateIntervalRing(point, center);
        // The start is staggered by distance: rings 0 and 1 start after firstDelay, each further
        // ring one interval later. With 0.1 and 0.05 seconds, ring 3 starts at 0.2.
        const float delay = firstDelay + (ring > 0 ? interval * static_cast<float>(ring - 1) : 0);
        // The order matters: the centre has both Column and Row at 0 and would otherwise count as
        // Vertical. Bevel is left for pieces off both axes, as in a square.
        const CombineAnimType anim = ring == 0 && isLine ? CombineAnimType::Center_Match3
                                     : ring == 0         ? CombineAnimType::Center
                                     : way.Column == 0   ? CombineAnimType::Vertical
                                     : way.Row == 0      ? CombineAnimType::Horizontal
                                                         : CombineAnimType::Bevel;
        mEnv.ViewApi->Tell(*piece, {.Cmd = ViewCmdType::CellCombine,
                                    .Duration = duration,
                                    .Delay = delay,
                                    .TargetPos = target.Get<Position>().Value.ConvertViewVector3(),
                                    .BoolArg = pResult.IsColorFul,
                                    .CombineAnim = anim});
        lastEnd = delay + duration;
        if (!isLine) {
            mEnv.ViewApi->CancelHintEffect(*piece);
        }
    }
    if (isLine) {
        return;
    }
    // Collecting is timed 0.1 seconds before the flight of the last piece told to move ends. A
    // match of five reports 5 of the centre piece's id and 1 of the special piece's.
    const float delay = lastEnd - 0.1f;
    if (const Entity* piece = mEnv.LogicApi->GetGrid(center)->CellIn<Mid>()) {
        mEnv.Game.TryCollect(piece->Get<CellCfg>().Id, static_cast<int>(pResult.MatchedPoints.size()), center, delay);
    }
    mEnv.Game.TryCollect(CellIdOf(pProp), 1, center, delay);
}

// Hits what borders on the match by a side, under an EliIndex of its own. A grid in the inner
// corner of an L touches two matched pieces and is passed on twice, both times with the same index
// but with a different source.
void MatchApi::EliminateNeighbours(const MatchResult& pResult) {
    EliData data = {.Reason = EliminateReason::ColorRound,
                    .Color = pResult.Color,
                    .EliType = EliType::ColorRound,
                    .EliIndex = mEnv.EliminateApi->NextEliminateIndex()};
    for (const GridPosition point : pResult.MatchedPoints) {
        data.SrcEntity = RefOf(mEnv.LogicApi->GetGrid(point)->CellIn<Mid>());
        for (const GridPosition step : GridPosition::FourNeighbours) {
            Entity* grid = mEnv.LogicApi->GetGrid(point + step);
            if (grid && !Contains(pResult.MatchedPoints, point + step)) {
                mEnv.EliminateApi->EliminateGrid(*grid, data);
            }
        }
    }
}

}  // namespace Tolvar::Eliminate

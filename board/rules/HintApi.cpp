/*
 * Finds the moves a board offers, picks which of them to show, and reshuffles a board that has
 * none. Everything starts from GetColorMap, a grid of plain numbers on which swaps are tried
 * without touching the entities. TryFindHints collects moves, SelectHints keeps the best kind of
 * them in State, and NextHintData on the manager entity times the change from one to the next.
 * HintCancel clears both again. For a dead board, TryGetShuffleDatas looks for an arrangement and
 * ShuffleBoard carries it out.
 */
#include "board/rules/HintApi.h"

#include "board/model/LevelData.h"
#include "board/rules/EventApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropPair.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <algorithm>
#include <limits>

using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

// ---- Swaps that match

ColorGrid HintApi::GetColorMap() {
    // Three sorts of numbers: -1 cannot take part, 0 is in play but joins no match, such as a prop
    // that can still trade places, and from 1 up it is a colour.
    constexpr int OutOfPlay = -1;
    LogicApi& logic = *mEnv.LogicApi;
    const Board& board = logic.GetBoard();
    ColorGrid colors(board.Rows, board.Columns);
    for (int row = 0; row < board.Rows; ++row) {
        for (int column = 0; column < board.Columns; ++column) {
            const Entity* grid = logic.GetGrid({row, column});
            const bool isChained = grid && LogicApi::CheckHasChain(*grid);
            // A chained piece counts though it cannot be swapped, because others can still match
            // with it where it lies. EachSwap then refuses to move it. Pieces that fall or whose
            // grid is not Idle are left out, as their place is about to change.
            const bool isInPlay = grid && LogicApi::IsInCurBoard(*grid) &&
                                  (isChained || (LogicApi::CheckGridIsSwappable(*grid) && !grid->Has<LockingGrid>())) &&
                                  grid->Get<GState>().Value == GridState::Idle && !grid->Has<FallingCell>();
            int& color = colors.At(row, column) = OutOfPlay;
            if (isInPlay) {
                const auto match = LogicApi::TryGetGridMatchColor(*grid);
                color = match.Joins ? static_cast<int>(match.Color) : 0;
            }
        }
    }
    return colors;
}

/// Whether a colour that comes to a place from a neighbour finds the like of it on another side.
static bool FindsCompany(const ColorGrid& pColors, int pColor, GridPosition pPlace, GridPosition pFrom) {
    return std::ranges::any_of(GridPosition::FourNeighbours, [&](GridPosition pStep) {
        const GridPosition place = pPlace + pStep;
        const bool isInside =
            place.Row >= 0 && place.Row < pColors.Rows() && place.Column >= 0 && place.Column < pColors.Columns();
        // The place it comes from is left out, because the other piece of the swap lies there
        // afterwards. This is only a cheap first test: one like neighbour is needed for a match
        // but does not make one, so callers still have to check.
        return place != pFrom && isInside &&
               (pColors.At(place) == ColorGrid::Colorful || pColors.At(place) == pColor ||
                pColor == ColorGrid::Colorful);
    });
}

/// Calls pVisit(first, second, colour of the first) for all swaps that could match, while the colours are swapped. What
/// it returns ends the walk if it is true.
template <class Visit>
void HintApi::EachSwap(ColorGrid& pColors, Visit&& pVisit) {
    LogicApi& logic = *mEnv.LogicApi;
    for (int row = 0; row < pColors.Rows(); ++row) {
        for (int column = 0; column < pColors.Columns(); ++column) {
            const GridPosition first{row, column};
            // Right and up are enough to meet each pair once, and for the same reason only the
            // upper edges need a check.
            for (GridPosition second : {first + GridPosition::Right, first + GridPosition::Up}) {
                if (second.Row >= pColors.Rows() || second.Column >= pColors.Columns()) {
                    continue;
                }
                int& a = pColors.At(first);
                int& b = pColors.At(second);
                // Skips pairs out of play and pairs of one colour, whose swap changes nothing. Of
                // the rest, at least one piece must find company at its new place.
                if (a < 0 || b < 0 || a == b ||
                    !((a >= 1 && FindsCompany(pColors, a, second, first)) ||
                      (b >= 1 && FindsCompany(pColors, b, first, second)))) {
                    continue;
                }
                // Asked last, since it looks up entities and most pairs have already dropped out
                // by their colours.
                if (LogicApi::CheckHasChain(*logic.GetGrid(first)) || LogicApi::CheckHasChain(*logic.GetGrid(second))) {
                    continue;
                }
                // Kept before the swap: a and b are references into the grid, so a holds the other
                // colour during the visit.
                const int moving = a;
                std::swap(a, b);
                const bool isEnough = pVisit(first, second, moving);
                // Undone before the walk can end, so the caller gets the grid back as it was.
                std::swap(a, b);
                if (isEnough) {
                    return;
                }
            }
        }
    }
}

// ---- All moves

static HintType HintTypeOf(CellType pProp, bool pIsSwap) {
    // Counts on both enums listing the props in the same order: the distance from CellType::Row is
    // added to the first hint type of the group. Row itself gives Swap_Row or Trigger_Row. A prop
    // inserted in one list has to go to the same place in the other.
    return static_cast<HintType>(static_cast<int>(pIsSwap ? HintType::Swap_Row : HintType::Trigger_Row) +
                                 static_cast<int>(pProp) - static_cast<int>(CellType::Row));
}

// The same by distance from MatchType::Normal, so the Synthetise types must follow the order of
// MatchType.
static HintType HintTypeOf(MatchType pMatch) {
    return static_cast<HintType>(static_cast<int>(HintType::Synthetise_Normal) + static_cast<int>(pMatch) -
                                 static_cast<int>(MatchType::Normal));
}

/// Of a hint that sets off a special piece: which one.
static CellType PropOf(HintType pType) {
    // The reverse of HintTypeOf for a Trigger type of a single prop; for other types the result
    // has no meaning.
    return static_cast<CellType>(static_cast<int>(CellType::Row) + static_cast<int>(pType) -
                                 static_cast<int>(HintType::Trigger_Row));
}

// Whether the board really offers a move when rainbows may be all that is left. Without a free
// rainbow, any other free prop or any match will do. With one, another prop or a second rainbow
// beside it is enough. Failing that, there has to be a match that does not move a rainbow.
bool HintApi::CheckIsLoneRainbowAMove(const std::vector<HintData>& pHints, bool pIsAIUse) {
    LogicApi& logic = *mEnv.LogicApi;
    std::vector<GridPosition> rainbows;
    bool hasOthers = false;
    logic.EachShowingGrid([&](const Entity& pGrid) {
        if (!pGrid.CellIn<Top>() && LogicApi::CheckHasProp(pGrid) && LogicApi::IsResting(pGrid) &&
            !pGrid.Has<FallingCell>() && LogicApi::CheckGridIsSwappable(pGrid)) {
            if (LogicApi::MidType(pGrid) == CellType::Rainbow) {
                rainbows.push_back(pGrid.Get<GridPos>().Value);
            } else {
                hasOthers = true;
            }
        }
    });
    if (rainbows.empty()) {
        return hasOthers || !pHints.empty();
    }
    for (GridPosition a : rainbows) {
        for (GridPosition b : rainbows) {
            hasOthers |= GridPosition::IsNeighbourBetween(a, b);
        }
    }
    if (hasOthers) {
        return true;
    }
    if (pHints.empty()) {
        // Without a match, a lone rainbow counts only for the AI, and only while there are
        // colourful cells on the board.
        return pIsAIUse && !logic.GetColorCellLst(ColorType::Colorful).empty();
    }
    return std::ranges::any_of(pHints, [&](const HintData& pHint) {
        return LogicApi::MidType(*logic.GetGrid(pHint.CurPos)) != CellType::Rainbow &&
               LogicApi::MidType(*logic.GetGrid(pHint.CurPos + pHint.Dir)) != CellType::Rainbow;
    });
}

std::vector<HintData> HintApi::TryFindHints(const Search& pSearch) {
    LogicApi& logic = *mEnv.LogicApi;
    std::vector<HintData> hints;
    ColorGrid colors = GetColorMap();
    EachSwap(colors, [&](GridPosition pFirst, GridPosition pSecond, int pMoving) {
        // Both ends are tried, because one swap can make a match at each of them; it then gives
        // two hints.
        for (GridPosition place : {pFirst, pSecond}) {
            auto match = MatchUtil::TryGetMatchResultAtPointAfterSwap(place, colors);
            if (!match) {
                continue;
            }
            std::vector<GridPosition>& points = match->MatchedPoints;
            // What remains are the pieces that stay where they are. The moved one is described by
            // the hint's position and direction instead.
            std::erase_if(points, [&](GridPosition pPoint) { return pPoint == pFirst || pPoint == pSecond; });
            // The colour of a piece that stays tells which of the two joined it. If the first has
            // colour 2, the second 5 and the standing pieces are 2, the first moved, and the hint
            // leads from first to second.
            const bool isFirstMoving = colors.At(points.front()) == pMoving;
            const GridPosition from = isFirstMoving ? pFirst : pSecond;
            const GridPosition to = isFirstMoving ? pSecond : pFirst;
            hints.push_back({from, to - from, HintTypeOf(match->MatchType), std::move(points)});
        }
        // Goes on to the end, since all matches are wanted.
        return false;
    });
    // Matches alone will do unless props were asked for, which spares the rest of the search.
    if (!hints.empty() && !pSearch.SingleProps && !pSearch.All) {
        return hints;
    }
    // This also throws away matches already found: if the only ones move a lone rainbow, the board
    // counts as having no move.
    if (!CheckIsLoneRainbowAMove(hints, pSearch.IsAIUse)) {
        return {};
    }

    const std::vector<GridPosition> props = logic.GetGridsInCurBoard(LogicApi::Pieces::Props);
    // A direction of zero means that the prop is set off where it lies.
    for (GridPosition place : props) {
        hints.push_back({place, GridPosition::Zero, HintTypeOf(LogicApi::MidType(*logic.GetGrid(place)), false), {}});
    }
    if (hints.empty() || !pSearch.TwoProps) {
        return hints;
    }

    // Fixed before the loops, so that the pairs added below are not paired again.
    const size_t count = hints.size();
    for (size_t i = 0; i < count; ++i) {
        for (size_t j = i + 1; j < count; ++j) {
            // Copies on purpose: push_back may move the vector's storage, and references into it
            // would dangle.
            const auto [a, b] = std::pair(hints[i], hints[j]);
            if (a.IsTriggerProp() && b.IsTriggerProp() && GridPosition::IsNeighbourBetween(a.CurPos, b.CurPos)) {
                const HintType both = PropPair::Find(PropOf(a.HintType), PropOf(b.HintType))->Hint;
                // One hint for each direction. SelectHints later drops the second of such a
                // mirrored pair.
                hints.push_back({a.CurPos, b.CurPos - a.CurPos, both, {}});
                hints.push_back({b.CurPos, a.CurPos - b.CurPos, both, {}});
            }
        }
    }
    if (!pSearch.All) {
        return hints;
    }

    for (GridPosition place : props) {
        const CellType prop = LogicApi::MidType(*logic.GetGrid(place));
        for (GridPosition step : GridPosition::FourNeighbours) {
            const Entity* neighbour = logic.GetGrid(place + step);
            // Another prop as neighbour is left out, as the pairs above cover it. A rainbow needs
            // a plain piece to trade with; the others take anything that can be swapped.
            if (neighbour && LogicApi::IsInCurBoard(*neighbour) && !LogicApi::CheckHasProp(*neighbour) &&
                LogicApi::CheckGridIsSwappable(*neighbour) &&
                (prop != CellType::Rainbow || LogicApi::MidType(*neighbour) == CellType::Normal)) {
                hints.push_back({place, step, HintTypeOf(prop, true), {}});
            }
        }
    }
    return hints;
}

// ---- Choosing what to show

/// The first group of which there is a hint is shown, its lower ranks first.
struct HintPriority {
    HintType Type;
    int Group;
    int Rank;
};
// Null for types that are not in the table, such as the Swap ones: those can be found but are not
// shown.
static const HintPriority* PriorityOf(HintType pType) {
    using enum HintType;
    static constexpr HintPriority all[] = {
        {Synthetise_Rainbow, 0, 0},  {Synthetise_Bomb, 0, 1},    {Trigger_Rainbow2, 1, 0}, {Trigger_RainbowBomb, 1, 1},
        {Trigger_RainbowLine, 1, 1}, {Trigger_RainbowFly, 1, 1}, {Trigger_LineBomb, 1, 2}, {Trigger_Bomb2, 1, 2},
        {Trigger_FlyBomb, 1, 2},     {Trigger_FlyLine, 1, 3},    {Trigger_Line2, 1, 3},    {Trigger_Fly2, 1, 3},
        {Synthetise_Row, 2, 2},      {Synthetise_Col, 2, 2},     {Synthetise_Fly, 2, 3},   {Synthetise_Normal, 3, 0},
        {Trigger_Rainbow, 4, 0},     {Trigger_Bomb, 4, 1},       {Trigger_Row, 4, 2},      {Trigger_Col, 4, 2},
        {Trigger_Fly, 4, 3}};
    const auto found = std::ranges::find(all, pType, &HintPriority::Type);
    return found == std::end(all) ? nullptr : found;
}

bool HintApi::SelectHints(const std::vector<HintData>& pHints) {
    State.Shown.clear();
    State.Current = 0;
    std::vector<std::pair<int, HintData>> found;
    int group = std::numeric_limits<int>::max();
    for (const HintData& hint : pHints) {
        const HintPriority* priority = PriorityOf(hint.HintType);
        // One pass finds the lowest group. With hints of groups 3, 1 and 2 in that order, the
        // first is collected, dropped when group 1 comes, and the last is skipped.
        if (!priority || priority->Group > group) {
            continue;
        }
        if (priority->Group < group) {
            group = priority->Group;
            found.clear();
        }
        found.emplace_back(priority->Rank, hint);
    }
    // Shuffled first and then sorted stably, so ranks are in order while equal ranks keep their
    // random order.
    ZelFramework::Extension::Shuffle(found, mOrder);
    std::ranges::stable_sort(found, {}, [](const auto& pFound) { return pFound.first; });
    for (auto& [rank, hint] : found) {
        const bool isKnown = std::ranges::any_of(State.Shown, [&](const HintData& pOther) {
            // Two props side by side come as A to B and B to A, which look the same to the player,
            // so only the first is kept.
            return hint.IsTriggerProp2() && pOther.CurPos == hint.CurPos + hint.Dir &&
                   pOther.CurPos + pOther.Dir == hint.CurPos;
        });
        if (!isKnown) {
            State.Shown.push_back(std::move(hint));
        }
    }
    if (State.Shown.empty()) {
        return false;
    }
    // Needs something in Shown, hence the check above. It may come before the list is cut to one
    // match, since only the type matters to it and that stays the same.
    ArmNextHint(0);
    if (State.Shown.front().IsSynthetiseNormal()) {
        // One plain match is enough: the one that also hurts the most around it.
        const HintData* best = nullptr;
        int bestScore = -1;
        // Searches all hints again. Others get -1 and cannot win against a plain match, which
        // scores at least 0; the first of equal scores stays. Shown holds a plain match here, so
        // best is set.
        for (const HintData& hint : pHints) {
            const int score = hint.IsSynthetiseNormal() ? GetNormalMatchScore(hint) : -1;
            if (score > bestScore) {
                best = &hint;
                bestScore = score;
            }
        }
        State.Shown = {*best};
    }
    return true;
}

// Counts what a match would do beyond its own pieces: a point for each matched place whose floor
// hides something, and a point for each place around with a cell that ColorRound can hurt. Two
// such floors and three such places give 5.
int HintApi::GetNormalMatchScore(const HintData& pHint) {
    LogicApi& logic = *mEnv.LogicApi;
    std::vector<GridPosition> matched = pHint.Points;
    // The points of a hint leave out the moved piece, so the place it goes to is added.
    matched.push_back(pHint.CurPos + pHint.Dir);
    std::vector<GridPosition> around;
    int score = 0;
    for (GridPosition place : matched) {
        const Entity* grid = logic.GetGrid(place);
        const Entity* floor = grid ? grid->CellIn<Bottom>() : nullptr;
        score += floor && KindRules::Of(floor->Get<Cell>().CellType).HidesOthers;
        for (GridPosition step : GridPosition::FourNeighbours) {
            // A place beside two matched pieces is counted once. Matched places next to each other
            // get in here as well.
            if (!Contains(around, place + step)) {
                around.push_back(place + step);
            }
        }
    }
    for (GridPosition place : around) {
        if (const Entity* grid = logic.GetGrid(place)) {
            const auto isHurt = [](const Entity* pCell) {
                return pCell && pCell->Get<EliminateReasonCfg>().Data.Contains(EliminateReason::ColorRound);
            };
            // One point at most for each place, even if cells in several layers are hurt.
            score += isHurt(grid->CellIn<Top>()) || isHurt(grid->CellIn<Mid>()) || isHurt(grid->CellIn<Bottom>());
        }
    }
    return score;
}

void HintApi::ArmNextHint(int pIndex) {
    const EliLogicCfg& cfg = mEnv.Settings->Logic;
    const bool isSpecial = IsSpecialHint(State.Shown[State.Current].HintType);
    // The wait covers the hint's own duration and the pause after it, in milliseconds until it is
    // turned into ticks.
    const int wait = (isSpecial ? cfg.HintIntervalTime : cfg.HintIntervalTime2) + cfg.HintDuration;
    mEnv.Context.EntityOf<HintMgr>()->Replace<NextHintData>({.Index = pIndex, .TargetFrame = mEnv.Clock.Ticks(wait)});
}

void HintApi::SelectNextHint() {
    const int index = mEnv.Context.Get<NextHintData>().Index + 1;
    // Goes round: with three shown, index 2 is followed by 3 % 3 = 0. A single hint repeats
    // itself. Shown must not be empty here, which is why HintCancel also removes NextHintData.
    State.Current = static_cast<size_t>(index) % State.Shown.size();
    ArmNextHint(static_cast<int>(State.Current));
}

// ---- Showing

void HintApi::PlayHintAnim() {
    if (State.Shown.empty()) {
        return;
    }
    const HintData& hint = State.Shown[State.Current];
    const auto play = [&](GridPosition pPlace, bool pIsCurPos) {
        const Entity* grid = mEnv.LogicApi->GetGrid(pPlace);
        if (Entity* cell = grid ? grid->CellIn<Mid>() : nullptr) {
            mEnv.ViewApi->HintAnim(*cell, hint, pIsCurPos);
        }
    };
    play(hint.CurPos, true);
    // For two props the partner moves too. It is not in Points, which is empty for them.
    if (hint.IsTriggerProp2()) {
        play(hint.CurPos + hint.Dir, false);
    }
    for (GridPosition place : hint.Points) {
        play(place, false);
    }
}

/// Where something may still move for it: its pieces may have gone on to a neighbour.
std::vector<GridPosition> HintApi::PlacesOf(const HintData& pHint) const {
    if (pHint.IsTriggerProp()) {
        return {pHint.CurPos};
    }
    std::vector<GridPosition> places = pHint.Points;
    places.push_back(pHint.CurPos);
    places.push_back(pHint.CurPos + pHint.Dir);
    // The count is taken first, so only the hint's own places get neighbours and not those just
    // added.
    for (size_t i = 0, count = places.size(); i < count; ++i) {
        for (GridPosition step : GridPosition::FourNeighbours) {
            places.push_back(places[i] + step);
        }
    }
    // Sorted because unique only drops equal places that lie next to each other. Places off the
    // board may remain, so the caller has to check for a grid.
    std::ranges::sort(places);
    places.erase(std::ranges::unique(places).begin(), places.end());
    return places;
}

void HintApi::HintCancel() {
    if (!State.Shown.empty()) {
        for (GridPosition place : PlacesOf(State.Shown[State.Current])) {
            const Entity* grid = mEnv.LogicApi->GetGrid(place);
            if (Entity* cell = grid ? grid->CellIn<Mid>() : nullptr) {
                mEnv.ViewApi->HintCancel(*cell);
            }
        }
        // Only after the loop, which still needs the current hint to find its pieces.
        State = {};
    }
    // Done even when nothing was shown, so that each cancel starts the waiting time afresh.
    if (Entity* manager = RestartDelay()) {
        manager->TryRemove<NextHintData>();
    }
}

Entity* HintApi::RestartDelay() {
    // Null if hints are not set up on this board; callers have to check before they use it.
    Entity* manager = mEnv.Context.EntityOf<HintMgr>();
    if (manager) {
        manager->Get<HintMgr>().CurFrame = 0;
        manager->Get<HintMgr>().IsHinting = false;
        manager->TryRemove<DelayHintComp>();
    }
    return manager;
}

void HintApi::EnableHint(bool pEnable) {
    if (auto* hints = mEnv.Context.TryGet<HintMgr>(); hints && mEnv.AllowHint) {
        hints->Enable = pEnable;
        // The wait starts again in both cases, so a hint does not appear at once after being
        // switched on.
        StartDelayHint();
    }
}

void HintApi::StartDelayHint() {
    if (mEnv.AllowHint) {
        RestartDelay();
    }
}

// ---- Boards without a move

bool HintApi::CheckHasHints_WithoutProps(ColorGrid& pColors) {
    // Where nothing matches yet, only the two that change places can: the whole board is searched once.
    ColorGrid before = pColors;
    const bool hasMatches = !MatchUtil::GetMatchResult(before).empty();
    const auto matches = [&](GridPosition pPlace) {
        return MatchUtil::TryGetMatchResultAtPointAfterSwap(pPlace, pColors).has_value();
    };
    bool found = false;
    EachSwap(pColors, [&](GridPosition pFirst, GridPosition pSecond, int) {
        // The assignment keeps the answer and also ends the walk at the first hit. On a board that
        // already has matches, the first swap that passes the filter is enough.
        return found = hasMatches || matches(pFirst) || matches(pSecond);
    });
    return found;
}

void HintApi::AdjustBoardOnLevelBefore() {
    // More than the tries that TryGetShuffleDatas makes, so an arrangement that already has
    // matches is never taken for the opening.
    constexpr int NeverWithMatches = 128;
    // A prop can be set off by itself, so the board has a move and stays as it is.
    if (!mEnv.LogicApi->GetGridsInCurBoard(LogicApi::Pieces::Props).empty()) {
        return;
    }
    ColorGrid colors = GetColorMap();
    if (CheckHasHints_WithoutProps(colors)) {
        return;
    }
    if (const auto arrangement = TryGetShuffleDatas(NeverWithMatches)) {
        ShuffleBoard(*arrangement, false);
    } else {
        ZelFramework::HLog::Warning("{0} 初始死局！重排{1}次也无法找到合适开局棋盘",
                                    mEnv.CurLevelData ? mEnv.CurLevelData->Level : 0, NeverWithMatches);
    }
}

// Looks for a new order of the coloured pieces that leaves a move. Cells[i] is to go to Grids[i];
// only the grids are shuffled, and cellColors keeps the order of the cells. Empty if no try
// succeeds.
std::optional<HintApi::Arrangement> HintApi::TryGetShuffleDatas(int pTryCount) {
    constexpr int MostTries = 99;
    LogicApi& logic = *mEnv.LogicApi;
    ColorGrid colors = GetColorMap();
    Arrangement found;
    std::vector<int> cellColors;
    logic.EachShowingGrid([&](Entity& pGrid) {
        int& color = colors.At(pGrid.Get<GridPos>().Value);
        if (color == 0 && LogicApi::CheckHasProp(pGrid)) {
            // Props stay where they are and are taken out of play for the trial, so a move that
            // needs one does not count.
            color = -1;
        } else if (color > 0) {
            found.Cells.push_back(pGrid.Get<Mid>().Cell);
            found.Grids.push_back(pGrid);
            cellColors.push_back(color);
        }
    });

    ColorGrid trial;
    ColorGrid scratch;
    for (int attempt = 1; attempt <= MostTries; ++attempt) {
        trial = colors;
        mEnv.EliminateRand.Rand.Shuffle(found.Grids);
        for (size_t i = 0; i < cellColors.size(); ++i) {
            trial.At(mEnv.Context.Find(found.Grids[i])->Get<GridPos>().Value) = cellColors[i];
        }
        // The match search gets a copy, so that trial is still the untouched arrangement for the
        // search for swaps.
        scratch = trial;
        const bool hasMatches = !MatchUtil::GetMatchResult(scratch).empty();
        // Up to pTryCount an arrangement has to be free of matches and offer a swap. After that
        // one with matches is taken as well: with 20, from try 21 on.
        if (hasMatches ? attempt > pTryCount : CheckHasHints_WithoutProps(trial)) {
            return found;
        }
    }
    return {};
}

void HintApi::ShuffleBoard(const Arrangement& pArrangement, bool pHasAnim, int pDelayTime) {
    // First, while the pieces still lie where the hint expects them; its positions mean nothing
    // after the move.
    HintCancel();
    for (size_t i = 0; i < pArrangement.Cells.size(); ++i) {
        Entity& cell = *mEnv.Context.Find(pArrangement.Cells[i]);
        Entity& grid = *mEnv.Context.Find(pArrangement.Grids[i]);
        // Grid and cell refer to each other, so both sides are set. The grids are the same ones in
        // another order, so each gets exactly one piece and none is lost.
        grid.Replace<Mid>({cell});
        cell.Replace<GridPos>(grid.Get<GridPos>());
        cell.Replace<Position>(grid.Get<Position>());
        // Keeps the grids from being Idle, so GetColorMap treats them as out of play meanwhile.
        LogicApi::SetGridState(grid, GridState::Swapping);
        mEnv.ViewApi->Tell(cell, {.Cmd = ViewCmdType::ShuffleFly,
                                  .Duration = pHasAnim ? mEnv.Settings->View.ShuffleFlyTime : 0,
                                  .Delay = static_cast<float>(pDelayTime) / 1000,
                                  .TargetPos = grid.Get<Position>().Value.ConvertViewVector3()});
    }
    // The logic waits for the delay and the shuffle together. Without animation it is 0 ticks, and
    // pDelayTime does not count here.
    const int ticks = pHasAnim ? mEnv.Clock.Ticks(pDelayTime + mEnv.Settings->Logic.ShuffleBoardTime) : 0;
    mEnv.Context.EntityOf<Board>()->Replace<ShufflingBoard>({.TargetFrame = ticks, .Grids = pArrangement.Grids});
    mEnv.EventApi->PublishGlobal(ZelFramework::GlobalEvent::Global_EliReshuffleBoard);
}

}  // namespace Tolvar::Eliminate

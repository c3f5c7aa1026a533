/*
 * Searches a grid of colours for matches, either over the whole board or only through the place of
 * a swapped piece. Both ways run the same patterns in one fixed order through Search, which tests
 * an anchor, fills Match and sets its colour. A whole-board search collects anchors first and
 * writes -1 over the pieces of each match, so that later patterns cannot use them again; spare
 * neighbours join the special matches last. After a swap the grid is only read, and the first
 * pattern that fits wins.
 */
#include "board/rules/MatchUtil.h"

#include "framework/collections/CollectionsExtension.h"

#include <algorithm>
#include <array>

using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

constexpr GridPosition Up = GridPosition::Up, Down = GridPosition::Down, Left = GridPosition::Left,
                       Right = GridPosition::Right;
constexpr int Colorful = ColorGrid::Colorful;

/// A piece of any colour goes with everything.
constexpr bool GoTogether(int a, int b) {
    // Colorful also goes with 0 and -1 here, so values below 1 have to be sorted out before the
    // call or, for candidates, in Find.
    return a == Colorful || b == Colorful || a == b;
}

/// One search. Whole boards are searched from every anchor, and what is found is taken out of the colours; after a swap
/// only the swapped place counts.
class Search {
public:
    /// Of a whole board.
    explicit Search(ColorGrid& pColors) : mColors(pColors), mTakenFrom(&pColors) {}
    // Only picks the constructor that leaves mTakenFrom null, which is what turns on the rules for
    // a swap.
    struct AfterSwap {};
    Search(const ColorGrid& pColors, AfterSwap) : mColors(pColors) {}

    MatchResult Match;  ///< the last one found

    /// One kind of match: how to find it in a colour, and which colours a piece of any colour may stand for.
    struct Pattern {
        // Called with a colour of at least 1. It returns true only after filling Match, to which
        // Found then adds the colour.
        bool (Search::*Find)(GridPosition pAnchor, int pColor);
        // May add values below 1 or the same colour twice: the first are dropped before the
        // search, the second only cost another try.
        void (Search::*CollectColors)(GridPosition pAnchor);
    };

    template <Pattern Kind>
    bool Find(GridPosition pAnchor) {
        const int color = mColors.At(pAnchor);
        // Anchors are collected once, before anything is taken, so one that an earlier match used
        // up reads -1 here and finds nothing.
        if (color < 1) {
            return false;
        }
        if (color != Colorful) {
            return (this->*Kind.Find)(pAnchor, color) && Found(color);
        }
        // A Colorful anchor has no colour of its own. The candidates are tried in turn, and the
        // first that completes the pattern becomes the colour of the match.
        mCandidates.clear();
        (this->*Kind.CollectColors)(pAnchor);
        return std::ranges::any_of(mCandidates, [&](int pCandidate) {
            return pCandidate >= 1 && (this->*Kind.Find)(pAnchor, pCandidate) && Found(pCandidate);
        });
    }

    /// Most places of a board are in no line of three and no square; only the others are worth a closer look.
    void CollectAnchors() {
        ColorGrid isPart(mColors.Rows(), mColors.Columns());
        const auto markIfSame = [&](std::initializer_list<GridPosition> pPlaces) {
            // Begins with the largest value, so that min keeps the first plain colour: Colorful,
            // 3, Colorful passes as 3, while Colorful, 3, 4 fails at the 4.
            int color = Colorful;
            for (const GridPosition place : pPlaces) {
                const int other = mColors.At(place);
                // Places past the edge read 0 and fail here, so groups near the edge need no check
                // of their own.
                if (other < 1 || !GoTogether(color, other)) {
                    return;
                }
                color = std::min(color, other);
            }
            for (const GridPosition place : pPlaces) {
                isPart.At(place) = 1;
            }
        };
        EachPlace([&](GridPosition p) {
            if (mColors.At(p) < 1) {
                return;
            }
            markIfSame({p, p + Right, p + Right * 2});
            markIfSame({p, p + Up, p + Up * 2});
            markIfSame({p, p + Right, p + Up, p + GridPosition::UpRight});
        });
        // Anchors are listed by rising row, then rising column. The patterns that only look Up and
        // Right rely on meeting the low end of a match first.
        EachPlace([&](GridPosition p) {
            if (isPart.At(p)) {
                mAnchors.push_back(p);
            }
        });
    }

    template <Pattern Kind>
    void FindAll(std::vector<MatchResult>& pMatches) {
        for (const GridPosition anchor : mAnchors) {
            if (Find<Kind>(anchor)) {
                // Match can be moved away because the next pattern that fits assigns it anew.
                pMatches.push_back(std::move(Match));
            }
        }
    }

    // ---- Patterns

    bool FindSame(GridPosition p, int pColor) {
        // After a swap the moved piece has to be the middle of the five; on a whole board the
        // anchor is one end of them.
        if (mIsAfterSwap) {
            return FindSameAround(p, pColor, true) || FindSameAround(p, pColor, false);
        }
        for (const GridPosition step : {Right, Up}) {
            // Run leaves out p, so 4 more make five. They meet at the third: with p in column 2
            // the pieces are in columns 2 to 6 and meet in column 4. What lies beyond is left for
            // FillExtra to look at.
            if (Run(p, step, pColor) >= 4) {
                Match = {.MatchType = MatchType::Rainbow, .CombinePoint = p + step * 2, .IsHorizontal = step == Right};
                AddRun(p, step, 4);
                Match.MatchedPoints.push_back(p);
                return true;
            }
        }
        return false;
    }

    // Each axis needs two pieces beside p, on whichever sides: left 1 and right 1 will do, and so
    // will left 0 and right 2. That covers both a T and an L.
    bool FindBomb(GridPosition p, int pColor) {
        const int right = Run(p, Right, pColor);
        const int left = Run(p, Left, pColor);
        if (right + left < 2) {
            return false;
        }
        const int up = Run(p, Up, pColor);
        const int down = Run(p, Down, pColor);
        if (up + down < 2) {
            return false;
        }
        Match = {.MatchType = MatchType::Bomb, .CombinePoint = p};
        // The lengths of the arms are kept in Match because FillExtra later looks one step past
        // them.
        AddArms(p, Left, left, Match.c_left, Right, right, Match.c_right);
        AddArms(p, Down, down, Match.r_down, Up, up, Match.r_up);
        Match.MatchedPoints.push_back(p);
        return true;
    }

    // A line that runs Up gives Row and one that runs Right gives Col, so the type does not tell
    // the direction of the line.
    bool FindLine(GridPosition p, int pColor) {
        return FindLongLine(p, pColor, Up, MatchType::Row) || FindLongLine(p, pColor, Right, MatchType::Col);
    }

    bool FindSquare(GridPosition p, int pColor) {
        const auto isSquare = [&](GridPosition pStep) {
            return Joins(p + pStep, pColor) && Joins({p.Row + pStep.Row, p.Column}, pColor) &&
                   Joins({p.Row, p.Column + pStep.Column}, pColor);
        };
        if (!mIsAfterSwap) {
            // All four corners of a square are anchors, so the one with the lowest row and column
            // finds it without looking the other ways.
            if (!isSquare(GridPosition::UpRight)) {
                return false;
            }
            Match = {.MatchType = MatchType::Fly, .CombinePoint = p};
            // The order matters to FillTails, which asks the corner opposite the anchor for tails
            // first.
            Match.MatchedPoints = {p + GridPosition::UpRight, p + Up, p + Right, p};
            return true;
        }
        const auto square = std::ranges::find_if(Corners, isSquare);
        if (square == Corners.end()) {
            return false;
        }
        // Whole runs go along with the square. With up 2 and right 1 the match has two pieces
        // above, one at the side, the opposite corner and p, five in all.
        const int up = Run(p, Up, pColor);
        const int down = Run(p, Down, pColor);
        const int right = Run(p, Right, pColor);
        const int left = Run(p, Left, pColor);
        // Lines of three both ways are the shape of a Bomb, which is tried before squares.
        if (up + down >= 2 && right + left >= 2) {
            return false;
        }
        Match = {.MatchType = MatchType::Fly, .CombinePoint = p};
        // Both lines leave out p, which they share; it is added once at the end.
        AddLine(p, Up, up, down, false);
        AddLine(p, Right, right, left, false);
        Match.MatchedPoints.push_back(p + *square);
        Match.MatchedPoints.push_back(p);
        return true;
    }

    bool FindNormal(GridPosition p, int pColor) {
        for (const GridPosition step : {Up, Right}) {
            const int forth = Run(p, step, pColor);
            const int back = Run(p, step * -1, pColor);
            if (forth + back >= 2) {
                // On a whole board the pieces meet one step before the far end: with forth 2 that
                // is p + step, the middle one of three.
                Match = {.MatchType = MatchType::Normal, .CombinePoint = mIsAfterSwap ? p : p + step * (forth - 1)};
                AddLine(p, step * -1, back, forth, true);
                return true;
            }
        }
        return false;
    }

    // ---- What colour a piece of any colour may have

    void SameColors(GridPosition p) {
        // p is the middle of the line, so the places on both sides of it must hold the same value.
        // Two empty places pass as well, but Find drops their 0.
        if (mIsAfterSwap) {
            CandidateIfEqual(p + Up, p + Down);
            CandidateIfEqual(p + Right, p + Left);
            return;
        }
        for (const GridPosition step : {Up, Right}) {
            int color = Colorful;
            // Steps over Colorful pieces to the first other value: Colorful, Colorful, 2 gives 2.
            // Four steps are what five in a line need, and also as far as the rim around the grid
            // may be read.
            for (int i = 1; i <= 4 && color == Colorful; ++i) {
                color = mColors.At(p + step * i);
            }
            mCandidates.push_back(color);
        }
    }

    // The crossing lines need a neighbour at one side and one above or below, so the colour of a
    // side is a candidate only if it goes with one of the latter.
    void BombColors(GridPosition p) {
        for (const GridPosition side : {Left, Right}) {
            const int color = mColors.At(p + side);
            if (!GoTogether(mColors.At(p + Up), color) && !GoTogether(mColors.At(p + Down), color)) {
                continue;
            }
            if (color == Colorful && !mIsAfterSwap) {
                // A Colorful side says nothing about the colour, so all the plain ones are tried.
                mCandidates.insert(mCandidates.end(), {1, 2, 3, 4, 5});
            } else {
                mCandidates.push_back(color);
            }
        }
    }

    void LineColors(GridPosition p) {
        if (mIsAfterSwap) {
            SameColors(p);
        } else {
            // Without a swap the line is sought from its low end, so only the neighbours Up and
            // Right are asked.
            mCandidates.insert(mCandidates.end(), {mColors.At(p + Up), mColors.At(p + Right)});
        }
    }

    void SquareColors(GridPosition p) {
        const auto edges = [&](GridPosition pStep) {
            // minmax returns copies for a braced list. Colorful is the largest value, so lower is
            // the plain colour if just one of the two edges is Colorful.
            return std::minmax(
                {mColors.At({p.Row + pStep.Row, p.Column}), mColors.At({p.Row, p.Column + pStep.Column})});
        };
        if (mIsAfterSwap) {
            for (const GridPosition step : Corners) {
                const auto [lower, higher] = edges(step);
                if (GoTogether(lower, higher)) {
                    mCandidates.push_back(lower);
                }
            }
            return;
        }
        const auto [lower, higher] = edges(GridPosition::UpRight);
        if (GoTogether(lower, higher)) {
            // When both edges are Colorful the diagonal piece decides: with a 4 there, the
            // candidate is 4.
            mCandidates.push_back(lower == Colorful ? mColors.At(p + GridPosition::UpRight) : lower);
        }
    }

    void NormalColors(GridPosition p) {
        for (const GridPosition step : {Up, Down, Right, Left}) {
            GridPosition next = p + step;
            // After a swap Colorful pieces in the way are stepped over. The loop ends in the rim
            // at the latest, because that holds 0.
            while (mIsAfterSwap && mColors.At(next) == Colorful) {
                next = next + step;
            }
            mCandidates.push_back(mColors.At(next));
        }
    }

    // ---- Neighbours of the same colour that go along

    void FillExtra(MatchResult& pMatch) {
        // A match of nothing but Colorful pieces has no colour that neighbours could share.
        if (pMatch.Color == ColorType::Colorful) {
            return;
        }
        const int color = static_cast<int>(pMatch.Color);
        const GridPosition p = pMatch.CombinePoint;
        // Compares exactly, so a Colorful piece is not drawn in here. The result lets a second
        // place depend on the first.
        const auto addIf = [&](GridPosition pPlace) {
            const bool isSame = mColors.At(pPlace) == color;
            if (isSame) {
                Take(pMatch, pPlace);
            }
            return isSame;
        };
        if (pMatch.MatchType == MatchType::Rainbow) {
            const GridPosition along = pMatch.IsHorizontal ? Right : Up;
            const GridPosition across = pMatch.IsHorizontal ? Up : Right;
            const int forth = ExactRun(p, across, color);
            const int back = ExactRun(p, across * -1, color);
            // A crossing line joins as a whole, but only with two or more pieces beside the
            // combine point. Otherwise the line itself may grow at its far end.
            if (forth + back >= 2) {
                for (int i = 1; i <= forth; ++i) {
                    Take(pMatch, p + across * i);
                }
                for (int i = 1; i <= back; ++i) {
                    Take(pMatch, p - across * i);
                }
            } else if (addIf(p + along * 3)) {
                // Asked only if the place before it joined, so no piece is taken across a gap.
                addIf(p + along * 4);
            }
        } else if (pMatch.MatchType == MatchType::Bomb) {
            // One more piece for each axis at most. With r_up 2 the place three above p is tried
            // first, and the one past the lower arm only if that fails.
            addIf(p + Up * (pMatch.r_up + 1)) || addIf(p + Down * (pMatch.r_down + 1));
            addIf(p + Right * (pMatch.c_right + 1)) || addIf(p + Left * (pMatch.c_left + 1));
        } else if (pMatch.MatchType == MatchType::Fly && !mIsAfterSwap) {
            // After a swap FindSquare has already added the full lines, so tails are sought on
            // whole boards only.
            FillTails(pMatch, color);
        }
    }

private:
    // The order decides which square is used when a swapped piece is a corner of several.
    static constexpr std::array<GridPosition, 4> Corners = {GridPosition::UpRight, GridPosition::UpLeft,
                                                            GridPosition::DownRight, GridPosition::DownLeft};

    // Works one way only, unlike GoTogether: when pColor is Colorful, plain pieces do not count.
    static bool IsSame(int pFound, int pColor) { return pFound == pColor || pFound == Colorful; }
    template <class Visit>
    void EachPlace(const Visit& pVisit) const {
        for (int row = 0; row < mColors.Rows(); ++row) {
            for (int column = 0; column < mColors.Columns(); ++column) {
                pVisit(GridPosition{row, column});
            }
        }
    }
    bool Joins(GridPosition p, int pColor) const { return IsSame(mColors.At(p), pColor); }

    /// How many pieces beside p, one after the other, have the colour.
    int Run(GridPosition p, GridPosition pStep, int pColor) const {
        // Walks through memory by a fixed distance and checks no bounds. The zeros in the rim end
        // the walk, which holds only while p is on the board and pColor is at least 1.
        const int offset = mColors.Offset(pStep);
        int length = 0;
        for (const int* next = &mColors.At(p) + offset; IsSame(*next, pColor); next += offset) {
            ++length;
        }
        return length;
    }
    // Colorful pieces end this run, unlike in Run.
    int ExactRun(GridPosition p, GridPosition pStep, int pColor) const {
        int length = 0;
        while (mColors.At(p + pStep * (length + 1)) == pColor) {
            ++length;
        }
        return length;
    }

    // Returns true in every case, so that it can close the condition in Find once a pattern has
    // filled Match.
    bool Found(int pColor) {
        Match.Color = static_cast<ColorType>(pColor);
        if (!mIsAfterSwap) {
            for (const GridPosition point : Match.MatchedPoints) {
                // mColors refers to the same grid, so the searches that follow see the -1 at once.
                mTakenFrom->At(point) = -1;
            }
        }
        return true;
    }

    void Take(MatchResult& pMatch, GridPosition pPlace) {
        pMatch.MatchedPoints.push_back(pPlace);
        // Extras leave the grid too, or two matches could claim the same neighbour.
        if (!mIsAfterSwap) {
            mTakenFrom->At(pPlace) = -1;
        }
    }

    void CandidateIfEqual(GridPosition a, GridPosition b) {
        if (mColors.At(a) == mColors.At(b)) {
            mCandidates.push_back(mColors.At(a));
        }
    }

    /// Adds a run that begins next to p.
    void AddRun(GridPosition p, GridPosition pStep, int pLength) {
        for (int i = 1; i <= pLength; ++i) {
            Match.MatchedPoints.push_back(p + pStep * i);
        }
    }
    /// Adds a line from the far end of a run, through p, to the other end.
    void AddLine(GridPosition p, GridPosition pStep, int pBefore, int pAfter, bool pWithPoint) {
        // With 2 before and 1 after, the offsets are 2, 1, 0 and -1. Offset 0 is p itself.
        for (int i = pBefore; i >= -pAfter; --i) {
            if (i != 0 || pWithPoint) {
                Match.MatchedPoints.push_back(p + pStep * i);
            }
        }
    }

    bool FindSameAround(GridPosition p, int pColor, bool pIsHorizontal) {
        const GridPosition step = pIsHorizontal ? Right : Up;
        if (Run(p, step, pColor) < 2 || Run(p, step * -1, pColor) < 2) {
            return false;
        }
        Match = {.MatchType = MatchType::Rainbow, .CombinePoint = p, .IsHorizontal = pIsHorizontal};
        // Two from each side are added however long the runs are, so the match has five pieces
        // around p.
        AddRun(p, step, 2);
        AddRun(p, step * -1, 2);
        Match.MatchedPoints.push_back(p);
        return true;
    }

    /// One to each side, or two to one: the second side if it has them.
    void AddArms(GridPosition p, GridPosition pFirst, int pFirstRun, int& pFirstArm, GridPosition pSecond,
                 int pSecondRun, int& pSecondArm) {
        // Needs runs that add up to 2 or more. Then both are 1, or at least one is 2 or longer: 2
        // and 1 give the first side an arm of 2, 1 and 3 give the second side one of 2.
        if (pFirstRun == 1 && pSecondRun == 1) {
            pFirstArm = pSecondArm = 1;
        } else {
            (pSecondRun >= 2 ? pSecondArm : pFirstArm) = 2;
        }
        AddRun(p, pFirst, pFirstArm);
        AddRun(p, pSecond, pSecondArm);
    }

    bool FindLongLine(GridPosition p, int pColor, GridPosition pStep, MatchType pType) {
        const int forth = Run(p, pStep, pColor);
        const int back = Run(p, pStep * -1, pColor);
        if (forth + back < 3) {
            return false;
        }
        // With four pieces from p on, forth is 3 and they meet at p + pStep, the second of them.
        Match = {.MatchType = pType, .CombinePoint = mIsAfterSwap ? p : p + pStep * (forth - 2)};
        AddLine(p, pStep, forth, back, true);
        return true;
    }

    /// The first piece of the square with a tail decides whether tails go up and down or to the sides.
    void FillTails(MatchResult& pMatch, int pColor) {
        std::vector<GridPosition> tails;
        int vertical = 0;
        int horizontal = 0;
        const auto add = [&](GridPosition p, GridPosition pStep) {
            // The square is already taken out, so a run from a corner towards the inside has
            // length 0. Colorful pieces can be part of a tail.
            const int length = Run(p, pStep, pColor);
            for (int i = 1; i <= length; ++i) {
                tails.push_back(p + pStep * i);
            }
            return length;
        };
        for (const GridPosition point : pMatch.MatchedPoints) {
            // A tail in one direction shuts out the other for this corner and the later ones. If
            // the first corner has a fitting piece above and one at its side, vertical becomes 1
            // and the side is left alone.
            if (horizontal == 0) {
                vertical += add(point, Up);
                vertical += add(point, Down);
            }
            if (vertical == 0) {
                horizontal += add(point, Right);
                horizontal += add(point, Left);
            }
        }
        for (const GridPosition tail : tails) {
            Take(pMatch, tail);
        }
    }

    const ColorGrid& mColors;
    // Null after a swap. mIsAfterSwap is worked out from it, and members are initialised in the
    // order of their declaration, so it has to stay below this one.
    ColorGrid* const mTakenFrom = nullptr;
    const bool mIsAfterSwap = !mTakenFrom;
    std::vector<int> mCandidates;
    std::vector<GridPosition> mAnchors;
};

template <Search::Pattern... Kinds>
struct InOrder {
    // The fold runs from left to right, and each pattern goes over all anchors before the next
    // begins. A weaker match therefore cannot use up a piece that a better one needs.
    static void FindAll(Search& pSearch, std::vector<MatchResult>& pMatches) {
        (pSearch.FindAll<Kinds>(pMatches), ...);
    }
    // Stops at the first pattern that fits and leaves its result in Match.
    static bool Find(Search& pSearch, GridPosition pAnchor) { return (pSearch.Find<Kinds>(pAnchor) || ...); }
};
using AllPatterns = InOrder<Search::Pattern{&Search::FindSame, &Search::SameColors},
                            Search::Pattern{&Search::FindBomb, &Search::BombColors},
                            Search::Pattern{&Search::FindLine, &Search::LineColors},
                            Search::Pattern{&Search::FindSquare, &Search::SquareColors},
                            Search::Pattern{&Search::FindNormal, &Search::NormalColors}>;

}  // namespace

// Changes the grid, so a caller that still needs the colours has to pass a copy.
std::vector<MatchResult> MatchUtil::GetMatchResult(ColorGrid& pColors) {
    std::vector<MatchResult> matches;
    Search search(pColors);
    search.CollectAnchors();
    AllPatterns::FindAll(search, matches);
    // Extras wait until all patterns have run, so only pieces that no match needed are given away.
    // Rainbow picks before Bomb, and Bomb before Fly.
    for (const MatchType type : {MatchType::Rainbow, MatchType::Bomb, MatchType::Fly}) {
        for (MatchResult& match : matches) {
            if (match.MatchType == type) {
                search.FillExtra(match);
            }
        }
    }
    return matches;
}

// The grid must already show the board as it is after the swap. Nothing is returned if the place
// holds a value below 1 or no pattern fits.
std::optional<MatchResult> MatchUtil::TryGetMatchResultAtPointAfterSwap(GridPosition pPosition,
                                                                        const ColorGrid& pColors) {
    Search search(pColors, Search::AfterSwap());
    if (!AllPatterns::Find(search, pPosition)) {
        return std::nullopt;
    }
    search.FillExtra(search.Match);
    return std::move(search.Match);
}

// Takes the grid by value because the search writes into it. No piece is in two matches, so the
// first hit is the only one.
std::optional<MatchResult> MatchUtil::TryGetMatchResultAtPointByAllMatch(GridPosition pPosition, ColorGrid pColors) {
    for (MatchResult& match : GetMatchResult(pColors)) {
        if (Contains(match.MatchedPoints, pPosition)) {
            return std::move(match);
        }
    }
    return std::nullopt;
}

bool MatchUtil::CheckHas3SameColor(const ColorGrid& pColors) {
    std::array<int, 6> counts{};
    for (int row = 0; row < pColors.Rows(); ++row) {
        for (int column = 0; column < pColors.Columns(); ++column) {
            const int color = pColors.At({row, column});
            // Slots go by colour and slot 0 stays unused. Colorful is not counted, so 2, 2 and
            // Colorful are not enough.
            if (color >= 1 && color <= 5 && ++counts[static_cast<size_t>(color)] == 3) {
                return true;
            }
        }
    }
    return false;
}

// True for three pieces in the places, or for two and a gap of 0 that a piece beside it can fill.
// With pieces in columns 0 and 2 and a 0 in column 1, a piece above or below column 1 is enough.
static bool CanTakeThree(const ColorGrid& pColors, GridPosition pBegin, GridPosition pStep) {
    const GridPosition places[] = {pBegin, pBegin + pStep, pBegin + pStep * 2};
    const auto isPiece = [&](GridPosition pPlace) { return pColors.At(pPlace) >= 1; };
    const auto* gap = std::ranges::find_if_not(places, isPiece);
    if (gap == std::end(places)) {
        return true;
    }
    // A gap below 0 cannot be filled. Those before the gap are known to be pieces, so only the
    // rest are checked.
    return pColors.At(*gap) == 0 && std::all_of(gap + 1, std::end(places), isPiece) &&
           std::ranges::any_of(GridPosition::FourNeighbours, [&](GridPosition pSide) {
               // One of the three cannot fill the gap, since it would leave a new one behind.
               return isPiece(*gap + pSide) && std::ranges::find(places, *gap + pSide) == std::end(places);
           });
}

// Each line is tried from its low end only, and a grid with fewer than three places in a direction
// has no lines that way.
bool MatchUtil::CheckHas3Grids(const ColorGrid& pColors) {
    for (int row = 0; row < pColors.Rows(); ++row) {
        for (int column = 0; column < pColors.Columns(); ++column) {
            if ((column + 2 < pColors.Columns() && CanTakeThree(pColors, {row, column}, Right)) ||
                (row + 2 < pColors.Rows() && CanTakeThree(pColors, {row, column}, Up))) {
                return true;
            }
        }
    }
    return false;
}

}  // namespace Tolvar::Eliminate

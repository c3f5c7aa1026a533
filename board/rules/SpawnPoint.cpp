/*
 * Chooses the next cell of a spawn point, from a fixed sequence or by a weighted draw. The table
 * holds running thresholds up to 1000, and a draw falls to the first live entry that reaches it.
 * Thresholds come from the plain weights or, with a Difficulty, from scores that weigh the cells
 * that came before against what the board already has. They don't follow the live flags by
 * themselves, so refresh them after a removal and before the next draw. Chosen cells are
 * remembered, which lets the draw break long runs.
 */
#include "board/rules/SpawnPoint.h"

#include "board/model/CellId.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <cmath>
#include <numeric>

using HMath::HInt;

namespace Tolvar::Eliminate {

namespace {

constexpr int Whole = 1000;  // what the thresholds divide

/// One of the first five colours, with one hit point.
bool IsPlainNormal(int pCellId) {
    const auto [type, color, hp] = SplitCellId(pCellId);
    return type == CellType::Normal && color >= ColorType::Color1 && color <= ColorType::Color5 && hp == 1;
}

HInt Sum(std::span<const HInt> pValues) {
    return std::accumulate(pValues.begin(), pValues.end(), HInt(0));
}

// Weights 1, 1, 1 give 333, 667 and 1000: an entry owns the numbers above its predecessor's
// threshold up to its own. Dead entries keep their old threshold, which the draw ignores.
void SetThresholds(SpawnPoint::Table& pTable) {
    int sum = 0;
    SpawnPoint::Entry* last = nullptr;
    for (SpawnPoint::Entry& entry : pTable) {
        sum += entry.IsLive ? entry.Weight : 0;
        last = entry.IsLive ? &entry : last;
    }
    float total = 0;
    for (SpawnPoint::Entry& entry : pTable) {
        if (entry.IsLive) {
            total += static_cast<float>(entry.Weight) / static_cast<float>(sum);
            // The last live entry gets exactly Whole, whatever the rounding did, so that no number
            // up to 1000 is left without an owner.
            entry.Threshold = &entry == last ? Whole : static_cast<int>(std::nearbyint(total * Whole));
        }
    }
}

// ---- Scores of the difficulty. The order of the operations counts: fixed-point numbers lose their last digits.

const HInt Small(0.001f), Alpha(0.01f), Eps(0.0001f);
constexpr HInt One = 1, Two = 2;

void Normalize(std::vector<HInt>& pValues) {
    HInt sum = Sum(pValues);
    // If all values are 0 they become equal shares: four zeros turn into 0.25 each. An empty list
    // passes through without a division.
    if (sum == 0) {
        std::ranges::fill(pValues, One);
        sum = static_cast<int>(pValues.size());
    }
    for (HInt& value : pValues) {
        value = value / sum;
    }
}

/// The factor of a cell that came before, so that its share becomes 0.01 for a ratio of 0 and 0.99 for 2.
HInt ScoreRepeat(HInt pCount, HInt pRatio) {
    // The other cells keep 1 / count, so the factor returned here is what makes the share come out
    // after Normalize.
    const HInt u = One / pCount;
    if (pRatio == One) {
        return u;
    }
    if (pRatio < One) {
        const HInt r = std::max(pRatio, HInt(0));
        // The wanted share, a straight line from 0.01 at ratio 0 to u at ratio 1. The rest solves
        // for the factor: with four cells and ratio 0 it is about 0.0076 against 0.75 for the
        // others, a share of 0.01.
        const HInt a = (u - Alpha) * r + Alpha;
        const HInt c = (a * ((u * r + One) - u) - u * r) / std::max((One - r) * (One - a), Eps);
        return (u - c) * r + c;
    }
    const HInt r = std::min(pRatio, Two);
    // The wanted share again, now from u at ratio 1 to 0.99 at ratio 2. With four cells and ratio
    // 2 the factor is about 74.25 against 0.75 for the others.
    const HInt e = (((One - Alpha) - u) * r + Two * u + Alpha) - One;
    const HInt f = (One - u) * r + u;
    HInt g = (One - r) * (One - e);
    HInt h = ((e * f + One) - (One - u) * r) - Two * u;
    // For ratios above 1 the divisor is negative. Flipping both signs keeps the quotient and lets
    // the guard with Eps below work on a positive number.
    if (g < 0) {
        h = -h;
        g = -g;
    }
    const HInt c = h / std::max(g, Eps);
    return (((One - c) - u) * r + Two * u) + c - One;
}

std::vector<HInt> ScoreRepeats(std::span<const int> pCellIds, int pCameBefore, HInt pRatio) {
    const HInt count = static_cast<int>(pCellIds.size());
    std::vector<HInt> scores;
    for (int id : pCellIds) {
        // If the cell that came before is not in the list, all scores end up equal and this reason
        // has no say.
        scores.push_back(id == pCameBefore ? ScoreRepeat(count, pRatio) : One / count);
    }
    Normalize(scores);
    return scores;
}

/// What the board has few of gets the largest factor.
std::vector<HInt> ScoreScarcity(std::span<const HInt> pShares, HInt pRatio) {
    if (pRatio == 0) {
        // These are not normalized, which does no harm: Weigh normalizes its products at the end.
        return std::vector<HInt>(pShares.size(), One);
    }
    // Starting from Eps keeps the division below away from 0 when the board has none of the cells.
    HInt most = Eps, least = 99'999;
    for (HInt share : pShares) {
        most = std::max(most, share);
        least = std::min(least, share);
    }
    std::vector<HInt> scores;
    for (HInt share : pShares) {
        // Shares 4 and 2 with ratio 1 give 1.5 and 2, so the rarer cell gets about 0.57 after
        // Normalize.
        scores.push_back(One + ((most + least - share) / most) * pRatio);
    }
    Normalize(scores);
    return scores;
}

/// A strong factor for one reason carries over to the other.
void CarryOver(HInt pFrom, HInt& pTo, HInt pRatio, HInt pEven) {
    // A ratio below 1 passes on only a factor clearly under the even share: 0.01 for one reason
    // pulls 0.25 for the other down to 0.01. Above 1 it works the same way upwards.
    if (pRatio < One && pEven - pFrom > Eps) {
        pTo = std::min(pFrom, pTo);
    } else if (pRatio > One && pFrom - pEven > Eps) {
        pTo = std::max(pFrom, pTo);
    }
}

std::vector<HInt> Weigh(std::span<const int> pCellIds, std::span<const HInt> pShares,
                        const SpawnPoint::Difficulty& pDifficulty) {
    std::vector<HInt> last = ScoreRepeats(pCellIds, pDifficulty.Last, pDifficulty.SameAsLast);
    std::vector<HInt> left = ScoreRepeats(pCellIds, pDifficulty.LeftLast, pDifficulty.SameAsLeft);
    std::vector<HInt> scores = ScoreScarcity(pShares, pDifficulty.Scarcity);
    const HInt even = One / HInt(static_cast<int>(pCellIds.size()));
    for (size_t i = 0; i < scores.size(); ++i) {
        // The second call already sees the factor that the first one may have changed, so swapping
        // the two can change the result.
        CarryOver(last[i], left[i], pDifficulty.SameAsLast, even);
        CarryOver(left[i], last[i], pDifficulty.SameAsLeft, even);
        scores[i] = (last[i] + left[i]) * scores[i];
    }
    Normalize(scores);
    return scores;
}

}  // namespace

SpawnPoint::Table SpawnPoint::MakeTable(std::span<const CreateCellDataItem> pItems) {
    Table table;
    for (const CreateCellDataItem& item : pItems) {
        // Items of weight 0 are steps of a sequence and are taken up by SetOwnItems. Missing
        // parameters become -1.
        if (item.Weight != 0) {
            table.push_back({item.CellId, item.CellParams.value_or(-1), item.Weight});
        }
    }
    SetThresholds(table);
    return table;
}

void SpawnPoint::SetOwnItems(std::span<const CreateCellDataItem> pItems) {
    Table own = MakeTable(pItems);
    // Without weighted items of its own the point repeats its sequence for good and keeps the
    // table it had. With them the sequence plays once and the table takes over.
    mIsLoop = own.empty();
    mHasOwnTable = !own.empty();
    if (mHasOwnTable) {
        mTable = std::move(own);
    }
    for (const CreateCellDataItem& item : pItems) {
        if (item.Weight == 0) {
            mSequence.push_back({item.CellId, item.CellParams.value_or(-1)});
        }
    }
}

void SpawnPoint::SetTable(Table pTable) {
    // Set anew from the weights, so thresholds in the table passed in don't matter. Steps of the
    // sequence that are still to come are dropped.
    mTable = std::move(pTable);
    SetThresholds(mTable);
    mSequence.clear();
}

SpawnPoint::Entry SpawnPoint::GetNewCell(ZelFramework::Utility::HRandom& pRandom, int pTick) {
    Entry found;
    if (IsInSequence()) {
        found = mSequence[mNextInSequence % mSequence.size()];
        // Kept between 1 and the size after a step, so that the end can be told from the start.
        // With three steps it goes 1, 2, 3; at 3 a single run is cleared, while a loop wraps to
        // index 0 at the next call.
        mNextInSequence = (mNextInSequence % mSequence.size()) + 1;
        if (!mIsLoop && mNextInSequence == mSequence.size()) {
            mSequence.clear();
        }
    } else {
        // The fifth plain piece in a row is left out: its share closes up.
        const int excluded = mSameCellCount >= 4 && IsPlainNormal(mMarkCellId) ? mMarkCellId : -1;
        // Visits the live entries. The excluded one gets its predecessor's threshold and so an
        // empty span: with 300, 600, 1000 and the second excluded, 301 to 1000 fall to the third.
        const auto each = [&](auto&& pVisit) {
            int threshold = 0;
            for (const Entry& entry : mTable) {
                threshold = entry.IsLive && entry.CellId != excluded ? entry.Threshold : threshold;
                if (entry.IsLive && pVisit(entry, threshold)) {
                    return;
                }
            }
        };
        // If the excluded entry is the last one, nothing after it can take its span. The end then
        // drops to the threshold before it, 600 in that example.
        int end = Whole;
        if (excluded != -1) {
            each([&](const Entry&, int pThreshold) {
                end = pThreshold;
                return false;
            });
        }
        const int draw = pRandom.GetInt(0, end + 1);
        each([&](const Entry& pEntry, int pThreshold) {
            // The first entry that reaches the number wins: with 300, 600 and 1000, a draw of 450
            // gives the second. Without live entries the result stays a default Entry.
            found = pThreshold >= draw ? pEntry : found;
            return pThreshold >= draw;
        });
    }
    // Steps of the sequence count towards a run as well as drawn cells.
    Remember(found.CellId, pTick);
    return found;
}

void SpawnPoint::Remember(int pCellId, int pTick) {
    // The count starts at the second equal cell: four in a row leave 0, 2, 3 and 4, and with 4 the
    // next draw leaves out a plain piece.
    if (pCellId != mLastCellId) {
        mMarkCellId = -1;
        mSameCellCount = 0;
    } else if (pCellId == mMarkCellId) {
        ++mSameCellCount;
    } else {
        mMarkCellId = pCellId;
        mSameCellCount = 2;
    }
    mLastCellId = pCellId;
    mLastCellFrame = pTick;
}

int SpawnPoint::GetLastCellId(int pTick) const {
    // A cell remembered at tick 100 is reported up to tick 129; from 130 on, or before the first
    // cell, the answer is -1.
    return mLastCellFrame < 0 || pTick - mLastCellFrame > 29 ? -1 : mLastCellId;
}

std::string SpawnPoint::ToString() const {
    std::string text;
    const auto add = [&](const char* pLabel, const Table& pTable, bool pIsDrawn) {
        text += pLabel;
        for (const Entry& entry : pTable) {
            if (entry.IsLive) {
                text += std::to_string(entry.CellId) + (pIsDrawn ? ":" + std::to_string(entry.Threshold) : "") + ", ";
            }
        }
        text += '\n';
    };
    if (IsInSequence()) {
        add(mIsLoop ? "循环序列：" : "序列：", mSequence, false);
    }
    // While a looping sequence runs, the tables play no part and are left out of the text.
    if (!IsInSequence() || !mIsLoop) {
        if (mHasOwnTable) {
            add("特殊生成概率：", mTable, true);
        }
        add("常规生成概率：", mBasic, true);
    }
    return text;
}

bool SpawnPoint::Remove(int pCellId) {
    bool hasChanged = false;
    for (Entry& entry : mTable) {
        if (entry.IsLive && entry.CellId == pCellId) {
            // Switched off rather than erased, because its weight still counts towards the level's
            // shares in the refresh with a Difficulty. The thresholds stay old until a refresh,
            // and the return value tells the caller that the table changed.
            entry.IsLive = false;
            hasChanged = true;
        }
    }
    const size_t removed = std::erase_if(mSequence, [&](const Entry& pStep) { return pStep.CellId == pCellId; });
    // The position is unsigned, so it is lowered by no more than it holds; otherwise it would wrap
    // to a huge number.
    mNextInSequence -= std::min(mNextInSequence, removed);
    return hasChanged;
}

void SpawnPoint::FallBackToBasic() {
    // Also true for an empty table. Basic entries are copied, so later removals leave mBasic
    // whole.
    if (std::ranges::none_of(mTable, &Entry::IsLive)) {
        mTable = mBasic;
    }
}

void SpawnPoint::RefreshThresholds() {
    // Comes first, so that the thresholds belong to the table that will be drawn from.
    FallBackToBasic();
    SetThresholds(mTable);
}

/// pShares belong to the live entries, in their order.
void SpawnPoint::SetShares(std::span<const HInt> pShares, HInt pSum) {
    HInt total = 0;
    size_t next = 0;
    for (Entry& entry : mTable) {
        if (entry.IsLive) {
            // Needs exactly one share per live entry. Shares 1 and 3 with a sum of 4 give 250 and
            // 1000.
            total += pShares[next] / pSum;
            entry.Threshold = ++next == pShares.size() ? Whole : (total * Whole).RawInt();
        }
    }
}

GenInfo SpawnPoint::RefreshThresholds(const Difficulty& pDifficulty) {
    // Nothing is divided by 0.
    const auto positive = [&](HInt pSum, const char* pName) {
        if (pSum == 0) {
            ZelFramework::HLog::Error("RefreshCreateProbabilityData2 error! {0} is 0, level: {1}", pName,
                                      pDifficulty.Level);
        }
        // A sum of 0 is logged and replaced by 0.001, so the refresh carries on.
        return std::max(pSum, Small);
    };
    GenInfo info;
    info.LeftCell = pDifficulty.LeftLast;
    info.LastCell = pDifficulty.Last;
    FallBackToBasic();
    std::vector<int> ids;
    std::vector<HInt> values;
    HInt all = 0, others = 0;  // of the level's weights
    for (const Entry& entry : mTable) {
        // Dead entries count here too, so the part of the special pieces remains the one that the
        // level set, whatever has been removed.
        all += entry.Weight;
        others += IsPlainNormal(entry.CellId) ? 0 : entry.Weight;
        if (entry.IsLive) {
            ids.push_back(entry.CellId);
            values.push_back(entry.Weight);
        }
    }
    if (ids.empty()) {
        return info;
    }

    // How many of each the board has, for the share that it should have.
    SetShares(values, positive(Sum(values), "totalWeight"));
    HInt widest = Small, before = 0;
    size_t next = 0;
    for (const Entry& entry : mTable) {
        if (entry.IsLive) {
            // Weights 1, 1, 2 give thresholds 250, 500, 1000, hence spans 250, 250, 500 and a
            // widest of 500.
            values[next] = HInt(entry.Threshold) - before;
            widest = std::max(widest, values[next++]);
            before = entry.Threshold;
        }
    }
    for (size_t i = 0; i < ids.size(); ++i) {
        const HInt share = values[i] / widest;
        const int count = pDifficulty.CountOnBoard(ids[i]);
        if (share == 0 && count > 0) {
            ZelFramework::HLog::Error(
                "RefreshCreateProbabilityData2 error! item.Value.Weight is 0, level: {0}, cellId: {1}",
                pDifficulty.Level, ids[i]);
        }
        // Count over relative share: with spans 250, 250, 500 and four of each on the board this
        // gives 8, 8 and 4, so the third counts as the scarcest.
        values[i] = HInt(count) / (share == 0 ? Small : share);
        info.AlreadyCells.emplace_back(ids[i], values[i]);
    }
    info.MaxWeight = widest;

    values = Weigh(ids, values, pDifficulty);
    // Plain and special pieces are scaled apart, so the difficulty shifts chances within a group
    // but not between them. With weights of 80 for plain and 20 for special, the scores are made
    // to add up to 0.8 and 0.2.
    if (!std::ranges::all_of(ids, IsPlainNormal)) {
        HInt normalScore = 0, otherScore = 0;
        for (size_t i = 0; i < ids.size(); ++i) {
            (IsPlainNormal(ids[i]) ? normalScore : otherScore) += values[i];
        }
        const HInt share = others / all;
        // With no plain piece alive their sum is 0 by nature and never divides, so it is not
        // reported as an error.
        if (std::ranges::any_of(ids, IsPlainNormal)) {
            normalScore = positive(normalScore, "total_normal_weight");
        }
        otherScore = positive(otherScore, "total_no_normal_weight");
        for (size_t i = 0; i < ids.size(); ++i) {
            values[i] =
                IsPlainNormal(ids[i]) ? (values[i] / normalScore) * (One - share) : (values[i] / otherScore) * share;
        }
    }
    // Divided by the real sum, which is below 1 if one of the two groups has no live entry.
    SetShares(values, positive(Sum(values), "tWeight"));
    for (size_t i = 0; i < ids.size(); ++i) {
        info.After.emplace_back(ids[i], values[i]);
    }
    return info;
}

std::string GenInfo::ToString() const {
    // The caller passes how a weight is printed: counts on the board as whole numbers, the
    // adjusted scores as fractions.
    const auto list = [](const Weights& pWeights, auto&& pNumber) {
        std::string text;
        for (const auto& [id, weight] : pWeights) {
            text += ZelFramework::Format("{0}{1}:{2}", text.empty() ? "" : ", ", id, pNumber(weight));
        }
        return text;
    };
    // The ratios are stored as integers scaled by MULTIPLIER; the cast keeps the fraction in the
    // division.
    const auto ratio = [](int pRatio) { return static_cast<float>(pRatio) / Vector4Int::MULTIPLIER; };
    return ZelFramework::Format(
        "生成棋子：{0}, Last: {1}, Left: {2}, DDA参数：[{3},{4},{5},{6}], 已有棋子个数分布：[{7}], MaxWeight: {8}, "
        "调整后概率分布：[{9}]",
        Cell, LastCell, LeftCell, ratio(Ratio.x), ratio(Ratio.y), ratio(Ratio.z), ratio(Ratio.w),
        list(AlreadyCells, [](HInt pWeight) { return pWeight.RawInt(); }), MaxWeight.RawFloat(),
        list(After, [](HInt pWeight) { return pWeight.RawFloat(); }));
}

}  // namespace Tolvar::Eliminate

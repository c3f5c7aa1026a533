/*
 * Turns four difficulty ratios into numbered lines of digit pairs and back again for replay; both
 * directions must keep the same digit split and numbering.
 */
#include "board/model/RecordedOperation.h"

#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::HLog;

namespace Tolvar::Eliminate {

std::vector<RecordableOperationDataItem> SplitDifficulty(const RecordableOperationDataItem& pSet) {
    constexpr int Most = 999'999;
    if (pSet.Pos1.Row == -1) {
        return {{pSet.Frame, pSet.DataType, {}, {}}};
    }
    std::vector<RecordableOperationDataItem> lines;
    for (const int given : {pSet.Pos1.Row, pSet.Pos1.Column, pSet.Pos2.Row, pSet.Pos2.Column}) {
        // Counts from 1 because JoinDifficulty checks it; a ratio out of range is clamped and
        // still gets its line, so the set stays at four.
        const int index = static_cast<int>(lines.size()) + 1;
        if (given < 0) {
            HLog::Error("UpdateData_DDARatio error! ratio < 0! ratio : {0}, fame : {1}, index : {2}", given, pSet.Frame,
                        index);
        } else if (given > Most) {
            HLog::Error("UpdateData_DDARatio error! ratio 超出最大上限值! ratio : {0}, fame : {1}, index : {2}", given,
                        pSet.Frame, index);
        }
        const int ratio = std::clamp(given, 0, Most);
        // 123456 becomes 12, 34 and 56, which JoinDifficulty puts together as 12 * 10000 + 34 *
        // 100 + 56.
        lines.push_back({pSet.Frame, pSet.DataType, {index, ratio / 10'000}, {ratio / 100 % 100, ratio % 100}});
    }
    return lines;
}

std::optional<Vector4Int> JoinDifficulty(const RecordableOperationDataItem& pFirst,
                                         std::deque<RecordableOperationDataItem>& pNext) {
    if (pFirst.Pos1.Row <= 0) {
        return Vector4Int();
    }
    std::array<int, 4> ratios{};
    const RecordableOperationDataItem* line = &pFirst;
    for (size_t i = 0; i < ratios.size(); ++i) {
        // When pNext runs out, line stays on the previous one, whose number then fails the check
        // below.
        line = i > 0 && i <= pNext.size() ? &pNext[i - 1] : line;
        if (line->DataType != pFirst.DataType || line->Pos1.Row != static_cast<int>(i) + 1) {
            HLog::Error("回放时DDA设置错误! index : {0}, frame : {1}, Pos1 : {2}, Pos2 : {3}", pFirst.Pos1.Row,
                        line->Frame, line->Pos1.ToString(), line->Pos2.ToString());
            return std::nullopt;
        }
        ratios[i] = line->Pos1.Column * 10'000 + line->Pos2.Row * 100 + line->Pos2.Column;
    }
    // Reached only after three following lines have matched, so the range exists; a failure above
    // leaves pNext untouched.
    pNext.erase(pNext.begin(), pNext.begin() + 3);
    return Vector4Int{ratios[0], ratios[1], ratios[2], ratios[3]};
}

}  // namespace Tolvar::Eliminate

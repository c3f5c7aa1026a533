#pragma once

#include <cstdint>
#include <ranges>
#include <utility>

/// Sorts for arrays and the lists of this folder. pComparer(a, b) is true when a belongs after b, and never for equal
/// ones.
namespace ZelCollections::Unsafe {

/// Equal elements keep their order.
template <class List, class Comparer>
void Sort_Bubble(List& pList, Comparer&& pComparer) {
    const auto items = std::ranges::begin(pList);
    for (auto end = std::ranges::ssize(pList) - 1; end > 0; --end) {
        for (int32_t i = 0; i < end; ++i) {
            if (pComparer(items[i], items[i + 1])) {
                std::swap(items[i], items[i + 1]);
            }
        }
    }
}

/// Brings the first element of the range to its place, between those that belong before and after it; returns the
/// place.
template <class List, class Comparer>
int32_t Partition_Quick(List& pList, int32_t pLeft, int32_t pRight, Comparer&& pComparer) {
    const auto items = std::ranges::begin(pList);
    const int32_t first = pLeft;
    while (pLeft < pRight) {
        while (pLeft < pRight && !pComparer(items[first], items[pRight])) {
            --pRight;
        }
        while (pLeft < pRight && !pComparer(items[pLeft], items[first])) {
            ++pLeft;
        }
        std::swap(items[pLeft], items[pRight]);
    }
    std::swap(items[pLeft], items[first]);
    return pLeft;
}

/// Which of the first, the middle and the last element of a range would stand between the other two.
template <class List, class Comparer>
int32_t GetMidIndex_Quick(List& pList, int32_t pLeft, int32_t pRight, Comparer&& pComparer) {
    const auto items = std::ranges::begin(pList);
    const int32_t middle = (pLeft + pRight) >> 1;
    const bool isRising = pComparer(items[pRight], items[middle]);
    const auto isBeyond = [&](int32_t pOne, int32_t pOther) {
        return isRising ? pComparer(items[pOne], items[pOther]) : pComparer(items[pOther], items[pOne]);
    };
    return isBeyond(middle, pLeft) ? middle : isBeyond(pRight, pLeft) ? pLeft : pRight;
}

template <class List, class Comparer>
void Sort_Quick(List& pList, int32_t pLeft, int32_t pRight, Comparer&& pComparer) {
    while (pLeft < pRight) {
        const int32_t middle = Partition_Quick(pList, pLeft, pRight, pComparer);
        // The shorter part first, so that the calls never nest deep.
        if (middle - pLeft < pRight - middle) {
            Sort_Quick(pList, pLeft, middle - 1, pComparer);
            pLeft = middle + 1;
        } else {
            Sort_Quick(pList, middle + 1, pRight, pComparer);
            pRight = middle - 1;
        }
    }
}
template <class List, class Comparer>
void Sort_Quick(List& pList, Comparer&& pComparer) {
    Sort_Quick(pList, 0, static_cast<int32_t>(std::ranges::ssize(pList)) - 1, pComparer);
}

}  // namespace ZelCollections::Unsafe

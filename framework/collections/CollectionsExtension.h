#pragma once

#include "framework/HRandom.h"

#include <algorithm>

namespace ZelFramework::Extension {

/// Takes n - 1 draws for n elements and moves all of them, where HRandom::Shuffle takes n - 2 and leaves short lists as
/// they are.
template <class List>
void Shuffle(List& pList, Utility::HRandom& pRandom) {
    for (int32_t count = static_cast<int32_t>(pList.size()); count > 1; --count) {
        const int32_t drawn = pRandom.GetInt(0, count);
        using std::swap;
        swap(pList[static_cast<size_t>(drawn)], pList[static_cast<size_t>(count - 1)]);
    }
}

/// Whether a list has a value.
template <class List, class T>
bool Contains(const List& pList, const T& pValue) {
    return std::ranges::find(pList, pValue) != std::ranges::end(pList);
}

}  // namespace ZelFramework::Extension

#pragma once

#include "framework/util/Format.h"

#include <array>
#include <stdexcept>

namespace ZelCollections::CollectionsUtil {

/// Throws unless the index lies below the length; gives it in the form that the standard library wants.
inline size_t CheckIndexInRange(int32_t pIndex, int32_t pLength) {
    if (pIndex < 0) {
        throw std::out_of_range("索引必须为正数");
    }
    if (pIndex >= pLength) {
        throw std::out_of_range(ZelFramework::Format("索引 {0} 越界, length : {1}", pIndex, pLength));
    }
    return static_cast<size_t>(pIndex);
}

}  // namespace ZelCollections::CollectionsUtil

namespace ZelCollections::Custom::ArrayUtil {

/// The capacity to which a collection of this size grows: four times as much while it is small, then about double.
constexpr int32_t GetCapacity(int32_t pCurrentSize) {
    constexpr std::array CapacitySizeArray = {
        3,          15,         63,         255,         1'023,       2'047,       4'095,        16'383,
        65'535,     131'071,    262'143,    524'287,     1'048'575,   2'097'151,   4'194'303,    8'388'607,
        16'777'215, 33'554'431, 67'108'863, 134'217'727, 268'435'455, 536'870'912, 1'073'741'823};
    for (const int32_t size : CapacitySizeArray) {
        if (pCurrentSize <= size) {
            return size + 1;
        }
    }
    throw std::length_error("Capacity is too big");
}

}  // namespace ZelCollections::Custom::ArrayUtil

#pragma once

#include <array>
#include <cstdint>
#include <stdexcept>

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

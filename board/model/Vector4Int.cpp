/*
 * Writes the four ratios as text and reads them from a data node.
 */
#include "board/model/Vector4Int.h"

#include "engine/core/Data.h"
#include "framework/util/Format.h"

namespace Tolvar::Eliminate {

std::string Vector4Int::ToString() const {
    return ZelFramework::Format("({0},{1},{2},{3})", x, y, z, w);
}

void ReadValue(const Engine::DataNode& pNode, Vector4Int& pValue) {
    const auto ratios = pNode.As<std::array<int, 4>>();
    // The list gives x, y, z, w in that order.
    pValue = {ratios[0], ratios[1], ratios[2], ratios[3]};
}

}  // namespace Tolvar::Eliminate

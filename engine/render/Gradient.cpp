/*
 * Finds the colour for a time by searching for the keys around it and mixing their colours, and
 * fills the keys from data.
 */
#include "engine/render/Gradient.h"

#include "engine/scene/Vectors.h"

#include <glm/common.hpp>

#include <algorithm>

namespace Engine {

glm::vec4 Gradient::Evaluate(float pTime) const {
    if (Keys.empty()) {
        return glm::vec4(1);
    }
    // The first key later than the time ends the search, so the keys have to be in ascending
    // order.
    auto next = std::find_if(Keys.begin(), Keys.end(), [pTime](const Key& pKey) { return pKey.Time > pTime; });
    if (next == Keys.begin() || next == Keys.end()) {
        return next == Keys.begin() ? next->Color : Keys.back().Color;
    }
    const Key& from = next[-1];
    // The time is not before the one key but before the other, so the divisor is above 0. Keys at
    // 0 and 2 with a time of 0.5 give a share of 0.25.
    return glm::mix(from.Color, next->Color, (pTime - from.Time) / (next->Time - from.Time));
}

void ReadValue(const DataNode& pNode, Gradient& pValue) {
    pValue.Keys.clear();
    if (pNode.IsText()) {
        pValue.Keys.push_back({0, pNode.As<glm::vec4>()});
        return;
    }
    for (size_t i = 0; i < pNode.Size(); ++i) {
        DataNode key = pNode[i];
        if (!key.IsList() || key.Size() != 2) {
            key.Fail("must be a time and a colour");
        }
        pValue.Keys.push_back({key[0].As<float>(), key[1].As<glm::vec4>()});
    }
}

}  // namespace Engine

#pragma once

#include "engine/core/Data.h"

#include <glm/vec4.hpp>

#include <vector>

namespace Engine {

/// A colour over time: linear between keys, the first and last one outside them, white without any.
class Gradient {
public:
    struct Key {
        float Time = 0;
        glm::vec4 Color = glm::vec4(1);
    };
    /// The keys in the order of their times.
    std::vector<Key> Keys;

    glm::vec4 Evaluate(float pTime) const;
};

/// A colour, or a list of [time, colour].
void ReadValue(const DataNode& pNode, Gradient& pValue);

}  // namespace Engine

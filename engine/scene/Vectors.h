#pragma once

#include "engine/core/Data.h"

#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <optional>
#include <string_view>

namespace Engine {

// A vector in a data file is a list of numbers; a vec3 may leave out z and may be one number for all three, a colour
// (vec4) may also be "#rrggbb" or "#rrggbbaa".
void ReadValue(const DataNode& pNode, glm::vec2& pValue);
void ReadValue(const DataNode& pNode, glm::vec3& pValue);
void ReadValue(const DataNode& pNode, glm::vec4& pValue);

/// Degrees about z, then x, then y.
glm::quat FromAngles(const glm::vec3& pDegrees);

/// Reads "#rrggbb" or "#rrggbbaa".
std::optional<glm::vec4> ParseColor(std::string_view pText);

}  // namespace Engine

/*
 * Turns data nodes, angles and colour text into GLM vectors and quaternions. The ReadValue
 * overloads hand lists to ReadList, which checks the length and fills the components in order.
 * Text for a vec4 goes through ParseColor instead, and a lone number for a vec3 fills all three
 * components.
 */
#include "engine/scene/Vectors.h"

#include "engine/core/ReadNumber.h"

#include <glm/trigonometric.hpp>

namespace Engine {
namespace {

// Components beyond the end of a shorter list keep what the caller had in pValue: [1, 2] read into
// a vec3 leaves z as it was.
template <class Vector>
void ReadList(const DataNode& pNode, Vector& pValue, size_t pLeast) {
    constexpr auto Length = static_cast<size_t>(Vector::length());
    if (!pNode.IsList() || pNode.Size() < pLeast || pNode.Size() > Length) {
        pNode.Fail("must be a list of " + std::to_string(pLeast) + " to " + std::to_string(Length) + " numbers");
    }
    for (size_t i = 0; i < pNode.Size(); ++i) {
        pValue[static_cast<int>(i)] = pNode[i].As<float>();
    }
}

}  // namespace

void ReadValue(const DataNode& pNode, glm::vec2& pValue) {
    ReadList(pNode, pValue, 2);
}

void ReadValue(const DataNode& pNode, glm::vec3& pValue) {
    if (pNode.IsNumber()) {
        pValue = glm::vec3(pNode.As<float>());
    } else {
        ReadList(pNode, pValue, 2);
    }
}

void ReadValue(const DataNode& pNode, glm::vec4& pValue) {
    if (!pNode.IsText()) {
        ReadList(pNode, pValue, 3);
        return;
    }
    std::optional<glm::vec4> color = ParseColor(pNode.As<std::string>());
    if (!color) {
        pNode.Fail("must be a colour, \"#rrggbb\" or \"#rrggbbaa\"");
    }
    // Reading color here relies on Fail not returning.
    pValue = *color;
}

glm::quat FromAngles(const glm::vec3& pDegrees) {
    glm::vec3 radians = glm::radians(pDegrees);
    // A quaternion product applies its right factor first, hence z, x, y from right to left.
    return glm::angleAxis(radians.y, glm::vec3(0, 1, 0)) * glm::angleAxis(radians.x, glm::vec3(1, 0, 0)) *
           glm::angleAxis(radians.z, glm::vec3(0, 0, 1));
}

std::optional<glm::vec4> ParseColor(std::string_view pText) {
    const bool isWhole = pText.size() == 9;  // else its opacity is left out
    // The test for '#' also keeps substr(1) away from an empty text, where it would throw.
    const auto digits = pText.starts_with('#') ? ReadNumber<uint32_t>(pText.substr(1), 16) : std::nullopt;
    if (!digits || (!isWhole && pText.size() != 7)) {
        return std::nullopt;
    }
    // "#ff8000" gives 0xff8000, which becomes 0xff8000ff: the low byte 255 makes it opaque.
    const uint32_t number = isWhole ? *digits : *digits << 8 | 255;
    glm::vec4 color;
    for (int i = 0; i < 4; ++i) {
        // The shift binds tighter than the mask; i = 0 takes the top byte, red, and i = 3 the
        // lowest, opacity.
        color[i] = static_cast<float>(number >> (24 - 8 * i) & 255) / 255;
    }
    return color;
}

}  // namespace Engine

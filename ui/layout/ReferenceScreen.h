#pragma once

#include <glm/vec2.hpp>

namespace Tolvar {

/// What windows, boards and lands are made for; every other screen is measured against it.
constexpr glm::vec2 ReferenceScreen = {1080, 1920};

}  // namespace Tolvar

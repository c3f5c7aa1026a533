#pragma once

#include <cstdint>

namespace Engine {

/// Bytes of all textures that are on the graphics device now.
int64_t TextureMemory();

}  // namespace Engine

#pragma once

#include <string>

namespace Engine {

/// A picture that comes from outside the game, a PNG or a JPEG file, as the PNG file that textures are read from. Empty
/// when it is damaged, none, or larger than 4096 pixels. From any thread.
std::string ForeignPictureToPng(const std::string& pBytes);

}  // namespace Engine

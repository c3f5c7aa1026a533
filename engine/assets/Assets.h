#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// The bytes stored under an address, which is a path such as "templates/hall.json": those of the newest package that
/// has it, else those that ship with the game. Nothing when there are none.
std::optional<std::string> LoadAsset(std::string_view pAddress);

}  // namespace Engine

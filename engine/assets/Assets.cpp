#include "engine/assets/Assets.h"

#include "engine/core/Files.h"

namespace Engine {

std::optional<std::string> LoadAsset(std::string_view pAddress) {
    auto path = JoinInside(Folders::Get().Data, pAddress);
    return path ? ReadFile(*path) : std::nullopt;
}

}  // namespace Engine

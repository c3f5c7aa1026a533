#pragma once

#include <string_view>

namespace Engine {
class SceneObject;
}

namespace Tolvar {

/// The layer of developer windows: the interface's cameras show them, and their buttons come before all others. Throws
/// std::logic_error before there is an interface.
Engine::SceneObject* DeveloperLayer();
/// A new window there, made from a template; it stands by itself while there is no interface.
Engine::SceneObject* OpenInDeveloperLayer(std::string_view pTemplate);

}  // namespace Tolvar

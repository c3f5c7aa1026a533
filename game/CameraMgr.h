#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Engine {
class Camera;
class SceneObject;
class Sprite;
}  // namespace Engine

namespace Tolvar {

/// The main camera and what hangs on it: "Canvas" with the scene's background "SceneBG" and its "Logo". Everything does
/// nothing while a scene has none of it.
class CameraMgr {
public:
    static Engine::Camera* Camera();
    /// A picture that covers the screen, whatever its shape, without being distorted; "" for none.
    static void OnSetBgTexture(const std::string& pAddress);
    static void OnSetBgTexture(std::shared_ptr<Engine::Sprite> pPicture);
    /// Has it ready: large pictures take long to unpack, so each stays until the game ends.
    static std::shared_ptr<Engine::Sprite> LoadBgTexture(const std::string& pAddress);
    static void OnSetLogoState(bool pShow);
    /// For changes of the whole screen: the background falls out of it, and is in its place again when that is told; or
    /// it comes back from where it is. Without one that is told at once.
    static void OnPlayBgAction(std::function<void()> pCompleted);
    static void OnPlayBgBackAction(std::function<void()> pCompleted);
    /// Behind the windows of the start.
    static constexpr const char* StartBackground = "sprite_scene_garden";

private:
    static Engine::SceneObject* SceneBg();
};

}  // namespace Tolvar

#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Engine {
class Camera;
class Canvas;
class RectTransform;
class SceneObject;
class Sprite;
}  // namespace Engine

namespace Tolvar {

/// The main camera and what hangs on it: "Canvas" with the scene's background "SceneBG" and its "Logo". Everything does
/// nothing while a scene has none of it.
class CameraMgr {
public:
    static Engine::Camera* Camera();
    static Engine::Canvas* Canvas();
    static Engine::SceneObject* SceneBg();
    static Engine::RectTransform* SceneBgRect();

    /// A picture that covers the screen, whatever its shape, without being distorted; null for none.
    static void OnSetBgTexture(std::shared_ptr<Engine::Sprite> pPicture);
    /// How much larger than the screen that picture is, as the interface measures on a phone of 1080 × 1920.
    static float BgScaleRatio();
    /// The picture behind levels. It is higher than the screen by what LevelFlow.json says.
    static void OnSetBgTexture_Eliminate(std::shared_ptr<Engine::Sprite> pPicture);
    static void ReleaseEliminateBg() { ShowBg(nullptr); }
    /// Has it ready: large pictures take long to unpack, so each stays until the game ends.
    static std::shared_ptr<Engine::Sprite> LoadBgTexture(const std::string& pAddress);
    static void OnSetBgState(bool pShow);
    static void OnSetLogoState(bool pShow);
    /// What is behind the windows of the start.
    static void OnGameInit();
    static void OnGameInitComplete() { ShowBg(nullptr); }
    /// Moves the background for a change of the whole screen: it falls out and is in its place again when pCompleted is
    /// called, or comes back from where it is. A scene without a background calls it at once.
    static void OnPlayBgAction(std::function<void()> pCompleted);
    static void OnPlayBgBackAction(std::function<void()> pCompleted);

    /// Everything is drawn with this part of the screen's pixels, from 0.1 to 1.
    static void SetScaleFactor(float pScale);
    /// Writes into the log what the background looks like, for cases in which it is missing.
    static void DebugInfo();

private:
    /// The background's rectangle when there is something to show.
    static Engine::RectTransform* ShowBg(std::shared_ptr<Engine::Sprite> pPicture);
};

}  // namespace Tolvar

/*
 * Covers a layer with a snapshot of the screen that fades out and then destroys itself. Without a
 * snapshot, Begin does nothing and the change is a plain cut.
 */
#include "ui/widgets/SoftCut.h"

#include "engine/core/Clock.h"
#include "engine/render/Display.h"
#include "engine/ui/Graphics.h"

namespace Tolvar {

void SoftCut::Begin(Engine::SceneObject& pLayer, float pSeconds) {
    const std::shared_ptr<Engine::Texture> last = Engine::Display::Snapshot();
    if (!last) {
        return;
    }
    Engine::SceneObject& cover = *Engine::SceneObject::Create("SoftCut", &pLayer);
    cover.Layer = pLayer.Layer;
    cover.AddRect().SetAnchors({0, 0}, {1, 1});
    cover.Rect()->SetOffsets({0, 0}, {0, 0});
    auto& picture = cover.Add<Engine::RawPicture>();
    picture.Texture = last;
    picture.RaycastTarget = false;
    cover.Add<SoftCut>().mSeconds = pSeconds;
}

void SoftCut::OnUpdate() {
    float& alpha = Owner().Get<Engine::RawPicture>()->Color.a;
    // Unscaled time; with 0.35 seconds, a frame of 0.035 takes 0.1 off the alpha.
    alpha -= Engine::Clock::UnscaledDeltaTime() / mSeconds;
    if (alpha <= 0) {
        Owner().Destroy();
    }
}

}  // namespace Tolvar

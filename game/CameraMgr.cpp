#include "game/CameraMgr.h"

#include "engine/animation/Tween.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphics.h"
#include "game/GameRoot.h"
#include "resources/AssetNames.h"

using Engine::Picture;
using Engine::SceneObject;

namespace Tolvar {

Engine::Camera* CameraMgr::Camera() {
    return Engine::Camera::Main();
}

SceneObject* CameraMgr::SceneBg() {
    const Engine::Camera* camera = Camera();
    return camera ? camera->Owner().Find("Canvas/SceneBG") : nullptr;
}

void CameraMgr::OnSetBgTexture(const std::string& pAddress) {
    if (SceneBg()) {
        OnSetBgTexture(LoadBgTexture(pAddress));
    }
}

void CameraMgr::OnSetBgTexture(std::shared_ptr<Engine::Sprite> pPicture) {
    if (SceneObject* background = SceneBg()) {
        background->SetActive(pPicture != nullptr);
        background->Get<Picture>()->Sprite = std::move(pPicture);
    }
}

std::shared_ptr<Engine::Sprite> CameraMgr::LoadBgTexture(const std::string& pAddress) {
    auto& kept = GameRoot::Instance().Backgrounds;
    const auto [place, isNew] = kept.try_emplace(pAddress);
    if (isNew && !pAddress.empty()) {
        place->second = Engine::Assets::Load<Engine::Sprite>(assetpack::GetAssetPathByName(pAddress));
    }
    return place->second;
}

void CameraMgr::OnSetLogoState(bool pShow) {
    if (SceneObject* background = SceneBg()) {
        background->Find("Logo")->SetActive(pShow);
    }
}

/// Moves the background to a height, after a moment, and then goes on.
static void SlideBg(SceneObject* pBackground, float pHeight, float pSeconds, std::function<void()> pThen) {
    if (!pBackground) {
        return pThen();
    }
    constexpr float Pause = 0.1f;
    const Engine::Handle<SceneObject> background = pBackground;
    Engine::Tweens::DelayedCall(Pause, [=] {
        if (!background) {
            return pThen();
        }
        const glm::vec3& place = background->LocalPosition();
        Engine::Tweens::MoveLocal(*background, {place.x, pHeight, place.z}, pSeconds).OnComplete(pThen);
    });
}

void CameraMgr::OnPlayBgAction(std::function<void()> pCompleted) {
    constexpr float Below = -2000, Seconds = 0.45f;
    SlideBg(SceneBg(), Below, Seconds, [completed = std::move(pCompleted)] {
        if (SceneObject* background = SceneBg()) {
            background->SetLocalPosition({background->LocalPosition().x, 0, background->LocalPosition().z});
        }
        completed();
    });
}

void CameraMgr::OnPlayBgBackAction(std::function<void()> pCompleted) {
    constexpr float Seconds = 0.3715f;
    SlideBg(SceneBg(), 0, Seconds, std::move(pCompleted));
}

}  // namespace Tolvar

#include "game/CameraMgr.h"

#include "engine/render/Camera.h"
#include "engine/ui/Graphics.h"
#include "resources/AssetNames.h"

using Engine::Picture;
using Engine::SceneObject;

namespace Tolvar {

Engine::Camera* CameraMgr::Camera() { return Engine::Camera::Main(); }

SceneObject* CameraMgr::SceneBg() {
    const Engine::Camera* camera = Camera();
    return camera ? camera->Owner().Find("Canvas/SceneBG") : nullptr;
}

void CameraMgr::OnSetBgTexture(const std::string& pAddress) {
    SceneObject* background = SceneBg();
    if (!background) {
        return;
    }
    auto picture = pAddress.empty() ? nullptr : Engine::Assets::Load<Engine::Sprite>(assetpack::GetAssetPathByName(pAddress));
    background->SetActive(picture != nullptr);
    background->Get<Picture>()->Sprite = std::move(picture);
}

void CameraMgr::OnSetLogoState(bool pShow) {
    if (SceneObject* background = SceneBg()) {
        background->Find("Logo")->SetActive(pShow);
    }
}

}  // namespace Tolvar

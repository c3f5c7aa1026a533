#include "game/CameraMgr.h"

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

}  // namespace Tolvar

#include "game/CameraMgr.h"

#include "engine/render/Camera.h"
#include "engine/ui/Graphics.h"
#include "resources/PoolService.h"

#include <glm/common.hpp>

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
    auto picture = pAddress.empty() ? nullptr : ZeduvuRadur::PoolService::Instance()->LoadAsset<Engine::Sprite>(pAddress);
    if (picture) {
        const glm::vec2 room = background->Parent()->Rect()->Rect().Size / picture->Pixels;
        background->Rect()->SetSize(picture->Pixels * glm::max(room.x, room.y));
    }
    background->SetActive(picture != nullptr);
    background->Get<Picture>()->Sprite = std::move(picture);
}

void CameraMgr::OnSetLogoState(bool pShow) {
    if (SceneObject* background = SceneBg()) {
        background->Find("Logo")->SetActive(pShow);
    }
}

}  // namespace Tolvar

/*
 * Keeps a map object on the centre of its cell and lets callers change its place, scale, picture
 * and effect. OnWake looks up the child nodes that the picture and effect methods work on, so it
 * has to run before them; without those nodes they change nothing. OnUpdate goes the other way and
 * reads position and scale back into members and texts.
 */
#include "world/map/WorldLandView.h"

#include "config/SchemeMgr.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"
#include "world/map/BuildMapMgr.h"

using Engine::SceneObject;
using Tolvar::Build::BuildMapMgr;
using ZelFramework::Format;

namespace Tolvar::Wrold {

void WorldLandView::OnWake() {
    mEffectRoot = Owner().Find("Effect");
    mSpriteRenderer = Owner().Find<Engine::SpriteRenderer>("SpriteRoot/Texture");
    if (!mSpriteRenderer) {
        ZelFramework::HLog::Error("======> 物体结构不对 ..Texture节点下找不到 SpriteRenderer");
    }
}

void WorldLandView::OnUpdate() {
    const glm::vec3& scale = Owner().LocalScale();
    const Build::CellPoint cell = BuildMapMgr::Instance().On3DToCellPoint(Owner().Position());
    const glm::vec3 middle = BuildMapMgr::Instance().OnCellePointTo3D(cell);
    // An empty text forces the first pass, so it is filled even if the object already stands
    // right. The last test catches a shift within the same cell, where the cell alone shows no
    // change.
    if (CellPoint.empty() || cell != mCellPoint || middle != Owner().Position()) {
        Owner().SetPosition(middle);
        mCellPoint = cell;
        CellPoint = Format("{0},{1}", cell.x, cell.y);
    }
    Scale = Format("{0},{1},{2}", scale.x, scale.y, scale.z);
}

void WorldLandView::OnSetCellPoint(const std::vector<int>& pCellPoint) {
    if (pCellPoint.size() >= 2) {
        mCellPoint = {pCellPoint[0], pCellPoint[1]};
        Owner().SetPosition(BuildMapMgr::Instance().OnCellePointTo3D(mCellPoint));
    }
}

void WorldLandView::OnSetScale(const std::vector<float>& pScale) {
    if (pScale.size() >= 3) {
        Owner().SetLocalScale({pScale[0], pScale[1], pScale[2]});
    }
}

void WorldLandView::OnSetTextureAxis(const std::string& pPoint) {
    const std::vector<float> numbers = ZelFramework::Core::SchemeMgr::Trans2ArrayT<float>(pPoint);
    // Empty text means the zero point; one or two numbers leave the picture where it is.
    if (pPoint.empty()) {
        OnSetTextureAxis(glm::vec3(0));
    } else if (numbers.size() >= 3) {
        OnSetTextureAxis(glm::vec3(numbers[0], numbers[1], numbers[2]));
    }
}

void WorldLandView::OnSetTextureAxis(const glm::vec3& pPoint) {
    if (mSpriteRenderer) {
        mSpriteRenderer->Owner().SetLocalPosition(pPoint);
    }
}

glm::vec3 WorldLandView::OnGetTextureAxis() const {
    return mSpriteRenderer ? mSpriteRenderer->Owner().LocalPosition() : glm::vec3(0);
}

void WorldLandView::OnLoadSprite(std::shared_ptr<Engine::Sprite> pSprite) {
    if (mSpriteRenderer) {
        mSpriteRenderer->Sprite = std::move(pSprite);
    }
}

void WorldLandView::OnLoadEffect(const SceneObject* pTemplate) {
    if (!pTemplate || !mEffectRoot) {
        return;
    }
    const auto effects = mEffectRoot->Children();
    if (effects.size() == 1 && effects.front()->Name == pTemplate->Name) {
        return;
    }
    // The loop relies on DestroyNow taking the child out at once; a deferred removal would meet
    // the same child again.
    while (!mEffectRoot->Children().empty()) {
        mEffectRoot->Children().back()->DestroyNow();
    }
    // The copy gets the template's exact name, since the check above compares names.
    Engine::Templates::Copy(*pTemplate, mEffectRoot)->Name = pTemplate->Name;
}

}  // namespace Tolvar::Wrold

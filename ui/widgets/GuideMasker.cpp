/*
 * Darkens the screen with a picture whose material has a hole, and sorts touches into those within
 * an area and those beside it. What is seen lies in the material, what can be touched in
 * mCanClickArea. The methods that show a hole set both; SetMaskCenterMat and SetMaskEdgeSlider
 * change only the first, SetCanClickArea only the second. Accepts turns down points within the
 * area so that they reach what lies below, which is why OnUpdate looks for presses there by
 * itself.
 */
#include "ui/widgets/GuideMasker.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"

#include <glm/geometric.hpp>

using Engine::SceneObject;

namespace Tolvar {

void SetHole(Engine::Material& pMask, const Engine::Rectangle& pHole, bool pIsRound) {
    const glm::vec2 half = pHole.Size * 0.5f;
    pMask.Set("_Type", pIsRound ? 0.0f : 1.0f);
    pMask.Set("_Center", glm::vec4(pHole.Center(), 0, 0));
    // A hole of 200 by 100 gives 50, 50, 100, 100, and an edge of 100.
    pMask.Set("_EdgeSlider", half.x);
    pMask.Set("_Lengths", glm::vec4(half.y, half.y, half.x, half.x));  // up, down, left, right
}

Engine::Picture& GuideMasker::MaskImage() {
    return Owner().GetOrAdd<Engine::Picture>();
}

Engine::Material* GuideMasker::Mask() {
    Engine::Picture& image = MaskImage();
    image.RaycastTarget = true;
    const std::shared_ptr<Engine::Shader> shader = Engine::Shader::Find("Custom/GuideMaskShader");
    if (!shader) {
        Engine::Log::Error("找不到遮罩Shader");
        return nullptr;
    }
    // A material that already has the shader is kept, so values set by earlier calls, such as the
    // centre, last.
    if (!image.Material || image.Material->Shader != shader) {
        image.Material = std::make_shared<Engine::Material>(shader);
    }
    // Written at each call, as the object may have changed its size since.
    const Engine::Rectangle& place = Owner().Rect()->Rect();
    image.Material->Set("_Rect", glm::vec4(place.Min, place.Size));
    return image.Material.get();
}

Engine::Rectangle GuideMasker::PlaceOf(const SceneObject& pTarget) const {
    const auto corners = pTarget.Rect()->WorldCorners();
    // Corners 0 and 2 lie opposite each other, which is enough for a rectangle that isn't turned
    // against the mask.
    const glm::vec2 low(Owner().ToLocal(corners[0])), high(Owner().ToLocal(corners[2]));
    return {low, high - low};
}

void GuideMasker::ShowDefaultMask(const glm::vec4& pColor) {
    // Only a colour with all four parts about 0 counts as nothing; opaque black has a length of 1
    // and is kept.
    MaskImage().Color = glm::dot(pColor, pColor) < 1e-10f ? glm::vec4(0, 0, 0, 0.7f) : pColor;
    Owner().SetActive(true);
}

void GuideMasker::ShowRectangleHollowMask(SceneObject* pTarget, float pDistance) {
    Engine::Material* mask = pTarget && pTarget->Rect() ? Mask() : nullptr;
    if (!mask) {
        return;
    }
    mCanClickArea = pTarget;
    const Engine::Rectangle place = PlaceOf(*pTarget);
    // Twice the distance, for both sides: 100 by 40 with a distance of 5 becomes 110 by 50 around
    // the same centre.
    SetHole(*mask, {place.Min - pDistance, place.Size + 2 * pDistance}, false);
}

void GuideMasker::ShowCircleHollowMask(SceneObject* pTarget) {
    Engine::Material* mask = pTarget && pTarget->Rect() ? Mask() : nullptr;
    if (mask) {
        mCanClickArea = pTarget;
        mask->Set("_Type", 0.0f);
        // Half the diagonal, so the corners fit in: 60 by 80 gives a radius of 50.
        mask->Set("_EdgeSlider", glm::length(PlaceOf(*pTarget).Size) / 2);
    }
}

void GuideMasker::SetMaskCenterMat(const glm::vec2& pCenter) {
    if (Engine::Material* mask = Mask()) {
        mask->Set("_Center", glm::vec4(pCenter, 0, 0));
    }
}

void GuideMasker::SetMaskEdgeSlider(float pRadius) {
    if (Engine::Material* mask = Mask()) {
        mask->Set("_EdgeSlider", pRadius);
    }
}

void GuideMasker::SetCanClickArea(SceneObject* pArea) {
    if (pArea && pArea->Rect()) {
        mCanClickArea = pArea;
    }
}

bool GuideMasker::IsInArea(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const {
    // Compared in the area's own space. Its Rect() needs no test here, because each method that
    // sets the area checks for one first.
    return mCanClickArea && mCanClickArea->Rect()->Rect().Contains(
                                glm::vec2(mCanClickArea->ToLocal(pCamera.ScreenToWorld(glm::vec3(pScreenPoint, 0)))));
}

bool GuideMasker::Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const {
    return !IsInArea(pScreenPoint, pCamera);
}

void GuideMasker::OnPointerClick(Engine::PointerEvent& pPointer) {
    // Without a camera the place can't be worked out, and the click counts as beside the area.
    const bool within = pPointer.Camera && IsInArea(pPointer.Position, *pPointer.Camera);
    // A copy is called, so the callback may replace or clear the member while it runs.
    if (const auto callback = within ? clickCanClickAreaCallBack : clickNotCanClickAreaCallBack) {
        callback();
    }
}

void GuideMasker::OnUpdate() {
    const auto* canvas = Owner().GetInParents<Engine::Canvas>();
    const Engine::Camera* camera = canvas ? canvas->SeenBy() : nullptr;
    // Reads the input directly, since Accepts keeps such a press from this object. It reacts to
    // the button going down, not to a whole click.
    if (Engine::Input::ButtonDown() && camera && IsInArea(Engine::Input::Pointer(), *camera)) {
        if (const auto callback = clickCanClickAreaCallBack) {
            callback();
        }
    }
}

}  // namespace Tolvar

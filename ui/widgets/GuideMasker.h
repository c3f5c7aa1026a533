#pragma once

#include "engine/ui/Graphics.h"
#include "engine/ui/Pointer.h"

namespace Tolvar {

/// Sets the hole of a mask with the shader "Custom/GuideMaskShader", in the mask's own space; a round one is as large as
/// half its width.
void SetHole(Engine::Material& pMask, const Engine::Rectangle& pHole, bool pIsRound);

/// Covers the screen but for a hole around one part of the interface, which can be touched there; other touches end
/// here.
class GuideMasker : public Engine::Component, public Engine::PointerHandler, public Engine::RaycastFilter {
public:
    std::function<void()> clickCanClickAreaCallBack;     ///< for a press within the hole
    std::function<void()> clickNotCanClickAreaCallBack;  ///< for a click beside it

    /// The picture of this object that darkens the screen; added when there is none.
    Engine::Picture& MaskImage();
    void SetMaskImageActive(bool pIsActive) { MaskImage().SetEnabled(pIsActive); }
    /// Covers everything, without a hole; a usual colour for one that is nothing.
    void ShowDefaultMask(const glm::vec4& pColor);
    /// A hole with its corners so far beyond those of the target.
    void ShowRectangleHollowMask(Engine::SceneObject* pTarget, float pDistance = 5);
    /// One as large as the target is from corner to corner, around the centre that is set.
    void ShowCircleHollowMask(Engine::SceneObject* pTarget);
    void SetMaskCenterMat(const glm::vec2& pCenter);
    void SetMaskEdgeSlider(float pRadius);

    // Where touches go through, whatever is seen.
    void SetCanClickArea(Engine::SceneObject* pArea);
    void ClearCanClickArea() { mCanClickArea = nullptr; }

    bool Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const override;
    bool OnPointerDown(Engine::PointerEvent&) override { return true; }
    void OnPointerClick(Engine::PointerEvent& pPointer) override;
    void OnUpdate() override;

private:
    bool IsInArea(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const;
    /// The image's material, made at the first use; null without the shader.
    Engine::Material* Mask();
    /// The rectangle of the target, in this object's space.
    Engine::Rectangle PlaceOf(const Engine::SceneObject& pTarget) const;

    Engine::Handle<Engine::SceneObject> mCanClickArea;
};

}  // namespace Tolvar

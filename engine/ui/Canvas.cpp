/*
 * Works out what interface objects inherit, fits the outermost canvas to its camera, and walks the
 * graphics below a canvas to draw them. Alpha, switches and clipping travel from parent to child
 * in a UiState, which each enabled UiModifier on the way changes. UiState::Of gathers that state
 * for one object by climbing to the top, while Visit carries it down the tree; both use
 * ModifyState, so they agree.
 */
#include "engine/ui/Canvas.h"

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <glm/common.hpp>

#include <cmath>

namespace Engine {

// A rectangle at (0, 0) of size (100, 50) with padding (10, 5, 20, 15) becomes one at (10, 5) of
// size (70, 30).
Rectangle Inside(const Rectangle& pRectangle, const glm::vec4& pPadding) {
    return {pRectangle.Min + glm::vec2(pPadding.x, pPadding.y),
            pRectangle.Size - glm::vec2(pPadding.x + pPadding.z, pPadding.y + pPadding.w)};
}

static void ModifyState(UiState& pState, const SceneObject& pObject) {
    for (const auto& component : pObject.Components()) {
        const auto* modifier = component->Enabled() ? dynamic_cast<const UiModifier*>(component.get()) : nullptr;
        if (modifier) {
            modifier->Modify(pState);
        }
    }
}

UiState UiState::Of(const SceneObject& pObject) {
    // Recurses to the top first, so modifiers apply from the outermost object inwards. CanvasGroup
    // relies on that order when it discards what came from above.
    UiState state = pObject.Parent() ? Of(*pObject.Parent()) : UiState();
    ModifyState(state, pObject);
    return state;
}

// ---- Graphic

Look Graphic::LookOf(const Texture* pTexture, const UiState& pState) const {
    Look look;
    look.Material = Material.get();
    look.Texture = pTexture;
    look.Clip = pState.Clip;
    return look;
}

void Graphic::Describe(Fields& pFields) {
    pFields("color", Color);
    pFields("material", Material);
    pFields("raycastTarget", RaycastTarget);
    pFields("raycastPadding", RaycastPadding);
}

// ---- Canvas

bool Canvas::IsRoot() const {
    // The search starts at the parent, so that this canvas does not find itself.
    const SceneObject* parent = Owner().Parent();
    return OverrideSorting || !parent || !parent->GetInParents<Canvas>();
}

Camera* Canvas::SeenBy() const {
    if (const SceneObject* parent = Owner().Parent()) {
        // The outermost canvas decides for all inside it; a camera set on an inner one is not
        // looked at.
        if (const Canvas* outer = parent->GetInParents<Canvas>()) {
            return outer->SeenBy();
        }
    }
    if (Camera) {
        return Camera;
    }
    for (Engine::Camera* camera : Engine::Camera::All()) {
        // Cameras that render into a target are passed over; the first other one whose mask has
        // the layer is taken, and null is the answer if there is none.
        if (!camera->Target && camera->CullingMask.Has(Owner().Layer)) {
            return camera;
        }
    }
    return nullptr;
}

void Canvas::Fit() {
    const SceneObject* parent = Owner().Parent();
    // A canvas in the world or inside another keeps the size and place it was given, even if it
    // sorts for itself.
    const Engine::Camera* camera = InWorld || (parent && parent->GetInParents<Canvas>()) ? nullptr : SeenBy();
    if (!camera) {
        return;
    }
    const glm::vec2 pixels = camera->PixelSize();
    if (ScalingMode == Scaling::ScreenSize) {
        const glm::vec2 ratio = pixels / ReferenceSize;
        // Mixes logarithms, so that twice as wide and half as high cancel out: 2160x960 pixels
        // against 1080x1920 give ratios 2 and 0.5, and Match 0.5 makes 1, where a plain mean would
        // make 1.25.
        ScaleFactor = std::exp2(glm::mix(std::log2(ratio.x), std::log2(ratio.y), Match));
    }
    // World units for one canvas unit. With OrthographicSize 5, 1000 pixels of height and
    // ScaleFactor 2 it is 0.02; the canvas is then 500 units high and covers 10 in the world, the
    // whole view.
    const float unit = 2 * camera->OrthographicSize / pixels.y * ScaleFactor;
    const SceneObject& eye = camera->Owner();
    const glm::vec3 place = eye.Position() + eye.Forward() * Distance;
    RectTransform& rect = Owner().Rect() ? *Owner().Rect() : Owner().AddRect();
    const glm::vec2 size = pixels / ScaleFactor;
    // Setting moves everything below, so only what has changed is set.
    if (rect.Rect().Size != size) {
        rect.SetSize(size);
    }
    if (Owner().LocalScale() != glm::vec3(unit)) {
        Owner().SetLocalScale(unit);
    }
    if (Owner().Position() != place) {
        Owner().SetPosition(place);
    }
}

void Canvas::Visit(const Visitor& pVisitor) const {
    // One that sorts for itself still inherits from above.
    const SceneObject* parent = Owner().Parent();
    // Begins with the parent's state because VisitBelow applies the modifiers of this object
    // itself. Starting from its own state would count them twice, turning an alpha of 0.5 into
    // 0.25.
    VisitBelow(Owner(), parent ? UiState::Of(*parent) : UiState(), pVisitor);
}

void Canvas::VisitBelow(SceneObject& pObject, UiState pState, const Visitor& pVisitor) const {
    // The state is a copy, so changes here reach the children but not the siblings.
    ModifyState(pState, pObject);
    // Components are counted by number: visitors may add and remove some.
    for (size_t i = 0; i < pObject.Components().size(); ++i) {
        Component* component = pObject.Components()[i].get();
        auto* graphic = component->Live() ? dynamic_cast<Graphic*>(component) : nullptr;
        // Graphics read their object's rectangle without a test, so those without one are left
        // out.
        if (graphic && pObject.Rect()) {
            pVisitor(*graphic, pState);
        }
    }
    for (size_t i = 0; i < pObject.Children().size(); ++i) {
        SceneObject& child = *pObject.Children()[i];
        const auto* nested = child.ActiveSelf() ? child.Get<Canvas>() : nullptr;
        // A nested canvas that sorts for itself draws its own graphics and would otherwise show
        // them twice. If it is disabled, they are visited as part of this one.
        if (child.ActiveSelf() && !(nested && nested->Enabled() && nested->OverrideSorting)) {
            VisitBelow(child, pState, pVisitor);
        }
    }
}

Bounds Canvas::WorldBounds() const {
    // What belongs to it may lie anywhere.
    return {glm::vec3(-1e9f), glm::vec3(1e9f)};
}

void Canvas::Draw(DrawList& pList) {
    // An inner canvas draws nothing here, since the visit of the outer one already reaches its
    // graphics.
    if (IsRoot()) {
        Visit([&pList](Graphic& pGraphic, const UiState& pState) {
            if (pState.Alpha > 0 && pGraphic.Color.a > 0) {
                pGraphic.Draw(pList, pState);
            }
        });
    }
}

void Canvas::OnEnable() {
    Renderer::OnEnable();
    // Fitted at once, without waiting for the next OnLateUpdate.
    Fit();
}

void Canvas::Describe(Fields& pFields) {
    Renderer::Describe(pFields);
    pFields("overrideSorting", OverrideSorting);
    pFields("inWorld", InWorld);
    pFields("camera", Camera);
    pFields("distance", Distance);
    pFields("scaling", ScalingMode);
    pFields("referenceSize", ReferenceSize);
    pFields("match", Match);
    pFields("scaleFactor", ScaleFactor);
    pFields.MayBeEmpty(Camera);
    // Fit divides by these sizes and takes logarithms of the ratios, so zero or less would not
    // work.
    pFields.Check(ReferenceSize.x > 0 && ReferenceSize.y > 0 && ScaleFactor > 0, "needs sizes above 0");
}

// ---- What graphics inherit

void CanvasGroup::Modify(UiState& pState) const {
    // Resets before applying its own values: under a group of 0.5, an Alpha of 0.8 gives 0.4, or
    // 0.8 when parents are ignored. The clip stays in either case.
    if (IgnoreParentGroups) {
        pState.Alpha = 1;
        pState.Interactable = pState.BlocksRaycasts = true;
    }
    pState.Alpha *= Alpha;
    pState.Interactable &= Interactable;
    pState.BlocksRaycasts &= BlocksRaycasts;
}

void CanvasGroup::Describe(Fields& pFields) {
    pFields("alpha", Alpha);
    pFields("interactable", Interactable);
    pFields("blocksRaycasts", BlocksRaycasts);
    pFields("ignoreParentGroups", IgnoreParentGroups);
}

void RectMask::Modify(UiState& pState) const {
    if (!Owner().Rect()) {
        return;
    }
    const Rectangle inside = Inside(Owner().Rect()->Rect(), Padding);
    const glm::vec2 a = Owner().ToWorld(glm::vec3(inside.Min, 0));
    const glm::vec2 b = Owner().ToWorld(glm::vec3(inside.Max(), 0));
    // The corners are sorted again because a negative scale swaps them.
    glm::vec2 min = glm::min(a, b);
    glm::vec2 max = glm::max(a, b);
    if (pState.Clip) {
        min = glm::max(min, pState.Clip->Min);
        // Never less than min, so masks that do not meet leave an empty clip: 0 to 10 and 20 to 30
        // give 20 to 20. It must stay set, because no clip at all would show everything.
        max = glm::max(min, glm::min(max, pState.Clip->Max()));
    }
    pState.Clip = Rectangle{min, max - min};
}

void RectMask::Describe(Fields& pFields) {
    pFields("padding", Padding);
}

}  // namespace Engine

#pragma once

#include "engine/animation/Pose.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Poolable.h"
#include "engine/scene/RectTransform.h"

#include <functional>
#include <optional>

namespace Engine {

/// What an interface object inherits from those above it.
struct UiState {
    float Alpha = 1;
    bool Interactable = true;
    bool BlocksRaycasts = true;
    std::optional<Rectangle> Clip;  ///< in the world; nothing is seen or touched beyond it

    /// What holds for an object by all above it and by itself.
    static UiState Of(const SceneObject& pObject);
};

/// A component that changes what the objects below it inherit, itself included.
class UiModifier {
public:
    virtual void Modify(UiState& pState) const = 0;

protected:
    ~UiModifier() = default;
};

/// Something to see in the rectangle of its object.
class Graphic : public Component, public Tinted, public Colored {
public:
    std::shared_ptr<Engine::Material> Material;
    glm::vec4 Tint = glm::vec4(1);  ///< over the colour, for as long as a control is pressed or disabled

    /// Touches end here. The padding makes the place for them smaller: left, bottom, right, top.
    bool RaycastTarget = true;
    glm::vec4 RaycastPadding = glm::vec4(0);

    virtual void Draw(DrawList& pList, const UiState& pState) = 0;

    glm::vec4 TintColor() const override { return Color; }
    void SetTintColor(const glm::vec4& pColor) override { Color = pColor; }
    void Describe(Fields& pFields) override;

protected:
    const Rectangle& Rect() const { return Owner().Rect()->Rect(); }
    Look LookOf(const Texture* pTexture, const UiState& pState) const;
    glm::vec4 Seen(const UiState& pState) const { return Color * Tint * glm::vec4(1, 1, 1, pState.Alpha); }
};

enum class CanvasScaling { ScreenSize, Pixels };

/// Shows the graphics below it, each object before its children. One inside another belongs to it, unless it sorts for
/// itself; then its order counts among all renderers. The outermost one fills the screen of its camera, unless it
/// stands in the world.
class Canvas : public Renderer {
public:
    bool OverrideSorting = false;
    bool InWorld = false;
    Handle<Engine::Camera> Camera;  ///< null for the one that sees its layer
    float Distance = 10;            ///< from the camera

    /// How the outermost canvas measures: so that the reference size fits the screen by width (0), height (1) or
    /// something between, or in pixels.
    using Scaling = CanvasScaling;
    Scaling ScalingMode = Scaling::ScreenSize;
    glm::vec2 ReferenceSize = {1080, 1920};
    float Match = 0;
    float ScaleFactor = 1;  ///< pixels of the screen a unit; given with Scaling::Pixels, else computed

    Engine::Camera* SeenBy() const;
    /// Draws and takes touches by itself, not as a part of another.
    bool IsRoot() const;

    using Visitor = std::function<void(Graphic& pGraphic, const UiState& pState)>;
    /// All graphics that belong to it, in the order in which they are drawn.
    void Visit(const Visitor& pVisitor) const;

    /// Fits it to the screen now; happens by itself every frame.
    void Fit();

    Bounds WorldBounds() const override;
    void Draw(DrawList& pList) override;
    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnLateUpdate() override { Fit(); }

private:
    void VisitBelow(SceneObject& pObject, UiState pState, const Visitor& pVisitor) const;
};

/// Fades and switches everything below it.
class CanvasGroup : public Component, public UiModifier, public Poolable {
public:
    float Alpha = 1;
    bool Interactable = true;
    bool BlocksRaycasts = true;
    bool IgnoreParentGroups = false;

    void Modify(UiState& pState) const override;
    void Describe(Fields& pFields) override;
    void CaptureState() override { mNewAlpha = Alpha; }
    void ResetState() override { Alpha = mNewAlpha; }

private:
    float mNewAlpha = Alpha;
};

/// Cuts off what leaves its rectangle.
class RectMask : public Component, public UiModifier {
public:
    glm::vec4 Padding = glm::vec4(0);  ///< left, bottom, right, top

    void Modify(UiState& pState) const override;
    void Describe(Fields& pFields) override;
};

/// A rectangle without its padding: left, bottom, right, top.
Rectangle Inside(const Rectangle& pRectangle, const glm::vec4& pPadding);

/// Makes all interface components known to templates.
void RegisterUi();

}  // namespace Engine

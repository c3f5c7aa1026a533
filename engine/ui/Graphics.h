#pragma once

#include "engine/render/Sprite.h"
#include "engine/render/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

namespace Engine {

/// A sprite in the interface; without one, a plain rectangle.
class Picture : public Graphic, public LayoutSized {
public:
    std::shared_ptr<Engine::Sprite> Sprite;

    enum class Type { Simple, Sliced, Horizontal, Vertical, Radial };
    /// The last three show as much of it as FillAmount says: from the left, from below, or round from the top.
    Type Kind = Type::Simple;
    float FillAmount = 1;
    bool FromOtherEnd = false;
    bool PreserveAspect = false;
    bool Cover = false;  ///< preserves the aspect, too, and leaves no gap: what is too much sticks out

    /// Makes the rectangle as large as the sprite.
    void SetNativeSize();
    std::shared_ptr<Engine::Sprite>* Shown() override { return &Sprite; }

    LayoutSize Measure(float pWidth) const override;
    void Draw(DrawList& pList, const UiState& pState) override;
    void Describe(Fields& pFields) override;

private:
    void DrawRadial(DrawList& pList, const Look& pLook, const Rectangle& pPlace, const glm::vec4& pColor) const;
};

/// A texture, or a part of one, in the interface.
class RawPicture : public Graphic {
public:
    std::shared_ptr<Engine::Texture> Texture;
    Rectangle Uv = {glm::vec2(0), glm::vec2(1)};

    void Draw(DrawList& pList, const UiState& pState) override;
    void Describe(Fields& pFields) override;
};

/// A text in the interface.
class Label : public Graphic, public TextElement, public LayoutSized {
public:
    LayoutSize Measure(float pWidth) const override;
    void Draw(DrawList& pList, const UiState& pState) override;
    void Describe(Fields& pFields) override;
    void OnRectChanged() override { Changed(); }

private:
    Rectangle Place() const override { return Rect(); }
};

/// Takes touches without being seen.
class TouchArea : public Graphic {
public:
    void Draw(DrawList&, const UiState&) override {}
};

}  // namespace Engine

#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Poolable.h"
#include "engine/scene/RectTransform.h"

#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

#include <array>
#include <memory>
#include <span>

namespace Engine {

/// A picture to show: a rectangle of a texture. The build draws the SVG files of assets/ into atlases, so the address
/// of a sprite is that of its SVG file; a PNG file serves as well. Three attributes of the file's <svg> element count:
/// data-pivot="0.5 0" (parts of its size; usually the centre), data-border="12" (or left, bottom, right, top: what
/// keeps its size when the sprite is drawn sliced) and data-units="100" (pixels in a unit of the world).
class Sprite : public Asset {
public:
    static std::shared_ptr<Sprite> Create(std::shared_ptr<Engine::Texture> pTexture);
    static std::shared_ptr<Sprite> Read(const std::string& pBytes, const std::string& pAddress);

    std::shared_ptr<Engine::Texture> Texture;
    /// The sprite's part of the texture, whose sides are 1 long.
    Rectangle Uv = {glm::vec2(0), glm::vec2(1)};
    glm::vec2 Pixels = glm::vec2(1);
    glm::vec2 Pivot = glm::vec2(0.5f);
    /// Left, bottom, right, top, in pixels.
    glm::vec4 Border = glm::vec4(0);
    float PixelsPerUnit = 100;

    /// Size in the world.
    glm::vec2 Size() const { return Pixels / PixelsPerUnit; }

    struct Part {
        Rectangle Place;
        Rectangle Uv;
    };
    /// Fills a rectangle: with one part, or with up to nine of which the corners keep their size. pPixel is how large a
    /// pixel of the border is. Returns how many there are.
    size_t Fill(const Rectangle& pPlace, bool pSliced, float pPixel, std::array<Part, 9>& pParts) const;
};

/// Shows a sprite where its object is.
class SpriteRenderer : public Renderer, public Colored {
public:
    std::shared_ptr<Engine::Sprite> Sprite;
    bool FlipX = false;
    bool FlipY = false;
    /// Drawn with Size instead of the sprite's own, its border unstretched.
    bool Sliced = false;
    glm::vec2 Size = glm::vec2(1);

    Bounds WorldBounds() const override;
    void Draw(DrawList& pList) override;
    void Describe(Fields& pFields) override;

private:
    Rectangle Place() const;
};

/// Where its sprite is opaque, renderers with MaskInteraction::Inside can be seen, and those with Outside cannot.
/// All masks that a camera sees count together.
class SpriteMask : public SpriteRenderer {
public:
    SpriteMask();
    void Draw(DrawList& pList) override;
};

}  // namespace Engine

/*
 * Makes sprites from files and turns them into quads. PNG bytes become a sprite of the whole
 * texture; anything else is read as a description of a place in an atlas. When drawing, Place
 * gives the rectangle around the pivot, Fill cuts it into one part or up to nine, and Draw writes
 * four corners for each part, already in world space. A mask takes the same way, but puts in its
 * own material first.
 */
#include "engine/render/Sprite.h"

#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

#include <glm/common.hpp>

namespace Engine {
namespace {

const Property TintColor = "_Color";

/// What the build writes in place of an SVG file.
struct AtlasPlace {
    std::shared_ptr<Texture> Atlas;
    glm::vec4 Rect = glm::vec4(0, 0, 1, 1);  // in pixels, from the lower left
    glm::vec2 Size = glm::vec2(1);
    glm::vec2 Pivot = glm::vec2(0.5f);
    glm::vec4 Border = glm::vec4(0);
    float Units = 100;

    void Describe(Fields& pFields) {
        pFields("atlas", Atlas);
        pFields("rect", Rect);
        pFields("size", Size);
        pFields("pivot", Pivot);
        pFields("border", Border);
        pFields("units", Units);
        pFields.Check(Atlas != nullptr, "has no atlas");
        pFields.Check(Units > 0, "needs units above 0");
    }
};

}  // namespace

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Engine::Texture> pTexture) {
    auto sprite = std::make_shared<Sprite>();
    // Read before the pointer is moved away on the next line.
    sprite->Pixels = {pTexture->Width(), pTexture->Height()};
    sprite->Texture = std::move(pTexture);
    return sprite;
}

std::shared_ptr<Sprite> Sprite::Read(const std::string& pBytes, const std::string& pAddress) {
    if (pBytes.starts_with("\x89PNG")) {
        return Create(Engine::Texture::Read(pBytes, pAddress));
    }
    DataFile file(pBytes, pAddress);
    auto place = file.Root().As<AtlasPlace>();
    auto sprite = Create(place.Atlas);
    // Create has put the atlas's size into Pixels, and it is needed as the divisor before Pixels
    // is replaced below. In an atlas 256 wide, a rect that begins at 64 and is 32 wide gets 0.25
    // and 0.125.
    glm::vec2 whole = sprite->Pixels;
    sprite->Uv = {glm::vec2(place.Rect) / whole, glm::vec2(place.Rect.z, place.Rect.w) / whole};
    sprite->Pixels = place.Size;
    sprite->Pivot = place.Pivot;
    sprite->Border = place.Border;
    sprite->PixelsPerUnit = place.Units;
    return sprite;
}

size_t Sprite::Fill(const Rectangle& pPlace, bool pSliced, float pPixel, std::array<Part, 9>& pParts) const {
    if (!pSliced || Border == glm::vec4(0)) {
        pParts[0] = {pPlace, Uv};
        return 1;
    }
    // Borders that do not fit shrink together.
    glm::vec2 low = glm::vec2(Border.x, Border.y) * pPixel;
    glm::vec2 high = glm::vec2(Border.z, Border.w) * pPixel;
    // Each axis shrinks for itself and never grows. With borders of 0.5 left and right and a width
    // of 0.5, fit is 0.5: each border gets 0.25 and the middle column nothing, so it is dropped
    // below. The tiny minimum avoids dividing by 0 where there is no border.
    glm::vec2 fit = glm::min(pPlace.Size / glm::max(low + high, glm::vec2(1e-6f)), glm::vec2(1));
    glm::vec2 places[] = {pPlace.Min, pPlace.Min + low * fit, pPlace.Max() - high * fit, pPlace.Max()};
    glm::vec2 uvs[] = {Uv.Min, Uv.Min + glm::vec2(Border.x, Border.y) / Pixels * Uv.Size,
                       Uv.Max() - glm::vec2(Border.z, Border.w) / Pixels * Uv.Size, Uv.Max()};
    size_t count = 0;
    for (int y = 0; y < 3; ++y) {
        for (int x = 0; x < 3; ++x) {
            Part part;
            part.Place.Min = {places[x].x, places[y].y};
            part.Place.Size = glm::vec2(places[x + 1].x, places[y + 1].y) - part.Place.Min;
            part.Uv.Min = {uvs[x].x, uvs[y].y};
            part.Uv.Size = glm::vec2(uvs[x + 1].x, uvs[y + 1].y) - part.Uv.Min;
            if (part.Place.Size.x > 0 && part.Place.Size.y > 0) {
                pParts[count++] = part;
            }
        }
    }
    return count;
}

Rectangle SpriteRenderer::Place() const {
    if (!Sprite) {
        return {};
    }
    glm::vec2 size = Sliced ? Size : Sprite->Size();
    // Puts the pivot at the object's origin: a size of 2 by 1 with the pivot 0.5 0 begins at -1 0.
    return {-size * Sprite->Pivot, size};
}

Bounds SpriteRenderer::WorldBounds() const {
    Rectangle place = Place();
    Bounds local{glm::vec3(place.Min, 0), glm::vec3(place.Max(), 0)};
    return Sprite ? local.Transformed(Owner().WorldMatrix()) : Bounds();
}

void SpriteRenderer::Draw(DrawList& pList) {
    if (!Sprite) {
        return;
    }
    // A plain tint goes into the vertices, so that tinted sprites are still drawn together.
    glm::vec4 color = Color;
    Look look = LookOf(Sprite->Texture.get());
    // This works only while "_Color" is all the block holds and the renderer has no material of
    // its own; otherwise the whole block stays in the look.
    if (look.Block && !Material && Block.Size() == 1 && Block.Find(TintColor)) {
        color *= Block.Get(TintColor, glm::vec4(1));
        look.Block = nullptr;
    }
    std::array<Engine::Sprite::Part, 9> parts;
    size_t count = Sprite->Fill(Place(), Sliced, 1 / Sprite->PixelsPerUnit, parts);
    std::span<Vertex> corners = pList.AddQuads(look, count);
    const glm::mat4& world = Owner().WorldMatrix();
    // Flipping mirrors at the object's origin, which is the pivot, not at the middle of the
    // picture.
    glm::vec3 right = world[0] * (FlipX ? -1.0f : 1.0f);
    glm::vec3 up = world[1] * (FlipY ? -1.0f : 1.0f);
    glm::vec3 origin = world[3];
    Color32 packed = color;
    for (size_t i = 0; i < count; ++i) {
        const auto& [place, uv] = parts[i];
        glm::vec2 far = place.Max();
        glm::vec2 uvFar = uv.Max();
        glm::vec3 left = origin + right * place.Min.x;
        glm::vec3 across = right * place.Size.x;
        Vertex* corner = &corners[i * 4];
        corner[0] = {left + up * place.Min.y, uv.Min, packed};
        corner[1] = {left + up * far.y, {uv.Min.x, uvFar.y}, packed};
        corner[2] = {corner[1].Position + across, uvFar, packed};
        corner[3] = {corner[0].Position + across, {uvFar.x, uv.Min.y}, packed};
    }
}

void SpriteRenderer::Describe(Fields& pFields) {
    Renderer::Describe(pFields);
    pFields("picture", Sprite);
    pFields("color", Color);
    pFields("flipX", FlipX);
    pFields("flipY", FlipY);
    pFields("sliced", Sliced);
    pFields("size", Size);
}

SpriteMask::SpriteMask() {
    mDrawnFirst = true;
}

void SpriteMask::Draw(DrawList& pList) {
    static const std::shared_ptr<Engine::Material> sMarking = [] {
        auto material = Engine::Material::FromShader("SpriteMask");
        material->Set("_Stencil", 1.0f);
        material->Set("_StencilComp", 8.0f);
        material->Set("_StencilOp", 2.0f);
        return material;
    }();
    // Set at every draw, so it replaces any material a template gave. As Material is then not
    // null, the tint stays in the block.
    Material = sMarking;
    SpriteRenderer::Draw(pList);
}

}  // namespace Engine

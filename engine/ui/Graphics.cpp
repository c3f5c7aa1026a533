/*
 * Turns pictures, raw textures and texts into vertices for a DrawList, and tells the layout how
 * large a picture or text would like to be. Drawing works on rectangles in the owner's
 * coordinates, which its world matrix carries into the scene; colour and look come from the
 * UiState handed down with the call. A picture is first fitted to its aspect, then drawn as quads
 * or, if it is radial and not full, as a fan of triangles. Measuring changes nothing in the
 * element.
 */
#include "engine/ui/Graphics.h"

#include <glm/common.hpp>
#include <glm/gtc/constants.hpp>

#include <cmath>

namespace Engine {
namespace {

void SetQuad(std::span<Vertex> pVertices, const glm::mat4& pWorld, const Rectangle& pPlace, const Rectangle& pUv,
             const glm::vec4& pColor) {
    // Place and texture are walked in the same order, from the lower left by way of the upper
    // left, so that each corner keeps its own part of the texture.
    const glm::vec2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    for (size_t i = 0; i < 4; ++i) {
        pVertices[i] = {glm::vec3(pWorld * glm::vec4(pPlace.Min + pPlace.Size * corners[i], 0, 1)),
                        pUv.Min + pUv.Size * corners[i], pColor};
    }
}

/// The part of both rectangles that is left when one axis shows only a share.
void Cut(Sprite::Part& pPart, int pAxis, float pShare, bool pFromEnd) {
    for (Rectangle* rectangle : {&pPart.Place, &pPart.Uv}) {
        // Kept before the size is overwritten, as the shift needs it. With 200 wide, a share of
        // 0.25 and pFromEnd, 50 are left and the start moves by 150. The texture is cut alike, so
        // the picture is uncovered, not squeezed.
        const float whole = rectangle->Size[pAxis];
        rectangle->Size[pAxis] = whole * pShare;
        rectangle->Min[pAxis] += pFromEnd ? whole * (1 - pShare) : 0;
    }
}

}  // namespace

// ---- Picture

void Picture::SetNativeSize() {
    if (Sprite) {
        Owner().Rect()->SetSize(Sprite->Pixels);
    }
}

LayoutSize Picture::Measure(float) const {
    LayoutSize size;
    size.Preferred = Sprite ? Sprite->Pixels : glm::vec2(0);
    return size;
}

void Picture::Draw(DrawList& pList, const UiState& pState) {
    Rectangle place = Rect();
    if ((PreserveAspect || Cover) && Sprite && Sprite->Pixels.x > 0 && Sprite->Pixels.y > 0) {
        // A sprite of 100 x 50 in a place of 200 x 200 has the ratios 2 and 4: the smaller gives
        // 200 x 100 with gaps, the larger, for Cover, 400 x 200. The check for positive pixels
        // keeps this from dividing by 0.
        const glm::vec2 ratio = place.Size / Sprite->Pixels;
        const glm::vec2 size = Sprite->Pixels * (Cover ? std::max(ratio.x, ratio.y) : std::min(ratio.x, ratio.y));
        place = {place.Center() - size * 0.5f, size};
    }
    const Look look = LookOf(Sprite ? Sprite->Texture.get() : nullptr, pState);
    if (Kind == Type::Radial && FillAmount < 1) {
        return DrawRadial(pList, look, place, Seen(pState));
    }
    std::array<Sprite::Part, 9> parts;
    // Without a sprite this one part, the whole place, is what gets drawn.
    parts[0] = {place, {glm::vec2(0), glm::vec2(1)}};
    const size_t count = Sprite ? Sprite->Fill(place, Kind == Type::Sliced, 1, parts) : 1;
    if (Kind == Type::Horizontal || Kind == Type::Vertical) {
        Cut(parts[0], Kind == Type::Vertical, glm::clamp(FillAmount, 0.0f, 1.0f), FromOtherEnd);
    }
    const std::span<Vertex> vertices = pList.AddQuads(look, count);
    for (size_t i = 0; i < count; ++i) {
        SetQuad(vertices.subspan(i * 4, 4), Owner().WorldMatrix(), parts[i].Place, parts[i].Uv, Seen(pState));
    }
}

void Picture::DrawRadial(DrawList& pList, const Look& pLook, const Rectangle& pPlace, const glm::vec4& pColor) const {
    // A fan around the centre, from the top clockwise, with a point at every corner on the way.
    constexpr float Corners[] = {0.125f, 0.375f, 0.625f, 0.875f};
    // Angles are shares of a full turn. For 0.5 the turns are 0, 0.125, 0.375 and 0.5, which makes
    // five vertices with the centre, and three triangles. An amount of 0 leaves one triangle
    // without an area.
    const float end = glm::clamp(FillAmount, 0.0f, 1.0f);
    std::vector<float> turns = {0};
    for (float corner : Corners) {
        if (corner < end) {
            turns.push_back(corner);
        }
    }
    turns.push_back(end);

    std::vector<uint16_t> indices;
    for (size_t i = 1; i < turns.size(); ++i) {
        for (size_t corner : {size_t{0}, i, i + 1}) {
            indices.push_back(static_cast<uint16_t>(corner));
        }
    }
    const std::span<Vertex> vertices = pList.AddTriangles(pLook, turns.size() + 1, indices);
    const Rectangle uv = Sprite ? Sprite->Uv : Rectangle{glm::vec2(0), glm::vec2(1)};
    for (size_t i = 0; i < vertices.size(); ++i) {
        glm::vec2 share(0.5f);
        if (i > 0) {
            const float angle = turns[i - 1] * glm::two_pi<float>() * (FromOtherEnd ? -1.0f : 1.0f);
            const glm::vec2 direction(std::sin(angle), std::cos(angle));
            // Dividing by the larger part pushes the point from the circle out to the edge of a
            // unit square: at 0.125 both parts are equal, and the share becomes (1, 1), the upper
            // right corner. As this is done in shares, it fits places of any aspect.
            share += direction * 0.5f / std::max(std::abs(direction.x), std::abs(direction.y));
        }
        vertices[i] = {Owner().ToWorld(glm::vec3(pPlace.Min + pPlace.Size * share, 0)), uv.Min + uv.Size * share,
                       pColor};
    }
}

void Picture::Describe(Fields& pFields) {
    Graphic::Describe(pFields);
    pFields("picture", Sprite);
    pFields("type", Kind);
    pFields("fill", FillAmount);
    pFields("fromOtherEnd", FromOtherEnd);
    pFields("preserveAspect", PreserveAspect);
    pFields("cover", Cover);
}

// ---- RawPicture

void RawPicture::Draw(DrawList& pList, const UiState& pState) {
    SetQuad(pList.AddQuads(LookOf(Texture.get(), pState), 1), Owner().WorldMatrix(), Rect(), Uv, Seen(pState));
}

void RawPicture::Describe(Fields& pFields) {
    Graphic::Describe(pFields);
    pFields("texture", Texture);
}

// ---- Label

LayoutSize Label::Measure(float pWidth) const {
    LayoutSize size;
    TextLayout layout;
    TextStyle style = Style;
    style.AutoSize = false;
    const std::string text = Converted();
    layout.Build(text, style, {});
    size.Preferred = layout.Extent.Size;
    // Only the height is taken from the wrapped text; the preferred width stays that of the
    // unwrapped one. A text 300 wide that is asked for 200 still prefers 300, but with the height
    // of its lines at 200.
    if (Style.Wrap && pWidth > 0 && pWidth < size.Preferred.x) {
        layout.Build(text, style, {glm::vec2(0), {pWidth, 0}});
        size.Preferred.y = layout.Extent.Size.y;
    }
    return size;
}

void Label::Draw(DrawList& pList, const UiState& pState) {
    Layout().Draw(pList, LookOf(nullptr, pState), Owner().WorldMatrix(), Seen(pState), MaxVisible);
}

void Label::Describe(Fields& pFields) {
    Graphic::Describe(pFields);
    DescribeText(pFields);
}

}  // namespace Engine

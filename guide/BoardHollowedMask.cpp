/*
 * Draws a dark mask with any number of rectangular holes and decides which touches it catches.
 * Drawing cuts the area into a grid along all hole edges and joins neighbouring dark cells of a
 * row. Touches are tested against the same Holes, in the mask's local space.
 */
#include "guide/BoardHollowedMask.h"

#include <algorithm>

using Engine::Rectangle;

namespace Tolvar::Guide {

/// Rows of rectangles between the edges of the holes; neighbours share their corners, so that no line shows.
void BoardHollowedMask::Draw(Engine::DrawList& pList, const Engine::UiState& pState) {
    std::vector<float> columns = {Rect().Min.x, Rect().Max().x}, rows = {Rect().Min.y, Rect().Max().y};
    for (const Rectangle& hole : Holes) {
        columns.insert(columns.end(), {hole.Min.x, hole.Max().x});
        rows.insert(rows.end(), {hole.Min.y, hole.Max().y});
    }
    std::ranges::sort(columns);
    std::ranges::sort(rows);
    // One point per cell is enough: every hole edge is a grid line, so a cell lies wholly inside
    // or wholly outside a hole.
    const auto isOpen = [this](const glm::vec2& pPoint) {
        return std::ranges::any_of(Holes, [&](const Rectangle& pHole) { return pHole.Contains(pPoint); });
    };
    std::vector<Rectangle> dark;
    for (size_t row = 0; row + 1 < rows.size(); ++row) {
        const float bottom = rows[row], top = rows[row + 1];
        bool goesOn = false;
        // Holes with a common edge give equal grid lines; the resulting cells without height or
        // width are skipped.
        for (size_t column = 0; column + 1 < columns.size() && bottom < top; ++column) {
            const float left = columns[column], right = columns[column + 1];
            if (left == right) {
                continue;
            }
            if (isOpen({(left + right) / 2, (bottom + top) / 2})) {
                goesOn = false;
            } else if (goesOn) {
                // For a mask of 10 by 10 with a hole from x 3 to 5 and y 2 to 4, the rows give 1,
                // 2 and 1 rectangles.
                dark.back().Size.x = right - dark.back().Min.x;
            } else {
                dark.push_back({{left, bottom}, {right - left, top - bottom}});
                goesOn = true;
            }
        }
    }
    const std::span<Engine::Vertex> vertices = pList.AddQuads(LookOf(nullptr, pState), dark.size());
    for (size_t i = 0; i < dark.size(); ++i) {
        const glm::vec2 min = dark[i].Min, max = dark[i].Max();
        size_t corner = 4 * i;
        for (const glm::vec2& place : {min, glm::vec2(min.x, max.y), max, glm::vec2(max.x, min.y)}) {
            vertices[corner++] = {Owner().ToWorld(glm::vec3(place, 0)), glm::vec2(0), Seen(pState)};
        }
    }
}

bool BoardHollowedMask::Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const {
    const auto point = glm::vec2(Owner().ToLocal(pCamera.ScreenToWorld(glm::vec3(pScreenPoint, 0))));
    // While IsOpen is set, touches in a hole are let through to what lies behind; otherwise the
    // mask catches them all.
    return !IsOpen || std::ranges::none_of(Holes, [&](const Rectangle& pHole) { return pHole.Contains(point); });
}

bool BoardHollowedMask::OnPointerDown(Engine::PointerEvent&) {
    Pressed();
    return true;
}

}  // namespace Tolvar::Guide

/*
 * Lays one sprite over the rectangle that a big cell's grids span, turned to their long side and
 * scaled evenly to the largest size that fits.
 */
#include "board/view/BigCellViewBase.h"

#include "board/rules/LogicApi.h"
#include "engine/render/Sprite.h"

#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>

namespace Tolvar::Eliminate {

void BigCellViewBase::OnInitCompleted(const Entity& pEntity) {
    Cover(pEntity.Get<BigCell>().GPosLst);
}

void BigCellViewBase::Cover(const std::vector<GridPosition>& pGrids) {
    auto* picture = Skin() ? Skin()->Get<Engine::SpriteRenderer>() : nullptr;
    if (pGrids.empty() || !picture || !picture->Sprite) {
        return;
    }
    const auto [left, right] = std::ranges::minmax(pGrids, {}, &GridPosition::Column);
    const auto [bottom, top] = std::ranges::minmax(pGrids, {}, &GridPosition::Row);
    const glm::vec2 place(right.Column - left.Column + 1, top.Row - bottom.Row + 1);
    glm::vec2 own = picture->Sprite->Size() * (mSkinScale / EliminateConst::GridSize);
    float angle = 0;
    if (own.y > own.x) {  // grows from its first grid to its last
        const GridPosition way = pGrids.back() - pGrids.front();
        // An upright picture needs 90 degrees less: a way of 3 columns and 0 rows gives 0 - 90 =
        // -90.
        angle = glm::degrees(std::atan2(static_cast<float>(way.Row), static_cast<float>(way.Column))) - 90;
    } else if (own.x > own.y && place.y > place.x) {
        angle = -90;
    }
    SetRotation({0, 0, angle});
    if ((own.x > own.y) != (place.x > place.y)) {
        // Measures the picture as it lies after the turn: one of 1 by 3 on a row of three grids
        // becomes 3 by 1, and its scale is 1.
        std::swap(own.x, own.y);
    }
    SetScale(std::min(place.x / own.x, place.y / own.y));
}

}  // namespace Tolvar::Eliminate

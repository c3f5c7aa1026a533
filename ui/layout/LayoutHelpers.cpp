/*
 * Three independent components that place or scale objects by others. The column adapter measures
 * both columns first and then gives them one common scale, so they stay alike and a failed check
 * changes neither. The other two copy a height, or a position and rotation, on each update. Places
 * are compared after ToLocal has brought them into the parent's coordinates.
 */
#include "ui/layout/LayoutHelpers.h"

#include "engine/core/Log.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Layout.h"
#include "ui/Numbers.h"

#include <glm/geometric.hpp>

using Engine::SceneObject;

namespace Tolvar {

void HallActivityColumnAdapter::OnRectChanged() {
    if (Live()) {
        RefreshLayout();
    }
}

void HallActivityColumnAdapter::ReportWarning(std::string pText) {
    // RefreshLayout can run often, so the same text in a row is logged once.
    if (pText != mLastWarning) {
        mLastWarning = std::move(pText);
        Engine::Log::Warning("[HallActivityColumnAdapter] " + mLastWarning);
    }
}

/// The room that the column has down to the limit, by the depth that its buttons need.
float HallActivityColumnAdapter::CalculateColumnScale(const SceneObject& pColumn) const {
    const auto& group = *pColumn.Get<Engine::LayoutGroup>();
    const auto count = static_cast<float>(virtualSlotCount);
    const float need = slotHeight * count + group.Spacing.y * (count - 1);
    // Where the last button ends, measured from the column's own origin at scale 1; below the
    // origin it is negative. Six slots of 100 with a spacing of 10 need 650, so with the top at 0
    // and no padding it is -650.
    const float bottom = pColumn.Rect()->Rect().Max().y - group.Padding[3] - need;
    if (need <= 0 || bottom >= 0) {
        // RefreshLayout reports a 0 as an invalid height.
        return 0;
    }
    const float limit = pColumn.Parent()->ToLocal(bottomLimit->Position()).y + bottomPadding;
    // The distance from origin to limit, divided by the depth needed. A column at 300 with the
    // limit at -220 has 520 for 650, which gives 0.8.
    return (pColumn.LocalPosition().y - limit) / -bottom;
}

void HallActivityColumnAdapter::RefreshLayout() {
    if (!bottomLimit || !leftColumn || !rightColumn) {
        return ReportWarning("Layout node references are incomplete.");
    }
    const std::array<SceneObject*, 2> columns = {leftColumn, rightColumn};
    float scale = maxScale;
    for (const SceneObject* column : columns) {
        const auto* group = column->Get<Engine::LayoutGroup>();
        if (!column->Parent() || !column->Rect() || !group) {
            return ReportWarning("Column parents and QsScrollTable item roots are required.");
        }
        // The calculation counts downwards from the top edge, so it holds only for this alignment.
        if (group->Align != glm::vec2(0.5f, 1)) {
            return ReportWarning("Both activity tables must use CenterTop layout and child alignment.");
        }
        scale = std::min(scale, CalculateColumnScale(*column));
    }
    if (!std::isfinite(scale) || scale <= 0) {
        return ReportWarning("The available activity column height is invalid.");
    }
    mCurrentScale = std::max(scale, 0.01f);
    for (SceneObject* column : columns) {
        column->SetLocalScale({mCurrentScale, mCurrentScale, column->LocalScale().z});
    }
    // After a success, the same warning may be logged again if the trouble returns.
    mLastWarning.clear();
}

void HallActivityColumnAdapter::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(bottomLimit, leftColumn, rightColumn, slotHeight, virtualSlotCount, maxScale, bottomPadding);
    pFields.Check(virtualSlotCount >= 1 && maxScale >= 0.01f && maxScale <= 1 && bottomPadding >= 0,
                  "needs a virtualSlotCount from 1, a maxScale from 0.01 to 1 and a bottomPadding from 0");
}

void UIPosAdapter::OnUpdate() {
    const SceneObject* parent = Owner().Parent();
    if (!targetUI || !parent) {
        return;
    }
    glm::vec3 place = Owner().LocalPosition();
    const float height = parent->ToLocal(targetUI->Position()).y;
    // Follows only steps of at most 0.1; a larger gap leaves the object where it is.
    if (std::abs(height - place.y) <= 0.1f) {
        place.y = height;
        Owner().SetLocalPosition(place);
    }
}

void LockCoordinate::OnLateUpdate() {
    const auto take = [](glm::vec3& pKept, const glm::vec3& pValue, const glm::bvec3& pLocked) {
        if (pLocked.x || pLocked.y || pLocked.z) {
            // A locked axis becomes 0 and doesn't keep the owner's own value: (3, 4, 5) with
            // LockPosY gives (3, 0, 5).
            pKept = {pLocked.x ? 0 : pValue.x, pLocked.y ? 0 : pValue.y, pLocked.z ? 0 : pValue.z};
        }
    };
    if (Target) {
        take(mRotation, Target->Angles(), {LockRotationX, LockRotationY, LockRotationZ});
        take(mPos, Target->Position(), {LockPosX, LockPosY, LockPosZ});
    }
    constexpr float Nothing = 1e-5f;
    // The kept vectors start at zero and nothing is written while they are zero. Once filled, they
    // go on being applied even when Target is gone.
    if (glm::length(mRotation) >= Nothing) {
        Owner().SetAngles(mRotation);
    }
    if (glm::length(mPos) >= Nothing) {
        Owner().SetPosition(mPos);
    }
}

}  // namespace Tolvar

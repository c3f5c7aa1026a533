/*
 * Splits a node's height between two stretched child regions and scales each one by the ratio of
 * that height to the standard height. TryRefresh validates the nodes, has Prepare put both regions
 * back to their recorded baselines, and then has Layout place and scale them. Starting from the
 * baseline keeps repeated refreshes from piling up. The refresh mode decides which callback
 * triggers this; in Update mode it runs only after a change or while a refresh is pending.
 */
#include "ui/layout/TopBottomAdapter.h"

#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Layout.h"
#include "ui/Numbers.h"
#include "ui/layout/RectTransformExtension.h"

using Engine::SceneObject;

namespace Tolvar {

using namespace RectTransformExtension;

void TopBottomAdapter::RefreshIn(AdapterRefreshMode pMoment) {
    if (refreshMode == pMoment) {
        TryRefresh();
    }
}

TopBottomAdapter::Settings TopBottomAdapter::Now() const {
    const Engine::RectTransform* global = globalRect ? globalRect->Rect() : nullptr;
    // With no global rectangle the last size is repeated, so its absence alone does not count as a
    // change.
    return {global ? global->Rect().Size : mLast.GlobalSize,
            standardHeight,
            bottomRatio,
            autoSetPivot,
            topInitialMargins,
            bottomInitialMargins};
}

void TopBottomAdapter::OnUpdate() {
    // A failed refresh stays pending and is therefore tried again on each update until the setup
    // is valid.
    if (refreshMode == AdapterRefreshMode::Update && (mRefreshPending || Now() != mLast)) {
        TryRefresh();
    }
}

// Returns the first problem found, or null if there is none. The order matters: nodes are tested
// for existence before later checks use them. Positive sizes keep the scale above zero, which
// Layout divides by.
const char* TopBottomAdapter::ValidateConfig() const {
    if (!globalRect || !topRect || !bottomRect || !globalRect->Rect()) {
        return "全局、上区域和下区域节点不能为空。";
    }
    if (globalRect == topRect || globalRect == bottomRect || topRect == bottomRect) {
        return "全局、上区域和下区域必须是不同节点。";
    }
    const glm::vec2 size = globalRect->Rect()->Rect().Size;
    if (standardHeight <= 0 || size.x <= 0 || size.y <= 0) {
        return "标准高度和全局节点尺寸必须大于 0。";
    }
    const std::array<SceneObject*, 2> regions = {topRect, bottomRect};
    for (const SceneObject* region : regions) {
        if (region->Parent() != globalRect) {
            return "上、下区域必须是全局尺寸节点的直接子节点。";
        }
    }
    for (const SceneObject* region : regions) {
        const Engine::RectTransform* rect = region->Rect();
        // Stretched anchors also ensure that GetMargins has a value, which Prepare takes without
        // asking.
        if (!rect || Approximately(rect->AnchorMin().x, rect->AnchorMax().x) ||
            Approximately(rect->AnchorMin().y, rect->AnchorMax().y)) {
            return "上、下区域必须使用水平和垂直双轴 Stretch 锚点。";
        }
    }
    const auto* group = globalRect->Get<Engine::LayoutGroup>();
    for (const SceneObject* region : regions) {
        const auto* fitter = region->Get<Engine::SizeFitter>();
        if ((fitter && fitter->Live()) || (group && group->Live())) {
            return "上、下区域存在布局组件驱动冲突。";
        }
    }
    return nullptr;
}

/// Records a region, or puts it back to how it was.
void TopBottomAdapter::Prepare(SceneObject& pRegion, Baseline& pBaseline, const glm::vec2& pMargins,
                               float pPivot) const {
    // The baseline is recorded before anything is altered, and again only when another node is
    // assigned as the region.
    if (pBaseline.Region != &pRegion) {
        pBaseline = {&pRegion, *GetMargins(pRegion, 1), pRegion.Rect()->Pivot(), pRegion.LocalScale()};
    }
    pRegion.SetLocalScale(pBaseline.Scale);
    SetPivotSafe(pRegion, pBaseline.Pivot);
    SetMargins(pRegion, 0, pMargins);
    SetMargins(pRegion, 1, pBaseline.Vertical);
    if (autoSetPivot) {
        // Only the vertical pivot is replaced: 0 for the upper region and 1 for the lower, so both
        // grow away from the line they share.
        SetPivotSafe(pRegion, {pBaseline.Pivot.x, pPivot});
    }
}

/// Makes it smaller by as much as it is then scaled up, about its pivot.
void TopBottomAdapter::Layout(SceneObject& pRegion, const glm::vec2& pSides, const glm::vec2& pVertical,
                              float pScale) const {
    SetMargins(pRegion, 0, pSides);
    SetMargins(pRegion, 1, pVertical);
    // Measured after the margins are set, since this is the size that the region must still cover
    // once scaled.
    const glm::vec2 size = pRegion.Rect()->Rect().Size;
    const glm::vec2 pivot = pRegion.Rect()->Pivot();
    // For a height of 1200 and a scale of 1.25 this is 1200 * 0.25 / 1.25 = 240, which leaves 960,
    // and 960 * 1.25 is 1200 again. The pivot shares out the 240: at 0 all of it goes to the top
    // margin, so the bottom edge stays put. A scale below 1 makes it negative and enlarges the
    // region instead.
    const glm::vec2 less = size * ((pScale - 1) / pScale);
    SetMargins(pRegion, 0, pSides + glm::vec2(pivot.x, 1 - pivot.x) * less.x);
    SetMargins(pRegion, 1, pVertical + glm::vec2(pivot.y, 1 - pivot.y) * less.y);
    pRegion.SetLocalScale({pScale, pScale, pRegion.LocalScale().z});
}

bool TopBottomAdapter::TryRefresh() {
    if (const char* error = ValidateConfig()) {
        // Retries can fail on each update, so a reason is logged only when it differs from the
        // last. Success clears it, and the same reason is then logged anew.
        if (mLastError != error) {
            mLastError = error;
            Engine::Log::Warning("[TopBottomAdapter] " + mLastError);
        }
        mRefreshPending = true;
        return false;
    }
    Prepare(*topRect, mTop, topInitialMargins, 0);
    Prepare(*bottomRect, mBottom, bottomInitialMargins, 1);
    const float height = globalRect->Rect()->Rect().Size.y;
    // A height of 2400 with a bottomRatio of 0.5 puts the border at 1200. The upper region gets it
    // as its bottom margin, the lower one gets the remaining 1200 as its top margin.
    const float border = height * bottomRatio;
    const float scale = height / standardHeight;
    Layout(*topRect, topInitialMargins, {border, mTop.Vertical.y}, scale);
    Layout(*bottomRect, bottomInitialMargins, {mBottom.Vertical.x, height - border}, scale);
    // Taken after the layout, so that the next update finds no difference.
    mLast = Now();
    mLastError.clear();
    mRefreshPending = false;
    return true;
}

void TopBottomAdapter::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(globalRect, topRect, bottomRect, standardHeight, bottomRatio, autoSetPivot, topInitialMargins,
                bottomInitialMargins, refreshMode);
    pFields.Check(bottomRatio >= 0 && bottomRatio <= 1, "needs a bottomRatio from 0 to 1");
}

}  // namespace Tolvar

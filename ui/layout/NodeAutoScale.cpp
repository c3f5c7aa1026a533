/*
 * Works out scales that make a node fit its room. ScaleToFit does the arithmetic for
 * NodeAutoScale, which adds a fixed and a runtime adjustment. NodeOverflowScaleOffset measures
 * what is really drawn and hands its correction to a NodeAutoScale as that runtime adjustment, or
 * scales the content itself. Each refresh must first go back to the uncorrected scale, then
 * rebuild the layout and only then measure. NodeAutoWidth stands apart and compares its rectangle
 * with the screen width once.
 */
#include "ui/layout/NodeAutoScale.h"

#include "engine/core/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "ui/Numbers.h"
#include "ui/layout/ReferenceScreen.h"

#include <glm/common.hpp>

using Engine::SceneObject;

namespace Tolvar {

float ScaleToFit(const glm::vec2& pContent, float pDesignHeight, glm::vec2 pRoom, bool pCanMagnify, float pAdjust) {
    const SceneObject* global = Engine::Scene::Find("[Global_UI_Root]/GlobalCanvas");
    if (const auto* canvas = global ? global->Get<Engine::Canvas>() : nullptr) {
        const bool scales = canvas->ScalingMode == Engine::Canvas::Scaling::ScreenSize;
        // Turns pixels into canvas units. With a room of 2160 by 3840 and a reference width of
        // 1080 the divisor is 2, which leaves 1080 by 1920. Without the canvas the room stays in
        // pixels.
        pRoom /= scales ? pRoom.x / canvas->ReferenceSize.x : canvas->ScaleFactor;
    }
    // Stays 1 when the content has no height. With an unknown width, a box of 1000 from a design
    // of 1917 leaves 917 around it, so a room of 1717 gives (1717 - 917) / 1000 = 0.8.
    float scale = 1;
    if (pContent.x > 0 && pContent.y > 0 && pDesignHeight > 0) {
        scale = std::min({pRoom.x / ReferenceScreen.x, pRoom.x / pContent.x, pRoom.y / pContent.y});
    } else if (pContent.y > 0) {
        // What the design leaves around the box stays as high as it is.
        scale = (pRoom.y - (pDesignHeight - pContent.y)) / pContent.y;
    }
    // The limit of 1 comes before pAdjust, so an adjustment can still enlarge a box that may not
    // be magnified: 1.5 becomes 1, and with 0.1 added 1.1.
    return std::min((pCanMagnify ? scale : std::min(scale, 1.0f)) + pAdjust, 1.3f);
}

void NodeAutoScale::AjustScale() {
    const auto& area = Engine::Device::Get().SafeArea;
    const float scale = ScaleToFit({contentWidth, contentHeight}, designHeight, {area.Width, area.Height}, isCanMagnify,
                                   scaleAdjust + runtimeScaleAdjust);
    Owner().SetLocalScale({scale, scale, 1});
}

void NodeAutoScale::SetRuntimeScaleAdjust(float pAdjust, bool pRefresh) {
    runtimeScaleAdjust = pAdjust;
    // Without pRefresh the value is only stored and takes effect at the next AjustScale.
    if (pRefresh) {
        AjustScale();
    }
}

void NodeAutoWidth::OnStart() {
    const auto width = static_cast<float>(Engine::Device::Get().ScreenWidth);
    const Engine::RectTransform* rect = Owner().Rect();
    // Narrower screens and rectangles without width keep their scale. A screen of 2560 and a
    // rectangle of 1280 give 2.
    if (width > 2047 && rect && rect->Rect().Size.x > 0) {
        const float scale = width / rect->Rect().Size.x;
        Owner().SetLocalScale({scale, scale, 1});
    }
}

void NodeOverflowScaleOffset::OnStart() {
    if (applyOnStart) {
        RefreshScaleOffset();
    }
}

void NodeOverflowScaleOffset::OnEnable() {
    if (applyOnEnable) {
        RefreshScaleOffset();
    }
}

void NodeOverflowScaleOffset::OnLateUpdate() {
    if (applyEveryFrame) {
        RefreshScaleOffset();
    }
}

void NodeOverflowScaleOffset::RefreshScaleOffset() {
    SceneObject* object = content ? content.Get() : &Owner();
    SceneObject* window = viewport ? viewport.Get() : object->Parent();
    if (!object->Rect() || !window || !window->Rect()) {
        return;
    }
    NodeAutoScale* scaler = nodeAutoScale ? nodeAutoScale.Get() : Owner().Get<NodeAutoScale>();
    if (scaler) {
        // Takes back the correction of the previous run, which would otherwise be measured again
        // and add up.
        scaler->SetRuntimeScaleAdjust(0);
    } else if (directApplyIfNoNodeAutoScale) {
        // Remembered at the first run only; later runs return to this scale, whatever was set in
        // between.
        mBaseScale = mBaseScale.value_or(object->LocalScale());
        object->SetLocalScale(*mBaseScale);
    }
    Engine::LayoutController::Rebuild(*object);

    // fillAvailableArea overrules onlyScaleDown. With both off the fit still doesn't exceed 1, but
    // a positive extraScaleOffset may enlarge.
    const bool restricted = onlyScaleDown && !fillAvailableArea;
    const float base = object->LocalScale().x;
    const float fit = FitMultiplier(*object, *window);
    // The fit is a factor, but the scaler takes a summand. Base 0.8 and fit 0.5 give -0.4, and 0.8
    // - 0.4 is again 0.8 * 0.5.
    float offset = extraScaleOffset + base * (std::max(restricted ? std::min(fit, 1.0f) : fit, 0.0f) - 1);
    offset = restricted ? std::min(offset, 0.0f) : offset;
    if (scaler) {
        scaler->SetRuntimeScaleAdjust(offset);
    } else if (mBaseScale) {
        const float scale = std::max(mBaseScale->x + offset, 0.0f);
        object->SetLocalScale({scale, scale, mBaseScale->z});
    }
}

/// How much it may grow about its pivot until its first corner reaches the edge.
float NodeOverflowScaleOffset::FitMultiplier(const SceneObject& pContent, const SceneObject& pViewport) const {
    const Engine::Rectangle& window = pViewport.Rect()->Rect();
    const Engine::Rectangle safe = {window.Min + padding, glm::max(window.Size - padding * 2.0f, glm::vec2(0))};
    const glm::vec2 pivot(pViewport.ToLocal(pContent.Position()));
    // Scaling leaves the pivot in place, so with the pivot outside no factor could bring
    // everything in.
    if (!safe.Contains(pivot)) {
        return 1;
    }
    const Engine::Rectangle seen = ContentBounds(pContent, pViewport);
    float limit = std::numeric_limits<float>::infinity();
    for (int axis : {0, 1}) {
        for (const float corner : {seen.Min[axis], seen.Max()[axis]}) {
            const float reach = corner - pivot[axis];
            // A corner level with the pivot does not move on this axis and would divide by zero.
            if (!Approximately(reach, 0)) {
                const float edge = reach > 0 ? safe.Max()[axis] : safe.Min[axis];
                // Room over reach on the corner's side: a corner 500 from the pivot with the edge
                // at 400 allows 0.8. The smallest ratio is the first corner to touch.
                limit = std::min(limit, (edge - pivot[axis]) / reach);
            }
        }
    }
    // The limit stays infinite if no corner had any reach. Growing needs fillAvailableArea.
    const bool usable = std::isfinite(limit) && (limit < 1 || (fillAvailableArea && limit > 0));
    return usable ? limit : 1;
}

Engine::Rectangle NodeOverflowScaleOffset::ContentBounds(const SceneObject& pContent,
                                                         const SceneObject& pViewport) const {
    // Starts inside out, so the first corner sets both ends.
    glm::vec2 low(1e30f), high(-1e30f);
    const auto add = [&](const SceneObject& pObject) {
        for (const glm::vec3& corner : pObject.Rect()->WorldCorners()) {
            const glm::vec2 place(pViewport.ToLocal(corner));
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
    };
    for (const Engine::Graphic* graphic : pContent.GetAllInChildren<Engine::Graphic>(includeInactiveChildren)) {
        if (graphic->Owner().Rect()) {
            add(graphic->Owner());
        }
    }
    // Still inside out means that no graphic was found, and the content's own rectangle stands in.
    if (low.x > high.x) {
        add(pContent);
    }
    return {low, high - low};
}

}  // namespace Tolvar

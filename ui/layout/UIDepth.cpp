/*
 * Gives its object's canvas, or the renderers below it, a sorting order, relative to the nearest
 * canvas above unless autoCalculateOrder is off. Enabling sets up the canvas or the list of
 * renderers and applies the order; OnSetOrder and the refresh event apply it again. Enabling and
 * destroying also make nested components with dynamicUpdateCanvas recompute theirs a frame later.
 */
#include "ui/layout/UIDepth.h"

#include "engine/async/Wait.h"
#include "engine/core/Log.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/Layers.h"
#include "resources/ObjectGoStateRecord.h"
#include "ui/UIEvent.h"

using Engine::Canvas;
using Engine::Renderer;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

void UIDepth::OnEnable() {
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->Subscribe<&UIDepth::OnRefreshCanvasSortingOrder>(
            ZelFramework::UIEvent::UI_Refresh_Canvas_SortingOrder, *this);
    }
    SetCanvas();
    RefreshRender();
    const int layer = ZelFramework::HConst::SortingLayer::UI;
    if (autoSetLayer && IsUI && Owner().Layer != layer) {
        // The replaced layer is kept for OnDestroy. Enabling again while the UI layer is still set
        // leaves the kept value alone.
        mOldLayer = std::exchange(Owner().Layer, layer);
    }
    RefreshChildDepth(true);
}

void UIDepth::OnDisable() {
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    }
}

void UIDepth::OnDestroy() {
    Owner().Layer = mOldLayer.value_or(Owner().Layer);
    // A canvas that was already on the object stays.
    if (mOwnsCanvas && mCanvas) {
        Owner().Remove(*mCanvas);
    }
    RefreshChildDepth(true);
}

void UIDepth::SetCanvas() {
    if (IsUI) {
        // Must come before GetOrAdd, after which a canvas is there in any case. Once true it stays
        // true on later calls.
        mOwnsCanvas = mOwnsCanvas || !Owner().Get<Canvas>();
        mCanvas = &Owner().GetOrAdd<Canvas>();
        mCanvas->OverrideSorting = true;
    }
}

void UIDepth::OnSetOrder(int pOrder) {
    Order = pOrder;
    SetCanvas();
    OnUpdateOrder();
}

void UIDepth::OnSetOrderDebug(int pOrder) {
    Engine::Log::Info("UIDepth OnSetOrderDebug [" + std::to_string(pOrder) + "] at " + Owner().Name);
    OnSetOrder(pOrder);
}

void UIDepth::RefreshRender() {
    mRenders.clear();
    if (!IsUI) {
        for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true)) {
            if (!dynamic_cast<Canvas*>(renderer)) {
                // The order in the template, however often it has been changed since.
                const auto* record = renderer->Owner().GetInParents<ZeduvuRadur::ObjectGoStateRecord>();
                // Without the kept value a second refresh would build on its own result: 3 under a
                // base of 10 would become 13, then 23.
                renderer->FirstOrder = renderer->FirstOrder.value_or(renderer->Order);
                mRenders.push_back({renderer, record ? record->GetNodeStartDepth(*renderer) : *renderer->FirstOrder});
            }
        }
    }
    OnUpdateOrder();
}

void UIDepth::OnUpdateOrder() {
    const Engine::SceneObject* parent = Owner().Parent();
    // The search starts at the parent, so the object's own canvas is not taken for the one above.
    // With none above, the orders stay as they are.
    const Canvas* root = parent ? parent->GetInParents<Canvas>() : nullptr;
    if (!root) {
        return;
    }
    const int order = autoCalculateOrder ? root->Order + Order : Order;
    if (IsUI && mCanvas) {
        mCanvas->OverrideSorting = true;
        mCanvas->Order = order;
    }
    for (const auto& [renderer, depth] : mRenders) {
        if (renderer) {
            // With a canvas above at 100, Order 5 and a depth of 2, this gives 107, or 105 if
            // isSetEffectDepth is on. Without autoCalculateOrder it is 5.
            renderer->Order = order + (isSetEffectDepth || !autoCalculateOrder ? 0 : depth);
        }
    }
}

void UIDepth::RefreshChildDepth(bool pNeedDelay) const {
    for (UIDepth* below : Owner().GetAllInChildren<UIDepth>(true)) {
        if (below == this || !below->dynamicUpdateCanvas) {
            continue;
        }
        if (!pNeedDelay) {
            below->OnUpdateOrder();
        } else if (below->Live()) {
            below->StartRoutine(below->DelaySetOrder());
        }
    }
}

Engine::Task<> UIDepth::DelaySetOrder() {
    // Waiting a frame lets orders set during the rest of this one count.
    co_await Engine::NextFrame();
    OnUpdateOrder();
}

void UIDepth::OnRefreshCanvasSortingOrder(int, const ZelFramework::Value&, const ZelFramework::Value&) {
    SetCanvas();
    OnUpdateOrder();
}

void UIDepth::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(IsUI, Order, autoCalculateOrder, isSetEffectDepth, autoSetLayer, dynamicUpdateCanvas);
}

}  // namespace Tolvar

#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Poolable.h"
#include "engine/ui/Canvas.h"
#include "framework/Value.h"

namespace Tolvar {

/// Keeps a part of the interface in front of or behind what is in the same window, whatever order the window has at the
/// moment: a part with a canvas of its own, or else all renderers below the object, which keep their order among
/// themselves.
class UIDepth : public Engine::Component, public Engine::Poolable {
public:
    bool IsUI = false;
    int Order = 0;                     ///< beyond that of the canvas around it
    bool autoCalculateOrder = true;    ///< else Order is the order itself
    bool isSetEffectDepth = false;     ///< all renderers get the same order
    bool autoSetLayer = false;         ///< a part with a canvas comes to the layer of the interface
    bool dynamicUpdateCanvas = false;  ///< follows when another UIDepth above it comes or goes

    void OnSetOrder(int pOrder);
    /// Does the same as OnSetOrder, and logs it.
    void OnSetOrderDebug(int pOrder);
    void OnUpdateOrder();
    /// Call it when the renderers below have changed.
    void RefreshRender();
    /// Refreshes those below it that follow; with a delay in the next frame.
    void RefreshChildDepth(bool pNeedDelay) const;

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { RefreshRender(); }
    void OnDestroy() override;
    void CaptureState() override { mNewOrder = Order; }
    void ResetState() override { OnSetOrder(mNewOrder); }
    void OnSpawned() override { RefreshRender(); }

private:
    void SetCanvas();
    Engine::Task<> DelaySetOrder();
    void OnRefreshCanvasSortingOrder(int pEventId, const ZelFramework::Value&, const ZelFramework::Value&);

    Engine::Handle<Engine::Canvas> mCanvas;
    bool mOwnsCanvas = false;
    std::optional<int> mOldLayer;
    int mNewOrder = 0;
    struct Part {
        Engine::Handle<Engine::Renderer> Renderer;
        int Depth;  ///< its order in the template
    };
    std::vector<Part> mRenders;
};

}  // namespace Tolvar

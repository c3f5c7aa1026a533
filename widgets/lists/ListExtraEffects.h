#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Engine {
class Button;
class CanvasGroup;
}  // namespace Engine

namespace Tolvar {
class UIEventOwner;
}

namespace Orvale::UI {

class QsLuaListScrollView;

/// Something beside a list, on the same object, that follows how it scrolls.
class QsListExtraEffectComponent : public Engine::Component {
public:
    QsLuaListScrollView* ScrollView() const { return mScrollView.Get(); }

    /// The list has begun, or its items have changed.
    virtual void OnScrollViewInit() {}
    virtual void OnScrollChanged(double /*pNormPos*/) {}

    void OnWake() override;
    void OnDestroy() override;

private:
    Engine::Handle<QsLuaListScrollView> mScrollView;
};

/// Shows a button that leads to the list's start and one that leads to its end while the list is away from there.
class ScrollEdgeButtonEffectComponent : public QsListExtraEffectComponent {
public:
    Engine::Handle<Engine::SceneObject> edgeStartButtonGo;
    Engine::Handle<Engine::SceneObject> edgeEndButtonGo;
    float scrollDuration = 0.35f;
    float showThreshold = 0.01f;  ///< of the list's position, from the edge
    bool hideWhenNotScrollable = true;
    bool enableAutoHide = false;
    float autoHideDelay = 3;  ///< seconds without a touch
    bool useHideAnim = false;
    float hideAnimDuration = 0.3f;
    Engine::Curve fadeInCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    Engine::Curve fadeOutCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);

    void OnScrollViewInit() override { SyncEdgeVisible(); }
    void OnScrollChanged(double) override { SyncEdgeVisible(); }
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Describe(Engine::Fields& pFields) override;

private:
    struct EdgeBinding {
        Engine::Handle<Engine::SceneObject> BoundGo;
        Engine::Handle<Engine::Button> Button;
        int Listener = 0;
        Engine::Handle<Tolvar::UIEventOwner> Owner;  ///< instead of a button
        int Fade = 0;
        std::optional<bool> Shown;
    };

    bool IsTimedOut() const;
    void SyncEdgeVisible();
    void Apply(EdgeBinding& pBinding, Engine::SceneObject* pButton, bool pVisible);
    Engine::Task<> FadeEdge(EdgeBinding& pBinding, Engine::Handle<Engine::CanvasGroup> pGroup, bool pVisible);
    void BindEdge(EdgeBinding& pBinding, Engine::SceneObject* pButton, bool pToEnd);
    void UnbindEdge(EdgeBinding& pBinding);

    EdgeBinding mStart, mEnd;
    bool mAutoHideActive = false;
};

}  // namespace Orvale::UI

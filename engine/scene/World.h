#pragma once

#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

#include <memory>

namespace Engine {

/// The frame in its fixed order. The main loop calls Clock::Tick, World::Update, draws, and calls World::EndFrame.
class World {
public:
    /// Requested assets, starts of new components, physics steps, updates, waiting tasks, animation, late updates.
    static void Update();
    /// Tasks that wait for the frame's end; then what was destroyed goes.
    static void EndFrame();

    static Signal<> FixedStep;   ///< after the components' OnFixedUpdate
    static Signal<> Animate;     ///< between updates and late updates
    static Signal<> BeforeDraw;  ///< after late updates, once in each frame, drawn or not

    static void Pause(bool pPaused);
    static void Focus(bool pFocused);
    /// Tells everybody, then destroys all objects and templates.
    static void Quit();

private:
    friend class Component;
    friend class SceneObject;

    /// Calls one hook; what it throws is logged and ends there.
    template <class... Args>
    static void Call(Component& pComponent, void (Component::*pHook)(Args...), Args... pArgs);
    template <class... Args>
    static void CallAll(Hook pWhich, void (Component::*pHook)(Args...), Args... pArgs);
    static void CallStarts();

    /// Enters a component into the lists of the hooks that its type has.
    static void List(Component& pComponent);
    static void DestroyLater(SceneObject& pObject, float pDelay);
    static void Bury(SceneObject* pObject);
    static void Bury(std::unique_ptr<Component> pComponent);
    static void SweepLists();
};

}  // namespace Engine

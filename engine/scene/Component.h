#pragma once

#include "engine/async/Task.h"
#include "engine/core/Data.h"
#include "engine/scene/Object.h"

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

namespace Engine {

class SceneObject;
struct ComponentType;

/// A part of a scene object that gives it a look or a behaviour. It is made by SceneObject::Add or by a template, told
/// of its life by the hooks below, and owns the routines that it starts.
class Component : public Object {
public:
    virtual ~Component() = default;

    /// The object that it belongs to.
    SceneObject& Owner() const { return *mOwner; }
    const ComponentType& Type() const { return *mType; }

    bool Enabled() const { return mEnabled; }
    void SetEnabled(bool pEnabled);
    /// Enabled, on an active object.
    bool Live() const { return mLive; }

    /// Runs until its end, or until this component is destroyed or its object is switched off. The routine's first part
    /// has already run inside the call that made it. Returns the number to stop it with.
    int StartRoutine(Task<> pRoutine);
    void StopRoutine(int pId);
    void StopRoutines();
    /// Has not ended and was not stopped; false for 0.
    bool IsRunning(int pId) const { return mRoutines && mRoutines->IsRunning(pId); }

    /// Names the fields that templates give and copies take over.
    virtual void Describe(Fields&) {}

    // Hooks in the order of a life. Wake comes once, when the object is active for the first time, also to disabled
    // ones; Start before the first Update or LateUpdate. Without Wake there is no Destroy.
    virtual void OnWake() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

    // While it is live:
    virtual void OnPause(bool /*pPaused*/) {}
    virtual void OnFocus(bool /*pFocused*/) {}
    virtual void OnQuit() {}

    // While it is awake:
    virtual void OnParentChanged() {}    ///< of its object or of one above
    virtual void OnChildrenChanged() {}  ///< direct ones: come, gone or moved
    virtual void OnRectChanged() {}      ///< size or pivot of its object's rectangle

protected:
    Component() = default;

private:
    friend class SceneObject;
    friend class Templates;
    friend class World;

    void Wake();
    void UpdateLive();
    void End();

    SceneObject* mOwner = nullptr;
    const ComponentType* mType = nullptr;
    std::unique_ptr<Routines> mRoutines;
    bool mEnabled = true;
    bool mAwake = false;
    bool mLive = false;
    bool mStarted = false;
    uint8_t mListedHooks = 0;
};

/// The hooks that are called on many components at once; only types that override one are in its list.
enum class Hook : uint8_t { Start, FixedUpdate, Update, LateUpdate, Pause, Focus, Quit };

/// What the engine knows of a component class. Classes that templates name are registered at start-up:
/// `RegisterComponent<Sprite>("Sprite")`.
struct ComponentType {
    std::string Name;
    std::unique_ptr<Component> (*Create)();
    uint8_t Hooks;

    template <class T>
    static ComponentType& Of() {
        static_assert(
            requires { typename std::type_identity<decltype(&T::Describe)>; },
            "A component lists its fields with OVERRIDE_FIELDS");
        static ComponentType sType = {
            "component", []() -> std::unique_ptr<Component> { return std::make_unique<T>(); },
            static_cast<uint8_t>(Bit<Hook::Start>(&Component::OnStart, &T::OnStart) |
                                 Bit<Hook::FixedUpdate>(&Component::OnFixedUpdate, &T::OnFixedUpdate) |
                                 Bit<Hook::Update>(&Component::OnUpdate, &T::OnUpdate) |
                                 Bit<Hook::LateUpdate>(&Component::OnLateUpdate, &T::OnLateUpdate) |
                                 Bit<Hook::Pause>(&Component::OnPause, &T::OnPause) |
                                 Bit<Hook::Focus>(&Component::OnFocus, &T::OnFocus) |
                                 Bit<Hook::Quit>(&Component::OnQuit, &T::OnQuit))};
        return sType;
    }
    static const ComponentType* Find(std::string_view pName);
    static void Register(std::string_view pName, ComponentType& pType);

private:
    // An overriding method has another class in its type.
    template <Hook Which, class Inherited, class Own>
    static constexpr int Bit(Inherited, Own) {
        return std::is_same_v<Inherited, Own> ? 0 : 1 << static_cast<int>(Which);
    }
};

template <class T>
void RegisterComponent(std::string_view pName) {
    ComponentType::Register(pName, ComponentType::Of<T>());
}

}  // namespace Engine

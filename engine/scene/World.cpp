/*
 * Drives the components through each frame and frees what was destroyed at its end. Each hook has
 * a list of the components that want it; List enters them and CallAll walks the list. Entries are
 * not removed during a walk: a component that is no longer live is passed over until SweepLists
 * drops it in EndFrame. Only after that sweep is buried memory freed, because the lists hold plain
 * pointers.
 */
#include "engine/scene/World.h"

#include "engine/assets/Assets.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

#include <array>
#include <utility>

namespace Engine {
namespace {

// Waits for its time in sDoomed. The handle is tested before use, since the object may have gone
// earlier or been entered twice.
struct Doomed {
    Handle<SceneObject> mObject;
    double mTime;
};
std::vector<Doomed> sDoomed;

// Destroyed, but perhaps still running a method; freed when the frame ends.
std::vector<SceneObject*> sBuried;
std::vector<std::unique_ptr<Component>> sBuriedComponents;

bool sPaused = false;

// Counts on Quit being the last value of Hook.
constexpr size_t HookCount = static_cast<size_t>(Hook::Quit) + 1;
// What is no longer live stays in its place until the frame ends, and is passed over.
std::array<std::vector<Component*>, HookCount> sHooks;

}  // namespace

Signal<> World::FixedStep;
Signal<> World::Animate;
Signal<> World::BeforeDraw;

template <class... Args>
void World::Call(Component& pComponent, void (Component::*pHook)(Args...), Args... pArgs) {
    // One component's exception must not keep the others in the list from their call.
    try {
        (pComponent.*pHook)(pArgs...);
    } catch (...) {
        Log::CurrentException(pComponent.Type().Name + " of " + pComponent.Owner().Name,
                              pComponent.Owner().InstanceId());
    }
}
// The template's body is in this source file, so the form without arguments is instantiated here
// for callers elsewhere.
template void World::Call(Component&, void (Component::*)());

template <class... Args>
void World::CallAll(Hook pWhich, void (Component::*pHook)(Args...), Args... pArgs) {
    std::vector<Component*>& components = sHooks[static_cast<size_t>(pWhich)];
    // The count is taken before the first call, so components that a hook adds wait for the next
    // round. An index is used because adding to the vector may move its elements.
    for (size_t i = 0, count = components.size(); i < count; ++i) {
        if (components[i]->mLive) {
            Call(*components[i], pHook, pArgs...);
        }
    }
}

void World::CallStarts() {
    std::vector<Component*>& components = sHooks[static_cast<size_t>(Hook::Start)];
    // Here the size is read anew each time, so what an OnStart adds to this list is started in the
    // same pass.
    for (size_t i = 0; i < components.size(); ++i) {
        Component& component = *components[i];
        component.mListedHooks &= static_cast<uint8_t>(~(1 << static_cast<int>(Hook::Start)));
        if (component.mLive && !component.mStarted) {
            // Set before the call, so that List does not enter the component for Start again while
            // OnStart runs.
            component.mStarted = true;
            Call(component, &Component::OnStart);
        }
    }
    components.clear();
}

void World::List(Component& pComponent) {
    for (size_t i = 0; i < HookCount; ++i) {
        auto bit = static_cast<uint8_t>(1 << i);
        // mListedHooks has one bit for each list the component stands in, which keeps it from
        // being entered twice.
        bool wanted = pComponent.mType->Hooks & bit && !(pComponent.mListedHooks & bit);
        if (wanted && !(static_cast<Hook>(i) == Hook::Start && pComponent.mStarted)) {
            pComponent.mListedHooks |= bit;
            sHooks[i].push_back(&pComponent);
        }
    }
}

void World::SweepLists() {
    for (size_t i = 0; i < HookCount; ++i) {
        std::erase_if(sHooks[i], [i](Component* pComponent) {
            if (!pComponent->mLive) {
                // The bit goes with the entry, or List would take the component for listed if it
                // became live again.
                pComponent->mListedHooks &= static_cast<uint8_t>(~(1 << i));
            }
            return !pComponent->mLive;
        });
    }
}

void World::Update() {
    Assets::Update();
    CallStarts();
    // May run several times in a frame or not at all, depending on how many steps the clock has
    // due.
    while (Clock::TakeFixedStep()) {
        CallAll(Hook::FixedUpdate, &Component::OnFixedUpdate);
        FixedStep();
    }
    CallAll(Hook::Update, &Component::OnUpdate);
    Frame::Run(Phase::Update);
    Animate();
    // Components that came during the updates get their OnStart before the late updates of this
    // same frame.
    CallStarts();
    CallAll(Hook::LateUpdate, &Component::OnLateUpdate);
    BeforeDraw();
}

void World::EndFrame() {
    Frame::Run(Phase::EndOfFrame);

    // Collected first, so that DestroyNow runs when sDoomed is no longer being walked and
    // DestroyLater may add to it.
    std::vector<Doomed> due;
    std::erase_if(sDoomed, [&due](const Doomed& pDoomed) {
        bool now = pDoomed.mTime <= Clock::Time();
        if (now) {
            due.push_back(pDoomed);
        }
        return now;
    });
    for (const Doomed& doomed : due) {
        if (doomed.mObject) {
            doomed.mObject->DestroyNow();
        }
    }

    // Again, because what goes may be the last that held a template.
    do {
        SweepLists();
        // The lists are emptied before anything is deleted, so whatever a destructor buries lands
        // in the fresh lists and is freed in the next round. These components live until the end
        // of the round, after the objects.
        const auto components = std::exchange(sBuriedComponents, {});
        for (SceneObject* object : std::exchange(sBuried, {})) {
            delete object;
        }
    } while (!sBuried.empty() || !sBuriedComponents.empty());
}

void World::DestroyLater(SceneObject& pObject, float pDelay) {
    // A delay of 0 is due at the next EndFrame, which compares with <=.
    sDoomed.push_back({&pObject, Clock::Time() + pDelay});
}
void World::Bury(SceneObject* pObject) {
    sBuried.push_back(pObject);
}
void World::Bury(std::unique_ptr<Component> pComponent) {
    sBuriedComponents.push_back(std::move(pComponent));
}

void World::Pause(bool pPaused) {
    if (std::exchange(sPaused, pPaused) == pPaused) {
        return;  // a window that is made smaller again has not been away
    }
    Application::Get().Paused(pPaused);
    CallAll(Hook::Pause, &Component::OnPause, pPaused);
}

void World::Focus(bool pFocused) {
    Application::Get().HasFocus = pFocused;
    Application::Get().Focused(pFocused);
    CallAll(Hook::Focus, &Component::OnFocus, pFocused);
}

void World::Quit() {
    Application::Get().Quitting();
    // Cleared directly, so quitting while paused sends no OnPause.
    sPaused = false;
    CallAll(Hook::Quit, &Component::OnQuit);
    // Close has to take the scene out of All, or this loop would not end.
    while (Scene::All().size() > 1) {
        Scene::All().back()->Close();
    }
    Scene::Lasting().Close();
    Templates::UnloadAll();
    // Frees what closing and unloading have buried, and runs the tasks still waiting for the
    // frame's end.
    EndFrame();
}

}  // namespace Engine

#pragma once

#include "framework/core/Contracts.h"

#include <algorithm>
#include <vector>

namespace ZelFramework::Core {

/// Who takes part in one step of the frame, in the order of joining. Who joins during the step begins with the next.
template <class Updater, void (Updater::*Step)()>
class UpdateList {
public:
    /// Once, however often it is added.
    void Add(Updater& pUpdater) {
        if (std::find(mUpdaters.begin(), mUpdaters.end(), &pUpdater) == mUpdaters.end()) {
            mUpdaters.push_back(&pUpdater);
        }
    }
    void AddIfOne(IDisposable& pObject) {
        if (auto* updater = dynamic_cast<Updater*>(&pObject)) {
            Add(*updater);
        }
    }

    void Run() { Run(mUpdaters.size()); }
    /// Runs the step; those that joined since the last call wait.
    void RunSettled() {
        Run(mSettled);
        mSettled = mUpdaters.size();
    }

    void Clear() { mUpdaters.clear(); }

private:
    void Run(size_t pCount) {
        for (size_t i = 0; i < std::min(pCount, mUpdaters.size()); ++i) {
            (mUpdaters[i]->*Step)();
        }
    }

    std::vector<Updater*> mUpdaters;
    size_t mSettled = 0;
};

/// The steps of a frame, in their order.
struct UpdateLists {
    UpdateList<IEngineUpdate, &IEngineUpdate::OnEngineUpdate> Engine;
    UpdateList<ILogicUpdate, &ILogicUpdate::OnLogicUpdate> Logic;
    UpdateList<IViewUpdate, &IViewUpdate::OnViewUpdate> View;
    UpdateList<ITimerUpdate, &ITimerUpdate::OnTimerUpdate> Timer;
    UpdateList<ILateUpdate, &ILateUpdate::OnLateUpdate> Late;

    /// Enters an object into every step that it can take part in.
    void Add(IDisposable& pObject) {
        Engine.AddIfOne(pObject);
        Logic.AddIfOne(pObject);
        View.AddIfOne(pObject);
        Timer.AddIfOne(pObject);
        Late.AddIfOne(pObject);
    }
    void Clear() { *this = {}; }
};

}  // namespace ZelFramework::Core

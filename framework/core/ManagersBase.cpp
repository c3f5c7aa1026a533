/*
 * Starts a group of managers together and reports the group as ready once each of them has set its
 * own InitDone. Init() does not wait: it leaves a condition with the global async service, which
 * must exist by then, and the callback sets InitDone of the group. Dispose() ends the managers in
 * the order that the subclass chooses and then forgets them; the pointers are not owned.
 */
#include "framework/core/ManagersBase.h"

#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"

#include <algorithm>

namespace ZelFramework::Core {

void ManagersBase::Init() {
    if (HasInit) {
        return;
    }
    // Set before the loop, so that a call of Init() from within a manager's start does not start
    // them all again.
    HasInit = true;
    for (IManager* manager : mMgrs) {
        manager->Init();
    }
    auto allDone = [this] {
        // True for an empty list, so a group without managers becomes ready as well.
        return std::all_of(mMgrs.begin(), mMgrs.end(), [](IManager* pManager) { return pManager->InitDone; });
    };
    ZelDriver::GlobalAsyncSvc->CreateAsyncOperatorOnUpdate().Until(allDone).Execute(true, [this] { InitDone = true; });
}

void ManagersBase::Dispose() {
    // EndOrder() gets a copy of the list, so a subclass can rearrange it freely; without an
    // override the managers end in the order of their start.
    for (IManager* manager : EndOrder(mMgrs)) {
        manager->Dispose();
    }
    // The subclass cleans up after its managers have ended. HasInit stays set, so a later Init()
    // does nothing.
    Internal_Dispose();
    mMgrs.clear();
}

}  // namespace ZelFramework::Core

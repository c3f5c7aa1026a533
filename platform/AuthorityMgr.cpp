/*
 * Runs the start-up tasks one after another, each beginning when the one before calls its next,
 * and then calls the completion once. The notification request stands outside this queue.
 */
#include "platform/AuthorityMgr.h"

#include "engine/core/Settings.h"
#include "framework/logging/HLog.h"
#include "platform/FacebookMgr.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/PrivacyDialog.h"
#include "platform/SDKMgr.h"

#include <utility>

namespace Tolvar {

void AuthorityMgr::OnInt(Action pCompleted) {
    mCompleted = std::move(pCompleted);
    SDKMgr::StartService("NativeNotificationsManager", [] {
        Veyra::NativeNotifications::NativeNotificationsManager::Instance().OnRequestNotification();
    });
    if (Engine::Settings::Get().GetInt("ShowPrivacyDialog")) {
        // Put in front, so the dialog precedes tasks registered before OnInt; Facebook comes after
        // them.
        mTasks.push_front(&NativePrivacyDialogMgr::OnShow);
    }
    RegisterTask(&FacebookMgr::OnInitByAuthority);
    ExecuteNext();
}

void AuthorityMgr::RegisterTask(TaskHandler pTask) {
    if (pTask) {
        mTasks.push_back(std::move(pTask));
    }
}

void AuthorityMgr::ExecuteNext() {
    if (mTasks.empty()) {
        if (const Action completed = std::exchange(mCompleted, nullptr)) {
            completed();
        }
        return;
    }
    const TaskHandler task = std::move(mTasks.front());
    mTasks.pop_front();
    // All copies of next share the flag, so a second call, or a throw after the first, cannot
    // start another task. A task that neither calls it nor throws holds up the rest.
    const Action next = [this, isDone = std::make_shared<bool>()] {
        if (!std::exchange(*isDone, true)) {
            ExecuteNext();
        }
    };
    try {
        task(next);
    } catch (const std::exception& error) {
        ZelFramework::HLog::Error("======> AuthorityMgr ExecuteNext InvalidOperationException {0}", error.what());
        next();
    }
}

}  // namespace Tolvar

/*
 * Changes the scene while a progress value runs from 0 to 1, and fetches a scene's packages with a
 * progress of their own. LoadScene moves the bar to a first mark, opens the scene, starts the
 * caller's command and waits for it, then publishes 1 and returns whether the scene opened.
 * MoveBar paces the bar for the two modes that show it moving; with Immediately, listeners get
 * just the 0 and the 1. The names of loaded scenes gather in mLoaded until Dispose.
 */
#include "resources/SceneMgr.h"

#include "engine/assets/Packages.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "resources/AssetNames.h"
#include "telemetry/launch/LaunchTrackerMgr.h"

#include <algorithm>

using Engine::Task;

namespace ZelFramework::Core {

void SceneMgr::Init() {
    if (!HasInit) {
        const Tolvar::LaunchTrackerMgr::Stage stage(Tolvar::LaunchTrackerStage::InitSceneMgr);
        HasInit = InitDone = true;
    }
}

void SceneMgr::TellProgress() const {
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_SceneLoadProgress, mProgress);
}

// Adds 0.08 for every 0.04 seconds of real time, so a full bar takes about half a second when
// nothing holds it up. pDone is asked only once pMark is reached. pMark must not lie above pMost,
// or the loop has no end.
Task<> SceneMgr::MoveBar(float pMark, float pMost, std::function<bool()> pDone) {
    double due = Engine::Clock::RealTime();
    for (bool over = false; !over;) {
        // Several steps in a slow frame.
        for (; due <= Engine::Clock::RealTime(); due += 0.04) {
            mProgress = std::min(mProgress + 0.08f, pMost);
            TellProgress();
            over = over || (mProgress >= pMark && pDone());
        }
        if (!over) {
            co_await Engine::NextFrame();
        }
    }
}

Task<bool> SceneMgr::LoadScene(std::string pKey, SceneLoading pHow, Command pCommand) {
    const std::string address = assetpack::GetAssetPathByName(pKey);
    const auto always = [] { return true; };
    mProgress = 0;

    // Held until the scene has been made of it.
    std::shared_ptr<Engine::AssetRequest> request;
    if (pHow == SceneLoading::Immediately) {
        TellProgress();
    } else if (pHow == SceneLoading::Sync) {
        co_await MoveBar(0.29f, 1, always);
    } else {
        request = Engine::Assets::Request<Engine::Template>(address);
        const auto loaded = [&] { return request->Done(); };
        // Mark and cap are the same number, so the bar runs 0.08, 0.16, 0.24, 0.29 and stands
        // there until the template is loaded.
        co_await MoveBar(0.29f, 0.29f, loaded);
    }
    const bool opened = Engine::Scene::Load(address) != nullptr;
    if (opened) {
        mLoaded.insert(pKey);
    } else {
        Engine::Log::Error("There is no scene " + pKey);
    }

    Task<> command;
    if (pCommand) {
        command = pCommand(pKey);
    }
    const auto inOrder = [&] { return command.Done(); };
    if (pHow == SceneLoading::Immediately) {
        co_await Engine::Until(inOrder);
    } else if (pHow == SceneLoading::Sync) {
        co_await MoveBar(0.99f, 0.99f, inOrder);
    } else {
        co_await MoveBar(0.69f, 0.69f, inOrder);
        co_await MoveBar(0.99f, 1, always);
    }
    // An exception from the command surfaces here. It is logged and kept from the caller, so the
    // closing 1 is still published.
    try {
        if (pCommand) {
            command.Result();
        }
    } catch (...) {
        Engine::Log::CurrentException("The command of scene " + pKey);
    }
    mProgress = 1;
    TellProgress();
    co_return opened;
}

int64_t SceneMgr::GetSceneSize(const std::string& pKey) {
    const std::string addresses[] = {assetpack::GetAssetPathByName(pKey)};
    return Engine::Packages::PlanAssets(Engine::Packages::Current(), addresses).Bytes;
}

Task<bool> SceneMgr::DownloadScene(std::string pKey) {
    const std::string addresses[] = {assetpack::GetAssetPathByName(pKey)};
    const auto plan = Engine::Packages::PlanAssets(Engine::Packages::Current(), addresses);
    // Nothing to fetch counts as success, and no progress event is sent.
    if (plan.Bytes == 0) {
        co_return true;
    }
    const std::shared_ptr<Engine::Download> download = Engine::Packages::Begin(plan, 0);
    while (!download->Done()) {
        co_await Engine::UnscaledSeconds(0.05);
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_SceneDownloadProgress, download->Progress());
    }
    co_return download->Succeeded();
}

}  // namespace ZelFramework::Core

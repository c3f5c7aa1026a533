#include "engine/assets/Assets.h"
#include "engine/assets/Packages.h"
#include "engine/core/Application.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "game/CameraMgr.h"
#include "game/GameDriver.h"
#include "game/GameRoot.h"
#include "game/HotUpdateRecords.h"
#include "game/Managers.h"
#include "game/ReGengXinController.h"
#include "game/states/States.h"
#include "ids/GlobalEvent.h"
#include "lua/LuaMgr.h"
#include "lua_ui/localization/QsLanguageSourceRuntimeLoader.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "platform/HttpUtil.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "resources/hotupdate/AssetPackManager.h"
#include "telemetry/launch/LaunchTrackerMgr.h"

#include <atomic>

using Engine::Task;
using ZelFramework::Core::ZelDriver;
using ZelFW::HotUpdateOutcome;

namespace Tolvar {
namespace {

/// Brings the content up to date, then loads the scene of the game and has the driver start everything else. Without a
/// network, and whenever an update that nobody has to have fails, the game goes on with what it has.
class ReGengXinState : public GameStateBase {
public:
    ReGengXinState() : GameStateBase(GameState::ReGengXin, {GameFsmKey::IsReGengXin}) {}

private:
    void OnEnter(Controller&) override {
        LaunchTrackerMgr::Mark(LaunchTrackerStage::ReGengXin, LaunchTrackerStageType::Start);
        QsLanguageSourceRuntimeLoader::SetLocLanguage(Engine::Device::Get().Language);
        CameraMgr::OnGameInit();
        mRoutines.Start(ProcessReGengXin());
    }
    void DoOnExit(Controller&) override {
        ZelFramework::HLog::Info("此处进行ReGengXin的清理工作");
        LaunchTrackerMgr::Mark(LaunchTrackerStage::ReGengXin, LaunchTrackerStageType::End);
    }

    Task<> ProcessReGengXin() {
        ReGengXinController::Open();
        bool mayPlay = true;
        try {
            mayPlay = co_await Update();
        } catch (const std::exception& error) {
            Engine::Log::Error(std::string("======> Regengxin ") + error.what());
        }
        if (!mayPlay) {
            co_return;
        }
        const ZelFW::PackageVersionInfoStorage& versions = GameRoot::Instance().Versions();
        const bool isDownloaded = ZelFW::PackageVersionInfoStorage::TryContent();
        Services::SetContentVersion((isDownloaded ? versions.Current() : versions.BuiltIn()).ReGengXinVersion);
        if (isDownloaded) {
            mTrial.Start(Watch());
        }
        LaunchTrackerMgr::Mark(LaunchTrackerStage::LoadLogin, LaunchTrackerStageType::Start);
        ReGengXinController::Open().ShowLoading(true);
        bool loaded = false;
        while (!loaded) {
            loaded = Engine::Scene::Load("scenes/login.json") != nullptr;
            if (!loaded && isDownloaded) {
                co_return GiveUp();
            }
            const bool again = loaded || co_await ReGengXinController::Open().OnDownloadFailed();
            if (!again) {
                Engine::Application::Get().QuitRequested = true;
                co_return;
            }
        }
        CameraMgr::OnGameInit();
        ReGengXinController::Open().ShowLoading();
        co_await Engine::Frames(5);
        LaunchTrackerMgr::Mark(LaunchTrackerStage::LoadLogin, LaunchTrackerStageType::End);
        LaunchTrackerMgr::Mark(LaunchTrackerStage::InitFramework, LaunchTrackerStageType::Start);
        ZelFramework::HLog::Info("======> InitModules  Loading 10%");
        LuaMgr::OnStartFailed = [this](const std::string&) { GiveUp(); };
        GameRoot::Instance().Driver().InitModules([] {
            if (!Managers::Lua->HasInit) {
                return;  // the scripts have failed
            }
            LaunchTrackerMgr::Mark(LaunchTrackerStage::InitFramework, LaunchTrackerStageType::End);
            ZelFramework::HLog::Info("======> AfterFrameworkInitDone  Loading 12%");
            GameRoot::Instance().AfterFrameworkInitDone();
            ZelDriver::GlobalEventSvc->Publish(ZelFramework::GlobalEvent::Global_GoGameInitFromReGengXinState);
        });
    }

    /// Downloaded content works when the hall has been there for a moment. An error alone may be harmless, and a slow
    /// phone takes its time; an error and then no hall for 600 frames means that there will be none. (A good start takes
    /// some ten.)
    static Task<bool> HallWorks() {
        const auto hasError = std::make_shared<std::atomic<bool>>(false);
        const int listener = Engine::Log::AddListener([hasError](const Engine::LogEntry& pEntry) {
            if (pEntry.Level >= Engine::LogLevel::Error) {
                *hasError = true;
            }
        });
        const Engine::AtEnd quiet([listener] { Engine::Log::RemoveListener(listener); });
        for (int patience = 600; !Managers::LuaUI || Managers::LuaUI->HasWorked("GameHall") != true;
             patience -= *hasError) {
            if (patience == 0) {
                co_return false;
            }
            co_await Engine::NextFrame();
        }
        const Engine::AtEnd accept(ZelFW::PackageVersionInfoStorage::AcceptContent);  // also when the player leaves now
        co_await Engine::Frames(60);
        co_return true;
    }

    /// A level whose window does not work cannot be left, and the next start would go on with it. So the first opening
    /// with new content belongs to the trial, also if it comes days later.
    Task<> Watch() {
        const bool hallWorks = co_await HallWorks();
        if (!hallWorks) {
            co_return GiveUp();
        }
        using Versions = ZelFW::PackageVersionInfoStorage;
        if (Versions::HasLevels()) {
            co_return;
        }
        while (!Managers::LuaUI->HasWorked("Level")) {
            co_await Engine::NextFrame();
        }
        *Managers::LuaUI->HasWorked("Level") ? Versions::AcceptLevels() : GiveUp();
    }

    /// Asks the player to start again, which then goes without the content that was downloaded.
    void GiveUp() {
        mTrial.StopAll();
        ZelFW::PackageVersionInfoStorage::RefuseContent(Engine::Packages::Current().Version);
        CameraMgr::OnGameInit();
        CameraMgr::Camera()->Depth = 1000;  // whatever is there already would cover the question
        CameraMgr::Canvas()->Order = 30'000;
        ReGengXinController::Open().OpenPopWndOnBasicPackageFirstLogin();
        // The interface that hears touches may never have come.
        ReGengXinController::Open().Owner().GetOrAdd<Engine::EventSystem>();
    }

    /// False when the game must not go on.
    static Task<bool> Update() {
        ZelFW::PackageVersionInfoStorage& versions = GameRoot::Instance().Versions();
        const auto settings = ZelFW::HotUpdateSettings::Load();
        assetpack::AssetPackManager::Instance().Probes = settings.GroupProbes;
        HttpUtil::TokenHosts = settings.TokenHosts;
        HttpUtil::AllowsPlainHttp = GameFacts::Get().IsDevelopment;
        const Engine::Reachability network = co_await ZelFW::ReGengXinSystem::GetNetStatusAsync(2, 0.1f);
        static constexpr const char* Names[] = {"NoNet", "Net", "Wifi"};
        ZelFramework::HLog::Info("======> Regengxin   Net status：{0}", Names[static_cast<size_t>(network)]);
        if (network == Engine::Reachability::None) {
            SDKMgr::HotRecord("1,0");
            co_await Engine::Packages::Verify();
            co_await versions.UpdateCurrent(ReGengXinController::Open());
            ZelFW::ReGengXinSystem::URLRedirect(versions.Current());  // for groups, once there is a network
            co_return true;
        }
        SDKMgr::HotRecord("1,1");
        HotUpdateRecords records(ReGengXinController::Open());
        ZelFW::ReGengXinSystem system(versions, settings, records);
        const HotUpdateOutcome outcome = co_await system.Run();
        records.Ended(outcome);
        if (outcome == HotUpdateOutcome::UpdateComplete) {
            SDKMgr::EventRecordAmpAndIAS(
                {"ReGengXinSuccess", {{"ReGengXinVersion", versions.Current().ReGengXinVersion}}});
        }
        switch (outcome) {
            case HotUpdateOutcome::BigUpdate:
                co_await Engine::Seconds(0.1);
                Engine::Application::Get().OpenUrl(settings.StorePage);
                co_return false;
            case HotUpdateOutcome::RejectUpdate:
            case HotUpdateOutcome::RejectUpdateOnDownloadFailed:
                Engine::Application::Get().QuitRequested = true;
                co_return false;
            default: co_return true;
        }
    }

    Engine::Routines mRoutines, mTrial;
};

}  // namespace

std::unique_ptr<GameStateBase> MakeReGengXinState() {
    return std::make_unique<ReGengXinState>();
}

}  // namespace Tolvar

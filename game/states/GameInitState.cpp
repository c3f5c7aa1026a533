/*
 * Prepares the game between the start window and the hall. OnEnter does the quick synchronous
 * setup, opens "Login" and starts Init, a coroutine that creates the board, waits for land data
 * and shaders, fills the pools and reports progress to the scripts. The managers must exist before
 * this state is entered. Leaving the state only marks the end of the stage: the change itself is
 * not requested here.
 */
#include "engine/assets/Assets.h"
#include "engine/core/Settings.h"
#include "engine/render/Material.h"
#include "framework/core/ZelDriver.h"
#include "framework/device/DeviceInfoUtil.h"
#include "framework/events/EventService.h"
#include "game/CameraMgr.h"
#include "game/Managers.h"
#include "game/ReGengXinController.h"
#include "game/states/States.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "lua_ui/localization/LanguageSource.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "platform/SDKMgr.h"
#include "resources/IResService.h"
#include "resources/PoolService.h"
#include "telemetry/launch/LaunchTrackerMgr.h"
#include "world/buildings/LightSystemSetting.h"

using Engine::Task;
using ZeduvuRadur::PoolService;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

/// Shows the window "Login" and gets everything ready that the hall and the first level need. It is over when the
/// scripts say so, which they do last.
class GameInitState : public GameStateBase {
public:
    GameInitState() : GameStateBase(GameState::GameInit, {GameFsmKey::IsGoInit}) {}

private:
    void OnEnter(Controller&) override {
        LaunchTrackerMgr::Mark(LaunchTrackerStage::GameInit, LaunchTrackerStageType::Start);
        EliminateModule::Instance().InitGameConfig(*Managers::Scheme);
        Guide::GuideModule::Instance()->RefreshGuideTasks(Managers::ABTest->Copy());
        // The comparison relies on the order of the enum: the light system is allowed for values
        // that come before Low.
        LightSystemSetting::IsAllowed =
            GameFacts::Get().Quality.GetQualityTypeWithMemory() < ZelFramework::PerformanceScaler::QualityType::Low;
        ZelFramework::DeviceInfoUtil::SetFrameRateAdapter();
        CameraMgr::OnGameInit();
        Managers::LuaUI->OpenWindowSyncSafe("Login");
        mRoutines.Start(Init());
    }

    void DoOnExit(Controller&) override {
        LaunchTrackerMgr::Mark(LaunchTrackerStage::GameInit, LaunchTrackerStageType::End);
    }

    Task<> Init() {
        const std::string loading = Localization::Translate("EnvironmentLoading");
        PublishProgress(loading, 0, 0);
        {
            // The extra block limits this stage to creating the board and the progress report
            // after it.
            const LaunchTrackerMgr::Stage stage(LaunchTrackerStage::GameInitEscInit);
            EliminateModule::Instance().CreateBoard();
            PublishProgress(loading, 0.2f, 0.15f);
        }
        PublishProgress(loading, 0, 0.8f);
        bool hasLandData = false;
        // Started before the shaders so that both can proceed together. The callback writes to a
        // local of this coroutine, so the frame must stay alive until it has been called. If it
        // comes while shaders still warm up, the flag is already set when the wait below begins.
        Managers::Lua->OnLandDataDownLoadInit([&] { hasLandData = true; }, 0.8f, 0.19f);
        co_await InitShader();
        co_await Engine::Until([&] { return hasLandData; });

        co_await InitPools();
        PublishProgress(loading, 0.75f, 0.7f);
        PublishProgress(loading, 0.8f, 0.75f);
        Managers::LuaUI->PreloadWindowSync("Level");
        PublishProgress(loading, 1, 0.8f);
        PublishProgress(Localization::Translate("LoadingComplete"), 1, 1);
        // The start window goes only after the last progress report, when the pools are filled and
        // "Level" is preloaded.
        ReGengXinController::TryClose();
        CameraMgr::OnSetLogoState(false);
        CameraMgr::OnGameInitComplete();
    }

    /// The bar of the scripts gets the text, and numbers of which the first two reach 1 together in the end.
    static void PublishProgress(const std::string& pText, float pFirst, float pSecond) {
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_InitProgress, pText,
                                           LuaMgr::ToValue(std::vector<float>{pFirst, pSecond, 1}));
    }

    /// One a frame, and only when the shaders are not those of the last start.
    static Task<> InitShader() {
        const LaunchTrackerMgr::Stage stage(LaunchTrackerStage::GameInitInitShader);
        Engine::ShaderVariants* variants = ZelDriver::GlobalResSvc->InitShader();
        Engine::Settings& settings = Engine::Settings::Get();
        // Only the number of variants is compared. With 120 stored and 120 present the warm-up is
        // skipped; with 121 present all of them are gone through again. Having no variants ends it
        // too.
        if (!variants || settings.GetInt("IsShaderCached") == variants->Count()) {
            co_return;
        }
        while (variants->WarmUpNext()) {
            co_await Engine::NextFrame();
        }
        // Stored after the last variant, so a start that is broken off midway warms them up again
        // next time.
        settings.SetInt("IsShaderCached", variants->Count());
    }

    static Task<> InitPools() {
        // Lifts the loading limits for as long as this object lives. The member saves the old
        // limits before the constructor's body replaces them, and the destructor puts them back
        // however the coroutine ends. The scheduler is shared, so other loads during the wait run
        // under these limits too.
        struct Unlimited {
            Engine::Assets::Limits Usual = Engine::Assets::Scheduler;
            Unlimited() { Engine::Assets::Scheduler = {.MaxRequests = 100, .TimeSlice = 1, .Slicing = false}; }
            ~Unlimited() { Engine::Assets::Scheduler = Usual; }
        } unlimited;
        const LaunchTrackerMgr::Stage stage(LaunchTrackerStage::GameInitPoolInit);
        SDKMgr::EventRecord({"GameInitStatePoolInit"});
        PoolService::Instance()->Init();
        co_await PoolService::Instance()->PreloadAll(0, 999, 100);
        // Lowered only once the preload is over, so it does not slow that down; HallState sets 40
        // when the hall is entered.
        PoolService::Instance()->LimitAsyncLoadQueue(5);
        EliminateModule::Instance().PrewarmPools(EliminateModule::Instance().GetLevel());
        CameraMgr::LoadBgTexture(EliminateModule::Instance().Scenes->GetBgPath());
    }

    Engine::Routines mRoutines;
};

}  // namespace

std::unique_ptr<GameStateBase> MakeGameInitState() {
    return std::make_unique<GameInitState>();
}

}  // namespace Tolvar

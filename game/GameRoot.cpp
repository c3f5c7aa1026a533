/*
 * Ties the game to the engine's life: the component sets up global facts and services on waking,
 * starts the driver and the game states, runs the parts of each frame in a fixed order, and takes
 * things down on quitting. RegisterGame makes components known by name and connects modules
 * through callbacks. Facts read from the component's own fields are copied into GameFacts, which
 * the rest of the game reads. Until AfterFrameworkInitDone, the board's part of each frame is left
 * out.
 */
#include "game/GameRoot.h"

#include "audio/AudioConst.h"
#include "audio/AudioController.h"
#include "audio/haptics/QsVibratorManager.h"
#include "board/view/ParticleComps.h"
#include "config/SchemeMgr.h"
#include "config/tables/Activities.h"
#include "config/tables/Levels.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"
#include "framework/core/HConst.h"
#include "framework/events/EventService.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/QsRSASignatureUtil.h"
#include "game/Bindings.h"
#include "game/GameDriver.h"
#include "game/GameStateController.h"
#include "game/Managers.h"
#include "game/ReGengXinController.h"
#include "game/states/States.h"
#include "guide/Bindings.h"
#include "ids/GlobalEvent.h"
#include "ids/Layers.h"
#include "level/Bindings.h"
#include "level/EliminateModule.h"
#include "level/PlayerIdentity.h"
#include "lua/LuaMgr.h"
#include "lua_ui/Bindings.h"
#include "lua_ui/localization/QsLanguageSourceRuntimeLoader.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "minigames/Bindings.h"
#include "platform/AdjustMgr.h"
#include "platform/DeveloperSettings.h"
#include "platform/FacebookMgr.h"
#include "platform/FirebaseCloudMessage.h"
#include "platform/IAPManager.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "presentation/Bindings.h"
#include "presentation/rewards/RewardAnimController.h"
#include "resources/IResService.h"
#include "resources/ObjectGoStateRecord.h"
#include "resources/ObjectPoolItemReset.h"
#include "resources/PoolService.h"
#include "telemetry/launch/LaunchTrackerMgr.h"
#include "telemetry/logcollect/StorageSpaceManager.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "ui/Feedback.h"
#include "widgets/Bindings.h"
#include "widgets/dialogs/TipsUtil.h"
#include "world/Bindings.h"
#include "world/map/BuildMapMgr.h"

using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;
using ZelFramework::HEnum::SchemeType;
using ZelFramework::Scheme::Level1Scheme;

namespace Tolvar {
namespace {

/// Runs a part of the frame, and tells how long it took.
template <class Run>
void Step(const char* pName, Run&& pRun) {
    // Without a listener the part runs untimed, so measuring costs nothing unless somebody wants
    // it.
    if (GameRoot::OnStep.Empty()) {
        pRun();
        return;
    }
    const auto begin = std::chrono::steady_clock::now();
    pRun();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
    GameRoot::OnStep(pName, time.count());
}

}  // namespace

// Defined here, where GameDriver and GameStateController are complete types, as the unique_ptr
// members need in order to delete them.
GameRoot::GameRoot() = default;
GameRoot::~GameRoot() = default;

void GameRoot::Describe(Engine::Fields& pFields) {
    pFields("eliminateMode", mFacts.EliminateMode);
    pFields("appFrame", mFacts.AppFrame);
    pFields("maxLevel", mFacts.MaxLevel);
    pFields("isEnableDDA", mFacts.IsEnableDDA);
    pFields("isSingleClickMode", mFacts.IsSingleClickMode);
    pFields("enableView", mFacts.EnableView);
    pFields("enablePCPackageInEditor", mFacts.EnablePCPackageInEditor);
    pFields("enableRecordDataStates", mFacts.EnableRecordDataStates);
    pFields("quality", mFacts.Quality);
    // A frame rate of 0 or less is reported when the fields are read, before OnWake hands it on as
    // the application's frame count.
    pFields.Check(mFacts.AppFrame > 0, "needs a frame rate above 0");
}

void GameRoot::OnWake() {
    LaunchTrackerMgr::Init();
    LaunchTrackerMgr::Mark(LaunchTrackerStage::GameLaunch, LaunchTrackerStageType::Start);
    SetInstance(*this);
    Owner().KeepAcrossScenes();
    // The listener's token is kept so that OnQuit can remove it again.
    mLowMemoryListener = Engine::Application::Get().LowMemory.Add([] {
        const Engine::Device& device = Engine::Device::Get();
        HLog::Warning("memory not enough totalMem:{0} appMem:{1}", device.SystemMemoryMb, device.ResidentMemoryMb());
    });
    mVersions = std::make_unique<ZelFW::PackageVersionInfoStorage>();
    // Copies the component's facts over the global ones, and facts then refers to the global
    // object: what is set below does not go back into mFacts. The copy overwrites everything, so
    // Versions and IsDevelopment have to be set after it.
    GameFacts& facts = GameFacts::Get() = mFacts;
    facts.Versions = mVersions.get();
    facts.IsDevelopment = mVersions->BuiltIn().GameMode == ZelFW::BuildPackage::GameMode::Development;
    facts.Quality.UpdateQualityType();
    ZelFramework::ZLogTypeConfigSO::Instance().IsReleaseMode = !facts.IsDevelopment;
    Utils::QsRSASignatureUtil::LoadKeys();
    DeveloperSettings::OnRefreshGMDeviceStatus();
    ZelFramework::HConst::CommonConst::ApplicationFrameCount = facts.AppFrame;
    constexpr int PlayersServers = 2;
    // Both conditions must hold: a development build is not live even with the players' servers.
    // It is decided before the reporters start.
    Services::IsLive = !facts.IsDevelopment && mVersions->BuiltIn().NetType == PlayersServers;
    Services::Get().StartReporters();
    // Just a hook: the player's saved text is read and written into the given folder when an
    // upload collects its files.
    Tq::TqFileUploadLogic::Instance().CollectSaves = [](const std::filesystem::path& pFolder) {
        Engine::WriteFile(pFolder / "Player.json", Engine::Settings::Get().GetText("Player"));
    };
}

void GameRoot::OnStart() {
    LaunchTrackerMgr::Mark(LaunchTrackerStage::GameLaunch, LaunchTrackerStageType::End);
    const bool isUnlimited = GameFacts::Get().EliminateMode == Eliminate::EliminateMode::Logic30_ViewNoLimit;
    if (isUnlimited) {
        // The mode without limit raises the target rate to 180, and the driver is told the
        // opposite of the same flag below.
        Engine::Clock::SetTargetFrameRate(180);
    }
    mDriver = std::make_unique<GameDriver>(!isUnlimited);
    mDriver->Init();
    mGameStateCtrl = std::make_unique<GameStateController>(MakeGameStates());
    LaunchTrackerMgr::Mark(LaunchTrackerStage::SDK, LaunchTrackerStageType::Start);
    // Compares by the order of GameState, so the hall and every state listed after it count as
    // ready. A new state must be placed with this in mind.
    Veyra::Store::IAPManager::IsGameReady = [] { return GameFacts::Get().State >= GameState::Hall; };
    AdjustMgr::GetUid = &PlayerIdentity::GetUid;
    if (Engine::Display::HasWindow()) {
        PrivacyDialog::Use(std::make_unique<ConsentWindow>());  // without one, nobody could answer
    }
    // The SDK may answer after this object is gone, so the callback holds a handle and tests it
    // before touching the driver. The launch stage is marked as ended in either case.
    SDKMgr::OnInt([self = Engine::Handle<GameRoot>(this)] {
        LaunchTrackerMgr::Mark(LaunchTrackerStage::SDK, LaunchTrackerStageType::End);
        if (self) {
            self->mDriver->InitAssetPack(
                [] { ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_GoReGengXinState); }, false);
        }
    });
}

// Each step sees what the earlier ones did in the same frame: what scripts publish changes the state at once.
void GameRoot::OnUpdate() {
    const float time = Engine::Clock::DeltaTime();
    TellIfSavingFails();
    // Null until the framework is ready. The logic and input parts are then skipped, while
    // managers and game states run from the start, since they bring the framework up.
    EliminateModule* board = mFrameworkInitDone ? &EliminateModule::Instance() : nullptr;
    if (board) {
        Step("Logic", [&] {
            mDriver->LogicUpdate();
            board->UpdateLogic(time);
        });
    }
    Step("Managers", [&] { mDriver->ViewUpdate(time); });
    Step("GameState", [&] { mGameStateCtrl->Update(); });
    if (board) {
        Step("Input", [&] {
            const double now = Engine::Clock::UnscaledTime();
            // The time test comes last but guards the whole action: after a press at 10.0 seconds,
            // others are ignored until 10.5. Unscaled time keeps this half second real when the
            // game's speed is changed.
            if (Managers::LuaUI && Engine::Input::KeyDown(Engine::Key::Escape) && now >= mNextBack) {
                mNextBack = now + 0.5;  // whoever is quicker has not seen what comes next, and may lose a heart there
                Managers::LuaUI->GoBack();
            }
            board->UpdateInput();
            Eliminate::RewardAnimController::Instance().OnEngineUpdate();
            TipsUtil::ProcessTipsQue();
            board->UpdateSuccess();
        });
    }
}

/// Once, until the disk has taken something again.
void GameRoot::TellIfSavingFails() {
    if (GameFacts::Get().State < GameState::Hall) {
        return;  // nobody could read it yet
    }
    const bool fails = Engine::Settings::Get().HasFailed();
    // Exchange stores the new state and returns the old one, so the tip appears on the change from
    // working to failing. Failing twice in a row stays silent, and a success in between arms it
    // again.
    if (!std::exchange(mKnowsThatSavingFails, fails) && fails) {
        TipsUtil::Show(Localization::Translate("SavingFails"));
    }
}

void GameRoot::OnLateUpdate() {
    if (mFrameworkInitDone) {
        Step("View", [] { EliminateModule::Instance().UpdateView(Engine::Clock::DeltaTime()); });
    }
}

void GameRoot::OnPause(bool pPaused) {
    SDKMgr::EventRecord({"ApplicationPause"});
    FacebookMgr::OnApplicationPause(pPaused);
    FirebaseCloudMessage::Instance().OnApplicationPause(pPaused);
    Veyra::NativeNotifications::NativeNotificationsManager::Instance().OnPause(pPaused);
    // A pause can arrive before the managers exist.
    if (Managers::Lua) {
        Managers::Lua->OnApplicationPause(pPaused);
    }
    Engine::Settings::Get().Flush();  // nobody knows whether a paused game goes on; who is back may have made room
}

void GameRoot::OnQuit() {
    Eliminate::RewardAnimController::ResetStatic();
    TipsUtil::Clear();
    SDKMgr::EventRecord({"ApplicationQuit"});
    Engine::Application::Get().LowMemory.Remove(mLowMemoryListener);
    // The states go before the driver, whose disposal closes the script environment, and the pools
    // go last. Keep this order: states and scripts may still use what comes after them.
    mGameStateCtrl = nullptr;
    GameFacts::Get().State = GameState::Default;
    if (mDriver) {  // it may end before it has begun
        mDriver->Dispose();
    }
    mPools = nullptr;
}

void GameRoot::LoadConfig() {
    ZeduvuRadur::PoolDefinitionCollection definitions;
    const std::string name = "PoolDefinitions.json";
    // Without the file an empty object is read, so the definitions keep their defaults and the
    // pools are still created.
    const Engine::DataFile file(ZelFramework::Core::IResService::LoadText(name).value_or("{}"), name);
    Engine::Fields::Read(file.Root(), definitions);
    // One number scales both how many objects are preloaded and how many are kept free; the other
    // scales how long idle ones last.
    const auto [count, life] = GameFacts::Get().Quality.GetPoolAdapter();
    mPools = std::make_unique<ZeduvuRadur::PoolService>(
        std::move(definitions), ZeduvuRadur::PoolAdapter{.preloadScale = count, .freeScale = count, .idleScale = life},
        ZeduvuRadur::PoolGameFacts{
            .CurrentLevel = [] { return EliminateModule::Exists() ? EliminateModule::Instance().CurLevel : 0; },
            .IsRestoringLevel =
                [] {
                    return EliminateModule::Exists() && EliminateModule::Instance().Recover &&
                           EliminateModule::Instance().Recover->IsRecover();
                },
            .CollectScriptGarbage =
                [] {
                    if (LuaMgr::LuaEnv) {
                        LuaMgr::LuaEnv->Collect();
                    }
                }});
}

void GameRoot::AfterFrameworkInitDone() {
    mFrameworkInitDone = true;
    // A MaxLevel of 0 means that the table decides: with 300 rows it becomes 300, without a table
    // 1. Another configured value stands. The reference writes straight into GameFacts.
    if (int& last = GameFacts::Get().MaxLevel; last == 0) {
        const auto* levels = Managers::Scheme->GetScheme<Level1Scheme>(SchemeType::Level1);
        last = levels ? static_cast<int>(levels->Level1List.size()) : 1;
    }
    Veyra::NativeNotifications::NativeNotificationsManager::Instance().CapsOfTable = [] {
        std::map<std::string, int> caps;
        using ZelFramework::Scheme::PushScheme;
        if (const auto* pushes = Managers::Scheme->GetScheme<PushScheme>(ZelFramework::HEnum::SchemeType::Push)) {
            for (const auto& push : pushes->PushList) {
                // If a type occurs in several rows, the last one counts. Without the table the map
                // stays empty.
                caps[std::string(push.PushType)] = push.PushTimes;
            }
        }
        return caps;
    };
    QsLanguageSourceRuntimeLoader::LoadCurrentLanguageAllInOneTermPack();
}

// Names and components are registered before anything is created from them by name. Most calls
// here just store functions; the singletons inside the lambdas are reached when those are called.
void RegisterGame() {
    for (const auto& [layer, name] : ZelFramework::HConst::LayerNames) {
        Engine::Layers::Name(layer, name);
    }
    Engine::RegisterAnimation();
    Engine::RegisterUi();
    Eliminate::RegisterParticleComps();
    Guide::RegisterGuide();
    Engine::RegisterComponent<GameRoot>("GameRoot");
    Engine::RegisterComponent<Tq::StorageSpaceManager>("StorageSpaceManager");
    Engine::RegisterComponent<AdjustSettings>("AdjustSettings");
    Engine::RegisterComponent<ReGengXinController>("ReGengXinController");
    Engine::RegisterComponent<ZeduvuRadur::ObjectGoStateRecord>("ObjectGoStateRecord");
    Engine::RegisterComponent<Module::ObjectPool::ObjectPoolItemReset>("ObjectPoolItemReset");
    ZelFramework::Core::RegisterLuaUi();
    Tolvar::RegisterWidgets();
    RegisterWorld();
    RegisterPresentation();
    BindAudio();
    Feedback::Get().PlaySound = [](int pSound) { return AudioController::Instance().PlaySound(pSound); };
    Feedback::Get().StopSound = [](int pPlayId) { AudioController::Instance().StopPlay(pPlayId); };
    Feedback::Get().SoundLength = [](int pSound) {
        const SoundConfig* sound = AudioConst::GetSoundConfig(pSound);
        // An unknown sound has length 0, so callers can add it to a delay without a test.
        return sound ? sound->Length : 0;
    };
    Feedback::Get().IsMuted = [] { return AudioController::Instance().IsMuteSound; };
    Feedback::Get().PlayVibrate = [](VibrateType pType) { QsVibratorManager::Instance().PlayVibrate(pType); };
    Feedback::Get().HasBoard = [] { return Eliminate::EcsController::MainEnv() != nullptr; };
    RegisterMiniGames([] { return static_cast<int>(GameFacts::Get().Quality.currentQuality); });
    TipsUtil::GetWorldCamera = [] {
        // The map's camera is preferred while it is live; otherwise the main one serves, which may
        // be null in a scene without cameras.
        Engine::Camera* home = Build::BuildMapMgr::Instance().Camera();
        return home && home->Live() ? home : Engine::Camera::Main();
    };
    // The binders are handed over as functions, to be run on a script environment, and not called
    // here.
    LuaMgr::Offer(&BindLevels);
    LuaMgr::Offer(&BindGame);
}

}  // namespace Tolvar

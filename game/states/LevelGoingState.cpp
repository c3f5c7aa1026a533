/*
 * Runs a level from its first frame of loading until the player leaves it. Entering the state
 * starts a coroutine that warms the pools, puts up the background, loads the level, announces it
 * and at last lets the board's logic run. Leaving stops what is still running before the board is
 * torn down, and then either ends early for a restart or goes on to bring back what the hall had.
 * The same object serves one level after another, so mIsRestart is written on the way out and read
 * on the next way in.
 */
#include "audio/AudioController.h"
#include "audio/EliminateFMODAudioController.h"
#include "board/model/BoardEvents.h"
#include "board/pipeline/Boards.h"
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/view/BoardView.h"
#include "engine/animation/Tween.h"
#include "engine/async/Wait.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "game/CameraMgr.h"
#include "game/Managers.h"
#include "game/states/States.h"
#include "guide/GuideModule.h"
#include "guide/GuideView.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"
#include "level/ABTestMgr.h"
#include "level/DDAModule.h"
#include "level/EliminateActivityMgr.h"
#include "level/EliminateModule.h"
#include "level/LevelEnterAnim.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/level_success/LevelSuccessMgr.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "replay/record/OperationRecorderMgr.h"

using Engine::Task;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

namespace {

void Tell(int pEventId, const ZelFramework::Value& pParam1 = {}) {
    ZelDriver::GlobalEventSvc->PublishImmediately(pEventId, pParam1);
}

/// A level, from its building to its end. Building takes several frames; leaving it, or starting again, ends that where
/// it is.
class LevelGoingState : public GameStateBase {
public:
    LevelGoingState()
        : GameStateBase(GameState::LevelGoing,
                        {GameFsmKey::IsLevelStart, GameFsmKey::IsLevelRestart, GameFsmKey::IsBackToHall}) {}

private:
    // Handlers and recorder switches are set before the building coroutine is started, so that it
    // finds them in place whenever it first runs.
    void OnEnter(Controller& pMachine) override {
        auto& events = *ZelDriver::GlobalEventSvc;
        events.Subscribe<&LevelGoingState::OnShowLevelRewardView>(GlobalEvent::Global_OnShowLevelRewardView, *this);
        events.Subscribe<&LevelGoingState::OnLevelSuccess>(GlobalEvent::Global_EliLevelSuccess, *this);
        events.Subscribe<&LevelGoingState::OnChangeBg>(GlobalEvent::Global_ChangeBg, *this);
        events.Subscribe<&LevelGoingState::OnSelectMagic>(GlobalEvent::Global_EliChangeMagicSelectedState, *this);
        Module().SetGameRatio(1);
        using Params = std::shared_ptr<EliLevelParams>;
        // A copy, so the coroutine below keeps its own parameters whatever the blackboard holds by
        // the time it resumes.
        const EliLevelParams params = *pMachine.Blackboard.GetValue(GameFsmKey::LevelParams, Params());
        // The two switches are opposites here: a level that follows a record shows it again and
        // does not save another. ClearBoard turns both off.
        Module().Recorder->EnableReshow = FollowsRecord(params.ProcessMode);
        Module().Recorder->EnableSave = !FollowsRecord(params.ProcessMode);
        // On a restart DoOnExit has returned before restoring the frame rate or the tweens.
        // Reading the rate again would store the level's own rate as that of the hall.
        if (!mIsRestart) {
            mCacheFrameRate = Engine::Clock::TargetFrameRate();
            Engine::Clock::SetTargetFrameRate(GameFacts::Get().AppFrame);
            Engine::Tweens::PauseAll();  // those of the hall; the level's begin later
        }
        // The object is reused, so a success left over from an earlier level would keep DoOnExit
        // from closing the window of a level that was abandoned.
        mIsLevelSuccess = false;
        mRoutines.Start(EnterOrLeave(params, mIsRestart));
    }

    // Works in two parts: what every exit needs comes first, and what only the way to the hall
    // needs follows the early return. Some of it may have been done already by
    // ClearBeforeBackHallAsync, so those steps have to bear being run twice.
    void DoOnExit(Controller& pMachine) override {
        Managers::LuaUI->CutSoftly();
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
        // Comes before any clearing, since a coroutine that went on afterwards would build on a
        // board whose data has been released.
        mRoutines.StopAll();
        const bool isInShow = Module().Success->Abort();
        if (isInShow) {  // the window with the reward may still be on its way
            Managers::LuaUI->CloseWindow("LevelReward", false);
        }
        Module().Recover->OnLevelLeft();
        UIEffectPool::CleanLevelRes();
        Guide::GuideModule::Instance()->AbortAllGuideTask();
        if (Guide::GuideView* view = Guide::GuideModule::Instance()->View.Get()) {
            view->HideGridMask();  // a booster may still be selected
        }
        // Kept for the next OnEnter. Without an entry on the blackboard the exit counts as one to
        // the hall.
        mIsRestart = pMachine.Blackboard.GetValue(GameFsmKey::IsLevelRestart, false);
        ClearBoard();
        // A restart keeps the background, the level window, the cached frame rate and the paused
        // tweens, as the next OnEnter goes on with them.
        if (mIsRestart) {
            return;
        }
        ClearBg();
        PrepareNextLevel();
        EliminateFMODAudioController::Instance().UnloadAllRefZeroBanks();
        // A level given up halfway has mIsLevelSuccess false, so its window is closed here. After
        // a success it is closed here only if Abort has just cut the show short.
        if (!mIsLevelSuccess || isInShow) {  // else the show closes it
            Managers::LuaUI->CloseWindow("Level", false);
        }
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::EventLoadingfinish, "level2hall");
        RestoreFrameRate();
        Module().View->GetCameraController().InitCameraPos({0, 0, -20});
        Engine::Tweens::ResumeAll();
    }

    // With 30 cached and 60 running, this sets 30 and leaves -1 in the cache. A second call
    // without a new OnEnter then finds -1, logs the error and changes nothing.
    void RestoreFrameRate() {
        const int current = Engine::Clock::TargetFrameRate();
        const int saved = std::exchange(mCacheFrameRate, -1);
        if (saved < 1) {
            HLog::Error("[帧率设置] 帧率还原失败，缓存的帧率 : {0}, 当前帧率 : {1}", saved, current);
            return;
        }
        HLog::Info("[帧率设置] 退出关卡，帧率 : {0} => {1}", current, saved);
        Engine::Clock::SetTargetFrameRate(saved);
    }

    static EliminateModule& Module() { return EliminateModule::Instance(); }
    static EcsEnv& Env() { return *EcsController::MainEnv(); }

    // ---- In

    /// Whatever fails while a level is built, the player is not left in front of half of it.
    Task<> EnterOrLeave(EliLevelParams pParams, bool pIsRestart) {
        // The coroutine is started by OnEnter, which does not await it, so this is the last place
        // where its exceptions can be handled. Damaged level data is no exception: Enter deals
        // with that itself.
        try {
            co_await Enter(std::move(pParams), pIsRestart);
        } catch (...) {
            Engine::Log::CurrentException("building a level");
            Module().BackToGameHall();
        }
    }

    // The order matters: the background stands before the data is loaded, listeners are told
    // before the animation plays, and the logic is released last. Each co_await is a point at
    // which DoOnExit may end the whole sequence.
    Task<> Enter(EliLevelParams pParams, bool pIsRestart) {
        co_await ShowPlace(pParams.Level, pIsRestart);
        if (!co_await LevelDataInit(pParams)) {
            Module().BackToGameHall();
            co_return;
        }
        // Stays empty on a restart and in every mode but FirstIn; the level then begins without an
        // animation. It takes the "Level" window, so it can only be made after LevelDataInit has
        // opened it.
        std::optional<LevelEnterAnim> anim;
        if (pParams.ProcessMode == LevelProcessMode::FirstIn && !pIsRestart) {
            anim.emplace(Module().FlowConfig.EnterAnim, Managers::LuaUI->GetWindow("Level"),
                         &CameraMgr::Camera()->Owner());
        }
        const int pause = pIsRestart ? 3 : 2;
        co_await Engine::Frames(pause);
        TellInitCompleted(pParams, pIsRestart);
        if (!FollowsRecord(pParams.ProcessMode)) {
            // Runs beside this coroutine, so that a touch also counts while the animation below is
            // being awaited.
            mRoutines.Start(HurryWhenTouched());
        }
        if (anim) {
            co_await anim->Play();
            // Destroys the animation before play begins, rather than when the coroutine ends.
            anim.reset();
        }
        BeginPlay(pIsRestart);
        Engine::Call(pParams.OnCompleted);
    }

    /// The level's background comes in place of the hall, or of the last level.
    Task<> ShowPlace(int pLevel, bool pIsRestart) {
        EliminateModule& module = Module();
        ChooseBgm();
        module.PrewarmPools(pLevel);
        const std::function<bool()> isWarm = [&] { return !module.View->GetPool().CheckHasPoolWaitPrewarm(); };
        co_await Engine::Until(isWarm);  // as a rule since long ago
        // On a restart the windows stay up for now; TellInitCompleted closes them once the new
        // board stands.
        if (!pIsRestart) {
            Managers::LuaUI->CutSoftly();
            CloseWindows();
        }
        module.Scenes->InitScene(pLevel, Managers::ABTest->GetLevelScene(pLevel));
        LoadBg();
        Env().IsEnterFromOutside = !pIsRestart;
        // Undoes the switching off done by PrepareNextLevel.
        module.View->GetPool().SetPoolNodeActive(true);
        if (pIsRestart) {
            co_await Engine::Frames(2);
        } else {
            ZelDriver::GlobalEventSvc->Publish(ZelFramework::AutoTestEvent::ToInitState);
        }
    }

    /// The level stands: whoever adjusts, records or announces it hears so.
    void TellInitCompleted(const EliLevelParams& pParams, bool pIsRestart) const {
        EliminateModule& module = Module();
        EcsEnv& env = Env();
        Guide::GuideModule::Instance()->AbortAllGuideTask();  // what the hall was about to teach

        if (pIsRestart) {
            CloseWindows();
        }
        Tell(GlobalEvent::Global_OnLevelInitCompleted);
        DDAModule& difficulty = *DDAModule::Instance();
        // A replay takes over the difficulty state stored with the record, so that it runs under
        // the recorded conditions. Otherwise the current state is stored, for a later replay to
        // find.
        if (FollowsRecord(pParams.ProcessMode)) {
            difficulty.SetDDAState(module.Recorder->Data.EnableDDA, module.Recorder->Data.DDAIndex);
        } else {
            const auto state = difficulty.GetState();
            module.Recorder->SaveDDAData(state.IsEnable, state.DDAIndex, env.IsSuperRainbowActive);
        }
        // A recovered level sends no loading event. In the other modes the text tells where the
        // player came from, and DoOnExit sends "level2hall" as the counterpart.
        if (pParams.ProcessMode != LevelProcessMode::Recover) {
            Tell(GlobalEvent::EventLoadingfinish, pIsRestart ? "level2level" : "hall2level");
        }
        module.DataStates.OnBeforeLevelStart(pParams.Level);
        PlayLevelBgm();
        env.AudioApi->PlaySound(Sound::BoardEnter);
        if (!pIsRestart) {
            Tell(GlobalEvent::Global_BeforePlayLevelEnterAnim);
        }
    }

    static void BeginPlay(bool pIsRestart) {
        EliminateModule& module = Module();
        Tell(GlobalEvent::Global_AfterPlayLevelEnterAnim);
        // Recorded operations are found again by their ticks, which must not depend on how long loading took.
        module.Board->ResetTime();
        // ClearBoard has closed this gate, and it opens only after the clock was reset, so that no
        // logic frame runs on the old time.
        module.Board->AllowLogicFrameLoop = true;
        Env().LogicApi->SetLevelState(LevelState::Before);
        if (pIsRestart) {
            ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_LevelCameraAnimCompleted);
        }
        module.EventSvc->PublishImmediately(ZelFramework::AutoTestEvent::OnLevelInitCompleted);
    }

    /// What is only shown before the first move goes by quickly once the player touches the screen. Introductions are his.
    static Task<> HurryWhenTouched() {
        constexpr float Fast = 16;
        std::optional<float> usual;
        // Puts the speed back at most once per hurry: the exchange empties usual, so further calls
        // do nothing until another touch has filled it.
        const auto slowDown = [&] {
            if (usual) {
                Module().SetGameRatio(*std::exchange(usual, std::nullopt));
            }
        };
        // Also covers the case that the coroutine is stopped halfway; the level's fast speed would
        // otherwise outlast it.
        const Engine::AtEnd atUsualSpeed(slowDown);
        const auto hasBegun = [] {
            const LevelState state = Env().LogicApi->GetLevelState();
            return state == LevelState::Running || IsOver(state);
        };
        // Looks once a frame until the level is running or over. While a guide waits, the speed is
        // put back and touches are not counted; a touch after that can hurry things again.
        while (!hasBegun()) {
            if (Env().Context.Get<GuideMgr>().IsWaited) {
                slowDown();
            } else if (Engine::Input::ButtonDown() && !usual) {
                // At a time scale of 1, the first touch stores 1 and sets 16. More touches are
                // ignored while usual is filled, as they would store 16 as the usual speed.
                usual = Engine::Clock::TimeScale();
                Module().SetGameRatio(Fast);
            }
            co_await Engine::NextFrame();
        }
    }

    /// False when the level's file turns out to be damaged.
    static Task<bool> LevelDataInit(const EliLevelParams& pParams) {
        EliminateModule& module = Module();
        EcsEnv& env = Env();
        const auto level = module.Levels->GetLevelData(pParams.Level, pParams.ProcessMode);
        // Checked before anything in the environment is changed; Enter answers the false by going
        // back to the hall.
        if (!level) {
            module.Levels->ReportInvalidLevel(pParams.Level);
            co_return false;
        }
        env.ProcessMode = pParams.ProcessMode;
        InitLogicData(env, *level);
        module.Recorder->InitData(pParams.Level, level->RandSeed);
        // Has to come before the clearing below, because it saves the boosters the level was
        // entered with.
        module.Recover->SaveUncompleted(env.BoosterData, env.GetWinStreakStage());
        env.BoosterData.clear();       // another try has had them
        co_await Engine::NextFrame();  // what is seen of it is as much work again
        env.ExecuteTick();
        module.View->InitCombineViews(module.Scenes->GetBoardId());
        Managers::LuaUI->OpenWindowSyncSafe("Level");
        env.Game.SetLevelSettingButtonInteractable(false);  // until the board takes touches
        module.Success->InitAgent();
        Tell(GlobalEvent::Global_InitGoalData);
        env.ViewApi->InitGoalPos();
        env.ViewApi->RefreshStep(level->TotalStep, false);

        module.View->SetCamera(CameraMgr::Camera());
        // The camera is fitted to the last of the level's boards, which requires that there is at
        // least one.
        const BoardData& board = level->BoardDatas.back();
        env.LogicApi->CameraPosAdjust(board.RowMinIndex, board.RowMaxIndex, board.ColMinIndex, board.ColMaxIndex);

        env.AllowHint = true;
        env.AllowHintAnim = LuaMgr::Call<bool>("LevelMgr.CheckIsEnableHint");
        co_return true;
    }

    // The level's own window and the loading screens are spared, so that what covers the building
    // stays up.
    static void CloseWindows() { Managers::LuaUI->CloseAllWindow(false, {"Level", "Loading", "BackLoading"}); }

    /// Another one for each level. It is read while the level is built.
    void ChooseBgm() {
        constexpr int GroupWithOldSongs = 3, Songs = 3;
        static int sPlayed = 0;
        const bool hasOldSongs = Managers::ABTest->GetABTestId() == GroupWithOldSongs;
        // The remainder is taken before the sum, so group 3 hears Level1 + 0, + 1, + 2 and then +
        // 0 again, and other groups the same from Level4. The counter is static and also moves on
        // with a restart.
        mBgm = (hasOldSongs ? Bgm::Level1 : Bgm::Level4) + sPlayed++ % Songs;
        AudioController::Instance().LoadBgmClipAsync(mBgm);
    }
    // Plays what ChooseBgm picked at the start of the building, which had begun loading it then.
    void PlayLevelBgm() const {
        AudioController& audio = AudioController::Instance();
        audio.StopAllBgm();
        audio.PlayBgm(mBgm);
        LuaMgr::Call("Player.ApplySwitches");  // the end of the last level may have muted it
    }

    void LoadBg() {
        const std::string path = Module().Scenes->GetBgPath();
        // A restart with the same path keeps the texture that is already shown. An empty
        // mSceneBgPath forces loading.
        if (path != mSceneBgPath) {
            CameraMgr::OnSetLogoState(false);
            CameraMgr::OnSetBgTexture_Eliminate(CameraMgr::LoadBgTexture(path));
            mSceneBgPath = path;
        }
    }

    // ---- Out: behind the reward window, a step a frame, and again when the level is left, should that have been early

    void ClearBg() {
        // The path is forgotten together with the texture; otherwise LoadBg would take the
        // released background for the current one.
        mSceneBgPath.clear();
        CameraMgr::ReleaseEliminateBg();
    }
    // Recording, the logic loop and the player's input are stopped first, and only then is the
    // data they work on released.
    void ClearBoard() {
        Module().Recorder->EnableSave = Module().Recorder->EnableReshow = false;
        Module().Board->AllowLogicFrameLoop = false;
        Env().InputApi->LockOperation();
        Env().AllowHint = false;
        LogicDataCreator::Release(Env());
        Module().View->Reset();
        Module().Recorder->ReleaseSaver();
        Module().Activities->Reset();
    }
    void PrepareNextLevel() {
        Env().BoosterData.clear();
        Module().PrewarmPools(Module().GetLevel());
        Module().View->GetPool().SetPoolNodeActive(false);
    }
    // Spreads the clearing over three frames to avoid one long one. If the player leaves in
    // between, DoOnExit stops it and does all the steps itself.
    Task<> ClearBeforeBackHallAsync() {
        Managers::LuaUI->CutSoftly();
        ClearBg();
        co_await Engine::NextFrame();
        ClearBoard();
        co_await Engine::NextFrame();
        PrepareNextLevel();
    }

    // ---- Events

    using Value = ZelFramework::Value;
    void OnShowLevelRewardView(int, const Value&, const Value&) {
        // With preloading switched off, all clearing is left to DoOnExit.
        if (!Module().FlowConfig.EnablePreloadBeforeBackHall) {
            return;
        }
        for (const char* window : {"TeamHallPart", "WorldMain", "Top", "GuideMain"}) {
            if (Managers::LuaUI->Knows(window)) {
                // The pointer may be captured by value, since it refers to a string literal that
                // outlives the task.
                Module().Tasks.AddTask([window] { Managers::LuaUI->PreloadWindowSync(window); });
            }
        }
        mRoutines.Start(ClearBeforeBackHallAsync());
    }
    void OnLevelSuccess(int, const Value&, const Value&) { mIsLevelSuccess = true; }
    void OnChangeBg(int, const Value&, const Value&) {
        Managers::LuaUI->CutSoftly();
        // Makes LoadBg fetch the background even if its path is unchanged.
        mSceneBgPath.clear();
        LoadBg();
    }
    /// A booster's number, as a text.
    void OnSelectMagic(int, const Value& pIndex, const Value&) {
        Env().LogicApi->SelectMagic(Engine::RequireNumber<int>(pIndex.As<std::string>()));
    }

    Engine::Routines mRoutines;
    // Set by DoOnExit and read by the next OnEnter.
    bool mIsRestart = false;
    bool mIsLevelSuccess = false;
    int mCacheFrameRate = -1;  // of the hall, while a level is played
    // Path of the background now shown; empty when there is none or when it must be loaded again.
    std::string mSceneBgPath;
    int mBgm = 0;
};

}  // namespace

std::unique_ptr<GameStateBase> MakeLevelGoingState() {
    return std::make_unique<LevelGoingState>();
}

}  // namespace Tolvar

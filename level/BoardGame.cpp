/*
 * Connects the board with the game around it, such as scripts, guide, sound, activities and
 * uploads. The board calls a LiveGame, while its view, the recorder and the show after a win
 * receive sets of callbacks from the AskedBy functions. Requests go on to the singletons of the
 * game or into Lua. When a recorded level is played again, several answers come from the record
 * instead, and what would count for the player a second time is held back. AskedByView and
 * AskedByShow dereference modules at once, so these must exist before the call.
 */
#include "level/BoardGame.h"

#include "audio/AudioController.h"
#include "audio/haptics/VibrationController.h"
#include "board/model/Boosters.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/EcsController.h"
#include "board/pipeline/LevelStages.h"
#include "difficulty/DataUploader.h"
#include "engine/async/Wait.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/DDAModule.h"
#include "level/EliminateActivityMgr.h"
#include "level/EliminateModule.h"
#include "level/OldRecords.h"
#include "level/PlayerIdentity.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"
#include "telemetry/logcollect/TqFileUpload.h"

using namespace ZelFramework::Core;
using ZelFramework::GlobalEvent;
using ZelFramework::Value;

namespace Tolvar {

using namespace Eliminate;

namespace {

/// True while the board does what a record says: the player has paid for that, and was paid for it, when it happened.
/// What follows the last operation of a stopped level is new, also a win.
bool IsUnderRecord() {
    // The queue of operations is empty once the last one has been taken, so it alone cannot tell
    // whether the board is still busy with the record; IsShownAgain covers that rest. With both at
    // an end the result is false although EnableReshow is still set, and the level goes on as a
    // live one.
    const OperationRecorderMgr& recorder = *EliminateModule::Instance().Recorder;
    return recorder.EnableReshow && (!recorder.Data.Datas.empty() || EcsController::MainEnv()->IsShownAgain());
}

/// How the board stands and looks, which everybody must know at any time. All other events count for the player: those
/// that are played again reach the game as Global_EliPlayedAgain, with the event's number and its first parameter.
constexpr int StateEvents[] = {
    GlobalEvent::Global_InitGoalPos,           GlobalEvent::Global_SetStep,
    GlobalEvent::Global_UICollectGoalEnd,      GlobalEvent::Global_UpdateChargeProgress,
    GlobalEvent::Global_EliChargeRotate,       GlobalEvent::Global_EliChargeEffectActivate,
    GlobalEvent::Global_EliColorfulGenerate,   GlobalEvent::Global_ChangeChargeState,
    GlobalEvent::Global_ChangeLevelState,      GlobalEvent::Global_LevelCameraAnimCompleted,
    GlobalEvent::Global_EliSetGoalUICompleted, GlobalEvent::Global_MultiBoardMoveStageCompleted};

// Has no fields of its own: its methods look up the modules when they are called, so it follows a
// change of board or level without being told.
struct GameAroundBoard : LiveGame {
    void OnPublish(int pEventId, const Value& pParam1, const Value& pParam2, bool pImmediately,
                   bool pIsGlobal) override {
        // Only global events are held back; those of the level itself go on to its own service
        // below. Global_SetStep, being in StateEvents, passes unchanged, but an event that is not
        // listed arrives as Global_EliPlayedAgain, with its number first and pParam1 second. It is
        // then sent at once, even if pImmediately is false, and pParam2 is lost. An event that
        // listeners need for the look of the board must therefore be added to StateEvents.
        if (pIsGlobal && IsUnderRecord() && std::ranges::find(StateEvents, pEventId) == std::end(StateEvents)) {
            return ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_EliPlayedAgain, pEventId, pParam1);
        }
        EventService& events = pIsGlobal ? *ZelDriver::GlobalEventSvc : *EliminateModule::Instance().EventSvc;
        if (pImmediately) {
            events.PublishImmediately(pEventId, pParam1, pParam2);
        } else {
            events.Publish(pEventId, pParam1, pParam2);
        }
    }
    bool GetIsSuperRainbowActive() override {
        // EnableReshow decides here, not IsUnderRecord: the level began under the record's setting
        // and must keep it, even when the player goes on after the last recorded operation.
        const OperationRecorderMgr& recorder = *EliminateModule::Instance().Recorder;
        return recorder.EnableReshow ? recorder.Data.IsSuperRainbow
                                     : LuaMgr::Call<bool>("LevelMgr.GetIsSuperRainbowActive");
    }
    void AddTotalSdbGenCountFromCs(int pCount) override {
        // Scripts keep a total, and a replay would add the same pieces to it again. What comes
        // after the record is new and is added.
        if (!IsUnderRecord()) {
            LuaMgr::Call("LevelMgr.AddTotalSdbGenCountFromCs", pCount);
        }
    }
    void SetLevelSettingButtonInteractable(bool pInteractable) override {
        Engine::SceneObject* level = LuaUIMgr::Instance()->GetWindow("Level");
        Engine::SceneObject* button = level ? level->FindDeep("Btn_Setting") : nullptr;
        // Does nothing while the window is closed, or if it has no such button.
        if (auto* click = button ? button->Get<Engine::Button>() : nullptr) {
            click->Interactable = pInteractable;
        }
    }
    int GetWinStreakStage(LevelProcessMode pMode) override {
        // A recovered level takes the stage from its unfinished record and an automatic one from
        // Autoplay, since the streak that scripts know now may differ from the one the level is
        // played with. Otherwise a streak of 3 gives 3 while the event is active, and 0 when it is
        // not.
        if (pMode == LevelProcessMode::Recover) {
            return RecoverLevelMgr::GetWinStreakStageUncompleted();
        }
        if (pMode == LevelProcessMode::AutoPlay) {
            return Autoplay.WinStreakStage;
        }
        return LuaMgr::Call<bool>("LevelMgr.WinStreakIsActive") ? LuaMgr::Call<int>("LevelMgr.GetCurWinStreak") : 0;
    }
    bool CheckIsValidEnterLevelGuide(int pLevel) override {
        // A record answers by its own operations: if one of them ends a guide, there was a guide
        // in that level. What the guide module would say today does not matter then, and neither
        // does pLevel.
        if (IsUnderRecord()) {
            return std::ranges::any_of(EliminateModule::Instance().Recorder->Data.Datas, &LevelStages::IsGuideEnd);
        }
        return !Autoplay.IsTesting && Guide::GuideModule::Instance()->CheckIsValidEnterLevelGuide(pLevel);
    }
    /// Records have no time for it.
    int ShowCompetitionTip() override {
        EliminateModule& module = EliminateModule::Instance();
        return module.Recorder->EnableReshow ? 0 : module.ActivityMgr().ShowCompetitionTip();
    }
    std::vector<int> GetBoosterUncompleted() override { return RecoverLevelMgr::GetBoosterUncompleted(); }
    std::deque<RecordableOperationDataItem>* GetReshowDatas() override {
        // Gives the recorder's own queue, not a copy. Taking operations from it is what brings
        // IsUnderRecord to its end. Null means that nothing is to be played again.
        OperationRecorderMgr& recorder = *EliminateModule::Instance().Recorder;
        return recorder.EnableReshow ? &recorder.Data.Datas : nullptr;
    }
    void SetDDAGUI(bool pEnable, const Vector4Int& pRatio) override {
        // Board exists only between InitBoard and LeaveBoard of the DDAModule, and not at all
        // while that is switched off.
        if (const auto& difficulty = DDAModule::Instance()->Board) {
            difficulty->Controller.SetDDAGUI(pEnable, pRatio);
        }
    }
    void RecordDataStates(EcsEnv& pEnv) override { EliminateModule::Instance().DataStates.Record(pEnv); }
    int GetLevelChargeScoreMultiple() override {
        return ABTestMgr::Instance()->GetLevelChargeScoreMultiple(EliminateModule::Instance().GetLevel());
    }
    void TryCollect(int pCellId, int pCount, GridPosition pFrom, float pDelay) override {
        EliminateModule::Instance().Activities->TryCollect(pCellId, pCount, pFrom, pDelay);
    }
};

AudioController& Audio() {
    return AudioController::Instance();
}

// Keeps no state, so one object is enough for whoever asks; the controller knows what plays.
struct BoardAudio : AudioApi {
    int PlaySound(int pId) override { return Audio().PlaySound(pId); }
    void StopSound(int pPlayId) override { Audio().StopPlay(pPlayId); }
    void MuteSound(bool pMute) override { Audio().MuteSound(pMute); }
    void PlayBgm(int pId) override { Audio().PlayBgm(pId); }
    bool IsPlayingBgm(int pId) override { return Audio().IsPlayingBgm(pId); }
    void StopBgm(int pId) override { Audio().StopBgm(pId); }
    /// Not while the sounds are muted: nothing would be heard of the win.
    void StopAllBgm() override {
        if (!Audio().IsMuteSound) {
            Audio().StopAllBgm();
        }
    }
    void MuteBgm(bool pMute) override { Audio().MuteBgm(pMute); }
    void StopAll() override { Audio().StopAll(); }
} sBoardAudio;

/// Nothing begins, but what plays can be stopped.
struct SilencedAudio : AudioApi {
    // A sound that began before the silence is still known by its play id and can be ended with
    // it.
    void StopSound(int pPlayId) override { Audio().StopPlay(pPlayId); }
} sSilencedAudio;

// Finds the place of a booster's button by name: number 2 leads to Btn_Magic2. Without the window
// or the button the result is the zero vector, which a caller cannot tell from a real place there.
glm::vec3 ButtonOf(SkillName pBooster) {
    const std::string number = std::to_string(BoosterNumber(pBooster, &Booster::Skill));
    const Engine::SceneObject* window = LuaUIMgr::Instance()->GetWindow("Level");
    const Engine::SceneObject* button = window ? window->Find("Tra_Bottom/MagicGroup/Btn_Magic" + number) : nullptr;
    return button ? button->Position() : glm::vec3(0);
}

/// Sends a record that went wrong. Callable from any thread.
void UploadRecord(OperationRecorderMgr::ErrorReport pReport) {
    // The report moves into the task, because the caller may have returned before it runs. The
    // build mode is read inside the task too, not on the calling thread.
    Engine::Frame::Post([report = std::move(pReport)] {
        const bool isRelease = GameFacts::Get().Versions->BuiltIn().GameMode == ZelFW::BuildPackage::GameMode::Release;
        // Only the Release mode writes to the Release folder; every other mode goes to
        // Development, which keeps records of test builds apart.
        const std::string path = DynamicDifficultyAdjustment::DataUploader::GetRemotePath(
            isRelease ? "Release" : "Development", "ANDROID", "ErrorRecordableData", report.Version, report.Uid,
            report.Key);
        Tq::TqFileUpload::UploadBytes(path, report.Text);
    });
}

}  // namespace

// The caller owns the result and sees only the interface.
std::unique_ptr<LiveGame> MakeBoardGame() {
    return std::make_unique<GameAroundBoard>();
}

// Both objects live as long as the program, so the reference may be kept. The cast gives the two
// branches a common type, which the compiler would not find between two sibling classes.
AudioApi& GetBoardAudio(bool pIsHeard) {
    return pIsHeard ? static_cast<AudioApi&>(sBoardAudio) : sSilencedAudio;
}

BoardView::Game AskedByView() {
    // The guide is held by reference in the two checks for swap and click, so these must not be
    // called after the GuideModule has gone. The other callbacks look up what they need when they
    // run.
    Guide::GuideModule& guide = *Guide::GuideModule::Instance();
    const auto vibrate = [](EVibrationType pType) {
        // The setting is read for each vibration, so switching it takes effect during a level.
        if (EcsController::MainEnv()->IsEnableVibration) {
            VibrationController::Instance().Play(pType);
        }
    };
    const auto giveWinStreakReward = [](int pStage, const std::vector<CellType>& pProps,
                                        const std::vector<GridPosition>& pPlaces, std::function<void()> pCompleted) {
        return EliminateModule::Instance().ActivityMgr().WinStreak.GiveReward(pStage, pProps, pPlaces,
                                                                              std::move(pCompleted));
    };
    return {.AllowsSwap = [&guide](GridPosition pBegin,
                                   GridPosition pEnd) { return guide.CheckIsAllowLevelOperation_Swap(pBegin, pEnd); },
            .AllowsClick = [&guide](GridPosition pPlace) { return guide.CheckIsAllowLevelOperation_Click(pPlace); },
            .Vibrate = vibrate,
            .CloseWindow = [](const char* pName) { LuaUIMgr::Instance()->CloseWindow(pName, false); },
            .UICamera = [] { return LuaUIMgr::Instance()->UICamera.Get(); },
            .ButtonOf = &ButtonOf,
            .GiveWinStreakReward = giveWinStreakReward};
}

// Nothing is captured here, so the recorder may keep these callbacks for as long as it likes.
// Upload may be called from a worker thread, as UploadRecord posts its work.
OperationRecorderMgr::Game AskedByRecorder() {
    return {.GetUid = &PlayerIdentity::GetUid,
            .GetVersion = &PlayerIdentity::GetVersion,
            .GetLevelEditorId = [](int pLevel) { return ABTestMgr::Instance()->GetLevelEditorId(pLevel); },
            .Upload = &UploadRecord,
            .MakeRoom = &MakeRoomForRecord};
}

LevelSuccess::LevelSuccessGame AskedByShow(const SchemeMgr& pTables) {
    EliminateModule& module = EliminateModule::Instance();
    // Runs when the show asks for the rewards, so level and mode are those of that moment, not of
    // the call to AskedByShow. It holds the module and pTables by reference; both must outlive the
    // result.
    const auto getRewards = [&module, &pTables](int pCoins) {
        const ABTestMgr& levels = *ABTestMgr::Instance();
        const int level = module.GetLevel();
        auto rewards = LevelRewards::Of(pTables, *module.RewardMultipliers, levels.GetLevelReward(level),
                                        levels.GetLevelType(level), pCoins);
        // Set afterwards, because LevelRewards::Of is not given the mode of the level.
        rewards.IsTopLevel = module.GetLevelMode() == ELevelMode::TopLevels;
        return rewards;
    };
    // Board and view must exist already: they are handed over as references.
    return {*module.Board, *module.View, module, getRewards, pTables};
}

}  // namespace Tolvar

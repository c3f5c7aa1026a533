/*
 * Sets up the match-three board, drives it frame by frame and turns wishes to play a level into
 * global events. InitGameConfig reads tables and settings and must come first; CreateBoard builds
 * the board from them, then the view, input, recorder and success show around it, and
 * Internal_Dispose takes these down again. The Update methods are the entry points for a frame.
 * Starting, restarting, jumping and reshowing all end in PublishStart. The player's place is kept
 * in CurLevel or, for top levels, in Round, and Levels->LevelMode decides which of the two counts.
 */
#include "level/EliminateModule.h"

#include "audio/haptics/VibrationController.h"
#include "board/model/BoardEvents.h"
#include "board/model/components/Managers.h"
#include "board/pipeline/Boards.h"
#include "board/pipeline/InputSystem.h"
#include "board/rules/InputApi.h"
#include "board/rules/Settings.h"
#include "board/view/BoardView.h"
#include "config/GlobalSettings.h"
#include "engine/assets/Assets.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "framework/timers/TimerService.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/BoardGame.h"
#include "level/DDAModule.h"
#include "level/EliminateActivityMgr.h"
#include "level/OldRecords.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "platform/SDKMgr.h"
#include "presentation/level_success/LevelSuccessMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "resources/IResService.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "widgets/dialogs/TipsUtil.h"

#include <stdexcept>

using namespace ZelFramework::Core;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Value;

namespace Tolvar {

using namespace Eliminate;

namespace {

// A missing text stops the setup with an exception that names it, so callers use the result
// without a check of their own. An empty text counts as present.
std::string ReadSettings(const std::string& pName) {
    const std::optional<std::string> text = IResService::LoadText(pName);
    if (!text) {
        throw std::runtime_error("the settings " + pName + " are missing");
    }
    return *text;
}

}  // namespace

// A second module would take over both pointers, and the end of either one would clear them, so
// there can be just one at a time.
EliminateModule::EliminateModule() {
    sGame = sInstance = this;
}
EliminateModule::~EliminateModule() {
    sGame = sInstance = nullptr;
}

void EliminateModule::InitServices() {
    Init_Service(EventSvc);
    Init_Service(TimerSvc);
    Init_Service(AsyncSvc = std::make_shared<AsyncService>());
    Init_Service(ZelDriver::GlobalResSvc);
}

// The subscription holds until Internal_Dispose drops it. OnLevelState asks for the current level,
// so Levels has to be filled before the first change of state arrives.
void EliminateModule::Internal_Init() {
    SDKMgr::EventRecord({"EliminateModuleInit"});
    VibrationController::Instance().Init();
    ZelDriver::GlobalEventSvc->Subscribe<&EliminateModule::OnLevelState>(GlobalEvent::Global_ChangeLevelState, *this);
}

/// Top levels that developers have put beside the program come before those of the game.
static std::optional<std::filesystem::path> LooseLevel(const std::string& pAddress) {
    const std::string folder = LevelDataLoader::GetLevelFolder(ELevelMode::TopLevels);
    if (!GameFacts::Get().EnablePCPackageInEditor || !pAddress.starts_with(folder)) {
        return std::nullopt;
    }
    // The level folder is cut from the address and the rest is looked up among the loose files:
    // the folder followed by "7.json" becomes PCLevel/TopLevels/7.json. A file that is not there
    // gives nullopt, which sends callers on to the packed resources.
    const auto file = Engine::Folders::Get().Data / "../../PCLevel/TopLevels" / pAddress.substr(folder.size());
    return std::filesystem::exists(file) ? std::optional(file) : std::nullopt;
}

// The tables are kept as a bare pointer that CreateBoard uses later, so they must still be alive
// then. Config comes before Loader, and Loader before Levels and PoolLists, because the later ones
// are built from the earlier.
void EliminateModule::InitGameConfig(const SchemeMgr& pTables) {
    SDKMgr::EventRecord({"EliminateModuleInitGameConfig"});
    mTables = &pTables;
    ABTestMgr& groups = *ABTestMgr::Instance();
    const Engine::DataFile flow(ReadSettings("LevelFlow"), "LevelFlow.json");
    Engine::Fields::Read(flow.Root(), FlowConfig);
    const Engine::DataFile activities(ReadSettings("ActivitySettings"), "ActivitySettings.json");
    Engine::Fields::Read(activities.Root(), ActivityConfig);
    Settings = BoardSettings::Read(ReadSettings("BoardRules"), ReadSettings("FlightCurves"));
    Config = std::make_shared<const EliminateConfigs>(pTables);
    RewardMultipliers.emplace(pTables);
    // Without this row a coin piece keeps its default worth of 1.
    if (const auto* coins = FindSetting(pTables, ZelFramework::Scheme::GlobalSetting::CoinCount)) {
        CoinCount = coins->IntVal;
    }
    const auto load = [](const std::string& pAddress) {
        const auto loose = LooseLevel(pAddress);
        return loose ? Engine::ReadFile(*loose) : IResService::LoadText(pAddress);
    };
    // Has to look in the same two places as load, or a level that lies only among the loose files
    // would count as missing.
    const auto exists = [](const std::string& pAddress) {
        return LooseLevel(pAddress).has_value() || IResService::Has(pAddress);
    };
    Loader.emplace(
        LevelDataLoader::Source{.Load = load,
                                .Exists = exists,
                                .GetLevelEditorId = [&groups](int pLevel) { return groups.GetLevelEditorId(pLevel); }},
        *Config);
    // These functions look up Recorder and mGame when they are called, not here, where both are
    // still empty. CreateBoard fills them, so seeds can be asked for after that.
    Levels.emplace(*Loader, pTables,
                   LevelDataMgr::Game{.GetRecordedSeed = [this] { return Recorder->Data.RandSeed; },
                                      .ShowTip = [](const std::string& pText) { TipsUtil::Show(pText); },
                                      .GetTestSeed = [this] { return mGame->Autoplay.Seed; }});
    Levels->LevelMode = ELevelMode::Normal;
    Levels->EnableCache = !GameFacts::Get().IsDevelopment;
    // Other packages do not read these saved switches, so values left there have no effect. Any
    // number but 0 turns on level ids, while unlimited levels need exactly 1.
    if (GameFacts::Get().IsDevelopment) {
        Loader->IsLevelIdMode = Engine::Settings::Get().GetInt("gmlevelidmode") != 0;
        Levels->IsUnlimitedMaxLevel = Engine::Settings::Get().GetInt("gmisunlimitedmaxlevel") == 1;
    }
    Scenes.emplace(pTables, [] { return LuaMgr::Call<std::string>("LevelMgr.GetLevelBgPathFunc"); });
    PoolLists.emplace(*Loader);
    groups.Rounds.emplace(pTables);
    groups.GetLevelMode = [this] { return GetLevelMode(); };
}

// Needs InitGameConfig to have run, as Settings, Config and *mTables are used here. The board gets
// a bare pointer to mGame, which stays owned by the module and has to outlive it.
void EliminateModule::CreateBoard() {
    mGame = MakeBoardGame();
    const GameFacts& facts = GameFacts::Get();
    auto board = MakeBoard(Settings, Config, mGame.get());
    board->Clock = EcsController::ClockFor(facts.EliminateMode, facts.AppFrame);
    board->IsEnableEvent = board->IsEnableRecorder = board->IsEnableRecordEliData = true;
    Board.emplace(std::move(board));
    // Asked for after Board is filled; the view, the input and the difficulty module below all
    // work on this one environment.
    EcsEnv& env = *EcsController::MainEnv();
    EnableAudio(true);
    const auto read = [](const std::string& pFile) { return ReadSettings("Assets/GameData/Config/" + pFile); };
    View = std::make_unique<BoardView>(env, ViewSettings::Read(read), AskedByView());
    // Even when the board is played unseen the BoardView exists and just the environment goes
    // without it, so PrewarmPools and UpdateView still find a View.
    if (facts.IsDevelopment && !facts.EnableView) {
        env.EnableView(nullptr);
    }
    Input = std::make_unique<InputSystem>(env);
    EventSvc->Subscribe<&EliminateModule::OnDisableInput>(EliminateEvent::Eli_DisableInputFrameLoop, *this);
    Guide::GuideModule::Instance()->InitGuideView(*View);
    DDAModule::Instance()->InitBoard(env);
    Activities = std::make_shared<EliminateActivityMgr>(ActivityConfig, *View);
    Recorder = std::make_unique<OperationRecorderMgr>(*EventSvc, AskedByRecorder());
    Recover = std::make_unique<RecoverLevelMgr>(FlowConfig.Recover);
    DataStates.Enable = facts.EnableRecordDataStates;
    Success = std::make_unique<LevelSuccessMgr>(AskedByShow(*mTables));
    DeleteOldRecords();
}

// The cast is unchecked. It holds from CreateBoard until Internal_Dispose, which puts a plain
// LevelActivities in this place, so it must not be called outside that span.
EliminateActivityMgr& EliminateModule::ActivityMgr() const {
    return static_cast<EliminateActivityMgr&>(*Activities);
}

void EliminateModule::EnableAudio(bool pEnable) {
    EcsEnv& env = *EcsController::MainEnv();
    env.EnableAudio(&GetBoardAudio(pEnable));
    env.IsEnableVibration = pEnable;
}

void EliminateModule::PrewarmPools(int pLevel) {
    View->GetPool().Prewarm(*PoolLists, pLevel, GetLevelMode(), GameFacts::Get().Quality.GetPoolCountScale());
}

void EliminateModule::UpdateLogic(float pDeltaTime) {
    if (Board) {
        // The object has a name so that it lives to the end of the block and spans the whole of
        // LogicUpdate; an unnamed one would be gone before the call.
        const Engine::Settings::OneWrite together;  // how a level ends, and what the player gets for it
        Board->LogicUpdate(pDeltaTime);
    }
}

void EliminateModule::UpdateInput() {
    // Input is tested first, so without a board the other two lookups, which need one, are
    // skipped. While a level is being recovered the touch is not even read.
    if (Input && EcsController::MainEnv()->InputApi->AllowInputFrameLoop() && !Recover->IsRecover()) {
        Input->IsSingleClickMode = GameFacts::Get().IsSingleClickMode;
        Input->OnEngineUpdate(View->ReadTouch());
    }
}

void EliminateModule::OnDisableInput(int, const Value&, const Value&) {
    Input->Reset();
}

void EliminateModule::OnLevelState(int, const Value& pState, const Value&) {
    const auto state = pState.As<LevelState>();
    Tq::TqCollecterMgr::SceneID = std::to_string(GetLevel());
    // Before, Running and Pause count as being in a level; every other state, such as None, turns
    // the flag off.
    Tq::TqCollecterMgr::SetIsInLevel(state == LevelState::Before || state == LevelState::Running ||
                                     state == LevelState::Pause);
}

void EliminateModule::UpdateView(float pDeltaTime) {
    if (View) {
        View->OnEngineUpdate(pDeltaTime);
    }
    // Runs without a view as well, so queued work does not depend on there being a board.
    Tasks.OnLateUpdate();
}

void EliminateModule::UpdateSuccess() {
    if (Success) {
        Success->OnEngineUpdate();
    }
}

void EliminateModule::ClearInputData() {
    Input->ClearInputData();
}

// The order matters. Tasks and subscriptions go first, so that no event reaches parts already
// gone: OnDisableInput, for one, uses Input unchecked. Board goes before mGame, to which it was
// given a bare pointer, and Levels and PoolLists go before the Loader they were built from.
void EliminateModule::Internal_Dispose() {
    Tasks.Clear();
    EventSvc->UnsubscribeByTarget(this);
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    Success = nullptr;
    Recover = nullptr;
    Recorder = nullptr;
    // A plain object instead of null, so that code going through Activities still has something to
    // call.
    Activities = std::make_shared<LevelActivities>();
    Input = nullptr;
    View = nullptr;
    if (DDAModule* difficulty = DDAModule::Instance()) {
        difficulty->LeaveBoard();
    }
    Board.reset();
    mGame = nullptr;
    PoolLists.reset();
    Scenes.reset();
    Levels.reset();
    Loader.reset();
}

// ---- Levels

void EliminateModule::PublishStart(int pEventId, int pLevel, LevelProcessMode pMode, std::function<void()> pCompleted) {
    // The parameters are shared and the callback is moved into them, so they can outlive this call
    // for as long as a listener holds them.
    ZelDriver::GlobalEventSvc->Publish(
        pEventId, std::make_shared<EliLevelParams>(EliLevelParams{pLevel, pMode, std::move(pCompleted)}));
}

void EliminateModule::StartLevel(int pLevel, LevelProcessMode pMode, std::function<void()> pCompleted) {
    if (Levels->IsValidLevel(pLevel)) {
        PublishStart(GlobalEvent::Global_StartLevel, pLevel, pMode, std::move(pCompleted));
    }
}

void EliminateModule::RestartLevel(int pLevel, std::function<void()> pCompleted) {
    if (Levels->IsValidLevel(pLevel)) {
        PublishStart(GlobalEvent::Global_RestartLevel, pLevel, LevelProcessMode::Replay, std::move(pCompleted));
    }
}

void EliminateModule::ForceJumpLevel(int pLevel, std::function<void()> pCompleted) {
    if (!Levels->IsValidLevel(pLevel)) {
        return;
    }
    // In the normal mode the progress event goes out before the start event, so listeners already
    // know the new level. In other modes CurLevel stays as it is, and pLevel travels in the start
    // event alone.
    if (GetLevelMode() == ELevelMode::Normal) {
        SetLevel(pLevel, false);
    }
    PublishStartOrRestart(pLevel, LevelProcessMode::ForceJump, std::move(pCompleted));
}

void EliminateModule::PublishStartOrRestart(int pLevel, LevelProcessMode pMode, std::function<void()> pCompleted) {
    const bool inLevel = GetGameState() == GameState::LevelGoing;
    PublishStart(inLevel ? GlobalEvent::Global_RestartLevel : GlobalEvent::Global_StartLevel, pLevel, pMode,
                 std::move(pCompleted));
}

bool EliminateModule::ReshowLevel(const std::string& pKey) {
    if (!Recorder->Enable) {
        return false;
    }
    const std::optional<int> level = RecordableOperationData::LevelOf(pKey);
    // Loading fills Recorder->Data, which the checks below read and from which Levels takes the
    // recorded seed. It stays loaded when a later check fails.
    if (!level || !Recorder->TryLoadData(pKey)) {
        HLog::Error("ReshowLevel error! key : {0}", pKey);
        return false;
    }
    const RecordableOperationData& record = Recorder->Data;
    const Engine::Device& device = Engine::Device::Get();
    // Any difference is enough to refuse: a record made at 1080 x 2340 is not shown on a screen of
    // 1080 x 2400.
    if (record.Weight != device.ScreenWidth || record.Height != device.ScreenHeight) {
        HLog::Error("ReshowLevel error! Screen size not match, weight : {0}, height : {1}, key : {2}", record.Weight,
                    record.Height, pKey);
        return false;
    }
    if (!Levels->IsValidLevel(*level)) {
        return false;
    }
    // Unlike ForceJumpLevel, this sets CurLevel whatever the mode is.
    SetLevel(*level, false);
    PublishStartOrRestart(*level, LevelProcessMode::Reshow, {});
    return true;
}

void EliminateModule::BackToGameHall() {
    if (GetGameState() == GameState::LevelGoing) {
        // The state is tested now but the work is done a frame later, with no second test. The
        // hall is opened before Global_BackHall goes out.
        ZelDriver::GlobalTimerSvc->AddFrame(1, [](int) {
            LuaUIMgr::Instance()->OpenWindowSyncSafe("GameHall");
            ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_BackHall, 1);
        });
    }
}

void EliminateModule::SetLevel(int pLevel, bool pIsLevelRecover) {
    // Numbers beyond the last level wrap round. With a MaxLevel of 100, level 100 stays, 101 gives
    // 0, which the next line turns into 1, and 103 gives 2. While MaxLevel is still 0, everything
    // becomes 1. Unlimited levels skip the wrap, but 0 still becomes 1.
    CurLevel = Levels->IsUnlimitedMaxLevel ? pLevel : pLevel % (GameFacts::Get().MaxLevel + 1);
    CurLevel = CurLevel == 0 ? 1 : CurLevel;
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_UpdateLevelProgress, CurLevel, pIsLevelRecover);
}

void EliminateModule::AddLevel() {
    if (GetLevelMode() == ELevelMode::TopLevels) {
        // Adding in 64 bits keeps the largest int from overflowing. A Round of 2147483646 goes to
        // 2147483647, whose remainder is 0, so the rounds begin again.
        Round = static_cast<int>((int64_t{Round} + 1) % std::numeric_limits<int>::max());
    } else {
        ++CurLevel;
        if (!Levels->IsUnlimitedMaxLevel) {
            // Here the last level holds instead of wrapping as in SetLevel: with a MaxLevel of
            // 100, winning level 100 leaves CurLevel at 100.
            CurLevel = std::clamp(CurLevel, 1, GameFacts::Get().MaxLevel);
        }
    }
    // For top levels listeners get Round itself, not the id that GetLevel looks up for it.
    const int level = GetLevelMode() == ELevelMode::TopLevels ? Round : CurLevel;
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_UpdateLevelProgress, level, false);
}

int EliminateModule::GetLevel() const {
    return GetLevelMode() == ELevelMode::TopLevels ? ABTestMgr::Instance()->GetTopLevelId(Round) : CurLevel;
}

LevelState EliminateModule::GetLevelState() const {
    // Without a board, an environment or a LevelStateMgr in its context the answer is None, so
    // this may be asked before CreateBoard and after Internal_Dispose.
    EcsEnv* env = Board ? EcsController::MainEnv() : nullptr;
    const auto* level = env ? env->Context.TryGet<LevelStateMgr>() : nullptr;
    return level ? level->State : LevelState::None;
}

void EliminateModule::SetLevelMode(ELevelMode pMode, int pRound) {
    Levels->LevelMode = pMode;
    Round = pRound;
}

// A level that cannot be loaded gives an empty map. Goals with a cell id below 1 or a negative
// count are left out, while a count of 0 is kept. If a cell id comes twice, the later goal wins:
// 10 and then 3 of cell 5 gives 3.
std::map<int, int> EliminateModule::GetLevelGoals(int pLevel) {
    std::map<int, int> goals;
    if (const auto level = Loader->GetLevelDataFromCache(pLevel, GetLevelMode())) {
        for (const GoalItem& goal : level->GoalDatas) {
            if (goal.CellId >= 1 && goal.Count >= 0) {
                goals[goal.CellId] = goal.Count;
            }
        }
    }
    return goals;
}

// ---- Speed

void EliminateModule::SetGameRatio(float pRatio) {
    Engine::Clock::SetTimeScale(pRatio);
    ZelDriver::GameRatio = pRatio;
}

float EliminateModule::ChangeGameSpeed() {
    // The index starts at 2, which is normal speed, so the first call gives 1.5, the next ones 2
    // and 8, and then (5 + 1) % 6 = 0 leads back to 0.2.
    mGameSpeedIndex = (mGameSpeedIndex + 1) % GameSpeedArray.size();
    SetGameRatio(GetGameSpeed());
    return GetGameSpeed();
}

}  // namespace Tolvar

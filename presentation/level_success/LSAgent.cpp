/*
 * Carries one show after a won level from start to clean-up. Process takes the coin numbers and
 * starts the coroutine Run, which prepares the window, builds the behaviour tree and waits for a
 * state that marks the end, while OnEngineUpdate ticks the tree in between. The steps and the skip
 * button talk to each other through the states and the public coin counters. Reset undoes all of
 * it, and since Init calls Reset too, a show that was broken off leaves the window as it was.
 */
#include "presentation/level_success/LSAgent.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/DDAApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "board/view/BoardView.h"
#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/render/Camera.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/level_success/LSBT.h"
#include "presentation/level_success/StepToProp.h"
#include "presentation/rewards/LevelRewardView.h"
#include "presentation/rewards/Parts.h"

using BT::EState;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::LevelSuccess {

using namespace Eliminate;

namespace {

/// What changes during the show, and its order among the window's canvases then; 0 for what has none.
constexpr std::pair<const char*, int> LevelNodes[] = {
    {"Cav_mask", 5000},
    {"Cav_top", 5100},
    {"Cav_top/Goals/HorGrp_Goals/Tra_Goal1/Img_GoalCheck1", 5101},
    {"Cav_top/Goals/HorGrp_Goals/Tra_Goal2/Img_GoalCheck2", 5101},
    {"Cav_top/Goals/HorGrp_Goals/Tra_Goal3/Img_GoalCheck3", 5101},
    {"Cav_top/Goals/HorGrp_Goals/Tra_Goal4/Img_GoalCheck4", 5101},
    {"TopCoin", 5150},
    {"Tra_Success", 5200},
    {"Tra_imgwelldone2", 5222},
    {"Tra_imgwelldone3", 5223},
    {"Tra_imgwelldone1", 5224},
    {"Tra_imgwelldone", 5225},
    {"Tra_Success/txtprocoin", 5235},
    {"Btn_skipSuccess", 5250},
    {"Btn_continue", 5250},
};

/// A function that puts an object back as it is now.
std::function<void()> Remember(SceneObject& pNode) {
    // Either may be null; the values then fall back to defaults that are not written back.
    // Everything is read here and not in the returned function, so this has to be called before
    // the show changes the node.
    auto* canvas = pNode.Get<Engine::Canvas>();
    auto* graphic = pNode.Get<Engine::Graphic>();
    return [node = Engine::Handle<SceneObject>(&pNode), canvas = Engine::Handle<Engine::Canvas>(canvas),
            graphic = Engine::Handle<Engine::Graphic>(graphic), order = canvas ? canvas->Order : 0,
            color = graphic ? graphic->Color : glm::vec4(1), enabled = graphic && graphic->Enabled(),
            active = pNode.ActiveSelf(), place = pNode.AddRect().AnchoredPosition()] {
        // The window may be gone by the time of the restoring, and its handles are then empty.
        if (!node) {
            return;
        }
        node->SetActive(active);
        node->AddRect().SetAnchoredPosition(place);
        if (canvas) {
            canvas->Order = order;
        }
        if (graphic) {
            graphic->Color = color;
            graphic->SetEnabled(enabled);
        }
    };
}

}  // namespace

// The agent keeps a reference to pConfig, so the settings have to outlive it.
LSAgent::LSAgent(const LevelSuccessConfig& pConfig, LevelSuccessGame pGame) : Config(pConfig), Game(pGame) {
    mState.Set(Config.InitialSelfStates);
}

LSAgent::~LSAgent() = default;

// Needs a main environment to exist, since the pointer is followed without a check.
EcsEnv& LSAgent::Env() const {
    return *EcsController::MainEnv();
}

// ---- A run

void LSAgent::Init() {
    // The order matters: the old coroutine is stopped before the state under it is cleared, and
    // Reset still needs the old mLevelView to empty the coin text of the window that the last show
    // used.
    mIsUnderWay = false;
    mRun.StopAll();
    Reset();
    mLevelView = LuaUIMgr::Instance()->GetWindow("Level");
}

bool LSAgent::Abort() {
    // Init clears the flag, so it is read first. Once the player has gone on the flag is already
    // down, and a call during the last fading returns false and leaves that fading alone.
    const bool isUnderWay = mIsUnderWay;
    if (isUnderWay) {
        Init();
    }
    return isUnderWay;
}

void LSAgent::Process(int pInitialCoinCount, int pTotalCoinCount, int pRemainStep, int pTotalCashCount,
                      std::function<void()> pCompleted, ShowForm pForm, int pLevelStepEarn) {
    // A refused call drops its pCompleted without calling it.
    if (mIsUnderWay) {
        ZelFramework::HLog::Warning("LevelSuccessMgr Process: the level has its show already");
        return;
    }
    Init();
    mIsUnderWay = true;
    Form = pForm;
    // With Counters the whole initial sum counts as the worth of the goals: from 30 coins GoalCoin
    // becomes 30 and the count starts at 0. In the other forms GoalCoin is 0 and the count starts
    // at 30.
    GoalCoin = Form == ShowForm::Counters ? pInitialCoinCount : 0;
    InitialCoinCount = TotalCoinCount_Really = pInitialCoinCount - GoalCoin;
    TotalCoinCount_Predict = pTotalCoinCount;
    RemainStep = pRemainStep;
    Steps = StepWorth::Read(Game.Tables, pLevelStepEarn);
    TotalCashCount = pTotalCashCount;
    // Comes last because Prepare and CreateBT choose their branches by Form, and the steps read
    // the numbers set above.
    mRun.Start(Run(std::move(pCompleted)));
}

Task<> LSAgent::Run(std::function<void()> pCompleted) {
    Prepare();
    co_await Engine::NextFrame();
    mBT = CreateBT(*this);
    co_await Engine::NextFrame();
    co_await mBT->PrepareAllNodesAsync();
    // From here on OnEngineUpdate ticks the tree, so this has to wait until the nodes are
    // prepared.
    mIsProcessing = true;

    // There is no time limit: if no step sets this state, the show stays under way until Init or
    // Abort.
    Engine::Wait completion = Engine::Until([this] { return mState.Get(EState::LevelSuccessProcessCompleted); });
    co_await completion;
    // Lowered before the callback, so that whatever it starts finds no show under way and Process
    // accepts a new one.
    mIsProcessing = mIsUnderWay = false;
    Env().DDAApi->SetDDA(false, {});
    Env().Game.SetDDAGUI(false, {});
    Engine::Call(pCompleted);
    // The next level would have ended this.
    if (Config.DelayResetLSAgentTime > 0) {
        // The setting is in milliseconds: 1500 waits for 1.5 seconds, whatever the speed of the
        // game time.
        co_await Engine::UnscaledSeconds(Config.DelayResetLSAgentTime / 1000.0);
    }
    // The mask fades before Reset, which would put its remembered colour back at once.
    co_await HideMask();
    Reset();
    LuaUIMgr::Instance()->CloseWindow("Level", false);
}

void LSAgent::Prepare() {
    for (const auto& [path, order] : LevelNodes) {
        if (SceneObject* node = Node(path)) {
            // Has to come before the change of order below, or the show's own order would be
            // remembered as the original.
            mRestore.push_back(Remember(*node));
            if (auto* canvas = node->Get<Engine::Canvas>()) {
                canvas->Order = order;
            }
        }
    }
    if (auto* skip = Part<Engine::Button>("Btn_skipSuccess")) {
        // Clears the handlers of an earlier show, so that one click does not act twice.
        skip->Clicked.RemoveAll();
        skip->Clicked.Add([this] { OnClickSkip(); });
    }
    if (auto* goOn = Part<Engine::Button>("Btn_continue")) {
        goOn->Clicked.RemoveAll();
        goOn->Clicked.Add([this] {
            mState.Set(EState::LevelSuccessContinue, true);
            Env().AudioApi->PlaySound(Sound::LevelWinTitleFlyOut);
        });
    }
    const auto ask = [](const char* pFunction) { return LuaMgr::Call<bool>(pFunction); };
    mWorldState.Set(EState::LevelSuccessHasRemainStep, RemainStep > 0);
    // The scripts are asked once, and the tree works with these answers for the rest of the show.
    mState.Set(EState::LevelSuccessHasHFReward, ask("LevelView.HFHasReward"));
    mState.Set(EState::LevelSuccessHFIsActive, ask("LevelView.HFIsActive"));
    if (Form == ShowForm::Pieces) {
        HandleColorCount();
        HandleDDA();
        Env().GenerateApi->ForceSetBasicCreateDatas();
    }
}

void LSAgent::OnEngineUpdate() {
    if (mIsProcessing && mBT) {
        mBT->Update();
    }
}

void LSAgent::Reset() {
    mIsProcessing = false;
    // Routines and tree go before the states they work with are cleared and the window is
    // restored.
    Routines.StopAll();
    mBT = nullptr;
    mState.Reset();
    mState.Set(Config.InitialSelfStates);
    mWorldState.Reset();
    mWorldState.Set(Config.InitialWorldStates);
    // The list is emptied as it is taken, so a second Reset does not write old values over a
    // window that has changed since.
    for (const auto& restore : std::exchange(mRestore, {})) {
        restore();
    }
    if (Engine::Label* text = TextGirlCoin()) {
        text->SetText("");
    }
    // The other counters keep their values until Process sets them again.
    PropToCoinCount = BoardCoinCount = 0;
}

Task<> LSAgent::HideMask() {
    if (!ImgMask()) {
        co_return;
    }
    // The fade starts from the present alpha: from 0.6, a share of 0.5 gives 0.3 and a share of 1
    // gives 0. The mask is looked up anew at each step, because the window can disappear
    // meanwhile.
    const float alpha = ImgMask()->Color.a;
    const std::function<void(float)> fade = [this, alpha](float pShare) {
        if (Engine::Picture* mask = ImgMask()) {
            mask->Color.a = alpha * (1 - pShare);
        }
    };
    co_await Engine::Over(Config.MaskInRewardViewDisappearTime, fade);
}

// ---- The level's window

Engine::Picture* LSAgent::ImgMask() const {
    return Part<Engine::Picture>("Cav_mask");
}
Engine::Label* LSAgent::TextGirlCoin() const {
    return Part<Engine::Label>("Tra_Success/txtprocoin");
}

// Writes to all three variants of the label, so the caller need not know which one the level
// shows; a missing one is passed over.
void LSAgent::SetStepCountText(int pCount) const {
    for (const char* path :
         {"step_normal/Text_Steps", "step_hard/Text_StepsHard", "step_superhard/Text_StepsSuperHard"}) {
        if (auto* text = Part<Engine::Label>(std::string("Cav_top/Steps/") + path)) {
            text->SetText(std::to_string(pCount));
        }
    }
}

glm::vec3 LSAgent::PlaceOf(GridPosition pPosition) const {
    return Env().LogicApi->TransformGPos2HVec3(pPosition).ConvertViewVector3();
}

glm::vec3 LSAgent::BoardToUI(const glm::vec3& pPosition) const {
    const SceneObject& canvas = LuaUIMgr::Instance()->Canvas->Owner();
    // The converted point is local to the canvas and lies in its plane, hence the zero depth
    // before it is turned into a world position.
    return canvas.ToWorld(glm::vec3(Game.View.TransformWorldPos2UIPos(pPosition, canvas), 0));
}

float LSAgent::PieceScaleInUI() const {
    // A camera with a larger orthographic size shows the same object smaller, so the ratio of the
    // two sizes evens that out. With an EliScale of 1, a UI size of 10 and a board size of 5, the
    // result is 2.
    const float board = Game.View.GetCameraController().GetCamera()->OrthographicSize;
    return Env().RuntimeEliLogicCfg->EliScale.RawFloat() * LuaUIMgr::Instance()->UICamera->OrthographicSize / board;
}

// ---- Skipping

void LSAgent::OnClickSkip() {
    if (auto* skip = Part<Engine::Button>("Btn_skipSuccess")) {
        // Taken off first, so that a second click cannot count the coins again.
        skip->Clicked.RemoveAll();
    }
    // Skippable nodes see this at their next tick and change over to their second child.
    mState.Set(EState::LevelSuccessSkip, true);
    mState.Set(EState::LevelSuccessActiveBtnSkip, false);
    mState.Set(EState::LevelSuccessHideBtnSkip, true);
    LuaUIMgr::Instance()->CutSoftly();
    PlayClickSkipEffect(*this);
    EcsEnv& env = Env();
    KindRules::Each(&KindRules::CallOff, env);
    if (Form == ShowForm::Pieces && mState.CheckValue(EState::TriggerBoardPropCompleted, false)) {
        // Settles the sum at once instead of waiting for the flights: pieces still on the board
        // worth 40, 30 coins from before, 12 already brought by pieces and 5 from the board make
        // 87.
        TotalCoinCount_Really = CalculatePropToCoinCount(env.LogicApi->GetAllPropInBoard()) + InitialCoinCount +
                                PropToCoinCount + BoardCoinCount;
        AdjustRewardCoin();
        if (Engine::Label* text = TextGirlCoin()) {
            // Shows the predicted sum, which AdjustRewardCoin has just raised if the real one was
            // higher. With 87 real coins, a prediction of 80 becomes 87, while one of 90 stays and
            // is shown.
            text->SetText(std::to_string(GirlCoinCountEnd()));
        }
        if (mState.CheckValue(EState::LevelSuccessCoinStackFlyCompleted, false)) {
            CreateBoard();
        }
    }
    Game.Board.AllowLogicFrameLoop = false;
    env.AllowHint = false;
}

// ---- Coins

int LSAgent::CalculateGirlCoinLevel(int pCoins) const {
    // A threshold still belongs to the level below it. With thresholds of 50 and 100, 50 coins
    // give level 1, 51 and 100 give 2, and 101 gives 3. GirlAnim subtracts 1 to get its index.
    return pCoins <= Config.GirlCoinLv2Threshold ? 1 : pCoins > Config.GirlCoinLv3Threshold ? 3 : 2;
}

void LSAgent::AddCoin() {
    ++TotalCoinCount_Really;
    if (Engine::Label* text = TextGirlCoin()) {
        text->SetText(std::to_string(TotalCoinCount_Really));
    }
}

void LSAgent::AdjustRewardCoin() {
    const int more = TotalCoinCount_Really - TotalCoinCount_Predict;
    if (more > 0) {
        // Raised before the event goes out, so a second call without new coins sends nothing. The
        // event carries only the difference, and a sum below the prediction is left as it is.
        TotalCoinCount_Predict = TotalCoinCount_Really;
        ZelDriver::GlobalEventSvc->PublishImmediately(ZelFramework::GlobalEvent::Global_AdjustRewardCoinInBonusTime,
                                                      more);
    }
}

// Repeated pieces count each time, and a kind without an entry in the settings adds 0.
int LSAgent::CalculatePropToCoinCount(const std::vector<CellType>& pProps) const {
    int coins = 0;
    for (CellType prop : pProps) {
        coins += Config.TriggerBoardProp.RewardCoinCount(prop);
    }
    return coins;
}

int LSAgent::CalculateTriggerPropCoinRewardCountInBonusTime() {
    std::vector<CellType> props = Env().LogicApi->GetAllPropInBoard();
    // A new call discards the earlier draw and makes another, so the prediction belongs to the
    // latest list only. The number of draws comes from the board and not from RemainStep, which
    // Process sets.
    RandomPropList.clear();
    for (int step = Env().LogicApi->GetRemainStep(); step > 0; --step) {
        RandomPropList.push_back(GetRandomProp(*this));
    }
    props.insert(props.end(), RandomPropList.begin(), RandomPropList.end());
    return mPredictedBonus = CalculatePropToCoinCount(props);
}

}  // namespace Tolvar::LevelSuccess

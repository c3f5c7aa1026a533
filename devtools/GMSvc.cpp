/*
 * Gives developers keyboard shortcuts for speed, pools, moves and winning, and shows exceptions on
 * screen. OnUpdate drives it all: it first checks that the user and the build allow it, then calls
 * Start once, updates the view and goes through two tables of keys. The first table works
 * anywhere, the second only in a running level, whose LogicApi it passes to the actions.
 */
#include "devtools/GMSvc.h"

#include "autotest/ai/AutoMachine.h"
#include "autotest/replay/AutoReshowLevelBatchHandler.h"
#include "autotest/replay/AutoReshowLevelMgr.h"
#include "autotest/replay/ReshowLevelView.h"
#include "autotest/runner/AutoTestMgr.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "devtools/AuthoringTools.h"
#include "engine/async/Wait.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "framework/logging/HLog.h"
#include "level/EliminateModule.h"

using Engine::Input;
using ZelFramework::HLog;

namespace Tolvar {

using namespace Eliminate;

namespace {

// Counts on the letters following each other in Engine::Key: 'C' - 'A' is 2, so KeyOf<'C'> is two
// after Key::A.
template <char Letter>
constexpr auto KeyOf = static_cast<Engine::Key>(static_cast<int>(Engine::Key::A) + Letter - 'A');

void Speed(float pRatio) {
    EliminateModule::Instance().SetGameRatio(pRatio);
}
void RefreshPools(LogicApi&) {
    using ParticleShadow2D::Core::ResRefresh;
    // If the asset can't be loaded, the key does nothing.
    if (const auto pools = Engine::Assets::Load<ResRefresh>("GameData/Config/ResRefresh.json")) {
        pools->Refresh();
    }
}
void Win(LogicApi& pLogic) {
    // A level in the state DeadGame can't be won with the key; it only logs an error.
    if (pLogic.GetLevelState() == LevelState::DeadGame) {
        HLog::Error("死局关卡不可空格跳过!");
    } else {
        pLogic.SetLevelState(LevelState::Success);
    }
}

constexpr std::pair<Engine::Key, void (*)()> AnywhereKeys[] = {
    {KeyOf<'Q'>, [] { Speed(0.2f); }},
    {KeyOf<'W'>, [] { Speed(1); }},
    {KeyOf<'E'>, [] { Speed(4); }},
    {KeyOf<'R'>, [] { Speed(16); }},
    {KeyOf<'T'>, [] { Speed(0.05f); }},
    {KeyOf<'B'>, [] { EliminateModule::Instance().View->GetPool().DebugPoolsInfo(1); }},
    {KeyOf<'C'>, [] { EliminateModule::Instance().View->GetPool().DebugPoolsInfo(2); }},
};
// Kept apart from AnywhereKeys because these actions need the LogicApi of a level.
constexpr std::pair<Engine::Key, void (*)(LogicApi&)> LevelKeys[] = {
    {KeyOf<'A'>, [](LogicApi& pLogic) { pLogic.AddStep(-1, false); }},
    {KeyOf<'Z'>, [](LogicApi& pLogic) { pLogic.AddStep(1, false); }},
    {KeyOf<'V'>, &RefreshPools},
    {Engine::Key::Space, &Win},
};

}  // namespace

void RegisterDevTools() {
    using namespace AutoTestNew;
    Engine::RegisterComponent<ReshowLevel::AutoReshowLevelMgr>("AutoReshowLevelMgr");
    Engine::RegisterComponent<ReshowLevel::AutoReshowLevelBatchHandler>("AutoReshowLevelBatchHandler");
    Engine::RegisterComponent<ReshowLevel::ReshowLevelView>("ReshowLevelView");
    Engine::RegisterComponent<AutoTest::AutoTestMgr>("AutoTestMgr");
    Engine::RegisterComponent<AutoMachine>("AutoMachine");
    Engine::RegisterComponent<GMSvc>("GMSvc");
    Engine::RegisterComponent<ParticleShadow2D::Core::BackgroundCreator>("BackgroundCreator");
}

void GMSvc::Describe(Engine::Fields& pFields) {
    pFields("gameUser", GameUser, {"Player", "Persk"});
}

void GMSvc::Start() {
    mView.Show();
    mErrorListener = Engine::Log::AddListener([this](const Engine::LogEntry& pEntry) {
        if (pEntry.Level == Engine::LogLevel::Exception) {
            // Shown later through Frame::Post, not from within the logging call. By then the entry
            // or this component may be gone, hence the copy of the text and the handle that is
            // tested first.
            Engine::Frame::Post([self = Engine::Handle<GMSvc>(this), text = std::string(pEntry.Text)] {
                if (self) {
                    self->mErrorView.Show(text);
                }
            });
        }
    });
}

void GMSvc::OnQuit() {
    // The listener holds this, so it must not stay behind in the log.
    Engine::Log::RemoveListener(mErrorListener);
}

void GMSvc::OnUpdate() {
    const GameFacts& facts = GameFacts::Get();
    // Relies on the order of GameState: whatever stands before GameInit counts as too early.
    if (GameUser != User::Persk || !facts.IsDevelopment || facts.State < GameState::GameInit) {
        return;
    }
    // The listener also marks that Start has run, so the view is shown only once the checks above
    // have passed.
    if (!mErrorListener) {
        Start();
    }
    mView.Update();
    // Keys act in the order of the table: with Q and R pressed in one frame, the speed is set to
    // 0.2 and then to 16.
    for (const auto& [key, action] : AnywhereKeys) {
        if (Input::KeyDown(key)) {
            action();
        }
    }
    EcsEnv* env = EcsController::MainEnv();
    // The order matters, as env may be null and is tested before its Context is used.
    const bool isInLevel = facts.State == GameState::LevelGoing && env && env->Context.Has<LevelStateMgr>();
    for (const auto& [key, action] : LevelKeys) {
        if (isInLevel && Input::KeyDown(key)) {
            action(*env->LogicApi);
        }
    }
}

}  // namespace Tolvar

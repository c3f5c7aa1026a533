/*
 * Turns key presses into shortcuts for development while Enable is set. Update runs the panel
 * first, then the keys that work anywhere, then those that need a running level; the last act on
 * the LogicApi of the main board.
 */
#include "game/GMSvc.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "engine/input/Input.h"
#include "framework/logging/HLog.h"
#include "game/EliminateModule.h"
#include "game/GameRoot.h"

using Engine::Input;
using ZelFramework::HLog;

namespace Tolvar {

using namespace Eliminate;

namespace {

// Counts on the letter keys following one another in Engine::Key: 'Q' is A plus 16.
template <char Letter>
constexpr auto KeyOf = static_cast<Engine::Key>(static_cast<int>(Engine::Key::A) + Letter - 'A');

void Speed(float pRatio) {
    EliminateModule::Instance().SetGameRatio(pRatio);
}
void Win(LogicApi& pLogic) {
    // A dead game cannot be won by key; it logs an error and keeps its state.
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
constexpr std::pair<Engine::Key, void (*)(LogicApi&)> LevelKeys[] = {
    {KeyOf<'A'>, [](LogicApi& pLogic) { pLogic.AddStep(-1, false); }},
    {KeyOf<'Z'>, [](LogicApi& pLogic) { pLogic.AddStep(1, false); }},
    {Engine::Key::Space, &Win},
};

}  // namespace

void GMSvc::Init(bool pEnable) {
    Enable = pEnable;
    if (Enable) {
        // Disabling later stops the updates but does not hide a panel already shown.
        View.Show();
    }
}

void GMSvc::Update() {
    if (!Enable) {
        return;
    }
    View.Update();
    for (const auto& [key, action] : AnywhereKeys) {
        if (Input::KeyDown(key)) {
            action();
        }
    }
    EcsEnv* env = EcsController::MainEnv();
    // The env test comes before its Context is read, and guards the dereference below as well.
    const bool isInLevel =
        GameRoot::Instance().GetGameState() == GameState::LevelGoing && env && env->Context.Has<LevelStateMgr>();
    for (const auto& [key, action] : LevelKeys) {
        if (isInLevel && Input::KeyDown(key)) {
            action(*env->LogicApi);
        }
    }
}

}  // namespace Tolvar

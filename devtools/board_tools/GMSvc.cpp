/*
 * Runs the developers' tools from the component's update. In development, OnUpdate logs memory
 * when the game's state changes, starts the tools once the game has got to GameInit, and then
 * calls HandleGMKeys unless the tools are off, the user is not entitled or a text field is in use.
 * The rest is shared by panel and keys: access to the board, the top-level mode, super props and
 * shuffling.
 */
#include "devtools/board_tools/GMSvc.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "devtools/board_tools/FpsComponent.h"
#include "devtools/board_tools/GMKeys.h"
#include "devtools/console/RunningGMConsole.h"
#include "devtools/tools/MemoryLog.h"
#include "engine/async/Wait.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Settings.h"
#include "engine/ui/Controls.h"
#include "guide/GuideModule.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"
#include "widgets/dialogs/TipsUtil.h"

namespace Tolvar {

using namespace Eliminate;

void GMSvc::Describe(Engine::Fields& pFields) {
    pFields("gameUser", GameUser);
}

// ---- On and off

void GMSvc::SetGMState(bool pIsEnable) {
    FpsComponent::Enable = pIsEnable;
    if (sInstance) {
        sInstance->Enable = pIsEnable;
        pIsEnable ? sInstance->View.Show() : sInstance->View.Hide();
    }
    if (RunningGMConsole* console = RunningGMConsole::Instance(); console && pIsEnable) {
        console->OnRefreshDebugConsoleEnable(true);
    }
}

void GMSvc::Start() {
    Enable = true;
    View.Show();
    Guide::GuideModule::Instance()->IsEnable =
        Engine::Settings::Get().GetInt("QsEditorTool_EditorUseGuideSystem", 1) != 0;
    StartRoutine(ProbeMemory());
    // The listener's number also marks the tools as started: OnUpdate calls Start while it is 0,
    // and OnQuit hands it back.
    mErrorListener = Engine::Log::AddListener([this](const Engine::LogEntry& pEntry) {
        if (pEntry.Level == Engine::LogLevel::Exception) {
            // The window opens in a posted call, when the component may be gone and the entry's
            // text too; hence the handle and the copy.
            Engine::Frame::Post([self = Engine::Handle<GMSvc>(this), text = std::string(pEntry.Text)] {
                if (self) {
                    self->mErrorView.Show(text);
                }
            });
        }
    });
}

Engine::Task<> GMSvc::ProbeMemory() {
    for (constexpr double Seconds = 300;;) {
        MemoryTrendLogger::LogGcProbe("Hall");
        co_await Engine::UnscaledSeconds(Seconds);
    }
}

void GMSvc::OnQuit() {
    Engine::Log::RemoveListener(mErrorListener);
}

// Keeps letters typed into a field, a command in the panel for instance, from running as keys.
static bool IsTyping() {
    const Engine::SceneObject* selected = Engine::EventSystem::Selected();
    return selected && selected->Get<Engine::InputField>();
}

void GMSvc::OnUpdate() {
    const GameFacts& facts = GameFacts::Get();
    if (!facts.IsDevelopment) {
        return;
    }
    // The exchange stores the new state and compares the old one, so a change is logged once, and
    // mState is already the new state inside.
    if (std::exchange(mState, facts.State) != facts.State) {
        MemoryStageLogger::Log(Engine::NameOf(mState));
        if (mState == GameState::Hall) {
            MemoryTrendLogger::Log("Hall");
        }
    }
    if (mState < GameState::GameInit) {
        return;
    }
    if (!mErrorListener) {
        Start();
    }
    const bool isFor = GameUser == User::Persk || ZelFW::PackageVersionInfoStorage::IsForDevelopers;
    if (Enable && isFor && !IsTyping()) {
        HandleGMKeys();
    }
}

// ---- What panel and keys share

void GMSvc::SetTopLevelMode(bool pIsTopLevel, int pRound) {
    LuaMgr::Call("LevelMgr.SetTopLevel", pIsTopLevel);
    EliminateModule::Instance().SetLevelMode(pIsTopLevel ? ELevelMode::TopLevels : ELevelMode::Normal, pRound);
}

EcsEnv* GMSvc::Board() {
    EcsEnv* env = EcsController::MainEnv();
    return env && env->Context.Has<LevelStateMgr>() ? env : nullptr;
}

void GMSvc::ToggleSuperRainbowMode(const char* pOutside) {
    if (EcsEnv* env = Board()) {
        TipsUtil::Show(std::string("Super Prop Mode: ") + ((env->IsSuperRainbowActive ^= true) ? "On" : "Off"));
    } else if (pOutside) {
        TipsUtil::Show(pOutside);
    }
}

void GMSvc::ShuffleBoard() {
    EcsEnv* env = Board();
    if (!env || env->LogicApi->CheckBoardIsShuffling()) {
        return;
    }
    HintApi::Arrangement pieces;
    env->LogicApi->EachShowingGrid([&](Entity& pGrid) {
        const bool isFree = pGrid.Get<GState>().Value == GridState::Idle && !pGrid.Has<LockingGrid>() &&
                            !pGrid.Has<FallingCell>() && LogicApi::CheckGridIsShiftable(pGrid);
        if (isFree && pGrid.CellIn<Mid>() && !pGrid.CellIn<Top>()) {
            pieces.Grids.push_back(pGrid);
            pieces.Cells.push_back(*pGrid.CellIn<Mid>());
        }
    });
    // Grids[i] held Cells[i] until here. Mixing one list alone makes new pairs: with grids A, B, C
    // and pieces a, b, c, the order C, A, B puts a beside C. The random numbers are the level's
    // own.
    env->EliminateRand.Rand.Shuffle(pieces.Grids);
    env->HintApi->ShuffleBoard(pieces, true);
}

}  // namespace Tolvar

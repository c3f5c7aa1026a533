/*
 * Registers the functions, enums and constants by which scripts start levels, ask about goals and
 * act on the board. A call goes either to the level module through Levels(), which throws until
 * the module is ready, or to the board through BoardFunctions, which answers with a substitute
 * where there is none. Both are looked up anew at each call, so binding can come before the first
 * level and stays valid when the board changes. Some tables of counts are shared between calls, so
 * a script that keeps one may see it change.
 */
#include "level/Bindings.h"

#include "board/model/Boosters.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/view/BoardView.h"
#include "board/view/LightSimulator.h"
#include "engine/core/Clock.h"
#include "engine/core/NamedEnum.h"
#include "engine/render/Camera.h"
#include "framework/logging/HLog.h"
#include "guide/GuideModule.h"
#include "guide/GuideView.h"
#include "ids/SoundIds.h"
#include "level/ABTestMgr.h"
#include "level/DDAModule.h"
#include "level/EliminateActivityMgr.h"
#include "level/EliminateModule.h"
#include "lua/LuaComponents.h"
#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "replay/record/OperationRecorderMgr.h"
#include "ui/layout/ReferenceScreen.h"
#include "widgets/dialogs/TipsUtil.h"

using Engine::Script;
using Engine::ScriptRef;
using ZelFramework::HLog;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::SafeAreaAdapter;

namespace Tolvar {

using namespace Eliminate;

namespace {

EliminateModule& Levels() {
    // Existing is not enough: the module must also have reported success. Callers therefore need
    // no check of their own, but a script that calls too early gets the error.
    if (!EliminateModule::Exists() || !EliminateModule::Instance().Success) {
        throw std::logic_error("there are no levels yet");  // the scripts start before them
    }
    return EliminateModule::Instance();
}

/// The board while a level is played, else null. It goes before the level does, behind the window with the reward.
EcsEnv* LevelInPlay() {
    // All three must hold: the state of the game, a board, and a LevelStateMgr in its context. The
    // last lets functions offered with InLevel fetch the LevelStateMgr without asking first.
    const bool isGoing = GameFacts::Get().State == GameState::LevelGoing;
    EcsEnv* env = isGoing ? EcsController::MainEnv() : nullptr;
    return env && env->Context.Has<LevelStateMgr>() ? env : nullptr;
}

/// Offers functions about the board as LuaHelper.NAME.
class BoardFunctions {
public:
    explicit BoardFunctions(Script& pScript) : mScript(pScript) {}

    /// Outside a level it does nothing and answers with pOutside, or 0.
    template <class Function, class... Outside>
    void InLevel(const std::string& pName, Function pFunction, Outside... pOutside) {
        // Wrapping the lambda in std::function spells out its result and its parameters, from
        // which Add deduces the signature for scripts. It must therefore take its types plainly,
        // without auto parameters, and begin with EcsEnv&.
        Add(pName, &LevelInPlay, std::function(pFunction), pOutside...);
    }
    /// Offers numbers that mean nothing outside a level: whoever asks then has made a mistake, and the log says so.
    template <class Function>
    void OnlyInLevel(const std::string& pName, Function pFunction, const char* pNameInLog = nullptr) {
        // The name is copied into the lambda as a string, because the lambda stays with the script
        // after this call. Following the warning the script still gets an answer, the default
        // value of the result, such as 0.
        const auto find = [name = pNameInLog ? pNameInLog : pName] {
            EcsEnv* env = LevelInPlay();
            if (!env) {
                HLog::Warning("{0} error!, 只有在关内才能使用", name);
            }
            return env;
        };
        Add(pName, find, std::function(pFunction));
    }
    // Asks only for a main board, whatever the state of the game, so it also works while a level
    // is being prepared. Without a board it answers as InLevel does outside a level.
    template <class Function, class... Outside>
    void Always(const std::string& pName, Function pFunction, Outside... pOutside) {
        Add(pName, &EcsController::MainEnv, std::function(pFunction), pOutside...);
    }

private:
    // The common end of the three ways above, which differ just in pFind: it decides at each call
    // whether there is a board to work on.
    template <class Find, class Result, class... Args, class... Outside>
    void Add(const std::string& pName, Find pFind, std::function<Result(EcsEnv&, Args...)> pFunction,
             Outside... pOutside) {
        // Parameters are taken by value, so a const std::string& becomes a string that the call
        // owns and moves on. With an empty pOutside, Result() gives 0, false or an empty value,
        // and for void nothing; with -1 it gives -1. Everything is captured by copy, so the
        // short-lived BoardFunctions may go after binding.
        mScript.Function("LuaHelper." + pName, [=](std::decay_t<Args>... pArgs) -> Result {
            EcsEnv* env = pFind();
            return env ? pFunction(*env, std::move(pArgs)...) : Result(pOutside...);
        });
    }

    Script& mScript;
};

/// Counts by the cells' ids. Scripts that ask often have the same table filled again each time.
ScriptRef ToTable(const std::map<int, int>& pCounts, ScriptRef& pBuffer, bool pUseBuffer) {
    // The first buffered call finds no table yet and makes one, which is then kept for the next. A
    // table returned this way changes with the following buffered call; a script that wants to
    // keep its counts must ask without the buffer.
    const ScriptRef table = pUseBuffer && pBuffer ? pBuffer : LuaMgr::LuaEnv->NewTable();
    table.Assign(pCounts);
    if (pUseBuffer) {
        pBuffer = table;
    }
    return table;
}
// GetLevelGoals and GetCurLevelRemainGoals share sGoals, so a buffered answer of one is
// overwritten by the other. A script that compares the two needs at least one of them unbuffered.
ScriptRef sGoals, sCollected;

// Goals are counted by cell id, so this is the key under which coins appear among them.
const int CoinGoal = CellIdOf(CellType::Coin);

void BindWays(Script& pScript) {
    BindEnum<ELevelMode>(pScript, "ELevelMode");
    BindEnum<LevelProcessMode>(pScript, "LevelProcessMode");
    BindEnum<LevelState>(pScript, "LevelState");
    pScript.Function("LuaHelper.StartLevel", [](int pLevel, LevelProcessMode pMode, std::function<void()> pCompleted) {
        Levels().StartLevel(pLevel, pMode, pCompleted);
    });
    pScript.Function("LuaHelper.RestartLevel", [](int pLevel) { Levels().RestartLevel(pLevel); });
    pScript.Function("LuaHelper.ForceJumpLevel", [](int pLevel) {
        // Only the lower bound is checked here: 0 and below show the tip and leave the current
        // level alone.
        if (pLevel < 1) {
            TipsUtil::Show("关卡输入不合法!");
        } else {
            Levels().ForceJumpLevel(pLevel);
        }
    });
    pScript.Function("LuaHelper.GetGameSpeed", [] { return Levels().GetGameSpeed(); });
    pScript.Function("LuaHelper.ChangeGameSpeed", [] { return Levels().ChangeGameSpeed(); });
    pScript.Function("LuaHelper.BackToGameHall", [] { Levels().BackToGameHall(); });
    pScript.Function("LuaHelper.CheckLevelExist", [](int pLevel) { return Levels().Levels->CheckLevelExist(pLevel); });
    pScript.Function("LuaHelper.InitLevelNum", [](int pLevel) { Levels().InitLevelNum(pLevel); });
    pScript.Function("LuaHelper.GetLevel", [] { return Levels().GetLevel(); });
    pScript.Function("LuaHelper.AddLevel", [] { Levels().AddLevel(); });
    // The sign of the round chooses the mode: -1 means normal levels, while 0 and above mean top
    // levels. The round is passed on in both cases.
    pScript.Function("LuaHelper.SetLevelMode", [](int pRound) {
        Levels().SetLevelMode(pRound < 0 ? ELevelMode::Normal : ELevelMode::TopLevels, pRound);
    });
    pScript.Table("ABTestMgr").Function("GetLevelType", &ABTestMgr::GetLevelType);
    // InitABTestId only draws a group. To make it count, a script has to hand the number back
    // through RefreshABTestId, which also brings the guide up to date. These are bound as member
    // functions, so the check in Levels() does not cover them.
    pScript.Table("LuaHelper")
        .Function("GetTopLevelId", &ABTestMgr::GetTopLevelId)
        .Function("InitABTestId", &ABTestMgr::InitABTestId)
        .Function("RefreshABTestId", &ABTestMgr::RefreshABTestId);
    pScript.Function("LuaHelper.CheckIsLevelRecover", [] { return Levels().Recover->IsRecover(); });
    // Asks the board directly instead of LevelInPlay, so the answer is there before the game's
    // state says that the level is going. Without a board it is false.
    pScript.Function("LuaHelper.CheckIsLevelReshow", [] {
        const EcsEnv* env = EcsController::MainEnv();
        return env && env->IsShownAgain();
    });
    pScript.Function("LuaHelper.ForgetLevel", [] { Levels().Recover->RemoveMark(); });
    pScript.Function("LuaHelper.TryRecoverLevel", [] {
        // Tried once, and the outcome is copied into a table of its own, so later attempts do not
        // change what the script holds.
        const RecoverLevelMgr::Result result = Levels().Recover->TryRecoverLevel();
        const ScriptRef table = LuaMgr::LuaEnv->NewTable();
        table.Set("NeedRecover", result.NeedRecover);
        table.Set("CanRecover", result.CanRecover);
        table.Set("RecoverFailureReason", result.RecoverFailureReason);
        return table;
    });
    // Always fills the shared table, so a script must read it before asking again.
    pScript.Function("LuaHelper.GetEliminateCellData",
                     [] { return ToTable(Levels().Activities->GetEliminateActivityData(), sCollected, true); });
    // The sum over all cells of the same counts: 3 of one and 2 of another give 5.
    pScript.Function("LuaHelper.GetEliminateActivityData", [] {
        int sum = 0;
        for (const auto& [cell, count] : Levels().Activities->GetEliminateActivityData()) {
            sum += count;
        }
        return sum;
    });
    pScript.Function("LuaHelper.GetFivePersonCompetitionData",
                     [] { return Levels().ActivityMgr().GetFivePersonCompetitionData(); });
    pScript.Function("LuaHelper.GetOperationDataString", [] { return Levels().Recorder->GetDataString(); });
    // Unlike GetOperationDataString it looks at the state first. Outside a level the answer is
    // still a string, but a message with the name of the state instead of the recorded data, so
    // callers should not parse it unseen.
    pScript.Function("LuaHelper.GetCurLevelOperationData", [] {
        const GameState state = GameFacts::Get().State;
        return state == GameState::LevelGoing
                   ? Levels().Recorder->GetDataString()
                   : ZelFramework::Format("null data, game state {0} is invalid!", Engine::NameOf(state));
    });
    pScript.Function("LuaHelper.CheckHasPoolWaitPrewarm",
                     [] { return Levels().View->GetPool().CheckHasPoolWaitPrewarm(); });
    // A level that is being recovered is reason enough; the pool is asked only when there is none.
    pScript.Function("LuaHelper.CheckNeedLoadingViewFromHallToLevel", [] {
        return Levels().Recover->IsRecover() || Levels().View->GetPool().CheckHasPoolWaitPrewarm();
    });
}

void BindGoals(Script& pScript) {
    // Leaving out the second argument means a new table, which the script may keep.
    pScript.Function("LuaHelper.GetLevelGoals", [](int pLevel, std::optional<bool> pUseBuffer) {
        return ToTable(Levels().GetLevelGoals(pLevel), sGoals, pUseBuffer.value_or(false));
    });
    pScript.Function("LuaHelper.CheckIsBonusLevel",
                     [](int pLevel) { return Levels().GetLevelGoals(pLevel).contains(CoinGoal); });
    // Outside a level the table is empty, not nil, so scripts can walk through it without a check.
    // With the buffer that also empties the goals a script got from an earlier buffered call.
    pScript.Function("LuaHelper.GetCurLevelRemainGoals", [](std::optional<bool> pUseBuffer) {
        std::map<int, int> goals;
        if (EcsEnv* env = LevelInPlay()) {
            const auto& remaining = env->Context.Get<GoalMgr>().Data;
            goals.insert(remaining.begin(), remaining.end());
        }
        return ToTable(goals, sGoals, pUseBuffer.value_or(false));
    });
    pScript.Function("LuaHelper.GetCell", [](int pCellId) {
        return Engine::SchemeRow{ZelFramework::Scheme::CellScheme::OwnType, &Levels().Config->GetCell(pCellId)};
    });

    BoardFunctions board(pScript);
    board.InLevel("GetLevelStepLimit", [](EcsEnv& pEnv) { return pEnv.CurLevelData->TotalStep; });
    // Outside a level the goal counts as completed, where the default would have been false.
    board.InLevel(
        "CheckConvertGoalCompleted",
        [](EcsEnv& pEnv, int pGoalId) { return pEnv.LogicApi->CheckConvertGoalCompleted(pGoalId); }, true);
    board.OnlyInLevel("GetCurLevelInitialGoalsLayers",
                      [](EcsEnv& pEnv) { return pEnv.LogicApi->GetInitialGoalsLayers(); });
    board.OnlyInLevel("GetCurLevelRemainGoalsLayers",
                      [](EcsEnv& pEnv) { return pEnv.LogicApi->GetRemainGoalsLayers(); });
    board.OnlyInLevel("GetLevelCompleteRateByRemainGoalsLayers", [](EcsEnv& pEnv) {
        // At least 1, so that a level without layers does not divide by zero. With 40 layers at
        // first and 10 left the rate is 0.75; with 0 and 0 it is 1.
        const auto initial = static_cast<float>(std::max(pEnv.LogicApi->GetInitialGoalsLayers(), 1));
        return 1 - static_cast<float>(pEnv.LogicApi->GetRemainGoalsLayers()) / initial;
    });
    board.OnlyInLevel("GetCurLevelRemainStep", [](EcsEnv& pEnv) { return pEnv.LogicApi->GetRemainStep(); });
    board.OnlyInLevel("GetCurLevelInitialStep", [](EcsEnv& pEnv) { return pEnv.Context.Get<StepMgr>().MaxStep; });
    // The log uses a slightly different name from the one that scripts call, which matters when
    // searching for the warning.
    board.OnlyInLevel(
        "GetCurLevelUsedStep", [](EcsEnv& pEnv) { return pEnv.Context.Get<StepMgr>().UseStep; }, "GetCurLevelUseStep");
    // Board can be empty, and then there is no recorder. The pointer is fetched for each use and
    // must not be kept, since it points into that board's data.
    const auto recorder = [] {
        const auto& difficulty = DDAModule::Instance()->Board;
        return difficulty ? &difficulty->Recorder : nullptr;
    };
    // A 0 can mean three things: no level, no recorder, or a prediction of no moves.
    board.InLevel("PredictRemainStepInLevelFail",
                  [=](EcsEnv&) { return recorder() ? recorder()->PredictRemainStepInLevelFail() : 0; });
    // Does not depend on a level being in play, only on the recorder, so it can still answer after
    // the level has ended. The list and its length are asked for separately, each from the
    // recorder's present data.
    const auto genProps = [=] { return recorder() ? recorder()->GetCurLevelGenProps() : std::vector<int>(); };
    pScript.Function("LuaHelper.GetCurLevelGenProps", genProps);
    pScript.Function("LuaHelper.GetCurLevelGenPropsCount", [=] { return genProps().size(); });
    board.InLevel("GetCurLevelGenSdbCount", [](EcsEnv& pEnv) { return pEnv.CurLevelGenSdbCount; });
    const auto countCoins = [](EcsEnv& pEnv) {
        // Their goal is open-ended: it counts down from the highest number. Where so many coins are wanted, they are a
        // goal like others.
        const bool isCoinLevel = std::ranges::any_of(pEnv.CurLevelData->GoalDatas, [](const GoalItem& pGoal) {
            // A count of 0 in the level's data marks the open-ended goal. A level that wants 30
            // coins does not match and gets -1.
            return pGoal.CellId == CoinGoal && pGoal.Count == 0;
        });
        // Since the goal starts at Forever and goes down, the difference is what has been
        // collected: at Forever - 12 the answer is 12.
        return isCoinLevel ? LogicApi::Forever - pEnv.Context.Get<GoalMgr>().Data[CoinGoal] : -1;
    };
    // Outside a level it is -1 as well, so that 0 keeps its meaning of a coin level without a coin
    // so far.
    board.InLevel("GetCoinLevelCoinCollectCount", countCoins, -1);
}

void BindBoard(Script& pScript) {
    BoardFunctions board(pScript);
    board.InLevel("SetLevelState", [](EcsEnv& pEnv, LevelState pState) { pEnv.LogicApi->SetLevelState(pState); });
    board.InLevel("GetLevelState", [](EcsEnv& pEnv) { return pEnv.Context.Get<LevelStateMgr>().State; });
    board.InLevel("AddStep", [](EcsEnv& pEnv, int pAdd, bool pIsPlayAni) { pEnv.LogicApi->AddStep(pAdd, pIsPlayAni); });
    // The second number is accepted from scripts but has no effect. Being offered with Always,
    // boosters can be set before the level is going.
    board.Always("SetBooster", [](EcsEnv& pEnv, int pId, std::optional<int>) { pEnv.SetBooster(pId); });
    board.Always("SetAddStepReward", [](EcsEnv& pEnv, int pId, int pCount) { pEnv.SetAddStepReward(pId, pCount); });
    // Sets a flag on the board, whereas SetHintActiveInLevel goes through HintApi and works only
    // in a level.
    board.Always("EnableHint", [](EcsEnv& pEnv, bool pEnable) { pEnv.AllowHint = pEnable; });
    board.Always("ChargeApiEnable", [](EcsEnv&, bool) {});  // the settings decide on the charge bar
    // Switching off first cancels the hint, then disables hints; switching on cancels nothing.
    board.InLevel("SetHintActiveInLevel", [](EcsEnv& pEnv, bool pActive) {
        if (!pActive) {
            pEnv.HintApi->HintCancel();
        }
        pEnv.HintApi->EnableHint(pActive);
    });
    board.Always("PlayGoalCollectCompletedSound",
                 [](EcsEnv& pEnv) { pEnv.AudioApi->PlaySound(Sound::GoalCollectCompleted); });
    // Without a board the answer is -1 instead of the default 0.
    board.Always(
        "PlaySoundInLevel", [](EcsEnv& pEnv, int pSound) { return pEnv.AudioApi->PlaySound(pSound); }, -1);
    pScript.Function("LuaHelper.StopaddmoveBgm", [](int pBgm) {
        constexpr int Frames = 3;
        // Runs some frames later, when the board may be gone or another one may be there. That is
        // why it captures just the number of the music and looks for the board again.
        const auto stop = [pBgm](int) {
            if (EcsEnv* env = EcsController::MainEnv()) {
                env->AudioApi->StopBgm(pBgm);
            }
        };
        Levels().TimerSvc->AddFrame(Frames, stop);
    });
    // The board is not used here; InLevel merely makes sure that a level is in play before the
    // module is told to clear its input.
    board.InLevel("ClearInputData", [](EcsEnv&) { Levels().ClearInputData(); });
    board.InLevel("CheckBoardIsStable", [](EcsEnv& pEnv) { return pEnv.LogicApi->CheckBoardIsStable(); });
    board.InLevel("CheckHasCloudNeedMove", [](EcsEnv& pEnv) { return pEnv.LogicApi->CheckCloudIsMoving(); });
    board.InLevel("CheckMultiBoardMoving", [](EcsEnv& pEnv) { return pEnv.MultiBoardApi->CheckMultiBoardMoving(); });
    board.Always("CheckIsAllowOperation", [](EcsEnv& pEnv) { return pEnv.InputApi->AllowInputFrameLoop(); });

    // Boosters
    board.InLevel("CheckLevelStateCanUseMagic", [](EcsEnv& pEnv) {
        // True in these two states only; all others, and having no level, give false.
        const LevelState state = pEnv.Context.Get<LevelStateMgr>().State;
        return state == LevelState::Before || state == LevelState::Running;
    });
    // The index counts only while boosters are enabled, so one left over from before is not
    // reported. The -1 for none is also the answer outside a level, where the default 0 could be
    // taken for an index.
    const auto selected = [](EcsEnv& pEnv) {
        const MagicMgr& magic = pEnv.Context.Get<MagicMgr>();
        return magic.IsEnable ? magic.CurSelectedMagicIndex : -1;
    };
    board.InLevel("GetSelectedMagicIndex", selected, -1);
    board.InLevel("CheckIsUsingMagic", [](EcsEnv& pEnv) { return pEnv.LogicApi->CheckIsMagicUsing(); });
    board.InLevel("CancleUseMagic", [](EcsEnv& pEnv) { pEnv.LogicApi->CancleUseMagic(); });
    board.InLevel("UseMagicShuffleDice", [](EcsEnv& pEnv) {
        // Whatever the name of the function says, this uses any selected booster that needs no
        // place, and GridPosition::None stands for that. For one that needs a place the call does
        // nothing.
        if (!BoosterOf(pEnv.Context.Get<MagicMgr>().CurSelectedMagicIndex).NeedsPlace) {
            pEnv.InputApi->UseMagic(GridPosition::None);
        }
    });

    // Two names for the same switch. It is kept in GameFacts and not on the board, so it can be
    // set without a level and outlasts a change of board.
    for (const char* name : {"LuaHelper.SetSingleClickMode", "LuaHelper.SetInputMode"}) {
        pScript.Function(name, [](bool pIsSingle) { GameFacts::Get().IsSingleClickMode = pIsSingle; });
    }
    pScript.Function("LuaHelper.AddTask",
                     [](std::function<void()> pTask) { Levels().Tasks.AddTask(std::move(pTask)); });
    pScript.Table("LuaHelper").Function("ClearGuideData", &Guide::GuideModule::ClearGuideData);
    // The level in play is only the condition; the mask itself belongs to the guide's view, so the
    // guide module and its view have to be there by then.
    board.InLevel("ShowGridMask", [](EcsEnv&, int pShowType, const std::string& pHighlightUIPath) {
        Guide::GuideModule::Instance()->View->ShowGridMask(pShowType, pHighlightUIPath);
    });
    board.InLevel("HideGridMask", [](EcsEnv&) { Guide::GuideModule::Instance()->View->HideGridMask(); });
    // Scripts give a place in the world of the UI. Its camera turns that into a place on the
    // screen, and the depth is dropped, as the view wants two coordinates.
    pScript.Function("LuaHelper.AddGoalPos", [](int pCellId, const glm::vec3& pPosition) {
        Levels().View->AddGoalPos(pCellId, glm::vec2(LuaUIMgr::Instance()->UICamera->WorldToScreen(pPosition)));
    });
}

/// The board's sizes and constants as scripts know them: EliminateConst.EliSize. They follow from the settings, so that
/// scripts only read them; before the first level those that depend on one are 0.
struct BoardConstants {};

void BindConstants(Script& pScript) {
    BindEnum<SkillName>(pScript, "SkillName");
    // Makes the getter for one member of the level's configuration, given as a pointer to that
    // member. The getter looks up the board at each read, so it follows from level to level, and
    // it gives 0 when the board or its configuration is missing.
    const auto ofLevel = [](HMath::HInt RuntimeEliLogicCfg::*pValue) {
        return [pValue](BoardConstants&) {
            const EcsEnv* env = EcsController::MainEnv();
            return env && env->RuntimeEliLogicCfg ? ((*env->RuntimeEliLogicCfg).*pValue).RawFloat() : 0.0f;
        };
    };
    // Width by height. ScreenAdjust divides the reference shape by the real one: 0.5 by 0.4 gives
    // 1.25, and above 1 the screen is narrower than the reference.
    const auto shape = [](glm::vec2 pSize) { return pSize.x / pSize.y; };
    // Each property is worked out when it is read, so a change of screen or frame rate needs no
    // new binding. ViewDeltaTime comes from the target frame rate and is not measured: at 60 it is
    // about 0.0167 seconds. Those that ask Levels(), such as COIN_N and CellAndGridScale, throw
    // until the levels are ready, while those made by ofLevel give 0.
    pScript.Class<BoardConstants>("EliminateConst")
        .Method("CameraPosAdjust",
                [](BoardConstants&, int pRowMin, int pRowMax, int pColMin, int pColMax) {
                    if (EcsEnv* env = LevelInPlay()) {
                        env->LogicApi->CameraPosAdjust(pRowMin, pRowMax, pColMin, pColMax);
                    }
                })
        .Property("CameraPos",
                  [](BoardConstants&) {
                      const Engine::Camera* camera = Levels().View->GetCameraController().GetCamera();
                      // Before there is a camera, scripts get the origin.
                      return camera ? camera->Owner().Position() : glm::vec3(0);
                  })
        .Property("CameraPosOffset",
                  [ofLevel](BoardConstants& pSelf) {
                      // A quarter of a cell upwards: with an EliSize of 1.2 it is 0.3, and without
                      // a level it is 0.
                      return glm::vec3(0, ofLevel(&RuntimeEliLogicCfg::EliSize)(pSelf) / 4, 0);
                  })
        .Property("ScreenWidth", [](BoardConstants&) { return SafeAreaAdapter::ScreenSize().x; })
        .Property("ScreenHeight", [](BoardConstants&) { return SafeAreaAdapter::ScreenSize().y; })
        .Property("RefWidth", [](BoardConstants&) { return +ReferenceScreen.x; })
        .Property("RefHeight", [](BoardConstants&) { return +ReferenceScreen.y; })
        .Property("ScreenAdjust",
                  [=](BoardConstants&) { return shape(ReferenceScreen) / shape(SafeAreaAdapter::ScreenSize()); })
        .Property("ViewDeltaTime",
                  [](BoardConstants&) { return 1 / static_cast<float>(Engine::Clock::TargetFrameRate()); })
        .Property("CellSkinScale", [](BoardConstants&) { return +LightSimulator::CellSkinScale; })
        .Property("CellAndGridScale", [](BoardConstants&) { return Levels().Settings->View.CellAndGridScale; })
        .Property("LevelBgScale", [](BoardConstants&) { return 1 / GameFacts::Get().BgScaleRatio; })
        .Property("COIN_N", [](BoardConstants&) { return Levels().CoinCount; })
        .Property("BUNNY_CHECK_FRAME", [](BoardConstants&) { return +EliminateConst::BUNNY_CHECK_FRAME; })
        .Property("EliScale", ofLevel(&RuntimeEliLogicCfg::EliScale))
        .Property("EliSize", ofLevel(&RuntimeEliLogicCfg::EliSize))
        .Property("EliSize_Raw", ofLevel(&RuntimeEliLogicCfg::EliSize_Raw))
        .Property("EliBevelSize", ofLevel(&RuntimeEliLogicCfg::EliBevelSize))
        .Property("EliBevelSize_Raw", ofLevel(&RuntimeEliLogicCfg::EliBevelSize_Raw))
        .Property("GeneratingNewPointTime", ofLevel(&RuntimeEliLogicCfg::GeneratingNewPointTime))
        .Property("GeneratingNewPointEndVelocity", ofLevel(&RuntimeEliLogicCfg::GeneratingNewPointEndVelocity));
    // The published object holds no data; it only gives scripts something on which to read the
    // properties registered above.
    pScript.Constant("EliminateConst", BoardConstants());
}

void BindDebugFile(Script& pScript) {
    pScript.Function("DebugLuaFileMgr.GetLuaFileContent", &GetLuaFileContent);
    pScript.Function("DebugLuaFileMgr.LoadDebugLuaFile", [] {
        // Outside development the call does nothing and raises no error. The content is fetched at
        // each call, so calling again runs what it is by then.
        if (GameFacts::Get().IsDevelopment) {
            LuaMgr::LuaEnv->Run(GetLuaFileContent(), "chunk");
        }
    });
}

}  // namespace

// Only registers: no group calls Levels() or touches a board while binding, just inside the
// functions it offers. A new function should keep to that, or binding before the levels are ready
// would throw.
void BindLevels(Script& pScript) {
    BindWays(pScript);
    BindGoals(pScript);
    BindBoard(pScript);
    BindConstants(pScript);
    BindDebugFile(pScript);
}

}  // namespace Tolvar

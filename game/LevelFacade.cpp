/*
 * Gives the scripts their functions for levels, goals, the board, boosters and scenery. BindLevels
 * only registers them; the module, the board and the game state are looked up anew at each call,
 * so a function bound once follows the board that is there at the time. Functions that need a
 * board are wrapped: InLevel asks for a level in play, OnBoard for a main board in whatever game
 * state, Validated for a level in play and logs a warning without one. What concerns the level
 * module goes through Levels(), which throws until that module has succeeded.
 */
#include "board/pipeline/EcsController.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/view/BoardView.h"
#include "board/view/ParticleComps.h"
#include "difficulty/DataRecorder.h"
#include "engine/render/Camera.h"
#include "framework/logging/HLog.h"
#include "game/ABTestMgr.h"
#include "game/CameraMgr.h"
#include "game/EliminateActivityMgr.h"
#include "game/EliminateModule.h"
#include "game/Facade.h"
#include "game/GameRoot.h"
#include "game/Managers.h"
#include "guide/GuideModule.h"
#include "guide/GuideView.h"
#include "lua/LuaComponents.h"
#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "replay/record/OperationRecorderMgr.h"

using Engine::Script;
using ZelFramework::HLog;

namespace Tolvar {

using namespace Eliminate;

namespace {

// Called inside the bound functions and not while binding, so registering early does no harm: it
// is the script's call that fails. In functions wrapped by InLevel it runs only once a board has
// been found.
EliminateModule& Levels() {
    if (!EliminateModule::Exists() || !EliminateModule::Instance().Success) {
        throw std::logic_error("there are no levels yet");  // the scripts start before them
    }
    return EliminateModule::Instance();
}

/// The board while a level is played, else null. It goes before the level does, behind the window with the reward.
EcsEnv* LevelInPlay() {
    const bool isGoing = GameRoot::Instance().GetGameState() == GameState::LevelGoing;
    EcsEnv* env = isGoing ? EcsController::MainEnv() : nullptr;
    // A board without a LevelStateMgr counts as none, so functions bound through InLevel may get
    // that component without asking for it first.
    return env && env->Context.Has<LevelStateMgr>() ? env : nullptr;
}

/// A function about the board that pFind gives; without one it does nothing and answers with pOutside, if anything.
template <class Result, class... Args, class... Outside>
auto With(EcsEnv* (*pFind)(), Result (*pFunction)(EcsEnv&, Args...), Outside... pOutside) {
    // Everything is captured by value, since the closure lives on in the script environment.
    // Arguments are taken decayed, as copies of their own, and moved on. With no pOutside the
    // answer is Result(): nothing for void, zero for a number.
    return [=](std::decay_t<Args>... pArgs) -> Result {
        EcsEnv* env = pFind();
        return env ? pFunction(*env, std::move(pArgs)...) : Result(pOutside...);
    };
}
template <class Function, class... Outside>
auto InLevel(Function pFunction, Outside... pOutside) {
    // pFunction must be a plain function pointer, because With deduces Result and Args from it and
    // deduction does not look through a lambda's conversion. Hence the + before the lambdas that
    // are passed in.
    return With(&LevelInPlay, pFunction, pOutside...);
}
/// … outside levels, too.
template <class Function, class... Outside>
auto OnBoard(Function pFunction, Outside... pOutside) {
    // The game state is not asked, so the board may be one without a LevelStateMgr; functions
    // bound this way must not rely on it.
    return With(&EcsController::MainEnv, pFunction, pOutside...);
}
/// … for numbers that mean nothing outside a level: whoever asks then has made a mistake, and the log says so.
template <class Result>
auto Validated(const char* pName, Result (*pFunction)(EcsEnv&)) {
    return [=] {
        // Looked up once, so that the warning and the answer agree. The script still gets a usable
        // number, 0, and has to know that it may mean "no level".
        EcsEnv* env = LevelInPlay();
        if (!env) {
            HLog::Warning("{0} error!, 只有在关内才能使用", pName);
        }
        return env ? pFunction(*env) : Result(0);
    };
}

// Returns a copy: what a script does with it leaves the goals of the board alone.
std::map<int, int> RemainGoals(EcsEnv& pEnv) {
    const auto& goals = pEnv.Context.Get<GoalMgr>().Data;
    return {goals.begin(), goals.end()};
}

// Worked out during static initialisation, so the transformation must not need anything that is
// set up later. It is the id by which goals are compared with coins below.
const int CoinGoal = LogicApi::TransformCellType2CellId(CellType::Coin, ColorType::None, 1);

void BindWays(Script& pScript) {
    BindEnum<ELevelMode>(pScript, "ELevelMode");
    BindEnum<LevelProcessMode>(pScript, "LevelProcessMode");
    BindEnum<LevelState>(pScript, "LevelState");
    pScript.Function("LuaHelper.StartLevel", [](int pLevel, LevelProcessMode pMode, std::function<void()> pCompleted) {
        Levels().StartLevel(pLevel, pMode, pCompleted);
    });
    pScript.Function("LuaHelper.RestartLevel", [](int pLevel) { Levels().RestartLevel(pLevel); });
    // Level numbers begin at 1: for 0 or -3 the player sees a tip, and the level module is not
    // asked at all.
    pScript.Function("LuaHelper.ForceJumpLevel", [](int pLevel) {
        if (pLevel < 1) {
            LuaMgr::Call("TipsUtil.Show", std::string("关卡输入不合法!"));
        } else {
            Levels().ForceJumpLevel(pLevel);
        }
    });
    pScript.Function("LuaHelper.BackToGameHall", [] { Levels().BackToGameHall(); });
    pScript.Function("LuaHelper.CheckLevelExist", [](int pLevel) { return Levels().Levels->CheckLevelExist(pLevel); });
    pScript.Function("LuaHelper.InitLevelNum", [](int pLevel) { Levels().InitLevelNum(pLevel); });
    pScript.Function("LuaHelper.GetLevel", [] { return Levels().GetLevel(); });
    pScript.Function("LuaHelper.AddLevel", [] { Levels().AddLevel(); });
    // A negative round stands for the normal mode: -1 gives Normal, while 0 already gives
    // TopLevels. The round is passed on in both cases.
    pScript.Function("LuaHelper.SetLevelMode", [](int pRound) {
        Levels().SetLevelMode(pRound < 0 ? ELevelMode::Normal : ELevelMode::TopLevels, pRound);
    });
    pScript.Function("LuaHelper.GetTopLevelId", [](int pRound) { return Managers::ABTest->GetTopLevelId(pRound); });
    pScript.Function("LuaHelper.InitABTestId", [] { return Managers::ABTest->InitABTestId(); });
    pScript.Function("LuaHelper.RefreshABTestId", [](int pId) { Managers::ABTest->RefreshABTestId(pId); });
    pScript.Function("LuaHelper.CheckIsLevelRecover", [] { return Levels().Recover->IsRecover(); });
    pScript.Function("LuaHelper.TryRecoverLevel", [] {
        const RecoverLevelMgr::Result result = Levels().Recover->TryRecoverLevel();
        // Scripts read the result by these three field names, so renaming one here breaks them
        // without an error in C++. Each call makes a new table.
        const Engine::ScriptRef table = LuaMgr::LuaEnv->NewTable();
        table.Set("NeedRecover", result.NeedRecover);
        table.Set("CanRecover", result.CanRecover);
        table.Set("RecoverFailureReason", result.RecoverFailureReason);
        return table;
    });
    pScript.Function("LuaHelper.GetEliminateCellData", [] { return Levels().Activities->GetEliminateActivityData(); });
    // Unlike GetEliminateCellData, which hands over the counts by cell, this gives only their sum:
    // counts of 3 and 4 make 7, and no entries make 0.
    pScript.Function("LuaHelper.GetEliminateActivityData", [] {
        int sum = 0;
        for (const auto& [cell, count] : Levels().Activities->GetEliminateActivityData()) {
            sum += count;
        }
        return sum;
    });
    pScript.Function("LuaHelper.GetOperationDataString", [] { return Levels().Recorder->GetDataString(); });
    // Outside a level the answer is a text too, naming the state, so scripts always get a string
    // and cannot take an empty one as the sign of failure.
    pScript.Function("LuaHelper.GetCurLevelOperationData", [] {
        const GameState state = GameRoot::Instance().GetGameState();
        return state == GameState::LevelGoing
                   ? Levels().Recorder->GetDataString()
                   : ZelFramework::Format("null data, game state {0} is invalid!", ZelFramework::NameOf(state));
    });
    pScript.Function("LuaHelper.CheckHasPoolWaitPrewarm",
                     [] { return Levels().View->GetPool().CheckHasPoolWaitPrewarm(); });
    // Going from the hall to a level needs the loading view if a level is being recovered or if
    // some pool still waits to be prewarmed; either is enough.
    pScript.Function("LuaHelper.CheckNeedLoadingViewFromHallToLevel", [] {
        return Levels().Recover->IsRecover() || Levels().View->GetPool().CheckHasPoolWaitPrewarm();
    });
}

void BindGoals(Script& pScript) {
    // The second argument is accepted and ignored, so scripts may pass it or leave it out.
    pScript.Function("LuaHelper.GetLevelGoals",
                     [](int pLevel, std::optional<bool>) { return Levels().GetLevelGoals(pLevel); });
    // One coin goal among others is enough here, whatever its count. GetCoinLevelCoinCollectCount
    // below is stricter and wants an open-ended one.
    pScript.Function("LuaHelper.CheckIsBonusLevel",
                     [](int pLevel) { return Levels().GetLevelGoals(pLevel).contains(CoinGoal); });
    // Outside a level this is an empty map without a warning, unlike the functions bound through
    // Validated.
    pScript.Function("LuaHelper.GetCurLevelRemainGoals", [](std::optional<bool>) {
        EcsEnv* env = LevelInPlay();
        return env ? RemainGoals(*env) : std::map<int, int>();
    });
    pScript.Function("LuaHelper.GetLevelStepLimit", InLevel(
                                                        +[](EcsEnv& pEnv) { return pEnv.CurLevelData->TotalStep; }, 0));
    pScript.Function("LuaHelper.GetCurLevelInitialGoalsLayers", Validated(
                                                                    "GetCurLevelInitialGoalsLayers", +[](EcsEnv& pEnv) {
                                                                        return pEnv.LogicApi->GetInitialGoalsLayers();
                                                                    }));
    pScript.Function("LuaHelper.GetCurLevelRemainGoalsLayers", Validated(
                                                                   "GetCurLevelRemainGoalsLayers", +[](EcsEnv& pEnv) {
                                                                       return pEnv.LogicApi->GetRemainGoalsLayers();
                                                                   }));
    pScript.Function("LuaHelper.GetLevelCompleteRateByRemainGoalsLayers",
                     Validated(
                         "GetLevelCompleteRateByRemainGoalsLayers", +[](EcsEnv& pEnv) {
                             // At least 1, so that a level without layers does not divide by zero:
                             // 0 of 0 gives 1 - 0/1 = 1, complete. With 20 layers at first and 5
                             // left the rate is 1 - 0.25 = 0.75. Should more remain than there
                             // were at first, it is negative: 25 of 20 gives -0.25.
                             const int initial = std::max(pEnv.LogicApi->GetInitialGoalsLayers(), 1);
                             return 1 - static_cast<float>(pEnv.LogicApi->GetRemainGoalsLayers()) /
                                            static_cast<float>(initial);
                         }));
    pScript.Function("LuaHelper.GetCurLevelRemainStep",
                     Validated(
                         "GetCurLevelRemainStep", +[](EcsEnv& pEnv) { return pEnv.LogicApi->GetRemainStep(); }));
    pScript.Function("LuaHelper.GetCurLevelInitialStep",
                     Validated(
                         "GetCurLevelInitialStep", +[](EcsEnv& pEnv) { return pEnv.Context.Get<StepMgr>().MaxStep; }));
    pScript.Function("LuaHelper.GetCurLevelUsedStep",
                     Validated(
                         "GetCurLevelUseStep", +[](EcsEnv& pEnv) { return pEnv.Context.Get<StepMgr>().UseStep; }));
    // The board itself is not used; InLevel is here only so that the prediction is not asked for
    // without a level, when the answer is 0.
    pScript.Function("LuaHelper.PredictRemainStepInLevelFail",
                     InLevel(
                         +[](EcsEnv&) { return Levels().PlayData->PredictRemainStepInLevelFail(); }, 0));
    // Shared by the two functions below, so asking for the count without a level logs the same
    // warning and gives 0.
    const auto genProps = [] {
        if (!LevelInPlay()) {
            HLog::Warning("GetCurLevelGenProps warring! 当前尚未初始化关卡数据记录器");
        }
        return LevelInPlay() ? Levels().PlayData->GetCurLevelGenProps() : std::vector<int>();
    };
    pScript.Function("LuaHelper.GetCurLevelGenProps", genProps);
    // genProps is copied into the closure, because the local is gone when BindGoals returns.
    pScript.Function("LuaHelper.GetCurLevelGenPropsCount", [=] { return genProps().size(); });
    pScript.Function("LuaHelper.GetCurLevelGenSdbCount",
                     InLevel(
                         +[](EcsEnv& pEnv) { return pEnv.CurLevelGenSdbCount; }, 0));
    // Their goal is open-ended: it counts down from the highest number. Where so many coins are wanted, they are a goal
    // like others.
    pScript.Function("LuaHelper.GetCoinLevelCoinCollectCount",
                     InLevel(
                         +[](EcsEnv& pEnv) {
                             // An open-ended coin goal stands in the level's data with a count of
                             // 0. What remains of it is taken from LogicApi::Forever: after 12
                             // coins Forever - 12 is left, and the answer is 12. A level that
                             // wants 30 coins answers -1, as does a call outside levels, so 0
                             // means a coin level in which nothing has been collected yet.
                             const auto& goals = pEnv.CurLevelData->GoalDatas;
                             const bool isCoinLevel = std::ranges::any_of(goals, [](const GoalItem& pGoal) {
                                 return pGoal.CellId == CoinGoal && pGoal.Count == 0;
                             });
                             return isCoinLevel ? LogicApi::Forever - pEnv.Context.Get<GoalMgr>().Data[CoinGoal] : -1;
                         },
                         -1));
    // The row holds a pointer to the cell in Config and no copy, so it is good only as long as
    // that cell stays where it is.
    pScript.Function("LuaHelper.GetCell", [](int pCellId) {
        return Engine::SchemeRow{ZelFramework::Scheme::CellScheme::kType, &Levels().Config->GetCell(pCellId)};
    });
}

void BindBoard(Script& pScript) {
    // Without a level a function that returns nothing simply does nothing: the script gets no sign
    // that its wish was dropped.
    pScript.Function("LuaHelper.SetLevelState",
                     InLevel(+[](EcsEnv& pEnv, LevelState pState) { pEnv.LogicApi->SetLevelState(pState); }));
    // LevelState::None tells scripts that no level is in play.
    pScript.Function("LuaHelper.GetLevelState",
                     InLevel(
                         +[](EcsEnv& pEnv) { return pEnv.Context.Get<LevelStateMgr>().State; }, LevelState::None));
    pScript.Function("LuaHelper.AddStep", InLevel(+[](EcsEnv& pEnv, int pAdd, bool pIsPlayAni) {
                         pEnv.LogicApi->AddStep(pAdd, pIsPlayAni);
                     }));
    // The third argument is accepted but not used. OnBoard lets boosters be set on a main board
    // even when the game state is not LevelGoing.
    pScript.Function("LuaHelper.SetBooster",
                     OnBoard(+[](EcsEnv& pEnv, int pId, std::optional<int>) { pEnv.SetBooster(pId); }));
    pScript.Function("LuaHelper.SetAddStepReward",
                     OnBoard(+[](EcsEnv& pEnv, int pId, int pCount) { pEnv.SetAddStepReward(pId, pCount); }));
    pScript.Function("LuaHelper.EnableHint", OnBoard(+[](EcsEnv& pEnv, bool pEnable) { pEnv.AllowHint = pEnable; }));
    pScript.Function("LuaHelper.ChargeApiEnable", [](bool) {});  // the settings decide on the charge bar
    // Works on the HintApi of a level in play, whereas EnableHint above sets a flag of the board
    // itself; neither function touches the other's setting. Switching off cancels the hint first
    // and then disables hints.
    pScript.Function("LuaHelper.SetHintActiveInLevel", InLevel(+[](EcsEnv& pEnv, bool pActive) {
                         if (!pActive) {
                             pEnv.HintApi->HintCancel();
                         }
                         pEnv.HintApi->EnableHint(pActive);
                     }));
    pScript.Function("LuaHelper.PlayGoalCollectCompletedSound",
                     OnBoard(+[](EcsEnv& pEnv) { pEnv.AudioApi->PlaySound(2020); }));
    pScript.Function("LuaHelper.ClearInputData", InLevel(+[](EcsEnv&) { Levels().ClearInputData(); }));
    // Without a level the board counts as not stable, so a script that waits for true must also
    // stop waiting when the level ends. The two checks for movement below answer false as well,
    // which there means that nothing moves.
    pScript.Function("LuaHelper.CheckBoardIsStable",
                     InLevel(
                         +[](EcsEnv& pEnv) { return pEnv.LogicApi->CheckBoardIsStable(); }, false));
    pScript.Function("LuaHelper.CheckHasCloudNeedMove",
                     InLevel(
                         +[](EcsEnv& pEnv) { return pEnv.LogicApi->CheckCloudIsMoving(); }, false));
    pScript.Function("LuaHelper.CheckMultiBoardMoving",
                     InLevel(
                         +[](EcsEnv& pEnv) { return pEnv.MultiBoardApi->CheckMultiBoardMoving(); }, false));
    // Reads whether the board takes input at the moment; with no board there is nothing to
    // operate, hence false.
    pScript.Function("LuaHelper.CheckIsAllowOperation",
                     OnBoard(
                         +[](EcsEnv& pEnv) { return pEnv.AllowInputFrameLoop; }, false));

    // Boosters
    pScript.Function("LuaHelper.CheckLevelStateCanUseMagic",
                     InLevel(
                         +[](EcsEnv& pEnv) {
                             // Boosters may be used before the first move and during play; any
                             // other state, or no level, says no.
                             const LevelState state = pEnv.Context.Get<LevelStateMgr>().State;
                             return state == LevelState::Before || state == LevelState::Running;
                         },
                         false));
    pScript.Function("LuaHelper.GetSelectedMagicIndex", InLevel(
                                                            +[](EcsEnv& pEnv) {
                                                                // The index counts only while magic is enabled.
                                                                // Otherwise the answer is -1, whatever
                                                                // CurSelectedMagicIndex still holds, and that is
                                                                // also the answer outside levels.
                                                                const MagicMgr& magic = pEnv.Context.Get<MagicMgr>();
                                                                return magic.IsEnable ? magic.CurSelectedMagicIndex
                                                                                      : -1;
                                                            },
                                                            -1));
    pScript.Function("LuaHelper.CheckIsUsingMagic",
                     InLevel(
                         +[](EcsEnv& pEnv) { return pEnv.LogicApi->CheckIsMagicUsing(); }, false));
    pScript.Function("LuaHelper.SelectMagic",
                     InLevel(+[](EcsEnv& pEnv, int pIndex) { pEnv.LogicApi->SelectMagic(pIndex); }));
    pScript.Function("LuaHelper.CancleUseMagic", InLevel(+[](EcsEnv& pEnv) { pEnv.LogicApi->CancleUseMagic(); }));
    // Acts only if the dice, index 3, is the current selection, so SelectMagic has to come first;
    // with another index selected the call does nothing. This booster aims at no cell, hence
    // GridPosition::None.
    pScript.Function("LuaHelper.UseMagicShuffleDice",
                     InLevel(+[](EcsEnv& pEnv) {
                         constexpr int ShuffleDice = 3;
                         if (pEnv.Context.Get<MagicMgr>().CurSelectedMagicIndex == ShuffleDice) {
                             pEnv.InputApi->UseMagic(GridPosition::None);
                         }
                     }));

    // Two names for one switch: the last call through either of them counts.
    for (const char* name : {"LuaHelper.SetSingleClickMode", "LuaHelper.SetInputMode"}) {
        pScript.Function(name, [](bool pIsSingle) { GameRoot::Instance().IsSingleClickMode = pIsSingle; });
    }
    pScript.Function("LuaHelper.AddTask",
                     [](std::function<void()> pTask) { Levels().Tasks.AddTask(std::move(pTask)); });
    pScript.Function("LuaHelper.ShowGridMask", [](int pShowType, const std::string& pHighlightUIPath) {
        Guide::GuideModule::Instance()->View->ShowGridMask(pShowType, pHighlightUIPath);
    });
    pScript.Function("LuaHelper.HideGridMask", [] { Guide::GuideModule::Instance()->View->HideGridMask(); });
    // Scripts give a position in the world of the UI camera, while the view wants one on the
    // screen; the depth that the conversion yields is dropped.
    pScript.Function("LuaHelper.AddGoalPos", [](int pCellId, const glm::vec3& pPosition) {
        Levels().View->AddGoalPos(pCellId, glm::vec2(Managers::LuaUI->UICamera->WorldToScreen(pPosition)));
    });
}

void BindDebugFile(Script& pScript) {
    pScript.Function("DebugLuaFileMgr.GetLuaFileContent", &GetLuaFileContent);
    pScript.Function("DebugLuaFileMgr.LoadDebugLuaFile", [] {
        // Elsewhere than in development the call does nothing and tells the script nothing. The
        // content is read anew each time, so a changed file takes effect with the next call.
        if (GameRoot::IsDevelopment()) {
            LuaMgr::LuaEnv->Run(GetLuaFileContent(), "chunk");
        }
    });
}

/// Of what the game does not have yet, scripts hear what they would hear in a level without it.
void BindMissing(Script& pScript) {
    pScript.Function("LuaHelper.GetFivePersonCompetitionData", [] { return 0; });
}

/// For the group of particles that a node carries; without one nothing happens.
template <class... Args>
auto WithParticles(void (*pFunction)(ParticleComps&, Args...)) {
    return [=](Engine::SceneObject* pNode, Args... pArgs) {
        // A null node and a node without the component are treated alike. Init runs before every
        // function, so scripts need not call InitParticleComps first, but Init must bear being
        // called again and again.
        if (auto* particles = pNode ? pNode->Get<ParticleComps>() : nullptr) {
            particles->Init();
            pFunction(*particles, pArgs...);
        }
    };
}

void BindScenery(Script& pScript) {
    pScript.Function("LuaHelper.SetLogoState", &CameraMgr::OnSetLogoState);
    pScript.Function("LuaHelper.SetSceneBG",
                     [](std::shared_ptr<Engine::Sprite> pPicture) { CameraMgr::OnSetBgTexture(std::move(pPicture)); });
    // The same name is bound a second time for scripts that hold a texture; it is made into a
    // sprite first, because that is what CameraMgr takes.
    pScript.Function("LuaHelper.SetSceneBG", [](std::shared_ptr<Engine::Texture> pTexture) {
        CameraMgr::OnSetBgTexture(Engine::Sprite::Create(std::move(pTexture)));
    });
    pScript.Function("LuaHelper.EnableParticleShadow",
                     [](bool pEnable) { ParticleConfig::Get().IsEnableShadow_GM = pEnable; });
    // The function is empty on purpose: the Init in WithParticles is all that is wanted.
    pScript.Function("LuaHelper.InitParticleComps", WithParticles(+[](ParticleComps&) {}));
    pScript.Function("LuaHelper.PlayParticleComps", WithParticles(+[](ParticleComps& pParticles, int pAddOrder) {
                         // A group that is already playing keeps its layer, so a second call with
                         // another pAddOrder has no effect until it stops. The reset comes before
                         // the addition, so that pAddOrder is not added to what an earlier call
                         // left.
                         if (!pParticles.IsPlaying()) {
                             pParticles.ResetScreenLayer();
                             pParticles.AddScreenLayer(pAddOrder);
                             pParticles.Play();
                         }
                     }));
    pScript.Function("LuaHelper.StopParticleComps",
                     WithParticles(+[](ParticleComps& pParticles) { pParticles.Stop(); }));
}

}  // namespace

// Must run before the scripts that use these names. It needs neither a level nor a board, as the
// functions look for them only when called.
void BindLevels(Script& pScript) {
    BindWays(pScript);
    BindGoals(pScript);
    BindBoard(pScript);
    BindScenery(pScript);
    BindDebugFile(pScript);
    BindMissing(pScript);
}

}  // namespace Tolvar

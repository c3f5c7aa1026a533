/*
 * Builds the developers' panel, binds its buttons and refreshes its frame rate and difficulty
 * texts about twice a second. Show calls Init when there is no panel yet, while Hide and Update
 * cope with its absence. Init binds a table of button names and plain functions, and adds by hand
 * the buttons that need the panel itself. Actions on the board pass through InLevel, which drops
 * them outside a running level. JumpLevel reads the input field, announces the mode and round
 * through events, and then has EliminateModule change the level.
 */
#include "devtools/GMView.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "board/view/ParticleComps.h"
#include "engine/core/Clock.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "game/GameRoot.h"
#include "game/Managers.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "resources/IResService.h"
#include "widgets/dialogs/TipsUtil.h"

#include <charconv>

using ZelFramework::GlobalEvent;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

namespace {

EliminateModule& Levels() {
    return EliminateModule::Instance();
}

// Turns an action on the board into a function without parameters, whose address fits the table of
// buttons. Outside LevelGoing a click does nothing, so the actions need no check of their own for
// an open level.
template <void (*Action)(EcsEnv&)>
void InLevel() {
    if (GameRoot::Instance().GetGameState() == GameState::LevelGoing) {
        Action(*EcsController::MainEnv());
    }
}

void Shuffle(EcsEnv& pEnv) {
    if (const auto pieces = pEnv.HintApi->TryGetShuffleDatas(10)) {
        pEnv.HintApi->ShuffleBoard(*pieces, true);
    }
}

/// The last level that was played.
void Reshow() {
    Levels().Recorder->ReleaseSaver();
    // The first key with data wins, so the order of GetAllRecorderKeys decides which level is
    // shown. When all are empty, no level is started.
    for (const std::string& key : RecordableOperationDataLoader::GetAllRecorderKeys()) {
        if (!RecordableOperationDataLoader::IsEmptyData(RecordableOperationDataLoader::Folder() / key)) {
            Levels().ReshowLevel(key);
            return;
        }
    }
}

void ClearGuideData() {
    Guide::GuideModule::Instance()->ClearGuideData();
    Guide::GuideModule::Instance()->RefreshGuideTasks(Managers::ABTest->Copy());
}

/// How the level adjusts itself.
std::string TellDifficulty() {
    const auto& difficulty = DDAModule::Instance()->Board;
    // The empty text blanks the label, so nothing stays there from a level that has ended.
    if (!difficulty || GameRoot::Instance().GetGameState() != GameState::LevelGoing) {
        return "";
    }
    const auto state = difficulty->Recorder.GetAdjustment();
    const auto& data = difficulty->Recorder.CurrentData();
    // Stays 0 until the level has recorded a step. With a last prediction of 12 and 15 steps
    // expected, the second line reads "12 / 15".
    const int predicted = data && !data->StepDataList.empty() ? data->StepDataList.back().PredictStepCountByDT : 0;
    return ZelFramework::Format("{0} {1}\n{2} / {3}", state.IsEnable ? std::to_string(state.DDAIndex) : "off",
                                difficulty->Controller.Ratio.ToString(), predicted, state.ExpectedStepCount);
}

// The names must be those of buttons below Group in the template. The functions capture nothing,
// which lets them be plain pointers in a constexpr table; the plus makes the lambda a pointer that
// can be a template argument.
constexpr std::pair<const char*, void (*)()> Buttons[] = {
    {"Btn_EasyLevels", [] { DDAModule::Instance()->AlwaysAdjust(); }},
    {"Btn_Shuffle", &InLevel<&Shuffle>},
    {"Btn_AddStep5", &InLevel<+[](EcsEnv& pEnv) { pEnv.LogicApi->AddStep(5, false); }>},
    {"Btn_ParticleShadowSwitch", [] { ParticleConfig::Get().IsEnableShadow_GM ^= true; }},
    {"Btn_Reshow", &Reshow},
    {"Btn_ClearGuideData", &ClearGuideData},
    {"Btn_BackToHall", [] { Levels().BackToGameHall(); }}};

}  // namespace

void GMView::Init() {
    Engine::SceneObject* layer = Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
    mGo = IResService::Create("template_ui_gmview", layer);
    mGo->SetLayerOfTree(layer->Layer);
    Engine::SceneObject* group = mGo->Find("Group");
    const auto onClick = [](const Engine::SceneObject& pParent, const char* pName, std::function<void()> pAction) {
        pParent.Find(pName)->Get<Engine::Button>()->Clicked.Add(std::move(pAction));
    };
    onClick(*mGo, "Btn_Switch", [group] {
        group->SetActive(!group->ActiveSelf());
        // Published after the toggle, so listeners get the new state.
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_Change_GMView_State, group->ActiveSelf());
    });
    onClick(*group, "Btn_JumpLevel", [this] { JumpLevel(); });
    for (const auto& [name, action] : Buttons) {
        onClick(*group, name, action);
    }
}

/// Rounds of the top levels have an r before their number.
void GMView::JumpLevel() const {
    std::string text = mGo->Find("Group/Ipt_Level")->Get<Engine::InputField>()->Value();
    // The erased letters are counted, so "r12" and "R12" both become "12" and mark a round.
    const bool isRound = std::erase_if(text, [](char pLetter) { return pLetter == 'r' || pLetter == 'R'; }) > 0;
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text has to be one number from 1 up: "", "12a", "0", "-3" and numbers too large
    // for an int are refused.
    if (error != std::errc() || end != text.data() + text.size() || number < 1) {
        TipsUtil::Show("关卡输入不合法!");
        return;
    }
    // "r12" gives round 12 and keeps the present level number, while "12" gives round -1 and jumps
    // to level 12. Round and mode are set before the jump, so they already hold when the level
    // changes.
    const int round = isRound ? number : -1;
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_SetTopMatchRoundNum, round);
    Levels().SetLevelMode(isRound ? ELevelMode::TopLevels : ELevelMode::Normal, round);
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_EnteredLevelFromGM);
    Levels().ForceJumpLevel(isRound ? Levels().GetLevel() : number);
}

void GMView::Show() {
    if (!mGo) {
        Init();
    }
    mGo->SetActive(true);
}

void GMView::Hide() const {
    if (mGo) {
        // Show does not open Group again, so the panel comes back folded.
        mGo->Find("Group")->SetActive(false);
        mGo->SetActive(false);
    }
}

void GMView::Update() {
    ++mFrames;
    // Unscaled, so a changed game speed does not distort the rate: 31 frames in 0.52 s give 60.
    // mTime is the divisor below and may be cleared only after that.
    mTime += Engine::Clock::UnscaledDeltaTime();
    if (mGo && mTime >= 0.5f) {
        const int rate = static_cast<int>(std::lround(static_cast<float>(std::exchange(mFrames, 0)) / mTime));
        mGo->Find("Btn_Switch/Txt_Fps")->Get<Engine::Label>()->SetText(std::to_string(rate));
        mGo->Find("Btn_Switch/Txt_Difficulty")->Get<Engine::Label>()->SetText(TellDifficulty());
        mTime = 0;
    }
}

}  // namespace Tolvar

/*
 * Builds the developers' panel from a template and runs what its buttons say. Show creates it at
 * the first call through Init, which finds nodes by name and binds actions: plain functions from a
 * table, and lambdas for those that need the panel. Results of commands and replays come back
 * through Tell. The panel's object stays after Hide, so that Show just turns it on again; before
 * the first Show there is none, and functions that look up nodes need it.
 */
#include "devtools/board_tools/GMView.h"

#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "board/view/ParticleComps.h"
#include "devtools/board_tools/AutoTestButtons.h"
#include "devtools/board_tools/FpsComponent.h"
#include "devtools/board_tools/GMCommands.h"
#include "devtools/board_tools/GMSvc.h"
#include "devtools/windows/DeveloperLayer.h"
#include "devtools/windows/PhonePage.h"
#include "engine/core/ReadNumber.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "framework/events/EventService.h"
#include "game/Managers.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "resources/IResService.h"
#include "widgets/dialogs/TipsUtil.h"

#include <filesystem>

using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

namespace {

constexpr size_t MAX_RESHOW_COUNT = 1000;

void AddSteps() {
    if (EcsEnv* env = GMSvc::Board()) {
        TipsUtil::Show("加5步!", TipsColor::Black);
        env->LogicApi->AddStep(5, false);
    }
}

void SwitchShadows() {
    bool& isOn = ParticleConfig::Get().IsEnableShadow_GM;
    // Read before the flip, so the tip tells what is about to happen: 关闭 while shadows are still
    // on.
    TipsUtil::Show(std::string(isOn ? "关闭" : "开启") + "粒子阴影", TipsColor::Black);
    isOn = !isOn;
}

void ClearGuideData() {
    Guide::GuideModule* guide = Guide::GuideModule::Instance();
    // Tasks are aborted first, so none runs on while its data is cleared.
    guide->AbortAllGuideTask();
    guide->ClearGuideData();
    guide->RefreshGuideTasks(Managers::ABTest->Copy());
}

// Names must match the nodes of the template: Node dereferences what it finds, so a row without
// its button breaks Init.
constexpr std::pair<const char*, void (*)()> Buttons[] = {
    {"Btn_Shuffle", &GMSvc::ShuffleBoard},
    {"Btn_AddStep5", &AddSteps},
    {"Btn_SwitchSuperProp", [] { GMSvc::ToggleSuperRainbowMode("当前不在消除关卡中"); }},
    {"Btn_ParticleShadowSwitch", &SwitchShadows},
    {"Btn_BackToHall", [] { GMSvc::Levels().BackToGameHall(); }},
    {"Btn_ClearGuideData", &ClearGuideData},
    {"Btn_TestVideo", [] { LuaMgr::LuaEnv->Run("GMHelper.TestVideo()", "chunk"); }},
};

}  // namespace

void GMView::Init() {
    mGo = OpenInDeveloperLayer("template_ui_gmview");
    // The actions capture this, so the view must stay where it is while the panel lives; GMSvc
    // holds it as a member.
    const auto onClick = [this](const char* pName, std::function<void()> pAction) {
        Node(pName).Get<Engine::Button>()->Clicked.Add(std::move(pAction));
    };
    for (const auto& [name, action] : Buttons) {
        onClick(name, action);
    }
    onClick("Btn_Switch", [this] { Switch(); });
    onClick("Btn_OpenReshowView", [this] {
        Engine::SceneObject& group = Node("ReshowGroup");
        group.SetActive(!group.ActiveSelf());
        if (group.ActiveSelf()) {
            ShowRecords();
        }
    });
    onClick("Btn_OpenJumpLevelView", [this] {
        Engine::SceneObject& view = Node("JumpLevelView");
        view.SetActive(!view.ActiveSelf());
    });
    onClick("Btn_OpenPhoneView", [this] {
        Engine::SceneObject& view = Node("PhoneView");
        view.SetActive(!view.ActiveSelf());
    });
    Node("PhoneView").Add<PhonePage>();
    mGo->Add<AutoTestButtons>();
    Node("Btn_ParticleShadowSwitch").SetActive(ParticleConfig::Get().IsEnableShadow_GM);
    onClick("Btn_JumpLevel", [this] { JumpLevel(); });
    onClick("Btn_Command", [this] { RunCommand(); });
}

void GMView::Switch() const {
    Engine::SceneObject& group = Node("Group");
    group.SetActive(!group.ActiveSelf());
    const bool isOpen = group.ActiveSelf();
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_Change_GMView_State, isOpen);
    FpsComponent::Enable = isOpen;
    // Closing also hides the records and turns EliResDisplay off; opening does not bring either
    // back.
    if (!isOpen) {
        Node("ReshowGroup").SetActive(false);
        EliResDisplay::Enable = false;
    }
}

/// The levels that were played, by their numbers. Records without a move go.
void GMView::ShowRecords() const {
    GMSvc::Levels().Recorder->ReleaseSaver();
    Engine::SceneObject& item = Node("Btn_ReshowItem");
    // A copy of the list, because DestroyNow takes children away during the loop. The item itself
    // stays, as the pattern for the copies below.
    for (Engine::SceneObject* old : std::vector(item.Parent()->Children().begin(), item.Parent()->Children().end())) {
        if (old != &item) {
            old->DestroyNow();
        }
    }
    size_t count = 0;
    for (const std::string& key : RecordableOperationDataLoader::GetAllRecorderKeysSortByLevel()) {
        const std::filesystem::path file = RecordableOperationDataLoader::Folder() / key;
        // Files without a move are removed whatever the count, which rises for the others alone;
        // from the 1001st on, those are not listed but stay on disk. A file that cannot be removed
        // throws nothing, thanks to the error code, and is met again at the next opening.
        if (RecordableOperationDataLoader::IsEmptyData(file)) {
            std::error_code error;
            std::filesystem::remove(file, error);
        } else if (++count <= MAX_RESHOW_COUNT) {
            Engine::SceneObject* one = Engine::Templates::Copy(item, item.Parent());
            one->Name = key;
            one->SetActive(true);
            one->Find<Engine::Label>("Text")->SetText(key);
            one->Get<Engine::Button>()->Clicked.Add(
                [this, key] { Tell(GMSvc::Levels().ReshowLevel(key) ? "" : "无法回放，原因见日志：" + key); });
        }
    }
}

/// Rounds of the top levels have an r before their number.
void GMView::JumpLevel() const {
    std::string text = Node("Ipt_Level").Get<Engine::InputField>()->Value();
    // "r12" is a round: the r goes, and 12 becomes the round while the level stays the current
    // one. "12" gives round -1 and jumps to level 12. Empty or unreadable text counts as 0 and
    // ends in the tip.
    const bool isRound = text.starts_with('r') || text.starts_with('R');
    std::erase_if(text, [=](char pLetter) { return isRound && (pLetter == 'r' || pLetter == 'R'); });
    const int number = Engine::ReadNumber<int>(text).value_or(0);
    if (number < 1) {
        return TipsUtil::Show("关卡输入不合法!");
    }
    const int round = isRound ? number : -1;
    // Round and mode are set before the jump, so that the new level already finds them.
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_SetTopMatchRoundNum, round);
    GMSvc::SetTopLevelMode(isRound, round);
    ZelDriver::GlobalEventSvc->PublishImmediately(GlobalEvent::Global_EnteredLevelFromGM);
    GMSvc::Levels().ForceJumpLevel(isRound ? GMSvc::Levels().GetLevel() : number);
}

void GMView::RunCommand() const {
    Tell(RunGMCommand(Node("Ipt_Command").Get<Engine::InputField>()->Value()));
}

void GMView::Tell(const std::string& pText) const {
    Node("CommandResult").SetActive(!pText.empty());
    Node("Txt_CommandResult").Get<Engine::Label>()->SetText(pText);
}

Engine::SceneObject* GMView::CreateTinyInfo(const std::string& pMessage, const glm::vec4& pColor,
                                            const glm::vec3& pWorldPos) const {
    if (!mGo || GameFacts::Get().State != GameState::LevelGoing) {
        return nullptr;
    }
    Engine::SceneObject& root = Node("EliRoot");
    Engine::SceneObject* info = ZelFramework::Core::IResService::Create("template_ui_tinyinfo", &root);
    // The place is worked out relative to root, the parent given above, which is why it is set as
    // a local position.
    info->SetLocalPosition(glm::vec3(GMSvc::Levels().View->TransformWorldPos2UIPos(pWorldPos, root), 0));
    UpdateTinyInfo(*info, pMessage, pColor);
    return info;
}

void GMView::UpdateTinyInfo(const Engine::SceneObject& pInfo, const std::string& pMessage, const glm::vec4& pColor) {
    pInfo.Find<Engine::Picture>("bg")->Color = pColor;
    pInfo.Find<Engine::Label>("txt")->SetText(pMessage);
}

void GMView::Show() {
    if (!mGo) {
        Init();
    }
    mGo->SetActive(true);
}

void GMView::Hide() const {
    if (mGo) {
        // Closes the groups too, so the next Show brings up the panel with both shut. Before the
        // first Show there is nothing to do.
        Node("ReshowGroup").SetActive(false);
        Node("Group").SetActive(false);
        mGo->SetActive(false);
    }
}

}  // namespace Tolvar

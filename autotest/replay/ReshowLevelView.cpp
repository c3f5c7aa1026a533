/*
 * Ties the buttons of a test window to the replays and to the automatic players, and shows how a
 * batch is doing. Init creates the window and binds the buttons. OnUpdate then reads the manager's
 * counters at each update instead of listening to its signal. Apart from mGroup, the part of the
 * window that can be hidden, the functions here share no state.
 */
#include "autotest/replay/ReshowLevelView.h"

#include "autotest/AutoMachine.h"
#include "autotest/ai/AIBrain.h"
#include "autotest/ai/DecisionTreePlayer.h"
#include "autotest/replay/AutoReshowLevelMgr.h"
#include "engine/assets/Assets.h"
#include "engine/core/Application.h"
#include "engine/ui/Controls.h"
#include "framework/util/Format.h"
#include "game/Managers.h"
#include "level/GameFacts.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "widgets/dialogs/TipsUtil.h"

using ZelFramework::Format;
using ZelFramework::Core::LuaUIMgr;

namespace Tolvar::AutoTestNew::ReshowLevel {

/// Out of the way of whoever wants to watch.
void ReshowLevelView::Play(std::shared_ptr<MovePlayer> pPlayer) const {
    mGroup->SetActive(false);
    AutoMachine::Instance()->SetPlayer(std::move(pPlayer));
    AutoMachine::Instance()->Start();
}

void ReshowLevelView::Init() {
    const Engine::SceneObject* view =
        LuaUIMgr::CreateIn(ZelFramework::HEnum::UILayer::Test, "template_ui_reshowlevelview");
    mGroup = view->Find("Group");
    // Play hides the group, and this button brings it back.
    view->Find<Engine::Button>("Btn_Switch")->Clicked.Add([this] { mGroup->SetActive(!mGroup->ActiveSelf()); });

    // Paths are relative to the group. The actions that capture this need the view to live as long
    // as its buttons.
    const std::pair<const char*, std::function<void()>> buttons[] = {
        {"Run/Btn_Run", [this] { Run(); }},
        {"Run/Btn_Stop",
         [] {
             // During a batch the button lets the current record finish; a single replay ends at
             // the next tick.
             AutoReshowLevelMgr& replays = *AutoReshowLevelMgr::Instance();
             replays.IsRunningBatch() ? replays.StopBatch() : replays.StopReshowLevel();
         }},
        {"Players/Btn_PlayModel", [this] { Play(std::make_shared<AIBrain>(JxAIInference::Load(), 1)); }},
        {"Players/Btn_PlayTree",
         [this] { Play(std::make_shared<DecisionTreePlayer>(AutoTestCfg::Load(), *Managers::Scheme)); }},
        {"Btn_StopPlaying", [] { AutoMachine::Instance()->Stop(); }},
    };
    for (const auto& [name, action] : buttons) {
        mGroup->Find<Engine::Button>(name)->Clicked.Add(action);
    }
}

void ReshowLevelView::OnUpdate() {
    const std::vector<std::string>& arguments = Engine::Application::Get().Arguments;
    // With --tools the window opens by itself in the hall. Open is called at each update as long
    // as that state lasts.
    if (GameFacts::Get().State == GameState::Hall && std::ranges::count(arguments, "--tools")) {
        Open();
    }
    // Needs the manager in the scene, as Instance gives null without it.
    const AutoReshowLevelMgr& batch = *AutoReshowLevelMgr::Instance();
    // The group is null until Init has run. After a batch the last figures stay on show.
    if (mGroup && batch.IsRunningBatch()) {
        const int finished = batch.GetFinishedCount();
        // 3 of 12 gives 0.25; the maximum keeps an empty batch from dividing by zero.
        mGroup->Find<Engine::Slider>("Bar/Sld_Progress")
            ->Set(static_cast<float>(finished) / static_cast<float>(std::max(batch.TotalCount, 1)));
        Show("Txt_Progress", Format("{0}/{1}", finished, batch.TotalCount));
        Show("Txt_Success", Format("SuccessCount: {0}", batch.SuccessCount));
        Show("Txt_Fail", Format("FailCount: {0}", batch.FailCount));
    }
}

void ReshowLevelView::Show(const char* pLabel, const std::string& pText) const {
    mGroup->Find<Engine::Label>(pLabel)->SetText(pText);
}

/// Replays a folder with the records of all levels into another one, or a single record, of which nothing is kept.
void ReshowLevelView::Run() const {
    const auto value = [this](const char* pField) { return mGroup->Find<Engine::InputField>(pField)->Value(); };
    const std::string from = value("IF_ReadFolder"), to = value("IF_OutFolder"), name = value("IF_OutFolderSub");
    // The first field alone is the key of a single record; all three filled mean a batch. The
    // empty range is 0 to 0, which stands for all levels, and "out" with "a" becomes "out/a". Any
    // other mix, or a batch that is refused, shows the hint. Pressed during a batch, this asks the
    // batch to stop.
    if (!from.empty() && to.empty() && name.empty()) {
        AutoReshowLevelMgr::Instance()->StartReshowLevel(from);
    } else if (from.empty() || to.empty() || name.empty() ||
               !AutoReshowLevelMgr::Instance()->StartReshowLevelBatch(from, {}, to + "/" + name)) {
        TipsUtil::Show("回放未开始，请检查输入和日志");
    }
}

}  // namespace Tolvar::AutoTestNew::ReshowLevel

/*
 * Builds the questionnaire from a template and wires its toggles and Ok button to one shared
 * Answers record, which AwaitCompleted() watches until it is confirmed.
 */
#include "widgets/dialogs/TagView.h"

#include "engine/ui/Controls.h"
#include "lua_ui/windows/LuaUIMgr.h"

using ZelFramework::Core::LuaUIMgr;

namespace Tolvar {

TagView::TagView() {
    mGo = LuaUIMgr::CreateIn(ZelFramework::HEnum::UILayer::Test, "template_ui_tagview");
    Ask("difficulty", &Answers::Difficulty);
    Ask("interest", &Answers::Interest);
    mGo->Find<Engine::Button>("Btn_Ok")->Clicked.Add([answers = mAnswers] {
        // Ok before both answers are given changes nothing, and once confirmed it stays so.
        answers->IsConfirmed = answers->IsConfirmed || (answers->Difficulty != 0 && answers->Interest != 0);
    });
}

TagView::~TagView() {
    if (mGo) {
        mGo->Destroy();
    }
}

void TagView::Ask(const char* pQuestion, int Answers::*pAnswer) const {
    const Engine::SceneObject* group = mGo->Find(pQuestion)->Find("group");
    for (int number = 1; number <= 9; ++number) {
        auto* toggle = group->Find<Engine::Toggle>(std::to_string(number) + "/Toggle");
        // Captures the shared record instead of this, so an event after destruction still writes
        // to live memory.
        toggle->Changed.Add([answers = mAnswers, pAnswer, number](bool) { (*answers).*pAnswer = number; });
    }
}

Engine::Wait TagView::AwaitCompleted() const {
    return Engine::Until([answers = mAnswers] { return answers->IsConfirmed; });
}

}  // namespace Tolvar

#include "widgets/dialogs/TagView.h"

#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "lua_ui/windows/LuaUIMgr.h"

namespace Tolvar {

TagView::TagView() {
    Engine::SceneObject* layer =
        ZelFramework::Core::LuaUIMgr::Instance()->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
    mGo = Engine::Templates::Instantiate("templates/ui/template_ui_tagview.json", layer);
    mGo->SetLayerOfTree(layer->Layer);
    Ask("difficulty", &Answers::Difficulty);
    Ask("interest", &Answers::Interest);
    mGo->Find("Btn_Ok")->Get<Engine::Button>()->Clicked.Add([answers = mAnswers] {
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
        auto* toggle = group->Find(std::to_string(number) + "/Toggle")->Get<Engine::Toggle>();
        toggle->Changed.Add([answers = mAnswers, pAnswer, number](bool) { (*answers).*pAnswer = number; });
    }
}

Engine::Wait TagView::AwaitCompleted() const {
    return Engine::Until([answers = mAnswers] { return answers->IsConfirmed; });
}

}  // namespace Tolvar

#include "widgets/dialogs/ConfirmView.h"

#include "engine/ui/Controls.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/IResService.h"

using Engine::SceneObject;
using ZelFramework::Core::IResService;

namespace Tolvar {

void ConfirmView::Show() {
    constexpr int Order = 3333;
    Close();
    const auto* windows = ZelFramework::Core::LuaUIMgr::Instance();
    SceneObject* layer = windows ? windows->GetLayerTrans(ZelFramework::HEnum::UILayer::Popup) : nullptr;
    sView = IResService::Create("template_ui_confirmview", layer);
    if (sView) {
        sView->SetLayerOfTree(layer ? layer->Layer : sView->Layer);
        sView->SetAsLastSibling();
        sView->Get<Engine::Canvas>()->Order = Order;
        sView->Find("Grid/Btn_Cancel")->SetActive(false);
    }
}

void ConfirmView::SetMessage(const std::string& pMessage) {
    if (sView) {
        sView->Find("Txt_Message")->Get<Engine::Label>()->SetText(pMessage);
    }
}

void ConfirmView::SetButton(const char* pPath, const std::string& pText, Answer pAnswer) {
    SceneObject* button = sView ? sView->Find(pPath) : nullptr;
    if (button) {
        button->SetActive(true);
        button->Find("Text")->Get<Engine::Label>()->SetText(pText);
        auto& clicked = button->Get<Engine::Button>()->Clicked;
        clicked.RemoveAll();
        if (pAnswer) {
            clicked.Add(std::move(pAnswer));
        }
    }
}

void ConfirmView::SetConfirm(const std::string& pText, Answer pOnConfirm) {
    SetButton("Grid/Btn_Confirm", pText, std::move(pOnConfirm));
}

void ConfirmView::SetCancel(const std::string& pText, Answer pOnCancel) {
    SetButton("Grid/Btn_Cancel", pText, std::move(pOnCancel));
}

void ConfirmView::Close() {
    if (sView) {
        sView->Destroy();
        sView = nullptr;
    }
}

}  // namespace Tolvar

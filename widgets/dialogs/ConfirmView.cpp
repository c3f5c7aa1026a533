/*
 * Drives a single dialog held in a static handle. Show() replaces whatever dialog was open, and
 * the setters then fill the new one. Without a live view they do nothing, so texts and answers set
 * before Show() or after Close() are lost.
 */
#include "widgets/dialogs/ConfirmView.h"

#include "engine/ui/Controls.h"
#include "lua_ui/windows/LuaUIMgr.h"

using Engine::SceneObject;
using ZelFramework::Core::LuaUIMgr;

namespace Tolvar {

void ConfirmView::Show() {
    constexpr int Order = 3333;
    Close();
    sView = LuaUIMgr::CreateIn(ZelFramework::HEnum::UILayer::Popup, "template_ui_confirmview");
    if (sView) {
        sView->SetAsLastSibling();
        sView->Get<Engine::Canvas>()->Order = Order;
        // Hidden until SetCancel() switches it on through SetButton().
        sView->Find("Grid/Btn_Cancel")->SetActive(false);
    }
}

void ConfirmView::SetMessage(const std::string& pMessage) {
    if (sView) {
        sView->Find<Engine::Label>("Txt_Message")->SetText(pMessage);
    }
}

void ConfirmView::SetButton(const char* pPath, const std::string& pText, Answer pAnswer) {
    SceneObject* button = sView ? sView->Find(pPath) : nullptr;
    if (button) {
        button->SetActive(true);
        button->Find<Engine::Label>("Text")->SetText(pText);
        auto& clicked = button->Get<Engine::Button>()->Clicked;
        // Drops earlier answers, so setting a button twice runs just the latest one; an empty
        // answer leaves the click without effect.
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

/*
 * Fills a panel with an error message for developers and wires its buttons to hide it or to ask
 * the program to quit; the panel is built once and afterwards only switched on and off.
 */
#include "devtools/board_tools/ErrorView.h"

#include "devtools/windows/DeveloperLayer.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/ui/Controls.h"

namespace Tolvar {

void ErrorView::Init() {
    mGo = OpenInDeveloperLayer("template_ui_errorview");
    mGo->Find<Engine::Button>("Btn_close")->Clicked.Add([this] { Hide(); });
    mGo->Find<Engine::Button>("Btn_quit")->Clicked.Add([] { Engine::Application::Get().QuitRequested = true; });
    mGo->Find<Engine::Label>("Txt_info")->SetText("本地文件存储路径：" + Engine::Folders::Get().Persistent.string());
}

void ErrorView::Show(const std::string& pMessage) {
    if (!mGo) {
        // Must come before the text is set, since it fills mGo.
        Init();
    }
    mGo->Find<Engine::Label>("SV_scroll/Txt_msg")->SetText(pMessage);
    mGo->SetActive(true);
}

void ErrorView::Hide() const {
    if (mGo) {
        mGo->SetActive(false);
    }
}

void ErrorView::SetSortingOrder(int pOrder) const {
    // Before the first Show() there is no canvas, and the call does nothing.
    if (mGo) {
        mGo->Get<Engine::Canvas>()->Order = pOrder;
    }
}

}  // namespace Tolvar

#include "devtools/board_tools/ErrorView.h"

#include "devtools/windows/DeveloperLayer.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/ui/Controls.h"

namespace Tolvar {

void ErrorView::Init() {
    mGo = OpenInDeveloperLayer("template_ui_errorview");
    mGo->Find("Btn_close")->Get<Engine::Button>()->Clicked.Add([this] { Hide(); });
    mGo->Find("Btn_quit")->Get<Engine::Button>()->Clicked.Add([] { Engine::Application::Get().QuitRequested = true; });
    mGo->Find("Txt_info")
        ->Get<Engine::Label>()
        ->SetText("本地文件存储路径：" + Engine::Folders::Get().Persistent.string());
}

void ErrorView::Show(const std::string& pMessage) {
    if (!mGo) {
        Init();
    }
    mGo->Find("SV_scroll/Txt_msg")->Get<Engine::Label>()->SetText(pMessage);
    mGo->SetActive(true);
}

void ErrorView::Hide() const {
    if (mGo) {
        mGo->SetActive(false);
    }
}

void ErrorView::SetSortingOrder(int pOrder) const {
    if (mGo) {
        mGo->Get<Engine::Canvas>()->Order = pOrder;
    }
}

}  // namespace Tolvar

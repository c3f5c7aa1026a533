#include "game/ReGengXinController.h"

#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "engine/render/Camera.h"
#include "engine/scene/Templates.h"
#include "framework/logging/HLog.h"
#include "game/CameraMgr.h"

#include <array>

using Engine::Task;
using ZelFW::UpdateMsgType;

namespace Tolvar {
namespace {

constexpr int64_t Megabyte = 1 << 20;

Engine::Handle<ReGengXinController> sOpen;

struct Term {
    std::string_view Key, English, Indonesian;
};
constexpr std::string_view UpdateText = "A few updated resources that need to be downloaded.";
constexpr std::string_view BigUpdateText =
    "There is a later version stored on our servers. Please update to continue playing.";
constexpr std::string_view FirstStartFailed =
    "The latest update couldn't be downloaded. Please check your internet connection and launch the game again.\n"
    "If the problem continues, please contact our support team.";
constexpr std::array Terms = {
    Term{"获取版本信息", "Loading", "Memuatkan info versi"},
    Term{"ReGengXin", "New Update!", "New Update!"},
    Term{"大版本", "New Version!", "Versi Baru!"},
    Term{"wifi下的更新提示文本", UpdateText, UpdateText},
    Term{"流量下的更新提示文本", UpdateText, UpdateText},
    Term{"wifi下的大版本提示文本", BigUpdateText, BigUpdateText},
    Term{"流量下的大版本提示文本", BigUpdateText, BigUpdateText},
    Term{"安装", "Install", "Install"},
    Term{"更新", "Update", "Perbarui"},
    Term{"取消", "Skip", "Laksanakan"},
    Term{"更新失败", "Update Failed!", "Pembaruan Gagal!"},
    Term{"更新失败的提示文本", "The new version update failed. Would you like to retry?",
         "Pembaruan versi baru gagal. Apakah Anda ingin mencoba lagi?"},
    Term{"重试", "Retry", "Coba Lagi"},
    Term{"明白", "Got it", "Got it"},
    Term{"首包更新失败的提示文本", FirstStartFailed, FirstStartFailed},
    Term{"存储空间不足标题", "Low Storage", "Low Storage"},
    Term{"存储空间不足提示", "Your device is low on storage space, which may affect your game experience",
         "Penyimpanan perangkat Anda hampir penuh dan dapat memengaruhi pengalaman bermain game Anda."},
};

std::string Language() {
    return Engine::Settings::Get().GetText("PlayerUseLanguage", "English");
}

std::string GetContent(std::string_view pKey) {
    const std::string language = Language();
    for (const Term& term : Terms) {
        if (term.Key == pKey && (language == "English" || language == "Indonesian")) {
            return std::string(language == "English" ? term.English : term.Indonesian);
        }
    }
    Engine::Log::Warning("GetContent error! key : " + std::string(pKey) + ", Language : " + language);
    return std::string(pKey);
}

/// Such texts differ for those who pay for what they download.
std::string ByNetwork(std::string_view pKey) {
    const bool isCarrier = Engine::Device::Get().Network == Engine::Reachability::Carrier;
    return (isCarrier ? "流量下的" : "wifi下的") + std::string(pKey);
}

}  // namespace

ReGengXinController& ReGengXinController::Open() {
    if (!sOpen) {
        Engine::SceneObject* canvas = CameraMgr::Camera()->Owner().Find("Canvas");
        // As shipped: it must work whatever has been downloaded.
        sOpen = Engine::Templates::Instantiate("@templates/start/template_ui_regengxin_view.json", canvas)
                    ->Get<ReGengXinController>();
    }
    return *sOpen;
}

void ReGengXinController::TryClose() {
    if (sOpen) {
        sOpen->Owner().DestroyNow();
    }
}

void ReGengXinController::Describe(Engine::Fields& pFields) {
    pFields("textTitle", mTextTitle);
    pFields("textInfo", mTextInfo);
    pFields("textDownloadInfo", mTextDownloadInfo);
    pFields("textYes", mTextYes);
    pFields("textNo", mTextNo);
    pFields("popWnd", mPopWnd);
    pFields("mask", mMask);
    pFields("btnYes", mBtnYes);
    pFields("btnNo", mBtnNo);
}

void ReGengXinController::OnWake() {
    ZelFramework::HLog::Debug("======> Regengxin  Language : {0}", Language());
    mPopWnd->SetActive(false);
    mMask->SetActive(false);
    ShowInfo("获取版本信息");
}

void ReGengXinController::ShowInfo(std::string_view pKey) {
    mTextDownloadInfo->SetText(GetContent(pKey));
}

void ReGengXinController::ShowLoading(bool pIsScene) {
    mTextDownloadInfo->SetText(pIsScene ? "Installing" : "Loading");
}

void ReGengXinController::ShowUpdating(const std::string& pDone, int64_t pTotal) {
    const int64_t megabytes = pTotal / Megabyte;
    mTextDownloadInfo->SetText("Updating " +
                               (megabytes >= 2 ? "(" + pDone + "/" + std::to_string(megabytes) + "M)" : std::string()));
}

void ReGengXinController::ShowProgress(const Engine::Download& pDownload) {
    ShowUpdating(std::to_string(pDownload.Bytes() / Megabyte) + "M", pDownload.TotalBytes());
}

void ReGengXinController::OpenPopWnd(const Question& pQuestion) {
    mMask->SetActive(false);
    mPopWnd->SetActive(true);
    mTextTitle->SetText(GetContent(pQuestion.Title));
    mTextInfo->SetText(GetContent(pQuestion.Info));
    mTextYes->SetText(GetContent(pQuestion.Yes));
    // A single button stands in the middle.
    Engine::RectTransform& yes = *mBtnYes->Owner().Rect();
    const glm::vec2 no = mBtnNo->Owner().Rect()->AnchoredPosition();
    yes.SetAnchoredPosition({pQuestion.No.empty() ? 0 : -no.x, no.y});
    mBtnNo->Owner().SetActive(!pQuestion.No.empty());
    if (!pQuestion.No.empty()) {
        mTextNo->SetText(GetContent(pQuestion.No));
    }
}

Task<bool> ReGengXinController::ClickBtnYesOrNoAsync() {
    std::optional<bool> answer;
    const int yes = mBtnYes->Clicked.Add([&] { answer = true; });
    const int no = mBtnNo->Clicked.Add([&] { answer = false; });
    const std::function<bool()> answered = [&] { return answer.has_value(); };
    co_await Engine::Until(answered);
    mBtnYes->Clicked.Remove(yes);
    mBtnNo->Clicked.Remove(no);
    mMask->SetActive(true);
    co_await Engine::Seconds(0.25);
    mPopWnd->SetActive(false);
    co_return *answer;
}

Task<> ReGengXinController::StorageLow() {
    OpenPopWnd({"存储空间不足标题", "存储空间不足提示", "明白", ""});
    co_await ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::OfferBigUpdate(UpdateMsgType pType) {
    OpenPopWnd({"大版本", ByNetwork("大版本提示文本"), "安装", pType == UpdateMsgType::ForceBigUpdate ? "" : "取消"});
    return ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::OfferDownload(int64_t pBytes, UpdateMsgType pType) {
    ShowUpdating("0", pBytes);
    if (pType != UpdateMsgType::NeedReGengXin) {
        mPopWnd->SetActive(false);
        co_return true;
    }
    OpenPopWnd({"ReGengXin", ByNetwork("更新提示文本"), "更新", "取消"});
    const bool answer = co_await ClickBtnYesOrNoAsync();
    co_return answer;
}

Task<bool> ReGengXinController::OfferRetry() {
    OpenPopWnd({"更新失败", "更新失败的提示文本", "重试", ""});
    return ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::OnDownloadFailed() {
    OpenPopWnd({"更新失败", "更新失败的提示文本", "重试", "取消"});
    return ClickBtnYesOrNoAsync();
}

void ReGengXinController::OpenPopWndOnBasicPackageFirstLogin() {
    OpenPopWnd({"更新失败", "首包更新失败的提示文本", "明白", ""});
    mBtnYes->Clicked.Add([] { Engine::Application::Get().QuitRequested = true; });
}

}  // namespace Tolvar

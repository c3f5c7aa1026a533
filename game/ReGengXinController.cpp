/*
 * Runs the start window: a status line plus one pop-up that is refilled for every question. A
 * question goes through OpenPopWnd, which sets texts and buttons, and then through
 * ClickBtnYesOrNoAsync, which suspends until a button is clicked and gives true for yes. The texts
 * come from the table below, picked by key and language, so nothing here needs downloaded content.
 * One window exists at a time, shared through sOpen, and ConsentWindow puts its question in that
 * same window.
 */
#include "game/ReGengXinController.h"

#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "engine/render/Camera.h"
#include "engine/scene/Templates.h"
#include "framework/logging/HLog.h"
#include "game/CameraMgr.h"
#include "lua_ui/localization/LanguageSource.h"

#include <algorithm>
#include <array>

using Engine::Task;
using ZelFW::UpdateMsgType;

namespace Tolvar {
namespace {

constexpr int64_t Megabyte = 1 << 20;

// Nothing here clears this after the window is destroyed: Open and TryClose rely on the handle
// testing false once its component is gone.
Engine::Handle<ReGengXinController> sOpen;

struct Term {
    std::string_view Key, English, Indonesian, Chinese;
};
constexpr std::string_view UpdateText = "A few updated resources that need to be downloaded.";
constexpr std::string_view UpdateTextChinese = "有少量更新的内容需要下载。";
constexpr std::string_view BigUpdateText =
    "There is a later version stored on our servers. Please update to continue playing.";
constexpr std::string_view BigUpdateTextChinese = "服务器上有更新的版本，请更新后继续游戏。";
// The keys are matched exactly, so one that is changed here must change at its callers too. The
// texts of "下载" end in a space because ShowUpdating puts the size right behind them.
constexpr std::array Terms = {
    Term{"获取版本信息", "Loading", "Memuatkan info versi", "加载中"},
    Term{"加载", "Loading", "Loading", "加载中"},
    Term{"初始化", "Installing", "Installing", "准备中"},
    Term{"下载", "Updating ", "Updating ", "更新中 "},
    Term{"ReGengXin", "New Update!", "New Update!", "有新内容！"},
    Term{"大版本", "New Version!", "Versi Baru!", "有新版本！"},
    Term{"wifi下的更新提示文本", UpdateText, UpdateText, UpdateTextChinese},
    Term{"流量下的更新提示文本", UpdateText, UpdateText, UpdateTextChinese},
    Term{"wifi下的大版本提示文本", BigUpdateText, BigUpdateText, BigUpdateTextChinese},
    Term{"流量下的大版本提示文本", BigUpdateText, BigUpdateText, BigUpdateTextChinese},
    Term{"安装", "Install", "Install", "安装"},
    Term{"更新", "Update", "Perbarui", "更新"},
    Term{"取消", "Skip", "Laksanakan", "跳过"},
    Term{"更新失败", "Update Failed!", "Pembaruan Gagal!", "更新失败！"},
    Term{"更新失败的提示文本", "The new version update failed. Would you like to retry?",
         "Pembaruan versi baru gagal. Apakah Anda ingin mencoba lagi?", "新版本更新失败，要重试吗？"},
    Term{"重试", "Retry", "Coba Lagi", "重试"},
    Term{"明白", "Got it", "Got it", "知道了"},
    Term{"启动失败", "Something Went Wrong", "Terjadi Kesalahan", "出了点问题"},
    Term{"首包更新失败的提示文本",
         "The game couldn't start. Please launch it again.\n"
         "If the problem continues, please contact our support team.",
         "Game tidak dapat dimulai. Silakan jalankan lagi.\nJika masalah berlanjut, hubungi tim dukungan kami.",
         "游戏无法启动，请重新打开游戏。\n如果问题依然存在，请联系客服。"},
    Term{"隐私", "Welcome!", "Selamat Datang!", "欢迎！"},
    Term{"隐私提示文本", "Please read our terms and our privacy policy. Accept them to play.",
         "Harap baca ketentuan dan kebijakan privasi kami. Setujui untuk bermain.",
         "请阅读并同意我们的服务条款和隐私政策，然后开始游戏。"},
    Term{"服务条款", "Terms of service", "Ketentuan Layanan", "服务条款"},
    Term{"隐私政策", "Privacy policy", "Kebijakan Privasi", "隐私政策"},
    Term{"同意", "Accept", "Setuju", "同意"},
    Term{"离开", "Leave", "Keluar", "离开"},
    Term{"存储空间不足标题", "Low Storage", "Low Storage", "存储空间不足"},
    Term{"存储空间不足提示", "Your device is low on storage space, which may affect your game experience",
         "Penyimpanan perangkat Anda hampir penuh dan dapat memengaruhi pengalaman bermain game Anda.",
         "您的设备存储空间不足，可能会影响游戏体验"},
    Term{"存储空间已满提示",
         "Your progress cannot be saved: the device is full. Please free some space, then try again.",
         "Progres Anda tidak dapat disimpan: penyimpanan perangkat penuh. Kosongkan sebagian ruang, lalu coba lagi.",
         "设备存储空间已满，无法保存游戏进度。请清理一些空间后重试。"},
};
// Maps the name of a language to its column in Term. A new language needs a member in Term, a text
// in each row and an entry here.
constexpr std::pair<std::string_view, std::string_view Term::*> Languages[] = {
    {"English", &Term::English}, {"Indonesian", &Term::Indonesian}, {"Chinese (Simplified)", &Term::Chinese}};

/// The one that the player has chosen, else that of the device.
std::string Language() {
    return Engine::Settings::Get().GetText("PlayerUseLanguage", Localization::CurrentLanguage);
}

// Finds the row by key and the column by language, then reads the text through the member pointer:
// "重试" with "Indonesian" gives "Coba Lagi". If either is not found, the key itself is returned and
// a warning logged, so a missing text never stops the start.
std::string GetContent(std::string_view pKey) {
    const std::string language = Language();
    const auto term = std::ranges::find(Terms, pKey, &Term::Key);
    const auto text = std::ranges::find(Languages, language, [](const auto& pLanguage) { return pLanguage.first; });
    if (term != std::end(Terms) && text != std::end(Languages)) {
        return std::string((*term).*(text->second));
    }
    Engine::Log::Warning("GetContent error! key : " + std::string(pKey) + ", Language : " + language);
    return std::string(pKey);
}

/// Such texts differ for those who pay for what they download.
std::string ByNetwork(std::string_view pKey) {
    // The result has to be a key of Terms: "更新提示文本" becomes "流量下的更新提示文本" on a carrier network.
    // Every other state of the network, having none included, takes the wifi text.
    const bool isCarrier = Engine::Device::Get().Network == Engine::Reachability::Carrier;
    return (isCarrier ? "流量下的" : "wifi下的") + std::string(pKey);
}

}  // namespace

ReGengXinController& ReGengXinController::Open() {
    if (!sOpen) {
        Engine::SceneObject* canvas = CameraMgr::Camera()->Owner().Find("Canvas");
        // The template is the one that ships: it must work whatever has been downloaded.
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

// Ties the names used in the template to the handles. OnWake already uses popWnd, mask and
// textDownloadInfo, so they must be bound before it runs.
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
    pFields("btnTerms", mBtnTerms);
    pFields("btnPrivacy", mBtnPrivacy);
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
    ShowInfo(pIsScene ? "初始化" : "加载");
}

// Both sizes are whole megabytes, rounded down, and the size is left out below 2. A total of
// 5242880 bytes with "0" done gives "(0/5M)" behind the text, while 2000000 bytes count as 1 and
// show the text alone.
void ReGengXinController::ShowUpdating(const std::string& pDone, int64_t pTotal) {
    const int64_t megabytes = pTotal / Megabyte;
    mTextDownloadInfo->SetText(GetContent("下载") +
                               (megabytes >= 2 ? "(" + pDone + "/" + std::to_string(megabytes) + "M)" : std::string()));
}

void ReGengXinController::ShowProgress(const Engine::Download& pDownload) {
    ShowUpdating(std::to_string(pDownload.Bytes() / Megabyte) + "M", pDownload.TotalBytes());
}

void ReGengXinController::OpenPopWnd(const Question& pQuestion) {
    // The previous question leaves the mask on when it closes, so it has to go before the buttons
    // can serve again.
    mMask->SetActive(false);
    mPopWnd->SetActive(true);
    mTextTitle->SetText(GetContent(pQuestion.Title));
    mTextInfo->SetText(GetContent(pQuestion.Info));
    mTextYes->SetText(GetContent(pQuestion.Yes));
    // A single button stands in the middle.
    Engine::RectTransform& yes = *mBtnYes->Owner().Rect();
    // The no button is never moved, which makes its position a fixed reference for every question.
    // With no.x at 150, yes goes to -150, its mirror image; without a no button it goes to 0.
    // Setting it each time also undoes what the question before did.
    const glm::vec2 no = mBtnNo->Owner().Rect()->AnchoredPosition();
    yes.SetAnchoredPosition({pQuestion.No.empty() ? 0 : -no.x, no.y});
    mBtnNo->Owner().SetActive(!pQuestion.No.empty());
    if (!pQuestion.No.empty()) {
        mTextNo->SetText(GetContent(pQuestion.No));
    }
    // These two lines are hidden for every question; AskForConsent turns them on again afterwards,
    // so it must call this method first.
    mBtnTerms->Owner().SetActive(false);
    mBtnPrivacy->Owner().SetActive(false);
}

// Waits for an answer to the pop-up that OpenPopWnd has just filled. The two click handlers write
// to a local by reference, which works because the coroutine's frame keeps it alive across the
// wait. Both must be removed before the coroutine ends, or a later click would write to a frame
// that is gone.
Task<bool> ReGengXinController::ClickBtnYesOrNoAsync() {
    Engine::Log::Info("======> 显示弹窗");
    std::optional<bool> answer;
    const int yes = mBtnYes->Clicked.Add([&] { answer = true; });
    const int no = mBtnNo->Clicked.Add([&] { answer = false; });
    // A named local, so that the condition lives in the frame for the whole wait.
    const std::function<bool()> answered = [&] { return answer.has_value(); };
    co_await Engine::Until(answered);
    mBtnYes->Clicked.Remove(yes);
    mBtnNo->Clicked.Remove(no);
    // The mask comes on first and the pop-up goes a quarter of a second later. The caller gets the
    // answer only after that, so a next question does not have its pop-up hidden by this one.
    mMask->SetActive(true);
    co_await Engine::Seconds(0.25);
    mPopWnd->SetActive(false);
    co_return *answer;
}

Task<> ReGengXinController::StorageLow() {
    OpenPopWnd({"存储空间不足标题", "存储空间不足提示", "明白", ""});
    co_await ClickBtnYesOrNoAsync();
}

Task<> ReGengXinController::StorageFull() {
    OpenPopWnd({"存储空间不足标题", "存储空间已满提示", "重试", ""});
    co_await ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::OfferBigUpdate(UpdateMsgType pType) {
    // A forced update gets no second button, which leaves true as the only answer.
    OpenPopWnd({"大版本", ByNetwork("大版本提示文本"), "安装", pType == UpdateMsgType::ForceBigUpdate ? "" : "取消"});
    return ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::OfferDownload(int64_t pBytes, UpdateMsgType pType) {
    ShowUpdating("0", pBytes);
    // Only NeedReGengXin asks the player. Other types hide the pop-up and agree at once, with the
    // size already on the status line.
    if (pType != UpdateMsgType::NeedReGengXin) {
        mPopWnd->SetActive(false);
        co_return true;
    }
    OpenPopWnd({"ReGengXin", ByNetwork("更新提示文本"), "更新", "取消"});
    const bool answer = co_await ClickBtnYesOrNoAsync();
    co_return answer;
}

Task<bool> ReGengXinController::OfferRetry() {
    // Without a no button the player can only retry; OnDownloadFailed asks the same question but
    // lets the player decline.
    OpenPopWnd({"更新失败", "更新失败的提示文本", "重试", ""});
    return ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::OnDownloadFailed() {
    OpenPopWnd({"更新失败", "更新失败的提示文本", "重试", "取消"});
    return ClickBtnYesOrNoAsync();
}

Task<bool> ReGengXinController::AskForConsent(std::string pTermsUrl, std::string pPrivacyUrl) {
    OpenPopWnd({"隐私", "隐私提示文本", "同意", "离开"});
    const auto offer = [](Engine::Button& pLine, std::string_view pTitle, const std::string& pUrl) {
        pLine.Owner().SetActive(!pUrl.empty());
        pLine.Owner().Get<Engine::Label>()->SetText(GetContent(pTitle));
        // The buttons outlive a question, so handlers of an earlier call are dropped first;
        // otherwise one click would open an address twice. The new handler holds its own copy of
        // the address, as it can run long after this method has returned.
        pLine.Clicked.RemoveAll();
        pLine.Clicked.Add([pUrl] { Engine::Application::Get().OpenUrl(pUrl); });
    };
    offer(*mBtnTerms, "服务条款", pTermsUrl);
    offer(*mBtnPrivacy, "隐私政策", pPrivacyUrl);
    return ClickBtnYesOrNoAsync();
}

void ConsentWindow::Show(const std::string& pTermsUrl, const std::string& pPrivacyUrl,
                         std::function<void(const std::string&)> pAnswer) {
    // The lambda captures nothing and takes its arguments by value, so the coroutine's frame owns
    // all it needs after Show has returned. A capture would live in the lambda object and not in
    // the frame.
    static constexpr auto ask = [](std::string pTerms, std::string pPrivacy,
                                   std::function<void(const std::string&)> pTell) -> Task<> {
        const bool isAccepted = co_await ReGengXinController::Open().AskForConsent(pTerms, pPrivacy);
        if (isAccepted) {
            pTell("");
        } else {
            // On refusal pTell is not called: the caller gets no answer, and the game is asked to
            // quit.
            Engine::Application::Get().QuitRequested = true;
        }
    };
    Engine::Forget(ask(pTermsUrl, pPrivacyUrl, std::move(pAnswer)));
}

void ReGengXinController::OpenPopWndOnBasicPackageFirstLogin() {
    OpenPopWnd({"启动失败", "首包更新失败的提示文本", "明白", ""});
    mTextInfo->Style.Size = 50;
    // The size was written straight into the style, so the label has to be told before it shows
    // it.
    mTextInfo->Changed();
    // This handler is never removed and nothing waits for it, since its click ends the game.
    mBtnYes->Clicked.Add([] { Engine::Application::Get().QuitRequested = true; });
}

}  // namespace Tolvar

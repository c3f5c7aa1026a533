#pragma once

#include "engine/ui/Controls.h"
#include "platform/PrivacyDialog.h"
#include "resources/hotupdate/ReGengXinSystem.h"

namespace Tolvar {

/// The window of the start: one line that tells what happens, and a pop-up with questions. Scripts do not run yet, so
/// it has texts of its own.
class ReGengXinController : public Engine::Component, public ZelFW::HotUpdatePrompts {
public:
    /// The window on the main camera's canvas; the one that is there already, if there is one.
    static ReGengXinController& Open();
    static void TryClose();

    /// Shows the text of a key; in languages that do not have it, the key itself.
    void ShowInfo(std::string_view pKey);
    /// While the rest of the game gets ready: the scene first, then everything else.
    void ShowLoading(bool pIsScene = false);
    /// The scene, or the rest of the game, cannot be loaded: true to try again.
    Engine::Task<bool> OnDownloadFailed();
    /// True when the player accepts what stands at these addresses, each of which a line opens.
    Engine::Task<bool> AskForConsent(std::string pTermsUrl, std::string pPrivacyUrl);
    /// There is no way on: the button ends the game.
    void OpenPopWndOnBasicPackageFirstLogin();

    Engine::Task<> StorageLow() override;
    Engine::Task<> StorageFull() override;
    Engine::Task<bool> OfferBigUpdate(ZelFW::UpdateMsgType pType) override;
    Engine::Task<bool> OfferDownload(int64_t pBytes, ZelFW::UpdateMsgType pType) override;
    Engine::Task<bool> OfferRetry() override;
    void ShowProgress(const Engine::Download& pDownload) override;

    void OnWake() override;
    void Describe(Engine::Fields& pFields) override;

private:
    struct Question {
        std::string Title, Info, Yes, No;  ///< no button without a text
    };
    void OpenPopWnd(const Question& pQuestion);
    Engine::Task<bool> ClickBtnYesOrNoAsync();
    void ShowUpdating(const std::string& pDone, int64_t pTotal);

    Engine::Handle<Engine::Label> mTextTitle, mTextInfo, mTextDownloadInfo, mTextYes, mTextNo;
    Engine::Handle<Engine::SceneObject> mPopWnd, mMask;
    Engine::Handle<Engine::Button> mBtnYes, mBtnNo, mBtnTerms, mBtnPrivacy;
};

/// Asks in the window of the start. Who does not accept leaves the game, and is asked again the next time.
class ConsentWindow : public PrivacyDialog {
public:
    void Show(const std::string& pTermsUrl, const std::string& pPrivacyUrl,
              std::function<void(const std::string&)> pAnswer) override;
};

}  // namespace Tolvar

/*
 * Holds a step of the start back until the privacy dialog has been answered. OnShow runs the step
 * at once if a high enough version is stored; otherwise it parks it in sNextAuthority and opens
 * the dialog a frame later. The parked step also marks the dialog as open, so a request that comes
 * meanwhile is logged and its step dropped.
 */
#include "platform/PrivacyDialog.h"

#include "engine/async/Task.h"
#include "engine/core/Settings.h"
#include "framework/logging/HLog.h"
#include "platform/Services.h"

#include <utility>

using Engine::Settings;
using ZelFramework::HLog;

namespace Tolvar {
namespace {

constexpr int PrivacyAgreementVersion = 1;
constexpr const char* PrivacyAgreementVersionKey = "NativePrivacyAgreementVersion";

struct LocalDialog : PrivacyDialog {
    void Show(const std::string& pTermsUrl, const std::string& pPrivacyUrl,
              std::function<void(const std::string&)> pAnswer) override {
        PhoneCalls::Add("Privacy.Show {0} {1}", pTermsUrl, pPrivacyUrl);
        pAnswer("");
    }
};

std::function<void()> sNextAuthority;  // set while the dialog is shown

// An error stores nothing, so a later OnShow asks again, but the parked step runs either way.
void CompleteAuthority(const std::string& pError) {
    if (pError.empty()) {
        HLog::Info("[NativePrivacy] 收到原生 Agree 回调，保存隐私同意版本");
        Settings::Get().SetInt(PrivacyAgreementVersionKey, PrivacyAgreementVersion);
    } else {
        HLog::Error("[NativePrivacy] 原生隐私弹窗显示失败：{0}", pError);
    }
    // Taken out before it is called, so the step may itself call OnShow, and a second answer finds
    // nothing to run.
    if (const auto next = std::exchange(sNextAuthority, nullptr)) {
        next();
    }
}

Engine::Task<> ShowInNextFrame() {
    co_await Engine::NextFrame();
    try {
        PrivacyDialog::Get().Show(Services::Get().TermsUrl, Services::Get().PrivacyUrl, &CompleteAuthority);
    } catch (const std::exception& error) {
        CompleteAuthority(error.what());
    }
}

}  // namespace

std::unique_ptr<PrivacyDialog> PrivacyDialog::StandIn() {
    return std::make_unique<LocalDialog>();
}

void NativePrivacyDialogMgr::OnShow(std::function<void()> pNext) {
    if (Settings::Get().GetInt(PrivacyAgreementVersionKey) >= PrivacyAgreementVersion) {
        HLog::Info("[NativePrivacy] 已同意当前隐私版本，跳过原生弹窗");
        pNext();
    } else if (sNextAuthority) {
        HLog::Error("======> NativePrivacyDialogMgr 隐私弹窗正在显示，禁止重复请求");
    } else {
        sNextAuthority = std::move(pNext);
        Engine::Forget(ShowInNextFrame());
    }
}

}  // namespace Tolvar

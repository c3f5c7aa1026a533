/*
 * Signs the player in with the phone's account and turns the service's answers into callbacks,
 * signals or global events. A question first takes its slot through Ask and then goes to the
 * service. The answer comes back through a Callback method, is posted to the frame, and Answer
 * frees the slot before it calls whoever asked.
 */
#include "platform/AppleMgr.h"

#include "engine/async/Wait.h"
#include "engine/core/Device.h"
#include "engine/core/Settings.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

#include <stdexcept>
#include <utility>

using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

/// Android phones have none; on others everybody is known, unless the setting SignInError says what goes wrong.
class LocalSignIn : public SignInService {
public:
    bool IsSupported() override { return Engine::Device::Get().Platform != "Android"; }
    void Login() override {
        PhoneCalls::Add("SignIn.Login");
        if (IsSupported()) {
            const std::string error = Engine::Settings::Get().GetText("SignInError");
            const std::string& id = Engine::Device::Get().UniqueId;
            // The bool becomes the int result: no error gives 1, a success, and an error gives 0.
            Apple::Instance().LoginCompletedCallback(
                error.empty(), {.userId = id, .displayName = "Player", .idToken = "local-" + id, .error = error});
        }
    }
    void GetCredentialState(const std::string& pUserId) override {
        PhoneCalls::Add("SignIn.GetCredentialState {0}", pUserId);
        if (IsSupported()) {
            // Login hands out the device's UniqueId as userId, so only that id counts as signed in
            // here.
            Apple::Instance().GetCredentialStateCallback(pUserId == Engine::Device::Get().UniqueId
                                                             ? UserCredentialState::Authorized
                                                             : UserCredentialState::NotFound);
        }
    }
};

// Throws before it stores anything, so a refused question never reaches the service and the first
// one keeps its callback.
void Ask(Apple::Callback& pPending, Apple::Callback pCallback, const char* pRefusal) {
    if (pPending) {
        throw std::logic_error(pRefusal);
    }
    pPending = std::move(pCallback);
}

void Answer(Apple::Callback& pPending, const CallbackArgs& pArgs) {
    // The slot is emptied before the call, so the callback may ask again at once. An answer that
    // nobody waits for is dropped.
    if (const Apple::Callback callback = std::exchange(pPending, nullptr)) {
        callback(pArgs);
    }
}

void AppleLogin(const CallbackArgs& pArgs) {
    if (pArgs.error.empty()) {
        HLog::Info("======> apple OnLogin 登录成功");
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_AppleLoginSuccess, pArgs.userInfo.idToken);
    } else {
        HLog::Info("======> apple OnLogin 登录失败 {0}", pArgs.error);
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_AppleLoginFail, pArgs.error);
    }
}

}  // namespace

std::unique_ptr<SignInService> SignInService::StandIn() {
    return std::make_unique<LocalSignIn>();
}

Apple::Callback Apple::OrTell(Callback pCallback, Engine::Signal<const CallbackArgs&>& pSignal) {
    // The signal is captured by reference; it has to live as long as the question, which holds for
    // the members of this same object.
    return pCallback ? pCallback : [this, &pSignal](const CallbackArgs& pArgs) {
        (pArgs.error.empty() ? pSignal : onError)(pArgs);
    };
}

void Apple::Login(Callback pCallback) {
    Ask(mLoginCompleted, OrTell(std::move(pCallback), onLogin), "Login called while another login is in progress");
    SignInService::Get().Login();
}

void Apple::GetCredentialState(const std::string& pUserId, Callback pCallback) {
    Ask(mCredentialState, OrTell(std::move(pCallback), onCredentialState),
        "Credential state fetch called while another request is in progress");
    SignInService::Get().GetCredentialState(pUserId);
}

void Apple::LoginCompletedCallback(int pResult, UserInfo pInfo) {
    CallbackArgs args;
    if (pResult == 0) {
        // An empty error means success to everybody further on, so a failure without a text gets
        // one here. A success has its error cleared for the same reason.
        args.error = pInfo.error.empty() ? "the login has failed" : std::move(pInfo.error);
    } else {
        args.userInfo = std::move(pInfo);
        args.userInfo.error.clear();
    }
    Engine::Frame::Post([this, args = std::move(args)] { Answer(mLoginCompleted, args); });
}

void Apple::GetCredentialStateCallback(UserCredentialState pState) {
    Engine::Frame::Post([this, pState] { Answer(mCredentialState, {.credentialState = pState}); });
}

bool AppleMgr::IsSupportSignIn() {
    return SignInService::Get().IsSupported();
}

void AppleMgr::OnLogin() {
    HLog::Info("======> apple OnLogin 登录");
    // With its own callback given, onLogin and onError stay silent for this login.
    Apple::Instance().Login(&AppleLogin);
}

}  // namespace Tolvar

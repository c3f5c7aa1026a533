#pragma once

#include "engine/core/Signal.h"
#include "framework/core/Singleton.h"
#include "platform/PhoneService.h"

#include <functional>
#include <string>

namespace Tolvar {

enum class UserCredentialState { Revoked, Authorized, NotFound };
enum class UserDetectionStatus { LikelyReal, Unknown, Unsupported };

struct UserInfo {
    std::string userId, email, displayName;
    std::string idToken;  ///< proves to a server who it is; never logged
    std::string error;
    UserDetectionStatus userDetectionStatus = UserDetectionStatus::LikelyReal;
};
struct CallbackArgs {
    UserCredentialState credentialState = UserCredentialState::Revoked;
    UserInfo userInfo;
    std::string error;  ///< empty when the player has signed in
};

/// The phone's account. It answers through Apple, from any thread; only some phones have one.
class SignInService : public PhoneService<SignInService> {
public:
    virtual bool IsSupported() = 0;
    virtual void Login() = 0;
    virtual void GetCredentialState(const std::string& pUserId) = 0;
    static std::unique_ptr<SignInService> StandIn();
};

/// Asks the phone's account, one question of each kind at a time; a second one throws std::logic_error.
class Apple : public ZelFramework::Utility::Singleton<Apple> {
public:
    using Callback = std::function<void(const CallbackArgs&)>;

    /// Signs the player in. Without a callback, onLogin or onError hear how it went.
    void Login(Callback pCallback = {});
    /// Asks whether a player is still signed in. Without a callback, onCredentialState or onError hear it.
    void GetCredentialState(const std::string& pUserId, Callback pCallback = {});
    Engine::Signal<const CallbackArgs&> onLogin, onCredentialState, onError;

    /// The service tells it; 0 when the login has failed.
    void LoginCompletedCallback(int pResult, UserInfo pInfo);
    void GetCredentialStateCallback(UserCredentialState pState);

private:
    Callback OrTell(Callback pCallback, Engine::Signal<const CallbackArgs&>& pSignal);

    Callback mLoginCompleted;
    Callback mCredentialState;
};

/// Scripts sign the player in; Global_AppleLoginSuccess brings the token, Global_AppleLoginFail says why not.
namespace AppleMgr {

bool IsSupportSignIn();
void OnLogin();

}  // namespace AppleMgr
}  // namespace Tolvar

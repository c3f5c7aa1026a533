#pragma once

#include "engine/async/Task.h"
#include "platform/PhoneService.h"

#include <functional>
#include <string>

namespace Tolvar {

/// A social network: who the player is there, and what the game tells it.
class SocialService : public PhoneService<SocialService> {
public:
    virtual bool IsInitialized() = 0;
    virtual void Init(std::function<void()> pCompleted) = 0;
    virtual void ActivateApp() = 0;

    /// Parameters are a JSON object, or an empty text.
    virtual void LogAppEvent(const std::string& pName, const std::string& pParameters) = 0;
    virtual void LogPurchase(float pAmount, const std::string& pCurrency) = 0;

    struct LoginResult {
        bool Cancelled = false;
        std::string Error;
        std::string AccessToken;  ///< never logged
    };
    virtual Engine::Task<LoginResult> LogIn(std::string pPermissions) = 0;
    virtual void LogOut() = 0;
    /// Empty while nobody is logged in.
    virtual std::string AccessToken() = 0;

    struct Reply {
        std::string Error;
        std::string Text;
    };
    /// Asks as the player who is logged in, by a path such as "/me?fields=id".
    virtual Engine::Task<Reply> Graph(std::string pPath) = 0;

    static std::unique_ptr<SocialService> StandIn();
};

/// Players log in with their account of the social network, and see friends and pictures. Scripts hear of it by the
/// events Global_Facebook… and by their callbacks.
namespace FacebookMgr {

/// A step of the start; see AuthorityMgr.
void OnInitByAuthority(const std::function<void()>& pNext);
void OnApplicationPause(bool pPaused);

// Nothing is told before the service has been taken up.
void OnLogAppEvent(const std::string& pEventName, const std::string& pJson = "");
void LogFBAppEventWithAppEventName(const std::string& pEventName, const std::string& pCustomAppEventId);
void OnLogPurchase(float pAmount, const std::string& pCurrency);

void OnFacebookLogin();
void OnFacebookLogOut();
/// The player's id for all games of the publisher; empty when it cannot be had.
void GetFBUserInfo(std::function<void(const std::string& pBusinessId)> pEndCall);
/// Finds friends who play, too, as {"friends":[{"id","name","token_for_business"}]}; empty when nobody could be asked.
void FetchFriendsWithBusinessToken(std::function<void(const std::string& pJson)> pOnComplete);

/// A picture comes as the bytes of a PNG file. The latest ones are kept in the folder for files of the
/// web.
using AvatarCallback = std::function<void(bool pSucceeded, const std::string& pFbId, const std::string& pPicture)>;
void LoadFaceBookHead(const std::string& pFbId, int pWidth, int pHeight, AvatarCallback pCallBack);
/// Gets the picture from the address that the network tells.
void SendAvatarInfo(const std::string& pFbId, int pWidth, int pHeight, AvatarCallback pCallBack);
/// Empty when there is none.
std::string GetFbHeadIconFromCache(const std::string& pFbId);

/// Logs what the network answers to the questions of this file.
void RunAllFBTests();

}  // namespace FacebookMgr
}  // namespace Tolvar

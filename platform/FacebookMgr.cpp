/*
 * Connects the game with the social network: it logs players in, collects their profile and
 * friends, reports app events and fetches pictures. Public functions start coroutines and return
 * at once; results come later as global events or through callbacks. Requests made as the player
 * go through SocialService::Graph, while those that need the game's own token are put together
 * here and sent by Ask. Pictures are converted to PNG and kept in a folder, which LoadFaceBookHead
 * looks into before it downloads.
 */
#include "platform/FacebookMgr.h"

#include "engine/async/Jobs.h"
#include "engine/core/Call.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/net/Http.h"
#include "engine/render/ForeignPicture.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "platform/Services.h"

#include <nlohmann/json.hpp>

#include <algorithm>

namespace fs = std::filesystem;
using Engine::Http;
using ZelFramework::Format;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using Json = nlohmann::ordered_json;

namespace Tolvar {
namespace {

constexpr const char* Version = "/v18.0";

/// Tokens go only to checked peers, and to a server on this machine.
bool MayHaveTokens(const std::string& pUrl) {
    return pUrl.starts_with("https://") || Http::HostOf(pUrl) == "127.0.0.1";
}

/// Asks the network itself; whatever but status 200 is an error.
Engine::Task<SocialService::Reply> Ask(std::string pPath) {
    const std::string url = Services::Get().SocialUrl + pPath;
    // Refused before a request exists, as the path may carry a token in its query. The error
    // leaves the address out for the same reason.
    if (!MayHaveTokens(url)) {
        co_return SocialService::Reply{.Error = "there is no safe address"};
    }
    Engine::HttpRequest request = {.Url = url};
    const Engine::HttpResponse response = co_await Http::Send(std::move(request));
    // The body is kept for failed requests, too, so callers have to look at Error and not just at
    // Text.
    SocialService::Reply reply = {.Text = response.Body};
    if (response.Status != 200) {
        reply.Error = Format("{0} {1}", response.Status, response.Error);
    }
    co_return reply;
}

/// Everybody is known to the test server.
class LocalSocial : public SocialService {
public:
    bool IsInitialized() override { return mIsInitialized; }
    void Init(std::function<void()> pCompleted) override {
        PhoneCalls::Add("Social.Init");
        // Set before the callback runs, so that it already finds the service initialized.
        mIsInitialized = true;
        pCompleted();
    }
    void ActivateApp() override { PhoneCalls::Add("Social.ActivateApp"); }
    void LogAppEvent(const std::string& pName, const std::string& pParameters) override {
        PhoneCalls::Add("Social.LogAppEvent {0} {1}", pName, pParameters);
    }
    void LogPurchase(float pAmount, const std::string& pCurrency) override {
        PhoneCalls::Add("Social.LogPurchase {0} {1}", pAmount, pCurrency);
    }
    Engine::Task<LoginResult> LogIn(std::string pPermissions) override {
        PhoneCalls::Add("Social.LogIn {0}", pPermissions);
        // The result comes a frame later at the earliest; callers cannot count on it within the
        // call.
        co_await Engine::NextFrame();
        mAccessToken = "local-" + Engine::Device::Get().UniqueId;
        co_return LoginResult{.AccessToken = mAccessToken};
    }
    void LogOut() override {
        PhoneCalls::Add("Social.LogOut");
        mAccessToken.clear();
    }
    std::string AccessToken() override { return mAccessToken; }
    Engine::Task<Reply> Graph(std::string pPath) override {
        // A path may have a query of its own: "/me/permissions" is continued with
        // "?access_token=", "/me?fields=id" with "&access_token=".
        const char* separator = pPath.find('?') == std::string::npos ? "?" : "&";
        return Ask(Version + pPath + separator + Http::Query({{"access_token", mAccessToken}}));
    }

private:
    bool mIsInitialized = false;
    std::string mAccessToken;
};

void Publish(int pEvent, const std::string& pFirst, const std::string& pSecond = "") {
    ZelFramework::Core::ZelDriver::GlobalEventSvc->Publish(pEvent, pFirst, pSecond);
}

/// None of an answer that is no JSON.
nlohmann::json Parsed(const std::string& pText) {
    try {
        return Engine::ReadJson(pText);
    } catch (const std::exception&) {
        // A discarded value is neither object nor array, so TextOf gives an empty text for it and
        // callers need no check of their own.
        return nlohmann::json::value_t::discarded;
    }
}
/// Empty when it is missing; numbers as texts.
std::string TextOf(const nlohmann::json& pObject, const char* pPath) {
    // The path is a JSON pointer: "/picture/data/url" finds "x" in
    // {"picture":{"data":{"url":"x"}}}. It has to be checked with contains first, because a const
    // value must not be indexed by a key it lacks.
    const nlohmann::json::json_pointer path(pPath);
    if (!pObject.is_structured() || !pObject.contains(path)) {
        return "";
    }
    const nlohmann::json& value = pObject[path];
    return value.is_string() ? value.get<std::string>() : value.dump();
}

// ---- The player

Engine::Task<std::string> FetchProfile() {
    const SocialService::Reply reply =
        co_await SocialService::Get().Graph("/me?fields=id,name,picture,token_for_business");
    const nlohmann::json profile = Parsed(reply.Text);
    const std::string id = TextOf(profile, "/id"), business = TextOf(profile, "/token_for_business");
    // Both ids are required, and without them no event is published. Name and picture may be
    // absent; they are passed on as empty texts.
    if (!reply.Error.empty() || id.empty() || business.empty()) {
        co_return "";
    }
    const Json info = {{"name", TextOf(profile, "/name")},
                       {"id", id},
                       {"profileUrl", TextOf(profile, "/picture/data/url")},
                       {"email", ""},
                       {"token_for_business", business}};
    HLog::Info("======> FB用户信息请求成功");
    Publish(GlobalEvent::Global_FaceBookGetUserInfoSuccess, info.dump());
    co_return business;
}

/// Empty when nobody could be asked.
Engine::Task<std::string> FetchFriends() {
    const Services& services = Services::Get();
    const auto listed = [](const Json& pFriends) { return Json{{"friends", pFriends}}.dump(); };
    // These credentials get a token for the game itself, not for the player. It is needed further
    // down to ask for each friend's token_for_business.
    const std::string application = Http::Query({{"client_id", services.SocialAppId},
                                                 {"client_secret", services.SocialClientToken},
                                                 {"grant_type", "client_credentials"}});
    HLog::Info("[FB_Friends] 开始获取好友数据，App ID: {0}", services.SocialAppId);
    const SocialService::Reply access = co_await Ask("/oauth/access_token?" + application);
    const std::string token = TextOf(Parsed(access.Text), "/access_token");
    if (!access.Error.empty()) {
        HLog::Error("[FB_Friends] OAuth 获取 App Access Token 失败: {0}", access.Error);
        co_return "";
    }
    if (token.empty()) {
        HLog::Error("[FB_Friends] OAuth 返回中未找到 access_token");
        co_return "";
    }
    // Read after the first request has been answered, so a logout in the meantime is noticed.
    const std::string player = SocialService::Get().AccessToken();
    if (player.empty()) {
        HLog::Warning("[FB_Friends] 当前用户未登录，跳过好友数据获取");
        co_return "";
    }
    const std::string asPlayer = Http::Query({{"access_token", player}}),
                      asGame = Http::Query({{"access_token", token}});
    // The list of friends is asked for with the player's token, the single friends below with the
    // game's.
    const SocialService::Reply reply = co_await Ask(std::string(Version) + "/me/friends?fields=id,name&" + asPlayer);
    const nlohmann::json list = Parsed(reply.Text);
    // An answer without a "data" array counts as an empty list.
    const bool hasSome = list.is_object() && list.contains("data") && list["data"].is_array() && !list["data"].empty();
    if (!reply.Error.empty() || !hasSome) {
        reply.Error.empty() ? HLog::Info("[FB_Friends] 好友列表为空（没有安装该 App 的好友）")
                            : HLog::Warning("[FB_Friends] 获取好友列表失败: {0}", reply.Error);
        // From here on the result is never an empty text: no friends, or a list that could not be
        // had, gives {"friends":[]}. The empty text is left to the failures above, where no list
        // was asked for.
        co_return listed(Json::array());
    }
    HLog::Info("[FB_Friends] 获取到 {0} 位好友，开始查询 token_for_business...", list["data"].size());
    Json friends = Json::array();
    // One request per friend, each awaited before the next, so 30 friends take 30 round trips.
    for (const nlohmann::json& entry : list["data"]) {
        const std::string id = TextOf(entry, "/id");
        const std::string path = std::string(Version) + "/" + Http::Escape(id) + "?fields=id,name,token_for_business&";
        const SocialService::Reply one = co_await Ask(path + asGame);
        // If a friend's own request fails, the friend stays in the list with an empty
        // token_for_business.
        friends.push_back(
            {{"id", id},
             {"name", TextOf(entry, "/name")},
             {"token_for_business", one.Error.empty() ? TextOf(Parsed(one.Text), "/token_for_business") : ""}});
    }
    HLog::Info("[FB_Friends] 好友数据获取完成，共 {0} 位好友", friends.size());
    co_return listed(friends);
}

Engine::Task<> LogIn() {
    const SocialService::LoginResult result = co_await SocialService::Get().LogIn("public_profile,user_friends");
    if (result.Cancelled || !result.Error.empty()) {
        // Cancelling goes before an error if both are set. Either way Global_FacebookLoginFail is
        // the only event.
        result.Cancelled ? HLog::Info("======> Fb  login cancelled!")
                         : HLog::Info("======> Fb login failed!\n======> Fb Error Code: {0}", result.Error);
        Publish(GlobalEvent::Global_FacebookLoginFail, result.Cancelled ? "Facebook login cancelled!" : result.Error);
        co_return;
    }
    // The order matters to listeners: user info is published inside FetchProfile, then the
    // friends, and the login's success last, when the other two are through. A failed profile or
    // friends request does not make the login fail; the success event then carries an empty
    // business id.
    const std::string business = co_await FetchProfile();
    const std::string friends = co_await FetchFriends();
    // An empty answer becomes "[]", so that listeners get JSON in either case.
    Publish(GlobalEvent::Global_FacebookFriendsUpdated, friends.empty() ? "[]" : friends);
    Publish(GlobalEvent::Global_FacebookLoginSuccess, result.AccessToken, business);
}

template <class Result>
Engine::Task<> Tell(Engine::Task<Result> pTask, std::function<void(const Result&)> pCallBack) {
    // The task and the callback are parameters by value and so live in this coroutine until the
    // result is there. An empty result is told, too.
    const Result result = co_await pTask;
    Engine::Call(pCallBack, result);
}

// ---- Pictures

constexpr size_t KeptPictures = 100;  // the latest ones

fs::path PictureFolder() {
    return fs::path(Services::TempCachePath()) / "Heads";
}
fs::path PictureFile(const std::string& pFbId) {
    // Keep and GetFbHeadIconFromCache both find a picture by this name. It holds the id alone, not
    // the size.
    return PictureFolder() / (Http::Escape(pFbId) + ".png");
}

void Keep(const std::string& pFbId, const std::string& pPicture) {
    // Written before the folder is listed, so the new picture is counted and, being the newest,
    // survives the clearing.
    Engine::WriteFile(PictureFile(pFbId), pPicture);
    std::vector<std::pair<fs::file_time_type, fs::path>> kept;
    std::error_code error;
    // With the error code, a folder that cannot be opened gives an empty loop instead of an
    // exception.
    for (const fs::directory_entry& file : fs::directory_iterator(PictureFolder(), error)) {
        kept.emplace_back(file.last_write_time(error), file.path());
    }
    // Newest first, by the time of writing; showing a picture does not renew it. Of 103 files,
    // those at 100, 101 and 102 are removed, the three oldest.
    std::ranges::sort(kept, std::greater());
    for (size_t i = KeptPictures; i < kept.size(); ++i) {
        fs::remove(kept[i].second, error);
    }
}

/// Empty when there is no picture.
Engine::Task<std::string> Download(std::string pUrl) {
    // Callers pass an empty address when they have none to use; it ends here as "no picture",
    // without a request.
    if (pUrl.empty()) {
        co_return "";
    }
    Engine::HttpRequest request = {.Url = std::move(pUrl), .MaxRedirects = 8};
    Engine::HttpResponse response = co_await Http::Send(std::move(request));
    if (!response.Succeeded()) {
        co_return "";
    }
    // The bytes are moved into the function, which makes it independent of the response while a
    // worker thread runs it. Converting there keeps the work off the calling thread.
    const auto convert = [bytes = std::move(response.Body)] { return Engine::ForeignPictureToPng(bytes); };
    const std::string picture = co_await Engine::OnWorker(convert);
    co_return picture;
}

void Deliver(const std::string& pFbId, const std::string& pPicture, const FacebookMgr::AvatarCallback& pCallBack) {
    // A failure writes nothing, so it cannot replace a picture kept earlier.
    if (!pPicture.empty()) {
        Keep(pFbId, pPicture);
    }
    Engine::Call(pCallBack, !pPicture.empty(), pFbId, pPicture);
}

/// Both platforms have an address; the first picture counts.
Engine::Task<> DownloadAvatarRace(std::string pFbId, std::string pFirstUrl, std::string pSecondUrl,
                                  FacebookMgr::AvatarCallback pCallBack) {
    // Both downloads are under way before the wait begins; isAnyDone relies on tasks that run
    // without being awaited.
    Engine::Task<std::string> first = Download(std::move(pFirstUrl)), second = Download(std::move(pSecondUrl));
    const auto isAnyDone = [&] { return first.Done() || second.Done(); };
    co_await Engine::Until(isAnyDone);
    // If both are done by now, the first address wins.
    Engine::Task<std::string>& quick = first.Done() ? first : second;
    std::string picture = co_await quick;
    // Being quick is not enough. If the first address is empty, its task ends at once without a
    // picture, and the second one is awaited instead. Only when both come back empty does the
    // callback hear of a failure.
    if (picture.empty()) {
        Engine::Task<std::string>& slow = &quick == &first ? second : first;
        picture = co_await slow;
    }
    Deliver(pFbId, picture, pCallBack);
}

Engine::Task<> DownloadAvatar(std::string pFbId, std::string pPath, FacebookMgr::AvatarCallback pCallBack) {
    const SocialService::Reply reply = co_await SocialService::Get().Graph(std::move(pPath));
    const nlohmann::json answer = Parsed(reply.Text);
    const std::string direct = TextOf(answer, "/url");
    // The address may stand at the top of the answer or inside "data"; the top one is preferred.
    const std::string url = direct.empty() ? TextOf(answer, "/data/url") : direct;
    if (!reply.Error.empty() || url.empty()) {
        HLog::Error("[Facebook] 获取头像失败 fbId={0} err={1}", pFbId, reply.Error);
    }
    // After an error the address is dropped, Download returns an empty text, and Deliver still
    // runs. So the callback is told of the failure by the same path as of a success.
    const std::string address = reply.Error.empty() ? url : "";
    const std::string picture = co_await Download(address);
    Deliver(pFbId, picture, pCallBack);
}

Engine::Task<> LogAnswers() {
    HLog::Info("[FB_Test] ========== 开始 Facebook 跨 App 数据测试 ==========");
    for (const std::string& path :
         {std::string("/me/ids_for_business"), "/me/ids_for_business?app=" + Services::Get().SocialOtherAppId,
          std::string("/me/permissions"), std::string("/me/friends?fields=id,name"),
          std::string("/me/friends?fields=id,name,token_for_business")}) {
        // Awaited one by one, so the log keeps the order of the questions.
        const SocialService::Reply reply = co_await SocialService::Get().Graph(path);
        HLog::Info("[FB_Test] {0} RawResult={1} Error={2}", path, reply.Text, reply.Error);
    }
}

}  // namespace

std::unique_ptr<SocialService> SocialService::StandIn() {
    return std::make_unique<LocalSocial>();
}

void FacebookMgr::OnInitByAuthority(const std::function<void()>& pNext) {
    // Coming back from a pause and starting are the same step: initialize if needed, then
    // activate. pNext is called without waiting for Init to complete, so a slow service does not
    // hold up the start.
    OnApplicationPause(false);
    pNext();
}

void FacebookMgr::OnApplicationPause(bool pPaused) {
    SocialService& service = SocialService::Get();
    if (!pPaused) {
        // May run only when Init completes, after this function has returned; it therefore refers
        // to the service and to nothing local.
        const auto activate = [&service] { service.ActivateApp(); };
        service.IsInitialized() ? activate() : service.Init(activate);
    }
}

void FacebookMgr::OnLogAppEvent(const std::string& pEventName, const std::string& pJson) {
    const nlohmann::json parameters = Parsed(pJson);
    // A text that is not JSON still logs the event, only without parameters. Valid JSON of another
    // kind, such as "[1]" or "5", drops the event.
    if (SocialService::Get().IsInitialized() && (parameters.is_discarded() || parameters.is_object())) {
        SocialService::Get().LogAppEvent(pEventName, parameters.is_object() ? pJson : "");
    }
}
void FacebookMgr::LogFBAppEventWithAppEventName(const std::string& pEventName, const std::string& pCustomAppEventId) {
    // Built as JSON instead of joined texts, so quotes in the id are escaped.
    OnLogAppEvent(pEventName, Json{{"fb_description", pCustomAppEventId}}.dump());
}
void FacebookMgr::OnLogPurchase(float pAmount, const std::string& pCurrency) {
    // Purchases before that are dropped, not queued.
    if (SocialService::Get().IsInitialized()) {
        SocialService::Get().LogPurchase(pAmount, pCurrency);
    }
}

void FacebookMgr::OnFacebookLogin() {
    Engine::Forget(LogIn());
}
void FacebookMgr::OnFacebookLogOut() {
    HLog::Info("[Facebook] Fb  login out!");
    SocialService::Get().LogOut();
}
void FacebookMgr::GetFBUserInfo(std::function<void(const std::string&)> pEndCall) {
    Engine::Forget(Tell<std::string>(FetchProfile(), std::move(pEndCall)));
}
void FacebookMgr::FetchFriendsWithBusinessToken(std::function<void(const std::string&)> pOnComplete) {
    Engine::Forget(Tell<std::string>(FetchFriends(), std::move(pOnComplete)));
}

std::string FacebookMgr::GetFbHeadIconFromCache(const std::string& pFbId) {
    return Engine::ForeignPictureToPng(Engine::ReadFile(PictureFile(pFbId)).value_or(""));  // it may be damaged
}

void FacebookMgr::LoadFaceBookHead(const std::string& pFbId, int pWidth, int pHeight, AvatarCallback pCallBack) {
    // Kept pictures are found by id alone, so one of another size may be delivered. The callback
    // then runs before this function returns.
    if (const std::string picture = GetFbHeadIconFromCache(pFbId); !picture.empty()) {
        return pCallBack(true, pFbId, picture);
    }
    HLog::Info("[Facebook]  请求下载fb头像 = {0}", pFbId);
    const Services& services = Services::Get();
    const auto address = [&](const std::string& pToken) {
        // The pattern takes height before width, the reverse of this function's parameters.
        const std::string url = Format(services.SocialPictureUrl, Http::Escape(pFbId), pHeight, pWidth, pToken);
        // An empty address takes that platform out of the race. If both are empty, the callback
        // gets false and no request is sent.
        return !pToken.empty() && MayHaveTokens(url) ? url : "";
    };
    Engine::Forget(DownloadAvatarRace(pFbId, address(services.SocialOtherPictureToken),
                                      address(services.SocialPictureToken), std::move(pCallBack)));
}

void FacebookMgr::SendAvatarInfo(const std::string& pFbId, int pWidth, int pHeight, AvatarCallback pCallBack) {
    if (pFbId.empty()) {
        HLog::Error("[Facebook] SendHeadInfo: fbId 为空");
        return pCallBack(false, pFbId, "");
    }
    // With redirect=false the answer is JSON that names the picture's address, which
    // DownloadAvatar reads; the picture itself is a second request. The folder is not asked first,
    // but the result is kept there.
    const std::string path =
        Format("/{0}/picture?redirect=false&height={1}&width={2}", Http::Escape(pFbId), pHeight, pWidth);
    Engine::Forget(DownloadAvatar(pFbId, path, std::move(pCallBack)));
}

void FacebookMgr::RunAllFBTests() {
    Engine::Forget(LogAnswers());
}

}  // namespace Tolvar

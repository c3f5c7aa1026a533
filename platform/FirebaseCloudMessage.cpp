/*
 * Tells a push server which player uses this phone's token, and changes or reads that player's
 * tags there. A new token or a new user id leads to PostToServer; when the server accepts the
 * pair, mIsUserIdLinkToken is set, and only then do tags, topics and click reports get past
 * CheckFirebaseCanUsed. Requests run as coroutines started through mRequests and go through Post,
 * which turns answers into a Reply. Topics go to CloudService instead.
 */
#include "platform/FirebaseCloudMessage.h"

#include "engine/core/Device.h"
#include "engine/core/Json.h"
#include "engine/net/Http.h"
#include "framework/logging/HLog.h"
#include "framework/logging/QsDebug.h"
#include "platform/CloudService.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/Services.h"

#include <nlohmann/json.hpp>

using ZelFramework::HLog;
using Json = nlohmann::ordered_json;

namespace Tolvar {
namespace {

constexpr const char* JsonType = "application/json";
constexpr const char* Unreadable = "解析响应失败";

/// Numbers become texts, too.
FirebaseCloudMessage::Tags TextsOf(const nlohmann::json& pObject) {
    FirebaseCloudMessage::Tags texts;
    for (const auto& [name, value] : pObject.items()) {
        texts[name] = value.is_string() ? value.get<std::string>() : value.dump();
    }
    return texts;
}

}  // namespace

/// What the server has answered. Its texts never hold the token or the game's key.
struct FirebaseCloudMessage::Reply {
    std::string Error;  // of the transfer, or of the answer's form
    int Code = 0;       // 0 when all went well
    std::string Message;
    nlohmann::json Data;

    bool Succeeded() const { return Error.empty() && Code == 0; }
    std::string Text(const char* pWhenSilent) const {
        // The first text that exists wins: the error, the server's message, then pWhenSilent. A
        // refusal with code 5 and no message thus shows the caller's own words.
        return !Error.empty() ? Error : Message.empty() ? pWhenSilent : Message;
    }
};

void FirebaseCloudMessage::OnApplicationPause(bool pPaused) {
    // Before a player is known there is no one whose state could be told.
    if (!mUserId.empty()) {
        SetActive(!pPaused);
    }
}

Engine::Task<FirebaseCloudMessage::Reply> FirebaseCloudMessage::Post(std::string pPath, std::string pBody,
                                                                     const char* pContentType) {
    const Services& services = Services::Get();
    Engine::HttpRequest request = {.Url = services.PushUrl + "/api/app/" + services.PushAppKey + pPath,
                                   .Method = "POST",
                                   .Headers = {{"Content-Type", pContentType}},
                                   .Body = std::move(pBody)};
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    Reply reply;
    if (!response.Succeeded()) {
        reply.Error = response.Error;
    } else {
        try {
            const nlohmann::json answer = Engine::ReadJson(response.Body);
            // Absent fields take these defaults, so an answer of {} counts as success. A field of
            // the wrong type, or an answer that is no object, throws and becomes Unreadable.
            reply.Code = answer.value("code", 0);
            reply.Message = answer.value("message", "");
            reply.Data = answer.value("data", nlohmann::json());
        } catch (const std::exception&) {
            reply.Error = Unreadable;
        }
    }
    if (!reply.Succeeded()) {
        // Logs the path and not the address, which contains the game's key.
        HLog::Error("[PushServer] {0} {1} {2}", pPath, reply.Code, reply.Text(""));
    }
    co_return reply;
}

void FirebaseCloudMessage::SetUserID(const std::string& pUserId) {
    // The same id again sends nothing. A new one is stored first, because PostToServer reads the
    // member.
    if (!pUserId.empty() && pUserId != mUserId) {
        mUserId = pUserId;
        PostToServer();
    }
}

void FirebaseCloudMessage::PostToServer() {
    if (Services::Get().PushUrl.empty()) {
        return;
    }
    // Token and user id may come in either order. A call that is too early only logs; the next
    // token or new user id tries again.
    if (!FirebaseMgr::OnGetIsSuccess() || FirebaseMgr::OnGetToken().empty() || mUserId.empty()) {
        HLog::Warning("[PushServer] 条件不足，未发送 token");
        return;
    }
    const Json body = {{"token", FirebaseMgr::OnGetToken()},
                       {"platform", "android"},
                       {"channel", "2001"},
                       {"device", Engine::Device::Get().UniqueId},
                       {"uid", mUserId},
                       {"language", "en"},
                       {"country", "US"}};
    // The body is made now, so it holds the token and player of this moment even if they change
    // while the request runs.
    mRequests.Start(ReportToken(body.dump()));
}

Engine::Task<> FirebaseCloudMessage::ReportToken(std::string pBody) {
    // Remembered, as the player may change during the request. If "7" becomes "8" meanwhile, the
    // answer for "7" is dropped and the request for "8" decides about the link.
    const std::string user = mUserId;
    const Reply reply = co_await Post("/user/update", std::move(pBody), JsonType);
    // An unreadable answer leaves the link as it was; a failed transfer or a code other than 0
    // clears it.
    if (user != mUserId || reply.Error == Unreadable) {
        co_return;  // it tells nothing of who plays now
    }
    mIsUserIdLinkToken = reply.Succeeded();
    if (mIsUserIdLinkToken) {
        // Has to follow the assignment, because UpdateTags refuses to work without the link.
        SetActive(true);
    }
}

void FirebaseCloudMessage::SetActive(bool pIsActive) {
    const auto tell = [](bool pSucceeded, const std::string& pMessage) {
        HLog::Info("Update: {0} {1}", pSucceeded ? "True" : "False", pMessage);
    };
    UpdateTags({{"isActive", pIsActive ? "true" : "false"}}, tell);
}

bool FirebaseCloudMessage::CheckFirebaseCanUsed() const {
    // Only the first condition that fails is logged, in this order.
    const char* missing = !FirebaseMgr::OnGetIsSuccess()      ? "Firebase未启用"
                          : !mIsUserIdLinkToken               ? "Firebase未绑定用户id和fcm token"
                          : FirebaseMgr::OnGetToken().empty() ? "FCM Token未获取到"
                          : mUserId.empty()                   ? "用户ID未设置"
                                                              : nullptr;
    if (missing) {
        HLog::Warning("{0}", missing);
    }
    return !missing;
}

void FirebaseCloudMessage::GetTags(TagsCallback pCallback) {
    // The cast gives both branches the type void. When the check fails, the callback runs before
    // GetTags returns, otherwise after the answer.
    CheckFirebaseCanUsed() ? void(mRequests.Start(ReadTags(std::move(pCallback))))
                           : pCallback(false, "Firebase不可用", {});
}

Engine::Task<> FirebaseCloudMessage::ReadTags(TagsCallback pCallback) {
    const Json body = {{"uid", mUserId}, {"token", FirebaseMgr::OnGetToken()}};
    const Reply reply = co_await Post("/tags/user/get", body.dump(), JsonType);
    // No data means no tags: iterating over null yields nothing, so the callback gets success with
    // an empty map.
    const bool isReadable = reply.Data.is_null() || reply.Data.is_object();
    if (!reply.Succeeded()) {
        pCallback(false, reply.Text("获取标签失败"), {});
    } else if (!isReadable) {
        pCallback(false, Unreadable, {});
    } else {
        pCallback(true, reply.Text("获取标签成功"), TextsOf(reply.Data));
    }
}

// List decides the JSON form of "tags": a map becomes an object such as {"level":"10"}, a vector
// of keys an array such as ["vip"].
template <class List>
void FirebaseCloudMessage::ChangeTags(const char* pOperation, const List& pTags, Callback pCallback) {
    if (!CheckFirebaseCanUsed()) {
        return pCallback(false, "Firebase不可用");
    }
    const Json body = {{"uid", mUserId}, {"token", FirebaseMgr::OnGetToken()}, {"tags", pTags}};
    mRequests.Start(SendTags(std::string("/tags/user/") + pOperation, body.dump(), std::move(pCallback)));
}
void FirebaseCloudMessage::AddTags(const Tags& pTags, Callback pCallback) {
    ChangeTags("add", pTags, std::move(pCallback));
}
void FirebaseCloudMessage::UpdateTags(const Tags& pTags, Callback pCallback) {
    ChangeTags("update", pTags, std::move(pCallback));
}
void FirebaseCloudMessage::RemoveTags(const std::vector<std::string>& pKeys, Callback pCallback) {
    ChangeTags("remove", pKeys, std::move(pCallback));
}

Engine::Task<> FirebaseCloudMessage::SendTags(std::string pPath, std::string pBody, Callback pCallback) {
    const Reply reply = co_await Post(std::move(pPath), std::move(pBody), JsonType);
    pCallback(reply.Succeeded(), reply.Text(reply.Succeeded() ? "成功" : "标签变更失败"));
}

void FirebaseCloudMessage::PostTraceID(const std::string& pTraceId) {
    // The push server hears of the click only when the link exists; the notifications manager is
    // told either way.
    if (CheckFirebaseCanUsed()) {
        mRequests.Start(ReportClick(pTraceId));
    }
    Veyra::NativeNotifications::NativeNotificationsManager::Instance().TriggerPushClickEventRecordFromSarvelle(
        pTraceId);
}

void FirebaseCloudMessage::PostTraceID() {
    if (!traceId.empty() && CheckFirebaseCanUsed()) {
        // The exchange empties traceId, so a kept click is reported once. If the check fails, it
        // stays for a later call.
        mRequests.Start(ReportClick(std::exchange(traceId, {})));
    }
}

Engine::Task<> FirebaseCloudMessage::ReportClick(std::string pTraceId) {
    // The body is the bare id, not JSON. The reply is not used; Post has already logged a failure.
    co_await Post("/user/click", std::move(pTraceId), "text/plain");
}

void FirebaseCloudMessage::ChangeTopics(const std::string& pTopicsJson, bool pIsSubscribed) const {
    if (!CheckFirebaseCanUsed()) {
        return;
    }
    // Needs valid JSON; parse throws otherwise, before a topic is touched.
    const Tags topics = TextsOf(nlohmann::json::parse(pTopicsJson));
    std::string empty;
    for (const auto& [key, topic] : topics) {
        // Every topic is looked at before the first Subscribe, so one empty value stops them all:
        // {"a":"","b":"x","c":""} logs "a, c" and leaves "b" alone, too.
        empty += topic.empty() ? (empty.empty() ? "" : ", ") + key : "";
    }
    if (!empty.empty()) {
        HLog::Warning("Failed to subscribe to the topic: The following key values are empty: {0}", empty);
        return;
    }
    for (const auto& [key, topic] : topics) {
        CloudService::Get().Subscribe(topic, pIsSubscribed);
    }
}

}  // namespace Tolvar

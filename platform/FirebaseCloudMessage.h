#pragma once

#include "engine/async/Task.h"
#include "framework/core/Singleton.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Tolvar {

/// The push server learns by which token it reaches the player, and under which tags; it takes these only once it has
/// accepted the token. Its own messages tell it when players tap them. Nothing is sent twice when it fails.
class FirebaseCloudMessage : public ZelFramework::Utility::Singleton<FirebaseCloudMessage> {
public:
    /// Cheap while the player stays the same.
    void SetUserID(const std::string& pUserId);
    void PostToServer();
    /// The player has tapped a message; scripts hear of it, too.
    void PostTraceID(const std::string& pTraceId);
    /// Tells the push server, and nobody else, that the message with the number traceId was tapped; only once.
    void PostTraceID();
    std::string traceId;
    void OnApplicationPause(bool pPaused);

    using Tags = std::map<std::string, std::string>;
    using Callback = std::function<void(bool pSucceeded, const std::string& pMessage)>;
    using TagsCallback = std::function<void(bool pSucceeded, const std::string& pMessage, const Tags& pTags)>;
    void GetTags(TagsCallback pCallback);
    /// Adds new ones or changes those that are there.
    void AddTags(const Tags& pTags, Callback pCallback);
    void UpdateTags(const Tags& pTags, Callback pCallback);
    void RemoveTags(const std::vector<std::string>& pKeys, Callback pCallback);

    /// Messages for all who want news of something: {"any key": "topic"}.
    void SubscribeTopic(const std::string& pTopicsJson) const { ChangeTopics(pTopicsJson, true); }
    void unSubscribeTopic(const std::string& pTopicsJson) const { ChangeTopics(pTopicsJson, false); }

private:
    struct Reply;
    static Engine::Task<Reply> Post(std::string pPath, std::string pBody, const char* pContentType);
    Engine::Task<> ReportToken(std::string pBody);
    Engine::Task<> ReadTags(TagsCallback pCallback);
    static Engine::Task<> ReportClick(std::string pTraceId);
    static Engine::Task<> SendTags(std::string pPath, std::string pBody, Callback pCallback);
    template <class List>
    void ChangeTags(const char* pOperation, const List& pTags, Callback pCallback);
    void ChangeTopics(const std::string& pTopicsJson, bool pIsSubscribed) const;
    void SetActive(bool pIsActive);
    bool CheckFirebaseCanUsed() const;

    std::string mUserId;
    bool mIsUserIdLinkToken = false;  // the server has accepted the token
    Engine::Routines mRequests;
};

}  // namespace Tolvar

#pragma once

#include "engine/async/Task.h"
#include "engine/core/Signal.h"
#include "platform/PhoneService.h"

#include <map>
#include <string>

namespace Tolvar {

/// An outside service for messages to phones, settings that can be changed from afar, and statistics.
class CloudService : public PhoneService<CloudService> {
public:
    /// Empty when it can be used, else why not.
    virtual Engine::Task<std::string> CheckDependencies() = 0;

    /// Gets the settings from afar. Empty when they are there, else why not.
    virtual Engine::Task<std::string> FetchSettings() = 0;
    /// -1 where nobody has set it.
    virtual int64_t GetSetting(const std::string& pKey) = 0;

    /// Parameters are a JSON object of numbers and texts, or an empty text.
    virtual void LogEvent(const std::string& pName, const std::string& pParameters) = 0;
    virtual void Subscribe(const std::string& pTopic, bool pIsSubscribed) = 0;

    /// Messages reach the phone by this token. It may change.
    Engine::Signal<const std::string&> TokenReceived;
    Engine::Signal<const std::map<std::string, std::string>&> MessageReceived;

    static std::unique_ptr<CloudService> StandIn();
};

/// Takes up the cloud service at the start, and tells the push server of the player; see FirebaseCloudMessage.
namespace FirebaseMgr {

/// Takes the service up; without a network within two seconds it stays off until the next start.
void OnInit();
bool OnGetIsSuccess();
const std::string& OnGetToken();
/// A setting of the service; -1 until they have come.
int OnGetABTestValue(const std::string& pParam);
/// Whoever asks for the player's id tells it here.
void InitFirebaseCloudMessage(const std::string& pUserId);

// The player's tags at the push server, as developers try them: each logs how it went.
void OnGetFirebaseMessageTag();
void OnAddFirebaseMessageTagByGM();
void OnUpdateFirebaseMessageTagByGM();
void OnDeleteFirebaseMessageTagByGM();

void EventRecord(const std::string& pEventName);
/// See SDKMgr for the texts.
void EventRecordWithParams(const std::string& pEventName, std::string_view pKeys, std::string_view pValues,
                           std::string_view pTypes);

}  // namespace FirebaseMgr
}  // namespace Tolvar

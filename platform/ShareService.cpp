/*
 * Shares a text and a picture through the phone's service and brings the result back to the
 * caller. SharePlugin::Share folds both callbacks into one answer, which picks the fitting one and
 * posts it to Engine::Frame. LocalShare answers at once, from within the call.
 */
#include "platform/ShareService.h"

#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/core/Settings.h"
#include "framework/logging/HLog.h"

namespace Tolvar {
namespace {

/// Everything is shared, unless the setting ShareError says what goes wrong.
struct LocalShare : ShareService {
    void Share(const std::string& pText, const std::string& pPicture, Answer pAnswer) override {
        PhoneCalls::Add("Share {0}, {1} bytes of a picture", pText, pPicture.size());
        const std::string error = Engine::Settings::Get().GetText("ShareError");
        pAnswer(error.empty(), error);
    }
    void SetGestureExclusion() override { PhoneCalls::Add("Share.SetGestureExclusion"); }
};

}  // namespace

std::unique_ptr<ShareService> ShareService::StandIn() {
    return std::make_unique<LocalShare>();
}

void SharePlugin::Share(const std::string& pText, const std::string& pPicture, Callback pOnSuccess, Callback pOnError) {
    const auto answer = [pOnSuccess, pOnError](bool pSucceeded, std::string pMessage) {
        if (pMessage.empty()) {
            pMessage = pSucceeded ? "OK" : "Error";
        }
        // The answer may come on another thread and after Share has returned, so the lambda owns
        // copies of the callback and the message.
        Engine::Frame::Post([callback = pSucceeded ? pOnSuccess : pOnError, message = std::move(pMessage)] {
            Engine::Call(callback, message);
        });
    };
    try {
        ShareService::Get().Share(pText, pPicture, answer);
    } catch (const std::exception& error) {
        ZelFramework::HLog::Error("{0}", error.what());
        // When the service throws, pOnError runs before Share returns, not in a later frame.
        Engine::Call(pOnError, error.what());
    }
}

}  // namespace Tolvar

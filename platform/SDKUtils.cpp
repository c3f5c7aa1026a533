#include "platform/SDKUtils.h"

#include "engine/async/Wait.h"
#include "engine/core/Device.h"
#include "framework/logging/HLog.h"

#include <nlohmann/json.hpp>

using ZelFramework::HLog;

namespace Tolvar {
namespace {

struct LocalSdk : NativeSdk {
    bool IsThere() override { return true; }
    int Init(const std::string&) override {
        PhoneCalls::Add("NativeSdk.Init");
        return 1;
    }
    // What scripts log in or pay with is nobody's business.
    void Call(std::string_view pMethod, const std::string&) override { PhoneCalls::Add("NativeSdk.{0}", pMethod); }
    bool IsInstalled(const std::string& pPackage) override {
        PhoneCalls::Add("NativeSdk.IsInstalled {0}", pPackage);
        return false;
    }
    std::string GetSystemLanguage() override { return Engine::Device::Get().Language; }
};

bool IsOnAndroid() {
    return Engine::Device::Get().Platform == "Android";
}

// Off Android this gives false in silence, since IsThere() is not even asked; the warning is kept
// for Android phones without the native code.
bool IsReady(std::string_view pMethod) {
    const bool isThere = IsOnAndroid() && NativeSdk::Get().IsThere();
    if (IsOnAndroid() && !isThere) {
        HLog::Warning("[SDKForAndroid.{0}]JavaObj is null!", pMethod);
    }
    return isThere;
}

// Only the string "true" counts: {"_runOnUiThread": true} holds a boolean, compares unequal and
// gives false, as a missing field does. The text null is caught first, because value() throws on
// anything but an object.
bool IsForLater(const std::string& pJson) {
    const nlohmann::json fields = nlohmann::json::parse(pJson);
    return !fields.is_null() && fields.value("_runOnUiThread", nlohmann::json()) == "true";
}

void CallOnAndroid(std::string_view pMethod, const std::string& pText) {
    if (IsOnAndroid()) {
        NativeSdk::Get().Call(pMethod, pText);
    }
}

}  // namespace

std::unique_ptr<NativeSdk> NativeSdk::StandIn() {
    return std::make_unique<LocalSdk>();
}

int SDKUtils::InitSDK(const std::string& pJson) {
    if (!IsReady("Init")) {
        return -1;
    }
    if (!IsForLater(pJson)) {
        return NativeSdk::Get().Init(pJson);
    }
    // What Init returns in the posted call is dropped, so a failure there does not reach the
    // caller.
    Engine::Frame::Post([pJson] { NativeSdk::Get().Init(pJson); });
    return 0;
}

void SDKUtils::Forward(std::string_view pMethod, const std::string& pJson) {
    if (!IsReady(pMethod)) {
        return;
    }
    if (IsForLater(pJson)) {
        // pMethod is only a view, and its characters may be gone when the frame runs this, so the
        // lambda owns a copy.
        Engine::Frame::Post([method = std::string(pMethod), pJson] { NativeSdk::Get().Call(method, pJson); });
    } else {
        NativeSdk::Get().Call(pMethod, pJson);
    }
}

void SDKUtils::ShareBySystem(const std::string& pJson) {
    CallOnAndroid("ShareBySystem", pJson);
}
void SDKUtils::ShareToApp(const std::string& pJson) {
    CallOnAndroid("ShareToApp", pJson);
}
void SDKUtils::GetProductDetail(const std::string& pProducts) {
    if (IsOnAndroid() && NativeSdk::Get().IsThere()) {
        NativeSdk::Get().Call("GetProductDetail", pProducts);
    }
}
void SDKUtils::GotoScorePage() {
    CallOnAndroid("GotoScorePage", Engine::Device::Get().PackageId);
}
bool SDKUtils::IsInstalled(const std::string& pPackage) {
    // Off Android each package counts as installed, without asking the service.
    return !IsOnAndroid() || NativeSdk::Get().IsInstalled(pPackage);
}

}  // namespace Tolvar

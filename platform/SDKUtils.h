#pragma once

#include "platform/PhoneService.h"

#include <string>

namespace Tolvar {

/// What the publisher's own code on the phone does for scripts. Texts are JSON objects that it alone understands, but
/// for the field "_runOnUiThread": with "true" the call is made later.
class NativeSdk : public PhoneService<NativeSdk> {
public:
    /// False where the phone has no such code.
    virtual bool IsThere() = 0;
    virtual int Init(const std::string& pJson) = 0;
    /// "Logout", "Pay", …; see SDKUtils.
    virtual void Call(std::string_view pMethod, const std::string& pText) = 0;
    virtual bool IsInstalled(const std::string& pPackage) = 0;
    virtual std::string GetSystemLanguage() = 0;

    static std::unique_ptr<NativeSdk> StandIn();
};

/// The way from scripts to NativeSdk. On other phones than Android ones nothing happens. Throws for texts that are no
/// JSON objects.
namespace SDKUtils {

/// -1 when there is nothing to start, 0 when it starts later.
int InitSDK(const std::string& pJson);
/// "Login", "Logout", "Pay", "SubmitExtendData", "CreateFloatButton", "DestoryFloatButton", "ExitGame" or "Contact".
void Forward(std::string_view pMethod, const std::string& pJson);

void ShareBySystem(const std::string& pJson);
void ShareToApp(const std::string& pJson);
void GetProductDetail(const std::string& pProducts);
/// The game's own page in the store.
void GotoScorePage();
bool IsInstalled(const std::string& pPackage);
inline std::string GetSystemLanguage() {
    return NativeSdk::Get().GetSystemLanguage();
}

}  // namespace SDKUtils
}  // namespace Tolvar

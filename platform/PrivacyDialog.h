#pragma once

#include "platform/PhoneService.h"

#include <functional>
#include <string>

namespace Tolvar {

/// Asks players to accept the terms and the privacy policy, which it links to.
class PrivacyDialog : public PhoneService<PrivacyDialog> {
public:
    /// Accepted without an error. It may throw.
    virtual void Show(const std::string& pTermsUrl, const std::string& pPrivacyUrl,
                      std::function<void(const std::string& pError)> pAnswer) = 0;
    static std::unique_ptr<PrivacyDialog> StandIn();
};

namespace NativePrivacyDialogMgr {
/// A step of the start, see AuthorityMgr: goes on once the player has accepted the present version, perhaps in an
/// earlier run, or cannot be asked.
void OnShow(std::function<void()> pNext);
}  // namespace NativePrivacyDialogMgr

}  // namespace Tolvar

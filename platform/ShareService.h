#pragma once

#include "platform/PhoneService.h"

#include <functional>
#include <string>

namespace Tolvar {

/// The phone's sheet for sharing, and the edges of its screen.
class ShareService : public PhoneService<ShareService> {
public:
    /// Comes from any thread, once for each share.
    using Answer = std::function<void(bool pSucceeded, std::string pMessage)>;
    /// The picture is a PNG file's bytes, or empty. May throw.
    virtual void Share(const std::string& pText, const std::string& pPicture, Answer pAnswer) = 0;
    /// Swipes from the screen's edges belong to the game.
    virtual void SetGestureExclusion() = 0;

    static std::unique_ptr<ShareService> StandIn();
};

/// Lets players share a text, perhaps with a picture as a PNG file's bytes. One of the callbacks hears how it went, on
/// the main thread; both may be empty.
namespace SharePlugin {
using Callback = std::function<void(const std::string& pMessage)>;
void Share(const std::string& pText, const std::string& pPicture, Callback pOnSuccess, Callback pOnError);
inline void ShareText(const std::string& pText, Callback pOnSuccess, Callback pOnError) {
    Share(pText, "", std::move(pOnSuccess), std::move(pOnError));
}
}  // namespace SharePlugin

}  // namespace Tolvar

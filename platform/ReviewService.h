#pragma once

#include "engine/async/Task.h"
#include "platform/PhoneService.h"

#include <string>

namespace Tolvar {

/// The store's card on which players rate the game. Errors are the names of its codes, empty when all went well.
class ReviewService : public PhoneService<ReviewService> {
public:
    struct Flow {
        std::string Error;
        bool IsOffered = true;  ///< the store may think that it has asked often enough
    };
    virtual Engine::Task<Flow> RequestReviewFlow() = 0;
    virtual Engine::Task<std::string> LaunchReviewFlow() = 0;

    static std::unique_ptr<ReviewService> StandIn();
};

namespace VeyraReviewManager {
/// Only the log tells how it went; see AndroidPlatform::OpenReview for those who want to know.
void OpenReview();
}  // namespace VeyraReviewManager

}  // namespace Tolvar

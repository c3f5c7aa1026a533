#pragma once

#include "engine/core/Log.h"

namespace Tolvar {

/// The store's own card that asks the player for a review. Here it is only counted.
struct VeyraReviewManager {
    static inline int Asked = 0;
    static void OpenReview() {
        Engine::Log::Warning("打开商店评价");
        ++Asked;
    }
};

}  // namespace Tolvar

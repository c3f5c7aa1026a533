#pragma once

#include "engine/core/Data.h"

#include <string>
#include <string_view>
#include <vector>

namespace Tolvar::Build {

/// The sound banks of the home world by what scripts call them; of two with one name the last counts. Read from
/// BankConfig.json.
class BankConfig {
public:
    /// Empty, with a line in the log, for an unknown name.
    static std::string GetAudioPath(std::string_view pAudioName);

    struct AudioItem {
        std::string audioName, audioPath;
        FIELDS(audioName, audioPath)
    };
    std::vector<AudioItem> audioItems;
    FIELDS(audioItems)
};

}  // namespace Tolvar::Build

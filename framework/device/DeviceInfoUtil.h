#pragma once

#include <string>
#include <vector>

namespace Engine {
class Fields;
}

namespace ZelFramework {

/// How the frame rate follows from the device's memory and processors; the shipped file DeviceConfig.json.
struct DeviceConfig {
    // Score of one megabyte, one megahertz and one processor.
    float systemMemoryScoreFactor = 0;
    float graphicsMemoryScoreFactor = 0;
    float processorFrequencyScoreFactor = 0;
    float processorCountScoreFactor = 0;

    struct Grade {
        float minScoreLimit = 1;
        float maxScoreLimit = 1;  ///< -1: none
        float frameRateLimit = 1;
        void Describe(Engine::Fields& pFields);
    };
    std::vector<Grade> Grades;  ///< the first that fits counts
    void Describe(Engine::Fields& pFields);
};

namespace DeviceInfoUtil {

/// What developers are shown of the device.
std::string GetDeviceAllInfo();
/// 0 without a configuration.
float GetDeviceScore();
/// Sets the target frame rate of the device's grade, if there is one.
void SetFrameRateAdapter();

}  // namespace DeviceInfoUtil
}  // namespace ZelFramework

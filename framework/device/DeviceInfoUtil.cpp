/*
 * Weighs the device's memory sizes, processor frequency and processor count into one score, and
 * sets the target frame rate of the first grade whose range holds it. Weights and grades come from
 * a settings file that both steps share once it has been read. Until then the score is 0 and the
 * frame rate is left alone. The text about the device needs no settings.
 */
#include "framework/device/DeviceInfoUtil.h"

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ReadSettings.h"
#include "framework/util/Format.h"

using Engine::Device;

namespace ZelFramework {
namespace {

// Looked for again until it is found.
const DeviceConfig* Config() {
    static DeviceConfig sConfig;
    static bool sIsRead = false;
    // After the first success the short circuit skips the reading, so the pointer handed out keeps
    // showing the same values.
    sIsRead = sIsRead || Engine::ReadSettings("DeviceConfig.json", sConfig);
    return sIsRead ? &sConfig : nullptr;
}

}  // namespace

void DeviceConfig::Grade::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(minScoreLimit, maxScoreLimit, frameRateLimit);
}

void DeviceConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(systemMemoryScoreFactor, graphicsMemoryScoreFactor, processorFrequencyScoreFactor,
                processorCountScoreFactor);
    // This key differs from the member's name, so it is spelled out.
    pFields("deviceGradeConfigItems", Grades);
}

std::string DeviceInfoUtil::GetDeviceAllInfo() {
    const Device& device = Device::Get();
    return Format(
        "deviceModel:{0},\ndeviceName:{1},\ndeviceType:{2}\n,systemMemorySize:{3},\ngraphicsMemorySize:{4},\n"
        "graphicsDeviceName:{5},\nprocessorFrequency:{6},\nprocessorCount:{7}",
        device.Model, device.Name, device.Type, device.SystemMemoryMb, device.GraphicsMemoryMb, device.GraphicsName,
        device.ProcessorMhz, device.ProcessorCount);
}

float DeviceInfoUtil::GetDeviceScore() {
    const DeviceConfig* config = Config();
    if (!config) {
        return 0;
    }
    const Device& device = Device::Get();
    // With factors of 0.5 for system memory, 100 for processors and 0 for the rest, 4000 MB and 8
    // processors score 2000 + 800 = 2800.
    return config->systemMemoryScoreFactor * static_cast<float>(device.SystemMemoryMb) +
           config->graphicsMemoryScoreFactor * static_cast<float>(device.GraphicsMemoryMb) +
           config->processorFrequencyScoreFactor * static_cast<float>(device.ProcessorMhz) +
           config->processorCountScoreFactor * static_cast<float>(device.ProcessorCount);
}

void DeviceInfoUtil::SetFrameRateAdapter() {
    const DeviceConfig* config = Config();
    if (!config) {
        return;
    }
    const float score = GetDeviceScore();
    for (const DeviceConfig::Grade& grade : config->Grades) {
        // Both limits belong to the range. With grades 0 to 50 and 51 to -1, a score of 50 takes
        // the first, 80 the second, and 50.5 neither, which leaves the frame rate unchanged.
        if (score >= grade.minScoreLimit && (score <= grade.maxScoreLimit || grade.maxScoreLimit == -1)) {
            const int rate = static_cast<int>(grade.frameRateLimit);
            Engine::Clock::SetTargetFrameRate(rate);
            Engine::Log::Info(Format("Dv 设置目标帧率{0} 分数Min:{1}  分数Max:{2} 当前分数:{3}", rate,
                                     grade.minScoreLimit, grade.maxScoreLimit, score));
            return;
        }
    }
}

}  // namespace ZelFramework

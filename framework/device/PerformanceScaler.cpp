/*
 * Sorts a phone into one of four quality levels: by model name on iOS, by signs of an emulator,
 * processor count and graphics memory on Android. The level is stored in currentQuality, which the
 * getters use to look up their percentages, so it has to be updated before they fit the device. A
 * second level, worked out at each request, also weighs the free memory and leaves the stored one
 * untouched.
 */
#include "framework/device/PerformanceScaler.h"

#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"

#include <algorithm>

using Engine::Device;

namespace ZelFramework {
namespace {

using Words = std::initializer_list<std::string_view>;
using QualityType = PerformanceScaler::QualityType;

// Only the text is lowered, so the words must be given in lower case. They match anywhere inside
// it: "iphone15" also finds "iPhone15,2".
bool ContainsAny(std::string_view pText, Words pWords) {
    return std::ranges::any_of(
        pWords, [text = Engine::Lower(pText)](std::string_view pWord) { return text.find(pWord) != text.npos; });
}

QualityType AndroidQuality(const Device& pDevice) {
    const bool manyProcessors = pDevice.ProcessorCount >= 8;
    const int memory = pDevice.GraphicsMemoryMb;
    // Comes before the memory checks, so five processors or fewer mean Low whatever the memory.
    if (PerformanceScaler::IsEmulator() || pDevice.ProcessorCount <= 5) {
        return QualityType::Low;
    }
    // With 8 processors, 12000 MB give High and 11000 MB Medium; with 6 processors, 12000 MB fall
    // through to Low.
    if (memory >= 10000 && manyProcessors) {
        return memory >= 12000 ? QualityType::High : QualityType::Medium;
    }
    return memory >= 6000 ? QualityType::Low : QualityType::OldLow;
}

QualityType AppleQuality(const std::string& pModel) {
    // A model on neither list counts as Low, so a new strong one has to be added here.
    if (ContainsAny(pModel, {"iphone15", "iphone16", "iphone17", "iphone18", "ipad14", "ipad15"})) {
        return QualityType::High;
    }
    return ContainsAny(pModel, {"iphone13", "iphone14"}) ? QualityType::Medium : QualityType::Low;
}

}  // namespace

void PerformanceScaler::QualitySetting::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(canvasScaler, visitorAdapter, poolAdapter, poolLiveAdapter);
}

void PerformanceScaler::Describe(Engine::Fields& pFields) {
    // The indices must follow the order of QualityType, because Setting() uses the enumerator as
    // index.
    pFields("highQualitySetting", Settings[0]);
    pFields("mediumQualitySetting", Settings[1]);
    pFields("lowQualitySetting", Settings[2]);
    pFields("oldLowQualitySetting", Settings[3]);
    LIST_FIELDS(FreeMemoryThresholds);
}

void PerformanceScaler::UpdateQualityType() {
    const Device& device = Device::Get();
    if (device.Platform == "iOS") {
        currentQuality = AppleQuality(device.Model);
    } else if (device.Platform == "Android") {
        currentQuality = AndroidQuality(device);
        // Logged after the assignment, since both scales are looked up by currentQuality.
        Engine::Log::Info(
            Format("分级总结 | 平台: {0}, 设备型号: {1}, CPU核心: {2}, RAM/VRAM: {3}MB, \n最终适配配置: {4}"
                   "\n最终缩放: {5:F4}\n访客数量比例: {6:F4}",
                   device.Platform, device.Model, device.ProcessorCount, device.GraphicsMemoryMb,
                   Engine::NameOf(currentQuality), GetCanvasScale(), GetVisitorAdapter()));
    }
}

bool PerformanceScaler::IsEmulator() {
    const Device& device = Device::Get();
    if (device.Platform != "Android") {
        return false;
    }
    if (ContainsAny(device.ProcessorName, {"x86", "i686"})) {
        Engine::Log::Info("[EmulatorDetector] Detected x86 CPU Architecture.");
        return true;
    }
    return ContainsAny(device.BuildFingerprint, {"generic", "unknown"}) ||
           ContainsAny(device.BuildModel, {"google_sdk", "emulator", "android sdk built for x86"}) ||
           ContainsAny(device.BuildManufacturer, {"genymotion", "nox"}) ||
           ContainsAny(device.BuildBrand, {"generic", "x86"}) ||
           ContainsAny(device.BuildHardware, {"goldfish", "ranchu", "vbox"}) ||
           ContainsAny(device.BuildProduct, {"sdk", "vbox86p", "emulator"});
}

PerformanceScaler::CanvasFit PerformanceScaler::GetCanvasFit() const {
    // Converted before dividing: in whole numbers 1920 / 1080 would be 1.
    const auto width = static_cast<float>(Device::Get().ScreenWidth);
    const auto height = static_cast<float>(Device::Get().ScreenHeight);
    // The limit is 16:9 upright. 1080 × 2400 gives 2.22 and follows the width alone; 1536 × 2048
    // gives 1.33 and, being at least 1080 wide, keeps its pixel size and its match.
    if (height / width >= 1.7777778f) {
        return {true, 0.0f};
    }
    return {width < 1080, {}};
}

QualityType PerformanceScaler::GetQualityTypeWithMemory() const {
    const Device& device = Device::Get();
    const int free = device.SystemMemoryMb - device.ResidentMemoryMb();
    int step = 0;
    // Stops at the first threshold that is reached, so they must be in descending order. With
    // 1000, 800, 300 and 0, 500 MB free make two steps, which is Low.
    while (step < std::ssize(FreeMemoryThresholds) && free < FreeMemoryThresholds[static_cast<size_t>(step)]) {
        ++step;
    }
    // All four thresholds missed would give 4, one past OldLow, hence the cap. The larger value is
    // the weaker level, so a Low device with plenty of free memory stays Low.
    return std::max(currentQuality, static_cast<QualityType>(std::min(step, 3)));
}

}  // namespace ZelFramework

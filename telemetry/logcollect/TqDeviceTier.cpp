/*
 * Turns the hardware figures of the device into a score and a tier. Init takes the first of three
 * ways that applies: a fixed score for a listed model, the lowest tier for hardware below a
 * minimum, or a score computed from the figures and the chip names. All of them end in
 * UpdateTierByScore, which sets score and tier together so that they agree. SpecialDevices has to
 * be filled before Init, which looks into it once, while thresholds may change later and rate the
 * same score again.
 */
#include "telemetry/logcollect/TqDeviceTier.h"

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <charconv>

using Engine::Device;
using Engine::Log;
using Engine::NameOf;
using ZelFramework::Format;

namespace Tq {
namespace {

/// The share of pFull that a figure reaches, times pPoints.
float Points(int pValue, float pFull, float pPoints) {
    // Full marks are the ceiling: 6 of 8 cores at 15 points give 11.25, and 12 cores still 15.
    return std::clamp(static_cast<float>(pValue) / pFull * pPoints, 0.0f, pPoints);
}

/// The digits right behind a text, as a number; 0 when there are none. One of pMayFollow may stand between.
int NumberBehind(std::string_view pName, std::string_view pWord, std::string_view pMayFollow) {
    // Only the first place where the word occurs is looked at.
    const size_t at = pName.find(pWord);
    if (at == std::string_view::npos) {
        return 0;
    }
    pName.remove_prefix(at + pWord.size());
    if (!pName.empty() && pMayFollow.find(pName.front()) != std::string_view::npos) {
        pName.remove_prefix(1);
    }
    int number = 0;
    // Without a digit at the front from_chars leaves the number alone, so it stays 0.
    std::from_chars(pName.begin(), pName.end(), number);
    return number;
}

}  // namespace

void TqDeviceTier::Init() {
    const std::string& model = Device::Get().Model;
    if (const auto special = SpecialDevices.find(model); special != SpecialDevices.end()) {
        UpdateTierByScore(special->second);
        Log::Info(
            Format("Special device {0} forced score: {1}, tier: {2}", model, sCurrentScore, NameOf(sCurrentTier)));
    } else if (CheckHardwareLimitations()) {
        // Medium needs a score above the low threshold, so a score equal to it lands in Low.
        UpdateTierByScore(sLowThreshold);
        Log::Info(Format("[DeviceTier] Hardware limitations detected - Tier:{0}", NameOf(sCurrentTier)));
    } else {
        // The fraction is cut off before the comparison: 85.9 counts as 85, which is still Medium
        // with the default thresholds.
        UpdateTierByScore(static_cast<int>(CalculateDeviceScore()));
        Log::Info(Format("[DeviceTier] Initialized - Score:{0} Tier:{1}", sCurrentScore, NameOf(sCurrentTier)));
    }
}

void TqDeviceTier::SetThresholds(int pLow, int pMedium) {
    sLowThreshold = pLow;
    sMediumThreshold = pMedium;
    Log::Info(Format("Device tier thresholds set to: Low={0}, Medium={1}", pLow, pMedium));
    // A score of 0 is the state before Init; then the new thresholds are just kept for it.
    if (sCurrentScore >= 1) {
        UpdateTierByScore(sCurrentScore);
        Log::Info(Format("Re-evaluated tier with new thresholds: {0}", NameOf(sCurrentTier)));
    }
}

void TqDeviceTier::UpdateTierByScore(int pScore) {
    sCurrentScore = pScore;
    // Both limits belong to the lower tier: with 60 and 85, a score of 60 is Low, 61 and 85 are
    // Medium, 86 is High.
    sCurrentTier = pScore > sMediumThreshold ? Tier::High : pScore > sLowThreshold ? Tier::Medium : Tier::Low;
}

bool TqDeviceTier::CheckHardwareLimitations() {
    const Device& device = Device::Get();
    // One shortage is enough: fewer than 3 cores, at most 2048 MB of memory or at most 1024 MB for
    // graphics.
    return device.ProcessorCount < 3 || device.SystemMemoryMb < 2049 || device.GraphicsMemoryMb < 1025;
}

float TqDeviceTier::CalculateDeviceScore() {
    const Device& device = Device::Get();
    float score = 0;
    if (device.Platform == "iOS") {
        score = 60 + Points(device.ProcessorCount, 6, 10) + Points(device.SystemMemoryMb, 4096, 20) +
                (device.GraphicsMemoryMb > 2048 ? 60.0f : 50.0f);
    } else if (device.Platform == "Android") {
        score = Points(device.ProcessorCount, 8, 15) + Points(device.ProcessorMhz, 2000, 15) +
                GetCPUBonusScore(device.ProcessorName) + Points(device.SystemMemoryMb, 8192, 20) +
                Points(device.GraphicsMemoryMb, 4096, 20) + (device.HasCompute ? 15.0f : 0.0f) +
                (device.HasInstancing ? 15.0f : 0.0f) + GetGPUBonusScore(device.GraphicsName);
    } else {
        score = Points(device.ProcessorCount, 16, 20) + Points(device.ProcessorMhz, 3500, 20) +
                Points(device.SystemMemoryMb, 16'384, 20) + Points(device.GraphicsMemoryMb, 8192, 30) +
                (device.HasCompute ? 20.0f : 0.0f);
    }
    // The parts can add up to more than 100, to 123 on Android and 110 in the last branch, so a
    // device may miss some points and still reach the top.
    return std::clamp(score, 0.0f, 100.0f);
}

float TqDeviceTier::GetCPUBonusScore(std::string_view pName) {
    if (pName.find("Snapdragon") != std::string_view::npos) {
        // The first number of three or four digits; of longer ones the first four.
        for (size_t at = 0, end; (at = pName.find_first_of("0123456789", at)) != std::string_view::npos; at = end) {
            // The search gives npos when the digits run to the end of the name; the min turns that
            // into the length, which also ends the loop properly.
            end = std::min(pName.find_first_not_of("0123456789", at), pName.size());
            if (end - at >= 3) {
                int number = 0;
                std::from_chars(pName.data() + at, pName.data() + std::min(end, at + 4), number);
                // Snapdragon 778 gives 778 / 800 * 8 = 7.78 points; from 800 on it is the full 8.
                return Points(number, 800, 8);
            }
        }
        return 0;
    }
    const bool isOther =
        pName.find("MT") != std::string_view::npos || pName.find("Dimensity") != std::string_view::npos;
    return isOther ? 5 : 0;
}

float TqDeviceTier::GetGPUBonusScore(std::string_view pName) {
    if (pName.find("Mali") != std::string_view::npos) {
        // A spelling that does not occur gives 0, so the larger value is the one that was found.
        // Mali-G78 gives 78 / 7, about 11.1 points; from 105 on the cap of 15 holds.
        const int number = std::max(NumberBehind(pName, "Mali-G", ""), NumberBehind(pName, "MaliG", ""));
        return std::min(static_cast<float>(number) / 7, 15.0f);
    }
    if (pName.find("Adreno") != std::string_view::npos) {
        // One blank or tab may stand before the number: Adreno 660 gives about 9.4 points, and
        // 1050 reaches the cap.
        return std::min(static_cast<float>(NumberBehind(pName, "Adreno", " \t")) / 70, 15.0f);
    }
    return pName.find("PowerVR") != std::string_view::npos ? 8 : 0;
}

}  // namespace Tq

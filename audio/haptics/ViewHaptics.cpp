/*
 * Plays Android view feedback, singly or as a sequence, and turns clips into JSON for the remote
 * tool and back. Playing goes through ViewHapticPresetPlayer to VUdarAndroidViewHaptic, which asks
 * HapticDevice whether view haptics exist before it uses them. The two JSON readers build new
 * objects in memory; a text that fails to parse ends as a warning and null, so the parser's
 * std::exception does not reach the caller.
 */
#include "audio/haptics/ViewHaptics.h"

#include "audio/haptics/HapticDevice.h"
#include "engine/core/Data.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"

using ZelFramework::HLog;

namespace Haptics {
namespace {

/// A member of an object; "" when it is missing or no text.
std::string TextOf(const Engine::DataNode& pObject, std::string_view pName) {
    const auto member = pObject.Find(pName);
    return member && member->IsText() ? member->As<std::string>() : "";
}

// The writer below sends "Delay". Here any mix of capitals is taken, and so is the text "1".
bool IsDelay(std::string_view pStepType) {
    return Engine::EqualIgnoringCase(pStepType, "delay") || pStepType == "1";
}

}  // namespace

bool VUdarAndroidViewHaptic::TryPerform(AndroidViewHapticType pType) {
    HapticDevice& device = HapticDevice::Get();
    if (!device.HasViewHaptics()) {
        return false;
    }
    // Ends a sequence still under way, so that its remaining steps do not follow the single
    // effect.
    device.StopSequence();
    const char* shortcut = AndroidViewHapticTypeUtil::GetShortcutMethodName(pType);
    // A type with a shortcut method is performed by that name. Null means that it has none, and
    // the type's number is sent instead.
    return shortcut ? device.PerformShortcut(shortcut) : device.Perform(static_cast<int>(pType));
}

bool VUdarAndroidViewHaptic::TryPlaySequence(std::span<const ViewHapticComboStep> pSteps) {
    if (pSteps.empty() || !HapticDevice::Get().HasViewHaptics()) {
        return false;
    }
    // Entry i of each list belongs to step i, so every step must add to all three. A delay step
    // therefore sends its preset too, and a delay of -5 goes out as 0.
    std::vector<int> types, presets, delays;
    for (const ViewHapticComboStep& step : pSteps) {
        types.push_back(static_cast<int>(step.stepType));
        presets.push_back(static_cast<int>(step.preset));
        delays.push_back(std::max(step.delayMs, 0));
    }
    return HapticDevice::Get().PlaySequence(types, presets, delays);
}

void VUdarAndroidViewHaptic::StopSequence() {
    if (HapticDevice::Get().HasViewHaptics()) {
        HapticDevice::Get().StopSequence();
    }
}

bool ViewHapticPresetPlayer::Play(const ViewHapticPresetCombo* pCombo) {
    // Null is ruled out before IsValid reads the combo; then the overload for steps does the
    // playing.
    return pCombo && pCombo->IsValid() && Play(pCombo->steps);
}

bool ViewHapticPresetPlayer::Play(std::span<const ViewHapticComboStep> pSteps) {
    // An empty list gives false without the warning below, which is kept for the device's
    // refusals.
    if (pSteps.empty()) {
        return false;
    }
    const bool isPlayed = VUdarAndroidViewHaptic::TryPlaySequence(pSteps);
    if (!isPlayed) {
        HLog::Warning("[ViewHapticPresetPlayer] playSequence 失败（仅 Android 真机有效，或 AAR 未更新）");
    }
    return isPlayed;
}

std::string HapticFallbackTcpIO::ToJson(const HapticFallbackClip* pClip) {
    return pClip ? Engine::DataFile::Of(*pClip).Text() : "";
}

std::shared_ptr<HapticFallbackClip> HapticFallbackTcpIO::CreateRuntimeFromJson(const std::string& pJson,
                                                                               const std::string& pClipName) {
    if (pJson.empty()) {
        return nullptr;
    }
    try {
        // A clip named "Tap" becomes "Tap_Fallback".
        return HapticFallbackClip::Read(pJson, pClipName.empty() ? "RemoteFallback" : pClipName + "_Fallback");
    } catch (const std::exception& error) {
        HLog::Warning("[HapticFallbackTcpIO] parse failed: {0}", error.what());
        return nullptr;
    }
}

std::string ViewHapticPresetComboTcpIO::ToJson(const ViewHapticPresetCombo* pCombo) {
    if (!pCombo || !pCombo->IsValid()) {
        return "";
    }
    std::string steps;
    for (const ViewHapticComboStep& step : pCombo->steps) {
        // The text is empty at the first step alone, so commas land between steps and not before
        // them.
        steps += steps.empty() ? "" : ",";
        // The reader knows a preset by this name alone, so TryParse has to understand what
        // GetDisplayName gives.
        steps += step.stepType == ViewHapticComboStepType::Delay
                     ? R"({"stepType":"Delay","delayMs":)" + std::to_string(step.delayMs) + "}"
                     : R"({"stepType":"Preset","preset":")" + AndroidViewHapticTypeUtil::GetDisplayName(step.preset) +
                           R"(","delayMs":0})";
    }
    return R"({"steps":[)" + steps + "]}";
}

std::shared_ptr<ViewHapticPresetCombo> ViewHapticPresetComboTcpIO::CreateRuntimeFromJson(
    const std::string& pJson, const std::string& pComboName) {
    if (pJson.empty()) {
        return nullptr;
    }
    try {
        auto combo = std::make_shared<ViewHapticPresetCombo>();
        combo->ClipName = pComboName.empty() ? "RemoteViewHapticCombo" : pComboName;
        // Steps that a new combo may start with must not mix with those read.
        combo->steps.clear();
        const Engine::DataFile file(pJson, combo->ClipName);
        const auto steps = file.Root().Find("steps");
        // Without "steps" the loop does not run, and IsValid below decides about the empty combo.
        for (size_t i = 0; steps && i < steps->Size(); ++i) {
            const Engine::DataNode step = (*steps)[i];
            // What is no delay is tried as a preset, whatever its stepType says. An unknown name
            // is skipped and the steps after it are still read.
            if (IsDelay(TextOf(step, "stepType"))) {
                const auto delay = step.Find("delayMs");
                combo->steps.push_back(ViewHapticComboStep::CreateDelay(delay ? delay->As<int>() : 0));
            } else if (const auto preset = AndroidViewHapticTypeUtil::TryParse(TextOf(step, "preset"))) {
                combo->steps.push_back(ViewHapticComboStep::CreatePreset(*preset));
            }
        }
        return combo->IsValid() ? combo : nullptr;
    } catch (const std::exception& error) {
        HLog::Warning("[ViewHapticPresetComboTcpIO] parse failed: {0}", error.what());
        return nullptr;
    }
}

}  // namespace Haptics

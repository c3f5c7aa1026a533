/*
 * Reads which clip and fallback each vibration of the board has, and plays them on request. Init
 * starts the reading and returns; an index gives the address of this platform's configuration,
 * which is then read in turn. IsValid joins the two halves: Play and Stop do nothing until it is
 * set. Play hands the clip to QsVibratorManager, which comes back here for the fallback if the
 * device needs one.
 */
#include "audio/haptics/VibrationController.h"

#include "audio/haptics/HapticController.h"
#include "audio/haptics/VibrationsManager.h"
#include "engine/core/NamedEnum.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

using Engine::RawAsset;
using Tolvar::Eliminate::EVibrationType;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

/// The file has the settings by the names of the vibrations.
template <class T>
void DescribeClips(Engine::Fields& pFields, const char* pName,
                   std::map<EVibrationType, std::shared_ptr<const T>>& pClips) {
    // Read by name first, since the file's keys are text, and then moved under their enumerators.
    // Entries already in pClips stay unless the file names them.
    std::map<std::string, std::shared_ptr<T>> clips;
    pFields(pName, clips);
    for (const auto& [name, clip] : clips) {
        const auto type = Engine::ParseEnum<EVibrationType>(name);
        // Has to stand before the next line, which needs a type that was recognised.
        pFields.Check(type.has_value(), "names an unknown vibration");
        pClips[*type] = clip;
    }
}

}  // namespace

void VibrationItemConfigs::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Platform, IsEnable);
    DescribeClips(pFields, "Configs", Configs);
    DescribeClips(pFields, "FallbackConfigs", FallbackConfigs);
}

VibrationController& VibrationController::Instance() {
    static VibrationController sInstance;
    return sInstance;
}

void VibrationController::Init() {
    // Closes Play and Stop again while a repeated Init reads anew.
    IsValid = false;
    // One load for each enumerator, with the path that GetHapticClip builds, so the envelopes are
    // read ahead for the same clips.
    Engine::VisitEnumerators<VibrateType>([](std::string_view pName, VibrateType) {
        Engine::Forget(LoadHapticVibration(QsVibratorManager::GetdirPath() + std::string(pName) + ".haptic"));
    });
    // Must be set before PreloadConfigs, which looks up the address by this platform's name.
    PlatformType = EPlatformType::Android;
    Engine::Forget(PreloadConfigs());
}

Engine::Task<> VibrationController::LoadHapticVibration(std::string pPath) {
    const auto clip = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<Haptics::HapticClip>(std::move(pPath));
    Haptics::HapticController::AddHapticClipData(clip);
}

Engine::Task<> VibrationController::PreloadConfigs() {
    const auto platforms = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<RawAsset>(ConfigsPath);
    // As at the later steps, what is missing ends the reading with IsValid still false, and the
    // board stays without vibration.
    if (!platforms) {
        co_return;
    }
    const Engine::DataFile file(platforms->Bytes, platforms->Address());
    const auto configs = file.Root().Find("Configs");
    // Without "Configs" the empty result is passed on, so the one test below covers both lookups.
    const auto address = configs ? configs->Find(Engine::NameOf(PlatformType)) : configs;
    if (!address) {
        co_return;
    }
    const auto items = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<RawAsset>(address->As<std::string>());
    if (!items) {
        co_return;
    }
    VibrationItemConfigs = Engine::DataFile(items->Bytes, items->Address()).Root().As<Tolvar::VibrationItemConfigs>();
    // Comes after the assignment, so Play cannot search a configuration that is only half there.
    IsValid = true;
    // A false in the file therefore has no lasting effect, but setting IsEnable to false
    // afterwards still silences Play.
    if (!VibrationItemConfigs.IsEnable) {
        VibrationItemConfigs.IsEnable = true;  // the player has a switch of his own
        ZelFramework::HLog::Info("[Vibration] 强制开启");
    }
}

void VibrationController::Play(EVibrationType pType) {
    if (!IsValid || !VibrationItemConfigs.IsEnable) {
        return;
    }
    const auto clip = VibrationItemConfigs.Configs.find(pType);
    if (clip != VibrationItemConfigs.Configs.end() && clip->second) {
        QsVibratorManager::Instance().PlayVibrateByHapticLevel(clip->second, pType);
    }
}

void VibrationController::Stop() {
    if (IsValid && VibrationItemConfigs.IsEnable) {
        Haptics::VibrationsManager::StopVibration();
    }
}

// Here, because the fallbacks of the board's vibrations stand in its configuration.
void QsVibratorManager::PlayVibrateByHapticLevel(const Clip& pClip, EVibrationType pType) {
    // Looks into the configuration only when a fallback is needed, so one that a developer has put
    // there since is found. A vibration without an entry gives null, which Play logs.
    Play(pClip, [pType]() -> Fallback {
        const auto& fallbacks = VibrationController::Instance().VibrationItemConfigs.FallbackConfigs;
        const auto fallback = fallbacks.find(pType);
        return fallback == fallbacks.end() ? nullptr : fallback->second;
    });
}

}  // namespace Tolvar

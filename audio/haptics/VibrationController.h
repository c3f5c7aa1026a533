#pragma once

#include "audio/haptics/QsVibratorManager.h"
#include "engine/async/Task.h"

namespace Tolvar {

enum class EPlatformType { Editor, Android, IOS, Windows };

/// The vibrations of the board on one platform: which clip each has, and which fallback.
struct VibrationItemConfigs {
    EPlatformType Platform = EPlatformType::Android;
    bool IsEnable = true;
    QsVibratorManager::Clips Configs;
    QsVibratorManager::Fallbacks FallbackConfigs;
    void Describe(Engine::Fields& pFields);
};

/// Lets the player feel what happens on the board. Until its configuration has been read, nothing is felt.
class VibrationController {
public:
    static VibrationController& Instance();

    /// Once resources are there; reads in the next frames.
    void Init();
    void Play(Eliminate::EVibrationType pType);
    void Stop();

    static constexpr const char* ConfigsPath = "VibrationConfigs";
    EPlatformType PlatformType = EPlatformType::Android;
    bool IsValid = false;
    /// Developers may put other clips here.
    Tolvar::VibrationItemConfigs VibrationItemConfigs;

private:
    static Engine::Task<> LoadHapticVibration(std::string pPath);
    Engine::Task<> PreloadConfigs();
};

}  // namespace Tolvar

#pragma once

#include <map>
#include <string>
#include <string_view>

namespace Tq {

/// Rates the device from 0 to 100 by its processor, memory and graphics.
class TqDeviceTier {
public:
    enum class Tier { Low, Medium, High };

    static void Init();
    static Tier CurrentTier() { return sCurrentTier; }
    static int CurrentScore() { return sCurrentScore; }
    static bool MeetsTier(Tier pRequired) { return sCurrentTier >= pRequired; }

    /// A score above pMedium is High, one above pLow is Medium.
    static void SetThresholds(int pLow, int pMedium);
    static void UpdateTierByScore(int pScore);

    /// Too weak in one point for any score.
    static bool CheckHardwareLimitations();
    static float CalculateDeviceScore();
    // Scores for what the names of chips promise.
    static float GetCPUBonusScore(std::string_view pName);
    static float GetGPUBonusScore(std::string_view pName);

    /// Scores of models that are worse or better than their figures.
    static inline std::map<std::string, int> SpecialDevices;

private:
    static inline Tier sCurrentTier = Tier::Medium;
    static inline int sCurrentScore = 0;
    static inline int sLowThreshold = 60;
    static inline int sMediumThreshold = 85;
};

}  // namespace Tq

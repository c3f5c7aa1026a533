#pragma once

#include <array>
#include <optional>
#include <vector>

namespace Engine {
class Fields;
}

namespace ZelFramework {

/// How strong the device is, and what follows from it: how finely to draw, how many visitors and how large pools there
/// are. The root object holds it as part of its settings and calls UpdateQualityType() once when it wakes. A higher
/// number is a weaker device.
class PerformanceScaler {
public:
    enum class QualityType { High, Medium, Low, OldLow };

    /// What a quality means, in percent.
    struct QualitySetting {
        float canvasScaler = 100;     ///< of the screen's pixels
        float visitorAdapter = 100;   ///< of the visitors of the home world
        float poolAdapter = 100;      ///< of the objects kept in pools
        float poolLiveAdapter = 100;  ///< of the time that unused ones are kept
        void Describe(Engine::Fields& pFields);
    };

    QualityType currentQuality = QualityType::High;
    std::array<QualitySetting, 4> Settings;  ///< by quality
    /// Megabytes; each one that the free memory does not reach weakens the device by a step.
    std::vector<int> FreeMemoryThresholds = {1000, 800, 300, 0};
    void Describe(Engine::Fields& pFields);

    /// Chooses the quality for a phone of a known platform; elsewhere it stays as it is.
    void UpdateQualityType();
    static bool IsEmulator();

    /// The part of the screen's pixels to draw, and how a canvas made for 1080 × 1920 fits the screen then.
    float GetCanvasScale() const { return Setting(currentQuality).canvasScaler / 100; }
    struct CanvasFit {
        bool WithScreenSize;         ///< grows with the screen, or else keeps the size of its pixels
        std::optional<float> Match;  ///< 0 for the width alone; none leaves it as it is
    };
    CanvasFit GetCanvasFit() const;
    float GetVisitorAdapter() const { return Setting(currentQuality).visitorAdapter / 100; }

    /// Measures the free memory at every call; little of it can only lower the quality.
    QualityType GetQualityTypeWithMemory() const;
    float GetPoolCountScale() const { return Setting(GetQualityTypeWithMemory()).poolAdapter / 100; }
    /// How many objects pools keep, and for how long.
    std::array<float, 2> GetPoolAdapter() const {
        return {GetPoolCountScale(), Setting(currentQuality).poolLiveAdapter / 100};
    }

private:
    const QualitySetting& Setting(QualityType pQuality) const { return Settings[static_cast<size_t>(pQuality)]; }
};

}  // namespace ZelFramework

#pragma once

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <vector>

namespace Tolvar {

/// Height by width of the screen, to four decimals.
float ScreenRatio();

/// Corrects the place of its object, once, for screens of another shape than the usual one: by so much for each unit
/// that their ratios differ, or with margins given for some ratios.
class ScreenSizeAdapter : public Engine::Component {
public:
    enum class AdaptationMode { None, PositionAndSizeAdaptation, MarginAdaptation } adaptationMode = {};
    glm::vec2 StandardSize = {1920, 1080};  ///< height and width

    // The first entry counts whose ratio is not below the screen's, else the last.
    template <class Offset>
    struct ByRatio {
        float ratio = 1;
        Offset offset = Offset(0);
        FIELDS(ratio, offset)
    };
    std::vector<ByRatio<glm::vec3>> ratio2PositionOffsets;
    std::vector<ByRatio<glm::vec2>> ratio2SizeScales;

    struct MarginConfig {
        std::string configName = "默认配置";
        std::vector<ByRatio<glm::vec4>> marginOffsets;  ///< left, right, top, bottom
        FIELDS(configName, marginOffsets)
    };
    std::vector<MarginConfig> marginConfigs;
    int currentMarginConfigIndex = 0;

    /// False, with the reason in the log, for a missing one.
    bool SetMarginConfig(int pIndex, bool pApplyImmediately = true);

    // What it is about to do, for people.
    std::string adaptationStatus() const;
    std::string anchorStatus() const;
    std::string ratioRangeInfo() const;
    std::string ratioSizeInfo() const;
    std::string ratioMarginInfo() const;

    void Describe(Engine::Fields& pFields) override;
    void OnStart() override { ApplyAdapter(); }

private:
    float StandardRatio() const;
    void ApplyAdapter();
    void ApplyMargins(float pRatio);
    const MarginConfig* CurrentMargins() const;
    int CurrentIndex() const;
    std::vector<std::string> ActiveEdges(std::initializer_list<const char*> pNames) const;
};

}  // namespace Tolvar

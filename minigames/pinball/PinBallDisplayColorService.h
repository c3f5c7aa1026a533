#pragma once

#include "ui/ConfigAsset.h"

#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <string>
#include <vector>

namespace PinBall {

/// How colours are shown in place of what the levels say. Lightness and chroma are those of Oklab, hues degrees in it.
struct PinBallColorCalibrationProfile : Tolvar::ConfigAsset<PinBallColorCalibrationProfile> {
    struct PinBallHueCalibration {
        std::string name;
        float centerHue = 0;
        float halfWidth = 0;  ///< acts on hues nearer than this, the more the nearer
        float lightnessOffset = 0;
        float chromaScale = 1;
        FIELDS(name, centerHue, halfWidth, lightnessOffset, chromaScale)
    };
    bool enabled = true;
    float strength = 1;
    float blackLightnessOffset = 0, whiteLightnessOffset = 0;  ///< of greys near either end
    float chromaGateStart = 0.08f, chromaGateEnd = 0.18f;      ///< where hues begin to count, and count fully
    int gamutMapIterations = 10;
    std::vector<PinBallHueCalibration> hueCalibrations = {{"Red", 25, 30, -0.02f, 0.9f},
                                                          {"Orange", 65, 25},
                                                          {"Yellow", 102, 30},
                                                          {"Green", 145, 35},
                                                          {"Teal", 190, 35},
                                                          {"Blue", 260, 50},
                                                          {"Pink", 335, 35}};
    FIELDS(enabled, strength, blackLightnessOffset, whiteLightnessOffset, chromaGateStart, chromaGateEnd,
           gamutMapIterations, hueCalibrations)
};

/// Lightness, chroma and hue as the eye has them.
struct PinBallPerceptualColor {
    float lightness, chroma, hue;
};

/// Makes colours look right beside each other. Hues stay, and so does alpha.
struct PinBallDisplayColorService {
    /// Calibrates with the profile of the running game, if there is one.
    static glm::vec4 Calibrate(const glm::vec4& pInput);
    static glm::vec4 Calibrate(const glm::vec4& pInput, const PinBallColorCalibrationProfile* pProfile);
    static PinBallPerceptualColor ToPerceptual(const glm::vec4& pInput);

    static glm::vec3 SrgbToOklab(const glm::vec4& pColor);
    static glm::vec3 OklabToLinearRgb(const glm::vec3& pLab);
    static bool IsInSrgbGamut(const glm::vec3& pLinear);
    static float SrgbToLinear(float pValue);
    static float LinearToSrgb(float pValue);
};

}  // namespace PinBall

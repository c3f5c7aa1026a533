/*
 * Shifts a colour for display by way of Oklab: sRGB becomes lightness, chroma and hue, a profile
 * moves the first two, and the result goes back to sRGB with its alpha untouched. The one-argument
 * Calibrate looks up the profile and hands over to the other, which does the work. No state is
 * kept between calls. Conversions to and from linear light must stay paired, since the Oklab
 * matrices work on linear values.
 */
#include "minigames/pinball/PinBallDisplayColorService.h"

#include "minigames/pinball/PinBallGameManager.h"

#include <glm/gtc/constants.hpp>

#include <algorithm>
#include <cmath>

namespace PinBall {
namespace {

// Serves as rounding tolerance and as the least width that is divided by.
constexpr float Small = 1e-5f;

float Clamp01(float pValue) {
    return std::clamp(pValue, 0.0f, 1.0f);
}
// Goes from 0 to 1 with a flat start and end, so that effects fade in without a visible edge. A
// share of 0.25 gives 0.0625 * 2.5, about 0.156.
float Smooth(float pShare) {
    const float share = Clamp01(pShare);
    return share * share * (3 - 2 * share);
}

// Takes the shorter way round the circle: 350 and 10 differ by 340, which becomes -20 and so 20.
float HueDistance(float pOne, float pOther) {
    const float turn = pOne - pOther - std::floor((pOne - pOther) / 360) * 360;
    return std::abs(turn > 180 ? turn - 360 : turn);
}

}  // namespace

float PinBallDisplayColorService::SrgbToLinear(float pValue) {
    const float value = Clamp01(pValue);
    return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
}
// Does not clamp. Values below zero take the straight branch, so the power gets no negative base.
float PinBallDisplayColorService::LinearToSrgb(float pValue) {
    return pValue <= 0.0031308f ? 12.92f * pValue : 1.055f * std::pow(pValue, 1 / 2.4f) - 0.055f;
}

glm::vec3 PinBallDisplayColorService::SrgbToOklab(const glm::vec4& pColor) {
    const float r = SrgbToLinear(pColor.r), g = SrgbToLinear(pColor.g), b = SrgbToLinear(pColor.b);
    const float l = std::cbrt(std::max(0.41222146f * r + 0.53633255f * g + 0.051445995f * b, 0.0f));
    const float m = std::cbrt(std::max(0.2119035f * r + 0.6806995f * g + 0.10739696f * b, 0.0f));
    const float s = std::cbrt(std::max(0.08830246f * r + 0.28171885f * g + 0.6299787f * b, 0.0f));
    return {0.21045426f * l + 0.7936178f * m - 0.004072047f * s, 1.9779985f * l - 2.4285922f * m + 0.4505937f * s,
            0.025904037f * l + 0.78277177f * m - 0.80867577f * s};
}

// Leaves values outside 0 to 1 as they are, because IsInSrgbGamut tells from them that a colour
// cannot be shown.
glm::vec3 PinBallDisplayColorService::OklabToLinearRgb(const glm::vec3& pLab) {
    const auto cube = [&](float pA, float pB) {
        const float root = pLab.x + pA * pLab.y + pB * pLab.z;
        return root * root * root;
    };
    const float l = cube(0.39633778f, 0.21580376f), m = cube(-0.105561346f, -0.06385417f),
                s = cube(-0.08948418f, -1.2914855f);
    return {4.0767417f * l - 3.3077116f * m + 0.23096994f * s, -1.268438f * l + 2.6097574f * m - 0.34131938f * s,
            -0.0041960863f * l - 0.7034186f * m + 1.7076147f * s};
}

bool PinBallDisplayColorService::IsInSrgbGamut(const glm::vec3& pLinear) {
    return std::min({pLinear.r, pLinear.g, pLinear.b}) >= -Small &&
           std::max({pLinear.r, pLinear.g, pLinear.b}) <= 1 + Small;
}

PinBallPerceptualColor PinBallDisplayColorService::ToPerceptual(const glm::vec4& pInput) {
    const glm::vec3 lab = SrgbToOklab(pInput);
    // The arc tangent gives -180 to 180 degrees; negative ones move up a turn, so -90 becomes 270.
    const float hue = glm::degrees(std::atan2(lab.z, lab.y));
    return {lab.x, std::hypot(lab.y, lab.z), hue < 0 ? hue + 360 : hue};
}

glm::vec4 PinBallDisplayColorService::Calibrate(const glm::vec4& pInput) {
    const PinBallConfig* config = PinBallGameManager::Config();
    return Calibrate(pInput, config ? config->colorCalibrationProfile.get() : nullptr);
}

glm::vec4 PinBallDisplayColorService::Calibrate(const glm::vec4& pInput,
                                                const PinBallColorCalibrationProfile* pProfile) {
    if (!pProfile || !pProfile->enabled || pProfile->strength <= 0) {
        return pInput;
    }
    const PinBallPerceptualColor color = ToPerceptual(pInput);
    const float strength = Clamp01(pProfile->strength);
    // Gate bounds given in the wrong order are swapped here. Bounds that nearly meet make a hard
    // step below, which avoids dividing by zero.
    const auto [gateStart, gateEnd] = std::minmax(pProfile->chromaGateStart, pProfile->chromaGateEnd);
    const float gate = gateEnd - gateStart <= Small ? static_cast<float>(color.chroma >= gateEnd)
                                                    : Smooth((color.chroma - gateStart) / (gateEnd - gateStart));

    // Greys that would be lost in a black or white background.
    const float grey = strength * (1 - Smooth(color.chroma / 0.03f));
    // The black offset counts fully at lightness 0 and is gone at 0.25; the white one begins at
    // 0.8 and is full at 1. Both fade out as chroma nears 0.03.
    float lightness =
        color.lightness + grey * (pProfile->blackLightnessOffset * (1 - Smooth(color.lightness / 0.25f)) +
                                  pProfile->whiteLightnessOffset * Smooth((color.lightness - 0.8f) / 0.2f));
    float chroma = color.chroma;
    // Overlapping bands add their lightness offsets and multiply their chroma scales. With a
    // centre of 25, a half width of 30 and full gate and strength, hue 40 is 15 away and gets
    // weight 0.5: an offset of -0.02 then gives -0.01, and a scale of 0.9 gives 0.95.
    for (const auto& band : pProfile->hueCalibrations) {
        const float width = std::max(band.halfWidth, Small);
        const float distance = HueDistance(band.centerHue, color.hue);
        if (distance < width) {
            const float weight = strength * gate * Smooth(1 - distance / width);
            lightness += band.lightnessOffset * weight;
            chroma *= 1 + Clamp01(weight) * (std::max(band.chromaScale, 0.0f) - 1);
        }
    }
    // Hands back the very input, so that colours no setting touches don't pick up rounding errors
    // on the way through Oklab.
    if (std::abs(lightness - color.lightness) <= Small && std::abs(chroma - color.chroma) <= Small) {
        return pInput;
    }

    // Less colourful until the screen can show it.
    const float angle = glm::radians(color.hue);
    const auto at = [&](float pChroma) {
        return OklabToLinearRgb({Clamp01(lightness), std::cos(angle) * pChroma, std::sin(angle) * pChroma});
    };
    glm::vec3 best = at(chroma);
    if (!IsInSrgbGamut(best)) {
        // Grey of this lightness is the fallback, as it can be shown. The search keeps low at a
        // chroma that fits and high at one that doesn't; ten rounds narrow the gap to 1/1024 of
        // the wanted chroma.
        best = at(0);
        float low = 0, high = chroma;
        for (int i = std::clamp(pProfile->gamutMapIterations, 4, 16); i > 0; --i) {
            const float middle = (low + high) / 2;
            const glm::vec3 candidate = at(middle);
            if (IsInSrgbGamut(candidate)) {
                best = candidate;
                low = middle;
            } else {
                high = middle;
            }
        }
    }
    // The gamut test lets values pass that are slightly outside 0 to 1, so both ends are cut here.
    const auto shown = [](float pLinear) { return Clamp01(LinearToSrgb(std::max(pLinear, 0.0f))); };
    return {shown(best.r), shown(best.g), shown(best.b), pInput.a};
}

}  // namespace PinBall

#pragma once

#include "engine/assets/Assets.h"

namespace Engine {

/// A sound, one channel of it. It is described, not recorded: voices that sound together, each playing a tune.
///
///     {
///         "length": 0,     // seconds; 0 for as long as something is heard
///         "voices": [
///             { "wave": "bell", "tune": "C5 E5 - G5", "step": 0.1, "decay": 0.3, "volume": 0.5 }
///         ]
///     }
///
/// Tunes are notes from C0 to B8, sharps written C#4, and rests. With a length, what is still heard at the end goes on
/// at the beginning, so that the sound can loop.
class Sound : public Asset {
public:
    static constexpr int Rate = 32000;  ///< samples a second

    static std::shared_ptr<Sound> Read(const std::string& pBytes, const std::string& pAddress);

    std::vector<float> Samples;
    float Length() const { return static_cast<float>(Samples.size()) / Rate; }
};

}  // namespace Engine

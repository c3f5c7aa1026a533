/*
 * Renders sounds made from JSON tunes into plain buffers and judges them by peak volume and by
 * frequency. Most of the time the tests pull samples through Mixer::Mix themselves, so every
 * Listen also moves the mixer's time forward, and some calls are there just for that. Plays and
 * their ids live in the shared Mixer. The last test lets an SDL device do the pulling.
 */
#include "engine/audio/Mixer.h"

#include <gmock/gmock.h>

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <thread>

namespace Engine {
namespace {

std::shared_ptr<Sound> Make(const std::string& pText) {
    return Sound::Read(pText, "sounds/test.json");
}

/// How loud it is, and how often it swings a second.
struct Heard {
    float Volume = 0, Frequency = 0;
    explicit Heard(std::span<const float> pSamples) {
        int crossings = 0;
        // A swing crosses zero upwards once, so crossings over the length give the frequency. At
        // least one sample is needed.
        for (size_t i = 1; i < pSamples.size(); ++i) {
            Volume = std::max(Volume, std::abs(pSamples[i]));
            crossings += pSamples[i - 1] < 0 && pSamples[i] >= 0;
        }
        Frequency = static_cast<float>(crossings) * Sound::Rate / static_cast<float>(pSamples.size());
    }
};
Heard Listen(float pSeconds) {
    std::vector<float> samples(static_cast<size_t>(pSeconds * Sound::Rate));
    Mixer::Mix(samples);
    return Heard(samples);
}

TEST(Sound, PlaysTheNotesOfItsTune) {
    // Notes begin 0.5 s apart and the dash is a rest, so A5 starts at 1 s; at 0.6 s A4 has faded
    // out.
    const auto sound = Make(R"({"voices": [{"tune": "A4 - A5", "step": 0.5, "decay": 0.05, "volume": 0.8}]})");
    EXPECT_NEAR(sound->Length(), 1.3, 0.01);
    const std::span<const float> samples = sound->Samples;
    const auto part = [&](float pFrom) {
        return Heard(samples.subspan(static_cast<size_t>(pFrom * Sound::Rate), 3200));
    };
    EXPECT_NEAR(part(0).Frequency, 440, 10);
    EXPECT_NEAR(part(0).Volume, 0.8, 0.1);
    EXPECT_LT(part(0.6f).Volume, 0.01);
    EXPECT_NEAR(part(1).Frequency, 880, 10);

    for (const char* wrong :
         {R"({})", R"({"voices": [{"tune": "H4"}]})", R"({"voices": [{"tune": "C4", "decay": 0}]})"}) {
        EXPECT_THROW(Make(wrong), std::runtime_error) << wrong;
    }
}

TEST(Mixer, PlaysUntilTheEndOrAStop) {
    const auto tone = Make(R"({"length": 0.5, "voices": [{"tune": "A4", "decay": 0.3, "volume": 0.2}]})");
    const int once = Mixer::Play(tone, {.Delay = 0.1f});
    EXPECT_EQ(Listen(0.1f).Volume, 0);
    EXPECT_GT(Listen(0.5f).Volume, 0.1);
    EXPECT_EQ(Listen(0.1f).Volume, 0);

    const int loop = Mixer::Play(tone, {.Volume = 0.5f, .Loop = true});
    EXPECT_EQ(loop, once + 1);
    const float quiet = Listen(2).Volume;
    // The change takes 0.5 s, which the next Listen lets pass.
    Mixer::SetVolume(loop, 1, 0.5f);
    Listen(1);
    EXPECT_GT(Listen(1).Volume, 1.3f * quiet);
    Mixer::Stop(loop);
    Listen(0.1f);
    EXPECT_EQ(Listen(1).Volume, 0);
}

TEST(Mixer, IsAskedByTheDevice) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ASSERT_TRUE(Mixer::Open());
    // This sound is over within the 400 ms if the device asked for it; otherwise Listen would hear
    // its start.
    Mixer::Play(Make(R"({"voices": [{"tune": "A4", "decay": 0.01}]})"));
    std::this_thread::sleep_for(std::chrono::milliseconds(400));
    EXPECT_EQ(Listen(0.1f).Volume, 0);
    Mixer::Close();
}

}  // namespace
}  // namespace Engine

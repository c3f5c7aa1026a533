/*
 * Plays FLAC tones through the mixer and measures what comes out: peak volume, frequency and the
 * largest jump between neighbouring samples, which gives clicks away. Tone encodes a sine, Clip
 * reads it as an AudioClip, and Listen pulls frames by hand, moving the mixer's time on by that
 * much. After a change the tests often let a short time pass before they measure, as changes may
 * be gradual. The mixer is shared, so sounds are left to end, stopped or closed before the next
 * test.
 */
#include "engine/audio/Mixer.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Files.h"

#include <gmock/gmock.h>
#include <sndfile.hh>

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <thread>

namespace Engine {
namespace {

/// Whole swings of a tone as a file.
std::string Tone(float pFrequency, float pSeconds, float pVolume = 0.2f, int pRate = AudioClip::Rate) {
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "tone.flac";
    std::filesystem::create_directories(file.parent_path());
    {
        // In a block of its own, so that the handle is closed and the file complete before it is
        // read back.
        SndfileHandle out(file.string(), SFM_WRITE, SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 1, pRate);
        std::vector<float> samples(static_cast<size_t>(pSeconds * static_cast<float>(pRate)));
        for (size_t i = 0; i < samples.size(); ++i) {
            // Counted in turns. If frequency times length is whole, such as 400 * 0.5 = 200, the
            // tone ends where it began and loops without a jump.
            const double phase = pFrequency * static_cast<double>(i) / pRate;
            samples[i] = pVolume * static_cast<float>(std::sin(2 * std::numbers::pi * phase));
        }
        out.write(samples.data(), static_cast<sf_count_t>(samples.size()));
    }
    return ReadFile(file).value();
}
std::shared_ptr<AudioClip> Clip(float pFrequency, float pSeconds, float pVolume = 0.2f) {
    return AudioClip::Read(Tone(pFrequency, pSeconds, pVolume), "tone");
}

/// How loud it is, how often it swings a second, and the largest step from sample to sample.
struct Heard {
    float Volume = 0, Frequency = 0, Step = 0;
};
Heard Listen(float pSeconds) {
    std::vector<AudioFrame> frames(static_cast<size_t>(pSeconds * AudioClip::Rate));
    Mixer::Mix(frames);
    Heard heard;
    int crossings = 0;
    for (size_t i = 1; i < frames.size(); ++i) {
        EXPECT_EQ(frames[i].Left, frames[i].Right);
        heard.Volume = std::max(heard.Volume, std::abs(frames[i].Left));
        heard.Step = std::max(heard.Step, std::abs(frames[i].Left - frames[i - 1].Left));
        crossings += frames[i - 1].Left < 0 && frames[i].Left >= 0;
    }
    heard.Frequency = static_cast<float>(crossings) / pSeconds;
    return heard;
}

TEST(AudioClip, LongOnesAreReadWhileTheyPlayAndLoopAsWell) {
    for (const float seconds : {0.5f, 12.0f}) {
        const auto clip = Clip(400, seconds);
        EXPECT_NEAR(clip->Length(), seconds, 0.001);
        const int play = Mixer::Play(clip, {.Loop = true});
        // One and a half lengths cross the seam once and end in the middle, for the short clip and
        // for the long.
        const Heard heard = Listen(1.5f * seconds);
        EXPECT_NEAR(heard.Frequency, 400, 6);
        EXPECT_LT(heard.Step, 0.02f);  // also where it begins anew
        EXPECT_NEAR(Mixer::Position(play), seconds / 2, 0.01);
        Mixer::Stop(play);
        Listen(0.1f);
    }
    EXPECT_THROW(AudioClip::Read("noise", "noise"), std::runtime_error);
    // Another sample rate is refused, not converted.
    EXPECT_THROW(AudioClip::Read(Tone(400, 0.1f, 0.2f, 22050), "slow"), std::runtime_error);
}

TEST(Mixer, PlaysUntilTheEndOrAStop) {
    const auto tone = Clip(400, 0.5f);
    const int once = Mixer::Play(tone, {.Delay = 0.1f});
    EXPECT_EQ(Listen(0.1f).Volume, 0);
    EXPECT_NEAR(Listen(0.2f).Volume, 0.2, 0.01);
    EXPECT_TRUE(Mixer::IsPlaying(once));
    // Delay and tone end at 0.6 s; the waits come to 0.65.
    Listen(0.35f);
    EXPECT_FALSE(Mixer::IsPlaying(once));
    EXPECT_EQ(Listen(0.1f).Volume, 0);

    // Expected are 0.5 * 0.2 = 0.1 in volume and 400 * 1.5 = 600 swings a second.
    const int loop = Mixer::Play(tone, {.Volume = 0.5f, .Loop = true, .Pitch = 1.5f});
    EXPECT_EQ(loop, once + 1);
    const Heard high = Listen(1);
    EXPECT_NEAR(high.Volume, 0.1, 0.01);
    EXPECT_NEAR(high.Frequency, 600, 6);
    Mixer::SetVolume(loop, 1, 0.5f);
    Listen(0.6f);
    EXPECT_NEAR(Listen(0.1f).Volume, 0.2, 0.01);
    Mixer::SetMute(loop, true);
    Listen(0.1f);
    EXPECT_EQ(Listen(0.1f).Volume, 0);
    Mixer::SetMute(loop, false);
    Mixer::FadeIn(loop, 1, 1);
    // A tenth of the way up the fade, the peak is about 0.02.
    EXPECT_LT(Listen(0.1f).Volume, 0.03f);
    Listen(1);
    EXPECT_NEAR(Listen(0.1f).Volume, 0.2, 0.01);
    Mixer::Stop(loop);
    // It counts as stopped at once, though its sound still fades out in the next Listen.
    EXPECT_FALSE(Mixer::IsPlaying(loop));
    EXPECT_LT(Listen(0.1f).Step, 0.03f);  // it does not click
    EXPECT_EQ(Listen(0.1f).Volume, 0);
}

TEST(Mixer, TurnsDownWhatWouldBeTooLoud) {
    const auto tone = Clip(400, 0.5f, 0.5f);
    Mixer::Play(tone, {.Loop = true});
    // Exactly one loop of the tone, so the nine below start in step with it and their peaks add
    // up.
    Listen(0.5f);
    for (int i = 0; i < 9; ++i) {
        Mixer::Play(tone);  // ten times full scale in all
    }
    EXPECT_LE(Listen(0.05f).Volume, 0.951f);
    const Heard loud = Listen(0.35f);
    EXPECT_LE(loud.Volume, 0.951f);
    EXPECT_GT(loud.Volume, 0.9f);
    // Still a pure tone: one that is cut off has steeper steps.
    EXPECT_LT(loud.Step, 1.1f * 0.95f * 2 * std::numbers::pi_v<float> * 400 / AudioClip::Rate);
    // By the end of this the nine are over, and the loop alone must be back at its full 0.5.
    Listen(1);
    EXPECT_NEAR(Listen(0.1f).Volume, 0.5, 0.01);
    Mixer::Close();
}

TEST(Mixer, MusicStaysWhenTooMuchPlays) {
    const int music = Mixer::Play(Clip(400, 0.5f), {.Loop = true});
    // Quiet but many: the oldest play, the loop, must not be the one given up for them.
    const auto click = Clip(400, 0.1f, 0.001f);
    for (int i = 0; i < 200; ++i) {
        Mixer::Play(click);
    }
    EXPECT_TRUE(Mixer::IsPlaying(music));
    Mixer::Close();
}

TEST(SoundBank, EventsPlayOnTheirBusWhileTheirBankIsOpen) {
    const std::filesystem::path data =
        std::exchange(Folders::Get().Data, std::filesystem::temp_directory_path() / "bank");
    WriteFile(Folders::Get().Data / "sea.flac", Tone(400, 0.5f));
    const std::string name = SoundBank::Open(SoundBank::Read(
        R"({"event:/Sea": {"clip": "sea.flac", "bus": "bus:/SFX/World", "loop": true,
                           "parameters": {"Distance": [[0, 1], [1, 0.5]]}}})",
        "world.json"));
    {
        EventInstance sea("event:/Sea");
        EXPECT_EQ(sea.GetPlaybackState(), EventInstance::State::Stopped);
        sea.Start();
        // The instance keeps what it plays; closing the bank keeps new ones from being made, as
        // the throw below shows.
        SoundBank::Close(name);
        EXPECT_NEAR(Listen(0.3f).Volume, 0.2, 0.01);
        EXPECT_NEAR(sea.GetTimelinePosition(), 300, 2);
        // The curve gives 0.5 at distance 1, so 0.2 * 0.5 * 0.5 = 0.05 is left.
        sea.SetParameter("Distance", 1);
        sea.SetVolume(0.5f);
        Listen(0.1f);
        EXPECT_NEAR(Listen(0.1f).Volume, 0.05, 0.01);
        for (const char* bus : {"bus:/", "bus:/SFX", "bus:/SFX/World"}) {
            Mixer::MuteBus(bus, true);
            Listen(0.1f);
            EXPECT_EQ(Listen(0.1f).Volume, 0) << bus;
            Mixer::MuteBus(bus, false);
            Listen(0.1f);
            EXPECT_GT(Listen(0.1f).Volume, 0) << bus;
        }
        // Shares the start of the bus's name but is no parent of it, so the sound must go on.
        Mixer::MuteBus("bus:/SFX/Wor", true);
        Listen(0.1f);
        EXPECT_GT(Listen(0.1f).Volume, 0);
    }
    Listen(0.1f);
    EXPECT_EQ(Listen(0.1f).Volume, 0);
    EXPECT_THROW(EventInstance("event:/Sea"), std::runtime_error);
    Mixer::Close();
    Folders::Get().Data = data;
}

TEST(Mixer, IsAskedByTheDevice) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ASSERT_TRUE(Mixer::Open());
    const int play = Mixer::Play(Clip(400, 0.05f));
    // Gives the device up to 200 * 20 ms = 4 s, but ends as soon as the sound is over.
    for (int i = 0; i < 200 && Mixer::IsPlaying(play); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    EXPECT_FALSE(Mixer::IsPlaying(play));
    Mixer::Close();
}

}  // namespace
}  // namespace Engine

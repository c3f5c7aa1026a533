/*
 * Plays sounds and music from the shipped Audio.json through the mixer and checks both the numbers
 * that come back and what is heard. The fixture points the data folder at the assets, initializes
 * the controller and fixes the clock, so that frames pass only with Tick(). The tests then take
 * turns between calls to the controller and Volume(), which draws the next samples. What the
 * fixture changes globally, it sets back at the end.
 */
#include "audio/AudioController.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Clock.h"
#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "resources/AssetNames.h"

#include <gmock/gmock.h>

namespace Tolvar {
namespace {

float Volume() {
    std::vector<float> samples(Engine::Sound::Rate / 10);
    Engine::Mixer::Mix(samples);
    return *std::ranges::max_element(samples);
}

/// With the sounds that ship.
class Audio : public testing::Test {
protected:
    const std::filesystem::path mData = std::exchange(Engine::Folders::Get().Data, "assets");
    AudioController mAudio;

    void SetUp() override {
        int errors = 0;
        const int listener = Engine::Log::AddListener(
            [&](const Engine::LogEntry& pEntry) { errors += pEntry.Level == Engine::LogLevel::Error; });
        assetpack::RefreshAssetNames();
        const Engine::DataFile file(Engine::ReadFile("assets/GameData/Config/Audio.json").value(), "Audio.json");
        mAudio.Init(file.Root().As<AudioConfig>());
        // The listener writes to a local variable, so it has to go before ASSERT_EQ, which leaves
        // the function on failure.
        Engine::Log::RemoveListener(listener);
        ASSERT_EQ(errors, 0);
        Engine::Clock::StartFixed();
        Engine::Clock::Tick();
    }
    ~Audio() override {
        Engine::Mixer::Close();
        Engine::Clock::StartReal();
        Engine::Folders::Get().Data = mData;
        assetpack::RefreshAssetNames();
    }
};

TEST_F(Audio, ManyAlikeAreHeardAsAFew) {
    constexpr int Match = 2005;
    for (int i = 0; i < 3; ++i) {
        EXPECT_GE(mAudio.PlaySound(Match), 0);
    }
    EXPECT_EQ(mAudio.PlaySound(Match), -1);
    EXPECT_GE(mAudio.PlaySound(2012), 0);
    EXPECT_EQ(mAudio.PlaySound(1), -1);
    // Two frames later the three plays still count against the limit; the third frame makes room.
    Engine::Clock::Tick();
    Engine::Clock::Tick();
    EXPECT_EQ(mAudio.PlaySound(Match), -1);
    Engine::Clock::Tick();
    EXPECT_GE(mAudio.PlaySound(Match), 0);
}

TEST_F(Audio, MusicPlaysUntilItIsStoppedOrSwitchedOff) {
    for (const int bgm : {0, 1, 2, 3, 4, 5, 11001}) {
        EXPECT_GT(mAudio.GetAudioLength(bgm, true), 10) << bgm;
    }
    mAudio.PlayBgm(0);
    EXPECT_TRUE(mAudio.IsPlayingBgm(0));
    EXPECT_GT(Volume(), 0.01);
    mAudio.MuteBgm(true);
    // The result is dropped: this stretch is only drawn to get past the change.
    Volume();
    EXPECT_LT(Volume(), 0.001);
    mAudio.MuteBgm(false);
    Volume();
    EXPECT_GT(Volume(), 0.001);
    mAudio.StopAllBgm();
    EXPECT_FALSE(mAudio.IsPlayingBgm(0));
    Volume();
    EXPECT_EQ(Volume(), 0);

    mAudio.MuteSound(true);
    mAudio.PlaySound(2012);
    EXPECT_EQ(Volume(), 0);
}

}  // namespace
}  // namespace Tolvar

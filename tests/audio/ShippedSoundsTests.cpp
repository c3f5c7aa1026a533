/*
 * Decodes the shipped clips and measures them as heard, so that sounds which are too loud, too
 * soft or click are found. Listen turns a clip into a few numbers, and two tests hold these
 * against limits for each sound and each music. Both need the audio that the fixture's constructor
 * has set up, and both end by checking that no error was gathered on the way. The last test plays
 * nothing and just asks which sound belongs to an amount.
 */
#include "tests/audio/AudioFixture.h"

#include "audio/AudioConst.h"
#include "engine/core/NamedEnum.h"
#include "ids/SoundIds.h"

#include <cmath>
#include <set>

namespace Tolvar {
namespace {

/// What ships, as it is heard on a phone.
struct Heard {
    float Peak = 0;
    float Loudness = -100;  ///< decibels of the loudest fifth of a second, without what a small speaker leaves out
    float Begin = 0, End = 0;
    float Seam = 0;  ///< the step from the last to the first frame
    float Step = 0;  ///< the largest one close to them
};

Heard Listen(const std::shared_ptr<const Engine::AudioClip>& pClip) {
    // Window is 0.2 s of frames and Near 0.05 s. The clip needs at least Near frames, as the last
    // loop reads that far back from its end.
    constexpr size_t Window = Engine::AudioClip::Rate / 5, Near = Engine::AudioClip::Rate / 20;
    std::vector<Engine::AudioFrame> frames(static_cast<size_t>(pClip->Count()));
    Engine::AudioClip::Reader(pClip).Read(frames);
    Heard heard;
    std::vector<double> powers;
    double low = 0, sum = 0;
    // Goes on for one Window of silence after the clip, so that what the filter still gives off is
    // measured too. Powers are divided by the whole Window even if the clip is shorter, so a very
    // short sound counts as softer.
    for (size_t i = 0; i < frames.size() + Window; ++i) {
        const Engine::AudioFrame frame = i < frames.size() ? frames[i] : Engine::AudioFrame();
        heard.Peak = std::max({heard.Peak, std::abs(frame.Left), std::abs(frame.Right)});
        const double middle = (frame.Left + frame.Right) / 2;
        // low follows the signal slowly and so holds its deep part; what is left after taking it
        // away is what a small speaker can play.
        low += (middle - low) * 0.075;  // 400 Hz
        powers.push_back((middle - low) * (middle - low));
        // A running sum: the newest power comes in and the one that is Window frames old goes out,
        // which saves adding up the whole window for each frame.
        sum += powers.back() - (i >= Window ? powers[i - Window] : 0);
        // The 1e-10 keeps the logarithm finite in silence: 10 * log10(1e-10) = -100, where
        // Loudness starts. A mean power of 0.01 gives -20.
        heard.Loudness = std::max(heard.Loudness, static_cast<float>(10 * std::log10(sum / Window + 1e-10)));
    }
    heard.Begin = std::abs(frames.front().Left);
    heard.End = std::abs(frames.back().Left);
    heard.Seam = std::abs(frames.front().Left - frames.back().Left);
    // Looks at the steps between neighbours at both ends of the clip, the measure of how large a
    // jump goes unnoticed at the seam.
    for (size_t i = 1; i < Near; ++i) {
        heard.Step = std::max({heard.Step, std::abs(frames[i].Left - frames[i - 1].Left),
                               std::abs(frames[frames.size() - i].Left - frames[frames.size() - i - 1].Left)});
    }
    return heard;
}

struct ShippedSounds : AudioFixture {
    ShippedSounds() {
        mAudio->Init();
        Run();
    }
};

TEST_F(ShippedSounds, EverySoundIsHeardAndNoneHurts) {
    std::set<std::string> clips;
    Engine::VisitEnumerators<Sound::Id>([&](std::string_view pName, int pId) {
        const SoundConfig* config = AudioConst::GetSoundConfig(pId);
        // A failed ASSERT leaves just this call of the lambda, so the sounds after it are still
        // checked.
        ASSERT_TRUE(config) << pName;
        const auto clip = mAudio->LoadSoundClipSync(pId);
        ASSERT_TRUE(clip) << pName;
        const Heard heard = Listen(clip);
        EXPECT_LE(heard.Peak, 0.95f) << pName;
        EXPECT_GT(heard.Loudness, -40) << pName;  // a soft one beside music
        EXPECT_LT(heard.Loudness, -14) << pName;
        EXPECT_NEAR(config->Length, clip->Length(), 0.5) << pName;
        if (config->Loop) {
            // A loop may jump at its seam by half as much again as it does nearby: with a Step of
            // 0.02, up to 0.03.
            EXPECT_LE(heard.Seam, 1.5f * heard.Step) << pName << " clicks where it begins anew";
        } else {
            // Silence comes before and after such a sound, so it has to begin and end close to
            // zero.
            EXPECT_LT(std::max(heard.Begin, heard.End), 0.01f) << pName << " clicks";
            EXPECT_LT(config->Length, 6) << pName;
        }
        clips.insert(config->ClipName);
    });
    EXPECT_GT(clips.size(), 300u);  // they can be told apart
    EXPECT_THAT(mErrors, testing::IsEmpty());
}

TEST_F(ShippedSounds, EachMusicIsAPieceOfItsOwnThatGoesOn) {
    std::set<std::string> clips;
    Engine::VisitEnumerators<Bgm::Id>([&](std::string_view pName, int pId) {
        const auto clip = mAudio->LoadBgmClipSync(pId);
        ASSERT_TRUE(clip) << pName;
        EXPECT_GE(clip->Length(), 60) << pName;
        const Heard heard = Listen(clip);
        EXPECT_LE(heard.Peak, 0.95f) << pName;
        // Between -33 and -23, which keeps one music about as loud as the next.
        EXPECT_NEAR(heard.Loudness, -28, 5) << pName;
        EXPECT_LE(heard.Seam, 1.5f * heard.Step) << pName;
        // insert tells false in second when another music already uses the clip.
        EXPECT_TRUE(clips.insert(AudioConst::GetBgmConfig(pId)->ClipName).second) << pName;
    });
    EXPECT_THAT(mErrors, testing::IsEmpty());
}

TEST_F(ShippedSounds, TheSoundsOfAFlightFitItsAmount) {
    using namespace Sound;
    const auto single = testing::AllOf(testing::Ge(CoinAppear_01), testing::Le(CoinAppear_03));
    // Amounts below ten, even a negative one, get one of the three single sounds, whichever it is.
    for (const int count : {-1, 9}) {
        EXPECT_THAT(GetCoinAppear(count).Sound, single);
        EXPECT_FALSE(GetCoinAppear(count).Once);
    }
    // The pairs 99 and 100, 19 and 20, 499 and 500 lie on both sides of a border, so a border
    // moved by one is noticed.
    const std::pair<FlightSound, int> flights[] = {{GetCoinAppear(10), 2158},     {GetCoinAppear(99), 2172},
                                                   {GetCoinAppear(100), 2159},    {GetCoinCollected(19), 2160},
                                                   {GetCoinCollected(20), 2173},  {GetCashCollected(499), 2170},
                                                   {GetCashCollected(500), 2171}, {GetCashAppear(15), 2168}};
    for (const auto& [flight, sound] : flights) {
        EXPECT_EQ(flight.Sound, sound);
        EXPECT_TRUE(flight.Once);
    }
    EXPECT_EQ(GetCupAppear(1000).Sound, 2353);
}

}  // namespace
}  // namespace Tolvar

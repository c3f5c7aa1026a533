/*
 * Plays films through VideoPlayer and reads them directly through FilmReader, checking events,
 * timing and behaviour on bad data. The player works while the Update phase runs, so the fixture's
 * Play lets time pass, whereas player.Play() starts the film. Handlers collect what the player
 * tells, and the tests compare that record after a stretch of time.
 */
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/video/VideoPlayer.h"
#include "tests/engine/render/Picture.h"

using namespace Engine;

namespace {

struct VideoTest : PictureTest {
    static std::shared_ptr<VideoClip> Clip() { return Assets::Load<VideoClip>("videos/video_gardener.webm"); }
    // Runs 60 updates for each second asked for, dropping a fraction: 0.5 gives 30.
    static void Play(float pSeconds) {
        for (int i = 0; i < static_cast<int>(pSeconds * 60); ++i) {
            Clock::Tick();
            Frame::Run(Phase::Update);
        }
    }
};

}  // namespace

TEST_F(VideoTest, AFilmPlaysRoundAndRound) {
    VideoPlayer player({.Clip = Clip()});
    std::string told;
    player.Prepared.Add([&] { told += "prepared "; });
    player.FirstFrame.Add([&] { told += "first "; });
    player.LoopPoint.Add([&] { told += "loop "; });
    Play(0.5f);
    EXPECT_EQ(told, "prepared ") << "nobody has started it";
    player.Loop = true;
    player.Play();
    Play(0.5f);
    EXPECT_EQ(told, "prepared first ");
    EXPECT_EQ(player.Picture()->Width(), 480);
    const std::vector<uint8_t> picture = player.Picture()->ReadPixels();
    Play(1);
    EXPECT_NE(player.Picture()->ReadPixels(), picture);
    // Pausing holds the time still, and going on afterwards tells neither "prepared" nor "first"
    // again. The film has then run for 3.5 seconds in all and passed its end once.
    player.Pause();
    const float time = player.Time();
    Play(1);
    EXPECT_EQ(player.Time(), time);
    player.Play();
    Play(2);
    EXPECT_EQ(told, "prepared first loop ");
    EXPECT_LT(player.Time(), 2);
}

TEST_F(VideoTest, AFilmThatDoesNotLoopRestsAtItsBeginning) {
    VideoPlayer player({.Clip = Clip()});
    int ends = 0, first = 0;
    player.LoopPoint.Add([&] { ++ends; });
    player.FirstFrame.Add([&] { ++first; });
    player.Play();
    Play(5);
    // The end is told through LoopPoint even when the film does not loop. Starting it again
    // reaches the end a second time, but the first frame is told only once per player.
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(player.IsPlaying());
    player.Play();
    Play(5);
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(first, 1);
}

TEST_F(VideoTest, DamagedFilmsAreRefusedOrEndEarly) {
    const std::string whole = Clip()->Bytes;
    EXPECT_ANY_THROW(VideoClip::Read("", "nothing.webm"));
    EXPECT_ANY_THROW(VideoClip::Read(std::string(5000, 'x'), "letters.webm"));
    // Cuts the film at growing lengths and flips bits in every 997th byte from the 300th on, so
    // the start stays readable. A cut of 400 bytes has one damaged byte. Each reader must either
    // come to an end or throw a runtime_error; another exception would fail the test.
    for (size_t size = 400; size < whole.size(); size += whole.size() / 7) {
        std::string damaged = whole.substr(0, size);
        for (size_t i = 300; i < size; i += 997) {
            damaged[i] = static_cast<char>(damaged[i] ^ 0x55);
        }
        try {
            FilmReader reader({.Clip = VideoClip::Read(damaged, "damaged.webm")});
            reader.ReadSound();
            while (reader.Next(0)) {
            }
        } catch (const std::runtime_error&) {
        }
    }
    VideoPlayer missing({.Url = "/nowhere/film.webm"});
    std::string error;
    // The handler is added after construction, so the failure has to be told during the updates,
    // not thrown by the constructor.
    missing.Failed.Add([&](const std::string& pError) { error = pError; });
    Play(0.2f);
    EXPECT_NE(error, "");
}

TEST_F(VideoTest, AFilmMayGoOnWithOtherChannels) {
    const std::filesystem::path part =
        std::filesystem::temp_directory_path() / (std::to_string(Random::Next()) + ".ts");
    std::string film;
    // Makes one second in stereo and one in mono. Transport streams can be joined by putting their
    // bytes one after the other. The part is removed each time because ffmpeg would otherwise ask
    // before overwriting it.
    for (const char* channels : {"2", "1"}) {
        const std::string command =
            "ffmpeg -loglevel error -f lavfi -i testsrc=size=64x64:duration=1 -f lavfi -i "
            "sine=duration=1 -ac ";
        ASSERT_EQ(std::system((command + channels + " " + part.string()).c_str()), 0);
        film += ReadFile(part).value();
        std::filesystem::remove(part);
    }
    FilmReader reader({.Clip = VideoClip::Read(film, "two parts.ts")});
    // Sound counts two samples per moment throughout. Were the mono half left with one, the result
    // would be near 1.5 seconds instead of 2.
    EXPECT_NEAR(static_cast<double>(reader.ReadSound().size()) / 2 / AudioClip::Rate, 2, 0.2);
}

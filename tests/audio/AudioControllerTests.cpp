/*
 * Checks sounds and music with small configs built in place: volumes and clip searches, measured
 * times, plays and mutes, the clip cache, event banks and the volume of the home world. A
 * controller test hands its config to Open(), which stores it before Init(), and then moves two
 * separate times: Run() passes game frames, and Volume() draws audio from the mixer. Lengths of
 * plays are counted in frames, while a mute or a fade shows only in audio drawn afterwards, so
 * many tests need both.
 */
#include "tests/audio/AudioFixture.h"

#include "audio/AudioConst.h"
#include "audio/AudioRecorder.h"
#include "ids/SoundIds.h"

namespace Tolvar {
namespace {

SoundConfig MakeSound(int pId, float pLength, const char* pClip = "sound_press") {
    SoundConfig config;
    config.Sound = pId;
    config.ClipName = pClip;
    config.Enable = true;
    config.Volume = 1;
    config.Length = pLength;
    config.FrameMaxCount = 3;
    config.VolumeDecreaseRatio = 0.5f;
    return config;
}
BgmConfig MakeMusic(int pId, const char* pClip = "bgm_level1") {
    BgmConfig config;
    config.Bgm = pId;
    config.ClipName = pClip;
    config.Enable = config.Loop = true;
    config.Volume = 1;
    return config;
}

class Audio : public AudioFixture {
protected:
    void Open(AudioConfig pConfig) {
        mAudio->Config = std::move(pConfig);
        mAudio->Init();
    }
};

TEST(SoundConfig, FurtherPlaysInAFrameAreQuieter) {
    SoundConfig config = MakeSound(1, 1);
    config.Volume = 0.8f;
    // Each further play has half the volume of the one before, 0.8, 0.4, 0.2, and the fourth is
    // past FrameMaxCount, which is 3, so it gets 0.
    const float expected[] = {0.8f, 0.4f, 0.2f, 0};
    for (int i = 0; i < 4; ++i) {
        EXPECT_FLOAT_EQ(SoundConfig::CalculateVolume(i + 1, config), expected[i]);
    }
    // Exponents 0, 1 and 5 give true powers, 0.5 to the fifth being 0.03125, but 6 and -1 give
    // back the base itself.
    for (const auto& [exponent, power] :
         std::map<int, float>{{0, 1}, {1, 0.5f}, {5, 0.03125f}, {6, 0.5f}, {-1, 0.5f}}) {
        EXPECT_FLOAT_EQ(SoundConfig::Pow(0.5f, exponent), power) << exponent;
    }
}

TEST(AudioConfig, IsSearchedAndCleanedByClips) {
    AudioConfig config{.BgmConfigs = {MakeMusic(9, "Waves")},
                       .SoundConfigs = {MakeSound(1, 1, "Wave"), MakeSound(2, 1, "tap"), MakeSound(3, 1, "tap")}};
    config.SoundConfigs.push_back(MakeSound(4, 1, "tap"));
    config.SoundConfigs.back().System = SoundSystem::FMOD;
    // Part of a name is enough, in upper or lower case, and music comes before sounds: "wAve"
    // finds "Waves" of music 9 although sound 1 is called "Wave". Of several matching sounds the
    // first is taken, and an empty name finds nothing.
    EXPECT_EQ(config.SearchAudioClipName("wAve"), 9);
    EXPECT_EQ(config.SearchAudioClipName("TAP"), 2);
    EXPECT_EQ(config.SearchAudioClipName("none"), std::nullopt);
    EXPECT_EQ(config.SearchAudioClipName(""), std::nullopt);
    // Sound 3 goes because sound 2 has the same clip. Sound 4 has it, too, but stays, as its
    // system differs.
    config.StripSame();
    ASSERT_EQ(config.SoundConfigs.size(), 3u);
    EXPECT_EQ(config.SoundConfigs.back().Sound, 4);
}

TEST(AudioRecorder, KeepsWhatWasMeasured) {
    AudioRecorder recorder;
    // An end without a beginning and a removal from an empty list leave no trace.
    recorder.EndRecode(1, true);
    recorder.RemoveLast(true);
    Engine::Clock::StartFixed();
    recorder.BeginRecode(7, true);
    recorder.BeginRecode(8, false);
    Engine::Clock::Tick(0.25);
    // The record takes the id given at the end, 3 and not 7, and the time between both calls: 0.25
    // seconds are 250 ms. The flag keeps two lists apart, so removing from the other one leaves
    // this record alone.
    recorder.EndRecode(3, true);
    recorder.RemoveLast(false);
    Engine::Clock::StartReal();
    ASSERT_EQ(recorder.DataList(true).size(), 1u);
    EXPECT_EQ(recorder.DataList(true)[0].SoundId, 3);
    EXPECT_NEAR(recorder.DataList(true)[0].UseTime, 250, 0.01);
    EXPECT_TRUE(recorder.DataList(false).empty());
}

TEST_F(Audio, NothingPlaysBeforeItIsReady) {
    EXPECT_EQ(mAudio->PlaySound(1), -1);
    EXPECT_EQ(mAudio->PlayBgm(1), -1);
    EXPECT_FALSE(mAudio->IsPlayingBgm(1));
    mAudio->StopAll();
    // Before Init() the switch is ignored as well, and its flag stays false.
    mAudio->MuteBgm(true);
    EXPECT_FALSE(mAudio->IsMuteBgm);
}

TEST_F(Audio, ManyAlikeAreHeardAsAFew) {
    Open({.CheckFrameCount = 2, .SoundConfigs = {MakeSound(1, 9), MakeSound(2, 9)}});
    Run();
    EXPECT_EQ(mAudio->PlaySound(1), 0);
    EXPECT_EQ(mAudio->PlaySound(1), 1);
    EXPECT_EQ(mAudio->PlaySound(1), 2);
    // The fourth is refused and uses up no number, so the next play gets 3. Sound 2 is counted
    // apart from sound 1.
    EXPECT_EQ(mAudio->PlaySound(1), -1);
    EXPECT_EQ(mAudio->PlaySound(2), 3);
    EXPECT_EQ(mAudio->PlaySound(77), -1);
    // With a CheckFrameCount of 2 the plays still count two frames later and no longer in the
    // third, although each of them lasts 9 seconds.
    Run(2);
    EXPECT_EQ(mAudio->PlaySound(1), -1);
    Run();
    EXPECT_EQ(mAudio->PlaySound(1), 4);
}

TEST_F(Audio, PlaysEndWithTheirTimeOrAStop) {
    SoundConfig late = MakeSound(1, 1.2f, "bgm_level1");
    late.Delay = 0.5f;
    SoundConfig loop = MakeSound(2, 0.1f, "bgm_level1");
    loop.Loop = true;
    BgmConfig missing = MakeMusic(3, "nobody");
    Open({.BgmConfigs = {missing}, .SoundConfigs = {late, loop}});
    mAudio->PlaySound(1);
    EXPECT_EQ(Volume(), 0);
    // Together with the tenth before, this takes the mixer past the delay of 0.5 seconds. The
    // frames that follow draw no audio.
    Volume(0.5f);
    Run(35);
    EXPECT_GT(Volume(), 0.01f);
    Run(2);  // 1.8 seconds are over
    Volume();
    EXPECT_EQ(Volume(), 0);

    const int loops = mAudio->PlaySound(2);
    // These are 5 seconds, fifty times the length in the config: a loop is not ended by it.
    Run(100);
    EXPECT_GT(Volume(), 0.01f);
    mAudio->MuteSound(true);
    Volume();
    EXPECT_EQ(Volume(), 0);
    const int meanwhile = mAudio->PlaySound(1);
    Run(15);
    EXPECT_EQ(Volume(0.6f), 0) << "one that begins meanwhile is silent, too";
    // Without this it could be heard again, too, and the next check is about the loop alone.
    mAudio->StopSound(1, meanwhile);
    mAudio->MuteSound(false);
    Volume();
    EXPECT_GT(Volume(), 0.01f);
    // A number that belongs to no running play stops nothing.
    mAudio->StopSound(2, loops + 1);
    EXPECT_GT(Volume(), 0.01f);
    mAudio->StopSound(2, loops);
    Volume();
    EXPECT_EQ(Volume(), 0);

    // A missing clip shows only in the next frame. Until then the play has its number and counts
    // as playing.
    EXPECT_GE(mAudio->PlayBgm(3), 0);
    EXPECT_TRUE(mAudio->IsPlayingBgm(3));
    Run();
    EXPECT_FALSE(mAudio->IsPlayingBgm(3));
}

TEST_F(Audio, MusicPlaysUntilItIsStoppedOrSwitchedOff) {
    Open({.BgmConfigs = {MakeMusic(1), MakeMusic(2, "bgm_level2")}});
    const int play = mAudio->PlayBgm(1);
    // Music that plays already is not begun again; its running play is returned. Other music gets
    // a play of its own and does not end the first.
    EXPECT_EQ(mAudio->PlayBgm(1), play);
    EXPECT_NE(mAudio->PlayBgm(2), play);
    EXPECT_TRUE(mAudio->TargetBgmIsPlaying(1));
    Volume(2);
    EXPECT_GT(Volume(), 0.01f);
    mAudio->MuteBgm(true);
    Volume();
    EXPECT_EQ(Volume(), 0);
    mAudio->MuteBgm(false);
    EXPECT_LT(Volume(), 0.03f);  // it comes back slowly
    Volume(2);
    EXPECT_GT(Volume(), 0.01f);
    mAudio->StopAllBgm();
    EXPECT_FALSE(mAudio->IsPlayingBgm(1));
    Volume();
    EXPECT_EQ(Volume(), 0);
}

TEST_F(Audio, MembersOfAGroupStandForEachOther) {
    Open({.SoundConfigs = {MakeSound(1, 1), MakeSound(2, 1), MakeSound(3, 1), MakeSound(4, 1)},
          .MutiplySoundConfigs = {{1, {1, 2, 3}}}});
    std::map<int, int> drawn;
    for (int i = 0; i < 3000; ++i) {
        bool isMutiplySound = false;
        ++drawn[AudioConst::GetSoundConfig(2, isMutiplySound)->Sound];
        EXPECT_TRUE(isMutiplySound);
    }
    EXPECT_EQ(drawn.size(), 3u);
    // Each of the three is due 1000 times in 3000 draws, with a standard deviation of about 26, so
    // a margin of 150 hardly ever fails by chance.
    for (const auto& [sound, count] : drawn) {
        EXPECT_NEAR(count, 1000, 150) << sound;
    }
    EXPECT_EQ(AudioConst::GetSoundConfig(4)->Sound, 4);
    EXPECT_EQ(AudioConst::GetSoundConfig(5), nullptr);
}

// ---- Clips

TEST(AudioClipCache, SharesClipsAndLetsGoOfThemLater) {
    // Time and loads are in the hands of the test: an asynchronous load is over when its callback
    // in the list is called.
    double now = 0;
    int loads = 0;
    std::vector<AudioClipCache::Callback> waiting;
    AudioClipCache cache(
        {.LoadSync =
             [&](const std::string& pPath) {
                 ++loads;
                 return pPath == "none" ? nullptr : std::make_shared<Engine::AudioClip>();
             },
         .LoadAsync = [&](const std::string&, AudioClipCache::Callback pDone) { waiting.push_back(pDone); },
         .TimeProvider = [&] { return now; }});
    std::vector<AudioClipCache::Clip> got;
    const auto take = [&](const AudioClipCache::Clip& pClip) { got.push_back(pClip); };

    // Two requests, one load.
    cache.LoadAsync("a", false, take);
    cache.LoadAsync("a", false, take);
    ASSERT_EQ(waiting.size(), 1u);
    waiting[0](std::make_shared<Engine::AudioClip>());
    ASSERT_EQ(got.size(), 2u);
    EXPECT_TRUE(got[0] && got[0] == got[1]);
    const std::weak_ptr<Engine::AudioClip> clip = got[0];
    // The test must hold the clip no longer, or the weak pointer could not show when the cache
    // lets go.
    got.clear();

    // Half a minute after the last use, at the next look.
    now = 20;
    auto lease = cache.AcquireSync("a", false);
    EXPECT_EQ(loads, 0);
    now = 100;
    // The clip was taken 80 seconds ago, but stays while its lease is open. The half minute runs
    // from the release at 100, so 104 and 129 are too early and 134 is late enough. A second
    // Dispose() changes nothing.
    cache.Update();
    lease.Dispose();
    lease.Dispose();
    for (const double time : {104.0, 129.0}) {
        now = time;
        cache.Update();
        EXPECT_FALSE(clip.expired()) << time;
    }
    now = 134;
    cache.Update();
    EXPECT_TRUE(clip.expired());

    // Residents stay, whoever uses them; what is missing is asked for again.
    const std::weak_ptr<Engine::AudioClip> resident = cache.LoadSync("b", true);
    now = 1000;
    cache.Update();
    EXPECT_FALSE(resident.expired());
    EXPECT_EQ(cache.LoadSync("none", false), nullptr);
    EXPECT_EQ(cache.LoadSync("none", false), nullptr);
    // One load for "b" and two for the missing clip, since a failure is not remembered.
    EXPECT_EQ(loads, 3);

    // A synchronous load is faster; the late clip is not kept.
    cache.LoadAsync("c", false, take);
    const auto fast = cache.LoadSync("c", false);
    waiting[1](std::make_shared<Engine::AudioClip>());
    // The callback gets the clip that LoadSync() has put there, not the one its own load has
    // brought.
    EXPECT_EQ(got.back(), fast);
    EXPECT_THROW(AudioClipCache(AudioClipCache::Source{}), std::invalid_argument);
}

// ---- Events

TEST_F(Audio, EventsHoldTheirBanks) {
    SoundConfig waves = MakeSound(1, 2);
    waves.System = SoundSystem::FMOD;
    waves.EventPath = "event:/Quarn/Sea";
    waves.BankNames = {"Quarn"};
    SoundConfig unknown = waves;
    unknown.Sound = 2;
    unknown.EventPath = "event:/Nothing";
    BgmConfig music = MakeMusic(3);
    music.System = SoundSystem::FMOD;
    music.EventPath = "event:/Quarn/Music";
    music.BankNames = {"Quarn"};
    Open({.BgmConfigs = {music}, .SoundConfigs = {waves, unknown}});
    EliminateFMODAudioController& events = EliminateFMODAudioController::Instance();
    // An event can be created only while its bank is loaded, so the exception tells. The instance
    // itself is dropped at once.
    const auto isLoaded = [] {
        try {
            Engine::EventInstance("event:/Quarn/Sea");
            return true;
        } catch (const std::runtime_error&) {
            return false;
        }
    };
    EXPECT_FALSE(isLoaded());
    EXPECT_EQ(mAudio->PlaySound(1), 0);
    // Only banks without references are unloaded, and the running play holds one.
    events.UnloadAllRefZeroBanks();
    EXPECT_TRUE(isLoaded());
    Run(39);
    Volume(3);
    EXPECT_GT(Volume(), 0.0001f);
    Run(2);  // two seconds are over
    Volume();
    EXPECT_EQ(Volume(), 0);
    events.UnloadAllRefZeroBanks();
    EXPECT_FALSE(isLoaded());

    EXPECT_EQ(mAudio->PlayBgm(3), 3);
    EXPECT_EQ(mAudio->PlayBgm(3), 3);
    EXPECT_TRUE(mAudio->IsPlayingBgm(3));
    mAudio->StopBgm(3);
    EXPECT_FALSE(mAudio->IsPlayingBgm(3));
    events.UnloadAllRefZeroBanks();
    EXPECT_TRUE(isLoaded());  // the second play has taken a reference, too
    events.DecreaseBankRefCount("Quarn");
    events.UnloadAllRefZeroBanks();
    EXPECT_FALSE(isLoaded());

    EXPECT_EQ(mAudio->PlaySound(2), -1);
}

// ---- The home world

TEST_F(Audio, TheLandIsHeardAsLoudAsItIsMeantToBe) {
    using QsFMOD::FMODAudioEmitterRootMgr;
    using QsFMOD::QuarnType;
    BindAudio();
    Open({.BgmConfigs = {MakeMusic(Bgm::Quarn_2)}});
    mAudio->MuteBgm(true);
    mAudio->SetAllBgm(1);  // the volume that waits for the manager is now that of sounds, too
    EXPECT_EQ(FMODAudioEmitterRootMgr::startSetVolume, 1);
    auto& manager = Engine::SceneObject::Create("manager")->Add<FMODAudioEmitterRootMgr>();
    Run();
    EXPECT_TRUE(Engine::Mixer::IsBusMuted("bus:/BGM/BGM_Quarn"));
    EXPECT_FALSE(Engine::Mixer::IsBusMuted("bus:/SFX/SFX_Quarn"));

    std::vector<float> volumes;
    FMODAudioEmitterRootMgr::OnSetVolume.Add([&](float pVolume) { volumes.push_back(pVolume); });
    Run(12);
    EXPECT_EQ(manager.CurrentVolume, 1);
    // The volume glides and does not jump: within the 12 frames, 0.6 seconds, one step lies
    // between 0.44 and 0.56.
    EXPECT_THAT(volumes, testing::Contains(testing::FloatNear(0.5f, 0.06f)));
    manager.SetAllEmitterVolume(0.5f);
    Run(4);
    // 4 and 8 frames make up the 12 of one change, so a new target does not start its time afresh.
    manager.SetAllEmitterVolume(0);  // the same change now ends elsewhere
    Run(8);
    EXPECT_EQ(manager.CurrentVolume, 0);
    EXPECT_TRUE(Engine::Mixer::IsBusMuted("bus:/SFX/SFX_Quarn"));
    // The event is static and the listener writes to a local vector, so it must not outlive this
    // test.
    FMODAudioEmitterRootMgr::OnSetVolume.RemoveAll();

    manager.SetAllEmitterVolume(1);
    Run(4);
    manager.Owner().SetActive(false);  // something else is played meanwhile
    manager.SetAllEmitterVolume(0.7f);
    // The target set while the object was inactive has to be reached once it is active again.
    manager.Owner().SetActive(true);
    Run(12);
    EXPECT_EQ(manager.CurrentVolume, 0.7f);

    ZelFramework::Core::ZelDriver::GlobalResSvc->LoadBank("Quarn");
    manager.LoadFModFinish = true;
    manager.SetAllEmitterVolume(1);
    Run(12);
    manager.OnLoadQuarnAudioEmitter(QuarnType::Quarn100);
    Volume(3);
    EXPECT_GT(Volume(1), 0.001f);
    manager.OnRemoveQuarnAudioEmitterNode();
    Run();
    Volume();
    EXPECT_EQ(Volume(), 0);

    mAudio->MuteBgm(false);
    manager.OnPlayerBgm();
    EXPECT_TRUE(mAudio->IsPlayingBgm(Bgm::Quarn_2));
}

}  // namespace
}  // namespace Tolvar

/*
 * Follows vibrations from a request to the calls that reach the phone, which is replaced by a
 * HapticDevice that writes each call down as text. Clips are built as JSON and read back, then
 * played through the managers or straight through HapticController, and Felt() takes out what was
 * recorded since the last look. Requests through the managers reach the phone only when frames
 * pass, so those tests call Run() first. The player's settings are static, hence the fixture sets
 * them anew for each test.
 */
#include "tests/audio/AudioFixture.h"

#include "audio/haptics/HapticController.h"
#include "audio/haptics/VibrationController.h"
#include "audio/haptics/VibrationsManager.h"
#include "audio/haptics/ViewHaptics.h"
#include "engine/core/NamedEnum.h"

namespace Haptics {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using Tolvar::QsVibratorManager;
using Tolvar::VibrateType;
using Tolvar::VibrationController;
using Tolvar::VibrationFallbackUtil;
using Tolvar::Eliminate::EVibrationType;

// Both envelopes have the same value at their two points, so the strength is even from start to
// end, and the time of the last point is the length.
std::shared_ptr<const HapticClip> Clip(const char* pName, float pSeconds, float pStrength = 0.5f) {
    return HapticClip::Read(WriteClip({{0, pStrength}, {pSeconds, pStrength}}, {{0, 0.5f}, {pSeconds, 0.5f}}),
                            std::string(pName) + ".haptic");
}

/// On a phone that records what it is asked for.
class Vibrations : public Tolvar::AudioFixture {
protected:
    Vibrations() {
        VibrationsManager::VibrationEnableState = true;
        HapticController::isOverlayHapticClip = true;
        HapticController::hapticLevel = 2;
        Phone() = HapticDevice();
        // What is left of an earlier test ends here, before the record is cleared and before stops
        // are counted, so that neither shows up in this test.
        HapticController::Stop();
        Phone().Recorded().clear();
        mStops = HapticController::PlaybackStopped.Add([this] { ++mStopped; });
    }
    ~Vibrations() override {
        // The listener holds this fixture, so it has to go before the fixture does.
        HapticController::PlaybackStopped.Remove(mStops);
        VibrationsManager::VibrationEnableState = false;
    }
    static HapticDevice& Phone() { return HapticDevice::Get(); }
    /// Since the last time, without calls that only end what may play.
    static std::vector<std::string> Felt() {
        std::vector<std::string> felt;
        // The exchange leaves an empty record behind, so a second call in a row returns nothing.
        for (const std::string& call : std::exchange(HapticDevice::Recorded(), {})) {
            if (call != "cancel" && call != "stop" && call != "stopSequence") {
                felt.push_back(call);
            }
        }
        return felt;
    }
    int mStopped = 0;

private:
    int mStops = 0;
};

// ---- Clips

TEST(HapticClip, IsReadByItsSigns) {
    const auto read = [](const std::string& pEnvelopes) {
        return HapticConfig::Read(R"({"version":{"major":1,"minor":2,"patch":3},"metadata":{"author":"me","tags":[]},)"
                                  R"("signals":{"continuous":{"envelopes":{)" +
                                  pEnvelopes + "}}}}");
    };
    // The two frequency points are damaged on purpose: a time that is no number is read as 0, and
    // a point without a time still keeps its frequency.
    const HapticConfig whole = read(
        R"("amplitude":[{"time":0.1,"amplitude":0.4},{"time":0.25,"amplitude":0.5,"emphasis":{"amplitude":1.0,"frequency":0.7}}],)"
        R"("frequency":[{"time":x,"frequency":0.3},{"frequency":0.8}])");
    EXPECT_EQ(whole.version.patch, 3);
    EXPECT_EQ(whole.metadata.author, "me");
    const auto& envelopes = whole.signals.continuous.envelopes;
    ASSERT_EQ(envelopes.amplitude.size(), 2u);
    EXPECT_FLOAT_EQ(envelopes.amplitude[0].amplitude, 0.4f);
    EXPECT_FALSE(envelopes.amplitude[0].Emphasis);
    EXPECT_FLOAT_EQ(envelopes.amplitude[1].amplitude, 0.5f);
    ASSERT_TRUE(envelopes.amplitude[1].Emphasis);
    EXPECT_FLOAT_EQ(envelopes.amplitude[1].Emphasis->amplitude, 1);
    EXPECT_FLOAT_EQ(envelopes.amplitude[1].Emphasis->frequency, 0.7f);
    ASSERT_EQ(envelopes.frequency.size(), 2u);
    EXPECT_EQ(envelopes.frequency[0].time, 0);
    EXPECT_FLOAT_EQ(envelopes.frequency[1].frequency, 0.8f);
    // What it writes it reads again.
    const std::string written = WriteClip(envelopes.amplitude, envelopes.frequency);
    // Numbers are written with four decimals, and the amplitude stands before the time. Other
    // tests here look for exactly this text.
    EXPECT_THAT(written, HasSubstr(R"({"amplitude":0.4000,"time":0.1000},{"amplitude":0.5000,)"));
    EXPECT_FLOAT_EQ(HapticConfig::Read(written).signals.continuous.envelopes.amplitude[1].Emphasis->frequency, 0.7f);

    // An amplitude point without its amplitude, or a text that breaks off, gives an empty list and
    // no exception.
    EXPECT_TRUE(read(R"("amplitude": [{"time":0.1}])").signals.continuous.envelopes.amplitude.empty());
    EXPECT_TRUE(HapticConfig::Read("{\"frequency\":[{\"time\":").signals.continuous.envelopes.frequency.empty());
}

TEST(HapticFallbackClip, GivesTheVibratorOnlyWhatItTakes) {
    HapticFallbackClip clip;
    clip.timePattern = {100, -50, 200};
    clip.amplitudes = {0, 300, -1};
    // Values out of range do not make a clip invalid, but lists of different lengths do, as the
    // end of this test shows.
    EXPECT_TRUE(clip.IsValid());
    // A negative time counts as 0, so the sum is 100 + 0 + 200. Amplitudes are held between 0 and
    // 255, which turns 300 into 255 and -1 into 0.
    EXPECT_EQ(clip.GetEffectiveDurationMs(), 300);
    EXPECT_THAT(clip.GetTimeArray(), ElementsAre(100, 0, 200));
    EXPECT_THAT(clip.GetAmplitudeArray(), ElementsAre(0, 255, 0));
    clip.totalDurationMs = 1000;
    // A total that is set goes before the sum of the pattern.
    EXPECT_EQ(clip.GetEffectiveDurationMs(), 1000);
    clip.amplitudes.pop_back();
    EXPECT_FALSE(clip.IsValid());
}

TEST(AndroidViewHapticType, IsFoundInAnySpelling) {
    // Spaces around a name, case, hyphens and underscores do not matter. Digits are taken as the
    // value itself, even for 2, which has no name here, while blank and unknown texts give
    // nothing.
    const std::pair<const char*, std::optional<AndroidViewHapticType>> names[] = {
        {" segment_frequent-tick ", AndroidViewHapticType::SegmentFrequentTick},
        {"16", AndroidViewHapticType::Confirm},
        {"CONFIRM", AndroidViewHapticType::Confirm},
        {"2", static_cast<AndroidViewHapticType>(2)},
        {"  ", std::nullopt},
        {"", std::nullopt},
        {"nothing", std::nullopt}};
    for (const auto& [name, type] : names) {
        EXPECT_EQ(AndroidViewHapticTypeUtil::TryParse(name), type) << name;
    }
    EXPECT_EQ(AndroidViewHapticTypeUtil::GetEditorLabel(AndroidViewHapticType::Confirm), "确认 (API 30+)");
    EXPECT_EQ(AndroidViewHapticTypeUtil::GetEditorLabel(static_cast<AndroidViewHapticType>(2)), "2 (API 0+)");
}

// ---- Which way a vibration takes

TEST_F(Vibrations, TakeTheBestWayThatThePhoneHas) {
    // Sets up the phone, plays one vibration and returns the last call that was felt, or an empty
    // text. Two frames have to pass, as the request is not carried out at once.
    const auto feel = [&](bool pClips, bool pEffects, int pLevel) {
        Phone().MeetsAdvancedRequirements = pClips;
        Phone().HasVibrationEffects = pEffects;
        HapticController::hapticLevel = pLevel;
        EXPECT_TRUE(QsVibratorManager::Instance().PlayVibrate(VibrateType::VibrateHeavyShort));
        Run(2);
        const std::vector<std::string> felt = Felt();
        return felt.empty() ? "" : felt.back();
    };
    // A clip is played only with the advanced requirements and level 2. At the lower levels the
    // waveform is taken, even where both abilities are missing; at level 2 without them the plain
    // pattern is left. The lists are times in ms and strengths: 0 ms of nothing, then 40 ms at
    // 255.
    EXPECT_EQ(feel(true, true, 2), "play");
    EXPECT_EQ(feel(true, true, 1), "waveform 0,40 0,255");
    EXPECT_EQ(feel(false, true, 0), "waveform 0,40 0,255");
    EXPECT_EQ(feel(false, false, 1), "waveform 0,40 0,255");
    EXPECT_EQ(feel(false, false, 2), "pattern 0,40");
    // The label describes the phone as the last call of feel() has left it, without effects at
    // level 2, so it must stay behind that call.
    EXPECT_EQ(VibrationFallbackUtil::BuildFallbackTierSupportLabel(),
              "Fallback 降级: 降级1[不支持] 降级2[支持] → 自动选用[降级2 Pattern]");
    VibrationsManager::VibrationEnableState = false;
    // PlayVibrate() still returns true, which feel() expects: the result says that the type is
    // known, not that anything is felt.
    EXPECT_EQ(feel(true, true, 2), "");
    EXPECT_FALSE(QsVibratorManager::Instance().PlayVibrate(static_cast<VibrateType>(99)));
}

TEST_F(Vibrations, TheLastOfAFrameIsFelt) {
    VibrationsManager::PlayVibration(Clip("one", 0.1f, 0.1f));
    VibrationsManager::PlayVibration(Clip("two", 0.1f, 0.2f));
    EXPECT_THAT(Felt(), IsEmpty());
    Run(2);
    // Only the later clip, with a strength of 0.2, gets to the phone; the first leaves no load
    // behind.
    EXPECT_THAT(Felt(), ElementsAre(HasSubstr(R"("amplitude":0.2000)"), "play"));
    VibrationsManager::PlayVibration(Clip("one", 0.1f));
    // A stop in the same frame also takes back the request that still waits.
    VibrationsManager::StopVibration();
    Run(2);
    EXPECT_THAT(Felt(), IsEmpty());
}

TEST_F(Vibrations, OfTheBoardAreFeltOnceTheirClipsAreThere) {
    VibrationController board;
    // A request before Init() is dropped. It is not made up for once the clips are loaded, as the
    // empty record below shows.
    board.Play(EVibrationType::VibrateDiscoCombine);
    board.Init();
    Run(20);
    ASSERT_TRUE(board.IsValid);
    EXPECT_THAT(Felt(), IsEmpty());
    Engine::VisitEnumerators<EVibrationType>([&](std::string_view pName, EVibrationType pType) {
        board.Play(pType);
        Run(10);
        EXPECT_THAT(Felt(), ElementsAre(StartsWith("load"), "play")) << pName;
    });
    EXPECT_THAT(mErrors, testing::IsEmpty());
}

TEST_F(Vibrations, OneShotsStayWithinReason) {
    // The length is held between 1 and 10000 ms, at full strength.
    for (const auto& [asked, given] : std::map<int, const char*>{{0, "oneshot 1 255"}, {20000, "oneshot 10000 255"}}) {
        VibrationFallbackUtil::PlayOneShotMillis(asked);
        EXPECT_THAT(Felt(), ElementsAre(given));
    }
    HapticFallbackClip nothing;
    // The result is the length in seconds. An empty clip gives 0, but one whose pattern adds up to
    // 0 ms still counts as 1 ms, which is 0.001.
    EXPECT_EQ(VibrationFallbackUtil::PlayFallback(nothing), 0);
    nothing.timePattern = {0};
    nothing.amplitudes = {0};
    EXPECT_FLOAT_EQ(VibrationFallbackUtil::PlayFallback(nothing), 0.001f);
}

// ---- The player

TEST_F(Vibrations, ASecondClipIsLaidOverTheFirst) {
    HapticController::Play(Clip("first", 0.8f, 0.75f));
    EXPECT_TRUE(HapticController::IsPlaying());
    Run(6);  // 0.3 seconds
    Felt();
    HapticController::Play(Clip("second", 1.2f));
    // The joined clip has points at 0, 0.8 and 1.2 seconds, the ends of both clips counted from
    // their own beginnings. The 0.3 seconds that the first has already played are not taken off.
    EXPECT_THAT(Felt(),
                ElementsAre(HasSubstr(R"([{"amplitude":1.0000,"time":0.0000},{"amplitude":0.7500,"time":0.8000},)"
                                      R"({"amplitude":1.0000,"time":1.2000}])"),
                            "play"));
    // 1.1 seconds after the second began nothing has stopped, so the first clip reports no end of
    // its own. At 1.25 seconds the single end of both is due.
    Run(22);
    EXPECT_EQ(mStopped, 0);
    Run(3);  // 1.2 seconds after the second
    EXPECT_EQ(mStopped, 1);
    HapticController::Play(Clip("third", 0.1f, 0.25f));
    // Nothing is playing any more, so the third keeps its own strength of 0.25.
    EXPECT_THAT(Felt(), ElementsAre(HasSubstr(R"([{"amplitude":0.2500,)"), "play"));

    // One that ends at once does not end the next.
    HapticController::Stop();
    EXPECT_EQ(mStopped, 2);
    HapticController::Play(Clip("fourth", 0.5f));
    // 0.25 seconds are more than the third clip's 0.1, whose end must no longer count, and less
    // than the fourth's 0.5.
    Run(5);
    EXPECT_EQ(mStopped, 2);
    // Switching off ends what plays and reports it like any other stop.
    HapticController::SetHapticsEnabled(false);
    EXPECT_EQ(mStopped, 3);
    Felt();
    HapticController::Play(Clip("fifth", 0.5f, 1));
    HapticController::SetHapticsEnabled(true);
    HapticController::Play(Clip("sixth", 0.5f, 0.25f));
    EXPECT_THAT(Felt().back(), "play");
    // An empty clip and a null pointer are each logged as one error and do not throw.
    for (const auto& bad : {std::make_shared<HapticClip>(), std::shared_ptr<HapticClip>()}) {
        HapticController::Play(bad);
    }
    EXPECT_THAT(mErrors, testing::Contains(HasSubstr("震动异常报错堆栈")).Times(2));
}

// Stands in for the remote tool: it is enabled and connected at all times and notes what it is
// asked, in order. It has no clips to give, only a fallback of 500 ms whose strength of 999 is
// beyond the limit.
struct Tool : IVibrationRemoteService {
    std::vector<std::string> Asked;
    bool Pushes = false;
    bool Enabled() override { return true; }
    void SetEnabled(bool pEnabled) override { Asked.push_back(pEnabled ? "on" : "off"); }
    void Initialize(const std::string& pIp, int pPort, bool) override {
        Asked.push_back(pIp + ":" + std::to_string(pPort));
    }
    bool IsServerPushPlaybackActive() override { return Pushes; }
    bool IsConnected() override { return true; }
    std::string CurrentHijackClipName() override { return ""; }
    void SetCurrentHijackClipName(const std::string&) override {}
    std::shared_ptr<HapticClip> TryGetCachedClip(const std::string&) override { return nullptr; }
    std::shared_ptr<HapticFallbackClip> TryGetCachedFallback(const std::string& pName) override {
        return HapticFallbackTcpIO::CreateRuntimeFromJson(
            R"({"timePattern": [0, 500], "amplitudes": [0, 999], "totalDurationMs": 500})", pName);
    }
    void RequestLatestAndPlay(const std::string& pName) override { Asked.push_back(pName); }
};

TEST_F(Vibrations, ARemoteToolDecidesWhileItIsConnected) {
    Tool tool;
    // The bridge keeps a plain pointer to a local object, so it is set back to null before the
    // test ends.
    VibrationRemoteBridge::Instance = &tool;
    HapticController::ConfigureRemoteDebug("phone", 5, false);
    HapticController::SetRemoteDebugEnabled(true);
    HapticController::Play(Clip("tap", 0.1f));
    // While the tool pushes clips by itself, a play neither asks it for one nor reaches the phone,
    // so "tap" is noted once. The name is passed on without its ".haptic".
    tool.Pushes = true;
    HapticController::Play(Clip("tap", 0.1f));
    EXPECT_THAT(tool.Asked, ElementsAre("phone:5", "on", "tap"));
    EXPECT_THAT(Felt(), IsEmpty());

    // The fallback player has to be registered before a fallback is played by its name. The 999
    // arrives as 255.
    VibrationFallbackUtil::RegisterRemoteFallbackPlayer();
    HapticController::PlayRemoteFallbackByName("tap");
    EXPECT_THAT(Felt(), ElementsAre("waveform 0,500 0,255"));
    EXPECT_EQ(HapticController::LastFallbackPlaybackLabel, "tap_Fallback");
    // 9 frames are 450 ms and 11 are 550, on either side of the 500 ms that the fallback lasts.
    Run(9);
    EXPECT_EQ(mStopped, 0);
    Run(2);
    EXPECT_EQ(mStopped, 1);
    VibrationFallbackUtil::CloseRemoteDebug();
    EXPECT_EQ(tool.Asked.back(), "off");
    VibrationRemoteBridge::Instance = nullptr;
}

// ---- Android's views

TEST_F(Vibrations, OfViewsAreSentStepByStep) {
    const auto combo = ViewHapticPresetComboTcpIO::CreateRuntimeFromJson(
        R"({"steps": [{"stepType": "Preset", "preset": "confirm"}, {"stepType": "Preset", "preset": "unknown"},
                      {"stepType": "1", "preset": null, "delayMs": -5}]})",
        "");
    // The unknown preset is left out and the other two steps remain. A step type may be a number,
    // 1 being a delay, and an empty name is replaced by a default.
    ASSERT_TRUE(combo);
    EXPECT_EQ(combo->ClipName, "RemoteViewHapticCombo");
    EXPECT_TRUE(HapticController::PlayViewHapticPresetCombo(*combo));
    // Three lists with one entry for each step: the types, the presets, where 16 is Confirm, and
    // the delays. The -5 has become 0.
    EXPECT_THAT(Felt(), ElementsAre("sequence 0,1 16,1 0,0"));
    EXPECT_EQ(ViewHapticPresetComboTcpIO::ToJson(combo.get()),
              R"({"steps":[{"stepType":"Preset","preset":"Confirm","delayMs":0},{"stepType":"Delay","delayMs":0}]})");
    // Delays alone make no combination: without a preset there is nothing to feel.
    for (const char* nothing : {"", "{}", "nonsense", R"({"steps": [{"stepType": "Delay", "delayMs": 50}]})"}) {
        EXPECT_FALSE(ViewHapticPresetComboTcpIO::CreateRuntimeFromJson(nothing, "x")) << nothing;
    }

    // A space within the name is not skipped as a hyphen is, so only the second spelling is found.
    EXPECT_FALSE(HapticController::TryPerformAndroidViewHapticByName("long press"));
    EXPECT_TRUE(HapticController::TryPerformAndroidViewHapticByName("long-press"));
    // A value without a name is handed to the phone as its number.
    VUdarAndroidViewHaptic::TryPerform(static_cast<AndroidViewHapticType>(2));
    EXPECT_THAT(Felt(), ElementsAre("longPress", "perform 2"));
}

}  // namespace
}  // namespace Haptics

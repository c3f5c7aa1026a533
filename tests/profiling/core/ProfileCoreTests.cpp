/*
 * These tests drive the profiling core from its data store up to whole sessions. A session goes
 * from settings and a plan through a runner, which creates modules from their configs, samples
 * them, notes their errors and hands the data to analyzers. The modules are recorders that write
 * each call into one static list, so the tests can compare the exact order of calls across
 * modules. The fixture builds a plan with one plugin and one analyzer, and a test swaps in its own
 * module configs before it starts a session. The remaining tests cover plans read from JSON, the
 * registration of plugins and the limits in the settings.
 */
#include "engine/core/Files.h"
#include "profiling/core/ProfileRunner.h"

#include <gmock/gmock.h>

namespace GamePerformanceProfiling {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Sample {
    int frameIndex = 0;
    FIELDS(frameIndex)
};
// Has a different type from Sample, so that the store can be asked for the wrong one.
struct Other {
    int x = 0;
    FIELDS(x)
};

// The two limits differ on purpose: three samples and two numbers are kept per series. Of the
// values 1 to 4 the samples keep 2, 3, 4 and the numbers keep 3, 4, so the oldest entries are the
// ones that go.
TEST(ProfileDataStore, KeepsTheNewestOfWhatEachModuleMeasures) {
    ProfileDataStore store(3, 2);
    for (int i = 1; i <= 4; ++i) {
        store.AddSample("frame", Sample{i});
        store.AddNumericValue("frame", "time", i);
    }
    // The 5 comes back as the frame index of the value. One value here and the two kept for
    // "frame" make the total of 3 that is expected below.
    store.AddNumericValue("memory", "time", 7, 5, 0.5);
    store.SetSnapshot("memory", Other{3});

    std::vector<int> frames;
    for (const Sample& sample : store.GetSamples<Sample>("frame")) {
        frames.push_back(sample.frameIndex);
    }
    EXPECT_THAT(frames, ElementsAre(2, 3, 4));
    EXPECT_EQ(store.GetNumericSeries("frame", "time").front().value, 3);
    EXPECT_EQ(store.GetNumericSeries("memory", "time").front().frameIndex, 5);
    EXPECT_EQ(store.TryGetSnapshot<Other>("memory")->x, 3);
    // "memory" has a number and a snapshot but no samples, and ModuleIds does not list it.
    EXPECT_THAT(store.ModuleIds(), ElementsAre("frame"));
    EXPECT_EQ(store.GetTotalNumericSampleCount(), 3);
    EXPECT_THAT(store.GetSamples<Sample>("nobody"), IsEmpty());

    // The reference is held across Clear and must then show an empty list, so Clear has to empty
    // this same vector and not put another in its place.
    const std::vector<ProfileNumericSeries>& live = store.GetAllNumericSeriesLive();
    EXPECT_EQ(live.size(), 2u);
    store.Clear();
    EXPECT_THAT(live, IsEmpty());
    EXPECT_THAT(store.ModuleIds(), IsEmpty());
}

TEST(ProfileDataStore, RefusesASecondTypeAndBlankNames) {
    ProfileDataStore store;
    store.AddSample("frame", Sample{1});
    // The first sample settles the type for a module id. The refused one must leave nothing
    // behind, which is why one sample is still counted at the end.
    EXPECT_THROW(store.AddSample("frame", Other{}), std::logic_error);
    EXPECT_THROW(store.GetSamples<Other>("frame"), std::logic_error);
    EXPECT_THROW(store.AddSample(" ", Sample{}), std::invalid_argument);
    EXPECT_THROW(store.AddNumericValue("frame", "", 1), std::invalid_argument);
    EXPECT_EQ(store.GetSamples<Sample>("frame").size(), 1u);
}

/// Notes its calls, and throws in the one that it is told.
struct Recorder : ProfileModuleBase {
    std::string Id, ThrowsIn;
    // Shared by all recorders, since only one common list shows how the calls of several modules
    // interleave. It outlives a test, so the fixture clears it.
    static inline std::vector<std::string> sCalls;

    Recorder(std::string pId, std::string pThrowsIn) : Id(std::move(pId)), ThrowsIn(std::move(pThrowsIn)) {}
    std::string ModuleId() const override { return Id; }
    // Notes the call before it throws, so a failing call still appears in the list.
    void Call(const std::string& pName) const {
        sCalls.push_back(Id + "." + pName);
        if (pName == ThrowsIn) {
            throw std::runtime_error("broken");
        }
    }
    // The base class gets the context first, because OnSample later reaches the data store through
    // Context().
    void Initialize(const ProfileContext& pContext) override {
        ProfileModuleBase::Initialize(pContext);
        Call("Initialize");
    }
    // A recorder that throws here does so before it adds its number, so a failed sample leaves no
    // value in the store.
    void OnSample(const ProfileSampleContext& pContext) override {
        Call("OnSample");
        Context().DataStore.AddNumericValue(Id, "index", pContext.FrameIndex);
    }
    void OnSessionStop(const ProfileSession&) override { Call("OnSessionStop"); }
    void Dispose() override { Call("Dispose"); }
};

// The default constructor lets a config be made first and filled from a file afterwards. Both
// fields are listed in OVERRIDE_FIELDS, and the module gets copies of them.
struct RecorderConfig : ProfileModuleConfig {
    std::string id, throwsIn;
    RecorderConfig() = default;
    RecorderConfig(std::string pId, std::string pThrowsIn = "") : id(std::move(pId)), throwsIn(std::move(pThrowsIn)) {}
    std::string ModuleId() const override { return id; }
    std::unique_ptr<IProfileModule> CreateModule() const override { return std::make_unique<Recorder>(id, throwsIn); }
    OVERRIDE_FIELDS(id, throwsIn)
};
// Behaves like its base and differs only in type, which is enough for a plugin that offers just
// RecorderConfig to turn it down.
struct OtherConfig : RecorderConfig {};

// Plays both parts, the config and the analyzer that it creates. It agrees to analyze only when
// there is a numeric series, so its "good" also shows that the numbers of the modules have reached
// it.
struct Judge : ProfileAnalyzerConfig, IProfileAnalyzer {
    std::string AnalyzerId() const override { return "judge"; }
    std::unique_ptr<IProfileAnalyzer> CreateAnalyzer() const override { return std::make_unique<Judge>(); }
    bool CanAnalyze(const ProfileDataSet& pData) const override { return pData.DataStore.GetNumericSeriesCount() > 0; }
    ProfileAnalysisResult Analyze(const ProfileDataSet&) const override { return {.summary = "good"}; }
};

// The contract of a service that a plugin can require. QuartzClock is the implementation that gets
// activated for it.
struct IClock : IProfileProvider {};
struct QuartzClock : IClock {};

class ProfileRunnerTest : public testing::Test {
protected:
    // Registers the types, then puts the plugin into the catalog and enables it in the plan. The
    // plugin's own config has an empty id; it states which config type the plugin offers. Export
    // on stop is switched off, so that stopping a session does not export anything.
    ProfileRunnerTest() {
        ProfileType::Register<RecorderConfig, OtherConfig, Judge, IClock, QuartzClock, ProfilePluginAsset,
                              ProfilePluginCatalog, ProfilePlan, ProfileServiceAsset>();
        Recorder::sCalls.clear();
        Plan->catalog = std::make_shared<ProfilePluginCatalog>();
        Plugin->descriptor.pluginId = "test";
        Plugin->moduleConfigs = {std::make_shared<RecorderConfig>()};
        Plan->catalog->AddOrUpdate(Plugin);
        Plan->SetPluginEnabled("test", true);
        Plan->AddAnalyzerConfig(std::make_shared<Judge>());
        Settings->autoExportOnStop = false;
    }
    // Replaces the module configs that the plan has selected for the plugin "test". It has to be
    // called before StartSession, which creates the modules.
    void Use(std::vector<std::shared_ptr<ProfileModuleConfig>> pConfigs) {
        Plan->GetOrCreateSelection("test").moduleConfigs = std::move(pConfigs);
    }
    // Gives each error as "id phase" in the order in which it was noted. For errors in the plan
    // itself the id can be that of a plugin, as in "missing ResolvePlugin".
    static std::vector<std::string> Phases(const ProfileRunner& pRunner) {
        std::vector<std::string> phases;
        for (const ProfileErrorRecord& record : pRunner.ErrorStore().Records()) {
            phases.push_back(record.moduleId + " " + record.phase);
        }
        return phases;
    }

    // The runner shares these objects with the test, so a change to the plan or the plugin shows
    // in the next session of the same runner.
    std::shared_ptr<ProfileFrameworkSettings> Settings = std::make_shared<ProfileFrameworkSettings>();
    std::shared_ptr<ProfilePlan> Plan = std::make_shared<ProfilePlan>();
    std::shared_ptr<ProfilePluginAsset> Plugin = std::make_shared<ProfilePluginAsset>();
};

TEST_F(ProfileRunnerTest, LeavesOutAModuleThatThrowsAndGoesOn) {
    Use({std::make_shared<RecorderConfig>("bad", "OnSample"), std::make_shared<RecorderConfig>("good")});
    ProfileRunner runner(Settings, Plan);
    EXPECT_THROW(runner.Export(), ProfileSessionStateException);
    // A blank session id counts as none, and the runner makes one of 32 characters.
    runner.StartSession(" ");
    EXPECT_EQ(runner.Session()->SessionId.size(), 32u);
    EXPECT_THROW(runner.StartSession(), ProfileSessionStateException);
    runner.Sample();
    runner.Sample();
    runner.StopSession();

    // After its first throw "bad" gets neither the second sample nor OnSessionStop, while "good"
    // gets both. The error is noted once, not once per sample.
    EXPECT_THAT(Recorder::sCalls, ElementsAre("bad.Initialize", "good.Initialize", "bad.OnSample", "good.OnSample",
                                              "good.OnSample", "good.OnSessionStop"));
    EXPECT_THAT(Phases(runner), ElementsAre("bad OnSample"));
    EXPECT_EQ(runner.ErrorStore().Records()[0].exceptionType, "std.runtime_error");
    // Two samples were taken and the last frame index is 2, so the count begins at 1.
    EXPECT_EQ(runner.DataStore()->GetNumericSeries("good", "index").back().value, 2);
    EXPECT_EQ(runner.AnalysisResults().at(0).summary, "good");

    // The next session disposes the modules of the last one and gives each another chance.
    Recorder::sCalls.clear();
    runner.StartSession("second");
    EXPECT_THAT(Recorder::sCalls, ElementsAre("bad.Dispose", "good.Dispose", "bad.Initialize", "good.Initialize"));
    EXPECT_EQ(runner.DataStore()->GetNumericSeriesCount(), 0);
    EXPECT_EQ(ProfileRunner::ActiveRunners().size(), 1u);
    // A runner counts as active until it is disposed, and cannot start a session after that.
    runner.Dispose();
    EXPECT_THAT(ProfileRunner::ActiveRunners(), IsEmpty());
    EXPECT_THROW(runner.StartSession(), std::logic_error);
}

TEST_F(ProfileRunnerTest, PassesErrorsOnWhereTheyAreNotIsolated) {
    Settings->isolateModuleExceptions = false;
    Use({std::make_shared<RecorderConfig>("bad", "OnSample")});
    ProfileRunner runner(Settings, Plan);
    runner.StartSession();
    // Without isolation the exception reaches the caller, but it is still counted as an error of
    // the module.
    EXPECT_THROW(runner.Sample(), std::runtime_error);
    EXPECT_EQ(runner.ErrorStore().GetModuleErrorCount("bad"), 1);
}

TEST_F(ProfileRunnerTest, NotesWhatIsWrongWithAPlan) {
    Plan->SetPluginEnabled("missing", true);
    // Three configs give one usable module: the second "one" repeats an id, and OtherConfig is not
    // a type that the plugin offers. The plugin "missing" is enabled but is not in the catalog.
    Use({std::make_shared<RecorderConfig>("one"), std::make_shared<RecorderConfig>("one"),
         std::make_shared<OtherConfig>()});
    ProfileRunner runner(Settings, Plan);
    runner.StartSession();
    EXPECT_THAT(Phases(runner),
                ElementsAre("one DuplicateModule", "test ModuleConfigMismatch", "missing ResolvePlugin"));
    runner.StopSession();

    // A required service that nobody provides leaves out the whole plugin, so not even the good
    // "one" is created. The errors of the session before are gone from the list.
    Plugin->descriptor.requiredServiceTypes = {ProfileType::Of<IClock>().FullName};
    runner.StartSession();
    EXPECT_THAT(Phases(runner), ElementsAre("test RequiredService", "missing ResolvePlugin"));
    EXPECT_EQ(runner.Registry().Modules.Size(), 0u);

    ProfileServiceSelection& service = Plan->GetOrCreateServiceSelection("clock");
    service.enabled = true;
    service.serviceAsset =
        ProfileServiceAsset::Create("clock", "Clock", ProfileType::Of<IClock>(), ProfileType::Of<QuartzClock>());
    ProfileServiceProvider services;
    // The services have to be activated before the runner that uses them starts its session. With
    // the clock there, the one usable module is created again.
    services.ActivateFromPlan(*Plan);
    ProfileRunner second(Settings, Plan, services);
    second.StartSession();
    EXPECT_EQ(second.Registry().Modules.Size(), 1u);
    service.serviceAsset->contractTypeName = "Nothing";
    EXPECT_THROW(services.ActivateFromPlan(*Plan), std::logic_error);
}

TEST_F(ProfileRunnerTest, PlansAreFilesThatNameTypes) {
    // The name is taken from the type and not written out, since it depends on the unnamed
    // namespace that the config stands in.
    const std::string scope = ProfileType::Of<RecorderConfig>().FullName;
    const Engine::DataFile file(R"({"GamePerformanceProfiling.ProfilePlan": {"planName": "Mine", "plugins": [
        {"pluginId": "a", "enabled": true, "moduleConfigs": [{")" +
                                    scope + R"(": {"id": "x"}}]}]}})",
                                "plan");
    const auto plan = file.Root().As<std::shared_ptr<ProfilePlan>>();
    EXPECT_EQ(plan->planName, "Mine");
    EXPECT_EQ(plan->plugins.at(0).GetModuleConfig(ProfileType::Of<RecorderConfig>())->ModuleId(), "x");

    // Reads a text as a plan. The first text names a type that is not registered; the second names
    // a registered one that is not a plan. Both must be refused.
    const auto read = [](const char* pText) { Engine::DataFile(pText, "f").Root().As<std::shared_ptr<ProfilePlan>>(); };
    EXPECT_THROW(read(R"({"No.Such": {}})"), Engine::DataError);
    EXPECT_THROW(read(R"({"GamePerformanceProfiling.ProfilePluginCatalog": {}})"), Engine::DataError);
}

TEST(ProfilePluginRegistration, TakesOnlyTypesThatFit) {
    struct Careless : IProfilePlugin {
        const ProfileType* Type = nullptr;
        ProfilePluginDescriptor Descriptor() const override { return {.pluginId = "careless"}; }
        void Register(ProfilePluginRegistration& pRegistration) override { pRegistration.AddModuleConfig(Type); }
    };
    // Registers the same plugin twice and returns the message of what was thrown. A type that does
    // not fit throws in the first call. A fitting one gets as far as the second, where the plugin
    // id is a duplicate, so that message shows that the type was accepted.
    const auto error = [](const ProfileType* pType) {
        ProfilePluginRegistration registration;
        auto plugin = std::make_shared<Careless>();
        plugin->Type = pType;
        try {
            registration.RegisterPlugin(plugin);
            registration.RegisterPlugin(plugin);
        } catch (const std::exception& thrown) {
            return std::string(thrown.what());
        }
        return std::string();
    };
    EXPECT_THAT(error(&ProfileType::Of<Judge>()),
                HasSubstr("must derive from 'GamePerformanceProfiling.ProfileModuleConfig'."));
    EXPECT_EQ(error(&ProfileType::Of<ProfileModuleConfig>()),
              "'GamePerformanceProfiling.ProfileModuleConfig' cannot be abstract.");
    EXPECT_EQ(error(&ProfileType::Of<RecorderConfig>()), "Duplicate plugin id 'careless'.");
    // A module config can be added only while a plugin is being registered, not on a registration
    // by itself.
    EXPECT_THROW(ProfilePluginRegistration().AddModuleConfig(&ProfileType::Of<RecorderConfig>()), std::logic_error);
}

TEST(ProfileFrameworkSettings, ClampsItsLimitsAndFindsItsFolder) {
    ProfileFrameworkSettings settings;
    settings.maxSamplesPerModule = -5;
    settings.maxExportFilesPerType = -1;
    // At least one sample is kept, whereas the number of export files may go down to zero.
    EXPECT_EQ(settings.MaxSamplesPerModule(), 1);
    EXPECT_EQ(settings.MaxExportFilesPerType(), 0);
    const std::filesystem::path persistent = std::filesystem::absolute(Engine::Folders::Get().Persistent);
    settings.exportRootPath = " ";
    EXPECT_EQ(settings.ResolveExportRoot(), (persistent / "Profiling/Exports").lexically_normal());
    // The blanks at the ends are cut off and the ".." is resolved, so "/tmp/x/../y" becomes
    // "/tmp/y". A path of blanks only, as above, falls back to the folder in the persistent data.
    settings.exportRootPath = " /tmp/x/../y ";
    EXPECT_EQ(settings.ResolveExportRoot(), "/tmp/y");
}

}  // namespace
}  // namespace GamePerformanceProfiling

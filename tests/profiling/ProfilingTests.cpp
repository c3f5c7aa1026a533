/*
 * Runs profiling sessions with the shipped settings and plans and reads back the files they write,
 * then tests single parts on small made-up series. The ShippedPlans fixture sends the exports to a
 * temporary folder and steps a fixed clock, so frame times are known in advance. The later tests
 * need no files: they fill a ProfileDataStore or a record by hand and compare the resulting text
 * with worked numbers.
 */
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/scene/Scene.h"
#include "framework/util/Format.h"
#include "profiling/Profiling.h"
#include "profiling/analysis/SeriesAnalyzers.h"
#include "profiling/core/ProfileRunner.h"
#include "profiling/export/ProfileDataSerializer.h"
#include "profiling/modules/MarkerModule.h"
#include "profiling/samples/ProfileSamplers.h"

#include <gmock/gmock.h>

namespace GamePerformanceProfiling {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::StartsWith;

template <class T>
std::shared_ptr<T> LoadProfile(const std::string& pAddress) {
    // The address is put in quotes to form a document of a single string; reading that as a shared
    // pointer loads the object it names.
    return Engine::DataFile("\"" + pAddress + "\"", "test").Root().As<std::shared_ptr<T>>();
}

/// A session of what ships, in a folder of its own.
class ShippedPlans : public testing::Test {
protected:
    ShippedPlans() : Folder(fs::temp_directory_path() / "profiling") {
        // Set before the profiles are loaded below, since their addresses do not name the assets
        // folder.
        Engine::Folders::Get().Data = "assets";
        Engine::Clock::StartFixed();
        RegisterProfiling();
        Settings = LoadProfile<ProfileFrameworkSettings>("profiling/settings.json");
        // Replaces the shipped export path, so the sessions write into the folder that the
        // destructor removes.
        Settings->exportRootPath = Folder;
    }
    // Leaves nothing for the next test, which matters where files are counted.
    ~ShippedPlans() override { fs::remove_all(Folder); }
    void Run(ProfileRunner& pRunner, const std::string& pId, int pFrames) const {
        pRunner.StartSession(pId);
        for (int i = 0; i < pFrames; ++i) {
            // The clock moves before the sample is taken, so the first sample already sees a frame
            // of 0.04 seconds, exported as 40 ms.
            Engine::Clock::Tick(0.04);
            pRunner.Sample();
        }
        pRunner.StopSession();
    }
    // A file that was not written reads as empty text, so the expectation on its content fails.
    std::string Written(const std::string& pName) const { return Engine::ReadFile(Folder / pName).value_or(""); }

    fs::path Folder;
    std::shared_ptr<ProfileFrameworkSettings> Settings;
};

TEST_F(ShippedPlans, MeasureJudgeAndWriteASession) {
    const auto plan = LoadProfile<ProfilePlan>("profiling/all.json");
    ProfileServiceProvider services;
    services.ActivateFromPlan(*plan);
    ProfileRunner runner(Settings, plan, services);
    // The name holds a quote, a comma and a space, which the formats below have to treat
    // differently: SQL doubles the quote, and the .line file puts a backslash before the comma and
    // the space.
    Run(runner, "O'Brien, 1", 65);
    // Reports the recorded errors one by one, so that a failure shows module, phase and message
    // and not just a count.
    for (const ProfileErrorRecord& error : runner.ErrorStore().Records()) {
        ADD_FAILURE() << error.moduleId << " " << error.phase << ": " << error.message;
    }
    EXPECT_EQ(runner.AnalysisResults().size(), 5u);
    EXPECT_EQ(runner.AnalysisResults()[1].level, ProfileAnalysisLevel::Warning);
    // Modules do not all sample in each frame: the same 65 calls leave two values for memory and
    // one for physics.
    EXPECT_EQ(runner.DataStore()->GetNumericSeries("memory", "totalAllocatedMB").size(), 2u);
    EXPECT_EQ(runner.DataStore()->GetNumericSeries("physics", "gravityY").size(), 1u);

    EXPECT_THAT(Written("profile_session_O'Brien, 1.csv"), HasSubstr("\nframe,frameTimeMs,1,0.04,40\n"));
    EXPECT_THAT(Written("profile_samples_O'Brien, 1-rendering.csv"),
                HasSubstr("module,frameIndex,realtimeSeconds,drawCalls.available,drawCalls.value,"));
    EXPECT_THAT(Written("profile_session_O'Brien, 1.sql"), HasSubstr("VALUES ('O''Brien, 1', 'All', 0, 65, 65);"));
    EXPECT_THAT(Written("profile_session_O'Brien, 1.line"), HasSubstr("session=O'Brien\\,\\ 1,module=frame"));
    EXPECT_THAT(Written("profile_report_O'Brien, 1.md"), HasSubstr("- Samples: 65\n"));
    const std::string lines = Written("profile_incremental.jsonl");
    EXPECT_THAT(lines, StartsWith(R"({"type":"session","sessionId":"O'Brien, 1","planName":"All")"));

    const std::string json = Written("profile_session_O'Brien, 1.json");
    // The first three characters are left out before parsing. If the file is missing, substr
    // throws and the test fails here.
    const Engine::DataFile document(json.substr(3), "the export");
    EXPECT_EQ(document.Root().Find("modules")->Find("frame")->Find("samples")->Size(), 65u);
    EXPECT_EQ(document.Root().Find("numericSeries")->Find("frame")->Find("frameTimeMs")->Size(), 65u);
}

TEST_F(ShippedPlans, KeepOnlyTheNewestFiles) {
    Settings->maxExportFilesPerType = 2;
    ProfileRunner runner(Settings, LoadProfile<ProfilePlan>("profiling/default.json"));
    for (const char* id : {"1", "2", "3"}) {
        Run(runner, id, 1);
    }
    const auto count = [&](const std::string& pBegin) {
        return std::ranges::count_if(fs::directory_iterator(Folder), [&](const fs::directory_entry& pEntry) {
            return pEntry.path().filename().string().starts_with(pBegin);
        });
    };
    // Three sessions write six such files, and the limit of two holds for each extension
    // separately.
    EXPECT_EQ(count("profile_session_"), 4);  // two each of .csv and .json
    EXPECT_EQ(count("profile_report_"), 2);
}

TEST_F(ShippedPlans, AnotherSceneSamplerMayFollowAStoppedOne) {
    const auto add = [](const char* pName) {
        return Engine::Handle<Samples::ProfileSceneSampler>(
            &Engine::SceneObject::Create(pName)->Add<Samples::ProfileSceneSampler>());
    };
    const auto first = add("First");
    first->StopSampling();
    const auto second = add("Second");
    // The second sampler has to outlast the end of the frame in which it was created, although the
    // stopped first one still exists.
    Engine::World::EndFrame();
    EXPECT_TRUE(second && second->Owner().Active());
    first->Owner().DestroyNow();
    // The handle is asked again because the expectation above does not stop the test when the
    // object is gone.
    if (second) {
        second->Owner().DestroyNow();
    }
}

TEST(ProfileDataSerializer, KeepsEmptyCellsInTheirColumns) {
    std::string text;
    Export::ProfileDataSerializer::WriteRecordsCsv(
        text, "m", {ProfileRecord(Extensions::Marker::MarkerProfileSnapshot{.platform = "", .markerCount = 3})});
    // The empty platform still gets its comma; without it, the 3 would move under the heading
    // platform.
    EXPECT_EQ(text, "module,platform,markerCount\nm,,3\n\n");
}

TEST(SeriesAnalyzers, JudgeTheirSeries) {
    ProfileFrameworkSettings settings;
    ProfileSession session;
    const auto judge = [&](const auto& pConfig, std::map<std::string, std::vector<double>> pSeries) {
        // A new store for each judgement, so that values of the same series name do not add up
        // across the cases.
        ProfileDataStore store;
        for (const auto& [name, values] : pSeries) {
            for (const double value : values) {
                store.AddNumericValue("m", name, value);
            }
        }
        // The configuration comes in as const, so a copy gets the module name under which the
        // values were stored.
        auto config = pConfig;
        config.moduleId = "m";
        const ProfileAnalysisResult result = config.Analyze({session, store, settings});
        // The text starts with the level as a number, followed by the metrics, rounded to at most
        // two decimals.
        std::string text = std::to_string(static_cast<int>(result.level));
        for (const ProfileMetricRecord& metric : result.metrics) {
            text += ZelFramework::Format(" {0}={1:0.##}", metric.name, metric.value);
        }
        return text;
    };
    using namespace Analysis;
    // The growth of 1.2 over two steps gives a slope of 0.6 per sample.
    EXPECT_EQ(judge(GrowthAnalyzerConfig(), {{"totalAllocatedMB", {100, 100.5, 101.2}}}),
              "2 start=100 end=101.2 delta=1.2 slopePerSample=0.6 possibleLeak=1");
    // The values come unsorted, and percentiles are interpolated between sorted neighbours: p90
    // lies at 0.9 * 3 = 2.7, which is 3 + 0.7 * (4 - 3) = 3.7.
    EXPECT_EQ(judge(PercentileAnalyzerConfig(), {{"frameTimeMs", {4, 1, 3, 2}}}),
              "0 average=2.5 min=1 max=4 p50=2.5 p90=3.7 p95=3.85 p99=3.97");
    // An average equal to the warning threshold is still level 0; the threshold has to be
    // exceeded.
    EXPECT_EQ(judge(ThresholdAnalyzerConfig(), {{"frameTimeMs", {33.3}}}),
              "0 average=33.3 warningThreshold=33.3 errorThreshold=66.7");
    EXPECT_EQ(judge(RegressionAnalyzerConfig(), {{"frameTimeMsBaseline", {10}}, {"frameTimeMs", {11.5}}}),
              "1 baseline=10 current=11.5 absoluteDifference=1.5 percentageDifference=15");
    // The latest active count is 4 and 1 is out of the pool, which makes 25 percent.
    EXPECT_EQ(judge(ObjectPoolLeakAnalyzerConfig(), {{"activeCount", {1, 2, 3, 4}}, {"outOfPoolCount", {1}}}),
              "2 slopePerSample=1 latestActive=4 outOfPoolPercent=25 possibleLeak=1");
}

TEST(ProfileABComparison, TellsWhichPlanIsFaster) {
    ProfileSession a = {.PlanName = "Old"}, b = {.PlanName = "New"};
    ProfileDataStore storeA, storeB;
    // Builds the report anew at each call, so it sees the values added in between.
    const auto report = [&] {
        return Samples::ProfileABComparison::BuildReport({a, storeA}, {b, storeB}, "m", "s", "ms");
    };
    EXPECT_THAT(report(), HasSubstr("Verdict: No data"));
    storeA.AddNumericValue("m", "s", 20);
    storeB.AddNumericValue("m", "s", 15);
    // The change is measured against A: (15 - 20) / 20 = -25%.
    EXPECT_THAT(report(), HasSubstr("| average | 20 ms | 15 ms | -25% |"));
    EXPECT_THAT(report(), HasSubstr("Verdict: B is lower"));
}

}  // namespace
}  // namespace GamePerformanceProfiling

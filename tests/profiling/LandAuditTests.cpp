/*
 * Plays the game up to the hall and lets a QuarnSamplingRunner with the shipped profiling files
 * measure the lands from there. One test reads the report and the exported tables of a full run.
 * The others interrupt the runner by a level, by the end of the game, by StopSampling or by
 * destroying it. Several tests check afterwards that the player is back on land 100, with
 * isolation switched off or the scene as it was before.
 */
#include "lua/LuaMgr.h"
#include "profiling/Profiling.h"
#include "profiling/extensions/quarn/QuarnProfileModule.h"
#include "profiling/extensions/quarn/QuarnSamplingRunner.h"
#include "tests/game/PlayedGame.h"

#include <gmock/gmock.h>

namespace GamePerformanceProfiling::Extensions::Quarn {
namespace {

using ProjectAdapter::QuarnSamplingRunner;
using testing::ElementsAre;
using testing::HasSubstr;

class LandAudit : public Tolvar::PlayedGame {
protected:
    LandAudit() {
        RegisterProfiling();
        // EXPECT is used because the fatal ASSERT macros cannot be used in a constructor; the
        // lines below run even if the hall never appears.
        EXPECT_TRUE(Until([] { return IsIn(Tolvar::GameState::Hall) && IsShowing("GameHall"); }));
        Runner = &Engine::SceneObject::Create("Audit")->Add<QuarnSamplingRunner>();
        Runner->settings = Load<ProfileFrameworkSettings>("settings");
        Runner->plan = Load<ProfilePlan>("quarn");
        Runner->samplingConfig = Load<QuarnSamplingConfig>("quarn_sampling");
    }
    template <class T>
    static std::shared_ptr<T> Load(const std::string& pName) {
        // The document handed over is just a quoted address, such as "profiling/quarn.json", and
        // reading it as a shared pointer yields the object stored there.
        return Engine::DataFile("\"profiling/" + pName + ".json\"", "test").Root().As<std::shared_ptr<T>>();
    }
    /// Only what is measured alone needs its picture.
    static void RunWhile(const std::function<bool()>& pHolds) {
        // The limit of 20'000 frames turns a run that never ends into a failure instead of a hang.
        // The condition is asked before a frame, so nothing runs if it is already false.
        for (int frame = 0; frame < 20'000 && pHolds(); ++frame) {
            Engine::Display::RunFrame(QuarnActivationIsolationScope::IsIsolationActive);
        }
        // A failed ASSERT leaves only this function; the calling test goes on with its next line.
        ASSERT_FALSE(pHolds());
    }
    Engine::Handle<QuarnSamplingRunner> Runner;
};

TEST_F(LandAudit, ShowsAllLandsFinishedAndLeavesNothingBehind) {
    // Puts the home as JSON and the cash into one string, so that a single comparison before and
    // after the audit notices a change in either.
    Tolvar::LuaMgr::LuaEnv->Run(
        "function Progress() return require('rapidjson').encode(Player.home) .. Player.cash end", "test");
    const auto progress = [] { return Tolvar::LuaMgr::Call<std::string>("Progress"); };
    const std::string before = progress();
    Runner->StartSampling();
    Runner->StartSampling();  // only tells that it runs
    EXPECT_EQ(mErrors.size(), 1u);
    // The one expected error is removed, so that it is not mixed up with later ones.
    mErrors.clear();
    RunWhile([&] { return Runner->IsRunning(); });
    Frames(130);

    const QuarnSamplingRunReport& report = *Runner->LastReport();
    EXPECT_EQ(report.SucceededCount(), 2);
    EXPECT_TRUE(report.restoredOriginalQuarn);
    const auto measured = [&](size_t pLand, const std::string& pLayer) {
        const auto& samples = report.sessions.at(pLand).renderSamples;
        // The layer has to be among the samples of that land, because the result of the search is
        // read directly.
        return std::ranges::find(samples, pLayer, &QuarnRenderSample::targetPath)->drawCalls;
    };
    EXPECT_GT(measured(0, "BuildingRoot"), 1);
    EXPECT_GE(measured(1, "BuildingRoot"), 1);
    EXPECT_GT(measured(1, "TerrainRoot"), 0);
    EXPECT_EQ(measured(0, "Lights"), 0);
    EXPECT_EQ(report.sessions[0].snapshot.buildingCount, 9);
    EXPECT_EQ(report.sessions[0].sampleCount, 120);

    const std::filesystem::path files = Runner->settings->ResolveExportRoot();
    // The leading line break ties the match to the start of a row. A missing file reads as empty
    // text and fails the match.
    EXPECT_THAT(Engine::ReadFile(files / "profile_render_quarn-audit-101.csv").value_or(""),
                HasSubstr("\n101,BuildingRoot,BuildingRoot,"));
    EXPECT_THAT(Engine::ReadFile(files / "profile_session_quarn-audit-100.csv").value_or(""),
                HasSubstr("\nquarn,layer:BuildingRoot:objectCount,30,"));
    EXPECT_EQ(progress(), before);
    EXPECT_EQ(Tolvar::LuaMgr::Call<int>("HomeWorld.LandId"), 100);
    // Land 101 was shown for measuring, but the player must still be unable to reach it.
    Tolvar::LuaMgr::LuaEnv->Run("assert(not WorldMap.CanReach(Rows('Land')[101]))", "test");
    Look("after_audit");
}

TEST_F(LandAudit, BringsThePlayersOwnLandBack) {
    const auto shown = [] {
        std::string text;
        for (const Engine::SceneObject* object : Engine::Scene::Find("[BuildSceneRoot]/BuildingRoot")->Children()) {
            // Writes one entry per child, such as "House+3 " for an active object with three
            // renderers. Names, order, activity and renderer counts therefore all have to match
            // after the audit.
            text += object->Name + (object->Active() ? "+" : "-") +
                    std::to_string(object->GetAllInChildren<Engine::Renderer>(false).size()) + " ";
        }
        return text;
    };
    const std::string before = shown();
    // Land 100 is the one the player is on, so here the audit measures the very objects it has to
    // leave as they were.
    Runner->samplingConfig->landIds = {100};
    Runner->samplingConfig->isolationMode = QuarnIsolationMode::None;
    Runner->StartSampling();
    RunWhile([&] { return Runner->IsRunning(); });
    EXPECT_EQ(Runner->LastReport()->SucceededCount(), 1);
    EXPECT_EQ(shown(), before);
}

TEST_F(LandAudit, GivesWayToALevel) {
    Runner->StartSampling();
    // Waits until something is isolated, so that the level starts in the middle of a measurement.
    RunWhile([] { return !QuarnActivationIsolationScope::IsIsolationActive; });
    Tolvar::LuaMgr::LuaEnv->Run("LuaHelper.ForceJumpLevel(3)", "test");
    EXPECT_TRUE(Until([] { return CanPlay(); }));
    EXPECT_FALSE(QuarnActivationIsolationScope::IsIsolationActive);
    Look("level_during_audit");
    EXPECT_GT(Engine::Camera::Main()->Owner().Position().x, 1);  // the camera is at the middle of the board
}

TEST_F(LandAudit, EndsWithTheGame) {
    Runner->StartSampling();
    RunWhile([] { return !QuarnActivationIsolationScope::IsIsolationActive; });
    Stop();  // the scripts first, which have locked the camera
}

TEST_F(LandAudit, EndsWhereverItIsStopped) {
    auto& config = *Runner->samplingConfig;
    config.isolationMode = QuarnIsolationMode::Object;
    config.landIds = {100, 7, 101};  // there is no 7
    // The wait for land 7 can only end by this timeout, so it is kept short.
    config.switchTimeoutSeconds = 1;
    // The frame counts are spread out so that the stop meets the run at different points, from its
    // very beginning to far into the lands.
    for (const int frames : {1, 200, 400, 700, 900}) {
        Runner->StartSampling();
        for (int i = 0; i < frames; ++i) {
            Engine::Display::RunFrame(false);
        }
        Runner->StopSampling();
        // StopSampling may return before the runner has finished, so frames go on until it has. A
        // stopped run ends as Completed as well.
        RunWhile([&] { return Runner->IsRunning(); });
        EXPECT_EQ(Runner->LastReport()->stage, QuarnSamplingStage::Completed);
        EXPECT_FALSE(QuarnActivationIsolationScope::IsIsolationActive);
        EXPECT_EQ(Tolvar::LuaMgr::Call<int>("HomeWorld.LandId"), 100);
        EXPECT_TRUE(Engine::Scene::Find("[BuildSceneRoot]/BuildingRoot"));
    }
    Runner->StartSampling();
    // The report is filled during the run. The third session belongs to land 101, so by then land
    // 7 has been given up and its error can be read at index 1.
    RunWhile([&] { return Runner->LastReport()->sessions.size() < 3; });
    EXPECT_THAT(Runner->LastReport()->sessions[1].errors, ElementsAre("Quarn switch timed out waiting for land 7."));
    Runner->Owner().DestroyNow();  // in the middle
    Frames(5);
    // The runner no longer exists, so the return to land 100 cannot depend on its further updates.
    EXPECT_EQ(Tolvar::LuaMgr::Call<int>("HomeWorld.LandId"), 100);
}

}  // namespace
}  // namespace GamePerformanceProfiling::Extensions::Quarn

/*
 * Checks that a killed game loses no event that had reached the database or the server. The parent
 * starts this same program again as a child, which runs the disabled test Phone.DISABLED_Plays and
 * reports events until SIGKILL ends it. After each such day the parent notes the uuids found in
 * the child's database and at the server. In the end it runs the tracker itself with a healthy
 * server, and all the noted uuids must have arrived.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "telemetry/tracker/WexoTracking.h"
#include "tests/Times.h"
#include "tools/peers/Peers.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>
#include <sstream>

namespace KELV_SDK {
namespace {

namespace fs = std::filesystem;

// The child reports no more while this many events wait. A fuller cache drops its oldest ones,
// which would look like a loss here.
constexpr int MostWaiting = 4000;

void Spend(double pSeconds) {
    for (int i = 0; i < pSeconds * 10; ++i) {
        Engine::Clock::Tick(0.1);
        Engine::World::Update();
        Engine::World::EndFrame();
    }
}

/// The game on a phone: a program of its own, which is killed after a while.
struct Phone {
    const std::string Url;
    int64_t Time = 0;
    // The child makes this its limit for the size of a single file, not for all files together.
    rlim_t FreeBytes = RLIM_INFINITY;

    /// So long after it has begun.
    void PlayUntilKilled(int pMilliseconds) const {
        // The child writes one byte here when Init is over, so the milliseconds count from then on
        // and not from the fork.
        int begun[2] = {};
        ASSERT_EQ(pipe(begun), 0);
        // The fields are parted by blanks, in the order in which Phone.DISABLED_Plays reads them.
        // The pipe's number stays valid because exec keeps the descriptor open.
        const std::string settings = "PHONE=" + Url + " " + std::to_string(Time) + " " + std::to_string(FreeBytes) +
                                     " " + std::to_string(begun[1]) + " " + Engine::Folders::Get().Persistent.string();
        // What it leaves behind goes with this program.
        const std::string temporary = "TMPDIR=" + std::filesystem::temp_directory_path().string();
        const char* const environment[] = {settings.c_str(), temporary.c_str(), nullptr};
        const pid_t phone = fork();
        if (phone == 0) {
            execle("/proc/self/exe", "phone", "--gtest_also_run_disabled_tests", "--gtest_filter=Phone.DISABLED_Plays",
                   nullptr, environment);
            // Reached if exec fails; the copy must not go on running the parent's tests.
            _exit(1);
        }
        // With the parent's own writing end closed, read returns 0 instead of waiting for ever
        // when the child dies early.
        close(begun[1]);
        char sign = 0;
        EXPECT_EQ(read(begun[0], &sign, 1), 1);
        usleep(static_cast<useconds_t>(pMilliseconds) * 1000);
        kill(phone, SIGKILL);
        int status = 0;
        waitpid(phone, &status, 0);
        close(begun[0]);
        // The child's loop has no end, so leaving in any way but by a signal means that it failed.
        EXPECT_TRUE(WIFSIGNALED(status));
    }
};

}  // namespace

TEST(Phone, DISABLED_Plays) {
    std::istringstream settings(std::getenv("PHONE"));
    std::string url, folder;
    int64_t time = 0;
    rlimit disk = {};
    int begun = 0;
    settings >> url >> time >> disk.rlim_cur >> begun >> folder;
    disk.rlim_max = disk.rlim_cur;
    // With the signal ignored, writing beyond the limit returns an error, as on a full disk,
    // instead of ending the process.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &disk);
    Engine::Folders::Get().Persistent = folder;
    Engine::Device::Get().UniqueId = "phone";
    Engine::Clock::StartFixed(time);
    WexoTracking::Init(url);
    ASSERT_EQ(write(begun, "!", 1), 1);
    std::freopen("/dev/null", "w", stdout);
    std::freopen("/dev/null", "w", stderr);
    for (;;) {
        Spend(0.1);
        for (int i = 0; i < 50 && WexoTrackingCache::Instance()->GetTotalSessionDicCount() < MostWaiting; ++i) {
            WexoTracking::ReportEvent("event", R"({"level": 12, "won": true})");
        }
    }
}

TEST(KilledTracker, LosesNothingThatTheDatabaseHas) {
    const auto most = static_cast<size_t>(Times(5000));
    const fs::path folder = fs::temp_directory_path() / ("killed-tracker-" + std::to_string(getpid()));
    Engine::Folders::Get().Persistent = folder;
    Engine::Device::Get().UniqueId = "phone";
    Engine::Peers peers;
    peers.SetClock(std::nullopt);
    // A fixed seed gives the same delays and file limits in each run.
    std::mt19937 random(1);
    const auto upTo = [&](int pMost) { return static_cast<int>(random() % static_cast<unsigned>(pMost)); };
    std::set<std::string> taken;  // by the database
    int64_t time = 1'767'225'600'000;
    // At least eight days, so each kind comes twice: by day % 4 a healthy server, one that answers
    // 503, broken answers, and a limit of 100,000 to 1,099,999 bytes.
    for (int day = 0; day < 8 || taken.size() < most; ++day) {
        const bool isServerGone = day % 4 == 1;
        peers.Answer(isServerGone ? "503 Service Unavailable" : "200 OK");
        peers.BreakAnswers(day % 4 == 2 ? 5 : 0);
        Phone phone{peers.ReportUrl(), time};
        if (day % 4 == 3) {
            phone.FreeBytes = static_cast<rlim_t>(100'000 + upTo(1'000'000));
        }
        phone.PlayUntilKilled(upTo(150));
        // Two days forward, then five hours back, so a device clock that is turned back is covered
        // too.
        time += day % 3 == 2 ? -3'600'000 * 5 : 3'600'000 * 24;
        SQLiteManager store("wexo_sdk_cache");
        ASSERT_TRUE(store.IsOpen());
        for (const SessionType type : {SessionType::start_end_session, SessionType::default_session}) {
            for (const SQLiteEventData& event : store.GetAllData(type)) {
                taken.insert(event.uuid);
            }
        }
        for (const auto& [uuid, event] : peers.Events()) {
            taken.insert(uuid);
        }
    }

    peers.Answer("200 OK");
    peers.BreakAnswers(0);
    const auto before = peers.Events();
    Engine::Clock::StartFixed(time);
    WexoTracking::Init(peers.ReportUrl());
    // The first two seconds run whatever the count says; after that an empty cache ends the wait,
    // at the latest after 300 seconds.
    for (int i = 0; i < 300 && (i < 2 || WexoTrackingCache::Instance()->GetTotalSessionDicCount() > 0); ++i) {
        Spend(1);
    }
    const auto told = peers.Events();
    size_t lost = 0, twice = 0;
    for (const std::string& uuid : taken) {
        lost += !told.contains(uuid);
    }
    for (const auto& [uuid, event] : told) {
        const auto known = before.find(uuid);
        // Just what came since the snapshot counts: from 2 to 3 is fine, from 0 to 2 is a repeat.
        twice += event.Count - (known == before.end() ? 0 : known->second.Count) > 1;
    }
    EXPECT_EQ(lost, 0u) << "of " << taken.size();
    EXPECT_EQ(twice, 0u) << "though nothing was cut off any more";
    Engine::World::Quit();
    Engine::World::EndFrame();
    EXPECT_EQ(SQLiteManager("wexo_sdk_cache").GetRowCount(SessionType::default_session), 0);
    fs::remove_all(folder);
}

}  // namespace KELV_SDK

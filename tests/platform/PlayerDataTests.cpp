/*
 * Checks that a change of player data survives being cut off at each of its renames, by a kill or
 * by a full disk. ChangeServer starts this same program again and hands it a budget of renames in
 * the environment. In that child the disabled test makes the change, while the replaced rename
 * counts the budget down. The parent then runs the change once more undisturbed and reads the
 * folders, where settings and records must have changed hands together.
 */
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "ids/LevelFolders.h"
#include "platform/PlayerData.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <climits>
#include <csignal>
#include <sstream>

namespace {

enum class Mishap { Kill, FullDisk };
Mishap sMishap = Mishap::Kill;
std::atomic<int> sRenamesLeft = INT_MAX;  // until it happens

}  // namespace

/// Takes the place of the system's for all of this program: whatever changes on the disk does so by renaming.
extern "C" int rename(const char* pFrom, const char* pTo) noexcept {
    // A budget of N lets N renames through and strikes at the next one: with 0, the first call
    // already brings it to -1.
    if (--sRenamesLeft < 0) {
        if (sMishap == Mishap::Kill) {
            raise(SIGKILL);
        }
        errno = ENOSPC;
        return -1;
    }
    // Calling rename here would come straight back to this function, so the work goes through
    // renameat.
    return renameat(AT_FDCWD, pFrom, AT_FDCWD, pTo);
}

namespace Tolvar {
namespace {

/// A start of the game that changes from server A to B, in a program of its own. False when it did not get there.
bool ChangeServer(int pRenames = INT_MAX, Mishap pMishap = Mishap::Kill) {
    // No blank is needed before the path: reading an int stops at its leading slash, so "0
    // 3/tmp/change" gives 0, 3 and the folder. A blank inside the path would cut it short.
    const std::string start = "START=" + std::to_string(static_cast<int>(pMishap)) + " " + std::to_string(pRenames) +
                              Engine::Folders::Get().Persistent.string();
    const std::string temporary = "TMPDIR=" + std::filesystem::temp_directory_path().string();
    const char* const environment[] = {start.c_str(), temporary.c_str(), nullptr};
    const pid_t game = fork();
    if (game == 0) {
        execle("/proc/self/exe", "game", "--gtest_also_run_disabled_tests", "--gtest_brief=1",
               "--gtest_filter=PlayerData.DISABLED_Changes", nullptr, environment);
        _exit(1);
    }
    int status = 0;
    waitpid(game, &status, 0);
    // Status 1 means a failed check or a failed exec, 2 a full disk, and a signal the kill. Only a
    // plain 0 counts as having got there.
    EXPECT_TRUE(WIFSIGNALED(status) || WEXITSTATUS(status) != 1) << "a check has failed";
    return status == 0;
}

void Play(const std::filesystem::path& pFolder, const std::string& pName) {
    Engine::Settings(pFolder / "settings.json").SetText("Player", pName);
    Engine::WriteFile(pFolder / LevelFolders::RecordableData().filename() / "record", pName);
    Engine::WriteFile(pFolder / LevelFolders::LevelPlayData().filename() / "Detail/try", pName);
}

/// Who has the settings and the records in a folder: "Ann Ann Ann".
std::string WhoIsIn(const std::filesystem::path& pFolder) {
    return Engine::Settings(pFolder / "settings.json").GetText("Player") + " " +
           Engine::ReadFile(pFolder / LevelFolders::RecordableData().filename() / "record").value_or("nobody") + " " +
           Engine::ReadFile(pFolder / LevelFolders::LevelPlayData().filename() / "Detail/try").value_or("nobody");
}

}  // namespace

// Runs only in the child, since it needs the START variable that ChangeServer sets. Its name must
// match the filter given there.
TEST(PlayerData, DISABLED_Changes) {
    std::istringstream start(std::getenv("START"));
    int mishap = 0, renames = 0;
    std::string folder;
    start >> mishap >> renames >> folder;
    Engine::Folders::Get().Persistent = folder;
    sMishap = static_cast<Mishap>(mishap);
    sRenamesLeft = renames;
    const bool isChanged = PlayerData::Change("B");
    EXPECT_EQ(Engine::Settings::Get().GetText("Player"), isChanged ? "Ben" : "Ann");
    // After a failed check the process must end with gtest's own status of 1, which the parent
    // looks for.
    if (sRenamesLeft < 0 && !HasFailure()) {
        _exit(2);  // the disk was full
    }
}

TEST(PlayerData, GoesTogetherWheneverTheGameIsKilledOrTheDiskIsFull) {
    std::filesystem::path& folder = Engine::Folders::Get().Persistent;
    for (const Mishap mishap : {Mishap::Kill, Mishap::FullDisk}) {
        int renames = 0;
        // Each round builds the folders afresh and allows one rename more, until the change gets
        // through.
        for (bool isDone = false; !isDone; ++renames) {
            folder = std::filesystem::temp_directory_path() / "change";
            std::filesystem::remove_all(folder);
            Play(folder, "Ann");
            Engine::Settings(folder / "settings.json").SetText("PlayerDataName", "A");
            Play(folder / "players/B", "Ben");
            isDone = ChangeServer(renames, mishap);
            EXPECT_TRUE(ChangeServer());
            EXPECT_EQ(WhoIsIn(folder), "Ben Ben Ben") << renames;
            EXPECT_EQ(WhoIsIn(folder / "players/A"), "Ann Ann Ann") << renames;
        }
        // The count ends one above the budget that sufficed, so more than 6 means that at least
        // the budgets 0 to 5 were cut off. If the replaced rename were not reached, the first
        // round would succeed and leave 1.
        EXPECT_GT(renames, 6);
    }
}

TEST(PlayerData, IsForgottenAlsoWhereItWasKeptAside) {
    const std::filesystem::path kept = Engine::Folders::Get().Persistent / "players";
    Play(kept / "A", "Ann");
    Play(kept / "B", "Ben");
    Engine::Settings::Get().SetText("PlayerDataName", "A");
    PlayerData::Forget();
    EXPECT_EQ(WhoIsIn(kept / "A"), " nobody nobody");
    EXPECT_EQ(WhoIsIn(kept / "B"), "Ben Ben Ben");
    Engine::Settings::Get().DeleteAll();
}

}  // namespace Tolvar

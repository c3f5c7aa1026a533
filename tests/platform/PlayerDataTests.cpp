#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "ids/LevelFolders.h"
#include "platform/PlayerData.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

namespace {

int sRenamesLeft = -1;  // until this program is killed; below 0 never

}  // namespace

/// Takes the place of the system's for all of this program: whatever changes on the disk does so by renaming.
extern "C" int rename(const char* pFrom, const char* pTo) noexcept {
    if (sRenamesLeft-- == 0) {
        raise(SIGKILL);
    }
    return renameat(AT_FDCWD, pFrom, AT_FDCWD, pTo);
}

namespace Tolvar {
namespace {

/// A start of the game that changes from server A to B, in a program of its own. False when it was killed on the way.
bool ChangeServer(int pRenames) {
    const std::string start = "START=" + std::to_string(pRenames) + Engine::Folders::Get().Persistent.string();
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
    EXPECT_TRUE(WIFSIGNALED(status) || WEXITSTATUS(status) == 0);
    return !WIFSIGNALED(status);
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

TEST(PlayerData, DISABLED_Changes) {
    std::string folder = std::getenv("START");
    size_t end = 0;
    const int renames = std::stoi(folder, &end);
    Engine::Folders::Get().Persistent = folder.substr(end);
    sRenamesLeft = renames;
    EXPECT_TRUE(PlayerData::Change("B"));
}

TEST(PlayerData, GoesTogetherWheneverTheGameIsKilled) {
    std::filesystem::path& folder = Engine::Folders::Get().Persistent;
    int kills = 0;
    for (bool isDone = false; !isDone; ++kills) {
        folder = std::filesystem::temp_directory_path() / ("change" + std::to_string(kills));
        Play(folder, "Ann");
        Engine::Settings(folder / "settings.json").SetText("PlayerDataName", "A");
        Play(folder / "players/B", "Ben");
        isDone = ChangeServer(kills);
        EXPECT_TRUE(ChangeServer(-1));
        EXPECT_EQ(WhoIsIn(folder), "Ben Ben Ben") << kills;
        EXPECT_EQ(WhoIsIn(folder / "players/A"), "Ann Ann Ann") << kills;
    }
    EXPECT_GT(kills, 6);
}

}  // namespace Tolvar

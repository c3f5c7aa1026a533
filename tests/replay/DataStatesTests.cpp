/*
 * Checks the recording of a board's state while a level runs, and the comparison of such
 * recordings. Play runs a shipped level with a fixed clock and returns the recorded files by name,
 * so that two runs can be compared as maps. The comparison test writes small records by hand, with
 * chosen entities and random draws, and so controls what differs. Both redirect the persistent
 * folder and remove it at the end.
 */
#include "board/pipeline/Boards.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"
#include "replay/states/DataStateRecordHelper.h"
#include "replay/states/DataStateRecorderMgr.h"
#include "tools/ShippedLevels.h"

#include <gtest/gtest.h>

using namespace Tolvar;
using namespace Tolvar::Eliminate;
using namespace ZelFramework::Utility::RuntimeUtil;

namespace {

// Passes each state that the game offers for recording on to the recorder.
struct Keeper : LiveGame {
    DataStateRecorderMgr States;
    void RecordDataStates(EcsEnv& pEnv) override { States.Record(pEnv); }
};

/// What a level leaves behind in frames of two ticks each.
std::map<std::string, std::string> Play(int pFrames, int pSeed, bool pEnable = true) {
    const auto folder = std::filesystem::temp_directory_path() / "states";
    Engine::Folders::Get().Persistent = folder;
    // With a fixed clock two runs of the same seed pass through the same ticks and can give equal
    // files.
    Engine::Clock::StartFixed();
    {
        // The keeper is made before the board, which holds a pointer to it, and so outlives it.
        // Both are gone before the files are read.
        Keeper keeper;
        keeper.States.Enable = pEnable;
        const auto env = MakeBoard(ShippedSettings(), ShippedConfigs(), &keeper);
        LevelData level = ShippedLevel("level_001_020");
        level.RandSeed = pSeed;
        InitLogicData(*env, level);
        env->LogicUpdate();  // too early
        keeper.States.OnBeforeLevelStart(20);
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick();
            env->LogicUpdate();
            env->LogicUpdate();
        }
    }
    std::map<std::string, std::string> files;
    for (const std::string& file :
         std::filesystem::exists(folder) ? GetFilesInFolder(folder.string()) : std::vector<std::string>()) {
        const auto path = std::filesystem::relative(file, folder);
        // The path is DataStates, level, run, file. The folder of the run is left out of the key,
        // because two runs with equal content may have different ones.
        EXPECT_EQ(path.parent_path().parent_path(), "DataStates/20");
        files[path.filename().string()] = DecompressByZlib(*LoadBinaryData(file));
    }
    std::filesystem::remove_all(folder);
    return files;
}

}  // namespace

TEST(DataStates, TellTwoRunsApart) {
    const auto files = Play(3, 7);
    // Six updates in three frames leave three files, one for each frame. The early update and the
    // two of the first frame make tick 3, which names the first file.
    ASSERT_EQ(files.size(), 3u);
    const auto& [name, text] = *files.begin();
    EXPECT_EQ(name, "3.bytes");
    for (const char* part : {R"({"Tick":3,"RandomSeed":7,"RandomLastIndex":)",
                             R"({"Name":"GridPos","Data":"[[0,1]]","Type":"Tolvar::Eliminate::GridPos"})",
                             R"({"Name":"IsGrid","Data":"[]",)"}) {
        EXPECT_TRUE(text.find(part) != std::string::npos) << part;
    }
    EXPECT_TRUE(Play(3, 7) == files);
    EXPECT_FALSE(Play(3, 8) == files);
    EXPECT_TRUE(Play(3, 7, false).empty());
}

TEST(DataStates, AreComparedByWhatTheyTellOf) {
    using namespace DataStateRecordHelper;
    // The process id keeps test processes that run at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("compared-" + std::to_string(getpid()));
    Engine::Folders::Get().Persistent = folder;
    // Saves a packed state for tick 3 of the given run and returns the record that finds it again.
    // pDraws stands for how far the random numbers have got.
    const auto write = [](const char* pRun, const std::string& pEntities, int pDraws = 9) {
        const Record record = {20, pRun, 3};
        SaveBinaryData(record.GetDataStatesPath(),
                       CompressByZlib(R"({"Tick":3,"RandomSeed":7,"RandomLastIndex":)" + std::to_string(pDraws) +
                                      R"(,"Content":[)" + pEntities + "]}"));
        return record;
    };
    const auto entity = [](int pIndex, const char* pData) {
        return R"({"EntityIndex":)" + std::to_string(pIndex) + R"(,"States":[{"Name":"Hp","Data":")" + pData +
               R"(","Type":"Tolvar::Eliminate::Hp"}]})";
    };
    const Record first = write("1_0_0", entity(1, "[1]") + "," + entity(2, "[2]"));
    // The entities have other indices and come in another order, yet hold the same data, so the
    // states are equal. Below, one changed value or one random draw less is enough to make them
    // differ.
    EXPECT_TRUE(CompareDataStates(first, write("2_0_0", entity(4, "[2]") + "," + entity(5, "[1]"))));
    EXPECT_FALSE(CompareDataStates(first, write("3_0_0", entity(1, "[1]") + "," + entity(2, "[3]"))));
    EXPECT_FALSE(CompareDataStates(first, write("4_0_0", entity(1, "[1]") + "," + entity(2, "[2]"), 8)));
    EXPECT_FALSE(CompareDataStates(first, {20, "5_0_0", 3}));
    write("6_0_0", entity(1, "[2]") + "," + entity(2, "[1]"));
    // Run 6 has the two values of run 1 swapped between the entities, which again counts as equal.
    // Runs without any files are not equal to anything played.
    EXPECT_TRUE(CompareRuns({20, "1_0_0"}, {20, "6_0_0"}));
    EXPECT_FALSE(CompareRuns({20, "1_0_0"}, {20, "3_0_0"}));
    EXPECT_FALSE(CompareRuns({20, "1_0_0"}, {20, "7_0_0"})) << "nobody has played it";
    EXPECT_TRUE(DecompressedDataStates(first));
    // Needs the line before it, which makes the unpacked copy; that copy must compare equal to the
    // packed file.
    EXPECT_TRUE(CompareDataStates(first, {20, "1_0_0", 3, false}));
    std::filesystem::remove_all(folder);
}

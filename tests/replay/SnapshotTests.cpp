/*
 * Checks the snapshots taken of a board and the files in which they are collected. The first tests
 * turn boards into a context of 17 by 13 grids and check its layers, its possible moves and that
 * it holds together while shipped levels are played. The later ones feed batches of states to
 * recorders that group them by level, write them in parts and remember which records are done or
 * invalid. Recorders write what is left when they are destroyed, so the tests read the files only
 * after that.
 */
#include "board/rules/HintApi.h"
#include "engine/async/Wait.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"
#include "replay/snapshot/LevelStateDataRecorder.h"
#include "replay/snapshot/VirtualContextCreator.h"
#include "tests/board/BoardFixture.h"

using namespace Tolvar::AutoTestNew::ReshowLevel;
namespace RuntimeUtil = ZelFramework::Utility::RuntimeUtil;

namespace Tolvar::Eliminate {
namespace {

struct Snapshot : BoardFixture {
    // Turns a place on the drawn board into the index of its grid in the snapshot.
    const VirtualContext::Grid& At(const VirtualContext& pBoard, GridPosition pPlace) {
        return pBoard.board(VirtualContextCreator::GetGridIndex(PlaceOf(pPlace)));
    }
};

TEST_F(Snapshot, HoldsEveryLayerAndEveryMove) {
    Legend['c'] = "normal1 chain1 ice1";
    // The lower line is row 0: the "c" is at row 0, column 4, and the "." above it is no cell at
    // all.
    Draw({"1233.", "2115c"});
    Env->LogicApi->SetLevelState(LevelState::Before);
    Run(1);
    const VirtualContext board = VirtualContextCreator::Create(*Env);
    EXPECT_TRUE(board.isvalid());
    // The snapshot has its full size however small the drawn board is; places without a cell are
    // marked as not valid.
    EXPECT_EQ(board.board_size(), 17 * 13);
    const auto& layered = At(board, {0, 4});
    // The layers of one cell lie next to each other from top to bottom: the chain, the piece and
    // the ice have consecutive pointers.
    EXPECT_EQ(layered.midcellpointer(), layered.topcellpointer() + 1);
    EXPECT_EQ(layered.bottomcellpointer(), layered.topcellpointer() + 2);
    EXPECT_FALSE(layered.has_newpointpointer());
    EXPECT_FALSE(At(board, {1, 4}).isvalid());
    EXPECT_FALSE(At(board, {1, 4}).has_gpos());
    // Swapping the 2 at row 0 with the 1 above it gives 1, 1, 1 in the lower row, so both places
    // are part of a possible move.
    EXPECT_TRUE(At(board, {0, 0}).isoperationvalid());
    EXPECT_TRUE(At(board, {1, 0}).isoperationvalid());
    EXPECT_FALSE(At(board, {0, 4}).isoperationvalid());
    EXPECT_EQ(board.goals().at(1'010'101), 99);
}

/// Whatever is on them, however far they are. Of what lies beyond the first 17 rows it knows nothing.
TEST_F(Snapshot, FitsTogetherInEveryLevel) {
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (!file.is_regular_file()) {
            continue;
        }
        SCOPED_TRACE(file.path().stem().string());
        Env = MakeBoard(ShippedSettings(), ShippedConfigs());
        Env->AllowHint = true;
        InitLogicData(*Env, ShippedLevel(file.path().stem().string()));
        Env->LogicApi->SetLevelState(LevelState::Before);
        WaitUntilBoardStable(*Env);
        // Plays up to twelve moves per level, each the first hint that is found, and checks the
        // snapshot before each. It ends early when no hint is left or the level turns out to have
        // several boards.
        for (int move = 0; move < 12 && !Env->LogicApi->CheckIsMultiBoard(); ++move) {
            ASSERT_TRUE(VirtualContextCreator::Create(*Env).isvalid()) << "after " << move << " moves";
            const auto moves = Env->HintApi->TryFindHints({});
            if (moves.empty()) {
                break;
            }
            Env->InputApi->ProcessOperation(moves.front().CurPos, moves.front().Dir);
            WaitUntilBoardStable(*Env);
        }
    }
}

// ---- Files

struct Batch : testing::Test {
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "batch";
    ~Batch() override { std::filesystem::remove_all(mFolder); }

    // The least that a recorder accepts: valid, with a level, a key and one empty state.
    static LevelStateDatas Played(int pLevel, const std::string& pKey) {
        LevelStateDatas datas;
        datas.set_isvalid(true);
        datas.set_level(pLevel);
        datas.set_key(pKey);
        datas.add_levelstatedatalst();
        return datas;
    }
    /// The keys in each file, by level and part.
    std::map<std::string, std::string> Files() const {
        std::map<std::string, std::string> files;
        for (const auto& file : std::filesystem::directory_iterator(mFolder)) {
            std::string name = file.path().filename().string();
            // Takes out the underscore after the level and the fifteen characters of the session,
            // which change from run to run. What remains is a name like "state_1_part_0.bytes".
            name.erase(name.find('_', 6), 16);  // the session
            const auto package =
                *RuntimeUtil::DeserializePBFromLocal_FileStream<LevelStateDatasPackage>(file.path().string(), true);
            for (const auto& datas : package.levelstatedataslst()) {
                files[name] += datas.key();
            }
        }
        return files;
    }
};

TEST_F(Batch, KeepsEachLevelInFilesOfItsOwn) {
    std::string written;
    {
        // Each file holds two batches at most. The block ends before the files are read, because
        // the last unfinished part is written when the recorder is destroyed.
        LevelStateDataRecorder recorder(mFolder.string(), 2, [&](const auto& pKeys) {
            for (const std::string& key : pKeys) {
                written += key;
            }
        });
        int key = 'a';
        // The keys run from a to e. The third batch of level 1 opens part 1, and the change to
        // level 2 closes that part half full. Back at level 1, "e" goes into a new part 2 and not
        // into part 1.
        for (int level : {1, 1, 1, 2, 1}) {
            EXPECT_TRUE(recorder.AddSample(Played(level, std::string(1, static_cast<char>(key++)))));
        }
        EXPECT_FALSE(recorder.AddSample({}));
    }
    using Parts = std::map<std::string, std::string>;
    EXPECT_EQ(Files(), (Parts{{"state_1_part_0.bytes", "ab"},
                              {"state_1_part_1.bytes", "c"},
                              {"state_1_part_2.bytes", "e"},  // back again
                              {"state_2_part_0.bytes", "d"}}));
    EXPECT_EQ(written, "abcde");

    std::filesystem::remove_all(mFolder);
    // A file where the folder should be makes writing fail. The callback reports only keys that
    // have been written, so it must not be called.
    Engine::WriteFile(mFolder, "a file is in the way");
    LevelStateDataRecorder lost(mFolder.string(), 1, [&](const auto&) { ADD_FAILURE() << "nothing is written"; });
    lost.AddSample(Played(1, "a"));
}

TEST_F(Batch, WritesBesideWhatOthersHaveWrittenOrWill) {
    // One batch is fewer than the two that fill a file, so each recorder writes only when it is
    // destroyed.
    const auto begin = [this] {  // in the same second, as a rule
        auto recorder = std::make_unique<LevelStateDataRecorder>(mFolder.string(), 2, [](const auto&) {});
        recorder->AddSample(Played(1, "a"));
        return recorder;
    };
    {
        // These two are alive at the same time, and the third writes while neither of them has
        // written yet. A fourth comes after them all. None may take a file name of another, hence
        // four files.
        const auto first = begin(), second = begin();
        begin();
    }
    begin();
    const std::filesystem::directory_iterator files(mFolder);
    EXPECT_EQ(std::distance(std::filesystem::begin(files), std::filesystem::end(files)), 4);
}

TEST_F(Batch, RemembersWhatItHasDone) {
    const std::string folder = mFolder.string();
    {
        InvalidReshow invalid(folder);
        // Saving without any entries creates nothing, not even the folder.
        invalid.Save();
        EXPECT_FALSE(std::filesystem::exists(mFolder));
        invalid.Add("a", "IsCheating");
        invalid.Add("b", "Unknown");
        invalid.Add("c", "IsCheating");
        invalid.Save();
        RecordData done(folder);
        done.Add("d");
        done.Save();
    }
    // The keys are grouped by reason, so "c" stands next to "a" although "b" was added between
    // them.
    EXPECT_EQ(Engine::ReadFile(mFolder / "无效关卡.json"), R"({"Datas":{"IsCheating":["a","c"],"Unknown":["b"]}})");
    EXPECT_EQ(Engine::ReadFile(mFolder / "记录关卡.json"), R"({"Keys":["d"]})");
    InvalidReshow invalid(folder);
    EXPECT_EQ(invalid.Count(), 3u);
    EXPECT_TRUE(invalid.Contains("b"));
    EXPECT_FALSE(invalid.Contains("d"));
    // A list that was cut off counts as empty and does not keep the work from starting.
    Engine::WriteFile(mFolder / "记录关卡.json", R"({"Keys":["d")");
    EXPECT_EQ(RecordData(folder).Count(), 0u);
}

}  // namespace
}  // namespace Tolvar::Eliminate

/*
 * Turns stored moves into feature files and checks what comes out. The test packs five copies of
 * one swap into a package, spoils the last, and lets the recorder read folder in and write folder
 * out. The status line and file sizes show which moves were kept.
 */
#include "autotest/features/FeatureBatchRecorder.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"
#include "replay/snapshot/LevelStateDataRecorder.h"
#include "tests/board/BoardFixture.h"

using namespace Tolvar::AutoTestNew;
using namespace Tolvar::AutoTestNew::Feature;

namespace Tolvar::Eliminate {
namespace {

struct FeatureBatch : BoardFixture {
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "features";
    // The folder has a fixed name, so files left in out would be counted by the next run.
    ~FeatureBatch() override { std::filesystem::remove_all(mFolder); }
};

TEST_F(FeatureBatch, HoldsEveryMoveThatCanBeShown) {
    constexpr size_t SizeOfMove = 7297;
    Draw({"1233", "2115"});
    Env->LogicApi->SetLevelState(LevelState::Before);
    Run(1);
    ReshowLevel::LevelStateDatasPackage package;
    ReshowLevel::LevelStateDatas& level = *package.add_levelstatedataslst();
    level.set_key("7_1_1_1");
    for (int move = 0; move < 5; ++move) {
        *level.add_levelstatedatalst() = ReshowLevel::CreateLevelStateData(
            {0, RecordableOperationDataType::Swap, PlaceOf({0, 0}), PlaceOf({1, 0})}, *Env);
    }
    level.mutable_levelstatedatalst(4)->mutable_virtualcontext()->mutable_celllst(0)->set_celltype(
        7);  // never lies on a board
    ZelFramework::Utility::RuntimeUtil::SerializePB2Local((mFolder / "in/1/a.bytes").string(), package, true);
    // Counts among the 2/2 files, yet adds no move and does not make Record fail.
    Engine::WriteFile(mFolder / "in/damaged.bytes", "no boards");

    FeatureBatchRecorder recorder({.LevelStateDataFolder = (mFolder / "in").string(),
                                   .DataSaveFolder = (mFolder / "out").string(),
                                   .DataCountInOneFile = 3});
    ASSERT_TRUE(recorder.Record(*ShippedConfigs()));
    EXPECT_EQ(recorder.StatusInfo(), "Files: 2/2 | Features: 4 | SavedFiles: 2");
    std::multiset<size_t> sizes;
    for (const auto& file : std::filesystem::directory_iterator(mFolder / "out")) {
        sizes.insert(file.file_size());
    }
    // Four moves at three to a file make one full file and one with a single move. Directory order
    // is unspecified, hence a multiset.
    EXPECT_EQ(sizes, (std::multiset<size_t>{4 + SizeOfMove, 4 + 3 * SizeOfMove}));
}

}  // namespace
}  // namespace Tolvar::Eliminate

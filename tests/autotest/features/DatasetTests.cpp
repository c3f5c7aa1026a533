/*
 * Checks how boards and moves become training data: the numbers given to flags and moves, a drawn
 * board turned into flags for each cell, and the files in which samples are stored. Dataset draws
 * boards through its base, and Look takes the features of the board drawn last. These numbers and
 * sizes are a format, so a change that breaks a test here also makes data written earlier
 * unreadable or wrong.
 */
#include "autotest/features/DatasetRecorder.h"
#include "engine/core/Files.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate::Datasets {

using namespace AutoTestNew;
using namespace AutoTestNew::FeatureConst2;
using namespace AutoTestNew::FeatureDataMgr2;

namespace {

TEST(FeatureConst2, NumbersFlagsAndMoves) {
    EXPECT_EQ(MatrixIndex::GetIndex("GoalIce_0_1"), 8);
    EXPECT_EQ(MatrixIndex::GetIndex("Camera_0_0"), 51);
    EXPECT_EQ(MatrixIndex::GetIndex("Woodbox_0_5"), -1);
    EXPECT_EQ(MatrixIndex::GetIndex({CellType::Normal, ColorType::Color6, 1}), -1);
    EXPECT_EQ(MatrixIndex::GetIndex({CellType::Mermaid, ColorType::None, 0}), 30);
    constexpr GridPosition Window = {3, 2};
    // Each number becomes a move and turns back into the same number, also with the two places
    // exchanged and with a window that doesn't start at zero.
    for (int index = 0; index <= MAX_OPERATION_INDEX; ++index) {
        const Operation move = *TransformOperationType(index, Window);
        EXPECT_EQ(TransformOperationType(move, Window), index);
        EXPECT_EQ(TransformOperationType(Operation{move.OperationType, move.Pos2, move.Pos1}, Window), index);
    }
    // Swaps along a row come first, eight to a row: 2 * 8 + 3 = 19.
    EXPECT_EQ(TransformOperationType(Operation{Type::Swap, {2, 3}, {2, 4}}, {}), 19);
    // Swaps between rows follow from 88, nine to a row: 88 + 4 * 9 + 0 = 124.
    EXPECT_EQ(TransformOperationType(Operation{Type::Swap, {4, 0}, {5, 0}}, {}), 124);
    // Double clicks follow from 178, one for each cell: 178 + 10 * 9 + 8 = 276, the last number
    // there is.
    EXPECT_EQ(TransformOperationType(Operation{Type::DoubleClick, {10, 8}, {10, 8}}, {}), 276);
    // Places that touch just at a corner can't be swapped, and a single click has no number.
    EXPECT_EQ(TransformOperationType(Operation{Type::Swap, {4, 0}, {5, 1}}, {}), -1);
    EXPECT_EQ(TransformOperationType(Operation{Type::SingleClick, {4, 0}, {4, 0}}, {}), -1);
    EXPECT_FALSE(TransformOperationType(277, {}));
}

struct Dataset : BoardFixture {
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / ("data-" + std::to_string(getpid()));
    ~Dataset() override { std::filesystem::remove_all(mFolder); }

    // Needs a board drawn before. The move is the swap of the two lowest cells in the first
    // column, which is number 88.
    FeatureData Look() {
        Env->LogicApi->SetLevelState(LevelState::Before);
        Run(1);
        return GetFeatureData(*Env, {Type::Swap, PlaceOf({0, 0}), PlaceOf({1, 0})}, "7_1");
    }
};

TEST_F(Dataset, HoldsBoardsAsFlags) {
    Goals = R"("mermaid 1")";
    Legend['w'] = "woodbox3";
    Draw({"23.w", "3225"});
    const FeatureData data = Look();
    ASSERT_TRUE(data.IsValid);
    EXPECT_EQ(data.OperationType, 88);
    const auto flagsAt = [&](GridPosition pPlace) {
        // Cells lie row by row, each with Count flags in a run: those of {1, 3} begin at (WIDTH +
        // 3) * Count.
        const auto first = data.MatrixData.begin() + (pPlace.Row * WIDTH + pPlace.Column) * MatrixIndex::Count;
        std::set<int> flags;
        for (int i = 0; i < MatrixIndex::Count; ++i) {
            if (first[i]) {
                flags.insert(i);
            }
        }
        return flags;
    };
    const int ice = 8, mermaid = 9;
    // Row 0 is the line drawn last, so its first cell is the 3. The flags 8 and 9 describe goals
    // and are repeated in each cell looked at, even in the hole.
    EXPECT_EQ(flagsAt({0, 0}), (std::set{0, 1, ice, mermaid, MatrixIndex::GetIndex("Normal_3_1")}));
    EXPECT_EQ(flagsAt({1, 3}), (std::set{0, ice, mermaid, MatrixIndex::GetIndex("Woodbox_0_3")}));
    EXPECT_EQ(flagsAt({1, 2}), (std::set{ice, mermaid})) << "a hole";

    Goals = R"("jelly1 1")";
    Draw({"2322"});
    EXPECT_FALSE(Look().IsValid) << "there is no flag for this goal";
}

TEST_F(Dataset, IsWrittenInFilesOfTheSameSize) {
    constexpr size_t SampleSize = 5197;
    {
        DatasetRecorder recorder(mFolder);
        FeatureData sample = {.IsValid = true,
                              .Key = std::string(40, 'k'),
                              .Level = 5,
                              .OperationType = 3,
                              .MatrixData = std::vector<uint8_t>(MatrixLength, 1)};
        // One sample more than a file holds, so a second file is begun.
        for (int i = 0; i <= DatasetRecorder::SAMPLES_PER_FILE; ++i) {
            recorder.AddSample(sample);
        }
        sample.IsValid = false;
        // An invalid sample is not written, or the smaller file would hold two. The recorder is
        // destroyed with this block, before the files are read.
        recorder.AddSample(sample);
    }
    std::multiset<size_t> sizes;
    for (const auto& file : std::filesystem::directory_iterator(mFolder)) {
        // A folder is listed in no fixed order, so the sizes are gathered in a sorted set that
        // also keeps equal ones.
        sizes.insert(file.file_size());
        const std::string content = *Engine::ReadFile(file.path());
        EXPECT_EQ(content.substr(0, 4), "\xDA\xDA\xDA\xDA");
        // The key starts at byte 9, and the level 5 follows its 32 characters directly.
        EXPECT_EQ(content.substr(9, 33), std::string(32, 'k').append("\5"));
    }
    // Each file has 8 bytes in front of its samples: one file holds a single sample, the other is
    // full.
    EXPECT_EQ(sizes, (std::multiset<size_t>{8 + SampleSize, 8 + DatasetRecorder::SAMPLES_PER_FILE * SampleSize}));
}

}  // namespace
}  // namespace Tolvar::Eliminate::Datasets

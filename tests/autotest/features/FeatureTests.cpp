/*
 * Checks how moves, cells and whole boards are turned into numbers. The FeatureConst tests need no
 * board: they go through the move indexes and the cell kinds. The Features tests first build a
 * board in Env; Look then plays one tick, takes a snapshot and fills mData, from which Byte and
 * Embedding read single channels. Look must therefore run before either of them.
 */
#include "autotest/features/MatrixData.h"
#include "engine/core/Files.h"
#include "replay/ATLog.h"
#include "replay/snapshot/VirtualContextCreator.h"
#include "tests/board/BoardFixture.h"

using namespace Tolvar::AutoTestNew;
using namespace Tolvar::AutoTestNew::Feature;
using enum Tolvar::Eliminate::RecordableOperationDataType;

namespace Tolvar::Eliminate {
namespace {

TEST(FeatureConst, NumbersEveryMoveOnce) {
    constexpr GridPosition Window = {3, 2};
    for (int index = 0; index <= MAX_OPERATION_INDEX; ++index) {
        EXPECT_EQ(TransformOperationType(*TransformOperationType(index, Window), Window), index);
    }
    // The numbers fit a window of 11 rows by 9 columns: {5, 4} is row 2, column 2 in it, and 2 * 8
    // + 2 = 18. The opposite swaps start after 11 * 8 = 88.
    EXPECT_EQ(TransformOperationType({Swap, {5, 4}, {5, 5}}, Window), 18);
    EXPECT_EQ(TransformOperationType({Swap, {5, 5}, {5, 4}}, Window), 88 + 18);
    // Swaps take 2 * 88 sideways and 2 * 90 upright, 356 in all; the last place adds 10 * 9 + 8 =
    // 98.
    EXPECT_EQ(TransformOperationType({DoubleClick, {13, 10}, {13, 10}}, Window), 454);
    EXPECT_EQ(TransformOperationType({Swap, {5, 4}, {6, 5}}, Window), -1);
    EXPECT_EQ(TransformOperationType({SetDDA, {5, 4}, {5, 5}}, Window), -1);
    EXPECT_FALSE(TransformOperationType(455, Window));
    EXPECT_FALSE(TransformOperationType(-1, Window));
}

TEST(FeatureConst, GivesEveryKindANumberOfItsOwn) {
    // 0 is there from the start, so a kind that yields nothing but 0 does not make the set grow.
    std::set<int> numbers = {0};
    Engine::VisitEnumerators<CellType>([&](std::string_view pName, CellType pType) {
        const size_t before = numbers.size();
        for (int color = 0; color <= static_cast<int>(ColorType::Color5); ++color) {
            numbers.insert(GetEmbeddingId(pType, static_cast<ColorType>(color)));
        }
        const bool isPiece = pType > CellType::None && pType != CellType::BombSpecial;
        EXPECT_EQ(numbers.size() > before, isPiece) << pName;
    });
    // No gaps: with 0 counted, the highest number is one less than how many there are.
    EXPECT_EQ(*numbers.rbegin(), static_cast<int>(numbers.size()) - 1);
    EXPECT_EQ(GetEmbeddingId(CellType::WoodboxColorful, ColorType::Color3), 34);
    EXPECT_EQ(GetEmbeddingId(CellType::Chain, ColorType::None), 55);
    EXPECT_EQ(GetEmbeddingId(CellType::Cloud, ColorType::None), 56);
}

/// What does not fit is in the log.
struct Features : BoardFixture {
    MatrixData mData;
    Features() {
        Engine::Folders::Get().Persistent = std::filesystem::temp_directory_path();
        ATLog::Open();
    }
    ~Features() override { ATLog::Close(); }
    bool Look() {
        Env->LogicApi->SetLevelState(LevelState::Before);
        Run(1);
        return GetData(ReshowLevel::VirtualContextCreator::Create(*Env), *ShippedConfigs(), {}, mData);
    }
    // Places lie row by row, with the channels of one place side by side. pPlace is a place in the
    // matrix and does not pass through PlaceOf.
    int Byte(GridPosition pPlace, int pChannel) const {
        return mData.Bytes[static_cast<size_t>((pPlace.Row * WIDTH + pPlace.Column) * ByteMatrixCount + pChannel)];
    }
    int Embedding(GridPosition pPlace, int pChannel) const {
        return mData.Ints[static_cast<size_t>((pPlace.Row * WIDTH + pPlace.Column) * IntMatrixCount + pChannel)];
    }
};

TEST_F(Features, SayWhatLiesWhereAndWhatHitsIt) {
    Legend['c'] = "normal4 chain1";
    Draw({"23-5.", "3215c"});
    ASSERT_TRUE(Look());
    constexpr GridPosition Piece = {0, 0}, Rocket = {1, 2}, Chained = {0, 4}, Hole = {1, 4};
    EXPECT_EQ(Byte(Piece, Color3), 255);
    EXPECT_EQ(Byte(Piece, Color1), 0);
    EXPECT_EQ(Byte(Piece, SlotMid + int{Prop}), 255);
    // Goals asks for normal1, so this 3 is no goal but the 1 at {0, 2} is.
    EXPECT_EQ(Byte(Piece, SlotMid + int{IsGoal}), 0);
    EXPECT_EQ(Byte({0, 2}, SlotMid + int{IsGoal}), 255);
    EXPECT_EQ(Embedding(Piece, EmbeddingSlotMid), 3);
    EXPECT_EQ(Byte(Rocket, SkillRow), 255);
    EXPECT_EQ(Embedding(Chained, EmbeddingSlotTop), 55);
    EXPECT_EQ(Byte(Hole, GlobalBoardShape), 0);
    EXPECT_EQ(Byte(Hole, GlobalMoves), 255);
}

TEST_F(Features, AreThereForEveryLevel) {
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.is_regular_file()) {
            SCOPED_TRACE(file.path().stem().string());
            // Look works on Env, so each level gets a new board there.
            Env = MakeBoard(ShippedSettings(), ShippedConfigs());
            Env->AllowHint = true;
            InitLogicData(*Env, ShippedLevel(file.path().stem().string()));
            EXPECT_TRUE(Look());
        }
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate

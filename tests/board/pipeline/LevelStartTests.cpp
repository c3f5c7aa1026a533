/*
 * Tests how a level gets from stored bytes to a board ready for play: finding and caching the
 * file, choosing the seed and colouring the random pieces. Files live in memory in mFiles, where
 * AddFile puts levels written as text, and the loader that SetUp builds reaches them through
 * callbacks. Colors prepares the first level with a given seed and returns its colours as text, so
 * most rules about colouring can be checked on a string.
 */
#include "board/pipeline/ColorMap.h"
#include "board/pipeline/LevelDataMgr.h"
#include "board/pipeline/LevelResConfigUtil.h"
#include "board/pipeline/LevelResData.pb.h"
#include "board/pipeline/LevelText.h"
#include "engine/core/Clock.h"
#include "tools/ShippedTables.h"

#include <gmock/gmock.h>

using testing::Pair;
using ZelFramework::Utility::RuntimeUtil::SerializePB;

namespace Tolvar::Eliminate {
namespace {

class LevelStart : public testing::Test {
protected:
    // Declared ahead of mLevels, which is built from it, because members are destroyed in reverse
    // order; the same holds for mFiles and the loader that reads it.
    const std::unique_ptr<ZelFramework::Core::SchemeMgr> mTables = SchemeTables().Load();
    std::map<std::string, std::string> mFiles;
    int mLoads = 0;
    std::unique_ptr<LevelDataLoader> mLoader;
    std::unique_ptr<LevelDataMgr> mLevels;
    std::string mTip;

    void SetUp() override {
        // The last callback shifts level numbers by 50: level 1 is read from level_001_051.bytes
        // and level 900 from level_001_950.bytes. The first one counts its calls, which shows
        // whether the cache was used.
        mLoader = std::make_unique<LevelDataLoader>(
            LevelDataLoader::Source{[this](const std::string& pAddress) {
                                        ++mLoads;
                                        const auto file = mFiles.find(pAddress);
                                        return file == mFiles.end() ? std::nullopt : std::optional(file->second);
                                    },
                                    [this](const std::string& pAddress) { return mFiles.contains(pAddress); },
                                    [](int pLevel) { return pLevel + 50; }},
            *ShippedConfigs());
        // The first callback supplies the seed that Reshow takes over, and the second catches the
        // message meant for the player.
        mLevels = std::make_unique<LevelDataMgr>(
            *mLoader, *mTables,
            LevelDataMgr::Game{[] { return 77; }, [this](const std::string& pText) { mTip = pText; }});
        mLevels->LevelMode = ELevelMode::Normal;
    }

    // Puts the given members and rows into a level with nine moves and one goal, and stores it
    // serialized, so the loader has to decode it. Quotes around the rows are the caller's part.
    void AddFile(const std::string& pAddress, const std::string& pMembers, const std::string& pBoard) {
        const auto level = ParseLevelText(
            R"({"goals": ["normal1 9"], "moves": 9, )" + pMembers + R"(, "board": [)" + pBoard + "]}", pAddress,
            *mTables->GetScheme<ZelFramework::Scheme::CellScheme>(ZelFramework::HEnum::SchemeType::Cell));
        mFiles["Assets/GameData/LevelMaps/" + pAddress] = SerializePB(level, true);
    }

    /// The colours of the first level, row by row from the top; "-" for other cells and "." for none.
    std::string Colors(int pSeed) {
        // A copy, so the seed set here does not reach the level in the cache.
        LevelData level = *mLoader->GetLevelDataFromCache(1, ELevelMode::Normal);
        level.RandSeed = pSeed;
        EcsEnv env;
        PrepareLevelData(env, level);
        mDraws = env.UseRandCount_InitColor;
        std::string colors;
        for (const BoardData& board : env.CurLevelData->BoardDatas) {
            // Row 0 is at the bottom, so counting down gives the rows in the order they are drawn.
            for (int row = board.RowMaxIndex; row >= 0; --row) {
                for (int column = 0; column <= board.ColMaxIndex; ++column) {
                    const int mid = board.GridDatas.At({row, column}).Mid;
                    // Plain pieces have ids that begin with 101, followed by two digits for the
                    // colour: 1010101 / 10000 is 101, and 1010101 % 10000 / 100 is 1. A box such
                    // as 1090002 gives 109 and becomes "-".
                    colors += mid <= 0 ? '.' : mid / 10000 == 101 ? static_cast<char>('0' + mid % 10000 / 100) : '-';
                }
                colors += '/';
            }
        }
        return colors;
    }
    int mDraws = 0;
};

TEST_F(LevelStart, PiecesGetColoursThatMatchNowhere) {
    std::string rows;
    for (int i = 0; i < 9; ++i) {
        rows += std::string(i ? "," : "") + R"("*********")";
    }
    AddFile("level_001_051.bytes", R"("colors": 3)", rows);
    for (int seed = 1; seed <= 200; ++seed) {
        const std::string colors = Colors(seed);
        // Each row is nine colours and a slash, hence ten characters to a row.
        const auto at = [&](int pRow, int pColumn) { return colors[static_cast<size_t>(pRow * 10 + pColumn)]; };
        for (int row = 0; row < 9; ++row) {
            for (int column = 0; column < 9; ++column) {
                const char color = at(row, column);
                ASSERT_TRUE(color >= '1' && color <= '3') << colors;
                // Looking right and down is enough, as every grid has its turn as the first of a
                // line or the corner of a square. The limits keep the last piece looked at inside
                // the board: column 6 reaches column 8.
                const bool line = column < 7 && at(row, column + 1) == color && at(row, column + 2) == color;
                const bool tower = row < 7 && at(row + 1, column) == color && at(row + 2, column) == color;
                const bool square = column < 8 && row < 8 && at(row, column + 1) == color &&
                                    at(row + 1, column) == color && at(row + 1, column + 1) == color;
                ASSERT_FALSE(line || tower || square) << seed << " " << colors;
            }
        }
        ASSERT_EQ(colors, Colors(seed));
    }
}

TEST_F(LevelStart, NeighboursExcludeTheirColour) {
    // Two colours and fixed neighbours leave one choice for the random piece in the middle.
    for (const char* rows :
         {R"(".....", "11*..", ".....")", R"(".....", ".1*1.", ".....")", R"(".....", "..*11", ".....")",
          R"("..1..", "..1..", "..*..")", R"("..1..", "..*..", "..1..")", R"("..*..", "..1..", "..1..")",
          R"(".11..", ".1*..", ".....")", R"("..11.", "..*1.", ".....")", R"(".....", ".1*..", ".11..")",
          R"(".....", "..*1.", "..11.")"}) {
        // A fresh loader for each drawing, since the address stays the same and the level cached
        // for the last one would be returned again.
        SetUp();
        AddFile("level_001_051.bytes", R"("colors": 2, "legend": {"1": "normal1"})", rows);
        for (int seed = 1; seed < 20; ++seed) {
            // The other grids are 1s or holes, so a 2 anywhere in the string can only be the
            // random piece.
            EXPECT_THAT(Colors(seed), testing::HasSubstr("2")) << rows;
        }
    }
}

TEST_F(LevelStart, AGroupSharesAColour) {
    AddFile("level_001_051.bytes",
            R"~("colors": 6, "refill": ["normal1 1", "normal2 1", "normal3 1", "normal4 1", "normal5 1"],
            "legend": {"a": "any(1)", "b": "any(2)", "x": "any(5)", "#": "woodbox1"})~",
            R"("ab#ab", "ba#ba", "x...#")");
    for (int seed = 1; seed < 50; ++seed) {
        const std::string colors = Colors(seed);
        const std::string a(1, colors[0]);
        const std::string b(1, colors[1]);
        EXPECT_NE(a, b);
        EXPECT_THAT(colors, testing::StartsWith(a + b + "-" + a + b + "/" + b + a + "-" + b + a + "/"));
        // Five characters and a slash to a row put x, the first piece of the third row, at index
        // 12. The upper limit is 5 although the level has six colours, because the refill lists
        // just five.
        EXPECT_THAT(colors[12], testing::AllOf(testing::Ge('1'), testing::Le('5')));  // no such group: any colour
    }
}

TEST_F(LevelStart, WhereNothingFitsAPieceStillHasAColour) {
    AddFile("level_001_051.bytes", R"("colors": 1)", R"("****")");
    // Any filling lines up four here, so the rule against matches has to give way and no place may
    // stay without a colour.
    EXPECT_EQ(Colors(3), "1111/");
}

TEST_F(LevelStart, FixedPiecesTakeNoDraws) {
    AddFile("level_001_051.bytes", R"("colors": 2, "legend": {"1": "normal1", "2": "normal2"})", R"("12")");
    EXPECT_EQ(Colors(3), "12/");
    // A draw for a fixed piece would shift the random numbers that later pieces get from the same
    // seed.
    EXPECT_EQ(mDraws, 0);
}

TEST_F(LevelStart, SeedsBelongToThePlay) {
    Engine::Clock::StartFixed();
    Engine::Clock::Tick(100);  // seeds come from the time: a program that has just begun has few
    AddFile("level_001_051.bytes", R"("colors": 3)", R"("***")");
    AddFile("TopLevels/level_002_001.bytes", R"("colors": 4)", R"("***")");
    const auto seed = [&](LevelProcessMode pMode) { return mLevels->GetLevelData(1, pMode)->RandSeed; };
    using enum LevelProcessMode;

    mLevels->EnableCache = true;
    const int first = seed(FirstIn);
    EXPECT_EQ(seed(SecondIn), first);
    // Reshow takes the seed from the game's callback and stores it, so the FirstIn that follows
    // returns 77 as well. Replay stores its new seed in the same way.
    EXPECT_EQ(seed(Reshow), 77);
    EXPECT_EQ(seed(FirstIn), 77);
    const int replayed = seed(Replay);
    EXPECT_NE(replayed, 77);
    EXPECT_EQ(seed(FirstIn), replayed);
    // Six requests, one read: the seed changes without loading the file again.
    EXPECT_EQ(mLoads, 1);

    // This mode has its own folder and no shift by 50, so level 1 is level_002_001.bytes here.
    mLevels->LevelMode = ELevelMode::TopLevels;
    EXPECT_EQ(mLevels->GetLevelData(1, FirstIn)->ColorCount, 4);
}

TEST_F(LevelStart, ALevelThatIsMissingOrDamagedIsNone) {
    EXPECT_EQ(mLevels->GetLevelData(2, LevelProcessMode::FirstIn), nullptr);
    EXPECT_FALSE(mLevels->IsValidLevel(2));
    EXPECT_EQ(mTip, "2 is invalid level !  ");

    AddFile("level_001_052.bytes", R"("colors": 3)", R"("***")");
    EXPECT_TRUE(mLevels->IsValidLevel(2));
    std::string& file = mFiles["Assets/GameData/LevelMaps/level_001_052.bytes"];
    const std::string whole = file;
    // Half a message cannot be decoded, which has to end in no level and not in a partly filled
    // one.
    file.resize(file.size() / 2);
    EXPECT_EQ(mLevels->GetLevelData(2, LevelProcessMode::FirstIn), nullptr);
    // The loader falls back on the address with a leading @ when the plain one holds nothing it
    // can decode.
    mFiles["@Assets/GameData/LevelMaps/level_001_052.bytes"] = whole;  // the one that ships
    EXPECT_NE(mLevels->GetLevelData(2, LevelProcessMode::FirstIn), nullptr);

    AddFile("level_001_950.bytes", R"("colors": 3)", R"("***")");
    // The file for level 900 is there, so it is the limit on level numbers that refuses it until
    // the switch lifts that limit.
    EXPECT_FALSE(mLevels->IsValidLevel(900));
    mLevels->IsUnlimitedMaxLevel = true;
    EXPECT_TRUE(mLevels->IsValidLevel(900));
    EXPECT_EQ(mLevels->GetMinExistLevel(), 2);
}

TEST_F(LevelStart, PoolListsKeepTheirOrder) {
    Files::LevelSpecialResData list;
    // 20100 comes twice. The later count, 9, replaces 5, but the entry keeps its first place,
    // ahead of 10100.
    for (const auto& [pool, count] : {std::pair(20100, 5), {10100, 7}, {20100, 9}}) {
        auto& entry = *list.add_viewdata();
        entry.set_key(pool);
        entry.set_value(count);
    }
    mFiles["Assets/GameData/LevelMaps/ResConfig/SpecialResConfig_054.bytes"] = SerializePB(list, true);

    const LevelResConfigUtil lists(*mLoader);
    EXPECT_EQ(lists.GetCommonResData(), nullptr);
    const auto views = lists.GetSpecialResData(4, ELevelMode::Normal)->ViewData;
    EXPECT_THAT(std::vector(views.begin(), views.end()), testing::ElementsAre(Pair(20100, 9), Pair(10100, 7)));
    EXPECT_FALSE(lists.GetSpecialResData(4, ELevelMode::TopLevels));
}

}  // namespace
}  // namespace Tolvar::Eliminate

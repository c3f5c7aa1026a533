#include "config/LevelTables.h"
#include "config/tables/Board.h"
#include "config/tables/Levels.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <set>

using namespace ZelFramework::Scheme;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::HEnum::SchemeType;

namespace {

class ShippedTables : public testing::Test {
protected:
    SchemeMgr mTables{ZelFramework::Core::TableSources("assets"), false};

    void SetUp() override {
        const Engine::LogLines errors(Engine::LogLevel::Error);
        mTables.Init();
        ASSERT_THAT(errors, testing::IsEmpty());
    }

    template <class Row>
    void CheckTopLevels(const RowList<Row>& pRows) {
        std::set<int> editorIds;
        std::map<int, int> groups;
        for (const Row& row : pRows) {
            EXPECT_TRUE(editorIds.insert(row.EditorId).second) << row.EditorId;
            ++groups[row.GroupId];
        }
        EXPECT_THAT(groups, testing::Each(testing::Pair(testing::_, 15)));
    }
};

TEST_F(ShippedTables, CellsHaveTheirIdAndAGoalThatExists) {
    const auto& cells = mTables.GetScheme<CellScheme>(SchemeType::Cell)->CellList;
    std::set<int> ids;
    for (const CellItem& cell : cells) {
        EXPECT_EQ(cell.Id, 1000000 + cell.CellType * 10000 + cell.CellColor * 100 + cell.Hp);
        EXPECT_TRUE(ids.insert(cell.Id).second) << cell.Id;
        EXPECT_EQ(cell.EliminateReason.empty(), cell.IsBigCell) << cell.Id;
    }
    for (const CellItem& cell : cells)
        EXPECT_TRUE(ids.contains(cell.GoalId)) << cell.Id;
}

TEST_F(ShippedTables, RowsThatAreReadByPositionAreThere) {
    const auto& settings =
        mTables.GetScheme<GlobalConfigDataScheme>(SchemeType::GlobalConfigData)->GlobalConfigDataList;
    ASSERT_GE(settings.size(), 86u);
    const auto levels = SchemeMgr::Trans2ArrayT<int>(settings[14].ArrayIntVal);
    const auto& table = mTables.GetScheme<Level1Scheme>(SchemeType::Level1)->Level1List;
    EXPECT_THAT(levels, testing::ElementsAre(1, table.size()));
    EXPECT_GT(settings[15].IntVal, 0);
    EXPECT_EQ(SchemeMgr::Trans2ArrayT<int>(settings[16].ArrayIntVal).size(), 4u);

    const auto& scenes = mTables.GetScheme<LevelSceneScheme>(SchemeType::LevelScene)->LevelSceneList;
    for (const Level1Item& level : table)
        EXPECT_LE(std::stoul(std::string(level.LevelScene)), scenes.size());
    CheckTopLevels(mTables.GetScheme<TopLevel1Scheme>(SchemeType::TopLevel1)->TopLevel1List);
    CheckTopLevels(mTables.GetScheme<TopLevel4Scheme>(SchemeType::TopLevel4)->TopLevel4List);
}

}  // namespace

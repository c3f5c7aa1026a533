/*
 * Checks the tables that ship with the game for things the loader does not promise: ids that
 * follow their formula, rows that are found by position, references that lead somewhere and
 * buildings that do not overlap. The first group loads the tables through the manager and reads
 * typed rows. The second reads the raw JSON, where unknown keys and columns that hold several
 * numbers in one text can still be seen.
 */
#include "config/LevelTables.h"
#include "config/tables/Board.h"
#include "config/tables/Levels.h"
#include "engine/core/Files.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <set>

using namespace ZelFramework::Scheme;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::HEnum::SchemeType;

namespace {

class ShippedTables : public testing::Test {
protected:
    SchemeMgr mTables{ZelFramework::Core::TableSources("assets"), false};

    void SetUp() override {
        // Has to listen before Init(), so that errors logged while the tables load fail the test.
        const Engine::LogLines errors(Engine::LogLevel::Error);
        mTables.Init();
        ASSERT_THAT(errors, testing::IsEmpty());
    }

    // An editor id may appear once in a table, and every group must have exactly 15 rows.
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
        // Type 12, colour 3 and 1 hit point give 1120301. Colour and hit points have two digits
        // each, so a value of 100 or more would run into the next part.
        EXPECT_EQ(cell.Id, 1000000 + cell.CellType * 10000 + cell.CellColor * 100 + cell.Hp);
        EXPECT_TRUE(ids.insert(cell.Id).second) << cell.Id;
        // Big cells have no reasons for elimination, and all others must have some.
        EXPECT_EQ(cell.EliminateReason.empty(), cell.IsBigCell) << cell.Id;
    }
    // A second pass, because a goal may be a cell that comes later in the table.
    for (const CellItem& cell : cells)
        EXPECT_TRUE(ids.contains(cell.GoalId)) << cell.Id;
}

TEST_F(ShippedTables, RowsThatAreReadByPositionAreThere) {
    const auto& settings =
        mTables.GetScheme<GlobalConfigDataScheme>(SchemeType::GlobalConfigData)->GlobalConfigDataList;
    // Stops here if rows are missing, as the lines below read by index without a check.
    ASSERT_GE(settings.size(), 86u);
    const auto levels = SchemeMgr::Trans2ArrayT<int>(settings[14].ArrayIntVal);
    const auto& table = mTables.GetScheme<Level1Scheme>(SchemeType::Level1)->Level1List;
    // This row holds the first and the last level, so it must be changed whenever levels are added
    // or removed.
    EXPECT_THAT(levels, testing::ElementsAre(1, table.size()));
    EXPECT_GT(settings[15].IntVal, 0);
    EXPECT_EQ(SchemeMgr::Trans2ArrayT<int>(settings[16].ArrayIntVal).size(), 4u);

    const auto& scenes = mTables.GetScheme<LevelSceneScheme>(SchemeType::LevelScene)->LevelSceneList;
    // The scene is a number written as text. One that is not a number throws and fails the test as
    // well.
    for (const Level1Item& level : table)
        EXPECT_LE(std::stoul(std::string(level.LevelScene)), scenes.size());
    CheckTopLevels(mTables.GetScheme<TopLevel1Scheme>(SchemeType::TopLevel1)->TopLevel1List);
    CheckTopLevels(mTables.GetScheme<TopLevel4Scheme>(SchemeType::TopLevel4)->TopLevel4List);
}

/// The rows of a table as its file has them, or the texts of all languages by their terms.
nlohmann::json Read(const std::string& pFile) {
    // A missing file or broken JSON throws and so fails the test; comments in the JSON are
    // skipped.
    return nlohmann::json::parse(Engine::ReadFile(pFile).value(), nullptr, true, true);
}
nlohmann::json RowsOf(const std::string& pTable) {
    return Read("assets/GameData/Scheme/Json/" + pTable + ".json").at(pTable + "List");
}

TEST(ShippedRows, HaveNoOtherKeysThanColumns) {
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/Scheme/Json")) {
        const std::string name = file.path().stem().string();
        const TableType* type = TableType::Find(name);
        // Must stop the test, since the type is used for each row below.
        ASSERT_TRUE(type) << name;
        for (const auto& row : RowsOf(name)) {
            for (const auto& [key, value] : row.items()) {
                EXPECT_TRUE(type->FindColumn(key)) << name << "." << key;
            }
        }
    }
}

TEST(ShippedRows, PutBuildingsOnFreeLandOfTheirOwn) {
    std::map<std::string, std::vector<std::string>> lands;
    for (const auto& building : RowsOf("Building")) {
        // Each land is read once and then kept with the buildings marked on it, so later buildings
        // are tested against earlier ones.
        std::vector<std::string>& land = lands[building.at("Land").dump()];
        if (land.empty()) {
            std::ifstream file("assets/GameData/Lands/" + building.at("Land").dump() + ".txt");
            // Reads word by word, which gives one string for each line as long as the lines hold
            // no blanks.
            land.assign(std::istream_iterator<std::string>(file), {});
        }
        const auto middle = SchemeMgr::Trans2ArrayT<int>(building.at("CellPoint").get<std::string>());
        const int side = building.at("Scope");
        const std::string cells = building.at("DoneCells");
        EXPECT_THAT(middle, testing::AllOf(testing::SizeIs(2),
                                           testing::Each(testing::Truly([](int pCell) { return pCell % 2 == 0; }))))
            << building;
        // The loop below indexes the text by the side length, so a wrong size has to end the test
        // first.
        ASSERT_EQ(cells.size(), static_cast<size_t>(side * side)) << building;
        std::set<char> ground;
        for (int i = 0; i < side * side; ++i) {
            if (cells[static_cast<size_t>(i)] == '1') {
                // Finds the cell from the middle, row first. With side 4, middle (10, 20) and i =
                // 5 it is row 19, column 9. A place outside the land throws, a negative one too,
                // as it turns into a huge index.
                char& cell = land.at(static_cast<size_t>(middle[1] - side / 2 + i / side))
                                 .at(static_cast<size_t>(middle[0] - side / 2 + i % side));
                // Marks the cell as built on and keeps what was there. If another building took it
                // before, that is a 'B', which the check below does not allow.
                ground.insert(std::exchange(cell, 'B'));
            }
        }
        EXPECT_THAT(ground, testing::IsSubsetOf({',', '.'})) << building << "\nB is another building";
    }
}

TEST(ShippedRows, NameOnlyRowsAndTermsThatExist) {
    nlohmann::json terms = Read("assets/Terms/interface.json");
    terms.update(Read("assets/Terms/world.json"));
    // In both patterns the number is the second group, so one loop serves them. Here "first" finds
    // 5 and 3002, while "all" finds 5, 50, 3002 and 1. A lone 0 is never matched and so can stand
    // for no reference.
    const std::regex all("()([1-9]\\d*)"), first("(^|\\|)([1-9]\\d*)");  // of "5;50;0;0|3002;1;0;0" the items
    const struct {
        const char *Table, *Column, *Target;
        const std::regex& Names;
    } references[] = {
        {"ActivityNew", "ExtraArgs", "Cell", all},
        {"ActivityNew", "RankingReward", "Reward", all},
        {"ActivityNew", "StageReward", "Reward", all},
        {"Area", "Land", "Land", all},
        {"AutoTestScore", "Id", "Cell", all},
        {"Building", "Area", "Area", all},
        {"Building", "AssetID", "MetaAsset", all},
        {"Building", "Land", "Land", all},
        {"Building", "Reward", "GlobalDecoration", all},
        {"CoinPusherStageConfig", "Reward", "Reward", all},
        {"GlobalDecoration", "AssetID", "MetaAsset", all},
        {"Goods", "Items", "Item", first},
        {"Land", "AreaContain", "Area", all},
        {"Land", "VisitorList", "Vistor", all},
        {"Reward", "CommonItem", "Item", first},
        {"RewardMultiplier", "Multipliers", "Item", first},
        {"StarLeveUp", "LandID", "Land", all},
        {"Terrain", "UnlockAreaId", "Area", all},
        {"Terrain", "UnlockBuildId", "Building", all},
        {"WorldBox", "LandId", "Land", all},
        {"WorldBox", "RewardId", "Reward", all},
    };
    for (const auto& [table, column, target, names] : references) {
        std::set<std::string> known;
        for (const auto& row : RowsOf(target)) {
            // Ids are compared as text, in the same digits that the patterns find.
            known.insert(row.at("Id").dump());
        }
        for (const auto& row : RowsOf(table)) {
            // A column that a row lacks reads as empty and names nothing. Plain numbers are turned
            // into text, so both forms go through the same search.
            const nlohmann::json value = row.value(column, nlohmann::json(""));
            const std::string text = value.is_string() ? value.get<std::string>() : value.dump();
            for (std::sregex_iterator name(text.begin(), text.end(), names), end; name != end; ++name) {
                EXPECT_TRUE(known.contains((*name)[2])) << table << "." << column << ": " << text;
                // Items need a name to show as well: item 3002 requires the term "Item3002".
                EXPECT_TRUE(target != std::string("Item") || terms.contains("Item" + name->str(2))) << text;
            }
        }
    }

    const struct {
        const char *Table, *Column;
        std::vector<std::string> Endings;
    } named[] = {{"ActivityNew", "ActivityName", {"", "Short", "About"}},
                 {"Building", "Name", {""}},
                 {"GlobalDecoration", "Name", {""}},
                 {"Goods", "Desc", {""}},
                 {"Land", "Name", {""}}};
    // Each ending is added to the name in the row, so an activity needs three terms: the name
    // itself and the name with "Short" and with "About". Here a missing column throws, unlike
    // above.
    for (const auto& [table, column, endings] : named) {
        for (const auto& row : RowsOf(table)) {
            for (const std::string& ending : endings) {
                EXPECT_TRUE(terms.contains(row.at(column).get<std::string>() + ending)) << table << ": " << row;
            }
        }
    }
}

}  // namespace

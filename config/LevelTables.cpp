/*
 * Builds the JSON level tables out of the one list in Levels.json. LevelTables makes a row for
 * each level, copies rows into the rounds, mirrors and renumbers them, and has ToTable cut both
 * sets down to the columns that each table declares. TableSources does this once, up front, then
 * answers from the results and goes to the disk for other keys. A damaged list or an unreadable
 * drawing therefore throws before there is a loader.
 */
#include "config/LevelTables.h"

#include "engine/core/Files.h"
#include "framework/util/Format.h"

#include <nlohmann/json.hpp>

#include <cmath>

using ZelFramework::Scheme::ColumnType;
using ZelFramework::Scheme::TableType;
using Json = nlohmann::ordered_json;

namespace ZelFramework::Core {

namespace {

constexpr size_t RoundsInGroup = 15, LevelsInScene = 5, Scenes = 4;
constexpr int RoundWins = 85;  // of a hundred wins of the level

/// What a level that adjusts itself aims at, from the difficulty's easiest index to the hardest.
constexpr std::pair<const char*, double> MovesLeft[] = {
    {"DDAStepD2", 0.5}, {"DDAStepD1", 0.375}, {"DDAStep", 0.17}, {"DDAStepI1", 0.08}, {"DDAStepI2", 0}};

struct LevelList {
    std::vector<LevelRow> Levels;
    void Describe(Engine::Fields& pFields) { pFields("levels", Levels); }
};

// Throws where the loader in TableSources would pass on nothing, since the tables cannot be made
// without these files.
std::string Read(const std::filesystem::path& pFile) {
    auto text = Engine::ReadFile(pFile);
    return text ? *std::move(text) : throw std::runtime_error("cannot read " + pFile.string());
}

int ReadMoves(const std::filesystem::path& pAssets, int pFile) {
    const std::string name = Format("GameData/LevelMaps/level_001_{0:000}.json", pFile);
    return Json::parse(Read(pAssets / name)).at("moves");
}

/// What pRows leave out is 0, false or empty.
std::string ToTable(const std::string& pName, const std::vector<Json>& pRows) {
    // pName has to be the name of a declared table.
    const TableType& type = *TableType::Find(pName);
    Json list = Json::array();
    for (const Json& values : pRows) {
        Json& row = list.emplace_back();
        for (const auto& column : type.Columns()) {
            const std::string key(column.Name);
            const Json nothing = column.Type == ColumnType::Text   ? Json("")
                                 : column.Type == ColumnType::Bool ? Json(false)
                                                                   : Json(0);
            // Goes by the columns of the type, so a key that is no column is dropped silently.
            row[key] = values.value(key, nothing);
        }
    }
    return Json{{type.ListName(), list}}.dump();
}

}  // namespace

void LevelRow::Describe(Engine::Fields& pFields) {
    pFields("file", File);
    pFields("wins", Wins);
    pFields("round", Round);
    pFields("adjusts", Adjusts);
    // With files below 1000, a level and its mirrored copy, such as 33 and 1033, never share a
    // number.
    pFields.Check(File > 0 && File < MirroredLevels && Wins > 0 && Wins <= 100, "needs a file, and wins from 1 to 100");
}

std::vector<LevelRow> ReadLevelList(const std::filesystem::path& pAssets) {
    const std::filesystem::path file = pAssets / "GameData/Levels.json";
    return Engine::DataFile(Read(file), file.string()).Root().As<LevelList>().Levels;
}

std::map<std::string, std::string> LevelTables(const std::filesystem::path& pAssets) {
    const std::vector<LevelRow> all = ReadLevelList(pAssets);
    std::vector<Json> levels, rounds;
    for (size_t i = 0; i < all.size(); ++i) {
        const LevelRow& level = all[i];
        // For 88 wins at i = 6, Hard() is 1, so Award is 0, CoinExpectation 60 and PassRate 8800.
        // LevelScene is 6 / 5 % 4 + 1 = 2; the scenes start again after 20 levels.
        Json row = {{"Id", i + 1},
                    {"Designer", 1},
                    {"Name", "Level " + std::to_string(i + 1)},
                    {"EditorId", level.File},
                    {"Hard", level.Hard()},
                    {"EnableDDA", level.Adjusts},
                    {"Award", level.Hard() > 1 ? 1 : 0},
                    {"LevelScene", std::to_string(i / LevelsInScene % Scenes + 1)},
                    {"IsBackToHallAfterLevelSuccess", true},
                    {"ChargeScoreMultiple", 10},
                    {"PassRate", level.Wins * 100},
                    {"CoinExpectation", 40 + 20 * level.Hard()}};
        if (level.Adjusts) {
            for (const auto& [column, share] : MovesLeft) {
                // Of 20 moves, the shares give 10, 8, 3, 2 and 0.
                row[column] = std::lrint(share * ReadMoves(pAssets, level.File));
            }
        }
        levels.push_back(row);
        // Skips the first levels that would not fill a group: of 200, 200 % 15 = 5 are left out
        // and 195 make 13 groups.
        if (i >= all.size() % RoundsInGroup) {
            // Changes the row only after its copy went into levels, which keeps 8800 where the
            // round gets 7480.
            row.update({{"EnableDDA", false}, {"PassRate", level.Wins * RoundWins}});
            rounds.push_back(row);
        }
    }
    // The count is taken first because the list grows in the loop. Mirrored rows follow all plain
    // ones, so 195 become 390.
    for (size_t i = 0, count = rounds.size(); i < count; ++i) {
        Json mirrored = rounds[i];
        mirrored["EditorId"] = mirrored["EditorId"].get<int>() + MirroredLevels;
        rounds.push_back(mirrored);
    }
    // Numbers can be given only now that the order is final: index 14 is still in group 1, index
    // 15 opens group 2.
    for (size_t i = 0; i < rounds.size(); ++i) {
        rounds[i].update({{"Id", i + 1}, {"GroupId", i / RoundsInGroup + 1}});
    }
    std::string groups = "1";
    for (size_t group = 2; group <= rounds.size() / RoundsInGroup; ++group) {
        groups += "|" + std::to_string(group);
    }

    Json settings = Json::parse(Read(pAssets / "GameData/Scheme/Json/GlobalConfigData.json"));
    for (Json& setting : settings["GlobalConfigDataList"]) {
        if (setting["Name"] == "LevelRange") {
            setting["ArrayIntVal"] = "1," + std::to_string(all.size());
        }
    }
    std::map<std::string, std::string> tables = {
        {"GlobalConfigData", settings.dump()},
        {"TopLevelSetting", ToTable("TopLevelSetting", {{{"Id", 1}, {"Periods", 7}, {"GroupSequence", groups}}})}};
    for (const char* testGroup : {"1", "2", "3", "4"}) {
        for (const auto& [name, rows] : {std::pair("Level", &levels), std::pair("TopLevel", &rounds)}) {
            tables[std::string(name) + testGroup] = ToTable(std::string(name) + testGroup, *rows);
        }
    }
    return tables;
}

SchemeMgr::Loader TableSources(const std::filesystem::path& pAssets) {
    return [pAssets, made = LevelTables(pAssets)](const std::string& pKey) -> std::optional<std::string> {
        // "Assets/GameData/Scheme/Json/Level1.json" has the stem Level1, so a made table goes
        // before a file of that name. Other keys must begin with "Assets/", which is cut off.
        const auto table = made.find(std::filesystem::path(pKey).stem());
        return table != made.end() ? table->second
                                   : Engine::ReadFile(pAssets / pKey.substr(std::string_view("Assets/").size()));
    };
}

}  // namespace ZelFramework::Core

/*
 * Compares board records saved on disk, to find where two runs part. A record is read, unpacked if
 * need be and parsed; its entities become map keys by the dumped text of their states, and each
 * map is searched for the keys of the other. Errors in reading and parsing travel as exceptions to
 * CompareDataStates or DecompressedDataStates, which log them and return false. CompareRuns
 * repeats the comparison over the ticks found in both folders.
 */
#include "replay/states/DataStateRecordHelper.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "framework/util/Format.h"
#include "framework/util/RuntimeUtil.h"

#include <nlohmann/json.hpp>

#include <map>
#include <set>

namespace RuntimeUtil = ZelFramework::Utility::RuntimeUtil;
using Engine::Log;
using nlohmann::json;
using ZelFramework::Format;

namespace Tolvar::DataStateRecordHelper {

std::string Record::GetDataStatesPath() const {
    // Level 12, key 9_5_30 and tick 31 give DataStates/12/9_5_30/31.bytes, or 31.json for a plain
    // record. DataStateRecorderMgr builds this path on its own, so the two must change together.
    return (Engine::Folders::Get().Persistent / "DataStates" / std::to_string(LevelId) / Key /
            (std::to_string(Tick) + (IsCompressed ? ".bytes" : ".json")))
        .string();
}

namespace {

/// Throws what is wrong with the file, in the name of the function that wants it.
std::string Load(const Record& pRecord, const char* pFunction) {
    const std::string path = pRecord.GetDataStatesPath();
    const std::optional<std::string> content = Engine::ReadFile(path);
    if (!content) {
        throw std::runtime_error(std::string(pFunction) + " error! path: " + path);
    }
    return pRecord.IsCompressed ? RuntimeUtil::DecompressByZlib(*content) : *content;
}

std::string ToString(const json& pEntity) {
    std::string text = Format("EntityIndex:{0}\n", pEntity.at("EntityIndex").get<int>());
    for (const json& item : pEntity.at("States")) {
        text += Format("Name:{0}, Data:{1}, Type:{2}\n", item.at("Name").get<std::string>(),
                       item.at("Data").get<std::string>(), item.at("Type").get<std::string>());
    }
    return text;
}

// Serves the log alone; the matching compares the whole text, so a collision cannot make two
// entities match.
size_t GetHash(const std::string& pContent) {
    return std::hash<std::string>()(pContent);
}

/// Entities by what they consist of.
std::map<std::string, const json*> GetEntityStates(const json& pRecord) {
    // The pointers lead into pRecord, which must outlive the map.
    std::map<std::string, const json*> states;
    for (const json& entity : pRecord.at("Content")) {
        const json& items = entity.at("States");
        // Entities with equal states share one key, held by the first of them; a later one is
        // logged unless it has no states.
        const auto [state, isNew] = states.emplace(items.dump(), &entity);
        if (!isNew && !items.empty()) {
            Log::Error(Format("重复的hash:{0}, EntityState:{1}", GetHash(state->first), ToString(entity)));
        }
    }
    return states;
}

bool Compare(const json& pFirst, const json& pSecond) {
    for (const char* number : {"Tick", "RandomSeed", "RandomLastIndex"}) {
        if (pFirst.at(number) != pSecond.at(number)) {
            return false;
        }
    }
    const auto first = GetEntityStates(pFirst), second = GetEntityStates(pSecond);
    const auto areAllIn = [](const auto& pStates, const auto& pOther, const char* pOtherName) {
        bool areAll = true;
        for (const auto& [content, entity] : pStates) {
            if (!pOther.contains(content)) {
                areAll = false;
                Log::Error(
                    Format("{0}中不存在的hash:{1}, EntityState:{2}", pOtherName, GetHash(content), ToString(*entity)));
            }
        }
        return areAll;
    };
    // Runs ahead of the return, because && would skip the second search and its log entries once
    // the first had failed.
    const bool isNothingMissing = areAllIn(first, second, "2");
    return areAllIn(second, first, "1") && isNothingMissing;
}

}  // namespace

bool CompareDataStates(const Record& pFirst, const Record& pSecond) {
    bool areEqual = false;
    try {
        // A missing file, broken text or an absent field throws, which leaves areEqual false.
        areEqual = Compare(json::parse(Load(pFirst, "LoadDataStates")), json::parse(Load(pSecond, "LoadDataStates")));
    } catch (const std::exception& error) {
        Log::Error(error.what());
    }
    Log::Info(areEqual ? "一致" : "不一致");
    return areEqual;
}

// Tick and IsCompressed of pRun do not matter, since parent_path cuts the file name off. The set
// is sorted, so CompareRuns meets the ticks in rising order and stops at the earliest that
// differs.
static std::set<int> TicksOf(const Record& pRun) {
    std::set<int> ticks;
    std::error_code missing;
    const std::filesystem::path folder = std::filesystem::path(pRun.GetDataStatesPath()).parent_path();
    // With the error code, a folder that cannot be opened gives an empty set instead of an
    // exception.
    for (const auto& file : std::filesystem::directory_iterator(folder, missing)) {
        const auto tick = Engine::ReadNumber<int>(file.path().stem().string());
        if (tick && file.path().extension() == ".bytes") {
            ticks.insert(*tick);
        }
    }
    return ticks;
}

bool CompareRuns(Record pFirst, Record pSecond) {
    const std::set<int> others = TicksOf(pSecond);
    int same = 0;
    for (const int tick : TicksOf(pFirst)) {
        if (!others.contains(tick)) {
            continue;
        }
        // Ticks 1, 2, 5 against 2, 5, 7 compare 2 and then 5, and same ends at 2 if both match.
        pFirst.Tick = pSecond.Tick = tick;
        if (!CompareDataStates(pFirst, pSecond)) {
            Log::Info(Format("The runs differ from tick {0} on.", tick));
            return false;
        }
        ++same;
    }
    if (same == 0) {
        Log::Error(Format("The runs {0} and {1} of the level {2} have no ticks in common.", pFirst.Key, pSecond.Key,
                          pFirst.LevelId));
        return false;
    }
    Log::Info(Format("The runs have {0} ticks in common, all of them the same.", same));
    return true;
}

bool DecompressedDataStates(Record pRecord) {
    try {
        // The flag picks both extension and unpacking: set to read 31.bytes, then cleared so that
        // the path becomes 31.json.
        pRecord.IsCompressed = true;
        const std::string text = Load(pRecord, "DecompressedDataStates");
        pRecord.IsCompressed = false;
        const std::string path = pRecord.GetDataStatesPath();
        if (!Engine::WriteFile(path, text)) {
            throw std::runtime_error("DecompressedDataStates error! path: " + path);
        }
        Log::Info("数据解压完成, path: " + path);
        return true;
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return false;
    }
}

}  // namespace Tolvar::DataStateRecordHelper

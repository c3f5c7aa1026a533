#include "replay/record/RecordableOperationData.h"

#include "board/model/Boosters.h"
#include "engine/core/Files.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"
#include "ids/LevelFolders.h"

#include <algorithm>
#include <fstream>

using ZelFramework::HLog;

namespace Tolvar {

using namespace Eliminate;
using Engine::RequireNumber;

namespace {

constexpr int64_t PerFrame = 10'000'000'000, PerType = 100'000'000, PerPlace = 10'000;

int64_t Pack(GridPosition pPlace) {
    return int64_t{pPlace.Row} * 100 + pPlace.Column;
}
GridPosition Unpack(int64_t pPlace) {
    return {static_cast<int>(pPlace / 100), static_cast<int>(pPlace % 100)};
}

std::vector<std::filesystem::directory_entry> Files(
    const std::filesystem::path& pFolder = RecordableOperationDataLoader::Folder()) {
    constexpr auto Links = std::filesystem::directory_options::follow_directory_symlink;
    std::vector<std::filesystem::directory_entry> files;
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(pFolder, Links, missing)) {
        if (entry.is_regular_file() && entry.path().extension() != ".json") {  // which developers' tools keep there
            files.push_back(entry);
        }
    }
    return files;
}

}  // namespace

std::optional<int> RecordableOperationData::LevelOf(std::string_view pKey) {
    const size_t begin = pKey.find('_') + 1;
    if (begin == 0 || pKey.find_first_of("/\\") != std::string_view::npos ||
        pKey.find("..") != std::string_view::npos) {
        return {};
    }
    try {
        return RequireNumber<int>(pKey.substr(begin, pKey.find('_', begin) - begin));
    } catch (const std::invalid_argument&) {
        return {};
    }
}

Spending Spending::In(const std::deque<RecordableOperationDataItem>& pOperations) {
    Spending spent;
    for (const RecordableOperationDataItem& operation : pOperations) {
        if (const int booster = BoosterNumber(operation.DataType, &Booster::Record); booster > 0) {
            ++spent.Boosters[static_cast<size_t>(booster) - 1];
        }
        spent.AddSteps += IsMoreSteps(operation);
    }
    return spent;
}

namespace RecordableOperationDataLoader {

std::filesystem::path Folder() {
    return LevelFolders::RecordableData();
}

/// Empty when there is none.
static std::filesystem::path Find(const std::string& pKey) {
    for (const std::filesystem::path& path : {std::filesystem::path(pKey), Folder() / pKey}) {
        if (std::error_code missing; !pKey.empty() && std::filesystem::is_regular_file(path, missing)) {
            return path;
        }
    }
    for (const auto& file : Files()) {
        if (Engine::EqualIgnoringCase(file.path().filename().string(), pKey)) {
            return file.path();
        }
    }
    return {};
}

bool Load(const std::string& pKey, RecordableOperationData& pData) {
    const std::filesystem::path path = Find(pKey);
    if (path.empty()) {
        return false;
    }
    RecordableOperationData data;
    std::ifstream file(path);
    std::string line;
    const auto read = [&](auto& pField) {
        if (!std::getline(file, line) || line.empty()) {
            return;
        }
        if constexpr (std::is_same_v<decltype(pField), std::string&>) {
            pField = line;
        } else {
            pField = static_cast<std::remove_reference_t<decltype(pField)>>(RequireNumber<int>(line));
        }
    };
    try {
        read(data.Key);
        read(data.Version);
        read(data.Level);
        read(data.RandSeed);
        read(data.Weight);
        read(data.Height);
        read(data.EnableDDA);
        read(data.DDAIndex);
        if (!file) {
            throw std::invalid_argument("nobody knows how the level began");
        }
        while (std::getline(file, line) && !line.empty()) {
            const int64_t operation = file.eof() ? 0 : RequireNumber<int64_t>(line);  // the last line may be cut off
            if (operation == 0) {                                                     // or not have been written down
                continue;
            }
            const RecordableOperationDataItem item = UnlinkData(operation);
            const int tick = data.Datas.empty() ? 0 : data.Datas.back().Frame;
            if (item.Frame < tick || item.DataType < RecordableOperationDataType::Swap ||
                item.DataType > RecordableOperationDataType::SetDDA) {
                throw std::invalid_argument("nothing can be done with " + line);
            }
            data.Datas.push_back(item);
        }
        const auto begins = [&](const RecordableOperationDataItem& pItem) {
            return !data.Datas.empty() && LinkData(data.Datas.front()) == LinkData(pItem);
        };
        data.IsSuperRainbow = begins(RecordableOperationData::SuperRainbow);
        if (data.IsSuperRainbow) {
            data.Datas.pop_front();
        }
        pData = std::move(data);
        return true;
    } catch (const std::invalid_argument& error) {
        HLog::Error("Load recorderData error! path : {0}\n exception : {1}", path.string(), error.what());
        return false;
    }
}

std::vector<std::string> GetAllRecorderKeys() {
    auto files = Files();
    std::ranges::stable_sort(files, std::greater(), [](const auto& pFile) { return pFile.last_write_time(); });
    std::vector<std::string> keys;
    for (const auto& file : files) {
        keys.push_back(file.path().filename().string());
    }
    return keys;
}

std::vector<std::string> GetAllRecorderKeysSortByLevel() {
    std::vector<std::string> keys;
    for (const std::filesystem::path& file : GetFilesSortByLevel(Folder())) {
        keys.push_back(file.filename().string());
    }
    return keys;
}

std::vector<std::filesystem::path> GetFilesSortByLevel(const std::filesystem::path& pFolder) {
    std::vector<std::filesystem::path> files;
    for (const auto& file : Files(pFolder)) {
        files.push_back(file.path());
    }
    std::ranges::sort(files, {}, [](const std::filesystem::path& pFile) {
        const std::string key = pFile.filename().string();
        return std::pair(RecordableOperationData::LevelOf(key).value_or(0), key);
    });
    return files;
}

bool IsEmptyData(const std::filesystem::path& pFile) {
    std::ifstream file(pFile);
    int lines = 0;
    for (std::string line; std::getline(file, line);) {
        lines += !line.empty();
    }
    return lines <= 3;
}

int64_t LinkData(const RecordableOperationDataItem& pItem) {
    const auto type = static_cast<int64_t>(pItem.DataType);
    const int64_t pos1 = Pack(pItem.Pos1), pos2 = Pack(pItem.Pos2);
    bool isValid = true;
    const auto check = [&](bool pGood, const char* pRule) {
        if (!pGood) {
            isValid = false;
            HLog::Error("回放数据记录错误! {0}, frame: {1}, dataType: {2}, pos1: {3}, pos2: {4}", pRule, pItem.Frame,
                        type, pos1, pos2);
        }
    };
    check(pItem.Frame >= 0, "frame < 0");
    check(type >= 0 && type < 100, "dataType < 0 || dataType >= 100");
    check(pos1 >= 0 && pos1 < PerPlace, "pos1 < 0 || pos1 >= 10000");
    check(pos2 >= 0 && pos2 < PerPlace, "pos2 < 0 || pos2 >= 10000");
    return isValid ? pItem.Frame * PerFrame + type * PerType + pos1 * PerPlace + pos2 : 0;
}

RecordableOperationDataItem UnlinkData(int64_t pValue) {
    return {static_cast<int>(pValue / PerFrame), static_cast<RecordableOperationDataType>(pValue % PerFrame / PerType),
            Unpack(pValue % PerType / PerPlace), Unpack(pValue % PerPlace)};
}

}  // namespace RecordableOperationDataLoader
}  // namespace Tolvar

#pragma once

#include "board/model/EcsEnv.h"

#include <filesystem>

namespace Tolvar {

/// A level as it was played: what it takes to build it again, and what was done to it at which tick.
struct RecordableOperationData {
    std::string Key;  ///< player_level_editorId_time, the name of its file
    std::string Version;
    int Level = 0;
    int RandSeed = 0;
    int Weight = 0, Height = 0;  ///< of the screen
    bool EnableDDA = false;
    int DDAIndex = 0;
    bool IsSuperRainbow = false;  ///< its rainbows were strong ones; files tell so by the operation SuperRainbow
    std::deque<Eliminate::RecordableOperationDataItem> Datas;

    /// A board at rest with a place, which it has only at the end of a tutorial besides.
    static constexpr Eliminate::RecordableOperationDataItem SuperRainbow = {
        0, Eliminate::RecordableOperationDataType::BoardStable, {2, 0}, {}};
    /// The level that a key names, or nothing when it is no key.
    static std::optional<int> LevelOf(std::string_view pKey);
};

/// What a level has cost its player, as its record tells.
struct Spending {
    std::array<int, 5> Boosters{};  ///< used: hammer, prop box, dice, row, column
    int AddSteps = 0;               ///< how often moves were bought

    static Spending In(const std::deque<Eliminate::RecordableOperationDataItem>& pOperations);
    /// Moves that developers take away are operations of the same type.
    static bool IsMoreSteps(const Eliminate::RecordableOperationDataItem& pOperation) {
        return pOperation.DataType == Eliminate::RecordableOperationDataType::AddStep && pOperation.Pos1.Row > 0;
    }
};

/// The files of records: eight lines with the fields in their order, then a number for each operation.
namespace RecordableOperationDataLoader {

std::filesystem::path Folder();

/// Reads the record with that key, in any letters and folder below Folder(), or the file with that path. False when
/// there is none, or, with the reason in the log, when it cannot be read.
bool Load(const std::string& pKey, RecordableOperationData& pData);
/// The names of all files there, the newest first.
std::vector<std::string> GetAllRecorderKeys();
std::vector<std::string> GetAllRecorderKeysSortByLevel();
/// All files in a folder and those below it, by the levels in their names.
std::vector<std::filesystem::path> GetFilesSortByLevel(const std::filesystem::path& pFolder);
/// Whether nothing was played.
bool IsEmptyData(const std::filesystem::path& pFile);

/// 0, with the reason in the log, for what does not fit.
int64_t LinkData(const Eliminate::RecordableOperationDataItem& pItem);
Eliminate::RecordableOperationDataItem UnlinkData(int64_t pValue);

}  // namespace RecordableOperationDataLoader
}  // namespace Tolvar

#pragma once

#include "engine/core/Files.h"

/// The folders for the files about played levels.
namespace Tolvar::LevelFolders {

/// What the player did, tick for tick.
inline std::filesystem::path RecordableData() {
    return Engine::Folders::Get().Persistent / "RecordableData";
}
/// How the tries went, and what is still to be sent.
inline std::filesystem::path LevelPlayData() {
    return Engine::Folders::Get().Persistent / "LevelPlayData";
}
inline std::filesystem::path LevelPlayDataDetail() {
    return LevelPlayData() / "Detail";
}
/// What each move did, for whoever tunes levels.
inline std::filesystem::path EliminateData() {
    return Engine::Folders::Get().Persistent / "EliminateData";
}

}  // namespace Tolvar::LevelFolders

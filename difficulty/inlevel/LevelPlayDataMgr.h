#pragma once

#include "difficulty/inlevel/LevelPlayData.pb.h"
#include "difficulty/records/RecordableEliminateData.pb.h"

#include <optional>
#include <string>

/// The short report of a try that the game server gets, made of its long record.
namespace Tolvar::Eliminate::DDA::LevelPlayDataMgr {

PB::LevelPlayData GenerateLevelPlayDataPB(const RecordableEliminateData& pData, bool pIsRelease);
/// The data as text. Nothing, with a line in the log, for a player whose id is no number.
std::optional<std::string> SerializeLevelPlayDataToJsonString(const RecordableEliminateData& pData, bool pIsRelease);

}  // namespace Tolvar::Eliminate::DDA::LevelPlayDataMgr

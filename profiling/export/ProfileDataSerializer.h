#pragma once

#include "profiling/core/ProfileContracts.h"

namespace GamePerformanceProfiling::Export {

/// Writes what a session has measured, at the end of a text. Numbers of series have at most three decimals; the columns
/// of records are their fields, those of a record inside with the name of its field before them: "drawCalls.value".
namespace ProfileDataSerializer {

/// All series of numbers, a line for each value.
void WriteCsv(std::string& pTo, const ProfileDataSet& pDataSet);
/// Records of one type; nothing when there are none.
void WriteRecordsCsv(std::string& pTo, const std::string& pModuleId, const std::vector<ProfileRecord>& pRecords);
void WriteJson(std::string& pTo, const ProfileDataSet& pDataSet);
void WriteMarkdown(std::string& pTo, const ProfileDataSet& pDataSet);

}  // namespace ProfileDataSerializer

/// The time as strftime writes it, with {0:000} for its milliseconds.
std::string UtcText(int64_t pMilliseconds, const char* pPattern);

}  // namespace GamePerformanceProfiling::Export

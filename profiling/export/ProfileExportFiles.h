#pragma once

#include <string>
#include <string_view>

namespace GamePerformanceProfiling::Export {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

namespace ProfileExportFileNames {
/// What a file's name may not hold becomes "_".
std::string Sanitize(std::string_view pName);
/// "profile_session_SESSION.csv"; the first part when the name is empty.
std::string BuildFileName(std::string_view pFileName, std::string_view pSessionId, std::string_view pExtension);
}  // namespace ProfileExportFileNames

namespace ProfileExportCleanup {
/// Keeps the newest files of the folder whose names begin and end so; 0 keeps all. What can't be deleted stays.
void Cleanup(const std::string& pExportRoot, std::string_view pBegin, std::string_view pExtension, int pMaxFiles);
}  // namespace ProfileExportCleanup

/// A cell of a table: in quotes where the text holds a comma, a quote or a line's end.
std::string CsvCell(const std::string& pText);
std::string JsonString(const std::string& pText);

/// The file's path; throws when it can't be written. Missing folders are made.
std::string WriteExport(const std::string& pExportRoot, const std::string& pFileName, std::string_view pText);

}  // namespace GamePerformanceProfiling::Export

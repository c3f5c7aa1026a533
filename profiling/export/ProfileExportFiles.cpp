/*
 * Names, writes and thins out the files of an export folder, and quotes text for CSV and JSON.
 * BuildFileName puts the parts in the order NAME_SESSION.ext, and Cleanup fits that, since it
 * picks files by the beginning and end of their names. WriteExport throws when it fails, while
 * Cleanup goes on past files it can't remove.
 */
#include "profiling/export/ProfileExportFiles.h"

#include "engine/core/Files.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <system_error>
#include <vector>

#include <nlohmann/json.hpp>

namespace GamePerformanceProfiling::Export {
namespace fs = std::filesystem;

std::string ProfileExportFileNames::Sanitize(std::string_view pName) {
    std::string name(pName);
    std::ranges::replace_if(
        name, [](char pLetter) { return pLetter == '/' || pLetter == '\0'; }, '_');
    return name;
}

std::string ProfileExportFileNames::BuildFileName(std::string_view pFileName, std::string_view pSessionId,
                                                  std::string_view pExtension) {
    // The extension brings its own dot. With session and extension empty the result is "NAME_",
    // which serves as a beginning for Cleanup.
    return Sanitize(pFileName.empty() ? "profile_session" : pFileName) + "_" + Sanitize(pSessionId) +
           std::string(pExtension);
}

void ProfileExportCleanup::Cleanup(const std::string& pExportRoot, std::string_view pBegin, std::string_view pExtension,
                                   int pMaxFiles) {
    std::error_code error;
    std::vector<std::pair<fs::file_time_type, fs::path>> files;
    // With an error code, a folder that can't be opened gives an empty loop instead of an
    // exception.
    for (const fs::directory_entry& entry : fs::directory_iterator(pExportRoot, error)) {
        const std::string name = entry.path().filename();
        if (entry.is_regular_file(error) && name.starts_with(pBegin) && name.ends_with(pExtension)) {
            files.emplace_back(entry.last_write_time(error), entry.path());
        }
    }
    // Newest first; equal times are ordered by path, so the choice doesn't hang on the folder's
    // order.
    std::ranges::sort(files, std::greater());
    // With 23 files and a limit of 20, indices 20 to 22 go. A limit of 0 or less fails the
    // condition at once.
    for (size_t i = static_cast<size_t>(pMaxFiles); pMaxFiles > 0 && i < files.size(); ++i) {
        fs::remove(files[i].second, error);
    }
}

std::string CsvCell(const std::string& pText) {
    if (pText.find_first_of(",\"\n") == std::string::npos) {
        return pText;
    }
    std::string cell = "\"";
    for (const char letter : pText) {
        // A quote inside is doubled: a"b becomes "a""b".
        cell.append(letter == '"' ? 2 : 1, letter);
    }
    return cell + '"';
}

std::string JsonString(const std::string& pText) {
    return nlohmann::json(pText).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

std::string WriteExport(const std::string& pExportRoot, const std::string& pFileName, std::string_view pText) {
    const fs::path file = fs::path(pExportRoot) / pFileName;
    if (!Engine::WriteFile(file, pText)) {
        throw std::system_error(errno, std::generic_category(), file.string() + " cannot be written");
    }
    return file.string();
}

}  // namespace GamePerformanceProfiling::Export

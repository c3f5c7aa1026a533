/*
 * Converts paths between the data folder and "Assets/", and moves, finds and prunes files.
 * Failures take different ways out: RenameFile and CheckOrCreateFolder log them, KeepLatest drops
 * the error codes it gets, and Copy lets the exception of the file system through.
 */
#include "framework/util/FileUtil.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"
#include "framework/util/RuntimeUtil.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;
using namespace ZelFramework::Utility;

namespace ZelFW::Util::FileUtil {

static std::string Told(std::string pPath) {
    Engine::Log::Info(pPath);
    return pPath;
}

std::string AssetPath2FullPath(std::string_view pAssetPath) {
    constexpr std::string_view Root = "Assets/";
    if (pAssetPath.starts_with(Root)) {
        pAssetPath.remove_prefix(Root.size());
    } else if (pAssetPath.starts_with('/')) {
        pAssetPath.remove_prefix(1);
    }
    // "Assets/Levels/a.bytes", "/Levels/a.bytes" and "Levels/a.bytes" all lead to the same file,
    // as the slash is put back here.
    return Told(Engine::Folders::Get().Data.string() + '/' + std::string(pAssetPath));
}

std::string FullPath2AssetPath(std::string_view pFullPath) {
    const std::string data = Engine::Folders::Get().Data;
    if (pFullPath.starts_with(data)) {
        pFullPath.remove_prefix(data.size());
    }
    // No slash is added, because what follows the data folder still begins with its own.
    return Told("Assets" + std::string(pFullPath));
}

std::string FolderPathForward(std::string_view pFolder) {
    std::string path;
    for (const char letter : pFolder) {
        const char next = letter == '\\' ? '/' : letter;
        // Drops a slash that follows another, whichever way either leaned.
        if (next != '/' || !path.ends_with('/')) {
            path += next;
        }
    }
    if (path.ends_with('/')) {
        path.pop_back();
    }
    // "a\b//c/" has become "a/b/c" and gives "a/b/". Without a slash rfind returns npos, and npos
    // + 1 is 0, hence the empty text.
    return path.substr(0, path.rfind('/') + 1);
}

bool RenameFile(const std::string& pSource, const std::string& pDestination) {
    if (!fs::exists(pSource)) {
        return false;
    }
    // Set beforehand, so that an existing destination ends in the log like a failed move; a rename
    // that succeeds clears it.
    std::error_code error = std::make_error_code(std::errc::file_exists);
    if (!fs::exists(pDestination)) {
        fs::rename(pSource, pDestination, error);
    }
    if (error) {
        Engine::Log::Error(ZelFramework::Format("RenameFile error!\nsrcPath : {0}\ndestPath : {1}\nException : {2}",
                                                pSource, pDestination, error.message()));
    }
    return !error;
}

void CheckOrCreateFolder(const std::string& pFolderPath) {
    try {
        RuntimeUtil::CheckOrCreateFolder(pFolderPath);
    } catch (const std::exception& error) {
        ZelFramework::HLog::Error("PrepareFolder error! folderPath : {0}\nException : {1}", pFolderPath, error.what());
    }
}

void Copy(const std::string& pSource, const std::string& pDestination) {
    fs::copy_file(pSource, pDestination, fs::copy_options::overwrite_existing);
}

std::optional<std::string> FindFileInFolder(std::string_view pFileName, const std::string& pFolder) {
    // This is the function of RuntimeUtil, not the one above that logs, so what it throws reaches
    // the caller.
    RuntimeUtil::CheckOrCreateFolder(pFolder);
    for (const std::string& file : RuntimeUtil::GetFilesInFolder(pFolder)) {
        if (Engine::EqualIgnoringCase(fs::path(file).filename().string(), pFileName)) {
            return file;
        }
    }
    return std::nullopt;
}

void KeepLatest(const std::string& pFolder, size_t pCount, const std::function<bool(const std::string&)>& pIsWanted) {
    std::error_code error;
    std::vector<std::pair<fs::file_time_type, fs::path>> entries;
    // All entries are collected before the first is deleted. A folder that cannot be opened gives
    // none, and nothing happens.
    for (const fs::directory_entry& entry : fs::directory_iterator(pFolder, error)) {
        if (!pIsWanted || !pIsWanted(entry.path().filename().string())) {
            entries.emplace_back(entry.last_write_time(error), entry.path());
        }
    }
    // Newest first, so the entries from pCount on are the oldest; a pCount of 0 deletes all that
    // were collected.
    std::ranges::sort(entries, std::greater());
    for (size_t i = pCount; i < entries.size(); ++i) {
        fs::remove_all(entries[i].second, error);
    }
}

}  // namespace ZelFW::Util::FileUtil

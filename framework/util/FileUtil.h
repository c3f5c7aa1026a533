#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// More about files, for tools and records; see RuntimeUtil for reading and writing them.
namespace ZelFW::Util::FileUtil {

/// "Assets/Levels/a.bytes" and the file that it names in the data folder.
std::string AssetPath2FullPath(std::string_view pAssetPath);
std::string FullPath2AssetPath(std::string_view pFullPath);
/// The folder around this one, with a slash at its end; empty when the text names none.
std::string FolderPathForward(std::string_view pFolder);

/// False for a missing source, and with a line in the log when the destination exists or the move fails.
bool RenameFile(const std::string& pSource, const std::string& pDestination);
/// What goes wrong is in the log.
void CheckOrCreateFolder(const std::string& pFolderPath);
/// Replaces the destination.
void Copy(const std::string& pSource, const std::string& pDestination);

/// The first file of this name, in either case, in the folder or below it. Makes a missing folder.
std::optional<std::string> FindFileInFolder(std::string_view pFileName, const std::string& pFolder);

/// Deletes all but the latest files and folders in a folder. Those that are wanted stay, and do not count.
void KeepLatest(const std::string& pFolder, size_t pCount,
                const std::function<bool(const std::string& pName)>& pIsWanted = {});

}  // namespace ZelFW::Util::FileUtil

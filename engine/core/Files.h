#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// Where the program keeps what. The start-up code may point them elsewhere before anything is read.
struct Folders {
    std::filesystem::path Data;        ///< what ships with the game; only read
    std::filesystem::path Persistent;  ///< what must survive: saves, settings, downloads
    std::filesystem::path Temporary;   ///< what may vanish between two runs

    static Folders& Get();
};

/// The bytes of a file, or nothing when it cannot be read.
std::optional<std::string> ReadFile(const std::filesystem::path& pFile);

/// Replaces a file whole: a reader, also one after a crash, sees the old bytes or the new ones. Makes missing folders.
/// Returns false, with the reason in errno, and leaves the old file alone when that fails. With pFlush it waits for the
/// disk before it replaces anything. The new file has pRoom bytes, see KeepRoom().
bool WriteFile(const std::filesystem::path& pFile, std::string_view pBytes, bool pFlush = false, size_t pRoom = 0);

/// Gives a file that much of the disk, whatever its size: nobody else can take it while the file is only written in place.
/// Makes one if there is none. False when there is not so much.
bool KeepRoom(const std::filesystem::path& pFile, size_t pRoom);

/// Returns once the disk has the file and its name, so that both outlive a power failure. False when it has not.
bool FlushFile(const std::filesystem::path& pFile);

/// Makes the folder this process's own until it ends, and clears away what a killed one has left there half written.
/// False when another process has it.
bool ClaimFolder(const std::filesystem::path& pFolder);

/// pFolder / pRelative, or nothing when the result would lie outside the folder.
std::optional<std::filesystem::path> JoinInside(const std::filesystem::path& pFolder, std::string_view pRelative);

}  // namespace Engine

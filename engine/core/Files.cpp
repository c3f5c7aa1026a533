/*
 * Finds the program's folders, and reads, replaces, reserves and flushes files on Linux.
 * WriteFile() fills a ".new" file beside the target, with room reserved and contents flushed if
 * asked, and then renames it over the target. ClaimFolder() gives up when another process holds
 * the folder's lock, and otherwise deletes the ".new" and ".part" files found there. WriteFile()
 * flushes contents but not the new name, which takes a FlushFile() afterwards.
 */
#include "engine/core/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <vector>

namespace Engine {
namespace fs = std::filesystem;
namespace {

fs::path FromEnvironment(const char* pVariable, const char* pBelowHome) {
    // A variable that is set but empty counts as not set.
    if (const char* value = std::getenv(pVariable); value && *value) {
        return value;
    }
    const char* home = std::getenv("HOME");
    return home && *home ? fs::path(home) / pBelowHome : fs::temp_directory_path();
}

// The build puts it beside the program.
fs::path ShippedData() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path() / "data";
}

/// A file, or the names in a folder.
bool Flush(const fs::path& pPath) {
    // Reading is enough for fsync(), and a folder cannot be opened for writing at all.
    const int file = open(pPath.c_str(), O_RDONLY | O_CLOEXEC);
    const bool isFlushed = file >= 0 && fsync(file) == 0;
    if (file >= 0) {
        close(file);
    }
    return isFlushed;
}

}  // namespace

Folders& Folders::Get() {
    static Folders sFolders = {ShippedData(), FromEnvironment("XDG_DATA_HOME", ".local/share") / "tolvar",
                               FromEnvironment("XDG_CACHE_HOME", ".cache") / "tolvar"};
    return sFolders;
}

std::optional<std::string> ReadFile(const fs::path& pFile) {
    std::error_code error;
    // Linux lets a folder be opened for reading, too, so only regular files get further.
    if (!fs::is_regular_file(pFile, error)) {
        return std::nullopt;
    }
    std::ifstream file(pFile, std::ios::binary | std::ios::ate);
    const std::streamoff size = file.tellg();  // of the file that is open: another may take its name at any moment
    if (size < 0) {
        return std::nullopt;
    }
    std::string bytes(static_cast<size_t>(size), '\0');
    file.seekg(0);
    file.read(bytes.data(), size);
    // Keeps only what arrived, in case the file shrank after its size was taken.
    bytes.resize(static_cast<size_t>(file.gcount()));
    return file.bad() ? std::nullopt : std::optional(std::move(bytes));
}

bool WriteFile(const fs::path& pFile, std::string_view pBytes, bool pFlush, size_t pRoom) {
    static std::atomic<int> sCount = 0;
    std::error_code error;
    if (pFile.has_parent_path()) {
        fs::create_directories(pFile.parent_path(), error);
    }
    fs::path beside = pFile;
    // Process id and counter keep writers in several processes and threads apart, as in
    // "save.4711.1.new". Being in the same folder, the file is on the same file system, without
    // which rename() could not replace the target in one step.
    beside += "." + std::to_string(getpid()) + "." + std::to_string(++sCount) + ".new";
    std::ofstream file(beside, std::ios::binary);
    const bool hasRoom = pRoom == 0 || KeepRoom(beside, pRoom);
    file.write(pBytes.data(), static_cast<std::streamsize>(pBytes.size()));
    // Closing writes out what is still buffered, so a full disk shows in the stream's state before
    // the rename.
    file.close();
    if (file && hasRoom && (!pFlush || Flush(beside))) {
        fs::rename(beside, pFile, error);
        if (!error) {
            return true;
        }
    }
    // Removing the unfinished file may change errno, which the caller is to get from the step that
    // failed.
    const int reason = errno;
    fs::remove(beside, error);
    errno = reason;
    return false;
}

bool KeepRoom(const fs::path& pFile, size_t pRoom) {
    const int file = open(pFile.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
    // KEEP_SIZE reserves blocks without changing the length that readers see.
    const bool isKept = file >= 0 && (fallocate(file, FALLOC_FL_KEEP_SIZE, 0, static_cast<off_t>(pRoom)) == 0 ||
                                      errno == EOPNOTSUPP);  // then only writing can tell
    if (file >= 0) {
        close(file);
    }
    return isKept;
}

bool FlushFile(const fs::path& pFile) {
    // A bare file name has no parent path until it is made absolute.
    return Flush(pFile) && Flush(fs::absolute(pFile).parent_path());
}

bool ClaimFolder(const fs::path& pFolder) {
    std::error_code error;
    fs::create_directories(pFolder, error);
    // The descriptor stays open on purpose: closing it would give up the lock.
    const int lock = open((pFolder / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);  // closed by the system
    if (lock >= 0 && flock(lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        close(lock);
        return false;
    }
    constexpr auto Readable = fs::directory_options::skip_permission_denied;
    // Collected first, so that nothing is deleted from a folder while the iterator walks through
    // it.
    std::vector<fs::path> leftovers;
    for (const auto& entry : fs::recursive_directory_iterator(pFolder, Readable, error)) {
        if (entry.path().extension() == ".new" || entry.path().extension() == ".part") {
            leftovers.push_back(entry.path());
        }
    }
    for (const fs::path& file : leftovers) {
        fs::remove(file, error);
    }
    return true;
}

std::optional<fs::path> JoinInside(const fs::path& pFolder, std::string_view pRelative) {
    // Normalizing first lets "a/../b" pass as "b", while "a/../../b" turns into "../b" and is
    // refused.
    fs::path relative = fs::path(pRelative).lexically_normal();
    if (relative.empty() || relative.is_absolute() || *relative.begin() == ".." ||
        pRelative.find('\0') != std::string_view::npos) {
        return std::nullopt;
    }
    return pFolder / relative;
}

}  // namespace Engine

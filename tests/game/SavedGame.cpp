/*
 * Takes the place of the C library's rename and fallocate in the test program, so that tests can
 * look at the disk around each replaced file and can let the disk run full.
 */
#include "tests/game/SavedGame.h"

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>
#include <thread>

std::function<void()> Tolvar::SavedGame::OnReplaced;

// Set while the program's statics are initialised, so OnReplaced is not called from other threads.
static const std::thread::id sMainThread = std::this_thread::get_id();

extern "C" int rename(const char* pFrom, const char* pTo) noexcept {
    const auto tell = [] {
        if (Tolvar::SavedGame::OnReplaced && std::this_thread::get_id() == sMainThread) {
            Tolvar::SavedGame::OnReplaced();
        }
    };
    tell();
    using enum Tolvar::SavedGame::Room;
    const bool isStores = std::string_view(pTo).ends_with("/Store.json");  // a phone's store keeps its orders elsewhere
    if (Tolvar::SavedGame::DiskRoom != Enough && !isStores) {
        errno = ENOSPC;
        return -1;
    }
    // Goes through renameat, as a call of rename would end up here again.
    const int result = renameat(AT_FDCWD, pFrom, AT_FDCWD, pTo);
    tell();
    return result;
}

/// With it, the settings reserve room on the disk.
extern "C" int fallocate(int pFile, int pHow, off_t pFrom, off_t pSize) noexcept {
    if (Tolvar::SavedGame::DiskRoom == Tolvar::SavedGame::Room::None) {
        errno = ENOSPC;
        return -1;
    }
    return static_cast<int>(syscall(SYS_fallocate, pFile, pHow, pFrom, pSize));
}

#include "tests/game/SavedGame.h"

#include <fcntl.h>

#include <cerrno>
#include <thread>

std::function<void()> Tolvar::SavedGame::OnReplaced;

static const std::thread::id sMainThread = std::this_thread::get_id();

extern "C" int rename(const char* pFrom, const char* pTo) noexcept {
    const auto tell = [] {
        if (Tolvar::SavedGame::OnReplaced && std::this_thread::get_id() == sMainThread) {
            Tolvar::SavedGame::OnReplaced();
        }
    };
    tell();
    if (Tolvar::SavedGame::IsDiskFull) {
        errno = ENOSPC;
        return -1;
    }
    const int result = renameat(AT_FDCWD, pFrom, AT_FDCWD, pTo);
    tell();
    return result;
}

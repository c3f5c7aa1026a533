/*
 * Finds an unused name by trying candidates in turn: each is first claimed with a hidden
 * directory, then checked against what the folder holds, and given up if found there.
 */
#include "replay/RunName.h"

#include "framework/util/TimeTickUtil.h"

#include <algorithm>
#include <ctime>

namespace Tolvar {

RunName::RunName(const std::filesystem::path& pFolder, const char* pForm) {
    std::error_code ignored;  // writing the files tells
    std::filesystem::create_directories(pFolder, ignored);
    const std::string time = mText = ZelFramework::LocalTimeText(pForm, int64_t{std::time(nullptr)} * 1000);
    // Tries "T", then "T_2", "T_3" and so on.
    for (int number = 2; !Reserve(pFolder); ++number) {
        mText = time + "_" + std::to_string(number);
    }
}

RunName::~RunName() {
    std::error_code missing;
    std::filesystem::remove(mReservation, missing);
}

bool RunName::Reserve(const std::filesystem::path& pFolder) {
    std::error_code error;
    const std::filesystem::path reservation = pFolder / ("." + mText);
    // False without an error means that the directory exists. A real error passes on, as retrying
    // in an unwritable folder would never end.
    if (!std::filesystem::create_directory(reservation, error) && !error) {
        return false;  // another process has it
    }
    const std::filesystem::directory_iterator files(pFolder, error);
    const bool isTaken = std::any_of(begin(files), end(files), [&](const std::filesystem::directory_entry& pFile) {
        // The claim itself contains the name and has to be left out.
        return pFile.path() != reservation && pFile.path().filename().string().find(mText) != std::string::npos;
    });
    if (isTaken) {
        std::filesystem::remove(reservation, error);
    } else {
        mReservation = reservation;
    }
    return !isTaken;
}

}  // namespace Tolvar

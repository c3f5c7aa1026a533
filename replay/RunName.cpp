#include "replay/RunName.h"

#include "framework/util/TimeTickUtil.h"

#include <algorithm>
#include <ctime>

namespace Tolvar {

static bool IsTaken(const std::filesystem::path& pFolder, const std::string& pName) {
    std::error_code missing;
    const std::filesystem::directory_iterator files(pFolder, missing);
    return std::any_of(begin(files), end(files), [&](const std::filesystem::directory_entry& pFile) {
        return pFile.path().filename().string().find(pName) != std::string::npos;
    });
}

std::string NewRunName(const std::filesystem::path& pFolder, const char* pForm) {
    const std::string time = ZelFramework::LocalTimeText(pForm, int64_t{std::time(nullptr)} * 1000);
    std::string name = time;
    for (int number = 2; IsTaken(pFolder, name); ++number) {
        name = time + "_" + std::to_string(number);
    }
    return name;
}

}  // namespace Tolvar

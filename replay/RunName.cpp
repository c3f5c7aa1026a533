#include "replay/RunName.h"

#include <algorithm>
#include <array>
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
    const std::time_t now = std::time(nullptr);
    std::tm local = {};
    localtime_r(&now, &local);
    std::array<char, 64> text;
    const std::string time(text.data(), std::strftime(text.data(), text.size(), pForm, &local));
    std::string name = time;
    for (int number = 2; IsTaken(pFolder, name); ++number) {
        name = time + "_" + std::to_string(number);
    }
    return name;
}

}  // namespace Tolvar

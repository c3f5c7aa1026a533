#include "framework/util/TimeTickUtil.h"

#include "framework/util/Format.h"

#include <array>
#include <cmath>
#include <ctime>

namespace ZelFramework {
namespace {

std::string TimeText(const char* pFormat, int64_t pMoment, std::tm* (*pParts)(const std::time_t*, std::tm*)) {
    const std::time_t seconds = pMoment / 1000;
    std::tm time = {};
    pParts(&seconds, &time);
    std::array<char, 64> text;
    return {text.data(), std::strftime(text.data(), text.size(), pFormat, &time)};
}

}  // namespace

std::string LocalTimeText(const char* pFormat, int64_t pMoment) {
    return TimeText(pFormat, pMoment, &localtime_r);
}
std::string UtcTimeText(const char* pFormat, int64_t pMoment) {
    return TimeText(pFormat, pMoment, &gmtime_r);
}

namespace Utils {

int64_t TimeTickUtil::GetEventTimesTamp() {
    return GetEventTimesTampMilliseconds() / 1000;
}

int64_t TimeTickUtil::GetEventTimesTampMilliseconds() {
    return Engine::Clock::UtcMilliseconds();
}

std::string TimeTickUtil::GetTimeLongAgo(double pSeconds) {
    struct Unit {
        double mSeconds;
        std::string_view mName;
    };
    static constexpr Unit Units[] = {
        {31'104'000, "年"}, {2'592'000, "月"}, {86'400, "天"}, {3'600, "小时"}, {60, "分钟"}};
    for (const Unit& unit : Units) {
        if (pSeconds >= unit.mSeconds) {
            return Format("{0}{1}", std::floor(pSeconds / unit.mSeconds), unit.mName);
        }
    }
    return Format("{0}秒", pSeconds);
}

}  // namespace Utils
}  // namespace ZelFramework

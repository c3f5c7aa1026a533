#include "framework/util/TimeTickUtil.h"

#include "engine/core/Clock.h"
#include "framework/util/Format.h"

#include <cmath>

namespace ZelFramework::Utils {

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

}  // namespace ZelFramework::Utils

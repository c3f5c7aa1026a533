#include "framework/util/SnowflakeIdGenerator.h"

#include "framework/util/Format.h"

#include <chrono>
#include <stdexcept>
#include <thread>

using ZelFramework::Format;

namespace Orvale::Utils {
namespace {

constexpr int64_t Epoch = 1'767'225'600'000;
constexpr int64_t MaxTime = (int64_t{1} << 41) - 1;
constexpr int64_t MaxSequence = 4095;
constexpr int64_t MaxNode = 1023;
constexpr std::chrono::seconds WaitTimeout{1};

}  // namespace

SnowflakeIdGenerator::SnowflakeIdGenerator(int64_t pNodeId, TimeProvider pTime)
    : mTime(std::move(pTime)), mNode(pNodeId) {
    if (pNodeId < 0 || pNodeId > MaxNode) {
        throw std::out_of_range(Format("nodeId {0}: 节点 ID 必须在 0 到 1023 之间。", pNodeId));
    }
    if (!mTime) {
        throw std::invalid_argument("timeProvider");
    }
}

int64_t SnowflakeIdGenerator::GetUtcMillis() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

int64_t SnowflakeIdGenerator::CheckedTime() const {
    int64_t now = mTime();
    if (now < mLastTime) {
        throw std::runtime_error(Format("系统时钟回拨 {0} 毫秒，已拒绝生成雪花 ID。", mLastTime - now));
    }
    if (now < Epoch || now - Epoch > MaxTime) {
        throw std::runtime_error(Format("当前时间戳 {0} 超出雪花 ID 的 41 位有效范围。", now));
    }
    return now;
}

int64_t SnowflakeIdGenerator::NextId() {
    std::lock_guard lock(mMutex);
    int64_t now = CheckedTime();
    if (now == mLastTime && mSequence == MaxSequence) {
        auto end = std::chrono::steady_clock::now() + WaitTimeout;
        while ((now = CheckedTime()) == mLastTime) {
            if (std::chrono::steady_clock::now() >= end) {
                throw std::runtime_error("等待下一毫秒超时，已拒绝继续生成雪花 ID。");
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    mSequence = now == mLastTime ? mSequence + 1 : 0;
    mLastTime = now;
    return (now - Epoch) << 22 | mNode << 12 | mSequence;
}

}  // namespace Orvale::Utils

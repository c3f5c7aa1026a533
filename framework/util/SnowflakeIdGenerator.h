#pragma once

#include <cstdint>
#include <functional>
#include <mutex>

namespace Orvale::Utils {

/// Makes numbers that are unique among up to 1024 nodes and rise with time: 41 bits of milliseconds since 2026, 10 of
/// the node, 12 that count within a millisecond. From every thread.
class SnowflakeIdGenerator {
public:
    /// Milliseconds since 1970.
    using TimeProvider = std::function<int64_t()>;

    /// Throws std::out_of_range for a node outside 0 to 1023.
    explicit SnowflakeIdGenerator(int64_t pNodeId, TimeProvider pTime = GetUtcMillis);

    /// Waits for the next millisecond when 4096 were made in this one. Throws std::runtime_error when the clock goes
    /// back, stands still for a second or has left its 41 bits.
    int64_t NextId();

    static int64_t GetUtcMillis();

private:
    int64_t CheckedTime() const;

    std::mutex mMutex;
    TimeProvider mTime;
    int64_t mNode;
    int64_t mLastTime = -1;
    int64_t mSequence = 0;
};

}  // namespace Orvale::Utils

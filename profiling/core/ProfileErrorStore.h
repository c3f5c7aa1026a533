#pragma once

#include <cstdint>
#include <exception>
#include <mutex>
#include <string>
#include <vector>

namespace GamePerformanceProfiling {

struct ProfileErrorRecord {
    std::string moduleId;
    int frameIndex = 0;
    std::string phase;
    std::string message;
    std::string exceptionType;
    std::string stackTrace;  ///< where it was caught
    int64_t timestampUtc = 0;
};

/// What went wrong in a session, in order. Usable from every thread.
class ProfileErrorStore {
public:
    /// Blank names are written as "unknown".
    void Record(std::string_view pModuleId, int pFrameIndex, std::string_view pPhase, const std::exception& pError);
    std::vector<ProfileErrorRecord> Records() const;
    int GetModuleErrorCount(std::string_view pModuleId) const;
    void Clear();

private:
    mutable std::mutex mLock;
    std::vector<ProfileErrorRecord> mRecords;
};

}  // namespace GamePerformanceProfiling

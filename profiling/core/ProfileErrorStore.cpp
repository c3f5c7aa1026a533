/*
 * Keeps a list of errors behind one mutex, which Record, Records, GetModuleErrorCount and Clear
 * each hold while they touch the list. Record turns the exception into text before it appends an
 * entry, so the exception itself need not outlive the call. Readers get a copy or a number, not a
 * reference into the list.
 */
#include "profiling/core/ProfileErrorStore.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "profiling/core/ProfileType.h"

#include <algorithm>

namespace GamePerformanceProfiling {

void ProfileErrorStore::Record(std::string_view pModuleId, int pFrameIndex, std::string_view pPhase,
                               const std::exception& pError) {
    const auto named = [](std::string_view pName) {
        return std::string(Engine::Trimmed(pName).empty() ? "unknown" : pName);
    };
    // typeid looks through the reference to the class that was thrown. Its name also stands in for
    // an empty message.
    const std::string type = ProfileType::NameOf(typeid(pError));
    const std::string message = pError.what();
    std::lock_guard lock(mLock);
    mRecords.push_back({named(pModuleId), pFrameIndex, named(pPhase), message.empty() ? type : message, type,
                        Engine::StackTrace(1), Engine::Clock::UtcMilliseconds()});
}

std::vector<ProfileErrorRecord> ProfileErrorStore::Records() const {
    std::lock_guard lock(mLock);
    return mRecords;
}

// Record stores blank ids as "unknown", so these are counted under that name, and "" gives 0.
int ProfileErrorStore::GetModuleErrorCount(std::string_view pModuleId) const {
    std::lock_guard lock(mLock);
    return static_cast<int>(std::ranges::count(mRecords, pModuleId, &ProfileErrorRecord::moduleId));
}

void ProfileErrorStore::Clear() {
    std::lock_guard lock(mLock);
    mRecords.clear();
}

}  // namespace GamePerformanceProfiling

#pragma once

#include "engine/async/Jobs.h"

#include <vector>

namespace Tolvar {

namespace Eliminate {
class EcsEnv;
}

/// For developers who look for what makes two runs of a level differ: while it is on, the whole board after the first
/// tick of each frame goes into a file of its own.
class DataStateRecorderMgr {
public:
    DataStateRecorderMgr() = default;
    DataStateRecorderMgr(const DataStateRecorderMgr&) = delete;
    /// Waits for the last files.
    ~DataStateRecorderMgr();

    bool Enable = false;

    /// Begins to write into the folder DataStates/{level}/{hour_minute_second} of the persistent data.
    void OnBeforeLevelStart(int pLevel);
    /// Called after each tick.
    void Record(Eliminate::EcsEnv& pEnv);

private:
    std::string mFolder;
    int64_t mLastFrame = -1;
    std::vector<Engine::Job> mSaving;
};

}  // namespace Tolvar

/*
 * Saves at most one packed board per frame: the caller's thread takes the copy, and a job writes
 * it. OnBeforeLevelStart must come first, as Record does nothing without a folder.
 */
#include "replay/states/DataStateRecorderMgr.h"

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "framework/logging/HLog.h"
#include "framework/util/RuntimeUtil.h"
#include "replay/RunName.h"
#include "replay/states/DataStates.h"

namespace RuntimeUtil = ZelFramework::Utility::RuntimeUtil;

namespace Tolvar {

DataStateRecorderMgr::~DataStateRecorderMgr() {
    std::ranges::for_each(mSaving, &Engine::Job::Complete);
}

void DataStateRecorderMgr::OnBeforeLevelStart(int pLevel) {
    if (Enable) {
        const auto folder = Engine::Folders::Get().Persistent / "DataStates" / std::to_string(pLevel);
        const RunName name(folder, "%-H_%-M_%-S");
        mFolder = (folder / name.Text()).string();
        RuntimeUtil::CheckOrCreateFolder(mFolder);
    }
}

void DataStateRecorderMgr::Record(Eliminate::EcsEnv& pEnv) {
    const int64_t frame = Engine::Clock::Frame();
    // The exchange stands last, so that a call while disabled leaves mLastFrame alone.
    if (!Enable || mFolder.empty() || std::exchange(mLastFrame, frame) == frame) {
        return;
    }
    std::erase_if(mSaving, &Engine::Job::Done);
    // The job owns its folder name and board copy, so a new level or further ticks cannot change
    // them.
    mSaving.emplace_back([folder = mFolder, states = std::make_shared<const DataStates>(pEnv)] {
        RuntimeUtil::SaveBinaryData(folder + "/" + std::to_string(states->Tick) + ".bytes",
                                    RuntimeUtil::CompressByZlib(states->ToJson()));
    });
}

}  // namespace Tolvar

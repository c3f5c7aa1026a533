#pragma once

#include "difficulty/inlevel/DDAConfigMgr.h"
#include "difficulty/records/EliminateRecorderMgr.h"
#include "engine/async/Task.h"

namespace Tolvar {

/// Saves the record of every move of a try, see EliminateRecorderMgr: the game server gets a report of it; in a package
/// for developers both lie in files, too, and go to the object store if the settings say so.
Engine::Task<> SaveEliminateData(std::shared_ptr<Eliminate::RecordableEliminateData> pData,
                                 Eliminate::DDA::DifficultyConfigs pConfigs);

}  // namespace Tolvar

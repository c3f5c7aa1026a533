#pragma once

#include "engine/scene/Component.h"

#include <map>

namespace Tolvar::AutoTestNew::ReshowLevel {

/// Runs a batch that the command line asks for, and tells in a file how far it is:
///
///     tolvar --headless -customData "readfolder=…|outfolder=…|levelrange=1,20|logpath=…"
///
/// The folder read from lies below that of the records; levels 0,0 are all. The file holds "10,4,TIME,3,2": of 10
/// records 4 are finished, the rest at that time, in 3 minutes; 2 have passed.
class AutoReshowLevelBatchHandler : public Engine::Component {
public:
    void OnStart() override;

private:
    Engine::Task<> Run();
    void WriteProgress(int pMaxCount, int pCurrentCount) const;

    std::map<std::string, std::string> mParamDict;
    double mStartTime = 0;
};

}  // namespace Tolvar::AutoTestNew::ReshowLevel

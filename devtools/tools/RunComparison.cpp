/*
 * Turns the words given to two developer operations into Records for DataStateRecordHelper, which
 * does the comparing and unpacking; too few words end in an exception that shows an example.
 */
#include "devtools/tools/RunComparison.h"

#include "replay/states/DataStateRecordHelper.h"

#include <sstream>
#include <stdexcept>

namespace Tolvar {

using DataStateRecordHelper::Record;

static void CompareDataStates(const std::string& pLevelAndRuns) {
    std::istringstream words(pLevelAndRuns);
    Record first, second;
    if (!(words >> first.LevelId >> first.Key >> second.Key)) {
        throw std::invalid_argument("a level and two of its runs are needed, as in \"5 12_30_7 12_31_40\"");
    }
    second.LevelId = first.LevelId;
    // The fourth word is optional: "5 12_30_7 12_31_40 152" compares tick 152 of both runs. If it
    // is missing or cannot be read as a tick, the whole runs are compared.
    if (words >> first.Tick) {
        second.Tick = first.Tick;
        DataStateRecordHelper::CompareDataStates(first, second);
    } else {
        DataStateRecordHelper::CompareRuns(first, second);
    }
}

static void DecompressedDataStates(const std::string& pLevelRunAndTick) {
    std::istringstream words(pLevelRunAndTick);
    Record record;
    if (!(words >> record.LevelId >> record.Key >> record.Tick)) {
        throw std::invalid_argument("a level, one of its runs and a tick are needed, as in \"5 12_30_7 152\"");
    }
    DataStateRecordHelper::DecompressedDataStates(record);
}

std::vector<ZelFramework::DeveloperTool::Operation> RunComparison::Operations() {
    return {{"CompareDataStates", &CompareDataStates}, {"DecompressedDataStates", &DecompressedDataStates}};
}

}  // namespace Tolvar

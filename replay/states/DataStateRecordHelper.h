#pragma once

#include <string>

/// Finds what makes two runs of a level differ, in the records of a DataStateRecorderMgr. A run is named by its folder,
/// {hour}_{minute}_{second}.
namespace Tolvar::DataStateRecordHelper {

/// A record of a run, packed as it was written, or plain.
struct Record {
    int LevelId = 0;
    std::string Key;
    int Tick = 0;
    bool IsCompressed = true;

    std::string GetDataStatesPath() const;
};

/// True when both tell of the same board; the log tells what only one of them has. Entities are matched by what they
/// are, not by their number. A record that is missing or damaged is like no other.
bool CompareDataStates(const Record& pFirst, const Record& pSecond);
/// Compares all ticks that both runs have, up to the first that differs; the ticks of the records do not matter. False
/// also when there is none.
bool CompareRuns(Record pFirst, Record pSecond);
/// Writes a packed record down as plain text, beside it. False when there is none.
bool DecompressedDataStates(Record pRecord);

}  // namespace Tolvar::DataStateRecordHelper

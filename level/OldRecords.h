#pragma once

namespace Tolvar {

/// Deletes the records of all but the latest 50 levels, and all but the latest 10 logs, while the game goes on. What is
/// still to be sent stays, and so does the record of a level in which the game was stopped. Runs that replay or test
/// levels keep everything.
void DeleteOldRecords();
/// Deletes the older half of the records, and returns when that is done: on a full disk, a level that begins has no
/// record without that, and could not go on after a stop.
void MakeRoomForRecord();

}  // namespace Tolvar

#pragma once

namespace Tolvar {

/// Deletes the records of all but the latest 50 levels, and all but the latest 10 logs, while the game goes on. What is
/// still to be sent stays, and so does the record of a level in which the game was stopped. Runs that replay or test
/// levels keep everything.
void DeleteOldRecords();
/// On a full disk, a level without a record could not go on after a stop: deletes the older half of those there are,
/// and returns when that is done.
void MakeRoomForRecord();

}  // namespace Tolvar

/*
 * Plain data with default values: a LevelPlayData gathers the user's and the player's figures, the
 * activities and the steps of one try. The FIELDS list of a struct names what goes into the file
 * and in which order, so a new member must be entered there too. Parts that may not exist are
 * Nullable and stay null until they are written. The writers take their lists by place, so
 * members, lists and places have to change together. DDAUtil reads the steps and goal counts, and
 * stores its velocity prediction in the last step.
 */
#pragma once

#include "difficulty/DataFields.h"
#include "framework/Value.h"

#include <map>
#include <memory>

namespace Tolvar::Eliminate {
// Named only as a reference in StepData::Record, so this declaration is enough and users of the
// record needn't include the statistics.
class InputStatistics;
}

/// How a try at a level went, from its first move to its end: what the difficulty follows and what analysts read. Its
/// file has all fields in this order, under these names.
namespace Tolvar::DynamicDifficultyAdjustment::Emotion {

/// What scripts answer: all numbers, or of several kinds.
using Numbers = std::vector<float>;
using Values = std::vector<ZelFramework::Value>;
using GoalCounts = NumberMap<int>;  ///< by cell id

// WriteData sets the four numbers at the end and leaves the texts alone, so these must be filled
// separately.
struct UserData {
    std::string Uid;
    Nullable<std::string> Token;  ///< nobody's business
    std::string Version, Country, Platform;
    int PayCount = 0;
    // The only one of the four numbers that keeps its fraction; the others are cut towards zero.
    float PayNumber = 0;
    int CoinCount = 0, Heart = 0;
    FIELDS(Uid, Token, Version, Country, Platform, PayCount, PayNumber, CoinCount, Heart)

    void WriteData(const Numbers& pList);
};

// A default one is off with zeros, which is also what DataRecorder's GetAdjustment gives until it
// is replaced.
struct DDAData {
    bool IsEnable = false;
    int DDAVersion = 0, DDAIndex = 0, ExpectedStepCount = 0;
    FIELDS(IsEnable, DDAVersion, DDAIndex, ExpectedStepCount)
};

/// What a tester thinks, from 1 to 9.
struct TagData {
    // 0 lies outside the scale, so a fresh object can be told from a real rating.
    int Difficulty = 0, Interest = 0;
    FIELDS(Difficulty, Interest)
};

// How the player does: the field's type, the type in which it is taken from the list, its name and its place there.
#define ABILITY_FIELDS(FIELD)                               \
    FIELD(int, int, TryCount, 0)                            \
    FIELD(int, int, SuccessCount, 1)                        \
    FIELD(int, int, NoAddStepSuccessCount, 2)               \
    FIELD(int, int, PureSuccessCount, 3)                    \
    FIELD(int, int, FailCount, 4)                           \
    FIELD(int, int, FailCountMoneyEnough, 41)               \
    FIELD(int, int, AddStepCount, 5)                        \
    FIELD(int, int, RemainStepCount, 6)                     \
    FIELD(float, int, AdjacentRemainStepCount, 7)           \
    FIELD(int, int, LackStepCount, 8)                       \
    FIELD(float, int, AdjacentLackStepCount, 9)             \
    FIELD(int, int, WinningStreakCount, 10)                 \
    FIELD(int, int, MaxWinningStreakCount, 11)              \
    FIELD(int, int, MaxSingleLevelTryCount, 12)             \
    FIELD(int, int, MinAddStepLevelTryCount, 13)            \
    FIELD(int, int, MaxAddStepLevelTryCount, 14)            \
    FIELD(float, float, AverageAddStepLevelTryCount, 15)    \
    FIELD(int, int, UseMagicCount, 16)                      \
    FIELD(double, int64_t, LastAddStepTime, 17)             \
    FIELD(double, int64_t, LastUseMagicTime, 18)            \
    FIELD(int, int, LevelSessionCount, 19)                  \
    FIELD(int, int, SessionWinningStreakCount, 20)          \
    FIELD(int, int, SessionTryCount, 21)                    \
    FIELD(float, float, AverageSessionTryCount, 22)         \
    FIELD(int, int, SessionSuccessCount, 23)                \
    FIELD(float, float, AverageSessionSuccessCount, 24)     \
    FIELD(float, float, AverageSessionRemainStepCount, 42)  \
    FIELD(float, float, AverageSessionLackStepCount, 43)    \
    FIELD(float, float, SessionAdjacentStepCount, 44)       \
    FIELD(float, float, SessionAdjacentWeightStepCount, 45) \
    FIELD(int, int, SessionAddStepCount, 25)                \
    FIELD(float, float, AverageSessionAddStepCount, 26)     \
    FIELD(int, int, SessionUseMagicCount, 27)               \
    FIELD(float, float, AverageSessionUseMagicCount, 28)    \
    FIELD(int, int, PlayDayCount, 29)                       \
    FIELD(int, int, PlayDayWinningStreakCount, 30)          \
    FIELD(int, int, PlayDayTryCount, 31)                    \
    FIELD(float, float, AveragePlayDayTryCount, 32)         \
    FIELD(int, int, PlayDaySuccessCount, 33)                \
    FIELD(float, float, AveragePlayDaySuccessCount, 34)     \
    FIELD(int, int, PlayDayRemainStepCount, 48)             \
    FIELD(int, int, PlayDayLackStepCount, 49)               \
    FIELD(float, float, PlayDayAdjacentStepCount, 46)       \
    FIELD(float, float, PlayDayAdjacentWeightStepCount, 47) \
    FIELD(int, int, PlayDayAddStepCount, 35)                \
    FIELD(float, float, AveragePlayDayAddStepCount, 36)     \
    FIELD(int, int, PlayDayUseMagicCount, 37)               \
    FIELD(float, float, AveragePlayDayUseMagicCount, 38)    \
    FIELD(int, int, PlayDaySessionCount, 39)                \
    FIELD(float, float, AveragePlayDaySessionCount, 40)

// One macro list declares the members, describes them and reads them, so a field added there
// appears in all three. The list's order is the order in the file, while the number picks the
// script's item: FailCountMoneyEnough stands sixth but is read from place 41. The places 0 to 49
// are each used once.
struct AbilityData {
// Uses only the type and the name: the line for LastAddStepTime becomes a double that starts at 0,
// although its value is taken as int64_t.
#define DECLARE(pType, pTakenAs, pName, pItem) pType pName = 0;
    ABILITY_FIELDS(DECLARE)
#undef DECLARE

    void Describe(Engine::Fields& pFields);
    // Needs exactly 50 numbers. With any other count no field is changed, so earlier values
    // remain. A new place means a new count in the check as well.
    void WriteData(const Numbers& pList);
};

// Filled from places 0 to 4 of ActivityData::WriteData. Place 0 is both switch and Stage, so 0 is
// a valid stage that is on. The other counts are kept even when the activity is off.
struct WinningStreakData {
    bool IsEnable = false;
    int Stage = 0, FailCount = 0, SuccessWithoutAddStepCount = 0, SuccessAndAddStepCount = 0, AddStepCount = 0;
    FIELDS(IsEnable, Stage, FailCount, SuccessWithoutAddStepCount, SuccessAndAddStepCount, AddStepCount)
};
// From places 5 to 7. Type doubles as the switch, and when it is negative all three numbers are 0,
// unlike the counts of WinningStreakData.
struct HFData {
    bool IsEnable = false;
    int Type = 0, CollectCount = 0, Multiple = 0;
    FIELDS(IsEnable, Type, CollectCount, Multiple)
};
// From places 8 and 9, where a negative TotalPearlCount means off and clears both numbers.
struct PVPData {
    bool IsEnable = false;
    int TotalPearlCount = 0, CurrentRewardPearlCount = 0;
    FIELDS(IsEnable, TotalPearlCount, CurrentRewardPearlCount)
};
// Only the sign of place 10 is kept, not the number itself.
struct PVP15Data {
    bool IsEnable = false;
    FIELDS(IsEnable)
};
// From places 11 to 17, with Stage as the switch. The other figures are taken whether it is on or
// off.
struct BattleRoyalData {
    bool IsEnable = false;
    int Stage = 0, FailCount = 0, SuccessWithoutAddStepCount = 0, SuccessAndAddStepCount = 0, AddStepCount = 0,
        CompleteCount = 0;
    float AverageCoinReward = 0;
    // Comes by a call of its own, WriteBattleRoyalData. A new WriteData sets it back to null, so
    // it has to be written again after that.
    Nullable<Numbers> AdjacentCoinRewardsMap;
    FIELDS(IsEnable, Stage, FailCount, SuccessWithoutAddStepCount, SuccessAndAddStepCount, AddStepCount, CompleteCount,
           AverageCoinReward, AdjacentCoinRewardsMap)
};
// Its list is the switch and then these four numbers, five items in all when it is on.
struct DigTreasureData {
    bool IsEnable = false;
    int HammerItemNum = 0, ExpendHammer = 0, CurStage = 0, PeriodCount = 0;
    FIELDS(IsEnable, HammerItemNum, ExpendHammer, CurStage, PeriodCount)
};
// The member names are also the names in the file, so renaming one changes the record's format.
struct FivePersonCompetitionResultData {
    int rank = 0, note_number = 0, note_number_offset = 0, activity_id = 0, time_stamp = 0;
    FIELDS(rank, note_number, note_number_offset, activity_id, time_stamp)
};
// When it is on, the list needs seven items: the switch and the six numbers in this order.
struct FivePersonCompetitionData {
    bool IsEnable = false;
    int Multiply = 0, NoteNumber = 0, NoteNumberOffset = 0, Rank = 0, TotalRound = 0, SuccessRound = 0;
    // Null as long as no results were written; a missing answer is stored as an empty list.
    // Writing the activity again sets it back to null.
    Nullable<std::vector<FivePersonCompetitionResultData>> ResultHistory;
    FIELDS(IsEnable, Multiply, NoteNumber, NoteNumberOffset, Rank, TotalRound, SuccessRound, ResultHistory)
};
struct SkyDashResultData {
    int stage = 0, rank = 0, win = 0, win_offset = 0, activity_id = 0, time_stamp = 0;
    FIELDS(stage, rank, win, win_offset, activity_id, time_stamp)
};
// Takes seven items when on, like FivePersonCompetitionData, and its history follows the same
// rules.
struct SkyDashData {
    bool IsEnable = false;
    int Stage = 0, Round = 0, SuccessLevelCount = 0, Rank = 0, Win = 0, WinOffset = 0;
    Nullable<std::vector<SkyDashResultData>> ResultHistory;
    FIELDS(IsEnable, Stage, Round, SuccessLevelCount, Rank, Win, WinOffset, ResultHistory)
};

/// What goes on beside the level. Written in the order of these operations; a list that does not fit is logged and
/// changes nothing.
struct ActivityData {
    // This and the next four are replaced together by WriteData, and only when its list has 18
    // numbers. An activity that is off is still an object there, with IsEnable false.
    Nullable<WinningStreakData> WinningStreak;
    Nullable<HFData> HF;
    Nullable<PVPData> PVP;
    Nullable<PVP15Data> PVP15;
    Nullable<BattleRoyalData> BattleRoyal;
    // This and the next two each have a writer of their own, so they can stay null while the five
    // above are filled.
    Nullable<DigTreasureData> DigTreasure;
    Nullable<FivePersonCompetitionData> FivePersonCompetition;
    Nullable<SkyDashData> SkyDash;
    FIELDS(WinningStreak, HF, PVP, PVP15, BattleRoyal, DigTreasure, FivePersonCompetition, SkyDash)

    void WriteData(const Numbers& pList);
    // No value means that the answer failed, which is logged; an empty list means there are no
    // rewards to store.
    void WriteBattleRoyalData(const std::optional<Numbers>& pList);
    void WriteDigTreasureData(const Values& pList);
    void WriteFivePersonCompetitionData(const Values& pList);
    // Call it after WriteFivePersonCompetitionData: before that there is no object to hold the
    // results, and a later call would discard them.
    void WriteFivePersonCompetitionResultData(std::optional<std::vector<FivePersonCompetitionResultData>> pList);
    void WriteSkyDashData(const Values& pList);
    void WriteSkyDashResultData(std::optional<std::vector<SkyDashResultData>> pList);
};

/// The board after a move, or at the end.
struct StepData {
    // DDAUtil uses it as the place in StepDataList plus one. Its Features throws when the last
    // step's number is below 1 or beyond the list's size.
    int StepIndex = 0;  ///< from 1 on
    float Time = 0;     ///< since the program's start
    float LastBoardStableTime = 0;
    // The first four entries become inputs of the decision tree, so their order matters.
    GoalCounts RemainGoals;
    // The predictions by velocity and by bootstrap measure progress as the drop of this number
    // from one step to the next. It can also rise, which gives a negative gain.
    int RemainGoalLayer = 0;
    int Operation = 0;  ///< what the move did, see InputEffectType
    // One entry for each piece in RemainProps: DDAUtil counts how often each of five kinds
    // appears.
    std::vector<int> RemainProps, RemainProp2s, IncreasedProps, DecreasedProps, Magics;
    int EliminateNormalCellCount = 0, EliminateOtherCellCount = 0;
    float ConnectivityRate = 0;
    int ObstacleFeature1 = 0, ObstacleFeature2 = 0;
    // The move that will win the level, as three ways to guess say; 0 for none.
    int PredictStepCount = 0;
    // DDAUtil gives 0 for this way of guessing during the first five moves and when there is no
    // model.
    int PredictStepCountByDT = 0;
    float PredictStepCountByDTMin = 0, PredictStepCountByDTMax = 0;
    int PredictStepCountByBootstrap = 0;
    float PredictStepCountByBootstrapMin = 0, PredictStepCountByBootstrapMax = 0;
    // What was done about it.
    bool IsEnableDDA = false;
    int DDARatio1 = 0, DDARatio2 = 0, DDARatio3 = 0, DDARatio4 = 0;
    FIELDS(StepIndex, Time, LastBoardStableTime, RemainGoals, RemainGoalLayer, Operation, RemainProps, RemainProp2s,
           IncreasedProps, DecreasedProps, Magics, EliminateNormalCellCount, EliminateOtherCellCount, ConnectivityRate,
           ObstacleFeature1, ObstacleFeature2, PredictStepCount, PredictStepCountByDT, PredictStepCountByDTMin,
           PredictStepCountByDTMax, PredictStepCountByBootstrap, PredictStepCountByBootstrapMin,
           PredictStepCountByBootstrapMax, IsEnableDDA, DDARatio1, DDARatio2, DDARatio3, DDARatio4)

    static StepData Record(Eliminate::InputStatistics& pInput, int pStepIndex, int pOperation);
};

// Steps are looked up by their number, so StepDataList must hold them without gaps from step 1 on.
struct LevelPlayData {
    // The namespace is needed because the member has the same name as its type, which it hides
    // inside this struct.
    Emotion::UserData UserData;
    int Level = 0, EditorLevel = 0, LevelVersion = 0, HardType = 0, PassRate = 0;
    bool IsGuideLevel = false, IsTopLevel = false;
    // Milliseconds since 1970 are far beyond the range of a 32-bit int, so this has to be 64 bits
    // wide.
    int64_t TimeStamp = 0;  ///< milliseconds since 1970
    float RunningBeforeTime = 0;
    int ABTestId = 0, TestId = 0;
    int TryNumber = 0;    ///< on this device
    int ResultState = 0;  ///< 1: won, 2: out of moves, or left
    Nullable<std::string> ErrorMessage;
    std::string RecordableDataFileName;  ///< the key of the record of its operations
    GoalCounts InitialGoals, RemainGoals;
    // InitialGoalLayer is the divisor for all shares of progress; below 1, DDAUtil makes no
    // estimate from velocity. InitialStepCount is its answer when there is too little to go by.
    int InitialGoalLayer = 0, InitialStepCount = 0, UseStepCount = 0, RemainStepCount = 0;
    int AddStepCount = 0;  ///< how often moves were bought
    int UseMagicCount = 0;
    // How far the predictions were off.
    float StepPredictOffset = 0, StepPredictOffsetByDT = 0, StepPredictOffsetByBootstrap = 0;
    float InitialConnectivityRate = 0;
    std::vector<StepData> StepDataList;
    // Held apart from StepDataList. DDAUtil reads only the list, so this step has no part in its
    // velocities.
    Nullable<StepData> LastData;
    Nullable<Emotion::TagData> TagData;
    Emotion::DDAData DDAData;
    // Not Nullable: until WriteData succeeds it holds zeros, which can't be told from a player
    // without any tries.
    Emotion::AbilityData AbilityData;
    Nullable<Emotion::ActivityData> ActivityData;
    FIELDS(UserData, Level, EditorLevel, LevelVersion, HardType, PassRate, IsGuideLevel, IsTopLevel, TimeStamp,
           RunningBeforeTime, ABTestId, TestId, TryNumber, ResultState, ErrorMessage, RecordableDataFileName,
           InitialGoals, RemainGoals, InitialGoalLayer, InitialStepCount, UseStepCount, RemainStepCount, AddStepCount,
           UseMagicCount, StepPredictOffset, StepPredictOffsetByDT, StepPredictOffsetByBootstrap,
           InitialConnectivityRate, StepDataList, LastData, TagData, DDAData, AbilityData, ActivityData)

    /// The text of the record's file: one line, with numbers as short as they can be read back.
    std::string ToJson() const;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment::Emotion

/*
 * Turns the lists that scripts answer with into the fields of a try's record, and the finished
 * record into JSON text. Numbers are read by place only after the list's size was checked, and
 * activities whose list starts with a switch share one template. The writers of ActivityData have
 * an order: WriteData and the switch writers create the parts to which coin rewards and result
 * histories are then added, so those additions must come second. StepData::Record takes down the
 * board from the input statistics, and ToJson writes what was gathered until then.
 */
#include "difficulty/playdata/LevelPlayData.h"

#include "difficulty/DDALog.h"
#include "difficulty/ShortJson.h"
#include "difficulty/records/InputStatistics.h"
#include "engine/core/Clock.h"

#include <nlohmann/json.hpp>

#include <cmath>

using ZelFramework::HLog;
using ZelFramework::Value;

namespace Tolvar::DynamicDifficultyAdjustment::Emotion {

namespace {

/// Whole numbers towards zero.
template <class T>
T Take(float pNumber) {
    if constexpr (std::is_integral_v<T>) {
        // The largest int, 2147483647, becomes 2147483648 as a float, hence "less than" and not
        // "at most". Larger numbers, infinity and NaN give 0, as C++ leaves their cast undefined.
        // 2.9 gives 2, and -2.9 gives -2.
        constexpr auto Limit = static_cast<float>(std::numeric_limits<T>::max());
        return std::isfinite(pNumber) && std::abs(pNumber) < Limit ? static_cast<T>(pNumber) : 0;
    } else {
        return pNumber;
    }
}

bool HasSize(const Numbers& pList, size_t pSize, const char* pClass) {
    if (pList.size() != pSize) {
        DDALog::Error("{0} WriteData error: data is valid", pClass);
    }
    return pList.size() == pSize;
}

/// The first value tells whether the activity is on, the others are its fields.
template <class Data, class... Field>
void Write(const Values& pList, const char* pName, const char* pLogName, Nullable<Data>& pTo, Field... pFields) {
    // A fresh object replaces the old one before any check, so a ResultHistory stored earlier is
    // lost, and an empty list still leaves an activity that is off.
    Data& data = pTo.emplace();
    if (pList.empty()) {
        DDALog::Error("ActivityData Write{0}Data error: data is invalid", pName);
        return;
    }
    data.IsEnable = pList[0].Or(false);
    // For an activity that is off, the list's length doesn't matter and the fields stay 0.
    if (!data.IsEnable) {
        return;
    }
    if (pList.size() != sizeof...(pFields) + 1) {
        DDALog::Error("ActivityData Write{0}Data error: data is invalid, data count: {1}", pName, pList.size());
        return;
    }
    std::string told = "true";
    size_t item = 0;
    const auto take = [&](int Data::*pField) {
        // The fold below runs from left to right, so the first field gets item 1. Unlike Take,
        // this rounds: 2.7 gives 3. For DigTreasure, [true, 3, 1, 2, 5] sets HammerItemNum to 3
        // and PeriodCount to 5.
        data.*pField = static_cast<int>(std::lrint(pList[++item].Or(0.0)));
        told += " " + std::to_string(data.*pField);
    };
    (take(pFields), ...);
    HLog::Debug("[activity data] {0}: {1}", pLogName, told);
}

template <class Data, class Results>
void WriteResults(std::optional<Results> pList, const char* pName, Nullable<Data>& pTo) {
    if (!pList) {
        DDALog::Error("ActivityData Write{0}ResultData error: data is invalid", pName);
    }
    // Without the activity there is nowhere to put the results, and they are dropped. A missing
    // list is stored as an empty history.
    if (pTo) {
        pTo->ResultHistory.emplace(pList ? std::move(*pList) : Results());
    }
}

}  // namespace

void UserData::WriteData(const Numbers& pList) {
    if (HasSize(pList, 4, "UserData")) {
        PayCount = Take<int>(pList[0]);
        PayNumber = pList[1];
        CoinCount = Take<int>(pList[2]);
        Heart = Take<int>(pList[3]);
    }
}

void AbilityData::Describe(Engine::Fields& pFields) {
#define DESCRIBE(pType, pTakenAs, pName, pItem) pFields(#pName, pName);
    ABILITY_FIELDS(DESCRIBE)
#undef DESCRIBE
}

void AbilityData::WriteData(const Numbers& pList) {
    if (HasSize(pList, 50, "AbilityData")) {
// Two casts in a row: 7.8 for AdjacentRemainStepCount, a float taken as int, is stored as 7, while
// AverageSessionTryCount keeps its fraction.
#define TAKE(pType, pTakenAs, pName, pItem) pName = static_cast<pType>(Take<pTakenAs>(pList[pItem]));
        ABILITY_FIELDS(TAKE)
#undef TAKE
    }
}

void ActivityData::WriteData(const Numbers& pList) {
    if (!HasSize(pList, 18, "ActivityData")) {
        return;
    }
    // A negative number in an activity's first place means off. With 3 in place 0, WinningStreak
    // is on with Stage 3; with -1 it is off and Stage is 0, not -1.
    const auto isOn = [&](size_t pItem) { return pList[pItem] >= 0; };
    const auto whole = [&](size_t pItem) { return Take<int>(pList[pItem]); };
    const auto ifOn = [&](size_t pSwitch, size_t pItem) { return isOn(pSwitch) ? whole(pItem) : 0; };
    // The braces fill members by their order in the struct, so moving a member there moves values
    // here.
    WinningStreak.emplace() = {isOn(0), ifOn(0, 0), whole(1), whole(2), whole(3), whole(4)};
    HF.emplace() = {isOn(5), ifOn(5, 5), ifOn(5, 6), ifOn(5, 7)};
    PVP.emplace() = {isOn(8), ifOn(8, 8), ifOn(8, 9)};
    PVP15.emplace() = {isOn(10)};
    BattleRoyal.emplace() = {isOn(11),  ifOn(11, 11), whole(12), whole(13), whole(14),
                             whole(15), whole(16),    pList[17], {}};
}

void ActivityData::WriteBattleRoyalData(const std::optional<Numbers>& pList) {
    // WriteData must have run, as it creates BattleRoyal. An empty list is no error and leaves the
    // map as it was.
    if (!pList || !BattleRoyal) {
        DDALog::Error("ActivityData WriteBattleRoyalData error: data is invalid");
    } else if (!pList->empty()) {
        BattleRoyal->AdjacentCoinRewardsMap.emplace(*pList);
    }
}

void ActivityData::WriteDigTreasureData(const Values& pList) {
    using Data = DigTreasureData;
    Write(pList, "DigTreasure", "WriteDigTreasureData", DigTreasure, &Data::HammerItemNum, &Data::ExpendHammer,
          &Data::CurStage, &Data::PeriodCount);
}

void ActivityData::WriteFivePersonCompetitionData(const Values& pList) {
    using Data = FivePersonCompetitionData;
    Write(pList, "FivePersonCompetition", "FivePersonCompetition", FivePersonCompetition, &Data::Multiply,
          &Data::NoteNumber, &Data::NoteNumberOffset, &Data::Rank, &Data::TotalRound, &Data::SuccessRound);
}

void ActivityData::WriteFivePersonCompetitionResultData(
    std::optional<std::vector<FivePersonCompetitionResultData>> pList) {
    WriteResults(std::move(pList), "FivePersonCompetition", FivePersonCompetition);
}

void ActivityData::WriteSkyDashData(const Values& pList) {
    using Data = SkyDashData;
    Write(pList, "SkyDash", "SkyDash", SkyDash, &Data::Stage, &Data::Round, &Data::SuccessLevelCount, &Data::Rank,
          &Data::Win, &Data::WinOffset);
}

void ActivityData::WriteSkyDashResultData(std::optional<std::vector<SkyDashResultData>> pList) {
    WriteResults(std::move(pList), "SkyDash", SkyDash);
}

StepData StepData::Record(Eliminate::InputStatistics& pInput, int pStepIndex, int pOperation) {
    // Predictions and DDA fields are not touched here and stay at 0 and false.
    StepData step;
    step.StepIndex = pStepIndex;
    step.Time = static_cast<float>(Engine::Clock::RealTime());
    step.LastBoardStableTime = pInput.LastBoardStableTime();
    step.RemainGoals = pInput.GetRemainGoals();
    step.RemainGoalLayer = pInput.CalculateRemainGoalLayer();
    step.Operation = pOperation;
    auto [props, pairs] = pInput.GetRemainProps();
    step.RemainProps = std::move(props);
    step.RemainProp2s = std::move(pairs);
    step.IncreasedProps = pInput.GetCombineProps();
    step.DecreasedProps = pInput.GetTriggerProps();
    step.Magics = pInput.GetMagics();
    const auto [normal, other] = pInput.GetEliminateCellCount();
    step.EliminateNormalCellCount = normal;
    step.EliminateOtherCellCount = other;
    step.ConnectivityRate = pInput.CalculateConnectivityRate();
    const auto [open, blocked] = pInput.CalculateObstacleFeatures();  // of the board whose rate was just taken
    step.ObstacleFeature1 = open;
    step.ObstacleFeature2 = blocked;
    return step;
}

std::string LevelPlayData::ToJson() const {
    // The ordered type keeps the order in which fields are added; the plain json type would sort
    // them by name.
    nlohmann::ordered_json json;
    Engine::WriteValue(json, *this);
    return ToShortJson(std::move(json));
}

}  // namespace Tolvar::DynamicDifficultyAdjustment::Emotion

/*
 * Condenses the long record of a try into a short report and writes that report as JSON text. The
 * report is built first as a protobuf message, with a corrected count of spare moves and one entry
 * for each recorded move that has adjustment data. The text is then made from the message alone,
 * so both forms carry the same values. Nothing is kept between calls.
 */
#include "difficulty/inlevel/LevelPlayDataMgr.h"

#include "difficulty/ShortJson.h"
#include "engine/core/ReadNumber.h"
#include "framework/logging/HLog.h"

#include <nlohmann/json.hpp>

#include <cmath>

namespace Tolvar::Eliminate::DDA::LevelPlayDataMgr {

/// The moves to spare, or below 0 those that were missing: by the pace so far and the one that would have been needed.
static int AdjustLeftStep(const RecordableEliminateData& pData) {
    const int left = pData.totalstep() - pData.usestep();
    // With no moves used or none given, the pace below would divide by zero. After a win nothing
    // is missing, so the plain difference is already the answer.
    if (pData.usestep() == 0 || pData.totalstep() == 0 || pData.resultstate() == 1) {
        return left;
    }
    // State 0 is neither won nor lost, and no estimate is made for it.
    if (pData.resultstate() == 0) {
        return 0;
    }
    const float goal = pData.gdata().normalizevalue();
    // The mean of goals met per used move and goals needed per given move. With 25 of 25 moves
    // used and 0.2 left it is (0.032 + 0.04) / 2 = 0.036; 0.2 / 0.036 rounds to 6, so the result
    // is 0 - 6 = -6. The second part keeps the pace above 0 even when no goal was met.
    const float pace =
        ((1 - goal) / static_cast<float>(pData.usestep()) + 1 / static_cast<float>(pData.totalstep())) * 0.5f;
    return left - static_cast<int>(std::lrint(goal / pace));
}

PB::LevelPlayData GenerateLevelPlayDataPB(const RecordableEliminateData& pData, bool pIsRelease) {
    constexpr int LastWithoutMove = 2;
    PB::LevelPlayData report;
    report.set_userid(pData.userid());
    report.set_datatype(pIsRelease);
    report.set_timestamp(pData.timestamp());
    report.set_level(pData.editorlevel());
    report.set_levelversion(pData.levelversion());
    report.set_resultstate(pData.resultstate());
    report.set_totalstep(pData.totalstep());
    report.set_leftstep(pData.totalstep() - pData.usestep());
    report.set_leftgoal(pData.gdata().normalizevalue());
    report.set_adjustleftstep(AdjustLeftStep(pData));
    report.set_usedda(pData.usedda());
    // Asking for the mutable part creates it, so it stays absent without adjustment; the JSON
    // below relies on that to write null.
    if (pData.usedda()) {
        report.mutable_ddamodel()->set_index(pData.difficulty().index());
        report.mutable_ddamodel()->set_difficultyconfigid(pData.difficulty().difficultyconfigid());
    }
    for (const RecordableEliminateDataItem& item : pData.datalist()) {
        // Entries carry no move number, so their order in the list is all that tells which came
        // first.
        if (item.has_dda() && item.operationtype() > LastWithoutMove) {
            PB::StepModel& step = *report.add_stepmodellist();
            step.set_leftgoal(item.goaldetail().normalizevalue());
            step.set_difficulty(item.dda().adjustment());
        }
    }
    return report;
}

std::optional<std::string> SerializeLevelPlayDataToJsonString(const RecordableEliminateData& pData, bool pIsRelease) {
    using Json = nlohmann::ordered_json;
    const PB::LevelPlayData report = GenerateLevelPlayDataPB(pData, pIsRelease);
    // The id is text in the record but a number in the JSON. If it cannot be read as one, the
    // whole report is given up and not sent with a substitute.
    const std::optional<int64_t> uid = Engine::ReadNumber<int64_t>(report.userid());
    if (!uid) {
        ZelFramework::HLog::Error("SerializeLevelPlayDataToJsonString error! level:{0}\nException:{1}", report.level(),
                                  "the player's id is no number");
        return std::nullopt;
    }
    // An array from the start, so that a try without moves yields an empty list and not null.
    auto steps = Json::array();
    for (const PB::StepModel& step : report.stepmodellist()) {
        steps.push_back({{"LeftGoal", step.leftgoal()}, {"Difficulty", step.difficulty()}});
    }
    const Json model = {{"Index", report.ddamodel().index()},
                        {"DifficultyConfigId", report.ddamodel().difficultyconfigid()}};
    // The model and the list of moves are turned into text first and go in as strings, so a reader
    // has to parse these two fields a second time.
    return ToShortJson({{"adjustLeftStep", report.adjustleftstep()},
                        {"dataType", report.datatype()},
                        {"ddaModel", report.has_ddamodel() ? Json(ToShortJson(model)) : Json()},
                        {"leftGoal", report.leftgoal()},
                        {"leftStep", report.leftstep()},
                        {"level", report.level()},
                        {"levelVersion", report.levelversion()},
                        {"region", nullptr},
                        {"resultState", report.resultstate()},
                        {"stepModelList", ToShortJson(steps)},
                        {"timestamp", report.timestamp()},
                        {"totalStep", report.totalstep()},
                        {"uid", *uid},
                        {"useDDA", report.usedda()}});
}

}  // namespace Tolvar::Eliminate::DDA::LevelPlayDataMgr

/*
 * Builds one record per level out of the board's events and hands it over when the level ends. The
 * level's start creates the record and fixes the goal total that later shares are divided by; each
 * move then raises the move count and appends an item. Running out of moves appends an item too
 * but keeps the record open, while any other end closes and saves it. A move, goal or end that
 * comes while no level runs is ignored. The free functions rate an item, judge a record, shift its
 * lists and write it as JSON.
 */
#include "difficulty/records/EliminateRecorderMgr.h"

#include "board/model/BoardEvents.h"
#include "board/model/LevelData.h"
#include "board/rules/LogicApi.h"
#include "difficulty/ShortJson.h"
#include "difficulty/inlevel/DDAController.h"
#include "framework/util/Format.h"
#include "ids/GlobalEvent.h"

#include <google/protobuf/descriptor.h>
#include <nlohmann/json.hpp>

#include <algorithm>

using ZelFramework::EliminateEvent;

namespace Tolvar::Eliminate {

EliminateRecorderMgr::EliminateRecorderMgr(const DynamicDifficultyAdjustment::DDABoard& pBoard, Save pSave)
    : mBoard(pBoard), mInput(pBoard.Env), mSave(std::move(pSave)) {
    auto& events = mBoard.BoardEvents;
    events.Subscribe<&EliminateRecorderMgr::OnLevelBefore>(EliminateEvent::Eli_Level_OnBefore, *this);
    events.Subscribe<&EliminateRecorderMgr::OnRunningBefore>(EliminateEvent::Eli_Level_OnRunningBefore, *this);
    events.Subscribe<&EliminateRecorderMgr::OnUseStep>(EliminateEvent::Eli_Step_Use, *this);
    events.Subscribe<&EliminateRecorderMgr::OnGoalCompleted>(EliminateEvent::Eli_Goal_Completed, *this);
    events.Subscribe<&EliminateRecorderMgr::OnLevelEnd>(EliminateEvent::Eli_Level_OnEnd, *this);
    mBoard.GlobalEvents.Subscribe<&EliminateRecorderMgr::OnAfterLevelLose>(
        ZelFramework::GlobalEvent::Global_AfterLevelLose, *this);
}

EliminateRecorderMgr::~EliminateRecorderMgr() {
    // Both event sources were given this object as their target; without these calls, a later
    // event would reach a destroyed recorder.
    mBoard.BoardEvents.UnsubscribeByTarget(this);
    mBoard.GlobalEvents.UnsubscribeByTarget(this);
}

void EliminateRecorderMgr::OnLevelBefore(int, const Value&, const Value&) {
    if (!IsEnabled()) {
        return;
    }
    const LevelData& level = *mBoard.Env.CurLevelData;
    mIsLevelRunning = true;
    // A new object for each level, since the last one was shared with mSave and may still be in
    // use there.
    mData = std::make_shared<RecordableEliminateData>();
    mData->set_userid(mBoard.Game.GetUid());
    mData->set_timestamp(static_cast<uint64_t>(ZelFramework::Core::TimerUtil::GetUTCMilliseconds()));
    mData->set_level(level.Level);
    mData->set_editorlevel(mBoard.Game.GetLevelFacts(level.Level).EditorId);
    mData->set_levelversion(level.Version);
    mData->set_trynumber(mBoard.Game.CountTry(ZelFramework::Format("level_{0}_try_number", level.Level)));
    mData->set_resultstate(0);
    mData->set_recordabledatafilename(mBoard.Game.GetRecordKey());
    mData->set_totalstep(level.TotalStep);
    mData->set_usestep(0);
    mData->set_remainstep(level.TotalStep);
    GoalData& goals = *mData->mutable_gdata();
    // The three lists run in step: one index stands for the same goal in each, which
    // OnGoalCompleted and OnLevelEnd depend on. A completed step of -1 means not completed yet.
    for (const auto& [goal, count] : mInput.GetRemainGoals()) {
        goals.add_goadidlist(goal);
        goals.add_completedsteplist(-1);
        goals.add_goallayers(count);
    }
    mData->set_usedda(mBoard.Controller.UseDDA);
    if (mBoard.Controller.UseDDA) {
        const DDA::DDAMatrix* matrix = mBoard.Controller.ConfigMgr.GetDDAMatrix();
        mData->mutable_difficulty()->set_index(0);
        mData->mutable_difficulty()->set_difficultyconfigid(matrix ? matrix->difficultyconfigid() : 0);
    }
    // This becomes the divisor for later shares of goals left, so it is kept at 1 or more even
    // when nothing is left to clear.
    mMaxRemainGoalLayer = std::max(mInput.CalculateRemainGoalLayer(), 1);
    mInput.End();
}

void EliminateRecorderMgr::OnRunningBefore(int, const Value&, const Value&) {
    if (IsEnabled()) {
        mMaxConnectivityRate = mInput.CalculateMaxConnectivityRate();
    }
}

void EliminateRecorderMgr::OnUseStep(int, const Value& pInputEffect, const Value&) {
    if (!IsEnabled() || !mIsLevelRunning) {
        return;
    }
    mData->set_remainstep(mBoard.Env.LogicApi->GetRemainStep());
    // The count goes up before the item is made, because CalculateEmotionValue finds the previous
    // move's item by it.
    mData->set_usestep(mData->usestep() + 1);
    RecordableEliminateDataItem& item = ProcessRecordEliData(pInputEffect.As<int>());
    const Vector4Int& ratio = mBoard.Controller.Ratio;
    DDAData& adjustment = *item.mutable_dda();
    adjustment.set_ratio1(static_cast<float>(ratio.x));
    adjustment.set_ratio2(static_cast<float>(ratio.y));
    adjustment.set_ratio3(static_cast<float>(ratio.z));
    adjustment.set_adjustment(0);
    adjustment.set_expectscore(0);
    adjustment.set_scoreoffset(0);
    mBoard.Game.EventRecord({.Level = mData->level(),
                             .TryCount = mData->trynumber(),
                             .CurStep = mData->usestep(),
                             .NRemainingGoals = item.goaldetail().normalizevalue(),
                             .DDAScore = item.score(),
                             .DDAIndex = mData->usedda() ? mData->difficulty().index() : -1,
                             .DDADifficulty = 0,
                             .EliOpType = item.operationtype(),
                             .CR = item.connectivity().absolutevalue(),
                             .NCR = item.connectivity().normalizevalue()});
}

/// The first input tells only how the board stands.
RecordableEliminateDataItem& EliminateRecorderMgr::ProcessRecordEliData(int pInputEffect) {
    RecordableEliminateDataItem item;
    item.set_tick(mBoard.Env.LogicApi->GetCurTick());
    item.set_operationtype(pInputEffect);
    const float rate = mInput.CalculateConnectivityRate();
    // The floor of 0.01 keeps the division defined when the rate taken by OnRunningBefore is 0.
    // With 0.6 there, a rate of 0.3 gives 0.5; nothing caps the share, so 0.9 gives 1.5.
    const float share = rate / std::max(mMaxConnectivityRate, 0.01f);
    item.mutable_connectivity()->set_absolutevalue(rate);
    item.mutable_connectivity()->set_normalizevalue(share);
    const auto add = [](std::vector<int> pFrom, auto& pTo) { pTo.Add(pFrom.begin(), pFrom.end()); };
    add(mInput.GetCombineProps(), *item.mutable_genproplist());
    add(mInput.GetTriggerProps(), *item.mutable_triproplist());
    add(mInput.GetMagics(), *item.mutable_usetoollist());
    const int layers = mInput.CalculateRemainGoalLayer();
    GoalDataDetail& goals = *item.mutable_goaldetail();
    goals.set_absolutevalue(layers);
    goals.set_normalizevalue(static_cast<float>(layers) / static_cast<float>(mMaxRemainGoalLayer));
    for (const auto& [goal, count] : mInput.GetRemainGoals()) {
        goals.add_goadid(goal);
        goals.add_goallayers(count);
    }
    const DDA::DDAController& controller = mBoard.Controller;
    item.set_propvalue(controller.CalculatePropValue(share, mMaxRemainGoalLayer, layers, pInputEffect));
    item.set_inputvalue(controller.CalculateInputValue(pInputEffect, share, mMaxRemainGoalLayer, layers));
    const DDA::DifficultyConfigs& weights = controller.ConfigMgr.GetDifficultyConfigs();
    // Goals left raise the score, while the prop value and the input value lower it. With 0.6, 0.2
    // and 0.4 and weights of 1, 0.5 and 0.5, it is 0.6 - 0.1 - 0.2 = 0.3.
    item.set_score(goals.normalizevalue() * weights.RemainGoalWeight - item.propvalue() * weights.PropValueWeight -
                   item.inputvalue() * weights.OperationValueWeight);
    item.set_emotion(CalculateEmotionValue(item, *mData));
    mInput.BeginNext();
    // The assignment yields the new element in the list, not the local item, so OnUseStep can go
    // on to fill in the adjustment and have it kept in the record.
    return *mData->mutable_datalist()->Add() = std::move(item);
}

void EliminateRecorderMgr::OnGoalCompleted(int, const Value& pGoalId, const Value&) {
    if (IsEnabled() && mIsLevelRunning) {
        GoalData& goals = *mData->mutable_gdata();
        const auto found = std::ranges::find(goals.goadidlist(), pGoalId.As<int>());
        // A goal that was not listed at the level's start is passed over. For the others, the
        // place found here is also the place in completedsteplist.
        if (found != goals.goadidlist().end()) {
            goals.set_completedsteplist(static_cast<int>(found - goals.goadidlist().begin()), mData->usestep());
        }
    }
}

void EliminateRecorderMgr::OnLevelEnd(int, const Value& pState, const Value&) {
    if (!IsEnabled() || !mIsLevelRunning) {
        return;
    }
    GoalData& goals = *mData->mutable_gdata();
    const int layers = mInput.CalculateRemainGoalLayer();
    goals.set_absolutevalue(layers);
    goals.set_normalizevalue(static_cast<float>(layers) / static_cast<float>(mMaxRemainGoalLayer));
    for (int i = 0; i < goals.goadidlist_size(); ++i) {
        const int* left = mInput.GetRemainGoals().Find(goals.goadidlist(i));
        goals.set_goallayers(i, left ? *left : goals.goallayers(i));
    }
    const auto state = pState.As<LevelState>();
    if (state == LevelState::NoStep) {  // the player may still buy some
        mData->set_resultstate(2);
        // The level stays open: nothing is saved and mIsLevelRunning remains true, so moves bought
        // now go into the same record.
        ProcessRecordEliData(InputEffectType::NoStep);
        return;
    }
    const bool wasOutOfMoves = mData->resultstate() == 2;
    // 1 is a win, 2 quitting after having run out of moves, 3 quitting without that, and 0 any
    // other end. Further moves do not reset the 2, so running out, buying more and then quitting
    // still gives 2.
    mData->set_resultstate(state == LevelState::Success ? 1 : state == LevelState::Quit ? (wasOutOfMoves ? 2 : 3) : 0);
    ProcessRecordEliData(InputEffectType::OnEnd);
    mInput.End();
    // Cleared so that a second end for the same level, by event or through OnAfterLevelLose,
    // returns at the top and the record is not saved twice.
    mIsLevelRunning = false;
    mSave(mData);
}

// Who leaves is gone before the board's next tick, which would tell.
void EliminateRecorderMgr::OnAfterLevelLose(int, const Value&, const Value&) {
    OnLevelEnd(0, LevelState::Quit, {});
}

float CalculateEmotionValue(const RecordableEliminateDataItem& pItem, const RecordableEliminateData& pData) {
    // Half is the neutral answer for the first move, which has none before it to compare with, and
    // for a list too short to hold the previous move's item.
    if (pData.usestep() <= 1 || pData.datalist_size() < pData.usestep() - 1) {
        return 0.5f;
    }
    const float perMove = 1 / static_cast<float>(pData.totalstep());
    const float left = pItem.goaldetail().normalizevalue();
    const float before = pData.datalist(pData.usestep() - 2).goaldetail().normalizevalue();
    const float behind = left - (1 - perMove * static_cast<float>(pData.usestep()));
    // The clamp turns five moves ahead of an even pace into 0, on pace into 0.5 and five behind
    // into 1. With 10 of 20 moves used, 0.6 left and 0.65 before, behind is 0.1, the clamp gives
    // 0.7 and the result is 0.95 * 0.7 = 0.665.
    return (left - before + 1) * std::clamp((behind + 5 * perMove) / (10 * perMove), 0.0f, 1.0f);
}

namespace RecordableEliminateDataExtension {

bool IsValid(const RecordableEliminateData& pData) {
    // Relies on the goal share that OnLevelEnd writes. After 8 of 20 moves, 0.35 left passes and
    // 0.5 does not; after all 20, both do.
    return pData.usestep() >= 1 && (pData.gdata().normalizevalue() <= 0.4f || pData.usestep() >= pData.totalstep());
}

void ModifyPropData(RecordableEliminateData& pData) {
    if (pData.usestep() < 1) {
        return;
    }
    const int count = pData.datalist_size();
    // Goes forward so that the next item's lists are read before they are replaced: from A, B, C,
    // D the first item gets B and the second C. Another call would shift the lists again.
    for (int i = 0; i < count; ++i) {
        RecordableEliminateDataItem& item = *pData.mutable_datalist(i);
        const RecordableEliminateDataItem from = i < count - 2 ? pData.datalist(i + 1)
                                                 : i == 0      ? RecordableEliminateDataItem()
                                                               : pData.datalist(0);
        *item.mutable_genproplist() = from.genproplist();
        *item.mutable_triproplist() = from.triproplist();
    }
}

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

/// Numbers and texts; of repeated fields one, by its place.
nlohmann::ordered_json Scalar(const Message& pMessage, const FieldDescriptor& pField, int pItem = -1) {
    const google::protobuf::Reflection& fields = *pMessage.GetReflection();
    switch (pField.cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            // Only int32 heeds pItem. A repeated field of another plain type needs its own
            // handling here, since the getters for single fields must not be used on repeated
            // ones.
            return pItem < 0 ? fields.GetInt32(pMessage, &pField) : fields.GetRepeatedInt32(pMessage, &pField, pItem);
        case FieldDescriptor::CPPTYPE_UINT64: return fields.GetUInt64(pMessage, &pField);
        case FieldDescriptor::CPPTYPE_FLOAT: return fields.GetFloat(pMessage, &pField);
        case FieldDescriptor::CPPTYPE_BOOL: return fields.GetBool(pMessage, &pField);
        case FieldDescriptor::CPPTYPE_STRING: return fields.GetString(pMessage, &pField);
        default: throw std::logic_error("no record has such a field: " + pField.full_name());
    }
}

nlohmann::ordered_json Write(const Message& pMessage) {
    const google::protobuf::Reflection& fields = *pMessage.GetReflection();
    auto json = nlohmann::ordered_json::object();
    for (int i = 0; i < pMessage.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor& field = *pMessage.GetDescriptor()->field(i);
        const bool isMessage = field.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE;
        // Asking for the key creates it as null; a single message that is not set keeps that null
        // and gets no Has key.
        nlohmann::ordered_json& value = json[field.name()];
        if (field.is_repeated()) {
            value = nlohmann::ordered_json::array();
            for (int item = 0; item < fields.FieldSize(pMessage, &field); ++item) {
                value.push_back(isMessage ? Write(fields.GetRepeatedMessage(pMessage, &field, item))
                                          : Scalar(pMessage, field, item));
            }
        } else if (!isMessage) {
            value = Scalar(pMessage, field);
            // value must be written before this line: ordered_json keeps its members in a vector,
            // so adding the Has key may move them and leave value dangling.
            json["Has" + field.name()] = fields.HasField(pMessage, &field);
        } else if (fields.HasField(pMessage, &field)) {
            value = Write(fields.GetMessage(pMessage, &field));
        }
    }
    return json;
}

}  // namespace

std::string ToJson(const RecordableEliminateData& pData) {
    return ToShortJson(Write(pData));
}

}  // namespace RecordableEliminateDataExtension
}  // namespace Tolvar::Eliminate

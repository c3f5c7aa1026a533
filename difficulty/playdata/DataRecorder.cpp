/*
 * Keeps the data of one try from the moment its level is set up until shortly after it is saved.
 * Board events open the try, add an entry with predictions for each move and note the result;
 * global events report bought moves, used magic and a final loss. A win is saved after a short
 * delay and a loss at once, both through End and SaveToLocal. The data is shared by pointer, so a
 * delayed save still holds its own try when the next has begun. Two timers and a model that may
 * arrive late are guarded so that they cannot touch a newer try.
 */
#include "difficulty/playdata/DataRecorder.h"

#include "board/model/BoardEvents.h"
#include "board/model/LevelData.h"
#include "board/rules/LogicApi.h"
#include "difficulty/DDAEvent.h"
#include "difficulty/DDALog.h"
#include "difficulty/inlevel/DDAController.h"
#include "difficulty/prediction/DecisionTreeModel.h"
#include "engine/core/Clock.h"
#include "engine/core/NamedEnum.h"
#include "ids/GlobalEvent.h"

using namespace Tolvar::Eliminate;
using ZelFramework::DDAEvent;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::TimeUnit;

namespace Tolvar::DynamicDifficultyAdjustment::Emotion {

namespace {

constexpr int Window = 3;         // moves that the decision tree looks back
constexpr int SampleCount = 100;  // games that the bootstrap plays

}  // namespace

DataRecorder::DataRecorder(const DDABoard& pBoard, uint32_t pSeed) : mBoard(pBoard), mInput(pBoard.Env), mUtil(pSeed) {
    auto& board = mBoard.BoardEvents;
    board.Subscribe<&DataRecorder::OnLevelBefore>(EliminateEvent::Eli_Level_OnBefore, *this);
    board.Subscribe<&DataRecorder::OnLevelRunningBefore>(EliminateEvent::Eli_Level_OnRunningBefore, *this);
    board.Subscribe<&DataRecorder::OnUseStep>(EliminateEvent::Eli_Step_Use, *this);
    board.Subscribe<&DataRecorder::OnLevelEnd>(EliminateEvent::Eli_Level_OnEnd, *this);
    auto& game = mBoard.GlobalEvents;
    game.Subscribe<&DataRecorder::OnAfterLevelLose>(GlobalEvent::Global_AfterLevelLose, *this);
    game.Subscribe<&DataRecorder::OnBuyAddStep>(GlobalEvent::Global_OnBuyAddStep, *this);
    game.Subscribe<&DataRecorder::OnRecoverLevelEnd>(GlobalEvent::Global_OnRecoverLevelEnd, *this);
    // The five kinds share one handler, because uses are counted together.
    for (const int magic : {GlobalEvent::Global_EliUseCompletedMagic1, GlobalEvent::Global_EliUseCompletedMagic2,
                            GlobalEvent::Global_EliUseCompletedMagic3, GlobalEvent::Global_EliUseCompletedMagic4,
                            GlobalEvent::Global_EliUseCompletedMagic5}) {
        game.Subscribe<&DataRecorder::OnUseMagic>(magic, *this);
    }
}

DataRecorder::~DataRecorder() {
    // Both timer callbacks capture this, so they have to be gone before the object is.
    Cancel(mSaveTimer);
    Cancel(mForgetTimer);
    mBoard.BoardEvents.UnsubscribeByTarget(this);
    mBoard.GlobalEvents.UnsubscribeByTarget(this);
}

void DataRecorder::Cancel(int& pTimer) {
    // -1 stands for no timer. Setting it back makes a second call harmless.
    if (pTimer != -1) {
        mBoard.Timers.DeleteTimer(pTimer);
        pTimer = -1;
    }
}

bool DataRecorder::HasData(const char* pWhere) const {
    if (!mCurrentData) {
        DDALog::Error("{0} error! mCurrentData is null", pWhere);
    }
    return mCurrentData != nullptr;
}

// ---- The try

void DataRecorder::OnLevelBefore(int, const Value&, const Value&) {
    if (!IsEnable) {
        return;
    }
    DDALog::Info("OnLevelBefore");
    // The timer of the last try would otherwise clear mCurrentData when its half second is over,
    // and with it the try that starts here.
    Cancel(mForgetTimer);
    mHasAddStep = false;
    // A new object and not a cleared one: a save that is still waiting holds the old one.
    mCurrentData = std::make_shared<LevelPlayData>();
    mInput.BeginNext();

    LevelPlayData& data = *mCurrentData;
    const LevelData& level = *mBoard.Env.CurLevelData;
    data.Level = level.Level;
    data.LevelVersion = level.Version;
    const DDALevel facts = mBoard.Game.GetLevelFacts(level.Level);
    data.EditorLevel = facts.EditorId;
    data.HardType = facts.HardType;
    data.PassRate = facts.PassRate;
    data.TestId = mBoard.Game.GetTestId();
    data.TimeStamp = static_cast<int64_t>(ZelFramework::Core::TimerUtil::GetUTCMilliseconds());
    data.TryNumber = mBoard.Game.CountTry(ZelFramework::Format("level_{0}_try_number_dda_module", data.Level));
    data.RecordableDataFileName = mBoard.Game.GetRecordKey();
    // Start and rest are the same here; End reads the rest again.
    data.InitialGoals = data.RemainGoals = mInput.GetRemainGoals();
    data.InitialGoalLayer = mBoard.Env.LogicApi->GetInitialGoalsLayers();
    data.InitialStepCount = data.RemainStepCount = level.TotalStep;
    data.DDAData = GetAdjustment();
    mBoard.Game.DescribeStart(data);
    InitDecisionTree(facts.LearnedId());
}

void DataRecorder::InitDecisionTree(int pLearnedId) {
    mDTModel = nullptr;
    // Raised before the lookup, so that a model still on its way for the last level is turned away
    // even if this level has none.
    const int version = ++*mDTModelVersion;
    const std::string* name = mBoard.Config.PredictCompleteStepModelMap.Find(pLearnedId);
    if (!name) {
        return;
    }
    // The callback may run after the recorder is gone. The weak pointer tells, and has to be asked
    // before any member is used.
    mBoard.Game.LoadModel(*name, [=, this, current = std::weak_ptr(mDTModelVersion)](auto pModel) {
        const auto newest = current.lock();
        if (!newest) {
            return;
        }
        // Two levels opened in quick succession give versions 1 and 2; when the model for 1
        // arrives, the current number is 2 and it is dropped.
        if (*newest != version) {
            DDALog::Warning("初始化关卡完成步数预测模型失败, 初始化版本Id不一致: {0}/{1}, 关卡编辑器Id: {2}", version,
                            *newest, pLearnedId);
            return;
        }
        mDTModel = std::move(pModel);
        DDALog::Debug("初始化关卡完成步数预测模型{0}, 关卡编辑器Id: {1}", mDTModel ? "成功" : "失败", pLearnedId);
    });
}

void DataRecorder::OnLevelRunningBefore(int, const Value&, const Value&) {
    // Once moves were bought, a further event of this kind must not replace the start time and the
    // first connectivity rate. HasData comes last because it writes an error, which is wanted just
    // when data is due.
    if (IsEnable && !mHasAddStep && HasData("OnLevelRunningBefore")) {
        mCurrentData->RunningBeforeTime = static_cast<float>(Engine::Clock::RealTime());
        mCurrentData->InitialConnectivityRate = mInput.CalculateMaxConnectivityRate();
    }
}

void DataRecorder::OnUseStep(int, const Value& pInputEffect, const Value&) {
    if (!IsEnable || !HasData("OnUseStep")) {
        return;
    }
    LevelPlayData& data = *mCurrentData;
    // Counted before the step is recorded, which takes its number from here: the first move gets
    // 1.
    ++data.UseStepCount;
    --data.RemainStepCount;
    // A reference into the list, used down to the last line; nothing called in between may add to
    // the list, or it would dangle. The predictions below need the step to be in the list already.
    StepData& step = data.StepDataList.emplace_back(GetCurrentStepData(pInputEffect.As<int>()));
    DDAUtil::PredictCompleteStep(data);
    Predict(step, mBoard.Config.StrategyType);
    // Comes after the step was read from mInput, so that the next move is measured from here.
    mInput.BeginNext();
    // Listeners get the whole try, with the new step and its predictions already filled in.
    mBoard.Events.PublishImmediately(DDAEvent::DDA_StepDataRecordCompleted, mCurrentData);
    mBoard.Controller.Record_New(data, step);
}

StepData DataRecorder::GetCurrentStepData(int pInputEffect) {
    StepData step = StepData::Record(mInput, mCurrentData->UseStepCount, pInputEffect);
    // Asked for each move, as adjustment can be switched during a level; the value in DDAData is
    // the one from the start.
    step.IsEnableDDA = GetAdjustment().IsEnable;
    return step;
}

const StepData* DataRecorder::GetOrCreateLastStepData() {
    if (!mCurrentData) {
        return nullptr;
    }
    // Made once and then kept, so later calls return the same entry even if the board has changed
    // since.
    if (!mCurrentData->LastData) {
        mCurrentData->LastData.emplace(GetCurrentStepData(InputEffectType::OnEnd));
    }
    return &*mCurrentData->LastData;
}

// ---- Predictions

void DataRecorder::Predict(StepData& pStep, EQuantile pQuantile) {
    // A failure of the tree is logged and leaves its number as it was; the bootstrap below still
    // runs.
    try {
        pStep.PredictStepCountByDT = mUtil.PredictCompleteStepByDecisionTree(mDTModel.get(), *mCurrentData, Window);
    } catch (const std::exception& error) {
        DDALog::Error("PredictCompleteStepByDecisionTree error: {0}", error.what());
    }
    const auto bootstrap = mUtil.PredictCompleteStepByBootstrap(*mCurrentData, pQuantile, SampleCount);
    pStep.PredictStepCountByBootstrap = RoundToInt(bootstrap.Middle);
    pStep.PredictStepCountByBootstrapMin = bootstrap.Low;
    pStep.PredictStepCountByBootstrapMax = bootstrap.High;
}

int DataRecorder::PredictCompleteStep(const StepData& pStep) {
    // Without a recorded move there is nothing to go by, and 0 stands for no prediction.
    if (!mCurrentData || mCurrentData->StepDataList.empty()) {
        return 0;
    }
    LevelPlayData data = *mCurrentData;  // a script may ask while the real one is being worked on
    data.StepDataList.push_back(pStep);
    // The given step counts as one more move: after 12 used moves the copy says 13.
    ++data.UseStepCount;
    return DDAUtil::PredictCompleteStep(data);
}

int DataRecorder::PredictRemainStepInLevelFail() {
    const int predicted = mCurrentData ? PredictCompleteStep(GetCurrentStepData(InputEffectType::NoStep)) : 0;
    // Below 0 when moves are missing: 25 at the start and a prediction of 31 give -6. Bought moves
    // are not included. A result of 0 can also mean that no prediction was possible, and that test
    // also keeps a null mCurrentData from being read.
    return predicted == 0 ? 0 : mCurrentData->InitialStepCount - predicted;
}

std::vector<int> DataRecorder::GetCurLevelGenProps() {
    std::vector<int> props;
    if (!mCurrentData) {
        ZelFramework::HLog::Warning("GetCurLevelGenProps warring! 当前尚未初始化关卡数据记录器");
        return props;
    }
    const auto add = [&](const StepData& pStep) {
        props.insert(props.end(), pStep.IncreasedProps.begin(), pStep.IncreasedProps.end());
    };
    std::ranges::for_each(mCurrentData->StepDataList, add);
    // The closing step is made for this answer but not stored, because storing it in the middle of
    // a level would fix it too early for End.
    add(mCurrentData->LastData ? *mCurrentData->LastData : GetCurrentStepData(InputEffectType::OnEnd));
    return props;
}

float DataRecorder::CalculateStepPredictOffset(const LevelPlayData& pData, int StepData::*pPrediction) {
    constexpr int FirstStep = 6;
    float sum = 0;
    int count = 0;
    for (const StepData& step : pData.StepDataList) {
        // Early moves and those without a prediction are left out. With 20 moves used in the end,
        // predictions of 24 at move 6 and 19 at move 7 give (4 + 1) / 2 = 2.5.
        if (step.*pPrediction >= 1 && step.StepIndex >= FirstStep) {
            sum += static_cast<float>(std::abs(step.*pPrediction - pData.UseStepCount));
            ++count;
        }
    }
    // With no prediction to judge, this gives 0 and not a division by zero, so 0 is also the
    // result of a perfect one.
    return sum / static_cast<float>(std::max(count, 1));
}

// ---- The end

void DataRecorder::OnLevelEnd(int, const Value& pState, const Value&) {
    if (!IsEnable) {
        return;
    }
    const auto state = pState.As<LevelState>();
    DDALog::Info("OnLevelEnd: {0}", Engine::NameOf(state));
    if (!HasData("OnLevelEnd")) {
        return;
    }
    const bool isLost = state == LevelState::NoStep || state == LevelState::Quit;
    // 1 is won, 2 is lost or left, 0 is anything else.
    mCurrentData->ResultState = state == LevelState::Success ? 1 : isLost ? 2 : 0;
    // A loss is not closed here, since moves may still be bought; OnAfterLevelLose does it once
    // the loss is final.
    if (state == LevelState::Success) {
        End(0.1f);
    }
}

void DataRecorder::OnAfterLevelLose(int, const Value&, const Value&) {
    if (IsEnable && HasData("OnAfterLevelLose")) {
        if (mBoard.Env.LogicApi->GetLevelState() == LevelState::Quit) {
            mCurrentData->ResultState = 2;  // the board tells only with its next tick
        }
        End(0);
    }
}

void DataRecorder::End(float pDelayTime) {
    // Callers have to make sure that there is data; it is not checked again.
    LevelPlayData& data = *mCurrentData;
    data.RemainGoals = mInput.GetRemainGoals();
    GetOrCreateLastStepData();
    StepData& last = *data.LastData;
    // Works on a copy with the closing step added, so the list keeps just real moves. It gives 0
    // if the try had none.
    last.PredictStepCount = PredictCompleteStep(last);
    // The closing step uses a fixed quantile, whereas the moves before it use the one from the
    // settings.
    Predict(last, EQuantile::Q80);
    data.StepPredictOffset = CalculateStepPredictOffset(data, &StepData::PredictStepCount);
    data.StepPredictOffsetByDT = CalculateStepPredictOffset(data, &StepData::PredictStepCountByDT);
    data.StepPredictOffsetByBootstrap = CalculateStepPredictOffset(data, &StepData::PredictStepCountByBootstrap);
    if (pDelayTime <= 0) {
        SaveToLocal(mCurrentData);
        return;
    }
    Cancel(mSaveTimer);
    // The callback holds the ended try itself, as mCurrentData may point to the next one by the
    // time it runs. It also clears the timer's number, so that a later Cancel does not delete a
    // timer that has already fired.
    mSaveTimer = mBoard.Timers.AddTimer(pDelayTime, TimeUnit::Second, [this, ended = mCurrentData](int) {
        mSaveTimer = -1;
        SaveToLocal(ended);
    });
}

/// The next try may have begun meanwhile: it goes on.
void DataRecorder::SaveToLocal(const std::shared_ptr<LevelPlayData>& pData) {
    DDALog::Info("SaveToLocal");
    // Adds the closing details, so it has to come before the data is saved.
    mBoard.Game.DescribeEnd(*pData);
    mBoard.Game.Save(pData);
    // If a new try has taken its place, mInput already measures that one and must not be ended
    // here.
    if (pData == mCurrentData) {
        mInput.End();
        Cancel(mForgetTimer);
        // The data stays readable for another half second. A level that starts within that time
        // cancels the timer.
        mForgetTimer = mBoard.Timers.AddTimer(0.5f, TimeUnit::Second, [this](int) {
            mCurrentData = nullptr;
            mForgetTimer = -1;
        });
    }
}

// ---- What else happens to it

void DataRecorder::OnBuyAddStep(int, const Value&, const Value&) {
    if (!IsEnable) {
        return;
    }
    // Set even when there is no data, so that OnLevelRunningBefore stays quiet afterwards.
    mHasAddStep = true;
    if (HasData("OnAddLevelStep")) {
        // Takes back the loss that OnLevelEnd noted: the try is open again.
        mCurrentData->ResultState = 0;
        ++mCurrentData->AddStepCount;
        DDALog::Info("OnAddLevelStep: {0}", mCurrentData->AddStepCount);
    }
}

void DataRecorder::OnRecoverLevelEnd(int, const Value&, const Value&) {
    if (IsEnable && mCurrentData) {  // a level that is over when it is there again has its record
        // The resumed try is saved under a new key. Missing data is normal here, so it is tested
        // without the error that HasData would log.
        mCurrentData->RecordableDataFileName = mBoard.Game.GetRecordKey();
    }
}

void DataRecorder::OnUseMagic(int, const Value&, const Value&) {
    if (IsEnable && HasData("OnUseMagic")) {
        ++mCurrentData->UseMagicCount;
    }
}

}  // namespace Tolvar::DynamicDifficultyAdjustment::Emotion

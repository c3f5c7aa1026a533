/*
 * Answers what the difficulty logic asks about the player and the level, from scripts, level
 * tables, settings and the running board, and stores what it learned of a level. Script functions
 * are looked up by name, and most questions have a fallback where no answer comes. Save hands its
 * data to a coroutine that may first wait for the player's answers, then enters the key for upload
 * and at last writes JSON on a worker. Uploads take place only once StartUploads has made the
 * uploader; without it files are still written.
 */
#include "level/LiveDDAGame.h"

#include "difficulty/DDALog.h"
#include "difficulty/prediction/DecisionTreeModel.h"
#include "engine/assets/Assets.h"
#include "engine/async/Jobs.h"
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "guide/GuideModule.h"
#include "ids/LevelFolders.h"
#include "level/ABTestMgr.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "level/PlayerIdentity.h"
#include "lua/LuaMgr.h"
#include "platform/PhoneMgr.h"
#include "replay/record/OperationRecorderMgr.h"
#include "resources/IResService.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "widgets/dialogs/TagView.h"

#include <numeric>

using namespace Tolvar::DynamicDifficultyAdjustment;

using ZelFramework::Core::IResService;

namespace Tolvar {

namespace {

/// What scripts answer; nothing when they cannot.
template <class T>
std::optional<T> Ask(const char* pFunction) {
    // The function is looked up again at each call and no reference is kept. Nothing comes back
    // when it is not found, so each caller picks its own fallback.
    const Engine::ScriptRef function = LuaMgr::Find(pFunction);
    return function ? std::optional(function.Send<T>()) : std::nullopt;
}

/// The results of earlier rounds, each a table with the names of the record's fields.
template <class Result>
std::optional<std::vector<Result>> AskResults(const char* pFunction) {
    // Each result comes as a map from field name to number. Wrapping the maps as a data file lets
    // the reader that fills records by field name do the conversion. "No answer" stays nothing and
    // is not the same as an answer with an empty list.
    const auto answer = Ask<std::vector<std::map<std::string, int>>>(pFunction);
    if (!answer) {
        return std::nullopt;
    }
    const Engine::DataFile file = Engine::DataFile::Of(*answer);
    return file.Root().As<std::vector<Result>>();
}

}  // namespace

std::optional<std::string> LiveDDAGame::Load(const std::string& pAddress) {
    return IResService::LoadText(pAddress);
}

std::string LiveDDAGame::GetUid() {
    return PlayerIdentity::GetUid();
}
int LiveDDAGame::GetTestId() {
    return DDAModule::GetTestId();
}
std::optional<int> LiveDDAGame::GetDDAIndex(int pLevel) {
    // Ask passes no arguments, so the lookup is written out here to hand over the level.
    const Engine::ScriptRef function = LuaMgr::Find("DDAMgr.GetDDAIndex");
    return function ? std::optional(function.Send<int>(pLevel)) : std::nullopt;
}
int LiveDDAGame::GetDDAVersion() {
    return LuaMgr::Call<int>("DDAMgr.GetDDAVersion");
}
void LiveDDAGame::SetDDAVersion(int pVersion) {
    LuaMgr::Call("DDAMgr.SetDDAVersion", pVersion);
}
bool LiveDDAGame::GetIsSuperRainbowActive() {
    return Eliminate::EcsController::MainEnv()->IsSuperRainbowActive;
}

int LiveDDAGame::GetLevel() {
    return EliminateModule::Instance().GetLevel();
}

DDALevel LiveDDAGame::GetLevelFacts(int pLevel) {
    const ABTestMgr& levels = *ABTestMgr::Instance();
    // IsRound follows the mode the game is in now, not pLevel; the other facts are looked up for
    // pLevel. Asking about another level still gives the present mode.
    return {.EditorId = levels.GetLevelEditorId(pLevel),
            .IsRound = EliminateModule::Instance().GetLevelMode() == Eliminate::ELevelMode::TopLevels,
            .HardType = levels.GetLevelType(pLevel),
            .PassRate = levels.GetLevelPassRate(pLevel),
            .EnableDDA = levels.GetLevelEnableDDA(pLevel),
            .CoinExpectation = levels.GetCoinLevelExpectation(pLevel),
            .ExpectedSteps = levels.GetDDAExpectedStepCountData(pLevel)};
}

void LiveDDAGame::LoadModel(const std::string& pName,
                            std::function<void(std::shared_ptr<const DecisionTreeModel>)> pCompleted) {
    // The lambda captures nothing and takes both values as parameters on purpose: parameters are
    // kept in the coroutine's frame, while captures would go with the lambda when LoadModel
    // returns, before the parsing is over.
    const auto read = [](std::string pText, auto pDone) -> Engine::Task<> {
        // The closure owns the text, so the worker shares nothing with this object while it
        // parses.
        const auto parse = [text = std::move(pText)] { return DecisionTreeModel::FromJson(text); };
        pDone(co_await Engine::OnWorker(parse));
    };
    if (const auto text = LoadText(DecisionTreeModel::PathOf(pName))) {
        mRoutines.Start(read(*text, std::move(pCompleted)));
    } else {
        // Without a text the callback runs with null before LoadModel returns; with one it runs
        // from the coroutine, after the worker has parsed. Callers must be ready for both orders.
        pCompleted(nullptr);
    }
}

int LiveDDAGame::CountTry(const std::string& pName) {
    Engine::Settings& settings = Engine::Settings::Get();
    // A level that is shown again does not count as a try. With 4 stored, a real start stores and
    // returns 5, while a replay returns 4 and leaves the setting alone.
    if (!EliminateModule::Instance().Recorder->EnableReshow) {
        settings.SetInt(pName, settings.GetInt(pName) + 1);
    }
    return settings.GetInt(pName);
}

void LiveDDAGame::DescribeStart(LevelPlayData& pData) {
    pData.UserData.Uid = PlayerIdentity::GetUid();
    pData.UserData.Version = PlayerIdentity::GetVersion();
    pData.UserData.Country = PhoneMgr::OnGetCountry();
    pData.UserData.Platform = "ANDROID";
    // Scripts that give no answer lead to an empty set of numbers, so WriteData runs in either
    // case.
    pData.UserData.WriteData(Ask<Emotion::Numbers>("DDAMgr.GetUserData").value_or(Emotion::Numbers()));
    pData.AbilityData.WriteData(Ask<Emotion::Numbers>("DDAMgr.GetAbilityData").value_or(Emotion::Numbers()));
    pData.IsGuideLevel = Guide::GuideModule::Instance()->CheckIsValidEnterLevelGuide(GetLevel());
    pData.IsTopLevel = EliminateModule::Instance().GetLevelMode() == Eliminate::ELevelMode::TopLevels;
    pData.ABTestId = ABTestMgr::Instance()->GetABTestId();
    if (EliminateModule::Instance().Recover->IsRecover()) {  // what its record does again is not told anew
        const Spending spent = EliminateModule::Instance().Recover->GetSpent();
        // The entries are added up over all boosters: 1, 0 and 2 give a count of 3.
        pData.UseMagicCount = std::accumulate(spent.Boosters.begin(), spent.Boosters.end(), 0);
        pData.AddStepCount = spent.AddSteps;
    }
}

void LiveDDAGame::DescribeEnd(LevelPlayData& pData) {
    using Emotion::Numbers;
    using Emotion::Values;
    // Cleared before it is filled anew, so that a number from the start which scripts no longer
    // give does not stay behind.
    pData.AbilityData = {};
    pData.AbilityData.WriteData(Ask<Numbers>("DDAMgr.GetAbilityData").value_or(Numbers()));
    // Made anew at each call; activity data that was there before is dropped.
    Emotion::ActivityData& activities = pData.ActivityData.emplace();
    activities.WriteData(Ask<Numbers>("DDAMgr.GetActivityData").value_or(Numbers()));
    // Handed on as an optional, unlike its neighbours: the writer can tell "scripts gave no
    // answer" from "the answer is empty". The two result histories below do the same.
    activities.WriteBattleRoyalData(Ask<Numbers>("DDAMgr.GetBattleRoyalData"));
    activities.WriteDigTreasureData(Ask<Values>("DDAMgr.GetDigTreasureData").value_or(Values()));
    activities.WriteFivePersonCompetitionData(Ask<Values>("DDAMgr.GetFivePersonCompetitionData").value_or(Values()));
    activities.WriteFivePersonCompetitionResultData(
        AskResults<Emotion::FivePersonCompetitionResultData>("DDAMgr.GetFivePersonCompetitionResultHistory"));
    activities.WriteSkyDashData(Ask<Values>("DDAMgr.GetSkyDashData").value_or(Values()));
    activities.WriteSkyDashResultData(AskResults<Emotion::SkyDashResultData>("DDAMgr.GetSkyDashResultHistory"));
}

void LiveDDAGame::StartUploads() {
    const bool isRelease = !GameFacts::Get().IsDevelopment;
    // Version and uid are given as functions, not as values, so the uploader gets what holds when
    // it asks, for instance after a login has changed the uid. A second call replaces the
    // uploader.
    mUploader.emplace(DataUploader::Game{.GameMode = isRelease ? "Release" : "Development",
                                         .GetVersion = &PlayerIdentity::GetVersion,
                                         .GetUid = &PlayerIdentity::GetUid,
                                         .Upload = &Tq::TqFileUpload::UploadFile});
}

void LiveDDAGame::Save(std::shared_ptr<LevelPlayData> pData) {
    // The coroutine shares ownership of the data, so the level may let go of it while the
    // questions are open or the file is being written.
    mRoutines.Start(SaveAsync(std::move(pData)));
}

/// A level that is only shown has no key.
Engine::Task<> LiveDDAGame::SaveAsync(std::shared_ptr<LevelPlayData> pData) {
    const std::string key = pData->RecordableDataFileName;
    // Leaves before the questions are shown: with low storage or no key the player is not asked,
    // and nothing is written or entered for upload.
    if (ZelFramework::LogConfig::IsLowOnStorage || key.empty()) {
        co_return;
    }
    if (DDAModule::Instance()->DDAConfig.IsCollectDifficultyAndInterestInfo) {
        const TagView questions;
        Engine::Wait answers = questions.AwaitCompleted();
        // All that follows waits for this, so the answers get into the JSON below. They must be
        // read inside this block, as the view ends with it.
        co_await answers;
        pData->TagData.emplace() = {questions.Difficulty(), questions.Interest()};
    }
    // The list has both keys before anything takes time: whatever is written by then is sent, also by a later run.
    if (mUploader) {
        mUploader->TryUploadLevelPlayData(key);
        // A level without a single step has play data to send, but its operations are left out.
        if (!pData->StepDataList.empty()) {
            UploadOperationData(key);
        }
    }
    const std::filesystem::path file = LevelFolders::LevelPlayDataDetail() / (key + ".json");
    // The text is made here and not on the worker, which gets only copies of path and text. It
    // never touches pData, which others may still hold.
    const std::string text = pData->ToJson();
    const auto write = [file, text] { return Engine::WriteFile(file, text); };
    // The outcome only chooses the word in the log, success or failure.
    const bool isSaved = co_await Engine::OnWorker(write);
    DDALog::Debug("保存关卡游玩详细数据{0}, local path: {1}", isSaved ? "成功" : "失败", file.string());
}

// Uses mUploader without looking whether it is there, so it may be called only where that has been
// checked, as SaveAsync does.
void LiveDDAGame::UploadOperationData(const std::string& pKey) {
    if (GetRecordKey() == pKey) {  // the next level may write its own by now
        EliminateModule::Instance().Recorder->ReleaseSaver();
    }
    const std::filesystem::path record = LevelFolders::RecordableData() / pKey;
    // The record is a file named by the bare key, without the ".json" that the play data has.
    if (std::filesystem::exists(record)) {
        mUploader->TryUploadOperationData(pKey);
    } else {
        DDALog::Error("上传玩家关卡操作数据失败! 文件不存在, Path : {0}", record.string());
    }
}

/// What is only shown has its record already.
std::string LiveDDAGame::GetRecordKey() {
    // The empty key also matters to UploadOperationData: it equals no key that SaveAsync lets
    // through, so the recorder is left alone while a level is shown again.
    return Eliminate::EcsController::MainEnv()->IsShownAgain() ? "" : EliminateModule::Instance().Recorder->Data.Key;
}

// ---- What scripts hear

using Table = std::map<std::string, ZelFramework::Value>;

void LiveDDAGame::OnDDARatioChangeInLevel(const DDARatioChangeInLevelData& pChange) {
    // The strings are the names under which scripts find the values. Renaming a field here must
    // leave them as they are, or be done in the scripts too.
    LuaMgr::Call("DDAMgr.OnDDARatioChangeInLevel", Table{{"SubStrategyType", pChange.SubStrategyType},
                                                         {"Ratio1", pChange.Ratio1},
                                                         {"Ratio2", pChange.Ratio2},
                                                         {"Ratio3", pChange.Ratio3},
                                                         {"Ratio4", pChange.Ratio4}});
}

void LiveDDAGame::EventRecord(const EventRecordData& pMove) {
    LuaMgr::Call("DDAMgr.EventRecord", Table{{"Level", pMove.Level},
                                             {"TryCount", pMove.TryCount},
                                             {"CurStep", pMove.CurStep},
                                             {"NRemainingGoals", pMove.NRemainingGoals},
                                             {"DDAScore", pMove.DDAScore},
                                             {"DDAIndex", pMove.DDAIndex},
                                             {"DDADifficulty", pMove.DDADifficulty},
                                             {"EliOpType", pMove.EliOpType},
                                             {"CR", pMove.CR},
                                             {"NCR", pMove.NCR}});
}

}  // namespace Tolvar

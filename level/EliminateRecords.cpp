/*
 * Turns the record of a try into texts and sends them where they belong. SaveEliminateData builds
 * the texts on a worker, posts the report to the game server, and in developer packages goes on to
 * write files and, if the settings ask for it, to upload both texts. Failed posts and failed
 * writes are logged and do not stop the steps after them.
 */
#include "level/EliminateRecords.h"

#include "difficulty/inlevel/LevelPlayDataMgr.h"
#include "engine/assets/Assets.h"
#include "engine/async/Jobs.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "framework/logging/HLog.h"
#include "ids/LevelFolders.h"
#include "level/GameFacts.h"
#include "platform/HttpUtil.h"
#include "resources/IResService.h"
#include "resources/hotupdate/CDNUpload.h"
#include "resources/hotupdate/ReGengXinSystem.h"

#include <nlohmann/json.hpp>

using namespace Tolvar::Eliminate;
using ZelFramework::Format;
using ZelFramework::HLog;
using ZelFramework::Core::IResService;

namespace Tolvar {

namespace {

/// Whether that is what the server says; its answer may be anything.
bool IsTaken(const std::string& pAnswer) {
    try {
        // A missing "code" or an answer that is no object throws, and the catch below turns that
        // into a no.
        return Engine::ReadJson(pAnswer).at("code") == 0;
    } catch (const std::exception&) {
        return false;
    }
}

/// Nothing is tried again.
void PostReport(const std::string& pReport, int pLevel) {
    constexpr int Public = 2, InTheHouse = 0, Timeout = 4;
    const std::string server =
        ZelFW::HotUpdateSettings::Load().GetNetServiceBaseUrl(GameFacts::Get().IsDevelopment ? InTheHouse : Public);
    // The post is not waited for. The callback may run after this function has returned, so it
    // holds its own copy of the level, and all it does is log.
    HttpUtil::Post(
        server + "levelPlayData/save", HttpUtil::Token, pReport, Timeout,
        [pLevel](bool pSucceeded, const std::string& pText) {
            if (pSucceeded && IsTaken(pText)) {
                HLog::Debug("[DDA] UploadLevelPlayData to server success! level:{0}\nmsg:{1}", pLevel, pText);
            } else {
                HLog::Warning("[DDA] UploadLevelPlayData to server failed! level:{0}\nException:{1}", pLevel, pText);
            }
        });
}

}  // namespace

// Both parameters are taken by value because they must survive the waits: the coroutine keeps its
// own share of pData until it ends.
Engine::Task<> SaveEliminateData(std::shared_ptr<RecordableEliminateData> pData, DDA::DifficultyConfigs pConfigs) {
    const bool isDevelopment = GameFacts::Get().IsDevelopment;
    struct Texts {
        std::string Record;
        std::optional<std::string> Report;
    };
    // ModifyPropData changes the record itself and so comes first; both texts then show the
    // change. A record that is not valid still gets its Record text, but no Report.
    const auto write = [pData, isDevelopment] {
        RecordableEliminateDataExtension::ModifyPropData(*pData);
        Texts texts = {RecordableEliminateDataExtension::ToJson(*pData), std::nullopt};
        if (RecordableEliminateDataExtension::IsValid(*pData)) {
            texts.Report = DDA::LevelPlayDataMgr::SerializeLevelPlayDataToJsonString(*pData, !isDevelopment);
        }
        return texts;
    };
    // The worker writes to *pData, so no one else may touch the record until this wait is over.
    const Texts texts = co_await Engine::OnWorker(write);
    if (texts.Report) {
        PostReport(*texts.Report, pData->editorlevel());
    }
    if (!isDevelopment) {
        co_return;
    }
    // The player, the level and its version, and what the record's name has besides: six parts.
    const std::string& key = pData->recordabledatafilename();
    // The last part of the key is what follows its final underscore. For user 12, editor level
    // 345, version 2, level 340 and a key ending in "_77", the name is "12_345_2_340_77_0". A key
    // without an underscore is used whole, since npos + 1 is 0.
    const std::string name = Format("{0}_{1}_{2}_{3}_{4}_0", pData->userid(), pData->editorlevel(),
                                    pData->levelversion(), pData->level(), key.substr(key.rfind('_') + 1));
    const std::filesystem::path record = LevelFolders::EliminateData() / key;
    const std::string level = std::to_string(pData->editorlevel());
    const std::filesystem::path report = LevelFolders::LevelPlayData() / level / name;
    // The record is written first, and if that fails the report is not tried. Having no report
    // counts as success.
    const auto save = [record, report, texts] {
        return Engine::WriteFile(record, texts.Record) && (!texts.Report || Engine::WriteFile(report, *texts.Report));
    };
    if (!co_await Engine::OnWorker(save)) {
        HLog::Warning("EliminateRecorderMgr SaveDataAsync error!\n{0}", key);
    }
    // Reached even when the files could not be written, as the texts are still in memory. Without
    // a report the record is not uploaded either.
    if (texts.Report && pConfigs.UploadDataToServer) {
        ZelFW::CDNConfig store = {
            .Host = pConfigs.StoreHost, .EndPoint = pConfigs.StoreRegion, .UseUnsignedPayload = false};
        // The keys must be in the configuration before the uploader is made from it.
        store.ReadKeys();
        ZelFW::CDNUpload uploads(store);
        const std::string remote = "orvale/DataAnalyse/";
        co_await uploads.UploadText(*texts.Report, remote + "LevelPlayData/" + level + "/" + name);
        co_await uploads.UploadText(texts.Record, remote + "EliminateData/" + level + "/" + name);
    }
}

}  // namespace Tolvar

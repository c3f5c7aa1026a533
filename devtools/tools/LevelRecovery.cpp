/*
 * Gives developers three commands: one resumes a recorded level, the others look up the level that
 * a round of the top levels has for a test group. Recover() keeps the last key that worked in a
 * small file and falls back on it when given none. The two others share FindTopLevel(), which
 * reads both numbers and switches the group where needed, and they write their answer to the log.
 */
#include "devtools/tools/LevelRecovery.h"

#include "engine/core/Data.h"
#include "engine/core/Files.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/EliminateModule.h"
#include "replay/record/RecordableOperationData.h"

#include <sstream>
#include <stdexcept>

using ZelFramework::HLog;

namespace Tolvar {
namespace {

/// The record that a developer goes on with, kept beside the records.
struct RecoverLevelData {
    std::string RecoverKey;
    FIELDS(RecoverKey)

    static std::filesystem::path GetSavePath() {
        return RecordableOperationDataLoader::Folder() / "RecoverLevelData.json";
    }
    // No file gives an empty key without a word; a file that cannot be read as data is logged and
    // gives an empty key too.
    static std::string GetRecoverKey() {
        const auto text = Engine::ReadFile(GetSavePath());
        try {
            return text ? Engine::DataFile(*text, GetSavePath().string()).Root().As<RecoverLevelData>().RecoverKey : "";
        } catch (const Engine::DataError& error) {
            HLog::Error("Load RecoverLevelData Error: {0}", error.what());
            return "";
        }
    }
    static void SetRecoverKey(const std::string& pKey) {
        if (!Engine::WriteFile(GetSavePath(), Engine::DataFile::Of(RecoverLevelData{pKey}).Text())) {
            HLog::Error("SaveData RecoverLevelData Error: {0}", GetSavePath().string());
        }
    }
};

void Recover(const std::string& pKey) {
    const std::string key = pKey.empty() ? RecoverLevelData::GetRecoverKey() : pKey;
    // The key is stored only once the record has proved usable, so a mistyped one does not replace
    // the last good one.
    if (EliminateModule::Instance().Recover->Recover(key).CanRecover) {
        RecoverLevelData::SetRecoverKey(key);
    }
}

struct TopLevel {
    int Round = 0, ABTestId = 0, EditorId = 0;
};

/// The game's player belongs to that group from now on.
TopLevel FindTopLevel(const std::string& pRoundAndGroup) {
    TopLevel level;
    // "3 1" gives round 3 and group 1. "3" alone throws, while anything after the second number is
    // ignored.
    if (!(std::istringstream(pRoundAndGroup) >> level.Round >> level.ABTestId)) {
        throw std::invalid_argument("a round and a test group are needed, as in \"3 1\"");
    }
    // GetTopLevelId() is given the round alone, so the group has to be switched before it is
    // asked. Nothing is published when the player is in that group already.
    if (level.ABTestId != ABTestMgr::Instance()->GetABTestId()) {
        ZelFramework::Core::ZelDriver::GlobalEventSvc->PublishImmediately(ZelFramework::GlobalEvent::Global_SetABTestId,
                                                                          level.ABTestId);
    }
    level.EditorId = ABTestMgr::Instance()->GetTopLevelId(level.Round);
    return level;
}

void DebugTopLevelEditorId(const std::string& pRoundAndGroup) {
    const TopLevel level = FindTopLevel(pRoundAndGroup);
    HLog::Debug("[LevelRecover] 登顶关卡ID：{0} ABTestId：{1} Round：{2} 关卡", level.EditorId, level.ABTestId,
                level.Round);
}

void CheckLevelExist(const std::string& pRoundAndGroup) {
    const TopLevel level = FindTopLevel(pRoundAndGroup);
    EliminateModule& levels = EliminateModule::Instance();
    // Mode and round are set first, as the check itself is given no more than the id.
    levels.SetLevelMode(Eliminate::ELevelMode::TopLevels, level.Round);
    HLog::Debug("[LevelRecover] {0} 登顶关卡ID：{1} ABTestId：{2} Round：{3} 关卡",
                levels.Levels->CheckLevelExist(level.EditorId) ? "存在" : "不存在", level.EditorId, level.ABTestId,
                level.Round);
}

}  // namespace

std::vector<ZelFramework::DeveloperTool::Operation> LevelRecovery::Operations() {
    return {{"Recover", &Recover},
            {"DebugTopLevelEditorId", &DebugTopLevelEditorId},
            {"CheckLevelExist", &CheckLevelExist}};
}

}  // namespace Tolvar

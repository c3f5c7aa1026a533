/*
 * Reads the settings of the self-adjusting difficulty once and builds its systems for each board
 * that is played. InitServices comes first, since InitBoard does nothing unless the settings
 * enable it. Between InitBoard and LeaveBoard the systems listen to the events of the level and
 * the game; outside that time the queries give defaults.
 */
#include "level/DDAModule.h"

#include "difficulty/DDALog.h"
#include "difficulty/adjust/NewSimpleStrategy.h"
#include "engine/core/Random.h"
#include "framework/core/ZelDriver.h"
#include "level/EliminateModule.h"
#include "level/EliminateRecords.h"
#include "level/LiveDDAGame.h"
#include "lua/LuaMgr.h"
#include "platform/Services.h"

using namespace Tolvar::DynamicDifficultyAdjustment;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

DDAModule::DDAModule() {
    sInstance = this;
}
DDAModule::~DDAModule() {
    sInstance = nullptr;
}

void DDAModule::InitServices() {
    try {
        const std::optional<std::string> text = LiveDDAGame::Load(ConstDefine::DDAConfigPath);
        if (!text) {
            // Thrown into the handler below, so missing and unreadable settings end the same way.
            throw std::runtime_error("there are no settings");
        }
        const Engine::DataFile file(*text, "DDAConfig.json");
        DDAConfig = file.Root().As<DynamicDifficultyAdjustment::DDAConfig>();
        DDALog::EnableLogInfo = DDAConfig.EnableLogInfo;
        DDALog::EnableLogDebug = DDAConfig.EnableLogDebug;
        DDALog::EnableLogWarning = DDAConfig.EnableLogWarning;
        DDALog::EnableLogError = DDAConfig.EnableLogError;
        DDAConfig.Init(LiveDDAGame::Load(ConstDefine::DDAParamsConfigSavePath));
    } catch (const std::exception& error) {
        // Drops what was read before the error, so that no half-filled settings are used.
        DDAConfig = {};
        HLog::Error("[DDAModule] [Error] TryLoadDDAConfig error! Exception:{0}", error.what());
    }
}

void DDAModule::InitBoard(Eliminate::EcsEnv& pEnv) {
    if (!IsEnable()) {
        return;
    }
    EliminateModule& level = EliminateModule::Instance();
    auto game = std::make_unique<LiveDDAGame>();
    if (DDAConfig.IsUploadData && !Services::Get().UploadUrl().empty()) {
        game->StartUploads();
    }
    // The game must be in place first, as DDASystems is built on it, and the records are built on
    // Board in turn. Call LeaveBoard before a second InitBoard, because the assignment here
    // destroys the previous game.
    mGame = std::move(game);
    Board = std::make_unique<DDASystems>(pEnv, *level.EventSvc, *ZelDriver::GlobalEventSvc, *level.TimerSvc, DDAConfig,
                                         *mGame, static_cast<uint32_t>(Engine::Random::Next()));
    mRecords = std::make_unique<Eliminate::EliminateRecorderMgr>(Board->Board, [this](auto pData) {
        // Saving is started and not waited for; the configs are read when a record is ready.
        Engine::Forget(SaveEliminateData(pData, Board->Controller.ConfigMgr.GetDifficultyConfigs()));
    });
    DDALog::Info("初始化 动态难度控制模块");
}

void DDAModule::LeaveBoard() {
    // The reverse of the order in InitBoard: users go before what they use. Calling it again does
    // no harm, which Internal_Dispose relies on.
    mRecords = nullptr;
    Board = nullptr;
    mGame = nullptr;
}

Emotion::DDAData DDAModule::GetState() const {
    return Board ? Board->Recorder.GetAdjustment() : Emotion::DDAData();
}

void DDAModule::SetDDAState(bool pEnableLevelAdjust, int pDDAIndex) {
    if (Board && Board->Strategy) {
        Board->Strategy->SetDDAState(pEnableLevelAdjust, pDDAIndex);
    }
}

std::optional<std::string> DDAModule::AlwaysAdjust() {
    // Only NewSimpleStrategy can do this; any other strategy, or no board, gives nullopt.
    auto* strategy = Board ? dynamic_cast<NewSimpleStrategy*>(Board->Strategy.get()) : nullptr;
    if (!strategy) {
        return std::nullopt;
    }
    strategy->SetWL();
    return mGame->GetUid();
}

int DDAModule::GetTestId() {
    return LuaMgr::Call<int>("DDAMgr.GetTestId");
}

void DDAModule::SetTestId(int pTestId) {
    // Scripts get the number even without a board; a running strategy is told afterwards.
    LuaMgr::Call("DDAMgr.SetTestId", pTestId);
    if (Board && Board->Strategy) {
        Board->Strategy->OnTestIdChanged(pTestId);
    }
}

}  // namespace Tolvar

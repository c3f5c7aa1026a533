#include "telemetry/launch/LaunchTrackerMgr.h"

#include "engine/core/Clock.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

#include <map>

using Engine::Clock;
using ZelFramework::HLog;

namespace Tolvar::LaunchTrackerMgr {
namespace {

struct {
    std::map<std::string, double> Begun;  // by the stage, when
    double StartTime = 0;
    bool IsStarting = true;
} sState;

}  // namespace

void Init() {
    sState = {.StartTime = Clock::RealTime()};
}

void Mark(const std::string& pStage, LaunchTrackerStageType pType) {
    if (sState.IsStarting) {
        pType == LaunchTrackerStageType::Start ? MarkStart(pStage) : MarkEnd(pStage);
    }
}

void Mark(LaunchTrackerStage pStage, LaunchTrackerStageType pType) {
    Mark(Engine::NameOf(pStage), pType);
    if (sState.IsStarting && pStage == LaunchTrackerStage::HallShow && pType == LaunchTrackerStageType::End) {
        HLog::Info("======> [Launch] 游戏启动到显示大厅  realtime = {0:F3}  总消耗 = {1:F3}", Clock::RealTime(),
                   Clock::RealTime() - sState.StartTime);
        sState.IsStarting = false;
    }
}

void MarkStart(const std::string& pName) {
    const auto [stage, isNew] = sState.Begun.try_emplace(pName, Clock::RealTime());
    if (isNew) {
        HLog::Info("======> [Launch] Start 阶段 = {0}, realtime = {1:F3}", pName, stage->second);
    } else {
        HLog::Error("======> [Launch] 节点重复设置 pStageName =  {0}", pName);
    }
}

void MarkEnd(const std::string& pName) {
    const auto stage = sState.Begun.find(pName);
    if (stage != sState.Begun.end()) {
        HLog::Info("======> [Launch] End 阶段 = {0} realtime = {1:F3}  消耗 = {2:F3}", pName, stage->second,
                   Clock::RealTime() - stage->second);
    }
}

}  // namespace Tolvar::LaunchTrackerMgr

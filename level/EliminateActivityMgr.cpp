#include "level/EliminateActivityMgr.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/LogicApi.h"
#include "framework/core/EventIds.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "level/EliminateModule.h"

using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

EliminateActivityMgr::EliminateActivityMgr() {
    ZelDriver::GlobalEventSvc->Subscribe<&EliminateActivityMgr::Handle_AddEliminateActivityCollector>(
        GlobalEvent::Global_AddEliminateActivityCollector, *this);
    EliminateModule::Instance().EventSvc->Subscribe<&EliminateActivityMgr::Handle_Eli_Goal_AllCompleted>(
        EliminateEvent::Eli_Goal_AllCompleted, *this);
}

EliminateActivityMgr::~EliminateActivityMgr() {
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    EliminateModule::Instance().EventSvc->UnsubscribeByTarget(this);
}

void EliminateActivityMgr::Handle_AddEliminateActivityCollector(int, const Value& pCellId, const Value& pPlayAnim) {
    const int cellId = pCellId.As<int>();
    const bool playAnim = pPlayAnim.Or(false);
    if (cellId < 1) {
        return;
    }
    mFocusItemDict[cellId].IsEnableAnim |= playAnim;
    HLog::Debug("Handle_AddEliminateActivityCollector: cellId: {0}, playAnim: {1}", cellId, playAnim);
}

bool EliminateActivityMgr::TryCollect(int pCellId, int pCount) {
    const EcsEnv& env = *EcsController::MainEnv();
    const auto collector = mFocusItemDict.find(pCellId);
    if (collector == mFocusItemDict.end() || env.ProcessMode == LevelProcessMode::Reshow ||
        env.LogicApi->GetLevelState() != LevelState::Running) {
        return false;
    }
    collector->second.Count += pCount;
    return true;
}

void EliminateActivityMgr::Handle_Eli_Goal_AllCompleted(int, const Value&, const Value&) {
    const int steps = EcsController::MainEnv()->LogicApi->GetRemainStep();
    for (auto& [cellId, item] : mFocusItemDict) {
        const auto [type, color, hp] = LogicApi::TransformCellId2CellType(cellId);
        const bool isNormal = type == CellType::Normal && color <= ColorType::Color5;
        item.Count += isNormal ? 5 * steps : LogicApi::CheckIsProp(type) ? steps : 0;
    }
}

std::map<int, int> EliminateActivityMgr::GetEliminateActivityData() const {
    std::map<int, int> counts;
    for (const auto& [cellId, item] : mFocusItemDict) {
        counts[cellId] = item.Count;
    }
    return counts;
}

bool EliminateActivityMgr::CheckIsHFCollector(int pCellId) const {
    const auto collector = mFocusItemDict.find(pCellId);
    return collector != mFocusItemDict.end() && collector->second.IsEnableAnim;
}

}  // namespace Tolvar

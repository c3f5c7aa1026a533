/*
 * Keeps the number of the player's test group and reads a level's values from the list that
 * belongs to it. The number comes in by an event or through RefreshABTestId, and Copy() turns it
 * into one of four lists at each lookup, so a change shows with the next read. The typed getters
 * of the header all end in Find, which picks the list, the row and the column. In the mode of top
 * levels Find uses Rounds without asking, so Rounds has to be set before that mode is on.
 */
#include "level/ABTestMgr.h"

#include "config/GlobalSettings.h"
#include "engine/core/Random.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "guide/GuideModule.h"
#include "ids/GlobalEvent.h"
#include "telemetry/launch/LaunchTrackerMgr.h"

#include <numeric>
#include <stdexcept>

using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::Core::ZelDriver;
using ZelFramework::HEnum::SchemeType;

namespace Tolvar {

void ABTestMgr::Init() {
    // The guard keeps a second call from subscribing the handler twice.
    if (!HasInit) {
        const LaunchTrackerMgr::Stage stage(LaunchTrackerStage::InitABTestMgr);
        HasInit = true;
        ZelDriver::GlobalEventSvc->Subscribe<&ABTestMgr::Handle_InitABTestId>(GlobalEvent::Global_InitABTestId, *this);
        InitDone = true;
    }
}

void ABTestMgr::Dispose() {
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
}

void ABTestMgr::Handle_InitABTestId(int, const ZelFramework::Value& pId, const ZelFramework::Value&) {
    mABTestId = pId.As<int>();
    HLog::Debug("初始化 {0} : {1}", "ABTestId", mABTestId);
}

void ABTestMgr::RefreshABTestId(int pAbTestId) {
    mABTestId = pAbTestId;
    HLog::Debug("刷新  {0} : {1}", "ABTestId", mABTestId);
    // Without a guide only the number changes. The guide gets the list, not the raw number: for
    // group 7 it is told 4.
    if (Guide::GuideModule* guide = Guide::GuideModule::Instance()) {
        guide->RefreshGuideTasks(Copy());
    }
}

// With the weights 20, 30 and 50 and a draw of 35, the first group is passed over and leaves 15,
// which is below 30, so the answer is group 2. A weight of 0 is never chosen.
int ABTestMgr::InitABTestId() const {
    const auto* setting = FindSetting(mTables, ZelFramework::Scheme::GlobalSetting::TestGroupWeights);
    const std::vector<int> weights = setting && !setting->ArrayIntVal.empty()
                                         ? SchemeMgr::Trans2ArrayT<int>(setting->ArrayIntVal)
                                         : std::vector<int>();
    const int total = std::accumulate(weights.begin(), weights.end(), 0);
    const int drawn = total > 0 ? Engine::Random::Range(0, total) : 0;
    int rest = drawn;
    for (size_t i = 0; i < weights.size(); ++i) {
        if (rest < weights[i]) {
            const int group = static_cast<int>(i) + 1;
            HLog::Debug("首次初始化 ABTestId : {0}, random : {1}", group, drawn);
            return group;
        }
        rest -= weights[i];
    }
    // No weights, or nothing but zeros, also end here: the draw is then 0, and 0 is not below any
    // weight.
    HLog::Error("初始化 ABTestId 出错! 检查配置表 GlobalConfigScheme, random value : {0}", rest);
    return 1;
}

int ABTestMgr::GetTopLevelId(int pRound) const {
    if (!Rounds) {
        return 0;  // the first scripts run before there are levels
    }
    if (pRound < 1) {
        HLog::Error("GetTopLevelId error! round 不能小于等于0, round : {0}, 将round默认设置为1", pRound);
        pRound = 1;
    }
    const auto [group, index] = Rounds->TopLevelRoundToGroupIdAndIndexInGroup(pRound);
    return Rounds->GetTopLevelEditorId(Copy(), group, index);
}

const std::byte* ABTestMgr::Find(int pLevel, std::string_view pColumn, ColumnType pType) const {
    const SchemeType first = IsTopLevels() ? SchemeType::TopLevel1 : SchemeType::Level1;
    // The four lists of a mode must follow each other in SchemeType: list 3 is the first value
    // plus 2.
    const auto* table = mTables.GetScheme(static_cast<SchemeType>(static_cast<int>(first) + Copy() - 1));
    if (!table) {
        throw std::runtime_error("there is no list of levels");
    }
    const ZelFramework::Scheme::Rows& rows = table->List();
    // Levels count from 1 and rows from 0. The number of a file says nothing about its row, so
    // that one is looked up.
    const int row = IsTopLevels() ? Rounds->GetTopLevelSchemeItemIndex(Copy(), pLevel) : pLevel - 1;
    if (row < 0 || static_cast<size_t>(row) >= rows.size()) {
        throw std::out_of_range("the list of levels has no level " + std::to_string(pLevel));
    }
    const ZelFramework::Scheme::Column* column = table->Type().FindColumn(pColumn);
    // Get reinterprets the bytes at the returned address, so the type must match exactly.
    if (!column || column->Type != pType) {
        throw std::runtime_error("the list of levels has no such column: " + std::string(pColumn));
    }
    return rows.Row(static_cast<size_t>(row)) + column->Offset;
}

DynamicDifficultyAdjustment::DDAExpectedStepCountData ABTestMgr::GetDDAExpectedStepCountData(int pLevel) const {
    const auto column = [&](const char* pName) { return Get<int>(pLevel, pName); };
    const std::array steps = {column("DDAStepD2"), column("DDAStepD1"), column("DDAStep"), column("DDAStepI1"),
                              column("DDAStepI2")};
    // One step other than 0 is enough to make the data valid: 0, 0, 3, 0, 0 is, five zeros are
    // not.
    return {steps[0], steps[1], steps[2], steps[3], steps[4], steps != std::array<int, 5>()};
}

}  // namespace Tolvar

/*
 * Counts for the events of the home world what a level brings of the cells they name. Scripts
 * register kinds of cells through global events, TryCollect adds to them while the level runs, and
 * GetEliminateActivityData hands out the counts. Once the goals are met, the moves left are
 * counted in advance, so the bonus time that follows only shows them. Reset forgets the
 * registrations, so it has to come before scripts name the kinds for the next level.
 */
#include "level/EliminateActivityMgr.h"

#include "board/model/BoardEvents.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/LogicApi.h"
#include "board/view/EliminatePool.h"
#include "engine/core/ReadNumber.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "level/EliminateModule.h"
#include "lua_ui/windows/LuaUIMgr.h"

using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

namespace {

constexpr int BonusNormal = 5;  // normal pieces for a move that was left

// Scripts give numbers, switches and texts alike.
int ToNumber(const ZelFramework::Value& pValue) {
    return pValue.Is<std::string>() ? Engine::RequireNumber<int>(pValue.As<std::string>()) : pValue.As<int>();
}
// A value that is no text leaves the variable empty and is judged by its type. So "true", true, 1
// and "1" switch on, while "false", false, 0, "0" and a missing value do not.
bool ToSwitch(const ZelFramework::Value& pValue) {
    const auto text = pValue.Or<std::string>("");
    return text == "true" ||
           (text != "false" && !pValue.IsNone() && (pValue.Is<bool>() ? pValue.As<bool>() : ToNumber(pValue) != 0));
}

}  // namespace

// Keeps references to the settings and the board's pool, which must outlive it. The module's
// EventSvc must exist already, because the goals are reported there and not globally.
EliminateActivityMgr::EliminateActivityMgr(const ActivitySettings& pSettings, BoardView& pBoard)
    : WinStreak(pSettings.WinStreak, pBoard),
      mSettings(pSettings),
      mPool(pBoard.GetPool()),
      mFivePersonCompetition(pSettings.FivePersonCompetition, pBoard) {
    auto& events = *ZelDriver::GlobalEventSvc;
    events.Subscribe<&EliminateActivityMgr::Handle_OnLevelInitCompleted>(GlobalEvent::Global_OnLevelInitCompleted,
                                                                         *this);
    events.Subscribe<&EliminateActivityMgr::Handle_AddEliminateActivityCollector>(
        GlobalEvent::Global_AddEliminateActivityCollector, *this);
    events.Subscribe<&EliminateActivityMgr::Handle_Add50PVPLevelTip>(GlobalEvent::Global_Add50PVPLevelTip, *this);
    events.Subscribe<&EliminateActivityMgr::Handle_FivePersonCompetitionGetNote>(
        GlobalEvent::Global_FivePersonCompetitionGetNote, *this);
    EliminateModule::Instance().EventSvc->Subscribe<&EliminateActivityMgr::Handle_Eli_Goal_AllCompleted>(
        EliminateEvent::Eli_Goal_AllCompleted, *this);
}

EliminateActivityMgr::~EliminateActivityMgr() {
    // Both services would otherwise go on calling an object that is gone.
    ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    EliminateModule::Instance().EventSvc->UnsubscribeByTarget(this);
}

void EliminateActivityMgr::Reset() {
    mFocusItemDict.clear();
    mIsNeedPopPVP50Wnd = false;
    mFivePersonCompetition.Reset();
    WinStreak.Reset();
}

void EliminateActivityMgr::Handle_FivePersonCompetitionGetNote(int, const Value&, const Value&) {
    mFivePersonCompetition.IsEnableFivePersonCompetitionView = true;
    mFivePersonCompetition.TotalScore = 0;
}

int EliminateActivityMgr::ShowCompetitionTip() {
    // The flag stays set until Reset, so asking twice in a level opens the tip twice. A setting of
    // 3 returns 3000.
    if (!mIsNeedPopPVP50Wnd) {
        return 0;
    }
    LuaUIMgr::Instance()->OpenWindowSyncSafe("ActivityPearlTip");
    return mSettings.PVP50LevelTipTime * 1000;
}

void EliminateActivityMgr::Handle_AddEliminateActivityCollector(int, const Value& pCellId, const Value& pPlayAnim) {
    // The order of reading matters. An unreadable cell id leaves -1 and the event is dropped
    // below, but if only the switch is unreadable, the kind is still counted, without animation.
    int cellId = -1;
    bool playAnim = false;
    try {
        cellId = ToNumber(pCellId);
        playAnim = ToSwitch(pPlayAnim);
    } catch (const std::invalid_argument& error) {
        HLog::Error("Handle_AddEliminateActivityCollector error!, cellId: {0}, playAnim: {1}\nException: {2}", cellId,
                    playAnim, error.what());
    }
    if (cellId < 1) {
        return;
    }
    // A new kind starts with a count of 0, and naming it again keeps its count. Once one event
    // wants the animation it stays on: true followed by false is still true.
    mFocusItemDict[cellId].IsEnableAnim |= playAnim;
    HLog::Debug("Handle_AddEliminateActivityCollector: cellId: {0}, playAnim: {1}", cellId, playAnim);
}

bool EliminateActivityMgr::TryCollect(int pCellId, int pCount, GridPosition pPlace, float pDelay) {
    const EcsEnv& env = *EcsController::MainEnv();
    const auto collector = mFocusItemDict.find(pCellId);
    // Only live play counts: cells from a record were counted when they were first collected, and
    // tests earn nothing.
    if (collector == mFocusItemDict.end() || env.IsShownAgain() || env.Game.Autoplay.IsTesting ||
        env.LogicApi->GetLevelState() != LevelState::Running) {
        return false;
    }
    // Counted even if nothing is shown, since PlayAnim skips kinds without animation. True
    // therefore means counted, not seen.
    collector->second.Count += pCount;
    PlayAnim(pCellId, pCount, pPlace, pDelay);
    return true;
}

void EliminateActivityMgr::PlayAnim(int pCellId, int pCount, GridPosition pPlace, float pDelay) {
    if (CheckIsHFCollector(pCellId)) {
        auto& item = mPool.Spawn<ActivityItemView>(EliPoolEnum::ActivityCollectItemView);
        item.SetCellId(pCellId);
        item.Play(mSettings.CollectItem, pCount, mPool.Env.LogicApi->TransformGPos2HVec3(pPlace).ConvertViewVector3(),
                  pDelay);
    }
}

bool EliminateActivityMgr::TryCollectInBonusTime(GridPosition pPlace) {
    // Falls back to CollectFly even if nobody collects that; PlayAnim then does nothing and the
    // result is false. Nothing is added to the counts here, as Handle_Eli_Goal_AllCompleted has
    // done so.
    const int cellId = CheckIsHFCollectNormal1() ? CollectNormal1 : CollectFly;
    if (!mFivePersonCompetition.IsEnableFivePersonCompetitionView) {  // one of them is enough to see
        PlayAnim(cellId, cellId == CollectNormal1 ? BonusNormal : 1, pPlace, 0);
    }
    mFivePersonCompetition.TryCollectInBonusTime(pPlace);
    return CheckIsHFCollector(cellId);
}

void EliminateActivityMgr::Handle_Eli_Goal_AllCompleted(int, const Value&, const Value&) {
    // With 3 moves left, a normal piece up to Color5 gains 5 * 3 = 15, a prop gains 3 and other
    // kinds gain nothing.
    const int steps = EcsController::MainEnv()->LogicApi->GetRemainStep();
    for (auto& [cellId, item] : mFocusItemDict) {
        const auto [type, color, hp] = SplitCellId(cellId);
        const bool isNormal = type == CellType::Normal && color <= ColorType::Color5;
        item.Count += isNormal ? BonusNormal * steps : LogicApi::CheckIsProp(type) ? steps : 0;
    }
}

// Kinds that were named but not collected are included with 0.
std::map<int, int> EliminateActivityMgr::GetEliminateActivityData() const {
    std::map<int, int> counts;
    for (const auto& [cellId, item] : mFocusItemDict) {
        counts[cellId] = item.Count;
    }
    return counts;
}

// Being registered is not enough: a kind that is counted without animation gives false, and so
// does not steer the bonus.
bool EliminateActivityMgr::CheckIsHFCollector(int pCellId) const {
    const auto collector = mFocusItemDict.find(pCellId);
    return collector != mFocusItemDict.end() && collector->second.IsEnableAnim;
}

}  // namespace Tolvar

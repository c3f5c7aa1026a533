#include "board/model/EcsEnv.h"

#include "board/model/BoardEvents.h"
#include "board/model/LevelData.h"
#include "board/model/components/Managers.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::EliminateEvent;
using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

// Game is a reference and must be bound to something, so all boards that stand alone share this
// one object.
LiveGame NoGame;
ViewApi NoView;
AudioApi NoAudio;

}  // namespace

EcsEnv::EcsEnv(LiveGame* pGame)
    : Game(pGame ? *pGame : NoGame), IsMain(pGame != nullptr), ViewApi(&NoView), AudioApi(&NoAudio) {}

// Services, LogicSystems, FallingMove and the switches are not taken over, and the records start
// empty. The falling phase is, so that the copy's next tick comes after as many falling steps as
// its source's.
EcsEnv::EcsEnv(const EcsEnv& pSource)
    : LevelFacts(pSource),
      Context(pSource.Context),
      Clock(pSource.Clock),
      Game(NoGame),
      IsMain(false),
      ViewApi(&NoView),
      AudioApi(&NoAudio),
      IsEnableRecordEliData(true),
      mFallingPhase(pSource.mFallingPhase) {}

void EcsEnv::EnableView(Eliminate::ViewApi* pView) {
    IsEnableView = pView != nullptr;
    ViewApi = pView ? pView : &NoView;
}

void EcsEnv::EnableAudio(Eliminate::AudioApi* pAudio) {
    AudioApi = pAudio ? pAudio : &NoAudio;
}

GridPosition EcsEnv::TransformGridPos(GridPosition pPosition, int pBoardRow) const {
    // Only rows shift, as the boards are stacked. With MinBoardRow 2, row 3 of the board at 4
    // becomes 2 * BoardRows + 3.
    return {(pBoardRow - MinBoardRow) * LevelData::BoardRows + pPosition.Row, pPosition.Column};
}

void EcsEnv::InitLevelData(std::shared_ptr<const LevelData> pLevel) {
    CurLevelData = std::move(pLevel);
    const std::vector<BoardData>& boards = CurLevelData->BoardDatas;
    MaxRow = LevelData::BoardRows * static_cast<int>(boards.size());
    MaxCol = LevelData::BoardColumns;
    // Needs at least one board, since the minimum of an empty range is undefined. TransformGridPos
    // uses MinBoardRow, so this comes before the loop below.
    MinBoardRow = std::ranges::min(boards, {}, &BoardData::Row).Row;
    MinBoardCol = std::ranges::min(boards, {}, &BoardData::Col).Col;

    // The bounds start inside out, so the first valid grid sets all four. Without any, the minimum
    // stays above the maximum.
    MinValidRow = MaxRow;
    MinValidCol = MaxCol;
    MaxValidRow = MaxValidCol = -1;
    for (const BoardData& board : boards) {
        for (const auto& [position, grid] : board.GridDatas) {
            if (grid.IsValid) {
                const GridPosition place = TransformGridPos(position, board.Row);
                MinValidRow = std::min(MinValidRow, place.Row);
                MaxValidRow = std::max(MaxValidRow, place.Row);
                MinValidCol = std::min(MinValidCol, place.Column);
                MaxValidCol = std::max(MaxValidCol, place.Column);
            }
        }
    }

    RecordableDatas.clear();
    EliDataItems.clear();
    mEliDataItemRecorders.clear();
    CurLevelGenSdbCount = mFlushedGenSdbCount = 0;
    // Phase 0 makes a tick due at once.
    mFallingPhase = 0;
    IsSuperRainbowActive = Game.GetIsSuperRainbowActive();
    ChargeScoreMultiple = Game.GetLevelChargeScoreMultiple();
}

void EcsEnv::SetBooster(int pId) {
    if (!Contains(BoosterData, pId)) {
        BoosterData.push_back(pId);
    }
}

const std::vector<int>& EcsEnv::GetBoosterData() {
    if (IsShownAgain()) {
        // Must be asked first: Reshow also counts as following a record and would otherwise get
        // the old boosters.
        BoosterData.clear();
    } else if (FollowsRecord()) {
        BoosterData = Game.GetBoosterUncompleted();
    }
    return BoosterData;
}

void EcsEnv::SetAddStepReward(int pId, int pCount) {
    if (auto* rewards = Context.TryGet<RewardMgr>()) {
        // Appends the id pCount times. A negative count has to become 0 before the cast, which
        // would turn it into a huge number.
        rewards->AddStepReward.insert(rewards->AddStepReward.end(), static_cast<size_t>(std::max(pCount, 0)), pId);
        rewards->CurFrame = 0;
    }
}

int EcsEnv::GetWinStreakStage() {
    const int highest = 3;
    return IsShownAgain() ? 0 : std::clamp(Game.GetWinStreakStage(ProcessMode), 0, highest);
}

void EcsEnv::AddCurLevelGenSdbCount(int pCount) {
    if (pCount > 0 && !IsShownAgain()) {
        CurLevelGenSdbCount += pCount;
    }
}

void EcsEnv::FlushCurLevelGenSdbCountToTotal() {
    // Tells only what is new: with 5 made and 3 already told, the game hears 2, and a second call
    // nothing.
    const int made = CurLevelGenSdbCount - mFlushedGenSdbCount;
    if (made > 0 && !IsShownAgain()) {
        mFlushedGenSdbCount = CurLevelGenSdbCount;
        Game.AddTotalSdbGenCountFromCs(made);
    }
}

void EcsEnv::LogicUpdate() {
    // Catches up on falling steps still owed when the board was last driven piece by piece or
    // copied between ticks.
    while (!IsTickDue()) {
        ExecuteFallingStep();
    }
    ExecuteTick();
    // A tick leaves the phase as it is, so IsTickDue is still true here; a plain while would never
    // fall.
    do {
        ExecuteFallingStep();
    } while (!IsTickDue());
}

void EcsEnv::ExecuteTick() {
    // Clears the flag on every way out, exceptions included; RecordData depends on it.
    const struct InTick {
        bool& IsOn;
        ~InTick() { IsOn = false; }
    } inTick{mIsInTick = true};
    for (const LogicSystem& system : LogicSystems) {
        system.Execute(*this);
    }
}

void EcsEnv::ExecuteFallingStep() {
    // With EcsFrame 20 and FallDownFrame 50 the phase runs 0, 20, 40, 10, 30, 0. Ticks are due at
    // 0 and 10, so three and two falling steps alternate, 2.5 on average.
    mFallingPhase = (mFallingPhase + Clock.EcsFrame) % Clock.FallDownFrame;
    Engine::Call(FallingMove, *this);
}

void EcsEnv::RecordData(RecordableOperationDataType pType, GridPosition pPos1, GridPosition pPos2) {
    using enum EliminateEvent::Id;
    // clang-format off
    static constexpr int events[] = {  // from Swap on
        Eli_Recordable_Swap, Eli_Recordable_Click1, Eli_Recordable_Click2, Eli_Recordable_CreatePropRow,
        Eli_Recordable_CreatePropCol, Eli_Recordable_CreatePropFly, Eli_Recordable_CreatePropBomb,
        Eli_Recordable_CreatePropRainbow, Eli_Recordable_CreateNormal1, Eli_Recordable_CreateNormal2,
        Eli_Recordable_CreateNormal3, Eli_Recordable_CreateNormal4, Eli_Recordable_CreateNormal5,
        Eli_Recordable_CreateNormal6, Eli_Recordable_CreateNormalRand, Eli_Recordable_CreateNormal8,
        Eli_Recordable_BoardStable, Eli_Recordable_ReleaseCharge, Eli_Recordable_AddStep, Eli_Recordable_BoosterPropRow,
        Eli_Recordable_BoosterPropCol, Eli_Recordable_BoosterPropBomb, Eli_Recordable_BoosterPropRainbow,
        Eli_Recordable_AddStepPropRow, Eli_Recordable_AddStepPropCol, Eli_Recordable_AddStepPropBomb,
        Eli_Recordable_AddStepPropRainbow, Eli_Recordable_Magic1, Eli_Recordable_Magic2, Eli_Recordable_Magic3,
        Eli_Recordable_BoosterPropFly, Eli_Recordable_AddStepPropFly, Eli_Recordable_WinStreakPropRow,
        Eli_Recordable_WinStreakPropCol, Eli_Recordable_WinStreakPropFly, Eli_Recordable_WinStreakPropBomb,
        Eli_Recordable_WinStreakPropRainbow, Eli_Recordable_MagicRow, Eli_Recordable_MagicCol, Eli_Recordable_SetDDA};
    // clang-format on
    static_assert(std::size(events) == static_cast<size_t>(RecordableOperationDataType::SetDDA));

    // Swap is 1 and gets place 0. A type of 0 wraps round to a huge number and is refused with
    // those past the end.
    const auto number = static_cast<size_t>(pType) - 1;
    if (number >= std::size(events)) {
        HLog::Error("Internal_RecordData error! 尚未实现的 dataType ：{0}", pType);
        return;
    }
    if (pType == RecordableOperationDataType::SingleClick) {
        return;
    }
    if (pType == RecordableOperationDataType::ReleaseCharge) {
        HLog::Warning("RecordableOperationDataType ReleaseCharge");
    }
    // With Tick at 41, a system's call is written down for 41, one between ticks for 42.
    const int frame = Context.Get<Tick>().Value + !mIsInTick;
    const RecordableOperationDataItem item = {frame, pType, pPos1, pPos2};
    // The queue gets a SetDDA in the pieces that SplitDifficulty makes, while the event below
    // carries it whole.
    if (!IsRunLogicFrame && pType == RecordableOperationDataType::SetDDA) {
        std::ranges::copy(SplitDifficulty(item), std::back_inserter(RecordableDatas));
    } else if (!IsRunLogicFrame) {
        RecordableDatas.push_back(item);
    }
    if (IsEnableRecorder) {
        Game.PublishLate(events[number], std::make_shared<RecordableOperationDataItem>(item));
    }
}

std::shared_ptr<EliDataItemRecorder> EcsEnv::CreateEliDataItemRecorder() {
    return mEliDataItemRecorders.emplace_back(
        std::make_shared<EliDataItemRecorder>(EliDataItemRecorder{Context.Get<Tick>().Value}));
}

void EcsEnv::DestroyEliDataItemRecorder(const std::shared_ptr<EliDataItemRecorder>& pRecorder) {
    std::erase(mEliDataItemRecorders, pRecorder);
}

void EcsEnv::RecordEliDataItem(EliDataItemType pType, CellType pCell, ColorType pColor, int pHp, bool pIsByRainbow) {
    if (!IsEnableRecordEliData) {
        return;
    }
    EliDataItems.push_back({pType, pCell, pColor, pHp, Context.Get<Tick>().Value});
    for (const auto& recorder : mEliDataItemRecorders) {
        // Places, not pointers, because EliDataItems may move its items as it grows.
        recorder->Items.push_back(EliDataItems.size() - 1);
    }
    if (OnEliDataItem && !pIsByRainbow) {
        // The reference points into EliDataItems, so a listener must copy what it wants to keep.
        OnEliDataItem(EliDataItems.back());
    }
}

void EcsEnv::RecordBoardStableTime() {
    for (const auto& recorder : mEliDataItemRecorders) {
        recorder->LastBoardStableTime = Engine::Clock::RealTime();
    }
}

}  // namespace Tolvar::Eliminate

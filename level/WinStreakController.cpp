/*
 * Lets the reward pieces of a stage appear in a box, fly to their cells and enter the board.
 * GiveReward checks the stage, starts the box's animation and sets timers on the pool; ShowInBox
 * then runs once for each piece and hands it to the rules near the end of its flight, and a last
 * timer hides the box and tells the caller. The timers hold this object and references into its
 * settings, so both must outlive them.
 */
#include "level/WinStreakController.h"

#include "board/model/LevelData.h"
#include "board/rules/LogicApi.h"
#include "board/rules/RewardApi.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/EliminatePool.h"
#include "board/view/PieceViews.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Call.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"
#include "resources/IResService.h"

using Engine::SceneObject;
using ZelFramework::Core::IResService;

namespace Tolvar {

using namespace Eliminate;

WinStreakController::WinStreakController(const WinStreakConfig& pConfig, BoardView& pBoard)
    : mConfig(pConfig), mPool(pBoard.GetPool()) {
    mBox = IResService::Create(mConfig.BoxTemplateName, mPool.Root());
    Reset();
}

WinStreakController::~WinStreakController() {
    if (mBox) {
        mBox->Destroy();
    }
}

void WinStreakController::Reset() {
    if (mBox) {
        mBox->SetActive(false);
    }
}

bool WinStreakController::GiveReward(int pStage, const std::vector<CellType>& pProps,
                                     const std::vector<GridPosition>& pPlaces, std::function<void()> pCompleted) {
    SceneObject* slots = mBox ? mBox->Find("slotgroup/stage" + std::to_string(pStage)) : nullptr;
    // Stages count from 1. Stage 0 wraps to the largest size_t, so the range test below refuses it
    // too.
    const auto index = static_cast<size_t>(pStage) - 1;
    // The tests come before the first change, so false leaves the box as it was. pPlaces needs a
    // place for each piece, since the loop reads it by the same index.
    if (index >= mConfig.Stages.size() || !slots || slots->Children().size() < pProps.size() ||
        mConfig.Stages[index].Slots.size() < pProps.size()) {
        ZelFramework::HLog::Error("[WinStreakBox] [Error] GiveReward error! stage: {0}", pStage);
        return false;
    }
    const WinStreakConfig::Stage& stage = mConfig.Stages[index];
    mBox->SetPosition(CalculatePos());
    mBox->SetLocalScale(glm::vec3(mPool.Env.RuntimeEliLogicCfg->EliScale.RawFloat() * mConfig.BoxScale));
    mBox->SetActive(true);
    auto* box = mBox->Find<Engine::Skeleton>("skeletal1");
    box->Play(stage.BoxAnimName, {.ResetPose = true});

    // The later of the animation's end and the last landing: an animation of 2 s and a flight of
    // 0.5 s that starts at 1800 ms give 2.3 s, and the callback comes at 2.4 s.
    float end = box->Length(stage.BoxAnimName);
    for (size_t i = 0; i < pProps.size(); ++i) {
        const WinStreakConfig::Slot& slot = stage.Slots[i];
        end = std::max(end, static_cast<float>(slot.DelayFlyToBoardTime) / 1000 + mConfig.FlyTime);
        // The slot's position is taken now, with the box already in place, and not when the piece
        // appears.
        mPool.After(static_cast<float>(slot.DelayGenerateInBoxTime) / 1000,
                    [this, &slot, from = slots->Children()[i]->Position(), order = static_cast<int>(i),
                     prop = pProps[i], place = pPlaces[i]] { ShowInBox(slot, from, order, prop, place); });
    }
    mPool.After(end + 0.1f, [this, pCompleted] {
        Reset();
        Engine::Call(pCompleted);
    });
    return true;
}

void WinStreakController::ShowInBox(const WinStreakConfig::Slot& pSlot, const glm::vec3& pFrom, int pOrder,
                                    CellType pProp, GridPosition pPlace) {
    constexpr int FirstLayer = 4210;
    EcsEnv& env = mPool.Env;
    auto& piece = dynamic_cast<PropView&>(*mPool.SpawnCell(CellIdOf(pProp)));
    piece.SetIsSuper(pProp == CellType::Rainbow && env.LogicApi->CheckIsSuperRainbow());
    piece.SetPos(pFrom);
    piece.SetScreenLayer(FirstLayer + pOrder * 10);
    env.AudioApi->PlaySound(Sound::WinStreakCreate);
    // Both delays count from the start of the box, and the first has passed by now: 500 and 1300
    // ms leave 0.8 s.
    const float wait = static_cast<float>(pSlot.DelayFlyToBoardTime - pSlot.DelayGenerateInBoxTime) / 1000;
    mPool.After(wait, [this, &env, &piece, pFrom, pPlace] {
        if (!piece.HasSpawn()) {
            return;
        }
        env.AudioApi->PlaySound(Sound::WinStreakFly);
        piece.ProcessViewCmd({.Cmd = ViewCmdType::GenRewardProp,
                              .Duration = mConfig.FlyTime,
                              .SelfPos = pFrom,
                              .TargetPos = env.LogicApi->TransformGPos2HVec3(pPlace).ConvertViewVector3()});
    });
    // Runs on its own timer, whether or not the view is still there: a wait of 0.8 s, a flight of
    // 0.5 s and a ratio of 0.9 bring the piece to the rules after 1.25 s.
    mPool.After(wait + mConfig.FlyTime * mConfig.GenerateInBoardTimeRatio,
                [&env, pPlace, pProp] { env.RewardApi->GiveWinStreakProp(pPlace, pProp); });
}

glm::vec3 WinStreakController::CalculatePos() const {
    const EcsEnv& env = mPool.Env;
    const LevelData& level = *env.CurLevelData;
    const int boards = static_cast<int>(level.BoardDatas.size());
    HMath::HInt row = HMath::HInt(env.MinValidRow + env.MaxValidRow) / 2;
    HMath::HInt column = HMath::HInt(env.MinValidCol + env.MaxValidCol) / 2;
    // With several boards the box goes to the last one, whose rows begin after those of the boards
    // before it.
    if (boards > 1) {
        const BoardData& last = level.BoardDatas.back();
        row = LevelData::BoardRows * (boards - 1) + (level.SingleBoardHeight - 1) / 2;
        column = (last.ColMinIndex + last.ColMaxIndex) / 2;
    }
    return env.LogicApi->TransformGPos2HVec3(row + mConfig.OffsetYGridCount, column).ConvertViewVector3();
}

}  // namespace Tolvar

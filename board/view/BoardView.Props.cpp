/*
 * Turns events about special pieces, boosters, charges and rewards into view commands, pooled
 * effects, sounds, shakes and vibrations. What has to happen later is queued with mPool.After,
 * with delays that come from the settings, from MagicTimes or from the caller. Row and column
 * sweeps share ShowSweep, the three boosters share ShowBooster, and both kinds of reward end in
 * FlyReward. Charge items start from GetChargePos, which also serves as the pivot for turning
 * towards a grid.
 */
#include "board/view/BoardView.h"
#include "board/model/components/All.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MagicTimes.h"
#include "board/view/PieceViews.h"
#include "board/view/PropEffects.h"
#include "engine/render/Camera.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"

#include <glm/geometric.hpp>

using HMath::HVector3;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

/// Special pieces, boosters, the charge bar and rewards.
namespace Tolvar::Eliminate {

// ---- Special pieces

void BoardView::AddBombWave(Entity& pGrid, const BombWaveLogicData& pWave) {
    Entity* cell = pGrid.CellIn<Mid>();
    const bool isBomb = pWave.Skill == SkillName::Bomb;
    // Past this check the skill is Bomb or Bomb2, and the choice of wave below relies on that.
    if (!cell || !cell->Is<IsMovable>() || !LogicApi::CheckGridIsMovable(pGrid) ||
        (!isBomb && pWave.Skill != SkillName::Bomb2)) {
        return;
    }
    const BombWave& wave = isBomb ? mPool.Settings->Bomb : mPool.Settings->Bomb2;
    const glm::vec3 way = PlaceOf(pGrid) - pWave.SrcPos;
    const float distance = glm::length(way);
    // The curves are read in cell widths, so they hold for other cell sizes: 3 units away with
    // cells 1.5 wide reads them at 2.
    const float grids = distance / mEnv.RuntimeEliLogicCfg->EliSize.RawFloat();
    // The lower bound on the distance avoids dividing by zero on the grid where the wave starts;
    // way is zero there, so the push is zero too.
    Send(cell, {.Cmd = ViewCmdType::CellWave,
                .Duration = wave.Duration.Evaluate(grids),
                .Vec3Arg = way / std::max(distance, 0.001f) * wave.Strength.Evaluate(grids),
                .AnimCurve = &wave.Course});
}

// Only line and bomb skills have a look here; another skill ends in the default case without
// effect or sound.
void BoardView::PlayConvertSkillEffect(const SkillCfg& pSkill, const HVector3& pPosition) {
    const glm::vec3 place = pPosition.ConvertViewVector3();
    switch (pSkill.Skill) {
        case SkillName::Row:
        case SkillName::Col:
            FireRocket(mPool, pSkill.Skill == SkillName::Row, place);
            mEnv.AudioApi->PlaySound(Sound::LineTrigger);
            break;
        case SkillName::Bomb:
        case SkillName::BombByFly:
            mPool.PlayEffect(EliPoolEnum::BombEffectView, place);
            Env_Shake(ShakeType::Bomb);
            mEnv.AudioApi->PlaySound(Sound::BombTrigger);
            break;
        default: break;
    }
}

void BoardView::PropFlyHit(const HVector3& pPosition) {
    mPool.PlayEffect(EliPoolEnum::FlyHitEffectView, pPosition.ConvertViewVector3());
}
void BoardView::PropFlyBlast(const HVector3& pPosition) {
    mPool.PlayEffect(EliPoolEnum::FlyBlastEffectView, pPosition.ConvertViewVector3());
}

void BoardView::PropRainbowLink(Entity& pRainbow, const HVector3& pTarget, Entity& pCell, ColorType pLinkColor,
                                bool pIsBySuper) {
    // Without a linked effect there is nothing the link could start from, so the sound is left out
    // as well.
    const LogicView* link = pRainbow.TryGet<LogicView>();
    if (!link || !link->EffectView) {
        HLog::Debug("PropRainbowLink error! rainbow {0}",
                    link ? "EffectView is null!" : "does not has LogicView component!");
        return;
    }
    // The end of the link is shifted by the configured offset only while the rainbow creates no
    // prop. RainbowSelectTargetData must already be on the entity, as it is read without a test.
    const bool isLifted = pRainbow.Get<RainbowSelectTargetData>().CreateProp == CellType::None;
    const glm::vec3 lift(mPool.Settings->RainbowTarget.Offset, 0);
    Send(&pRainbow, {.Cmd = ViewCmdType::RainbowLink,
                     .TargetPos = pTarget.ConvertViewVector3() + (isLifted ? lift : glm::vec3(0)),
                     .TargetColor = pLinkColor,
                     .IsBySuper = pIsBySuper,
                     .TargetCell = &pCell});
    mEnv.AudioApi->PlaySound(Sound::RainbowLink);
}

void BoardView::BeSelectedByRainbow(Entity& pCell) {
    // A cell without a grid position, or whose grid is not found, is reported as unchained.
    const Entity* grid = pCell.Has<GridPos>() ? mEnv.LogicApi->GetGrid(pCell.Get<GridPos>().Value) : nullptr;
    Send(&pCell, {.Cmd = ViewCmdType::BeSelectedByRainbow, .BoolArg = grid && LogicApi::CheckHasChain(*grid)});
}
// Works in one direction: views of cells that the rules do not hold as selected are told to drop
// the mark, while selected cells get no command.
void BoardView::SyncRainbowBeSelectedViewToLogicAfterRecover() {
    for (Entity& cell : mEnv.Context.Each<Cell>()) {
        if (!cell.Has<BeRainbowSelected>()) {
            Send(&cell, {ViewCmdType::CancelBeSelectedByRainbow});
        }
    }
}
void BoardView::PropRainbow2(const HVector3& pPosition, SwapDirection, float pDelay, bool pIsSuper) {
    if (auto* effect = static_cast<RainbowEffectView*>(
            mPool.PlayEffect(EliPoolEnum::Rainbow2EffectView, pPosition.ConvertViewVector3()))) {
        effect->Begin(pIsSuper);
        // pDelay is added to the effect's own lifetime: 2 s with a delay of 0.5 s asks for the end
        // after 2.5 s. Being registered with EndWithLevel, it can still be taken down earlier by
        // Release.
        effect->DelayDestroy(effect->Lifetime() + pDelay);
        EndWithLevel(*effect);
    }
    // Shakes and sound stand outside the test, so they come even when the pool gives no effect.
    Env_Shake(pIsSuper ? ShakeType::SuperRainbow2 : ShakeType::Rainbow2);
    Env_Shake(pIsSuper ? ShakeType::SuperRainbow2Hit : ShakeType::Rainbow2Hit);
    mEnv.AudioApi->PlaySound(Sound::Rainbow2);
}

// ---- The charge bar

void BoardView::UpdateChargeProgress(float pProgress) {
    mEnv.Game.PublishGlobalLate(GlobalEvent::Global_UpdateChargeProgress, pProgress);
}

void BoardView::ReleaseChargeReady() {
    mEnv.Game.PublishGlobal(GlobalEvent::Global_EliChargeEffectActivate);
}

void BoardView::PlayFor(int pEffect, const glm::vec3& pPosition, float pAngle, float pSeconds) {
    if (EffectViewBase* effect = mPool.PlayEffect(pEffect, pPosition, pAngle)) {
        effect->DelayDestroy(pSeconds);
    }
}

/// Each group is framed and aimed at until its charge has come.
void BoardView::ChargeLockArea(const std::vector<MatchResult>& pGroups) {
    const EliChargeCfg& cfg = mEnv.Settings->Charge;
    const float half = mEnv.RuntimeEliLogicCfg->EliSize.RawFloat() / 2;
    // The charge times are in milliseconds and are summed before the division, while
    // GeneratingPropTime is already in seconds. With 500, 200 and 300 ms and 0.3 s, the first
    // group is shown for 1.3 s.
    float time = static_cast<float>(cfg.ChargePrepareTime + cfg.TurretLaunchTime + cfg.ChargeItemFlyTime) / 1000 +
                 mEnv.Settings->View.GeneratingPropTime;
    for (const MatchResult& group : pGroups) {
        for (const GridPosition point : group.MatchedPoints) {
            for (const GridPosition side : GridPosition::FourNeighbours) {
                // A side gets a line only if the neighbour there is outside the group, which
                // leaves just the outline. Two adjacent cells have eight sides; the shared one is
                // skipped from both cells, so six lines remain.
                if (!Contains(group.MatchedPoints, point + side)) {
                    // The line sits half a cell from the centre of the point, and is turned by 90
                    // degrees for a neighbour in another row.
                    const glm::vec3 way(side.Column, side.Row, 0);
                    PlayFor(EliPoolEnum::ChargeAreaLineEffectView, PlaceOf(point) + way * half, side.Row ? 90.0f : 0.0f,
                            time);
                }
            }
        }
        PlayFor(EliPoolEnum::ChargeAimEffectView, PlaceOf(group.CombinePoint), 0, time);
        // The groups are served one after another, so each later one stays framed longer. With an
        // interval of 200 ms and an animation of 100 ms, the third group lasts 0.6 s longer than
        // the first.
        time += static_cast<float>(cfg.ChargeReleaseIntervalTime + cfg.TurretLaunchAnimTime) / 1000;
    }
}

/// The bar is below the board.
glm::vec3 BoardView::GetChargePos() const {
    // The place is half the screen's width and a tenth of its height, turned into world space;
    // without a camera it is the origin.
    const Engine::Camera* camera = mCamera.GetCamera();
    return camera ? PlaceOf(camera->PixelSize() * glm::vec2(0.5f, 0.1f)) : glm::vec3(0);
}

/// It turns towards the grid.
void BoardView::ReleaseCharge(float pDelay, float pDuration, GridPosition pTarget) {
    const glm::vec3 way = PlaceOf(pTarget) - GetChargePos();
    // With x as the first argument the angle is measured from straight up, growing to the right: a
    // way of (0, 1) gives 0 and (1, 1) gives 45, which is published as -45.
    const float angle = glm::degrees(std::atan2(way.x, way.y));
    // Angle and duration are copied because the turn may run after this call has returned.
    const auto turn = [this, angle, pDuration] {
        mEnv.Game.PublishGlobal(GlobalEvent::Global_EliChargeRotate, -angle, pDuration);
    };
    // Delays up to a millisecond skip the queue and turn at once.
    if (pDelay > 0.001f) {
        mPool.After(pDelay, turn);
    } else {
        turn();
    }
}

void BoardView::ChargeItemFly(GridPosition pTarget, float pDuration) {
    // The flying item is a bare cell view without an entity, so it gets its command directly
    // instead of through Send.
    CellViewBase& item = *mPool.SpawnCell(CellIdOf(CellType::Normal, ColorType::Colorful));
    item.SetPos(GetChargePos());
    item.ProcessViewCmd({.Cmd = ViewCmdType::ChargeItemFly, .Duration = pDuration, .TargetPos = PlaceOf(pTarget)});
}

// ---- Rockets that the rules steer

void BoardView::EliminateBigRocket(Entity& pCell, const EliminateRocketDatas& pDatas) {
    Send(&pCell, {.Cmd = ViewCmdType::EliminateBigRocket, .Rocket = &pDatas});
}

void BoardView::EliminateBigRocket(Entity&, const std::vector<Entity*>& pRockets, const HVector3& pStart) {
    for (const Entity* rocket : pRockets) {
        // If the pool gives no view, no entry is made, and later syncs and the hit pass over this
        // rocket.
        if (auto* view = mPool.PlayEffect(EliPoolEnum::RocketCellTrailEffectView, pStart.ConvertViewVector3())) {
            view->KeepAlive();
            mRockets[*rocket] = view;
        }
    }
}

void BoardView::RocketPosSync(Entity& pRocket, const HVector3& pPosition) {
    if (const auto found = mRockets.find(pRocket); found != mRockets.end()) {
        found->second->SetPos(pPosition.ConvertViewVector3());
    }
}

void BoardView::RocketHitAndDestroy(Entity& pRocket, const HVector3& pPosition) {
    // The boom depends on the entry too: a second hit on the same rocket finds none and shows
    // nothing.
    if (const auto found = mRockets.find(pRocket); found != mRockets.end()) {
        found->second->DespawnSelf();
        mRockets.erase(found);
        mPool.PlayEffect(EliPoolEnum::RocketCellBoomEffectView, pPosition.ConvertViewVector3());
    }
}

// ---- Boosters and rewards

/// Until a booster does its work.
float BoardView::DelayOf(SkillName pBooster) const {
    // Booster delays are configured in milliseconds. Any booster without skill steps falls back to
    // this value, which gives 0.35 s.
    constexpr int DiceTime = 350;
    const auto& steps = mEnv.Settings->Skill(pBooster).SkillSeqLst;
    return static_cast<float>(steps.empty() ? DiceTime : steps.front().NonDirData.DelayTriggerTime) / 1000;
}

void BoardView::ShowSweep(bool pIsRow, GridPosition pFirst) {
    const MagicTimes::Sweep sweep =
        MagicTimes::SweepOf(mEnv, pIsRow ? SkillName::MagicRow : SkillName::MagicCol, pFirst);
    const glm::vec3 first = PlaceOf(pFirst);
    // Builds a place from the one coordinate that changes during the sweep. A row keeps the y of
    // the first grid and a column keeps its x.
    const auto at = [=](float pAlong) {
        return pIsRow ? glm::vec3(pAlong, first.y, 0) : glm::vec3(first.x, pAlong, 0);
    };
    PlayVibration(EVibrationType::VibrateMediumShort);
    // The sweep and the helper are captured by value, since the locals are gone when the timer
    // fires.
    mPool.After(sweep.DelayShowTime, [=, this] {
        const int effect = pIsRow ? EliPoolEnum::MagicRowEffectView : EliPoolEnum::MagicColEffectView;
        if (auto* view = static_cast<SweepEffectView*>(mPool.PlayEffect(effect, at(sweep.Begin)))) {
            view->Sweep(at(sweep.End), sweep.Velocity, sweep.Acceleration);
        }
        mEnv.AudioApi->PlaySound(pIsRow ? Sound::MagicRowFly : Sound::MagicCol);
        PlayVibration(EVibrationType::VibrateHeavyShort);
    });
    if (pIsRow) {
        // Both timers start now, so the one for the end has to include the delay before the sweep
        // appears. With 0.2 s and 0.6 s the hit comes at 0.8 s.
        mPool.After(sweep.DelayShowTime + sweep.EndDelay, [=, this] {
            const glm::vec3 fromEnd(-4.87f, -0.1f, 0);  // where the screen still shows it
            mPool.PlayEffect(EliPoolEnum::MagicRowEndEffectView, at(sweep.End) + fromEnd);
            mEnv.AudioApi->PlaySound(Sound::MagicRowHit);
        });
    }
}

void BoardView::MagicTrigger_Row(GridPosition pPosition) {
    ShowSweep(true, pPosition);
}
void BoardView::MagicTrigger_Col(GridPosition pPosition) {
    ShowSweep(false, pPosition);
}

// Holds what differs between the boosters. It is copied whole into the delayed strike, because the
// callers pass a temporary.
struct BoardView::BoosterLook {
    SkillName Skill;
    int Effect, HitEffect;
    int Sound, HitSound;
};

/// It strikes when the rules do.
void BoardView::ShowBooster(const BoosterLook& pLook, const glm::vec3& pTarget) {
    if (auto* booster = static_cast<BoosterEffectView*>(mPool.PlayEffect(pLook.Effect, pTarget))) {
        // Without a known button the booster starts at its target.
        booster->Fly(mGame.ButtonOf ? TransformUIPos2WorldPos(mGame.ButtonOf(pLook.Skill)) : pTarget, pTarget);
    }
    mEnv.AudioApi->PlaySound(pLook.Sound);
    PlayVibration(EVibrationType::VibrateMediumShort);
    mPool.After(DelayOf(pLook.Skill), [this, pLook, pTarget] {
        mPool.PlayEffect(pLook.HitEffect, pTarget);
        if (pLook.Skill == SkillName::Hammer) {
            Env_Shake(ShakeType::Hammer);
        }
        // A HitSound of 0 means a silent strike, which also leaves out the heavy vibration.
        if (pLook.HitSound) {
            mEnv.AudioApi->PlaySound(pLook.HitSound);
            PlayVibration(EVibrationType::VibrateHeavyShort);
        }
    });
}

void BoardView::MagicTrigger_Hammer(GridPosition pPosition) {
    ShowBooster({SkillName::Hammer, EliPoolEnum::HammerEffectView, EliPoolEnum::HammerHitEffectView,
                 Sound::HammerAppear, Sound::Hammer},
                PlaceOf(pPosition));
}
void BoardView::MagicTrigger_RandomPropBox(GridPosition pPosition) {
    ShowBooster({SkillName::RandomPropBox, EliPoolEnum::RandomPropBoxEffectView,
                 EliPoolEnum::RandomPropBoxHitEffectView, Sound::MagicHatAppear, Sound::MagicHat},
                PlaceOf(pPosition));
}
void BoardView::MagicTrigger_ShuffleDice() {
    const Engine::Camera* camera = mCamera.GetCamera();
    // The dice have no target grid, so they land in the middle of the screen, or at the origin
    // without a camera.
    ShowBooster({SkillName::ShuffleDice, EliPoolEnum::ShuffleDiceEffectView, EliPoolEnum::ShuffleDiceHitEffectView,
                 Sound::Dice, 0},
                camera ? PlaceOf(camera->PixelSize() / 2.0f) : glm::vec3(0));
}

void BoardView::GenRewardProp(GridPosition pPosition, CellType pProp, std::optional<glm::vec3> pFlyFrom,
                              bool pPlayLandShake) {
    // Without a start place the reward begins on the grid where it belongs.
    FlyReward(pPosition, pProp,
              {.Cmd = ViewCmdType::GenRewardProp,
               .SelfPos = pFlyFrom.value_or(PlaceOf(pPosition)),
               .BoolArg = pPlayLandShake});
}

void BoardView::GenRewardPropPunchStrengthTesterDeathFly(GridPosition pPosition, CellType pProp, const HVector3& pStart,
                                                         float pDelay, float pDuration, bool pPlayLandShake) {
    // IsThrown sets this flight apart from the plain reward, which sends the same command type.
    FlyReward(pPosition, pProp,
              {.Cmd = ViewCmdType::GenRewardProp,
               .Duration = pDuration,
               .Delay = pDelay,
               .SelfPos = pStart.ConvertViewVector3(),
               .BoolArg = pPlayLandShake,
               .IsThrown = true});
}

void BoardView::FlyReward(GridPosition pPosition, CellType pProp, ViewCmd pFlight) {
    // Refusing other kinds first matters for the cast below, which throws if the spawned view is
    // not a PropView.
    if (!LogicApi::CheckIsProp(pProp)) {
        HLog::Error("TrySpawnGenRewardPropView error! 尚未处理的 prop：{0}", pProp);
        return;
    }
    // Callers fill in only the start and the timing. pFlight is their copy, so the target can be
    // added here.
    pFlight.TargetPos = PlaceOf(pPosition);
    auto& view = dynamic_cast<PropView&>(*mPool.SpawnCell(CellIdOf(pProp)));
    view.SetIsSuper(pProp == CellType::Rainbow && mEnv.LogicApi->CheckIsSuperRainbow());
    // The view is moved to the start before it gets the command, so a delayed flight does not wait
    // at some other place.
    view.SetPos(pFlight.SelfPos);
    view.ProcessViewCmd(pFlight);
}

bool BoardView::WinStreakGiveReward(int pStage, const std::vector<CellType>& pProps,
                                    const std::vector<GridPosition>& pPositions, std::function<void()> pCompleted) {
    // With no handler the result is false and pCompleted is dropped without being called, so the
    // caller must not wait for it.
    return mGame.GiveWinStreakReward && mGame.GiveWinStreakReward(pStage, pProps, pPositions, std::move(pCompleted));
}

}  // namespace Tolvar::Eliminate

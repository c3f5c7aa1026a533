/*
 * Shows steered rockets and shaking sushi groups on behalf of the rules. Each rocket entity gets a
 * trail effect kept in mRockets: position syncs move it and the hit removes it, so a sync for an
 * entity not in the map does nothing. Sushi hits are noted per group index, and the timed
 * ShakeSushi call turns them into shake commands.
 */
#include "board/view/BoardView.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/LogicApi.h"
#include "board/view/EffectView.h"

using HMath::HVector3;

/// What obstacles do with more than their own view.
namespace Tolvar::Eliminate {

// ---- Rockets that the rules steer

void BoardView::EliminateBigRocket(Entity& pCell, const EliminateRocketDatas& pDatas) {
    // The command carries the address of pDatas, which is sure to be valid only while this call
    // runs.
    Send(&pCell, {.Cmd = ViewCmdType::EliminateBigRocket, .Rocket = &pDatas});
}

void BoardView::EliminateBigRocket(Entity&, const std::vector<Entity*>& pRockets, const HVector3& pStart) {
    for (const Entity* rocket : pRockets) {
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
    if (const auto found = mRockets.find(pRocket); found != mRockets.end()) {
        found->second->DespawnSelf();
        // The entry goes together with its view, so a late sync cannot move a despawned trail.
        mRockets.erase(found);
        mPool.PlayEffect(EliPoolEnum::RocketCellBoomEffectView, pPosition.ConvertViewVector3());
    }
}

// ---- Sushi: a group shakes the more, the more hits it took just now

void BoardView::AddBalloonShakeAnim(const SushiCtrl& pSushi) {
    SushiShakeData& shakes = mSushiShakes[pSushi.Index];
    shakes.ValidTimeList.push_back(mEnv.Settings->Cells.SushiCfg.ShakeValidTime);
    shakes.HasNewShake = true;
}

void BoardView::ShakeSushi(float pDeltaTime) {
    for (auto& [index, shakes] : mSushiShakes) {
        std::erase_if(shakes.ValidTimeList, [&](float& pLeft) { return (pLeft -= pDeltaTime) <= 0; });
        // Taking the flag lets a batch of hits shake once, while their times keep running down.
        // Two fresh hits before one call give a single shake with IntArg 2.
        if (!std::exchange(shakes.HasNewShake, false)) {
            continue;
        }
        for (const Entity& entity : mEnv.Context.Each<SushiCtrl>()) {
            const auto& sushi = entity.Get<SushiCtrl>();
            for (GridPosition place : sushi.Index == index ? sushi.Children : std::vector<GridPosition>()) {
                const Entity* grid = mEnv.LogicApi->GetGrid(place);
                Send(grid ? grid->CellIn<Mid>() : nullptr,
                     {.Cmd = ViewCmdType::CellShake_Sushi, .IntArg = static_cast<int>(shakes.ValidTimeList.size())});
            }
        }
    }
}

}  // namespace Tolvar::Eliminate

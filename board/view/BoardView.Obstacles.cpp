#include "board/view/BoardView.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EffectView.h"
#include "engine/animation/Tween.h"
#include "framework/logging/HLog.h"

#include <glm/trigonometric.hpp>

using Engine::Tweens;
using HMath::HVector3;
using ZelFramework::HLog;

/// What single obstacles show besides their hit points.
namespace Tolvar::Eliminate {

// ---- What is in them

/// A strength tester shows what it gives on its target, once the cover is off.
void BoardView::ShowPrize(const Entity& pCell, IEliminateView* pView) {
    constexpr int HpWithoutCover = 3;
    constexpr float TargetBelowMiddle = 0.28f;
    const auto* prize = pCell.TryGet<PunchStrengthTesterPropData>();
    if (prize && pView && pCell.Get<Hp>().Value <= HpWithoutCover) {
        static_cast<BigCellViewBase*>(pView)->ShowWanted(
            LogicApi::TransformCellType2CellId(prize->PropType, ColorType::None, 1), 0, TargetBelowMiddle);
    }
}

/// Light boxes and open rocket boxes show which colours they still wait for.
void BoardView::ShowColors(const Entity& pWhole) {
    const auto* link = pWhole.TryGet<LogicView>();
    if (!link || !link->CellView) {
        return;
    }
    IEliminateView* view = link->CellView;
    std::vector<BigCellViewBase::ColorSign> signs;
    if (const auto* lights = pWhole.TryGet<LightBoxData>()) {
        // Two of each, across from each other; the second one goes out first.
        constexpr ColorType Around[] = {ColorType::Color1, ColorType::Color3, ColorType::Color4, ColorType::Color2};
        for (int i = 0; i < 8; ++i) {
            const float angle = glm::radians(45.0f * static_cast<float>(i));
            if (std::ranges::count(lights->RemainColors, Around[i % 4]) > i / 4) {
                signs.push_back({Around[i % 4], glm::vec2(std::sin(angle), std::cos(angle)) * 0.67f});
            }
        }
    } else if (pWhole.Has<BigCell>() && pWhole.Get<BigCell>().CellType == CellType::Rocket) {
        constexpr int OpenHp = 4;
        for (const EntityRef ref : pWhole.Get<BigCell>().CellLst) {
            const Entity* part = mEnv.Context.Find(ref);
            const auto* rocket = part ? part->TryGet<RocketData>() : nullptr;
            if (rocket && part->Get<Hp>().Value > 0 && pWhole.Get<Hp>().Value <= OpenHp) {
                const glm::vec3 place = PlaceOf(*part) - view->GetPos();
                signs.push_back({rocket->Color, glm::vec2(place) / mEnv.RuntimeEliLogicCfg->EliSize.RawFloat()});
            }
        }
    } else {
        return;
    }
    static_cast<BigCellViewBase*>(view)->ShowColors(signs);
}

static Engine::SceneObject* InhabitantOf(const IEliminateView* pView) {
    return pView && pView->Go() ? pView->Go()->Find("skin1/inhabitant") : nullptr;
}

/// Some cells hide a crab or an octopus, and clouds turn around a whirl.
void BoardView::ShowInhabitant(const Entity& pCell, const IEliminateView* pView) {
    if (Engine::SceneObject* inhabitant = InhabitantOf(pView)) {
        Tweens::Kill(*inhabitant, true);
        const auto* cloud = pCell.TryGet<CloudCellData>();
        inhabitant->SetActive(pCell.Is<IsHasCrab>() || pCell.Is<IsHasOctopus>() || (cloud && cloud->IsCenter));
    }
}

void BoardView::MoveCrab(Entity& pFromCell, Entity& pToCell) {
    constexpr float Time = 0.25f;
    for (const Entity* cell : {&pFromCell, &pToCell}) {
        ShowInhabitant(*cell, cell->Get<LogicView>().CellView);
    }
    if (Engine::SceneObject* crab = InhabitantOf(pToCell.Get<LogicView>().CellView)) {
        crab->SetPosition(PlaceOf(pFromCell));
        Tweens::MoveLocal(*crab, glm::vec3(0), Time);
    }
}

// ---- Rocket boxes

/// A rocket rises, bursts, and its parts fly on in arcs.
void BoardView::EliminateBigRocket(Entity& pCell, const EliminateRocketDatas& pDatas) {
    constexpr int ArcSteps = 8;
    ShowColors(pCell);
    const Entity* part = mEnv.Context.Find(pCell.Get<BigCell>().CellLst.at(static_cast<size_t>(pDatas.Id - 1)));
    if (!part) {
        return;
    }
    const auto fly = [this](std::vector<glm::vec3> pWay, float pTime) {
        if (auto* rocket = mPool.PlayEffect(EliPoolEnum::RocketCellTrailEffectView, pWay.front())) {
            Tweens::Path(*rocket->Go(), std::move(pWay), pTime);
            rocket->DelayDestroy(pTime);
        }
    };
    const float height = static_cast<float>(mEnv.Settings->Cells.RocketCfg.BigRocketFlyHeight_100) / 100;
    const glm::vec3 begin = PlaceOf(*part);
    const glm::vec3 top = begin + glm::vec3(0, height, 0);
    fly({begin, top}, pDatas.FlyStage1Time);
    mPool.After(pDatas.FlyStage1Time, [this, fly, top, flights = pDatas.Datas] {
        mPool.PlayEffect(EliPoolEnum::RocketCellSplitBoomEffectView, top);
        for (const EliminateRocketData& flight : flights) {
            const glm::vec3 end = flight.TargetPos.ConvertViewVector3();
            std::vector<glm::vec3> way;
            for (int i = 0; i <= ArcSteps; ++i) {
                way.push_back(BezierCurveUtil::GetBezier2Pos(static_cast<float>(i) / ArcSteps, top,
                                                             flight.CtrlPos.ConvertViewVector3(), end));
            }
            fly(std::move(way), flight.FlyStage2Time);
            mPool.After(flight.FlyStage2Time,
                        [this, end] { mPool.PlayEffect(EliPoolEnum::RocketCellBoomEffectView, end); });
        }
    });
}

void BoardView::EliminateBigRocket(Entity& pCell, const std::vector<Entity*>& pRockets, const HVector3& pStart) {
    ShowColors(pCell);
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
        if (!std::exchange(shakes.HasNewShake, false)) {
            continue;
        }
        for (const Entity& entity : mEnv.Context.Each<SushiCtrl>()) {
            const auto& sushi = entity.Get<SushiCtrl>();
            for (GridPosition place : sushi.Index == index ? sushi.Children : std::vector<GridPosition>()) {
                const Entity* grid = mEnv.LogicApi->GetGrid(place);
                Tell(grid ? grid->CellIn<Mid>() : nullptr,
                     {.Cmd = ViewCmdType::CellShake_Sushi, .IntArg = static_cast<int>(shakes.ValidTimeList.size())});
            }
        }
    }
}

// ---- Clouds

/// In the middle of the side that a grid turns to another one on the same line.
void BoardView::PlayAtSide(int pEffect, GridPosition pGrid, GridPosition pTowards) {
    const GridPosition way = pTowards - pGrid;
    if ((way.Row == 0) != (way.Column == 0)) {
        const glm::vec3 direction(way.Column, way.Row, 0);
        const glm::vec3 half = direction / glm::length(direction) * (mEnv.RuntimeEliLogicCfg->EliSize.RawFloat() / 2);
        mPool.PlayEffect(pEffect, PlaceOf(pGrid) + half);
    }
}

void BoardView::CloudMoving(Entity& pCloud) {
    mPool.PlayEffect(EliPoolEnum::CloudTrailEffectView, PlaceOf(pCloud));
}

void BoardView::CloudMix(Entity&, GridPosition pFrom, GridPosition pTo) {
    if (pFrom == pTo) {
        HLog::Warning("CloudMix warning, fromPos == toPos : {0}", pFrom.ToString());
    }
    PlayAtSide(EliPoolEnum::CloudEdgeEffectView, pTo, pFrom);
}

void BoardView::CloudGrow(Entity& pCloud, const HVector3& pPosition, float pDuration, GridPosition pFrom,
                          GridPosition pTo) {
    if (pFrom == pTo) {
        HLog::Error("CloudGrow error, fromPos == toPos");
    }
    PlayAtSide(EliPoolEnum::CloudGrowEffectView, pFrom, pTo);
    Tell(&pCloud, {.Cmd = ViewCmdType::CloudGrow, .Duration = pDuration, .SelfPos = pPosition.ConvertViewVector3()});
}

static void Turn(const Entity& pCloud, float pTurns, float pSeconds) {
    if (Engine::SceneObject* whirl = InhabitantOf(pCloud.Get<LogicView>().CellView)) {
        Tweens::Kill(*whirl);
        Tweens::Rotate(*whirl, {0, 0, -360 * pTurns}, pSeconds);
    }
}
void BoardView::CloudCenterRotateAccelerate(Entity& pCloud) {
    constexpr float Turns = 10, Time = 5;
    Turn(pCloud, Turns, Time);
}
void BoardView::CloudCenterRotateDecelerate(Entity& pCloud) {
    constexpr float Turns = 1, Time = 1;
    Turn(pCloud, Turns, Time);
}

}  // namespace Tolvar::Eliminate

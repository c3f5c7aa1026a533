#include "board/rules/LogicApi.h"
#include "board/rules/ChargeApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/EventApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/core/EventIds.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <cmath>
#include <ranges>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::EliminateEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Scheme::CellItem;

namespace Tolvar::Eliminate {

// ---- What is asked for

bool LogicApi::CheckIsValidGoal(int pGoalId) {
    const int* left = mEnv.Context.Get<GoalMgr>().Data.Find(pGoalId);
    return left && *left > 0;
}

bool LogicApi::CheckGoalsAllComplete() {
    return mEnv.Context.Has<GoalMgr>() && GetRemainGoalTypeCount() == 0;
}

bool LogicApi::CheckHasGoal(CellType pType) {
    return std::ranges::any_of(mEnv.Context.Get<GoalMgr>().Data,
                               [&](const auto& pGoal) { return TransformCellId2CellType(pGoal.first).Type == pType; });
}

bool LogicApi::CheckHasGoal(CellType pType, ColorType pColor) {
    return std::ranges::any_of(mEnv.Context.Get<GoalMgr>().Data, [&](const auto& pGoal) {
        const CellKind kind = TransformCellId2CellType(pGoal.first);
        return kind.Type == pType && kind.Color == pColor;
    });
}

bool LogicApi::CheckConvertGoalCompleted(int pGoalId) {
    return pGoalId != PurpleGrassGoal || !CheckIsValidGoal(ParterreGoal);
}

bool LogicApi::CheckGridHasGoal(const Entity& pGrid, int pGoalId) {
    for (const Entity* cell : CellsOf(pGrid)) {
        if (cell && cell->Get<CellCfg>().Cfg->GoalId == pGoalId) {
            const auto counts = cell->Has<Cell>() ? KindRules::Of(cell->Get<Cell>().CellType).Counts : nullptr;
            return !counts || counts(*cell);
        }
    }
    return false;
}

bool LogicApi::CheckGridHasGoal(const Entity& pGrid) {
    for (const Entity* cell : CellsOf(pGrid)) {
        if (cell) {
            return CheckIsValidGoal(cell->Get<CellCfg>().Cfg->GoalId);
        }
    }
    return false;
}

void LogicApi::RemoveGoalLevel(Entity& pCell) {
    pCell.Set<IsGoalLevel1>(false);
    pCell.Set<IsGoalLevel2>(false);
}

int LogicApi::GetRemainGoalTotalCnt() {
    uint32_t total = 0;  // open-ended goals make the sum wrap
    for (const auto& [id, left] : mEnv.Context.Get<GoalMgr>().Data) {
        total += static_cast<uint32_t>(left);
    }
    return static_cast<int>(total);
}

int LogicApi::GetRemainGoalTypeCount() {
    return !mEnv.Context.Has<GoalMgr>() ? 0
                                        : static_cast<int>(std::ranges::count_if(
                                              mEnv.Context.Get<GoalMgr>().Data,
                                              [](const auto& pGoal) { return pGoal.second > 0; }));
}

ZelFramework::OrderedMap<int, float> LogicApi::GetGridIncludeGoals(const Entity& pGrid) {
    ZelFramework::OrderedMap<int, float> goals;
    for (const Entity* cell : CellsOf(pGrid)) {
        if (cell && CheckIsValidGoal(cell->Get<CellCfg>().Cfg->GoalId)) {
            const CellItem& row = *cell->Get<CellCfg>().Cfg;
            const Entity* whole = cell->Has<BigCellRef>() ? mEnv.Context.Find(cell->Get<BigCellRef>().BigCell) : nullptr;
            // A nest stands on four grids.
            const bool isQuarter = whole && whole->Get<BigCell>().CellType == CellType::Nest;
            goals[row.GoalId] += static_cast<float>(row.ProvideGoalCount) * (isQuarter ? 0.25f : 1.0f);
        }
    }
    return goals;
}

LogicApi::GoalCell LogicApi::TryGetTopGoalCell(GridPosition pPosition) {
    Entity& grid = *GetGrid(pPosition);
    for (Entity* cell : {grid.CellIn<Top>(), grid.CellIn<Mid>(), grid.CellIn<Bottom>()}) {
        if (cell && !CheckIsHpZero(*cell) &&
            (CheckIsValidGoal(cell->Get<CellCfg>().Cfg->GoalId) ||
             (cell->Get<LogicLayer>().Value == EliminateConst::Bottom && cell->Get<Cell>().CellType == CellType::Ice))) {
            return {cell, true};
        }
    }
    return {&grid, false};
}

// ---- Collecting

LogicApi::Flight LogicApi::GetFlight(const Entity& pCell) {
    if (const auto* match = pCell.TryGet<NormalEliminateData>()) {
        return {match->EliminatePos, match->EliminateIndex, (match->IsNormalMatch ? 2 : 10) - match->EliminateIndex};
    }
    return {pCell.Get<Position>().Value, 0, 0};
}

void LogicApi::TryCollectGoal(Entity& pCell) {
    const int goal = pCell.Get<CellCfg>().Cfg->GoalId;
    if (!CheckIsValidGoal(goal)) {
        return;
    }
    auto& goals = mEnv.Context.Get<GoalMgr>();
    const int left = --goals.Data.At(goal);
    mEnv.MultiBoardApi->UpdateMultiBoardGoal(goal, -1);

    if (left == 0 && CheckConvertGoalCompleted(goal)) {
        OnGoalCollectCompleted(goal);
        UpdateCompleteFrame(pCell);
        if (CheckGoalsAllComplete()) {
            OnGoalsAllCompleted();
        }
    } else if (left != 0 && !CheckHasStep() && !goals.IsNecessary) {
        UpdateCompleteFrame(pCell);
    }
    const Flight flight = GetFlight(pCell);
    mEnv.ViewApi->CollectToGoal(goal, flight.Begin, flight.DelayIndex, flight.AddOrder, pCell);
    mEnv.EventApi->Publish(EliminateEvent::Eli_GoalCollect, goal);
}

void LogicApi::OnGoalCollectCompleted(int pGoalId) {
    EachShowingGrid([&](const Entity& pGrid) {
        for (Entity* cell : CellsOf(pGrid)) {
            if (cell && cell->Get<CellCfg>().Id == pGoalId) {
                RemoveGoalLevel(*cell);
            }
        }
    });
    KindRules::Each(&KindRules::OnGoalDone, mEnv, pGoalId);
    mEnv.EventApi->Publish(EliminateEvent::Eli_Goal_Completed, pGoalId);
    if (pGoalId == PurpleGrassGoal) {
        mEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliSetGoalUICompleted, pGoalId);
    }
    mEnv.EventApi->PublishGlobal(GlobalEvent::Global_EliGoalCompleted, pGoalId);
}

void LogicApi::UpdateCompleteFrame(const Entity& pCell) {
    constexpr int WithoutFlight = 15;
    constexpr int AfterFlight = 20;
    constexpr int Longest = 500;
    int wait = WithoutFlight;
    if (!pCell.Get<CellCfg>().Cfg->CollectTemplateName.empty()) {
        // The longest that it can take: where the icons stand is not the board's business.
        const CellType goal = TransformCellId2CellType(pCell.Get<CellCfg>().Cfg->GoalId).Type;
        const CollectGoalConfig& flight = Cfg().View.GetCollectGoalCfg(goal);
        wait = std::min(Ticks(flight.CollectTimeRange[1] + flight.CollectGoalDelayTime) + AfterFlight, Longest);
    }
    int& complete = mEnv.Context.Get<GoalMgr>().CompleteFrame;
    complete = std::max(complete, GetCurTick() + wait);
}

void LogicApi::OnGoalsAllCompleted() {
    mEnv.Context.Get<GoalMgr>().IsAllCompleted = true;
    mEnv.ChargeApi->CallOff();
    mEnv.EventApi->Publish(EliminateEvent::Eli_Goal_AllCompleted);
}

bool LogicApi::TryAddGoal(int pGoalId) {
    int* left = mEnv.Context.Get<GoalMgr>().Data.Find(pGoalId);
    if (!left) {
        return false;
    }
    ++*left;
    mEnv.MultiBoardApi->UpdateMultiBoardGoal(pGoalId, 1);
    mEnv.ViewApi->RefreshGoal(pGoalId, 1);
    return true;
}

// ---- What is left, in layers

namespace {

template <class Layer>
int SumHp(LogicApi& pLogic, CellType pType, std::optional<ColorType> pColor = {}) {
    int sum = 0;
    pLogic.EachGrid([&](const Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Layer>();
        if (cell && cell->Has<Cell>() && cell->Get<Cell>().CellType == pType &&
            (!pColor || cell->Get<CellColor>().Value == *pColor)) {
            sum += cell->Get<Hp>().Value;
        }
    });
    return sum;
}

struct BigCells {
    int Count = 0;
    int Hp = 0;
};
BigCells SumBigCells(LogicContext& pContext, CellType pType, std::optional<ColorType> pColor = {}) {
    BigCells sum;
    for (const Entity& cell : pContext.Each<BigCell>()) {
        if (cell.Get<BigCell>().CellType == pType && (!pColor || cell.Get<CellColor>().Value == *pColor)) {
            ++sum.Count;
            sum.Hp += cell.Get<Hp>().Value;
        }
    }
    return sum;
}

}  // namespace

int LogicApi::GetRemainGoalsLayers() {
    int layers = GetRemainGoalsLayers_OtherGoals();
    for (const auto& [id, left] : mEnv.Context.Get<GoalMgr>().Data) {
        layers += GetRemainGoalLayer(id, left);
    }
    return layers;
}

int LogicApi::GetRemainGoalsLayer(int pGoalId) {
    const int* left = mEnv.Context.Get<GoalMgr>().Data.Find(pGoalId);
    return left ? GetRemainGoalLayer(pGoalId, *left) : 0;
}

int LogicApi::GetRemainGoalLayer(int pGoalId, int pRemain) {
    const auto [type, color, hp] = TransformCellId2CellType(pGoalId);
    if (pRemain == 0 || type == CellType::Coin) {
        return 0;
    }
    const GoalLayerCalculateConfig& cfg = Cfg().Logic.GoalLayerCalculateCfg;
    const auto layered = [&](int pScore) { return CountLayers(pScore, pGoalId, pRemain); };
    const auto bigOnes = [&](CellType pKind) { return SumBigCells(mEnv.Context, pKind); };
    switch (type) {
        case CellType::Woodbox: return layered(cfg.WoodboxLayerScore);
        case CellType::Cabinet: return layered(cfg.CabinetLayerScore);
        case CellType::Bottle: return layered(cfg.BottleLayerScore);
        case CellType::Sunflower: return layered(cfg.SunflowerLayerScore);
        case CellType::Ice: return layered(cfg.IceLayerScore);
        case CellType::Coco: return layered(cfg.CocoLayerScore);
        case CellType::Dolphin: return layered(cfg.DolphinLayerScore);
        case CellType::Jewelry: return layered(cfg.JewelryLayerScore);
        case CellType::NewCloud: return layered(cfg.NewCloudLayerScore);
        case CellType::Tile: return layered(cfg.TileLayerScore);
        case CellType::BarrelBomb: return layered(cfg.BarrelBombLayerScore);
        case CellType::JellyFish: return layered(cfg.JellyFishLayerScore);
        case CellType::Chain: return layered(cfg.ChainLayerScore);

        case CellType::Camera: return pRemain * cfg.CameraScore;
        case CellType::Tortoise: return pRemain * cfg.TortoiseScore;
        case CellType::WoodboxColorful: return pRemain * cfg.WoodboxColorfulScore;
        case CellType::Footcloth: return pRemain * cfg.FootclothScore;
        case CellType::DivingHelmet: return pRemain * cfg.DivingHelmetScore;
        case CellType::Popcorn: return pRemain * cfg.PopcornScore;
        case CellType::Walrus: return pRemain * cfg.WalrusScore;
        case CellType::MagicDove: return pRemain * cfg.MagicDoveScore;

        case CellType::LightBox: return bigOnes(type).Hp * cfg.LightBoxScore;
        case CellType::Rocket: return bigOnes(type).Hp * cfg.RocketScore;
        case CellType::SharkCage: return bigOnes(type).Hp * cfg.SharkCageScore;
        case CellType::Parterre:
            return bigOnes(type).Count * cfg.ParterreProvideLayer * cfg.SandScoreE + bigOnes(type).Hp * cfg.ParterreScore;

        case CellType::Jelly: return SumHp<Top>(*this, type, color) * cfg.JellyScore;
        case CellType::Mermaid:  // the ice over them
            return GetRemainGoalLayer(TransformCellType2CellId(CellType::Ice, ColorType::None, 1), pRemain);
        case CellType::Bird: return CountWalks(type, cfg.BirdScore, pRemain);
        case CellType::Bunny: return CountWalks(type, cfg.BunnyScore, pRemain);
        case CellType::Puffer: return CountPuffers();
        case CellType::StampAlbum: return CountStamps(pRemain);

        case CellType::Crab: {
            int layers = 0;
            if (mEnv.Context.Has<CrabCtrl>()) {
                for (GridPosition place : mEnv.Context.Get<CrabCtrl>().Children) {
                    const Entity* grid = GetGrid(place);
                    if (grid && MidType(*grid) == CellType::Crab) {
                        layers += grid->CellIn<Mid>()->Get<Hp>().Value * cfg.CrabScore;
                    }
                }
            }
            return layers;
        }
        case CellType::PurpleGrass: {
            const int sand = SumHp<Bottom>(*this, type, color);
            if (CheckHasGoal(CellType::Parterre)) {
                return sand * cfg.SandScore;
            }
            int count = 0;
            EachGrid([&](const Entity& pGrid) {
                const Entity* cell = pGrid.CellIn<Bottom>();
                count += cell && cell->Get<Cell>().CellType == type && cell->Get<CellColor>().Value == color;
            });
            return (sand + (pRemain - count) * 2) * cfg.MoleSandLayerScore;
        }
        case CellType::Sushi: {
            int layers = 0;
            for (const Entity& sushi : mEnv.Context.Each<SushiCtrl>()) {
                layers += sushi.Get<SushiCtrl>().RemainCount * cfg.SushiScore;
            }
            return layers;
        }
        default: return layered(cfg.GeneralLayerScore);
    }
}

int LogicApi::CountLayers(int pLayerScore, int pGoalId, int pRemain) {
    const auto [type, color, goalHp] = TransformCellId2CellType(pGoalId);
    const CellItem& row = mEnv.Config->GetCell(pGoalId);
    switch (row.LogicLayer) {
        case EliminateConst::BottomCollection: return SumHp<BottomCollection>(*this, type, color) * pLayerScore;
        case EliminateConst::Bottom: return SumHp<Bottom>(*this, type, color) * pLayerScore;
        case EliminateConst::Top: return SumHp<Top>(*this, type, color) * pLayerScore;
        case EliminateConst::Mid: break;
        default: return 0;
    }
    if (row.IsBigCell) {
        return SumBigCells(mEnv.Context, type, color).Hp * pLayerScore;
    }

    // Only as many as are asked for; what is not there yet comes with the refill. Sandwiches weigh by their size.
    const auto weigh = [&](int pHp) {
        const GoalLayerCalculateConfig& cfg = Cfg().Logic.GoalLayerCalculateCfg;
        return type != CellType::Sandwich ? pHp * pLayerScore : pHp == 2 ? cfg.Sandwich2Score : cfg.Sandwich1Score;
    };
    int layers = 0;
    int provided = 0;
    EachGrid([&](const Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Mid>();
        if (!cell || cell->Get<Cell>().CellType != type || cell->Get<CellColor>().Value != color) {
            return false;
        }
        provided += cell->Get<CellCfg>().Cfg->ProvideGoalCount;
        layers += weigh(cell->Get<Hp>().Value);
        return provided >= pRemain;
    });
    if (provided < pRemain && row.IsMovable) {
        const int hp = mEnv.GenerateApi->GetNewCellHp(type, color);
        if (hp != 0) {
            layers += weigh(hp) * (pRemain - provided);
        } else if (type == CellType::Sandwich) {
            HLog::Warning("计算可能掉落目标({0})出错：CellType:{1}, Color:{2}, count:{3}/{4}", pGoalId,
                          ZelFramework::NameOf(type), ZelFramework::NameOf(color), provided, pRemain);
        }
    }
    return layers;
}

int LogicApi::CountWalks(CellType pType, int pScore, int pRemain) {
    constexpr int StepsToCome = 8;  // of one that is not on the board yet
    int steps = 0;
    int count = 0;
    EachGrid([&](const Entity& pGrid) {
        if (MidType(pGrid) != pType) {
            return;
        }
        ++count;
        for (const Entity* next = &pGrid; next;) {
            const GridPosition place = next->Get<GridPos>().Value;
            next = nullptr;
            for (GridPosition step : {GridPosition::Down, GridPosition::DownLeft, GridPosition::DownRight}) {
                next = next ? next : GetGrid(place + step);
            }
            steps += next != nullptr;
        }
    });
    return pScore * (steps + (pRemain - count) * StepsToCome);
}

int LogicApi::CountPuffers() {
    constexpr int Full = 5;
    const int score = Cfg().Logic.GoalLayerCalculateCfg.PufferScore;
    int layers = 0;
    for (const Entity& group : mEnv.Context.Each<PufferCtrl>()) {
        std::vector<int> hps;
        for (GridPosition place : group.Get<PufferCtrl>().Children) {
            const Entity* grid = GetGrid(place);
            if (grid && MidType(*grid) == CellType::Puffer) {
                hps.push_back(grid->CellIn<Mid>()->Get<Hp>().Value);
            }
        }
        const int lowest = hps.empty() ? Full : std::min(*std::ranges::min_element(hps), Full);
        if (group.Get<PufferCtrl>().Children.empty()) {
            continue;
        }
        if (lowest == Full) {
            layers += score;
            continue;
        }
        const float share = static_cast<float>(std::ranges::count(hps, lowest)) / static_cast<float>(hps.size());
        const float left = static_cast<float>(lowest + 1) - share;
        layers += static_cast<int>(std::nearbyint(left / static_cast<float>(Full) * static_cast<float>(score)));
    }
    return layers;
}

int LogicApi::CountStamps(int pRemain) {
    const int score = Cfg().Logic.GoalLayerCalculateCfg.StampScore;
    int stamps = 0;
    int empty = 0;
    EachGrid([&](const Entity& pGrid) { stamps += MidType(pGrid) == CellType::Stamp; });
    for (const Entity& album : mEnv.Context.Each<StampAlbumCtrl>()) {
        empty += static_cast<int>(album.Get<StampAlbumCtrl>().RemainEmptyList.size());
    }
    return SumHp<Mid>(*this, CellType::Stamp) * score + (stamps < empty ? score * (pRemain - stamps) * 2 : 0);
}

int LogicApi::GetRemainGoalsLayers_OtherGoals() {
    constexpr int HitsToThrow = 3;
    const GoalLayerCalculateConfig& cfg = Cfg().Logic.GoalLayerCalculateCfg;
    const auto hitsTaken = [](int pHp) { return pHp == 0 ? 0 : HitsToThrow - pHp; };
    // Of those places that still hold one that throws.
    const auto sumHits = [&](const std::vector<GridPosition>& pPlaces) {
        int hits = 0;
        for (GridPosition place : pPlaces) {
            const Entity* grid = GetGrid(place);
            const Entity* cell = grid ? grid->CellIn<Mid>() : nullptr;
            hits += cell && cell->Has<Hp>() ? hitsTaken(cell->Get<Hp>().Value) : 0;
        }
        return hits;
    };
    int layers = 0;

    if (mEnv.Context.Has<SuitcaseMgr>()) {
        const auto& [remain, places] = mEnv.Context.Get<SuitcaseMgr>();
        const Entity* grid = places.empty() ? nullptr : GetGrid(places.front());
        const Entity* first = grid ? grid->CellIn<Mid>() : nullptr;
        int thrown = 0;
        if (first) {
            const int goal = first->Get<CellCfg>().Cfg->GoalId;
            for (const Entity& cell : mEnv.Context.Each<Cell, Hp, CellCfg>()) {
                thrown += cell.Get<Hp>().Value >= 1 && cell.Get<CellCfg>().Cfg->GoalId == goal;
            }
        }
        if (!places.empty()) {
            layers += cfg.SuitcaseLayerScore *
                          (HitsToThrow * remain + static_cast<int>(places.size()) - 1 - sumHits(places)) +
                      cfg.SuitcaseScore * (remain + thrown);
        }
    }

    constexpr int NestId = 1'200'004;
    layers += CountLayers(cfg.NestLayerScore, NestId, 0);

    if (mEnv.Context.Has<CollectorMgr>()) {
        for (const auto& [id, holder] : mEnv.Context.Get<CollectorMgr>().Data) {
            const Entity* queue = mEnv.Context.Find(holder);
            for (EntityRef collector : queue ? queue->Get<CollectorQue>().Lst : std::vector<EntityRef>()) {
                const Entity* cell = mEnv.Context.Find(collector);
                if (cell && cell->Get<BigCell>().CellType == CellType::Persiennes) {
                    layers += cell->Get<Hp>().Value * cfg.PersiennesLayerScore;
                }
            }
        }
    }
    if (mEnv.Context.Has<PopcornMachineMgr>()) {
        int machines = 0;
        int hits = 0;
        EachGrid([&](const Entity& pGrid) {
            if (MidType(pGrid) == CellType::PopcornMachine) {
                ++machines;
                hits += hitsTaken(pGrid.CellIn<Mid>()->Get<Hp>().Value);
            }
        });
        const int remain = mEnv.Context.Get<PopcornMachineMgr>().RemainGoalCount;
        layers += cfg.PopcornMachineScore * (HitsToThrow * remain - 1 - hits + machines);
    }
    if (mEnv.Context.Has<MoleMgr>()) {
        const auto& [remain, places] = mEnv.Context.Get<MoleMgr>();
        layers += cfg.MoleLayerScore *
                  (HitsToThrow * remain + static_cast<int>(places.size()) - 1 - sumHits(places));
    }
    return layers;
}

}  // namespace Tolvar::Eliminate

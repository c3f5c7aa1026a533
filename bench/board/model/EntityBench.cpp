/*
 * Times the basic operations of the entity store: removing, adding, replacing and reading
 * components, walking a group, and copying a whole context. The small benchmarks each build a
 * Fixture of their own and take its entities in turn through Next; CopyBoard builds a larger
 * context by hand. All setup happens before the timed loops.
 */
#include "board/model/LogicContext.h"
#include "board/model/components/All.h"

#include <benchmark/benchmark.h>

namespace Tolvar::Eliminate {

namespace {

template <class... Types>
void AddAll(Entity& pEntity) {
    (pEntity.Add<Types>(), ...);
}

// A board's worth of entities, all in five groups that ask for Hp.
struct Fixture {
    // The groups are asked for before any entity exists, so the entities are filled, and later
    // changed, with these queries already made.
    Fixture() {
        Context.Count<Hp>();
        Context.Count<Hp, Cell>();
        Context.Count<Hp, IsMovable>();
        Context.Count<Hp, IsStable>();
        Context.Count<Hp, IsStable, IsMovable>();
        for (int i = 0; i < 300; ++i) {
            Entity& entity = Context.CreateEntity();
            entity.Set<IsMovable>(true);
            entity.Set<IsStable>(true);
            entity.Add<Cell>();
            entity.Add<Hp>();
            Entities.push_back(&entity);
        }
        Context.Add<Tick>();
    }
    // Steps on before it reads, so the first call gives the entity at index 1; after index 299 it
    // wraps to 0.
    Entity& Next() { return *Entities[At = (At + 1) % Entities.size()]; }

    LogicContext Context;
    std::vector<Entity*> Entities;
    size_t At = 0;
};

void RemoveAndAdd(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
        // Hp is put back on the same entity, so every iteration finds all 300 complete.
        Entity& entity = fixture.Next();
        entity.Remove<Hp>();
        entity.Add<Hp>({1});
    }
}
BENCHMARK(RemoveAndAdd);

void Replace(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
        fixture.Next().Replace<Hp>({1});
    }
}
BENCHMARK(Replace);

void Get(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
        benchmark::DoNotOptimize(fixture.Next().Get<Hp>().Value);
    }
}
BENCHMARK(Get);

void GetUnique(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
        benchmark::DoNotOptimize(fixture.Context.Get<Tick>().Value);
    }
}
BENCHMARK(GetUnique);

void WalkGroup(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
        // All 300 entities have both components, so one iteration stands for 300 reads.
        for (Entity& entity : fixture.Context.Each<Hp, IsMovable>()) {
            benchmark::DoNotOptimize(entity.Get<Hp>().Value);
        }
    }
}
BENCHMARK(WalkGroup);

// The entities of a 9 x 9 board in play, with all that grids and cells carry.
void CopyBoard(benchmark::State& pState) {
    // Makes 81 grids and 162 cells, 243 entities, before the single components are added.
    LogicContext context;
    for (int i = 0; i < 81; ++i) {
        Entity& grid = context.CreateEntity();
        grid.Set<IsGrid>(true);
        grid.Set<IsShowing>(true);
        AddAll<Widget, Top, Mid, Bottom, BottomCollection, GridPos, GState, Position, EliminateCellData,
               DelayEliminateGrid, FallingData, FallingCompletedData, FallingState, DynamicLockFrame,
               CellGeneratingData, BombWaveDatas, LastFallingDirData, ResourceInfo>(grid);
        for (int layer = 0; layer < 2; ++layer) {
            Entity& cell = context.CreateEntity();
            AddAll<Cell, CellCfg, EliminateReasonCfg, CellColor, Hp, GridPos, Score, LogicLayer, ScreenLayer,
                   CellParams, Position, ResourceInfo, LogicView>(cell);
            cell.Set<IsMovable>(true);
            cell.Set<IsSwappable>(true);
            // The second layer overwrites the first, so Mid ends up with the cell made last.
            grid.Get<Mid>().Cell = cell;
        }
        // True for 27 of the 81 grids, so that not all carry the same set of components.
        if (i % 3 == 0) {
            AddAll<FallingCell, LockingGrid>(grid);
        }
    }
    context.Add<Board>().Get<Board>().Grids.resize(221);
    context.Add<Tick>();
    context.Add<GoalMgr>();
    context.Add<StepMgr>();
    context.Add<MagicMgr>();
    context.Add<RewardMgr>();
    context.Add<OpEffectRecorderCtrl>();
    for (auto _ : pState) {
        // The copy ends with the iteration, so its destruction is timed as well.
        LogicContext copy(context);
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK(CopyBoard);

}  // namespace
}  // namespace Tolvar::Eliminate

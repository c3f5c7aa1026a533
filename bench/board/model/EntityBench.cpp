#include "board/model/LogicContext.h"
#include "board/model/components/Cells.h"
#include "board/model/components/Managers.h"

#include <benchmark/benchmark.h>

namespace Tolvar::Eliminate {

namespace {

// A board's worth of entities, all in five groups that ask for Hp.
struct Fixture {
    Fixture() {
        Context.GetGroup<Hp>();
        Context.GetGroup<Hp, Cell>();
        Context.GetGroup<Hp, IsMovable>();
        Context.GetGroup<Hp, IsStable>();
        Context.GetGroup<Hp, IsStable, IsMovable>();
        for (int i = 0; i < 300; ++i) {
            Entity& entity = Context.CreateEntity();
            entity.Set<IsMovable>(true);
            entity.Set<IsStable>(true);
            entity.Set<Cell>(true);
            entity.Add<Hp>();
            Entities.push_back(&entity);
        }
        Context.Add<Tick>();
    }
    Entity& Next() { return *Entities[At = (At + 1) % Entities.size()]; }

    LogicContext Context;
    std::vector<Entity*> Entities;
    size_t At = 0;
};

void RemoveAndAdd(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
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
        for (Entity& entity : fixture.Context.Each<Hp, IsMovable>()) {
            benchmark::DoNotOptimize(entity.Get<Hp>().Value);
        }
    }
}
BENCHMARK(WalkGroup);

void Copy(benchmark::State& pState) {
    Fixture fixture;
    for (auto _ : pState) {
        LogicContext copy(fixture.Context);
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK(Copy);

}  // namespace
}  // namespace Tolvar::Eliminate

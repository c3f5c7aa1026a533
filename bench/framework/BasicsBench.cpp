/*
 * Times three small building blocks: a fixed-point product, a random draw, and a round trip
 * through the object pool with and without its lock.
 */
#include "framework/HRandom.h"
#include "framework/pools/ObjectPool.h"

#include <benchmark/benchmark.h>

namespace {

void Product(benchmark::State& pState) {
    HMath::HInt value = 3;
    // Just one raw unit above one, so the value grows slowly over many products instead of soon
    // overflowing.
    HMath::HInt factor = HMath::HInt::one + HMath::HInt::FromRaw(1);
    // Hides the factor from the optimiser, which could otherwise simplify the multiplication.
    benchmark::DoNotOptimize(factor);
    for (auto _ : pState) {
        value *= factor;
        benchmark::DoNotOptimize(value);
    }
}
BENCHMARK(Product)->Name("HInt product");

void Draw(benchmark::State& pState) {
    ZelFramework::Utility::HRandom random(1);
    for (auto _ : pState) {
        benchmark::DoNotOptimize(random.GetInt(0, 100));
    }
}
BENCHMARK(Draw)->Name("HRandom draw");

void SpawnAndReturn(benchmark::State& pState) {
    ZelFramework::Core::ObjectPool<ZelFramework::IPoolable> pool({.ThreadSafe = pState.range(0) != 0});
    for (auto _ : pState) {
        pool.Despawn(pool.Spawn());
    }
}
BENCHMARK(SpawnAndReturn)->Name("pooled spawn and return")->ArgName("locked")->Arg(0)->Arg(1);

}  // namespace

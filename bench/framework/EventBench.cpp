/*
 * Times one event delivered to ten listeners, directly or through the queue, and counts the memory
 * allocations this takes. For the count it replaces the global operator new and delete, which
 * affects the whole program it is linked into.
 */
#include "framework/events/EventService.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

namespace {

// A plain counter without a lock: it is exact only while a single thread allocates.
size_t sAllocations = 0;

}  // namespace

// Inlined into each other they look mismatched to the compiler.
[[gnu::noinline]] void* operator new(size_t pSize) {
    ++sAllocations;
    return std::malloc(pSize);
}
[[gnu::noinline]] void operator delete(void* pMemory) noexcept {
    std::free(pMemory);
}
[[gnu::noinline]] void operator delete(void* pMemory, size_t) noexcept {
    std::free(pMemory);
}

namespace ZelFramework::Core {
namespace {

struct Listener {
    int mSum = 0;
    void Hear(int, const Value& pParam, const Value&) { mSum += pParam.As<int>(); }
};

template <bool Queued>
void EventToTenHandlers(benchmark::State& pState) {
    EventService events;
    events.Init(HEnum::ContextType::Test);
    std::array<Listener, 10> listeners;
    for (Listener& listener : listeners) {
        events.Subscribe<&Listener::Hear>(1, listener);
    }
    auto publish = [&] {
        if (Queued) {
            // Publishing only queues the event; the late update delivers it, so both variants time
            // the handlers as well.
            events.Publish(1, 1);
            events.OnLateUpdate();
        } else {
            events.PublishImmediately(1, 1);
        }
    };
    // One round ahead of the count, so that memory taken on first use is left out.
    publish();
    size_t before = sAllocations;
    for (auto _ : pState) {
        publish();
    }
    // The sum over all iterations, not a mean.
    pState.counters["allocations"] = static_cast<double>(sAllocations - before);
}
BENCHMARK(EventToTenHandlers<false>)->Name("event to 10 handlers");
BENCHMARK(EventToTenHandlers<true>)->Name("queued event to 10 handlers");

}  // namespace
}  // namespace ZelFramework::Core

#include "engine/render/Text.h"

#include <benchmark/benchmark.h>

namespace Engine {
namespace {

/// A text that is set anew in each frame and shrinks into its place: a counter, words, and words of a script without
/// spaces.
void SetText(benchmark::State& pState, const char* pText) {
    TextStyle style;
    style.AutoSize = true;
    TextLayout layout;
    for (auto _ : pState) {
        layout.Build(pText, style, {glm::vec2(0), {400, 80}});
        benchmark::DoNotOptimize(layout);
    }
}
BENCHMARK_CAPTURE(SetText, Counter, "1,250")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SetText, Words, "Open the box, then match a rocket's colour beside it to launch it!")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SetText, Phrases, "打开箱子，然后在旁边消除和火箭同色的棋子，把它发射出去！")
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine

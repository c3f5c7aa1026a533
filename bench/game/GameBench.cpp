#include <cstddef>  // for the headers below: benchmarks have no precompiled ones

#include "lua/LuaMgr.h"
#include "tests/game/RunningGame.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <ctime>
#include <thread>

namespace Tolvar {
namespace {

/// The game's own work; pictures are not drawn.
struct MeasuredGame : RunningGame {
    /// Milliseconds of processor time that this thread has used. Loading in other threads does not count.
    static double Worked() {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    }
    /// The longest frame until something happens. On the machine's clock, which tells whatever can wait how much time
    /// there is, they come at the usual rate.
    static double Worst(const std::function<bool()>& pHappens) {
        double worst = 0;
        for (auto next = std::chrono::steady_clock::now(); !pHappens(); next += std::chrono::microseconds(16'667)) {
            if (!Engine::Clock::IsFixed()) {
                std::this_thread::sleep_until(next);
            }
            const double begin = Worked();
            Engine::Display::RunFrame(false);
            worst = std::max(worst, Worked() - begin);
        }
        return worst;
    }
    static constexpr int Level = 12;
    static bool IsInHall() { return IsIn(GameState::Hall) && IsShowing("GameHall"); }
};

void FromTheStartToTheHall(benchmark::State& pState) {
    for (auto _ : pState) {
        struct : MeasuredGame {
            void Run() { Worst(&IsInHall); }
        } game;
        game.Run();
    }
}
BENCHMARK(FromTheStartToTheHall)->Unit(benchmark::kMillisecond);

/// The longest frame while the first level after a start opens: it reads pictures and sounds that later ones find there.
void TheFirstLevel(benchmark::State& pState) {
    for (auto _ : pState) {
        struct : MeasuredGame {
            double Run() {
                Engine::Clock::StartReal();
                Worst(&IsInHall);
                EliminateModule::Instance().StartLevel(Level, Eliminate::LevelProcessMode::FirstIn);
                return Worst(&CanPlay);
            }
        } game;
        pState.counters["opening_ms"] = game.Run();
    }
}
BENCHMARK(TheFirstLevel)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Opening a level of 9 by 9 grids, moves with their cascades, and the way back; the longest frames are counted.
void ALevel(benchmark::State& pState) {
    struct : MeasuredGame {
        void Run(benchmark::State& pOwner) {
            Worst(&IsInHall);
            EliminateModule::Instance().PrewarmPools(Level);  // as for the player's next level
            Frames(60);
            double opening = 0, playing = 0, leaving = 0;
            for (auto _ : pOwner) {
                EliminateModule::Instance().StartLevel(Level, Eliminate::LevelProcessMode::FirstIn);
                opening = std::max(opening, Worst(&CanPlay));
                for (int i = 0; i < 5 && CanPlay(); ++i) {
                    Swap();
                    playing = std::max(playing, Worst(&CanPlay));
                }
                EliminateModule::Instance().BackToGameHall();
                leaving = std::max(leaving, Worst(&IsInHall));
            }
            pOwner.counters["opening_ms"] = opening;
            pOwner.counters["playing_ms"] = playing;
            pOwner.counters["leaving_ms"] = leaving;
        }
    } game;
    game.Run(pState);
}
BENCHMARK(ALevel)->Unit(benchmark::kMillisecond);

/// So many visitors who walk about between all buildings of the first land; the usual frame is counted.
void Visitors(benchmark::State& pState) {
    struct : MeasuredGame {
        void Run(benchmark::State& pOwner) {
            Worst(&IsInHall);
            const std::string count = std::to_string(pOwner.range(0));
            LuaMgr::LuaEnv->Run(
                "Player.Change(function() for id = 1, 9 do Player.home.buildings[id] = 3 end end)"
                "HomeWorld.ShowLand(100)"
                "for i = 1, " +
                    count + " do Visitors.Arrive(26 + i % 31, 41) end",
                "visitors");
            for (int i = 0; i < 60; ++i) {
                Engine::Display::RunFrame(false);
            }
            for (auto _ : pOwner) {
                Engine::Display::RunFrame(false);
            }
        }
    } game;
    game.Run(pState);
}
BENCHMARK(Visitors)->Arg(300)->Arg(1000)->Iterations(600)->Unit(benchmark::kMillisecond);

/// Draws frames with 60 visitors, who are baked (1) or drawn part by part (0). The processor draws where there is no
/// graphics device.
void DrawnVisitors(benchmark::State& pState) {
    struct : MeasuredGame {
        void Run(benchmark::State& pOwner) {
            Engine::Settings::Get().SetInt("EnableGPUAnimation", static_cast<int>(pOwner.range(0)));
            Worst(&IsInHall);
            LuaMgr::LuaEnv->Run("for i = 1, 60 do Visitors.Arrive(26 + i % 31, 41) end", "visitors");
            Frames(60);
            for (auto _ : pOwner) {
                Engine::Display::RunFrame();
            }
            pOwner.counters["draw_calls"] = Engine::Display::LastFrame().DrawCalls;
        }
    } game;
    game.Run(pState);
}
BENCHMARK(DrawnVisitors)->Arg(0)->Arg(1)->Iterations(30)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Tolvar

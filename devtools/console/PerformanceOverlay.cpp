/*
 * Measures the frame rate and draws it in a bar with the memory in use and the number of visitors.
 * OnUpdate() sets _currentFPS about once per second of game time; OnGui() only reads it and asks
 * for the other values each time it draws. It can also outline the areas that RunningGMConsole
 * checks for taps, so both have to use the same geometry.
 */
#include "devtools/console/PerformanceOverlay.h"

#include "devtools/console/RunningGMConsole.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "framework/util/Format.h"
#include "level/GameFacts.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "ui/layout/ReferenceScreen.h"
#include "world/map/BuildMapMgr.h"

using Engine::Clock;
using ZelFramework::Format;

namespace Tolvar {
namespace {

// A rate below 1 sets no target, and 60 is taken instead. The result is thus at least 1, which
// ColorOf() needs because it divides by it.
int TargetFPS() {
    return Clock::TargetFrameRate() >= 1 ? Clock::TargetFrameRate() : 60;
}

}  // namespace

void PerformanceOverlay::OnUpdate() {
    const float delta = Clock::DeltaTime();
    if (!IsSeen() || delta <= 0) {  // also while the game stands still
        return;
    }
    // Dividing the time scale by the delta gives the rate in real time: at double speed, a delta
    // of 0.04 is a frame of 0.02 seconds, or 50 per second.
    _fpsAccumulator += Clock::TimeScale() / delta;
    ++_fpsFrameCount;
    _fpsTimeLeft -= delta;
    if (_fpsTimeLeft <= 0) {
        // The mean of the single frames' rates, cut to a whole number. The count was raised just
        // above, so it is at least 1; both sums start again from 0.
        _currentFPS = static_cast<int>(std::exchange(_fpsAccumulator, 0.0f) /
                                       static_cast<float>(std::exchange(_fpsFrameCount, 0)));
        _fpsTimeLeft = 1;
    }
}

std::string PerformanceOverlay::ColorOf(int pRate, int pTarget) {
    struct Stop {
        float Deviation;
        glm::vec3 Color;
    };
    constexpr Stop Stops[] = {{0, {0, 1, 0}}, {0.1f, {0.2f, 1, 0.2f}}, {0.3f, {1, 0.92f, 0.016f}}, {0.5f, {1, 0, 0}}};
    // Rates above the target count like those below it. For 45 at a target of 60 this is 0.25,
    // three quarters of the way from the stop at 0.1 to the one at 0.3, which gives "CCF010".
    const float deviation = static_cast<float>(std::abs(pRate - pTarget)) / static_cast<float>(pTarget);
    // Stays red when the deviation is greater than that of the last stop.
    glm::vec3 color = Stops[3].Color;
    for (size_t i = 1; i < std::size(Stops); ++i) {
        const Stop &from = Stops[i - 1], &to = Stops[i];
        if (deviation <= to.Deviation) {
            color = glm::mix(from.Color, to.Color, (deviation - from.Deviation) / (to.Deviation - from.Deviation));
            break;
        }
    }
    const auto part = [](float pPart) { return static_cast<int>(std::lround(pPart * 255)); };
    return Format("{0:X2}{1:X2}{2:X2}", part(color.r), part(color.g), part(color.b));
}

// Outside development builds this also stops the counting in OnUpdate().
bool PerformanceOverlay::IsSeen() const {
    return GameFacts::Get().IsDevelopment;
}

void PerformanceOverlay::OnGui() {
    const RunningGMConsole* console = RunningGMConsole::Instance();
    const Engine::SceneObject* visitors = Build::BuildMapMgr::Instance().mPlayerRoot;
    const auto& safe = Engine::Device::Get().SafeArea;
    // Turns pixels of the device into units of this window, as the safe area is given in pixels.
    const float pixel = ScreenSize().x / static_cast<float>(Engine::Device::Get().ScreenWidth);
    const float unit = ScreenSize().x / ReferenceScreen.x;  // as large on any screen
    // The safe area is measured from the bottom and the window from the top. On a screen 2400
    // high, a safe area from 0 to 2300 puts this point 100 pixels below the top.
    const glm::vec2 size(700, 40), middleOfTop(static_cast<float>(2 * safe.X + safe.Width) / 2,
                                               Engine::Device::Get().ScreenHeight - safe.Y - safe.Height);
    const Engine::Rectangle bar = {middleOfTop * pixel + glm::vec2(-size.x / 2, 10) * unit, size * unit};
    DrawBox(bar, {0, 0, 0, 0.65f}, 20 * unit);
    DrawText(bar,
             Format("<color=#AAAAAA>TFPS: {0}</color>  |  <color=#{1}>RFPS: {2}</color>  |  RAM: {3:F1}MB  |  Player: "
                    "{4}/{5}",
                    TargetFPS(), ColorOf(_currentFPS, TargetFPS()), _currentFPS,
                    static_cast<float>(Tq::TqCollecterMgr::GetUsedMemoryMB()),
                    visitors ? visitors->Children().size() : 0, console ? console->curVisitorMax : 0),
             24 * unit);
    // DrawDebugAreas() uses the instance without testing it, so the test for null has to stay
    // here.
    if (console && console->showDebugAreas && console->unlockType == RunningGMConsole::UnlockType::AreaClick) {
        DrawDebugAreas();
    }
}

/// Outlines the areas whose taps open the console.
void PerformanceOverlay::DrawDebugAreas() {
    const RunningGMConsole& console = *RunningGMConsole::Instance();
    const glm::vec2 screen = ScreenSize(), half = screen / 2.0f;
    const auto border = [](const Engine::Rectangle& pPlace, const glm::vec4& pColor, float pThickness) {
        const glm::vec2 a = pPlace.Min, b = pPlace.Max();
        for (const auto& [from, to] : {std::pair(a, glm::vec2(b.x, a.y)),
                                       {glm::vec2(a.x, b.y), b},
                                       {a, glm::vec2(a.x, b.y)},
                                       {glm::vec2(b.x, a.y), b}}) {
            DrawLine(from, to, pColor, pThickness);
        }
    };
    // The ratios are parts of half the screen: 0.3 on a height of 2000 gives an edge 300 deep.
    // Where edges cross in a corner, CheckAreaClick() decides for top or bottom.
    const float top = half.y * console.topEdgeRatio, bottom = half.y * console.bottomEdgeRatio;
    const float left = half.x * console.leftEdgeRatio, right = half.x * console.rightEdgeRatio;
    border({{0, 0}, {screen.x, top}}, {1, 0, 0, 1}, 2);
    border({{0, screen.y - bottom}, {screen.x, bottom}}, {0, 1, 0, 1}, 2);
    border({{0, 0}, {left, screen.y}}, {0, 0, 1, 1}, 2);
    border({{screen.x - right, 0}, {right, screen.y}}, {1, 0.92156863f, 0.015686275f, 1}, 2);
    // Taps count y from the bottom and drawing counts it from the top, hence the turned y.
    const glm::vec2 center(console.resetAreaCenter.x, 1 - console.resetAreaCenter.y);
    const glm::vec2 reset = console.resetAreaSize * screen;
    border({center * screen - reset / 2.0f, reset}, glm::vec4(1), 3);
    const glm::vec4 faint(1, 1, 1, 0.3f);
    DrawLine({half.x, 0}, {half.x, screen.y}, faint, 1);
    DrawLine({0, half.y}, {screen.x, half.y}, faint, 1);
}

}  // namespace Tolvar

/*
 * Measures the frame rate and draws it with memory use and the level's difficulty adjustment.
 * OnUpdate() gathers frames and time and publishes a rate about once a second, which OnGui()
 * prints in each drawing. The pool lists come from static maps that change only when Refresh() is
 * called, so they are a snapshot. Frame timings are read separately, by whoever calls
 * DetermineResolution().
 */
#include "devtools/board_tools/FpsComponent.h"

#include "board/view/BoardView.h"
#include "devtools/tools/MemoryLog.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Display.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "ui/layout/ReferenceScreen.h"

using ZelFramework::Format;

namespace Tolvar {
namespace {

constexpr glm::vec4 Ground(0, 0, 0, 0.65f);  // the colour behind texts

}  // namespace

void EliResDisplay::Refresh() {
    // Needs a running view, because the pool is reached through it.
    const Eliminate::EliminatePool& pool = EliminateModule::Instance().View->GetPool();
    ViewPools = pool.GetViewPoolsInfo();
    EffectPools = pool.GetEffectPoolsInfo();
}

void FpsComponent::OnUpdate() {
    if (!Enable || !GameFacts::Get().IsDevelopment) {
        return;
    }
    // Unscaled time keeps the rate true when the game is slowed or paused.
    m_elapseTime += Engine::Clock::UnscaledDeltaTime();
    ++m_frame;
    if (m_elapseTime >= 1) {
        // Both counters are emptied as they are read, so the next period starts at zero. 61 frames
        // in 1.02 seconds give 59.8, which is cut to 59.
        m_fps = static_cast<int>(static_cast<float>(std::exchange(m_frame, 0)) / std::exchange(m_elapseTime, 0.0f));
    }
}

bool FpsComponent::IsSeen() const {
    return GameFacts::Get().IsDevelopment && Enable;
}

void FpsComponent::OnGui() {
    using ZelFramework::QsDebug;
    // Positions are written for the reference width and scaled by this one factor, vertically too,
    // so the proportions hold on other screens.
    const float unit = ScreenSize().x / ReferenceScreen.x;
    DrawBox({glm::vec2(10, 104) * unit, glm::vec2(340, 168) * unit}, Ground);
    const MemoryCounters memory = MemoryCounters::Read();
    DrawText({glm::vec2(20, 110) * unit, glm::vec2(0)},
             QsDebug::GenerateDvContentConsiderSwitchLine(
                 Format("FPS: {0}\n已占用内存: {1:0.###}MB\n总内存: {2:0.###}MB\n空闲内存{3:0.###}MB", m_fps,
                        Megabytes(memory.Allocated), Megabytes(memory.Reserved), Megabytes(memory.UnusedReserved())),
                 m_fps < 30 ? "FF0000" : "00FF00"),
             32 * unit);
    const DDAModule* difficulty = DDAModule::Instance();
    const auto* board = difficulty ? difficulty->Board.get() : nullptr;
    // Without a difficulty module or a board, a default record stands in, and the text below can
    // still be formed.
    const auto state = board ? board->Recorder.GetAdjustment() : DynamicDifficultyAdjustment::Emotion::DDAData();
    DrawText({glm::vec2(20, 240) * unit, glm::vec2(0)},
             Format("<color=#A108FF>{0} {1}</color>", state.IsEnable ? state.DDAIndex : -9,
                    (board ? board->Controller.Ratio : Eliminate::Vector4Int()).ToString()),
             32 * unit);
    if (EliResDisplay::Enable && !(EliResDisplay::ViewPools.empty() && EliResDisplay::EffectPools.empty())) {
        TellPools(560, "表现层对象池信息：", EliResDisplay::ViewPools);
        TellPools(820, "特效对象池信息：", EliResDisplay::EffectPools);
    }
}

void FpsComponent::TellPools(float pLeft, const char* pTitle, const std::map<int, size_t>& pPools) {
    constexpr float LineHeight = 24;
    const float unit = ScreenSize().x / ReferenceScreen.x;
    // One line for the title, one for each pool, and 8 units of margin above and below: three
    // pools need 24 * 4 + 16 = 112.
    const glm::vec2 corner(pLeft, 110), size(250, LineHeight * static_cast<float>(pPools.size() + 1) + 16);
    DrawBox({corner * unit, size * unit}, Ground);
    std::string text = pTitle;
    for (const auto& [id, count] : pPools) {
        text += Format("\n{0} : {1}", id, count);
    }
    DrawText({(corner + 8.0f) * unit, glm::vec2(0)}, text, LineHeight * unit);
}

void FrameTimings::DetermineResolution() {
    // The count goes up before the test, so the third call is the first to read times.
    if (++mFrameCount <= 2) {
        return;
    }
    const auto& frame = Engine::Display::LastFrame();
    if (frame.CpuMilliseconds <= 0) {  // no frame has been drawn
        // Gpu and Cpu keep their earlier values in this case.
        return Engine::Log::Info(Format("Skipping frame {0}, didn't get enough frame timings.", mFrameCount));
    }
    Gpu = frame.GpuMilliseconds;
    Cpu = frame.CpuMilliseconds;
}

}  // namespace Tolvar

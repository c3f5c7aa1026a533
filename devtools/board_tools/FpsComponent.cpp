#include "devtools/board_tools/FpsComponent.h"

#include "board/view/BoardView.h"
#include "devtools/tools/MemoryLog.h"
#include "engine/core/Clock.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"

using ZelFramework::Format;

namespace Tolvar {
namespace {

float Megabytes(int64_t pBytes) {
    return static_cast<float>(pBytes) / 1024 / 1024;
}

std::string TellPools(const char* pTitle, const std::map<int, size_t>& pPools) {
    std::string text = pTitle;
    for (const auto& [id, count] : pPools) {
        text += Format("\n{0} : {1}", id, count);
    }
    return text;
}

}  // namespace

void EliResDisplay::Refresh() {
    const Eliminate::EliminatePool& pool = EliminateModule::Instance().View->GetPool();
    ViewPools = pool.GetViewPoolsInfo();
    EffectPools = pool.GetEffectPoolsInfo();
}

void FpsComponent::OnUpdate() {
    if (!Enable || !GameFacts::Get().IsDevelopment) {
        return;
    }
    m_elapseTime += Engine::Clock::UnscaledDeltaTime();
    ++m_frame;
    if (m_elapseTime >= 1) {
        m_fps = static_cast<int>(static_cast<float>(std::exchange(m_frame, 0)) / std::exchange(m_elapseTime, 0.0f));
    }
}

bool FpsComponent::IsSeen() const {
    return GameFacts::Get().IsDevelopment && (Enable || EliResDisplay::Enable);
}

void FpsComponent::OnGui() {
    const float unit = ScreenSize().x / 1080;
    if (Enable) {
        const MemoryCounters memory = MemoryCounters::Read();
        DrawText({glm::vec2(20, 60) * unit, glm::vec2(0)},
                 ZelFramework::QsDebug::GenerateDvContentConsiderSwitchLine(
                     Format("FPS: {0}\n已占用内存: {1:F1}MB\n总内存: {2:F1}MB\n空闲内存{3:F1}MB", m_fps,
                            Megabytes(memory.Allocated), Megabytes(memory.Reserved),
                            Megabytes(memory.UnusedReserved())),
                     m_fps < 30 ? "FF0000" : "00FF00"),
                 32 * unit);
        const DDAModule* difficulty = DDAModule::Instance();
        if (difficulty && difficulty->Board) {
            const auto state = difficulty->Board->Recorder.GetAdjustment();
            DrawText({glm::vec2(20, 240) * unit, glm::vec2(0)},
                     Format("<color=#A108FF>{0} {1}</color>", state.IsEnable ? state.DDAIndex : -9,
                            difficulty->Board->Controller.Ratio.ToString()),
                     32 * unit);
        }
    }
    if (EliResDisplay::Enable && !(EliResDisplay::ViewPools.empty() && EliResDisplay::EffectPools.empty())) {
        DrawText({glm::vec2(400, 15) * unit, glm::vec2(0)}, TellPools("表现层对象池信息：", EliResDisplay::ViewPools),
                 24 * unit);
        DrawText({glm::vec2(720, 15) * unit, glm::vec2(0)}, TellPools("特效对象池信息：", EliResDisplay::EffectPools),
                 24 * unit);
    }
}

}  // namespace Tolvar

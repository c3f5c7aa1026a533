#pragma once

#include "engine/ui/DebugGui.h"

namespace Tolvar {

/// The frame rate, the memory and how the level adjusts itself, for developers.
class FpsComponent : public Engine::DebugGui {
public:
    static inline bool Enable = false;
    /// The number of frames in the last second of real time.
    static int GetFps() { return m_fps; }

    void OnUpdate() override;

private:
    bool IsSeen() const override;
    void OnGui() override;
    static void TellPools(float pLeft, const char* pTitle, const std::map<int, size_t>& pPools);

    static inline int m_fps = 0;
    float m_elapseTime = 0;  // since the rate was counted last, in real seconds
    int m_frame = 0;
};

/// Counts the board's pooled views and effects, as of the last Refresh(). They are shown beside the frame rate.
struct EliResDisplay {
    static inline bool Enable = false;
    static inline std::map<int, size_t> ViewPools, EffectPools;
    static void Refresh();
};

/// How long the program's own work and the graphics device took for the latest frame, in milliseconds. The first two
/// frames do not count.
class FrameTimings {
public:
    double Gpu = 0, Cpu = 0;
    /// Reads the times of the latest frame. Call it once a frame.
    void DetermineResolution();

private:
    int mFrameCount = 0;
};

}  // namespace Tolvar

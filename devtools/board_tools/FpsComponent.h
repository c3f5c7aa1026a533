#pragma once

#include "engine/ui/DebugGui.h"

namespace Tolvar {

/// The frame rate, the memory and how the level adjusts itself, for developers.
class FpsComponent : public Engine::DebugGui {
public:
    static inline bool Enable = false;

    void OnUpdate() override;

private:
    bool IsSeen() const override;
    void OnGui() override;

    int m_fps = 0;
    float m_elapseTime = 0;  // since the rate was counted last, in real seconds
    int m_frame = 0;
};

/// The numbers of views and effects of boards, shown below the frame rate; as of the last refresh.
struct EliResDisplay {
    static inline bool Enable = false;
    static inline std::map<int, size_t> ViewPools, EffectPools;
    static void Refresh();
};

}  // namespace Tolvar

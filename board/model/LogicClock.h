#pragma once

#include "framework/HInt.h"

namespace Tolvar::Eliminate {

/// The board's time. Logic advances in ticks, falling pieces in finer steps that lie on them, so that both are the same
/// however the board is stepped. Settings give milliseconds, components count ticks.
struct LogicClock {
    int EcsFrame = 30;       ///< ticks a second
    int FallDownFrame = 60;  ///< falling steps a second

    /// Keeps the fraction of a tick.
    HMath::HInt Time2Frame(HMath::HInt pMilliseconds) const { return pMilliseconds * EcsFrame / 1000; }
    HMath::HInt Time2Frame(int pMilliseconds) const { return Time2Frame(HMath::HInt(pMilliseconds)); }
    int Ticks(HMath::HInt pMilliseconds) const { return Time2Frame(pMilliseconds).RawInt(); }
    /// The ticks within a time, counted in floating point and rounded down.
    int WholeTicks(float pMilliseconds) const {
        return static_cast<int>(std::floor(static_cast<float>(EcsFrame) * pMilliseconds / 1000.0f));
    }

    float Frame2Time(int pFrame) const { return static_cast<float>(pFrame) / static_cast<float>(EcsFrame); }
    HMath::HInt Frame2TimeFixed(int pFrame) const { return HMath::HInt(pFrame) / HMath::HInt(EcsFrame); }

    /// Seconds.
    HMath::HInt TickTime() const { return HMath::HInt(1.0f / static_cast<float>(EcsFrame)); }
    HMath::HInt FallingStepTime() const { return HMath::HInt(1.0f / static_cast<float>(FallDownFrame)); }
};

}  // namespace Tolvar::Eliminate

#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Tolvar {

constexpr float Megabytes(int64_t pBytes) {
    return static_cast<float>(pBytes) / 1024 / 1024;
}

/// What the program uses now, in bytes.
struct MemoryCounters {
    int64_t Allocated = 0, Reserved = 0;  ///< resident, and all that is its own
    int64_t ScriptUsed = 0;
    int64_t Graphics = 0;  ///< pixels of textures

    static MemoryCounters Read();
    int64_t UnusedReserved() const { return Reserved > Allocated ? Reserved - Allocated : 0; }
};

/// Stamps a moment in the log, or the begin and the end of an action.
struct MarkRecord {
    static void Mark(const std::string& pLabel, const std::function<void()>& pAction = {});
};

/// A line with the memory in use, for a stage of the game.
struct MemoryStageLogger {
    static void Log(const std::string& pStage);
};

/// Follows the memory from one moment to the next of the same kind, and warns when it grows each time.
struct MemoryTrendLogger {
    static constexpr int64_t GrowthThresholdBytes = 262144;

    static void Log(const std::string& pChannel, const std::string& pDiagnostics = "");
    /// Called every five minutes; the first and the fourth time there is a snapshot.
    static void LogGcProbe(const std::string& pChannel);
    /// The next one is the first again.
    static void Reset(const std::string& pChannel);
};

/// Keeps what the memory was like, to be compared with that of other runs, in a file of the folder "MemorySnapshots".
struct MemorySnapshotCapture {
    static constexpr int MaxSnapshotsPerSession = 2;
    static constexpr int HallBaselineProbeIndex = 1, After15MinutesProbeIndex = 4;

    static void TryCapture(const std::string& pChannel, int pProbe, const std::string& pDiagnostics);
    static void ResetSession();
    static const char* GetPhase(int pProbe) { return pProbe == HallBaselineProbeIndex ? "HallBaseline" : "After15Min"; }
    static std::string SanitizeFileName(std::string pName);
};

}  // namespace Tolvar

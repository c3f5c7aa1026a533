/*
 * Writes memory figures to the log, either once for a stage or as a series for a channel, where
 * each sample is compared with the one before and with the first. The series lives in sStates from
 * a channel's first Log() until its Reset(). LogGcProbe() counts its calls for each channel and at
 * two fixed counts has TryCapture() write a small text file. MemoryCounters::Read() supplies the
 * memory figures, PoolFigures::Read() those of the pools.
 */
#include "devtools/tools/MemoryLog.h"

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Memory.h"
#include "engine/render/Texture.h"
#include "framework/logging/HLog.h"
#include "framework/util/TimeTickUtil.h"
#include "lua/LuaMgr.h"
#include "resources/PoolService.h"

#include <system_error>

using Engine::Log;
using ZelFramework::Format;

namespace Tolvar {
namespace {

/// "12.5", and with a sign where it tells a difference.
std::string ToMB(int64_t pBytes) {
    return Format("{0:F1}", Megabytes(pBytes));
}
std::string ToSignedMB(int64_t pBytes) {
    // Rounds before it chooses the sign, so a tiny change reads "0.0" and not "+0.0" or "-0.0". A
    // loss of one and a half megabytes reads "-1.5".
    const std::string text = ToMB(std::abs(pBytes));
    return text == "0.0" ? text : (pBytes < 0 ? "-" : "+") + text;
}

std::string TimeOfDay() {
    // Time zones do not differ in fractions of a second, so the milliseconds can come from UTC: 42
    // past the second gives ".042".
    return ZelFramework::LocalTimeText("%H:%M:%S") + Format(".{0:000}", Engine::Clock::UtcMilliseconds() % 1000);
}

/// How many objects and assets wait or are in use; -1 before there are pools.
struct PoolFigures {
    int Active = -1, Inactive = -1, TrimDestroy = -1, AssetUnload = -1;

    static PoolFigures Read() {
        const ZeduvuRadur::PoolService* pools = ZeduvuRadur::PoolService::Instance();
        if (!pools) {
            return {};
        }
        // Starts from 0, since the default of -1 would make each sum one too low.
        PoolFigures sum = {0, 0, 0, 0};
        for (const auto& [key, pool] : pools->Pools()) {
            sum.Active += pool->Stats().ActiveCount;
            sum.Inactive += pool->Stats().InactiveCount;
            sum.TrimDestroy += pool->Stats().TrimDestroyCount;
        }
        for (const auto& [key, asset] : pools->Cache().Entries()) {
            sum.AssetUnload += asset->UnloadCount;
        }
        return sum;
    }

    std::string Tell(const std::optional<PoolFigures>& pLast) const {
        const auto one = [&](const char* pName, int PoolFigures::*pFigure) {
            // Without an earlier reading, or without pools now, the change is 0. From 9 to 12
            // reads "PoolActive=12(+3)"; a minus comes with the number itself.
            const int change = pLast && Active >= 0 ? this->*pFigure - (*pLast).*pFigure : 0;
            return Format("{0}={1}({2}{3})", pName, this->*pFigure, change > 0 ? "+" : "", change);
        };
        return one("PoolActive", &PoolFigures::Active) + "," + one("PoolInactive", &PoolFigures::Inactive) + "," +
               one("PoolTrimDestroy", &PoolFigures::TrimDestroy) + "," + one("AssetUnload", &PoolFigures::AssetUnload);
    }
};

// What is known of one channel. Baseline stays at the first sample, Last moves on with each, and
// LastPools stays empty until there are pools.
struct TrendState {
    int SampleCount = 0;
    int ConsecutiveGrowthCount = 0;
    MemoryCounters Baseline, Last;
    std::optional<PoolFigures> LastPools;
};
std::map<std::string, TrendState> sStates;
std::map<std::string, int> sGcProbeCounts;
// Shared by all channels, unlike the two maps above.
int sSnapshotCount = 0;

std::string KeyOf(const std::string& pChannel) {
    // An empty name and "Default" therefore share one series.
    return pChannel.empty() ? "Default" : pChannel;
}

}  // namespace

MemoryCounters MemoryCounters::Read() {
    const Engine::MemoryUse use = Engine::MemoryUse::Now();
    // Lua tells kilobytes, and 0 stands for them before its environment exists. The cast comes
    // before the multiplication, so the product is made in 64 bits.
    return {use.Resident, use.Data, LuaMgr::LuaEnv ? static_cast<int64_t>(LuaMgr::LuaEnv->MemoryKb()) * 1024 : 0,
            Engine::Texture::DeviceMemory()};
}

void MarkRecord::Mark(const std::string& pLabel, const std::function<void()>& pAction) {
    const auto mark = [&](const char* pInfo) {
        Log::Info(Format("[MarkRecord]:{0}->{1}--{2}:{3}", pLabel, pInfo, static_cast<float>(Engine::Clock::RealTime()),
                         Engine::Clock::Frame()));
    };
    // Without an action this marks a single moment. With one, the times at "Start" and "End" give
    // its duration; an action that throws leaves no "End".
    if (!pAction) {
        return mark("time");
    }
    mark("Start");
    pAction();
    mark("End");
}

void MemoryStageLogger::Log(const std::string& pStage) {
    const MemoryCounters now = MemoryCounters::Read();
    Engine::Log::Info(
        Format("[MEM_STAGE] {0} | {1} | TotalAllocated={2}MB, TotalReserved={3}MB, "
               "TotalUnusedReserved={4}MB, ComponentUsed={5}MB, ComponentHeap={5}MB, Gfx={6}MB",
               TimeOfDay(), pStage, ToMB(now.Allocated), ToMB(now.Reserved), ToMB(now.UnusedReserved()),
               ToMB(now.ScriptUsed), ToMB(now.Graphics)));
}

void MemoryTrendLogger::Log(const std::string& pChannel, const std::string& pDiagnostics) {
    const std::string key = KeyOf(pChannel);
    const MemoryCounters now = MemoryCounters::Read();
    // Leaves the state of a known channel as it is. For a new one both comparisons start from this
    // sample, so its differences are 0.0 and not the whole memory in use.
    const auto [known, isFirst] = sStates.try_emplace(key);
    TrendState& state = known->second;
    if (isFirst) {
        state.Baseline = state.Last = now;
    }
    constexpr int64_t MemoryCounters::*Followed[] = {&MemoryCounters::Allocated, &MemoryCounters::ScriptUsed,
                                                     &MemoryCounters::Graphics};
    // One of the three counters is enough, even while the others shrink. A single sample in which
    // none rises by the threshold sets the count back to 0.
    const bool grows =
        std::ranges::any_of(Followed, [&](auto pOne) { return now.*pOne - state.Last.*pOne >= GrowthThresholdBytes; });
    state.ConsecutiveGrowthCount = grows ? state.ConsecutiveGrowthCount + 1 : 0;
    const PoolFigures pools = PoolFigures::Read();
    const std::string figures = pDiagnostics + (pDiagnostics.empty() ? "" : ",") + pools.Tell(state.LastPools);
    // The -1 of missing pools is not kept; otherwise 12 active objects in the first real reading
    // would be told as +13.
    if (pools.Active >= 0) {
        state.LastPools = pools;
    }

    const auto one = [&](const char* pName, int64_t MemoryCounters::*pCounter) {
        return Format("{0}={1}MB, Delta={2}MB, FromBaseline={3}MB | ", pName, ToMB(now.*pCounter),
                      ToSignedMB(now.*pCounter - state.Last.*pCounter),
                      ToSignedMB(now.*pCounter - state.Baseline.*pCounter));
    };
    Engine::Log::Info(Format("[MEM_TREND] {0} | Channel={1} | Sample={2} | ", TimeOfDay(), key, ++state.SampleCount) +
                      one("TotalAllocated", Followed[0]) + one("ComponentUsed", Followed[1]) +
                      "ComponentHeap=" + ToMB(now.ScriptUsed) + "MB | " + one("Gfx", Followed[2]) +
                      Format("ContinuousGrowth={0} | {1}", state.ConsecutiveGrowthCount, figures));
    const int count = state.ConsecutiveGrowthCount;
    // Warns at the 3rd growing sample in a row, then at the 5th, 10th, 15th and so on, so that a
    // long climb does not flood the log.
    if (count == 3 || (count > 3 && count % 5 == 0)) {
        const auto grown = [&](int64_t MemoryCounters::*pOne) { return ToSignedMB(now.*pOne - state.Baseline.*pOne); };
        Engine::Log::Warning(
            Format("[MEM_TREND_WARNING] Channel={0} has grown for {1} consecutive samples. "
                   "TotalAllocatedFromBaseline={2}MB, ComponentUsedFromBaseline={3}MB, "
                   "GfxFromBaseline={4}MB. {5}",
                   key, count, grown(Followed[0]), grown(Followed[1]), grown(Followed[2]), figures));
    }
    // Has to come last, as the growth test and the differences above still need the previous
    // sample.
    state.Last = now;
}

void MemoryTrendLogger::LogGcProbe(const std::string& pChannel) {
    using Capture = MemorySnapshotCapture;
    const int probe = ++sGcProbeCounts[KeyOf(pChannel)];
    // The count starts at 1 and matches each index once, so a channel asks for at most two
    // snapshots until it is reset. The empty argument to Tell() makes the pools' changes read 0.
    if (probe == Capture::HallBaselineProbeIndex || probe == Capture::After15MinutesProbeIndex) {
        Capture::TryCapture(KeyOf(pChannel), probe, PoolFigures::Read().Tell({}));
    }
}

void MemoryTrendLogger::Reset(const std::string& pChannel) {
    sStates.erase(KeyOf(pChannel));
    sGcProbeCounts.erase(KeyOf(pChannel));
    // Frees the snapshots of all channels, though only this channel's series and probe count are
    // forgotten.
    MemorySnapshotCapture::ResetSession();
}

// ---- Snapshots

void MemorySnapshotCapture::ResetSession() {
    sSnapshotCount = 0;
}

std::string MemorySnapshotCapture::SanitizeFileName(std::string pName) {
    std::ranges::replace_if(
        pName,
        [](unsigned char c) { return c < ' ' || std::string_view("\"<>|:*?\\/").find(c) != std::string_view::npos; },
        '_');
    return pName;
}

void MemorySnapshotCapture::TryCapture(const std::string& pChannel, int pProbe, const std::string& pDiagnostics) {
    // Counted before anything is written, so a snapshot whose file fails uses up its place too.
    if (++sSnapshotCount > MaxSnapshotsPerSession) {
        return;
    }
    const MemoryCounters now = MemoryCounters::Read();
    const std::string name = pChannel + ZelFramework::LogConfig::GetDatedSuffix() + "_" + GetPhase(pProbe) + ".txt";
    // Only the name is cleaned, not the whole path, whose separators must stay. A slash in the
    // channel thus cannot lead into another folder.
    const auto file = Engine::Folders::Get().Persistent / "MemorySnapshots" / SanitizeFileName(name);
    const std::string text = Format("Time={0}.{1:000}\nChannel={2}\nProbe={3}\nPhase={4}\n",
                                    ZelFramework::LocalTimeText("%Y-%m-%d %H:%M:%S"),
                                    Engine::Clock::UtcMilliseconds() % 1000, pChannel, pProbe, GetPhase(pProbe)) +
                             Format("LuaAfterMB={0}\nComponentAfterMB={1}\nDiagnostics={2}\n", ToMB(now.ScriptUsed),
                                    ToMB(now.Allocated), pDiagnostics);
    // A failure is logged and goes no further; the caller is not told.
    if (!Engine::WriteFile(file, text)) {
        Log::Warning(Format("[MEM_SNAPSHOT] MetadataWriteFailed=true | Path={0} | Error={1}", file.string(),
                            std::generic_category().message(errno)));
    }
}

}  // namespace Tolvar

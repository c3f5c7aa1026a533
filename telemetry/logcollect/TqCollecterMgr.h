#pragma once

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"
#include "telemetry/logcollect/ReportSender.h"

#include <array>
#include <functional>
#include <string>
#include <vector>

namespace Tq {

struct FPSSample {
    double timestamp = 0;  ///< real seconds since the start
    int64_t frameNumber = 0;
    float deltaTime = 0;
};

/// What a stretch of play was like, by its frames.
struct FrameFigures {
    int Frames = 0;     ///< with their length known
    float Average = 0;  ///< seconds
    float Worst = 0;    ///< seconds
    int LagFrames = 0;  ///< longer than the limit

    template <class Samples>
    static FrameFigures Of(const Samples& pSamples, float pLagLimit) {
        FrameFigures figures;
        for (const FPSSample& sample : pSamples) {
            if (sample.deltaTime > 0) {
                ++figures.Frames;
                figures.Average += sample.deltaTime;
                figures.Worst = sample.deltaTime > figures.Worst ? sample.deltaTime : figures.Worst;
                figures.LagFrames += sample.deltaTime > pLagLimit;
            }
        }
        figures.Average /= static_cast<float>(figures.Frames ? figures.Frames : 1);
        return figures;
    }
};

/// Reports how smoothly the game runs, and on what: every half minute one report, once it is known who plays.
class TqCollecterMgr : public Engine::Component {
public:
    /// Once in the life of the program.
    static void Init(int pAppId, std::string pPath);
    static void ShutDown();

    static void SetUid(std::string pUid);
    static void SetHotfixVersion(std::string pVersion);
    static void SetIsInLevel(bool pIsInLevel);
    static void SetCustomData(std::string pData);
    static inline std::string SceneID;
    static inline std::function<size_t()> LuaMemoryKb;  ///< set by who has scripts
    static inline float ReportInterval = 30;            ///< seconds
    /// The time between measurements of the memory, which take a moment; from 5 to 86,400 seconds.
    static void SetMemorySampleInterval(float pSeconds);
    /// Frames longer than this lag, from 0.05 to 0.5 seconds; below 0 three times what a frame should take.
    static void SetLagThreshold(float pSeconds);
    static float GetLagThresholdSeconds(int pTargetFps);

    // Megabytes and kilobytes; negative when unknown.
    static int GetUsedMemoryMB();
    static int64_t GetAvailableStorageMB();
    static int64_t GetAvailableStorageKB();
    static int64_t GetTotalStorageMB();

    /// Every frame is looked at between these two; the log gets a summary under this name.
    static void StartSnapshot(std::string pLabel);
    static void EndSnapshot();

    void OnUpdate() override;

private:
    static constexpr size_t SAMPLE_CAPACITY = 4096;

    std::vector<FPSSample> Since(double pTime) const;
    void CalculateTrueFPS();
    void ReportPerformanceData();
    Engine::Task<> Send(Engine::HttpRequest pRequest);

    int mAppId = 0;
    std::string mPath;
    ReportInfo mInfo = ReportInfo::OfThisDevice();
    std::string mHotfixVersion = "0";
    std::string mCustomData;
    bool mIsInLevel = false;
    double mStartTime = Engine::Clock::RealTime();
    ReportSender mSender;

    int mCurrentFPS = 0;
    int mTargetFPS = 0;  // 0 before the first figures
    int mTotalFramesInPeriod = 0;
    FrameFigures mFrames;
    int mUsedMemoryMB = 0;
    int mBatteryLevel = -1;
    std::string mBatteryState;

    std::array<FPSSample, SAMPLE_CAPACITY> mSamples = {};
    size_t mSampleCount = 0;  // taken so far
    int mFrameCount = 0;
    double mLastReportTime = 0;
    double mLastMemorySample = -1;
    double mLastBatterySample = -1;
};

}  // namespace Tq

/*
 * These tests describe a made-up phone in the shared Device and check which quality, canvas fit
 * and frame rate follow from it. The fixture swaps that Device in before each test and puts the
 * old one back afterwards, so a test may change its fields freely. Used memory is read through a
 * callback into the fixture, so assigning one integer changes how much is free.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "framework/device/DeviceInfoUtil.h"
#include "framework/device/PerformanceScaler.h"

#include <gtest/gtest.h>

using Engine::Device;

namespace ZelFramework {
namespace {

using Quality = PerformanceScaler::QualityType;

class DeviceTests : public testing::Test {
protected:
    DeviceTests() {
        Device phone;
        phone.ProcessorName = "ARMv8";
        phone.ProcessorCount = 8;
        phone.ProcessorMhz = 2000;
        phone.SystemMemoryMb = 8000;
        phone.ResidentMemoryMb = [this] { return mUsedMemory; };
        Device::Get() = phone;
    }
    // The shared device holds a callback that captures this fixture, so it must be replaced before
    // the fixture is gone.
    ~DeviceTests() override { Device::Get() = mOld; }

    Quality Choose() {
        mScaler.UpdateQualityType();
        return mScaler.currentQuality;
    }

    // Member initializers run before the constructor body, so this still copies the device as it
    // was before the phone took its place.
    const Device mOld = Device::Get();
    int mUsedMemory = 500;
    PerformanceScaler mScaler;
};

TEST_F(DeviceTests, AndroidQualityFollowsMemoryAndProcessors) {
    struct {
        int mProcessors, mMemory;
        Quality mExpected;
    } const cases[] = {{8, 12000, Quality::High},  {8, 11999, Quality::Medium}, {8, 9999, Quality::Low},
                       {8, 5999, Quality::OldLow}, {7, 16000, Quality::Low},    {5, 1000, Quality::Low}};
    // The cases sit on the edges: with 8 processors 12000 gives High and 11999 already Medium.
    // Seven processors get Low even with 16000, and five get Low with 1000, where eight fall to
    // OldLow below 6000.
    for (const auto& one : cases) {
        Device::Get().ProcessorCount = one.mProcessors;
        Device::Get().GraphicsMemoryMb = one.mMemory;
        EXPECT_EQ(Choose(), one.mExpected) << one.mProcessors << ' ' << one.mMemory;
    }
    // These are the values that gave High in the first case, so the product name alone brings the
    // result down to Low.
    Device::Get().GraphicsMemoryMb = 12000;
    Device::Get().ProcessorCount = 8;
    Device::Get().BuildProduct = "SDK_phone";
    EXPECT_EQ(Choose(), Quality::Low);
}

TEST_F(DeviceTests, AppleQualityFollowsTheModel) {
    Device::Get().Platform = "iOS";
    for (auto [model, quality] : {std::pair("iPhone14,2", Quality::Medium), std::pair("iPad15,3", Quality::High),
                                  std::pair("iPhone12,1", Quality::Low)}) {
        Device::Get().Model = model;
        EXPECT_EQ(Choose(), quality) << model;
    }
}

TEST_F(DeviceTests, LittleFreeMemoryLowersTheQuality) {
    mScaler.Settings[2].poolAdapter = 40;
    mScaler.Settings[0].poolLiveAdapter = 90;
    for (auto [free, quality] : {std::pair(1000, Quality::High), std::pair(999, Quality::Medium),
                                 std::pair(-1, Quality::OldLow), std::pair(500, Quality::Low)}) {
        // Free memory is the total of 8000 minus what is used: 1000 free means 7000 used, and -1
        // stands for more used than there is.
        mUsedMemory = 8000 - free;
        EXPECT_EQ(mScaler.GetQualityTypeWithMemory(), quality) << free;
    }
    // The two factors are percentages from different entries of Settings: 40 in entry 2 becomes
    // 0.4 and 90 in entry 0 becomes 0.9.
    EXPECT_EQ(mScaler.GetPoolAdapter(), (std::array{0.4f, 0.9f}));
}

TEST_F(DeviceTests, TheCanvasFitsTheScreen) {
    struct {
        int mWidth, mHeight;
        bool mWithScreenSize;
        std::optional<float> mMatch;
    } const cases[] = {{1080, 1920, true, 0.0f}, {1200, 1920, false, {}}, {1000, 1600, true, {}}};
    // The second and third screens share the ratio 0.625 but expect different flags, so the ratio
    // alone does not decide.
    for (const auto& one : cases) {
        Device::Get().ScreenWidth = one.mWidth;
        Device::Get().ScreenHeight = one.mHeight;
        EXPECT_EQ(mScaler.GetCanvasFit().WithScreenSize, one.mWithScreenSize) << one.mWidth;
        EXPECT_EQ(mScaler.GetCanvasFit().Match, one.mMatch) << one.mWidth;
    }
}

TEST_F(DeviceTests, TheShippedGradesSetTheFrameRate) {
    const auto oldFolder = std::exchange(Engine::Folders::Get().Data, "assets");
    Device::Get().ProcessorCount = 1;
    Device::Get().SystemMemoryMb = 1000;
    DeviceInfoUtil::SetFrameRateAdapter();
    EXPECT_EQ(Engine::Clock::TargetFrameRate(), 30);
    // Only the memory rises here, with still one processor, and that is enough to go from 30 to
    // 60.
    Device::Get().SystemMemoryMb = 8000;
    DeviceInfoUtil::SetFrameRateAdapter();
    EXPECT_EQ(Engine::Clock::TargetFrameRate(), 60);
    Engine::Folders::Get().Data = oldFolder;
}

}  // namespace
}  // namespace ZelFramework

/*
 * Draws the client's window and turns presses into calls on the connection. OnGui() sizes and
 * places the window, then has ShowState(), ShowConnection() and ShowCaches() fill it from top to
 * bottom out of members such as mState, mStatus and mPlayback. A press takes effect on the spot,
 * so what is drawn below a button may already show the new state.
 */
#include "audio/haptics/QsVibratorManager.h"
#include "devtools/remote/VibrationRemoteClient.h"
#include "engine/core/Device.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "platform/PhoneMgr.h"

using namespace Haptics;
using ZelFramework::Format;

namespace Tolvar {
namespace {

constexpr const char* Title = "震动远程调试";
// The letters grow with the window: a scale of 1.75 gives the form about 0.76, one of 0.75 gives
// 0.325.
constexpr float MinScale = 0.75f, MaxScale = 1.75f, FontShare = 13.0f / 30;

const char* YesNo(bool pIs) {
    return pIs ? "是" : "否";
}

}  // namespace

void VibrationRemoteClient::OnGui() {
    if (!mIsOn) {
        return;
    }
    const glm::vec2 screen = ScreenSize() / mScale;
    const Form form = {.Scale = mScale * FontShare};
    if (mIsSmall) {
        Engine::Rectangle corner = {glm::vec2(10) * mScale, glm::vec2(180, 44) * mScale};
        const Window window("##small", corner, form);
        // This call returns without the large window, which comes back at the next one.
        mIsSmall = !Button(Title);
        return;
    }
    // Only ever shrinks: a window cut down to a small screen keeps that size when the scale goes
    // down again.
    mPlace.Size = glm::min(mPlace.Size, screen);
    // Both are negative only until the first placing. A window dragged past the left edge has a
    // negative x, but the clamp below holds y at 0 or more, so it is not centred again.
    if (mPlace.Min.x < 0 && mPlace.Min.y < 0) {
        mPlace.Min = (screen - mPlace.Size) / 2.0f;
    }
    // Enough of it stays on the screen to draw it back.
    mPlace.Min = glm::clamp(mPlace.Min, glm::vec2(40 - mPlace.Size.x, 0), screen - glm::vec2(40, 20));
    Engine::Rectangle seen = {mPlace.Min * mScale, mPlace.Size * mScale};
    {
        const Window window(Title, seen, form);
        // Keeps where the window was drawn to. This has to come before ShowState(), which may
        // change mScale: 175 pixels are 100 at a scale of 1.75, but 106 at 1.65, and the window
        // would jump.
        mPlace.Min = seen.Min / mScale;
        ShowState();
        ShowConnection();
        ShowCaches();
    }
    if (mShowsError && !mLastError.empty()) {
        const glm::vec2 size = glm::min(ScreenSize() - 40.0f, glm::vec2(520, 260) * mScale);
        Engine::Rectangle middle = {(ScreenSize() - size) / 2.0f, size};
        const Window window("最后错误详情", middle, {.Scale = form.Scale, .IsModal = true});
        {
            // The scroll ends with this block, so the button below stays in reach however long the
            // error is.
            const Scroll scroll("error", -30 * mScale);
            Text(mLastError);
        }
        mShowsError = !Button("关闭");
    }
}

void VibrationRemoteClient::ShowState() {
    // Connecting and Connected share the green, so there only the text tells them apart.
    const char* color = mState == ClientState::Disconnected ? "FF0000"
                        : mState == ClientState::Syncing    ? "FFEB04"
                                                            : "00FF00";
    Text(Format("<color=#{0}>连接状态: {1}</color>", color, mStatus));
    for (const auto& [label, step] : {std::pair("-", -0.1f), {"+", 0.1f}}) {
        if (Button(label, 24 * mScale)) {
            mScale = std::clamp(mScale + step, MinScale, MaxScale);
        }
        SameLine();
    }
    mIsSmall = Button("最小化");

    const bool isPlaying = IsConnected() && !mPlayback.Name.empty();
    // Missing is asked first, so a fallback that has not come is shown as not played.
    const char* kind = mPlayback.IsMissing ? "降级播放未执行(无缓存) · " : mPlayback.IsFallback ? "降级序列 · " : "";
    Text("当前客户端播放: " + (isPlaying ? kind + mPlayback.Name : "无"));
    if (!mPlayback.IsFallback && HapticController::LastPlaybackUsedFallback &&
        !HapticController::LastFallbackPlaybackLabel.empty()) {
        Text("当前播放模式: 降级波形 (" + HapticController::LastFallbackPlaybackLabel + ")");
    }
    Text("震动播放时间: " + (IsConnected() && mPlayback.Duration > 0
                                 ? Format("{0:F2} / {1:F2} 秒", mPlayback.Elapsed, mPlayback.Duration)
                                 : "无"));
    if (!mLastError.empty()) {
        // Adds to the flag rather than setting it, or the details would close again at the next
        // draw.
        mShowsError |= Button("详情");
        SameLine();
        Text("错误信息: " + mLastError);
    }
    if (mState == ClientState::Syncing && mExpected > 0) {
        Text(Format("同步进度: {0}/{1}", mReceived, mExpected));
    }

    const HapticDevice& device = HapticDevice::Get();
    Text(Format("平台: {0}  版本: {1}", Engine::Device::Get().Platform, PhoneMgr::OnSDKVersion()));
    Text(Format("操作系统版本 是否支持高级震动: {0}\n设备硬件 是否支持高级震动: {1}", YesNo(device.IsPlatformSupported),
                YesNo(device.MeetsAdvancedRequirements)));
    // Frequency control has no flag of its own here; it follows the one for the hardware.
    Text(Format("能力: 幅度控制[{0}], 频率控制[{1}], 循环播放[{2}]", YesNo(device.HasVibrationEffects),
                YesNo(device.MeetsAdvancedRequirements), YesNo(device.CanLoop())));
    if (const auto tier = VibrationFallbackUtil::BuildFallbackTierSupportLabel()) {
        Text(*tier);
    }
}

void VibrationRemoteClient::ShowConnection() {
    {
        const Disabled off(mState != ClientState::Disconnected);
        Text("IP");
        SameLine();
        Field("##ip", mServerIpInput);
        Text("端口");
        SameLine();
        Field("##port", mServerPortInput);
    }
    const bool isConnected = mState == ClientState::Connected;
    const char* caption = isConnected ? mHasCacheListUpdate ? "可更新" : "已连接" : mConnecting ? "连接中" : "连接";
    bool isPressed;
    {
        // Locked while connecting or syncing. The button to disconnect stands outside the block,
        // so it can break off either.
        const Disabled off(mState != ClientState::Disconnected && !isConnected);
        isPressed = Button(caption, 90 * mScale);
    }
    SameLine();
    if (Button("断开连接", 90 * mScale)) {
        StopClient();
    }
    // With an update waiting, the press fetches again from the address in use. Otherwise the
    // fields are read anew; text that is no number becomes port 0 and is turned down like 65536,
    // before the old address is touched.
    if (isPressed && !(isConnected && mHasCacheListUpdate)) {
        const std::string ip(Engine::Trimmed(mServerIpInput));
        const int port = Engine::ReadNumber<int>(mServerPortInput).value_or(0);
        if (ip.empty() || port < 1 || port > 65535) {
            mLastError = ip.empty() ? "IP 不能为空" : "端口无效";
            return;
        }
        mServerIp = ip;
        mServerPort = port;
    }
    if (isPressed) {
        // Cleared first, so that an error set while reconnecting is not lost.
        mLastError.clear();
        ReconnectWithCurrentSettings();
    }
}

void VibrationRemoteClient::ShowCaches() const {
    // Only Connected counts as remote; during a synchronisation this still says local.
    Text(mState == ClientState::Connected ? "<color=#FF0000>当前加载远端震动序列</color>"
                                          : "<color=#00FF00>当前加载本地震动序列</color>");
    if (!mClips.empty()) {
        Text("本地缓存的远端震动序列（断开连接时自动清空）:");
        Text("最后同步时间: " + mLastSyncTime);
    }
    for (const auto& [name, clip] : mClips) {
        Text(name);
    }
    if (!mCombos.empty()) {
        Text("本地缓存的 ViewHaptic 预设组合:");
    }
    for (const auto& [name, combo] : mCombos) {
        Text(name);
    }
}

}  // namespace Tolvar

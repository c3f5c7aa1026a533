#include "telemetry/tracker/WexoTracking.h"
#include "engine/core/Log.h"
#include "engine/net/Http.h"
#include "framework/util/Format.h"

#include <time.h>

#include <cstdlib>

using Engine::Log;
using ZelFramework::Format;

namespace KELV_SDK {
namespace {

constexpr double RequestTimeout = 10;
constexpr double HealthTimeout = 5;
constexpr double PauseBetweenBatches = 0.1;
constexpr double CoolDown = 5;
constexpr int64_t MaxAllowedTimeDiffSeconds = 300;
constexpr size_t UserPropertiesUtf8AdvisoryWarnThresholdBytes = 1'048'576;

Engine::HttpRequest Post(std::string pUrl, std::string pBody) {
    Engine::HttpRequest request;
    request.Url = std::move(pUrl);
    request.Method = "POST";
    request.Headers = {{"Content-Type", "application/json"}};
    request.Body = std::move(pBody);
    request.Timeout = RequestTimeout;
    return request;
}

/// Seconds since 1970 of "Thu, 31 Dec 2026 09:05:07 GMT"; 0 for what is no such time.
int64_t ToSeconds(const std::string& pDate) {
    std::tm time = {};
    return strptime(pDate.c_str(), "%a, %d %b %Y %H:%M:%S", &time) ? timegm(&time) : 0;
}

}  // namespace

void WexoTracking::TryTriggerUpdateServer() {
    if (mCache->GetTotalSessionDicCount() >= sReportBatchCount) {
        UpdateServer();
    }
}

void WexoTracking::UpdateServer() {
    if (!mIsCancelled && mCurrentState == UpdateState::Idle && !mReportPostUrl.empty()) {
        mCurrentState = UpdateState::Collecting;
        StartRoutine(SafeUpdateServerAsync());
    }
}

/// Sends batch after batch for as long as the server takes them and events are waiting.
Engine::Task<> WexoTracking::SafeUpdateServerAsync() {
    while (!mIsCancelled) {
        const std::vector<const SQLiteEventData*> batch = mCache->CollectBatchEvent(sReportBatchCount);
        if (batch.empty()) {
            break;
        }
        mCurrentState = UpdateState::Sending;
        const bool sent = co_await SendBatchDataAsync(batch);
        if (!sent) {
            mCurrentState = UpdateState::CoolingDown;
        } else if (!mIsTmpID && !mUserDataStr.empty() && std::exchange(mHasNewUserProperties, false)) {
            co_await SendUserDataAsync(mUserDataStr);
        }
        if (mCache->GetTotalSessionDicCount() == 0) {
            break;
        }
        co_await Engine::Seconds(sent ? PauseBetweenBatches : CoolDown);
    }
    mCurrentState = UpdateState::Idle;
}

Engine::Task<bool> WexoTracking::SendBatchDataAsync(std::vector<const SQLiteEventData*> pBatch) {
    std::string text = SerializeEventList(pBatch);
    if (sDebugMode) {
        Log::Info("数据中台功能测试 批量发送:" + text);
    }
    // The events may be gone when the answer comes.
    std::vector<std::pair<SessionType, std::string>> sent;
    for (const SQLiteEventData* event : pBatch) {
        sent.emplace_back(event->Type, event->uuid);
    }
    Engine::HttpRequest request = Post(mReportPostUrl, std::move(text));
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    if (response.Status == 413 && sent.size() > 1) {
        sReportBatchCount = std::max(sReportBatchCount / 2, 1);
        Log::Warning(Format("批量上报数据过大，调整批次大小为: {0}", sReportBatchCount));
        co_return false;
    }
    if (response.Status == 413) {
        Log::Error("[WexoTracking] 单条事件过大，已丢弃 uuid=" + sent.front().second);  // it would hold up all others
    } else if (response.Status != 200) {
        if (sDebugMode) {
            Log::Error(Format("批量请求失败：{0}, 响应码: {1}", response.Error, response.Status));
        }
        co_return false;
    }
    for (const auto& [type, uuid] : sent) {
        mCache->RemoveData(type, uuid);
    }
    co_return true;
}

Engine::Task<> WexoTracking::SendUserDataAsync(std::string pUserData) {
    if (pUserData.size() > UserPropertiesUtf8AdvisoryWarnThresholdBytes) {
        Log::Warning(Format("[WexoTracking] 用户属性包体偏大：UTF-8 共 {0} 字节（超过建议阈值 {1} 字节）。{2}",
                            pUserData.size(), UserPropertiesUtf8AdvisoryWarnThresholdBytes, "即将发起用户属性 POST。"));
    }
    const char* separator = mReportPostUrl.find('?') == std::string::npos ? "?" : "&";
    Engine::HttpRequest request =
        Post(mReportPostUrl + separator + "user=1&uid=" + std::to_string(mUserId), std::move(pUserData));
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    if (response.Status != 200 && sDebugMode) {
        Log::Error(Format("[WexoTracking] 用户属性上报失败：HTTP {0} {1}", response.Status, response.Error));
    }
}

Engine::Task<> WexoTracking::AutoTriggerLoop() {
    while (!mIsCancelled) {
        co_await Engine::Seconds(sReportBatchIntervalSeconds);
        mCache->UpdateSQLiteCache();
        UpdateServer();
        co_await CheckServerTimeAsync();
    }
}

/// Where the device's clock is far off, events carry the server's time.
Engine::Task<> WexoTracking::CheckServerTimeAsync() {
    if (mReportHealthyUrl.empty()) {
        co_return;
    }
    Engine::HttpRequest request;
    request.Url = mReportHealthyUrl;
    request.Timeout = HealthTimeout;
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    const int64_t server = response.Succeeded() ? ToSeconds(response.Header("date")) : 0;
    const int64_t before = Now();
    const int64_t difference = server - WexoTimeTickUtil::GetEventTimesTamp();
    if (server < 1) {
        mNeedServerTime = false;
        mServerLocalTimeDiffSeconds = 0;
    } else if (std::abs(difference) > MaxAllowedTimeDiffSeconds) {
        mNeedServerTime = true;
        mServerLocalTimeDiffSeconds = difference;
    }
    // No time has passed for the session.
    mEventTime += Now() - before;
    mStartEventTimestamp += Now() - before;
    if (sDebugMode) {
        Log::Info(server < 1 ? "无法从服务器响应中获取有效时间戳" : Format("服务器与本地时间差：{0} 秒", difference));
    }
}

}  // namespace KELV_SDK

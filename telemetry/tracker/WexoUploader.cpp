#include "telemetry/tracker/WexoUploader.h"

#include "engine/core/Log.h"
#include "engine/core/Strings.h"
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

void WexoUploader::SetAddress(std::string_view pReportUrl) {
    mReportPostUrl = Engine::Trimmed(pReportUrl);
    const size_t report = mReportPostUrl.find("/report");
    mReportHealthyUrl = report == std::string::npos ? mReportPostUrl : mReportPostUrl.substr(0, report + 1) + "healthy";
}

void WexoUploader::Start() {
    mRoutines.StopAll();
    mCurrentState = UpdateState::Idle;
    mRoutines.Start(AutoTriggerLoop());
    mRoutines.Start(CheckServerTimeAsync());
}

void WexoUploader::TryTriggerUpdateServer() {
    if (mCache->GetTotalSessionDicCount() >= BatchCount) {
        UpdateServer();
    }
}

void WexoUploader::UpdateServer() {
    if (!mIsCancelled && mCurrentState == UpdateState::Idle && !mReportPostUrl.empty()) {
        mCurrentState = UpdateState::Collecting;
        mRoutines.Start(SafeUpdateServerAsync());
    }
}

/// Sends batch after batch for as long as the server takes them and events are waiting. A batch that it finds wrong
/// comes again in halves, until the event that is to blame stands alone. That one is tried once more after the server
/// has taken another: one that takes nothing at all says nothing about its events.
Engine::Task<> WexoUploader::SafeUpdateServerAsync() {
    while (!mIsCancelled) {
        const auto batch = mCache->CollectBatchEvent(std::min(BatchCount, mMostInBatch), mRefused);
        if (batch.empty()) {
            mRefused.clear();  // they are tried again with the next ones
            break;
        }
        const int size = static_cast<int>(batch.size());
        const WexoTrackingCache::EventId first = batch.front()->Id();
        mCurrentState = UpdateState::Sending;
        const Answer answer = co_await SendBatchDataAsync(batch);
        double pause = PauseBetweenBatches;
        if (answer == Answer::Taken) {
            mMostInBatch = std::max(mMostInBatch, 2 * size);
            if (const std::optional<UserData> user = TakeNewUserData()) {
                co_await SendUserDataAsync(*user);
            }
        } else if (answer == Answer::Refused && size > 1) {
            mMostInBatch = size / 2;
        } else if (answer == Answer::Refused && std::erase(mSuspects, first) > 0) {
            Log::Error("[WexoTracking] 服务器拒收单条事件，已丢弃 uuid=" + first.second);
            mCache->RemoveData(first.first, first.second);
        } else {
            if (answer == Answer::Refused) {
                mRefused.push_back(first);
            }
            mCurrentState = UpdateState::CoolingDown;
            pause = CoolDown;
        }
        if (mCache->GetTotalSessionDicCount() == 0) {
            break;
        }
        co_await Engine::Seconds(pause);
    }
    mCurrentState = UpdateState::Idle;
}

Engine::Task<WexoUploader::Answer> WexoUploader::SendBatchDataAsync(std::vector<const SQLiteEventData*> pBatch) {
    std::string text = SerializeEventList(pBatch);
    if (IsDebug) {
        Log::Info("数据中台功能测试 批量发送:" + text);
    }
    // The events may be gone when the answer comes.
    std::vector<WexoTrackingCache::EventId> sent;
    for (const SQLiteEventData* event : pBatch) {
        sent.push_back(event->Id());
    }
    Engine::HttpRequest request = Post(mReportPostUrl, std::move(text));
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    constexpr int BadRequest = 400, TooLarge = 413, Unprocessable = 422;
    if (response.Status == TooLarge && sent.size() > 1) {
        BatchCount = std::max(BatchCount / 2, 1);
        Log::Warning(Format("批量上报数据过大，调整批次大小为: {0}", BatchCount));
        co_return Answer::Failed;
    }
    if (response.Status == TooLarge) {
        Log::Error("[WexoTracking] 单条事件过大，已丢弃 uuid=" + sent.front().second);  // it would hold up all others
    } else if (response.Status != 200) {
        if (IsDebug) {
            Log::Error(Format("批量请求失败：{0}, 响应码: {1}", response.Error, response.Status));
        }
        co_return response.Status == BadRequest || response.Status == Unprocessable ? Answer::Refused : Answer::Failed;
    } else {
        std::ranges::move(std::exchange(mRefused, {}), std::back_inserter(mSuspects));
    }
    for (const auto& [type, uuid] : sent) {
        mCache->RemoveData(type, uuid);
    }
    co_return Answer::Taken;
}

Engine::Task<> WexoUploader::SendUserDataAsync(UserData pUserData) {
    const size_t size = pUserData.Properties.size();
    if (size > UserPropertiesUtf8AdvisoryWarnThresholdBytes) {
        Log::Warning(Format("[WexoTracking] 用户属性包体偏大：UTF-8 共 {0} 字节（超过建议阈值 {1} 字节）。{2}", size,
                            UserPropertiesUtf8AdvisoryWarnThresholdBytes, "即将发起用户属性 POST。"));
    }
    const char* separator = mReportPostUrl.find('?') == std::string::npos ? "?" : "&";
    Engine::HttpRequest request = Post(mReportPostUrl + separator + "user=1&uid=" + std::to_string(pUserData.Uid),
                                       std::move(pUserData.Properties));
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    if (response.Status != 200 && IsDebug) {
        Log::Error(Format("[WexoTracking] 用户属性上报失败：HTTP {0} {1}", response.Status, response.Error));
    }
}

Engine::Task<> WexoUploader::AutoTriggerLoop() {
    while (!mIsCancelled) {
        co_await Engine::Seconds(BatchIntervalSeconds);
        mCache->UpdateSQLiteCache();
        UpdateServer();
        co_await CheckServerTimeAsync();
    }
}

/// Where the device's clock is far off, events carry the server's time.
Engine::Task<> WexoUploader::CheckServerTimeAsync() {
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
    OnTimeCorrected(Now() - before);
    if (IsDebug) {
        Log::Info(server < 1 ? "无法从服务器响应中获取有效时间戳" : Format("服务器与本地时间差：{0} 秒", difference));
    }
}

}  // namespace KELV_SDK

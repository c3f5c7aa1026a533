/*
 * Requests the store's rating card and launches it if one is offered, in a coroutine that
 * OpenReview starts and does not wait for.
 */
#include "platform/ReviewService.h"

#include "engine/core/Settings.h"
#include "framework/logging/HLog.h"

using ZelFramework::HLog;

namespace Tolvar {
namespace {

/// The player rates the game, unless the setting ReviewError says what goes wrong.
struct LocalReview : ReviewService {
    Engine::Task<Flow> RequestReviewFlow() override {
        PhoneCalls::Add("Review.RequestReviewFlow");
        co_await Engine::NextFrame();
        co_return Flow{Engine::Settings::Get().GetText("ReviewError")};
    }
    Engine::Task<std::string> LaunchReviewFlow() override {
        PhoneCalls::Add("Review.LaunchReviewFlow");
        co_await Engine::NextFrame();
        co_return "";
    }
};

Engine::Task<> AskForReview() {
    const ReviewService::Flow flow = co_await ReviewService::Get().RequestReviewFlow();
    if (!flow.Error.empty()) {
        HLog::Info("请求失败：{0}", flow.Error);
        co_return;
    }
    co_await Engine::Seconds(0.5);
    // A card that is not offered is no error and ends the flow without a line in the log.
    if (!flow.IsOffered) {
        co_return;
    }
    const std::string error = co_await ReviewService::Get().LaunchReviewFlow();
    error.empty() ? HLog::Info("评分流程完成") : HLog::Info("启动失败：{0}", error);
}

}  // namespace

std::unique_ptr<ReviewService> ReviewService::StandIn() {
    return std::make_unique<LocalReview>();
}

void VeyraReviewManager::OpenReview() {
    HLog::Warning("打开商店评价");
    Engine::Forget(AskForReview());
}

}  // namespace Tolvar

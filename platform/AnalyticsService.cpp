#include "platform/AnalyticsService.h"

#include "framework/logging/HLog.h"

using ZelFramework::HLog;

namespace Tolvar {
namespace {

struct LocalAnalytics : AnalyticsService {
    void Start(const std::string&, const std::string& pUserId) override {
        PhoneCalls::Add("Analytics.Start {0}", pUserId);
    }
    void SetUserId(const std::string& pUserId) override { PhoneCalls::Add("Analytics.SetUserId {0}", pUserId); }
    void SetUserProperties(const std::string& pJson) override {
        PhoneCalls::Add("Analytics.SetUserProperties {0}", pJson);
    }
    void LogEvent(const std::string& pName, const std::string& pJson) override {
        HLog::Debug("[Event] {0} {1}", pName, pJson);  // so many that other calls would not be seen
    }
    // Receipt and signature are left out on purpose, as they must not be logged; Start likewise
    // drops its key.
    void LogRevenue(const Revenue& pRevenue) override {
        PhoneCalls::Add("Analytics.LogRevenue {0} x {1}, {2} {3}", pRevenue.Quantity, pRevenue.ProductId,
                        pRevenue.Price, pRevenue.Properties);
    }
};

}  // namespace

std::unique_ptr<AnalyticsService> AnalyticsService::StandIn() {
    return std::make_unique<LocalAnalytics>();
}

}  // namespace Tolvar

#pragma once

#include "platform/PhoneService.h"

#include <string>

namespace Tolvar {

/// An outside service for statistics. Properties are JSON objects, or empty texts.
class AnalyticsService : public PhoneService<AnalyticsService> {
public:
    virtual void Start(const std::string& pKey, const std::string& pUserId) = 0;
    virtual void SetUserId(const std::string& pUserId) = 0;
    virtual void SetUserProperties(const std::string& pJson) = 0;
    virtual void LogEvent(const std::string& pName, const std::string& pJson) = 0;
    struct Revenue {
        std::string ProductId;
        int Quantity = 1;
        double Price = 0;
        std::string Receipt, ReceiptSignature;  ///< never logged
        std::string Properties = {};
    };
    virtual void LogRevenue(const Revenue& pRevenue) = 0;
    static std::unique_ptr<AnalyticsService> StandIn();
};

}  // namespace Tolvar

#pragma once

#include "engine/core/Data.h"
#include "profiling/core/ProfileRingBuffer.h"
#include "profiling/core/ProfileType.h"

#include <nlohmann/json.hpp>

namespace GamePerformanceProfiling {

/// A stored sample or snapshot of whatever type, for those who only need its fields.
class ProfileRecord {
public:
    template <Engine::Described T>
    explicit ProfileRecord(T pValue)
        : mValue(std::make_shared<const T>(std::move(pValue))), mType(&typeid(T)), mWrite(&Write<T>) {}

    /// Null when it holds another type.
    template <class T>
    const T* As() const {
        return *mType == typeid(T) ? static_cast<const T*>(mValue.get()) : nullptr;
    }
    const std::type_info& Type() const { return *mType; }
    /// The record's fields in their order, by their names.
    nlohmann::ordered_json ToJson() const { return mWrite(mValue.get()); }
    /// The record as JSON in one line. What is no UTF-8 is marked as such.
    std::string ToText() const { return ToJson().dump(-1, ' ', false, nlohmann::json::error_handler_t::replace); }

private:
    template <class T>
    static nlohmann::ordered_json Write(const void* pValue) {
        nlohmann::ordered_json json;
        Engine::WriteValue(json, *static_cast<const T*>(pValue));
        return json;
    }

    std::shared_ptr<const void> mValue;
    const std::type_info* mType;
    nlohmann::ordered_json (*mWrite)(const void*);
};

struct ProfileNumericSample {
    int frameIndex = 0;
    double realtimeSeconds = 0;
    double value = 0;
};

/// A named history of numbers that a module has measured.
struct ProfileNumericSeries {
    std::string moduleId;
    std::string seriesName;
    ProfileRingBuffer<ProfileNumericSample> samples;
};

/// The value of a counter that not every device has.
struct ProfileMetricValue {
    bool available = false;
    int64_t value = 0;
    FIELDS(available, value)
};

enum class ProfileAnalysisLevel { Normal, Warning, Error };

struct ProfileMetricRecord {
    std::string name;
    double value = 0;
    std::string unit;
    ProfileAnalysisLevel level = ProfileAnalysisLevel::Normal;
};

struct ProfileAnalysisResult {
    std::string analyzerId;
    std::string moduleId;
    std::string summary;
    ProfileAnalysisLevel level = ProfileAnalysisLevel::Normal;
    std::vector<ProfileMetricRecord> metrics;
};

}  // namespace GamePerformanceProfiling

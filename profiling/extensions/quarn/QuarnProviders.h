#pragma once

#include "profiling/core/ProfileServices.h"
#include "profiling/extensions/quarn/QuarnRecords.h"

namespace GamePerformanceProfiling::Extensions::Quarn {

/// Shows the lands, one after another. What it throws ends the land that is being measured.
class IQuarnSwitchProvider {
public:
    virtual ~IQuarnSwitchProvider() = default;
    virtual std::vector<QuarnInfo> GetQuarnCatalog() = 0;
    virtual int GetCurrentLandId() = 0;
    virtual bool IsSwitching() = 0;
    virtual bool IsLoadComplete() = 0;
    /// Whether the land's sounds are loaded, too.
    virtual bool IsFmodLoadComplete() = 0;

    // True when it will happen:
    virtual bool SwitchQuarn(int pLandId) = 0;
    /// Everything on the land is built, for the audit only.
    virtual bool PrepareFullProgress(int pLandId) = 0;
    virtual bool FocusQuarn(int pLandId) = 0;
    virtual bool SetCameraMoveEnabled(bool pEnabled) = 0;
};

/// Looks at the land that is shown.
struct IQuarnProfileProvider : IProfileProvider {
    virtual QuarnProfileSnapshot CaptureSnapshot() = 0;
    virtual QuarnProfileSample CaptureSample() = 0;
    virtual QuarnRendererCounts CaptureRendererCounts() = 0;
};

/// Which parts of a land count. Names are compared whole.
struct QuarnHierarchyFilter {
    std::vector<std::string> IgnoreLayers;
    std::vector<std::string> IgnoreObjectNames;
    bool IgnoreNonNumericObjects = true;  ///< those whose names don't begin with a number above 0

    bool ShouldIncludeLayer(const std::string& pLayerName) const {
        return !pLayerName.empty() && std::ranges::count(IgnoreLayers, pLayerName) == 0;
    }
    bool ShouldIncludeObject(const std::string& pLayerName, const std::string& pObjectName, int64_t pObjectId) const {
        return ShouldIncludeLayer(pLayerName) && !pObjectName.empty() &&
               std::ranges::count(IgnoreObjectNames, pObjectName) == 0 && (!IgnoreNonNumericObjects || pObjectId > 0);
    }
};
/// A profile provider that takes the filter of the audit's settings.
struct IQuarnFilterProvider {
    virtual ~IQuarnFilterProvider() = default;
    QuarnHierarchyFilter Filter;
};

}  // namespace GamePerformanceProfiling::Extensions::Quarn

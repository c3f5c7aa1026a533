#pragma once

#include "guide/GuideConfig.h"

#include <memory>

namespace Tolvar::Guide {

class GuideModule;

/// Watches for one condition of a tutorial or of a step, from its first question on: what came before does not count.
class IGuideObserver {
public:
    explicit IGuideObserver(GuideCondition pId) : Id(pId) {}
    virtual ~IGuideObserver() = default;

    /// Asked once a frame.
    virtual bool CheckCondition() = 0;

    const GuideCondition Id;
};

/// Null, with a line in the log, for an unknown condition. The configuration must outlive the observer; pStep is null
/// for conditions of a whole task.
std::unique_ptr<IGuideObserver> CreateObserver(GuideModule& pContext, GuideCondition pId, const GuideTaskConfig& pTask,
                                               const GuideSingleTaskConfig* pStep = nullptr);

}  // namespace Tolvar::Guide

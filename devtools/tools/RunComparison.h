#pragma once

#include "engine/scene/Component.h"
#include "framework/scene/DeveloperTool.h"

namespace Tolvar {

/// Finds where two runs of a level part, from the boards that enableRecordDataStates keeps of them. A run is named by
/// its folder below DataStates:
///
///     Tool RunComparison CompareDataStates "5 12_30_7 12_31_40"          the level, and two of its runs
///     Tool RunComparison CompareDataStates "5 12_30_7 12_31_40 152"      only this tick
///     Tool RunComparison DecompressedDataStates "5 12_30_7 152"          writes a board down as plain text
class RunComparison : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<Operation> Operations() override;
};

}  // namespace Tolvar

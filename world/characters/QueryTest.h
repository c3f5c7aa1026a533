#pragma once

#include "engine/scene/SceneObject.h"
#include "framework/scene/DeveloperTool.h"
#include "world/characters/PathAgent.h"

namespace Tolvar {

/// Shows developers whom the home world finds near its object: they are small for two seconds. Finds nobody in
/// the few frames in which places are being sorted.
///
///     Tool QueryTest Test 3
class QueryTest : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    float QueryRange = 2;
    OVERRIDE_FIELDS(QueryRange)
    std::vector<Engine::Handle<Visitor::PathAgent>> Neighbors;  ///< found by the last test

    void Test();
    std::vector<Operation> Operations() override;
};

}  // namespace Tolvar

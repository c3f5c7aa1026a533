#pragma once

#include "engine/scene/Component.h"
#include "framework/scene/DeveloperTool.h"

namespace Tolvar {

/// Goes on with a level from its record, and tells which file a round of the top levels plays:
///
///     Tool LevelRecovery Recover 7_12_112_1700000000    without a key the one of last time
///     Tool LevelRecovery DebugTopLevelEditorId "3 1"    the round, and the test group
///     Tool LevelRecovery CheckLevelExist "3 1"          the game stays in that round
class LevelRecovery : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<Operation> Operations() override;
};

}  // namespace Tolvar

#pragma once

#include "engine/core/Curve.h"
#include "engine/core/Data.h"

#include <array>
#include <optional>

namespace Tolvar::Build {

/// How fast things are on their way to a land and back: how much of the route lies behind them after each part of the
/// time. Read from BoatsConfig.json.
class BoatsConfig {
public:
    enum RouteType { Boats = 1, Airplane, Cloud, Bird, Wind };
    /// None for a route that is not listed: it goes at one speed.
    static std::optional<Engine::Curve> OnGetRouteCurve(int pRouteType, bool pIsEnter);

    struct RouteConfigItem {
        int Route = 0;
        Engine::Curve Enter, Out;
        FIELDS(Route, Enter, Out)
    };
    std::vector<RouteConfigItem> RouteConfigDict;
    FIELDS(RouteConfigDict)
};

}  // namespace Tolvar::Build

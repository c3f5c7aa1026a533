/*
 * Finds the curve for a route in the BoatsConfig text, which is loaded and parsed on the first
 * call and then kept; where the text cannot be loaded, an empty object is parsed in its place.
 */
#include "world/map/BoatsConfig.h"

#include "resources/IResService.h"

#include <algorithm>

using ZelFramework::Core::IResService;

namespace Tolvar::Build {

std::optional<Engine::Curve> BoatsConfig::OnGetRouteCurve(int pRouteType, bool pIsEnter) {
    static const auto sConfig = [] {
        const std::string name = "BoatsConfig";
        return Engine::DataFile(IResService::LoadText(name).value_or("{}"), name).Root().As<BoatsConfig>();
    }();
    const auto route = std::ranges::find(sConfig.RouteConfigDict, pRouteType, &RouteConfigItem::Route);
    if (route == sConfig.RouteConfigDict.end()) {
        return std::nullopt;
    }
    return pIsEnter ? route->Enter : route->Out;
}

}  // namespace Tolvar::Build

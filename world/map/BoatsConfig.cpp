#include "world/map/BoatsConfig.h"

#include "engine/assets/Assets.h"
#include "resources/AssetNames.h"

#include <algorithm>

namespace Tolvar::Build {

std::optional<Engine::Curve> BoatsConfig::OnGetRouteCurve(int pRouteType, bool pIsEnter) {
    static const auto sConfig = [] {
        const std::string path = assetpack::GetAssetPathByName("BoatsConfig");
        return Engine::DataFile(Engine::LoadAsset(path).value_or("{}"), path).Root().As<BoatsConfig>();
    }();
    const auto route = std::ranges::find(sConfig.RouteConfigDict, pRouteType, &RouteConfigItem::Route);
    if (route == sConfig.RouteConfigDict.end()) {
        return std::nullopt;
    }
    return pIsEnter ? route->Enter : route->Out;
}

}  // namespace Tolvar::Build

/*
 * Registers the cloud view as a component and hands LuaMgr the function that makes its methods
 * callable from scripts.
 */
#include "world/Bindings.h"

#include "lua/LuaMgr.h"
#include "world/fog/CloudFogView.h"

using namespace Engine;

namespace Tolvar {
namespace {

using namespace Build;

void BindFog(Script& pScript) {
    using View = CloudFog::CloudFogView;
    // SetLandInfo has two overloads; the lambda picks the one that takes cells as texts such as
    // "3,12" and a single number as the land's size in both directions. The entries for the mask's
    // size only read it, since OnWake allocates the pixels to fit.
    pScript.Class<View, Component>("CloudFogView")
        .Method("SetLandInfo",
                [](View& pView, const std::map<int, std::vector<std::string>>& pCells, int pScope, int pLand,
                   const std::vector<int>& pUnlocked) { pView.SetLandInfo(pCells, pScope, pLand, pUnlocked); })
        .Method("UnLoackAreaBtn", &View::UnLoackAreaBtn)
        .Method("UnlockAreasImmediately", &View::UnlockAreasImmediately)
        .Method("SetAreaUnlockStatus", &View::SetAreaUnlockStatus)
        .Method("SetUnlockedAreas", &View::SetUnlockedAreas)
        .Method("SetAllZero", &View::SetAllZero)
        .Method("SetAllOne", &View::SetAllOne)
        .Method("SetEdgeVal", &View::SetEdgeVal)
        .Method("ApplyGaussianBlurTest", &View::ApplyGaussianBlurTest)
        .ReadOnly("maskWidth", &View::maskWidth)
        .ReadOnly("maskHeight", &View::maskHeight)
        .Fields();
}

}  // namespace

void RegisterFog() {
    RegisterComponent<CloudFog::CloudFogView>("CloudFogView");
    LuaMgr::Offer(&BindFog);
}

}  // namespace Tolvar

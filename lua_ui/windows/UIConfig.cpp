#include "lua_ui/windows/UIConfig.h"

#include "engine/assets/Assets.h"
#include "engine/core/Data.h"
#include "resources/AssetNames.h"

namespace ZelFramework::Core {

void UIConfigItem::Describe(Engine::Fields& pFields) {
    pFields("UiName", UiName);
    pFields("Address", Address);
    pFields("UiType", UiType, {"Once", "Resident"});
    pFields("UiLayer", UiLayer,
            {"Bottom", "HUD", "Mask", "Popup", "SpecialPopup", "Guide", "Loading", "Notice", "Test"});
    pFields("IsPopup", IsPopup);
}

std::vector<UIConfigItem> UIConfigItem::LoadTable() {
    const std::string address = assetpack::GetAssetPathByName("UIConfig");
    return Engine::DataFile(Engine::LoadAsset(address).value_or("[]"), address).Root().As<std::vector<UIConfigItem>>();
}

}  // namespace ZelFramework::Core

/*
 * Reads the table of windows from its text into rows, whose fields Describe() names.
 */
#include "lua_ui/windows/UIConfig.h"

#include "engine/assets/Assets.h"
#include "engine/core/Data.h"
#include "resources/IResService.h"

namespace ZelFramework::Core {

void UIConfigItem::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(UiName, Address, UiType, UiLayer, IsPopup);
}

std::vector<UIConfigItem> UIConfigItem::LoadTable() {
    const std::string name = "UIConfig";
    // If the text cannot be had, "[]" stands in and the table is empty.
    return Engine::DataFile(IResService::LoadText(name).value_or("[]"), name).Root().As<std::vector<UIConfigItem>>();
}

}  // namespace ZelFramework::Core

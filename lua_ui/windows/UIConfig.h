#pragma once

#include "framework/core/HEnum.h"

#include <string>
#include <vector>

namespace Engine {
class Fields;
}

namespace ZelFramework::Core {

/// What the table "UIConfig" says of a window.
struct UIConfigItem {
    std::string UiName;
    std::string Address;  ///< of its template
    HEnum::UIType UiType = HEnum::UIType::Once;
    HEnum::UILayer UiLayer = HEnum::UILayer::Popup;
    bool IsPopup = false;

    void Describe(Engine::Fields& pFields);
    static std::vector<UIConfigItem> LoadTable();
};

}  // namespace ZelFramework::Core

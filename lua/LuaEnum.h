#pragma once

#include "engine/script/Script.h"
#include "framework/NamedEnum.h"

namespace Tolvar {

/// Scripts get the numbers by their names: HEnum.UILayer.Bottom = 0.
template <ZelFramework::NamedEnum Enum>
void BindEnum(Engine::Script& pScript, const std::string& pPath) {
    ZelFramework::VisitEnumerators<Enum>([&](std::string_view pName, Enum pValue) {
        pScript.Constant(pPath + "." + std::string(pName), static_cast<int>(pValue));
    });
}

}  // namespace Tolvar

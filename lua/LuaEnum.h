#pragma once

#include "engine/core/NamedEnum.h"
#include "engine/script/Script.h"

namespace Tolvar {

/// Scripts get the numbers by their names: HEnum.UILayer.Bottom = 0.
template <class Enum>
void BindEnum(Engine::Script& pScript, const std::string& pPath) {
    Engine::VisitEnumerators<Enum>([&](std::string_view pName, Enum pValue) {
        pScript.Constant(pPath + "." + std::string(pName), static_cast<int>(pValue));
    });
}

}  // namespace Tolvar

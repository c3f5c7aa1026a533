#pragma once

#include "engine/script/Script.h"
#include "framework/NamedEnum.h"

namespace Tolvar {

template <auto Value>
constexpr std::string_view EnumeratorName() {
    std::string_view text = __PRETTY_FUNCTION__;  // "… [with auto Value = Engine::Ease::InSine; …]"
    text.remove_prefix(text.find("Value = ") + 8);
    text = text.substr(0, text.find_first_of(";]"));
    return text.starts_with('(') ? std::string_view() : text.substr(text.rfind(':') + 1);  // "(Engine::Ease)99"
}

/// Scripts get the enumerators, HEnum.UILayer.Bottom = 0; those up to 63 of an enumeration that does not know its
/// names.
template <class Enum, int Value = 0>
    requires(!ZelFramework::NamedEnum<Enum>)
void BindEnum(Engine::Script& pScript, const std::string& pPath) {
    constexpr std::string_view name = EnumeratorName<static_cast<Enum>(Value)>();
    if constexpr (!name.empty()) {
        pScript.Constant(pPath + "." + std::string(name), Value);
    }
    if constexpr (Value < 63) {
        BindEnum<Enum, Value + 1>(pScript, pPath);
    }
}

template <ZelFramework::NamedEnum Enum>
void BindEnum(Engine::Script& pScript, const std::string& pPath) {
    ZelFramework::VisitEnumerators<Enum>([&](std::string_view pName, Enum pValue) {
        pScript.Constant(pPath + "." + std::string(pName), static_cast<int>(pValue));
    });
}

}  // namespace Tolvar

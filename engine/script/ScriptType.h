#pragma once

#include "engine/script/ScriptValue.h"

namespace Engine {

/// A class that scripts name, such as Sprite, or that of an object that they give. Anything else has none.
class ScriptType {
public:
    explicit operator bool() const { return mClass; }
    /// The name that scripts know it by.
    std::string Name() const;
    /// Whether this is pBase or a class that derives from it.
    bool IsA(const ScriptType& pBase) const;
    bool IsBaseOf(const std::type_info& pClass) const;

private:
    friend ScriptValue<ScriptType>;
    lua_State* mState = nullptr;  // for as long as the call
    const ScriptClass* mClass = nullptr;
};

template <>
struct ScriptValue<ScriptType> {
    static bool Is(lua_State*, int) { return true; }
    static ScriptType Read(lua_State* pState, int pIndex);
};

}  // namespace Engine

/*
 * Converts values between C++ and the script stack: event values in both directions, scene objects
 * on the way in, configuration rows on the way out. An event value that scripts cannot use is
 * wrapped in Foreign by Push and unwrapped by Read, so it passes through a script and comes back
 * unchanged.
 */
#include "lua/LuaValues.h"

#include "engine/scene/SceneObject.h"
#include "lua/Bindings.h"
#include "platform/IAPManager.h"

namespace Engine {
namespace {

// Holds the whole Value, so an object it shares stays alive as long as the wrapper does.
struct Foreign {
    ZelFramework::Value mValue;
};
using Counts = std::map<int, int>;

/// Shared objects of these classes, which scripts know; others only pass through them.
template <class... Known>
bool PushShared(lua_State* pState, const ZelFramework::Value& pValue) {
    // Tries the classes in order and stops at the first match. The comma turns the push into true,
    // so false means that nothing was pushed.
    return ((pValue.Is<std::shared_ptr<Known>>() &&
             (ScriptValue<Known>::Push(pState, *pValue.As<std::shared_ptr<Known>>()), true)) ||
            ...);
}

}  // namespace

void ScriptValue<ZelFramework::Value>::Push(lua_State* pState, const ZelFramework::Value& pValue) {
    const auto push = [&]<class T>(const T& pHeld) {
        if constexpr (std::is_same_v<T, std::monostate>) {
            ScriptStack::PushNil(pState);
        } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
            ScriptValue<T>::Push(pState, pHeld);
        } else if (!PushShared<ScriptRef, Counts, Veyra::Store::PendingOrderInfo>(pState, pValue)) {
            ScriptStack::PushObject(pState, ScriptClass::Of<Foreign>(), 0, Foreign{pValue});
        }
    };
    std::visit(push, pValue.Get());
}

ZelFramework::Value ScriptValue<ZelFramework::Value>::Read(lua_State* pState, int pIndex) {
    using ScriptStack::Kind;
    switch (ScriptStack::KindAt(pState, pIndex)) {
        case Kind::None:
        case Kind::Nil: return {};
        case Kind::Bool: return ScriptStack::ToBool(pState, pIndex);
        case Kind::Text: return std::string(ScriptStack::ToText(pState, pIndex));
        case Kind::Number: {
            if (!ScriptStack::IsInteger(pState, pIndex)) {
                return ScriptStack::ToNumber(pState, pIndex);
            }
            const int64_t number = ScriptStack::ToInteger(pState, pIndex);
            // 7 is held as int32_t, while 3000000000 does not fit and stays int64_t.
            return std::in_range<int32_t>(number) ? ZelFramework::Value(static_cast<int32_t>(number)) : number;
        }
        default: break;
    }
    // Tested before the general case, or a wrapped value would return as a script reference and
    // not as itself.
    if (auto* foreign = static_cast<Foreign*>(ScriptStack::ToObject(pState, pIndex, ScriptClass::Of<Foreign>()))) {
        return foreign->mValue;
    }
    // Whatever is left, such as a table or function, is kept by reference; Push hands the same one
    // back.
    return std::make_shared<ScriptRef>(ScriptValue<ScriptRef>::Read(pState, pIndex));
}

ObjectOf ScriptValue<ObjectOf>::Read(lua_State* pState, int pIndex) {
    // A component is tried first and replaced by its owner; IsComponent remembers which of the two
    // was given.
    if (auto* component = ScriptValue<Component*>::Read(pState, pIndex)) {
        return {&component->Owner(), true};
    }
    return {ScriptValue<SceneObject*>::Read(pState, pIndex), false};
}

void ScriptValue<SchemeRow>::Push(lua_State* pState, const SchemeRow& pRow) {
    using ZelFramework::Scheme::ColumnType;
    ScriptStack::PushTable(pState, 0);
    // The index is fixed here because each name and value pushed below moves the top of the stack.
    const int table = ScriptStack::Top(pState);
    for (const auto& column : pRow.Type.Columns()) {
        ScriptStack::Push(pState, column.Name);
        // Offset counts bytes from the start of the row. The casts below are unchecked, so a
        // column's Type must match what is stored there.
        const void* cell = static_cast<const std::byte*>(pRow.Row) + column.Offset;
        switch (column.Type) {
            case ColumnType::Int: ScriptValue<int>::Push(pState, *static_cast<const int*>(cell)); break;
            case ColumnType::Float: ScriptValue<float>::Push(pState, *static_cast<const float*>(cell)); break;
            case ColumnType::Bool: ScriptValue<bool>::Push(pState, *static_cast<const bool*>(cell)); break;
            case ColumnType::Text: ScriptStack::Push(pState, *static_cast<const std::string_view*>(cell)); break;
        }
        ScriptStack::SetField(pState, table);
    }
}

}  // namespace Engine

void Tolvar::BindValues(Engine::Script& pScript) {
    pScript.Class<Engine::Foreign>("Foreign");
}

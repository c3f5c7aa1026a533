#pragma once

#include "config/Table.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/Script.h"
#include "framework/Value.h"

namespace Engine {

/// Scripts may keep scene objects and components: once those are destroyed, the scripts hold a dead object, which reads
/// as nil when it comes back.
template <class T>
struct ScriptHandle<T, std::enable_if_t<std::is_base_of_v<Object, T>>> {
    using Type = Handle<T>;
};

/// C++ that keeps what scripts give it takes a handle in place of a pointer.
template <class T>
struct ScriptValue<Handle<T>> {
    static void Push(lua_State* pState, const Handle<T>& pValue) { ScriptValue<T*>::Push(pState, pValue.Get()); }
    static bool Is(lua_State* pState, int pIndex) { return ScriptValue<T*>::Is(pState, pIndex); }
    static Handle<T> Read(lua_State* pState, int pIndex) { return ScriptValue<T*>::Read(pState, pIndex); }
};

/// What events carry. Tables, functions and objects of scripts travel as shared references. Records and objects of C++
/// reach scripts as something that they can only pass on, but for a std::map<int, int>, which becomes a table.
template <>
struct ScriptValue<ZelFramework::Value> {
    static void Push(lua_State* pState, const ZelFramework::Value& pValue);
    static bool Is(lua_State*, int) { return true; }
    static ZelFramework::Value Read(lua_State* pState, int pIndex);
};

/// An object of the scene that scripts give as itself or as one of its components; null for anything else.
struct ObjectOf {
    SceneObject* Object;
    bool IsComponent;

    template <class T>
    T* Get() const {
        return Object ? Object->Get<T>() : nullptr;
    }
};
template <>
struct ScriptValue<ObjectOf> {
    static bool Is(lua_State*, int) { return true; }
    static ObjectOf Read(lua_State* pState, int pIndex);
};

/// A row of a configuration table, whatever its type: scripts get its columns by name, to read.
struct SchemeRow {
    const ZelFramework::Scheme::TableType& Type;
    const void* Row;
};
template <>
struct ScriptValue<SchemeRow> {
    static void Push(lua_State* pState, const SchemeRow& pRow);
};

}  // namespace Engine

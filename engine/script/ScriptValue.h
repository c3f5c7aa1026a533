/*
 * Converts C++ values to Lua stack values and back, with the conversion chosen at compile time by
 * the type. ScriptFunction first asks Is for the argument at each stack position and then calls
 * Read at the same positions; Push sends a result the other way. Optionals, lists and maps hand
 * their contents to the conversions of their element types, so these nest. Plain classes are
 * copied into the script's object, while pointers and shared_ptrs go through PushReference, which
 * keeps one script value for each object.
 */
#pragma once

#include "engine/script/ScriptObject.h"

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {

/// How a C++ type goes to scripts and comes back. Specialise it for types of one's own that are neither classes
/// registered with Script::Class nor made of those here.
///
///     static void Push(lua_State*, const T&);
///     static bool Is(lua_State*, int index);
///     static T Read(lua_State*, int index);     only after Is
template <class T, class = void>
struct ScriptValue {
    // Reached by a type that no specialisation takes, such as int*, which then fails to compile
    // with this message.
    static_assert(std::is_class_v<T>, "scripts cannot hold this type");
    static void Push(lua_State* pState, T pValue) {
        ScriptStack::PushObject(pState, ScriptClass::Of<T>(), 0, std::move(pValue));
    }
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::ToObject(pState, pIndex, ScriptClass::Of<T>()) != nullptr;
    }
    // Answers with the object inside the script's value, not a copy, so a method called on it
    // changes what the script holds. The pointer is dereferenced untested, which is why Is has to
    // come first.
    static T& Read(lua_State* pState, int pIndex) {
        return *static_cast<T*>(ScriptStack::ToObject(pState, pIndex, ScriptClass::Of<T>()));
    }
};

// The specialisations match bare types only, so const and references are stripped: a const
// std::string& argument converts just as std::string does.
template <class T>
using ScriptValueOf = ScriptValue<std::remove_cvref_t<T>>;

// bool is an integral type too; without this full specialisation it would go to scripts as a
// number.
template <>
struct ScriptValue<bool> {
    static void Push(lua_State* pState, bool pValue) { ScriptStack::Push(pState, pValue); }
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::KindAt(pState, pIndex) == ScriptStack::Kind::Bool;
    }
    static bool Read(lua_State* pState, int pIndex) { return ScriptStack::ToBool(pState, pIndex); }
};

/// Numbers that do not fit the type are refused: -1 is no count of frames.
template <class T>
struct ScriptValue<T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>>> {
    static void Push(lua_State* pState, T pValue) { ScriptStack::Push(pState, static_cast<int64_t>(pValue)); }
    // For uint8_t, 255 and 3.0 pass, while 256, -1 and 3.5 do not. An enum is measured by the
    // range of its underlying type, not by its enumerators. underlying_type is only named until it
    // is chosen, because asking it for the type of a non-enum would not compile.
    static bool Is(lua_State* pState, int pIndex) {
        using Number =
            typename std::conditional_t<std::is_enum_v<T>, std::underlying_type<T>, std::type_identity<T>>::type;
        return ScriptStack::IsInteger(pState, pIndex) && std::in_range<Number>(ScriptStack::ToInteger(pState, pIndex));
    }
    static T Read(lua_State* pState, int pIndex) { return static_cast<T>(ScriptStack::ToInteger(pState, pIndex)); }
};

template <class T>
struct ScriptValue<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static void Push(lua_State* pState, T pValue) { ScriptStack::Push(pState, static_cast<double>(pValue)); }
    // Whole numbers pass as well, but the text "5" does not, although Lua itself would convert it.
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::KindAt(pState, pIndex) == ScriptStack::Kind::Number;
    }
    static T Read(lua_State* pState, int pIndex) { return static_cast<T>(ScriptStack::ToNumber(pState, pIndex)); }
};

/// A std::string_view argument lives as long as the call.
template <class T>
struct ScriptValue<
    T, std::enable_if_t<std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view> ||
                        std::is_same_v<std::decay_t<T>, const char*> || std::is_same_v<std::decay_t<T>, char*>>> {
    // Takes a string_view even for char pointers, so that the text overload of ScriptStack::Push
    // is chosen; a bare char pointer would convert to bool instead.
    static void Push(lua_State* pState, std::string_view pValue) { ScriptStack::Push(pState, pValue); }
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::KindAt(pState, pIndex) == ScriptStack::Kind::Text;
    }
    // Compiles for string and string_view only. Members of a template are instantiated when used,
    // so char pointers and literals can still be pushed, just not read.
    static T Read(lua_State* pState, int pIndex) { return T(ScriptStack::ToText(pState, pIndex)); }
};

/// Nil, also a missing argument, is none.
template <class T>
struct ScriptValue<std::optional<T>> {
    static void Push(lua_State* pState, const std::optional<T>& pValue) {
        pValue ? ScriptValueOf<T>::Push(pState, *pValue) : ScriptStack::PushNil(pState);
    }
    // A position past the last argument counts as nil, so a function of (int, optional<int>) also
    // accepts a call with one argument.
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::IsNil(pState, pIndex) || ScriptValueOf<T>::Is(pState, pIndex);
    }
    static std::optional<T> Read(lua_State* pState, int pIndex) {
        return ScriptStack::IsNil(pState, pIndex) ? std::nullopt
                                                  : std::optional<T>(ScriptValueOf<T>::Read(pState, pIndex));
    }
};

/// Objects that C++ owns; nil is null, and so is one that has died.
template <class T>
struct ScriptValue<T*, std::enable_if_t<std::is_class_v<T>>> {
    using Class = std::remove_const_t<T>;
    static void Push(lua_State* pState, T* pValue) {
        // Const is dropped because scripts know a single class for const and other objects alike.
        Class* object = const_cast<Class*>(pValue);
        ScriptStack::PushReference(pState, object, typename ScriptHandle<Class>::Type(object));
    }
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::IsNil(pState, pIndex) || ScriptValue<Class>::Is(pState, pIndex);
    }
    static T* Read(lua_State* pState, int pIndex) {
        return static_cast<T*>(ScriptStack::ToObject(pState, pIndex, ScriptClass::Of<Class>()));
    }
};

/// Scripts share the ownership.
template <class T>
struct ScriptValue<std::shared_ptr<T>> {
    static void Push(lua_State* pState, std::shared_ptr<T> pValue) {
        // The share is held as shared_ptr<void>, which still deletes the object as its real type,
        // so one kind of holder serves every T.
        ScriptStack::PushReference(pState, pValue.get(), std::shared_ptr<void>(pValue));
    }
    // An object that scripts hold as a copy or by a plain pointer has no share to give and is
    // refused, even if its class fits.
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::IsNil(pState, pIndex) ||
               (ScriptValue<T>::Is(pState, pIndex) && Share(pState, pIndex) != nullptr);
    }
    static std::shared_ptr<T> Read(lua_State* pState, int pIndex) {
        // Shares the ownership of the first pointer but points to the second, the address of the
        // object as a T. Nil makes both null.
        return {Share(pState, pIndex), static_cast<T*>(ScriptStack::ToObject(pState, pIndex, ScriptClass::Of<T>()))};
    }

private:
    static std::shared_ptr<void> Share(lua_State* pState, int pIndex) {
        ScriptObject* object = ScriptStack::ObjectAt(pState, pIndex);
        return object ? object->Share(*object) : nullptr;
    }
};

/// Lists are tables from 1 on.
template <class T>
struct ScriptValue<std::vector<T>> {
    static void Push(lua_State* pState, const std::vector<T>& pValue) {
        ScriptStack::PushTable(pState, pValue.size());
        // Kept as an absolute index, since each value pushed moves the top. SetItem takes the
        // value off again, so {7, 8} becomes t[1] = 7 and t[2] = 8.
        const int table = ScriptStack::Top(pState);
        int64_t item = 0;
        for (const auto& value : pValue) {
            ScriptValueOf<T>::Push(pState, value);
            ScriptStack::SetItem(pState, table, ++item);
        }
    }
    // Looks at the table alone. A wrong item comes to light only in Read, which throws.
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::KindAt(pState, pIndex) == ScriptStack::Kind::Table;
    }
    static std::vector<T> Read(lua_State* pState, int pIndex) {
        // A relative index such as -1 would mean the item, no longer the table, as soon as GetItem
        // pushes one.
        const int table = ScriptStack::Absolute(pState, pIndex);
        const size_t count = ScriptStack::Length(pState, table);
        std::vector<T> list;
        for (size_t item = 1; item <= count; ++item) {
            ScriptStack::GetItem(pState, table, static_cast<int64_t>(item));
            if (!ScriptValueOf<T>::Is(pState, -1)) {
                throw ScriptError("item " + std::to_string(item) + " of the list is of another type");
            }
            list.push_back(ScriptValueOf<T>::Read(pState, -1));
            ScriptStack::Pop(pState);
        }
        return list;
    }
};

// What std::map and std::unordered_map have in common; Is checks no keys or values, so Read throws
// for those that do not fit.
template <class Map>
struct ScriptMap {
    using Key = typename Map::key_type;
    using Mapped = typename Map::mapped_type;
    static void Push(lua_State* pState, const Map& pValue) {
        ScriptStack::PushTable(pState, 0);
        const int table = ScriptStack::Top(pState);
        for (const auto& [key, value] : pValue) {
            // The key goes first, because SetField expects the value on top and the key below it.
            ScriptValueOf<Key>::Push(pState, key);
            ScriptValueOf<Mapped>::Push(pState, value);
            ScriptStack::SetField(pState, table);
        }
    }
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::KindAt(pState, pIndex) == ScriptStack::Kind::Table;
    }
    static Map Read(lua_State* pState, int pIndex) {
        const int table = ScriptStack::Absolute(pState, pIndex);
        Map map;
        ScriptStack::PushNil(pState);
        while (ScriptStack::Next(pState, table)) {
            // Checking before reading also protects the walk: ToText would turn a number key into
            // text in place, and Next could not go on from that.
            if (!ScriptValueOf<Key>::Is(pState, -2) || !ScriptValueOf<Mapped>::Is(pState, -1)) {
                throw ScriptError("a key or a value of the table is of another type");
            }
            // Script keys that convert to the same C++ key, such as two doubles that round to one
            // float, keep the value met first.
            map.emplace(ScriptValueOf<Key>::Read(pState, -2), ScriptValueOf<Mapped>::Read(pState, -1));
            // Removes the value only; Next needs the key to find the following pair.
            ScriptStack::Pop(pState);
        }
        return map;
    }
};
template <class K, class T>
struct ScriptValue<std::map<K, T>> : ScriptMap<std::map<K, T>> {};
template <class K, class T>
struct ScriptValue<std::unordered_map<K, T>> : ScriptMap<std::unordered_map<K, T>> {};

}  // namespace Engine

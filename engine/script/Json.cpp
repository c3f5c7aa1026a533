/*
 * Converts between Lua values and JSON text. Decode parses the text and builds the Lua value with
 * Push; Encode collects the value with Read and ReadTable, which call each other for nested
 * tables, and then writes it out. Two conventions carry what Lua cannot express itself: a null
 * light userdata is JSON's null, and the metatable ListMeta marks decoded lists. Failures travel
 * as C++ exceptions up to Encode, which raises a Lua error, and Decode, which returns nil and a
 * message.
 */
#include "engine/script/Json.h"

#include "engine/core/Json.h"

#include <lua.hpp>
#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {
namespace {

using nlohmann::json;

// Also ends the walk through a table that contains itself. The outermost table has depth 1, so 100
// nested tables pass and the 101st is refused.
constexpr int MaxDepth = 100;
const char* const ListMeta = "json list";

void Push(lua_State* pState, const json& pValue) {
    // Room for one level: the table, a key, a value and the metatable. Each nested call asks for
    // its own.
    luaL_checkstack(pState, 4, "the JSON text is nested too deeply");
    switch (pValue.type()) {
        case json::value_t::boolean: lua_pushboolean(pState, pValue.get<bool>()); break;
        case json::value_t::number_integer:
        case json::value_t::number_unsigned: lua_pushinteger(pState, pValue.get<int64_t>()); break;
        case json::value_t::number_float: lua_pushnumber(pState, pValue.get<double>()); break;
        case json::value_t::string: {
            const auto& text = pValue.get_ref<const std::string&>();
            lua_pushlstring(pState, text.data(), text.size());
            break;
        }
        case json::value_t::array: {
            lua_createtable(pState, static_cast<int>(pValue.size()), 0);
            lua_Integer place = 0;
            for (const json& item : pValue) {
                Push(pState, item);
                lua_rawseti(pState, -2, ++place);
            }
            // An empty Lua table does not show whether it was a list; ReadTable looks for this
            // mark.
            luaL_setmetatable(pState, ListMeta);
            break;
        }
        case json::value_t::object:
            lua_createtable(pState, 0, static_cast<int>(pValue.size()));
            for (const auto& [key, item] : pValue.items()) {
                lua_pushlstring(pState, key.data(), key.size());
                Push(pState, item);
                lua_rawset(pState, -3);
            }
            break;
        // JSON's null cannot become nil, because storing nil in a table would drop the key or
        // leave a hole in the list.
        default: lua_pushlightuserdata(pState, nullptr);
    }
}

json Read(lua_State* pState, int pIndex, int pDepth);

// pTable must be an absolute index, since the stack grows during the walk; Read is given 1 or
// lua_gettop.
json ReadTable(lua_State* pState, int pTable, int pDepth) {
    if (pDepth > MaxDepth || !lua_checkstack(pState, 8)) {
        throw std::invalid_argument("the table is nested too deeply for JSON");
    }
    lua_Integer count = 0, highest = 0;  // the keys of a list are the numbers from 1 to their count
    for (lua_pushnil(pState); lua_next(pState, pTable); lua_pop(pState, 1)) {
        const lua_Integer key = lua_isinteger(pState, -2) ? lua_tointeger(pState, -2) : 0;
        // Keys 1, 2, 3 give highest 3 and count 3, a list; 1, 2, 5 give 5 and 3, an object. A text
        // key, a fraction, zero or a negative number sets the maximum, which no count reaches.
        highest = key > 0 ? std::max(highest, key) : std::numeric_limits<lua_Integer>::max();
        ++count;
    }
    bool isList = count > 0 && highest == count;
    // The mark matters for empty tables alone: with it they become [], without it {}. A table with
    // entries is judged by its keys, even if it was decoded as a list.
    if (count == 0 && lua_getmetatable(pState, pTable)) {
        luaL_getmetatable(pState, ListMeta);
        isList = lua_rawequal(pState, -1, -2);
        lua_pop(pState, 2);
    }
    if (isList) {
        json list = json::array();
        for (lua_Integer i = 1; i <= count; ++i) {
            lua_rawgeti(pState, pTable, i);
            list.push_back(Read(pState, lua_gettop(pState), pDepth));
            lua_pop(pState, 1);
        }
        return list;
    }
    json object = json::object();
    for (lua_pushnil(pState); lua_next(pState, pTable); lua_pop(pState, 1)) {
        lua_pushvalue(pState, -2);  // turning the key itself into text would lead the walk astray
        size_t size = 0;
        // A number key becomes text here, 5 turning into "5"; other types give null.
        const char* key = lua_tolstring(pState, -1, &size);
        if (!key) {
            throw std::invalid_argument(std::string("JSON has no keys of type ") + luaL_typename(pState, -1));
        }
        // Copied before the pop, after which Lua need not keep the text of a converted number
        // alive.
        const std::string name(key, size);
        lua_pop(pState, 1);
        object[name] = Read(pState, lua_gettop(pState), pDepth);
    }
    return object;
}

json Read(lua_State* pState, int pIndex, int pDepth) {
    switch (lua_type(pState, pIndex)) {
        case LUA_TNIL: return nullptr;
        case LUA_TBOOLEAN: return static_cast<bool>(lua_toboolean(pState, pIndex));
        case LUA_TSTRING: {
            size_t size = 0;
            const char* text = lua_tolstring(pState, pIndex, &size);
            return std::string(text, size);
        }
        case LUA_TNUMBER:
            if (lua_isinteger(pState, pIndex)) {
                return static_cast<int64_t>(lua_tointeger(pState, pIndex));
            }
            // Refuses NaN as well as both infinities.
            if (!std::isfinite(lua_tonumber(pState, pIndex))) {
                throw std::invalid_argument("JSON has no infinite numbers");
            }
            return lua_tonumber(pState, pIndex);
        case LUA_TTABLE: return ReadTable(pState, pIndex, pDepth + 1);
        case LUA_TLIGHTUSERDATA:
            if (!lua_touserdata(pState, pIndex)) {
                return nullptr;
            }
            [[fallthrough]];
        default: throw std::invalid_argument(std::string("JSON has no ") + luaL_typename(pState, pIndex));
    }
}

int Encode(lua_State* pState) {
    luaL_checkany(pState, 1);
    // lua_error leaves without running destructors, so the text and the exception live in this
    // lambda and are gone before it is called.
    const bool done = [pState] {
        try {
            // Bytes that are not valid UTF-8 are replaced rather than making the whole encoding
            // fail.
            const std::string text = Read(pState, 1, 0).dump(-1, ' ', false, json::error_handler_t::replace);
            lua_pushlstring(pState, text.data(), text.size());
            return true;
        } catch (const std::exception& error) {
            lua_pushstring(pState, error.what());
            return false;
        }
    }();
    return done ? 1 : lua_error(pState);
}

int Decode(lua_State* pState) {
    size_t size = 0;
    const char* text = luaL_checklstring(pState, 1, &size);
    try {
        Push(pState, ReadJson({text, size}));
        return 1;
    } catch (const std::exception& error) {
        // Lua takes the top two values as results, so a half-built table that Push left below them
        // does no harm.
        lua_pushnil(pState);
        lua_pushstring(pState, error.what());
        return 2;
    }
}

}  // namespace

int OpenScriptJson(lua_State* pState) {
    // Made once here, because Push and ReadTable look the metatable up by name.
    luaL_newmetatable(pState, ListMeta);
    lua_pop(pState, 1);
    const luaL_Reg functions[] = {{"encode", Encode}, {"decode", Decode}, {nullptr, nullptr}};
    luaL_newlib(pState, functions);
    // The same null pointer that Push produces, so scripts can compare a decoded value with it.
    lua_pushlightuserdata(pState, nullptr);
    lua_setfield(pState, -2, "null");
    return 1;
}

}  // namespace Engine

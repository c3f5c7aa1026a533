/*
 * Wraps Lua's C API in small functions, so that Stack.h needs only a forward declaration of
 * lua_State. The To functions convert without checking, so callers ask KindAt, IsNil or IsInteger
 * first. Table access is raw throughout and runs no metamethods of a script.
 */
#include "engine/script/Stack.h"

#include <lua.hpp>

namespace Engine::ScriptStack {

Kind KindAt(lua_State* pState, int pIndex) {
    switch (lua_type(pState, pIndex)) {
        case LUA_TNONE: return Kind::None;
        case LUA_TNIL: return Kind::Nil;
        case LUA_TBOOLEAN: return Kind::Bool;
        case LUA_TNUMBER: return Kind::Number;
        case LUA_TSTRING: return Kind::Text;
        case LUA_TTABLE: return Kind::Table;
        case LUA_TFUNCTION: return Kind::Function;
        case LUA_TUSERDATA: return Kind::Object;
        // Threads and light userdata end here; only full userdata count as Object.
        default: return Kind::Other;
    }
}
bool IsNil(lua_State* pState, int pIndex) {
    return lua_isnoneornil(pState, pIndex);
}
bool IsInteger(lua_State* pState, int pIndex) {
    int whole = 0;
    // The type is tested first because lua_tointegerx also converts text such as "12". 3.0 counts
    // as whole; 3.5 does not.
    if (lua_type(pState, pIndex) == LUA_TNUMBER) {
        lua_tointegerx(pState, pIndex, &whole);
    }
    return whole;
}

void PushNil(lua_State* pState) {
    lua_pushnil(pState);
}
void Push(lua_State* pState, bool pValue) {
    lua_pushboolean(pState, pValue);
}
void Push(lua_State* pState, int64_t pValue) {
    lua_pushinteger(pState, pValue);
}
void Push(lua_State* pState, double pValue) {
    lua_pushnumber(pState, pValue);
}
void Push(lua_State* pState, std::string_view pValue) {
    // Passed with its size, so zeros inside survive and no terminator is needed. Lua keeps its own
    // copy.
    lua_pushlstring(pState, pValue.data(), pValue.size());
}

bool ToBool(lua_State* pState, int pIndex) {
    return lua_toboolean(pState, pIndex);
}
int64_t ToInteger(lua_State* pState, int pIndex) {
    return lua_tointeger(pState, pIndex);
}
double ToNumber(lua_State* pState, int pIndex) {
    return lua_tonumber(pState, pIndex);
}
std::string_view ToText(lua_State* pState, int pIndex) {
    size_t size = 0;
    // Changes a number on the stack into text in place, so it is meant for values of Kind::Text.
    const char* text = lua_tolstring(pState, pIndex, &size);
    return {text, size};
}

int Top(lua_State* pState) {
    return lua_gettop(pState);
}
void SetTop(lua_State* pState, int pTop) {
    lua_settop(pState, pTop);
}
void Pop(lua_State* pState) {
    lua_pop(pState, 1);
}
int Absolute(lua_State* pState, int pIndex) {
    return lua_absindex(pState, pIndex);
}

void PushTable(lua_State* pState, size_t pListSize) {
    // Leaves room for the table, a key and a value. Nested tables come through here too and
    // reserve their own.
    luaL_checkstack(pState, 8, nullptr);
    lua_createtable(pState, static_cast<int>(pListSize), 0);
}
size_t Length(lua_State* pState, int pTable) {
    return lua_rawlen(pState, pTable);
}
void SetItem(lua_State* pState, int pTable, int64_t pItem) {
    lua_rawseti(pState, pTable, pItem);
}
void GetItem(lua_State* pState, int pTable, int64_t pItem) {
    lua_rawgeti(pState, pTable, pItem);
}
void SetField(lua_State* pState, int pTable) {
    lua_rawset(pState, pTable);
}
bool Next(lua_State* pState, int pTable) {
    // Takes the key off and pushes the next pair; at the end it pushes nothing, so the stack is
    // back where it was before the nil.
    return lua_next(pState, pTable);
}

}  // namespace Engine::ScriptStack

#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

struct lua_State;

namespace Engine {

/// A script's error, with its traceback, or a value of the wrong kind.
struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// The interpreter's value stack, for the conversions in ScriptValue.h and nobody else.
namespace ScriptStack {

enum class Kind { None, Nil, Bool, Number, Text, Table, Function, Object, Other };

Kind KindAt(lua_State* pState, int pIndex);
bool IsNil(lua_State* pState, int pIndex);      ///< also where there is no value
bool IsInteger(lua_State* pState, int pIndex);  ///< a number without a fraction

void PushNil(lua_State* pState);
void Push(lua_State* pState, bool pValue);
void Push(lua_State* pState, int64_t pValue);
void Push(lua_State* pState, double pValue);
void Push(lua_State* pState, std::string_view pValue);

bool ToBool(lua_State* pState, int pIndex);
int64_t ToInteger(lua_State* pState, int pIndex);
double ToNumber(lua_State* pState, int pIndex);
std::string_view ToText(lua_State* pState, int pIndex);  ///< lives as long as the value

int Top(lua_State* pState);
void SetTop(lua_State* pState, int pTop);
void Pop(lua_State* pState);
int Absolute(lua_State* pState, int pIndex);

void PushTable(lua_State* pState, size_t pListSize);
size_t Length(lua_State* pState, int pTable);
/// Table fields: the value is taken from the top, or put there.
void SetItem(lua_State* pState, int pTable, int64_t pItem);
void GetItem(lua_State* pState, int pTable, int64_t pItem);
void SetField(lua_State* pState, int pTable);  ///< key and value on top
/// Walks a table: begin with nil on top; while true, key and value are on top, and the value has to go.
bool Next(lua_State* pState, int pTable);

}  // namespace ScriptStack
}  // namespace Engine

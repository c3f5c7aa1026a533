#pragma once

struct lua_State;

namespace Engine {

/// The module "rapidjson": encode(value) gives a text with sorted keys, decode(text) a value, or nil and a message;
/// null stands for JSON's null. Decoded lists stay lists, even empty ones.
int OpenScriptJson(lua_State* pState);

}  // namespace Engine

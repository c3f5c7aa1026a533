/*
 * Embeds a Lua interpreter and binds C++ functions, variables and classes to it under dotted
 * names. A call from a script enters Dispatch, where Choose picks the first registered function
 * that accepts the arguments; C++ exceptions become Lua errors there. Calls from the game go
 * through BeginCall, FinishCall and ProtectedCall, which turns Lua errors into ScriptError. A
 * class's metatable stands in the registry under the address of its ScriptClass. AddClass copies
 * the base's members, so a base has to be complete before its derived classes are added.
 */
#include "engine/script/Script.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/script/Json.h"
#include "engine/script/ScriptType.h"

#include <cxxabi.h>
#include <lua.hpp>

#include <algorithm>
#include <cassert>
#include <cstdlib>
#include <mutex>
#include <typeindex>

namespace Engine {
namespace {

/// What belongs to one interpreter; every lua_State of it points here. Kept references hold on to it, so they can tell
/// when the interpreter has gone.
struct Interpreter {
    // Set to null before the interpreter closes, which is how a ScriptRef learns that it has gone.
    lua_State* State = nullptr;
    // The classes are not owned, so each ScriptClass must outlive the interpreter.
    std::unordered_map<std::type_index, const ScriptClass*> Classes;
    std::unordered_map<std::type_index, ScriptFieldAccess> FieldTypes;
    std::function<std::optional<std::string>(const std::string&)> Loader;

    // References die on any thread, the interpreter only works on its own.
    std::mutex DroppedMutex;
    // Registry slots of dead references, waiting for FreeDropped to release them on the
    // interpreter's thread.
    std::vector<int> Dropped;

    // The extra space holds a pointer to a shared_ptr on the heap. Lua copies the main state's
    // extra space into each new coroutine, so this works from those as well.
    static std::shared_ptr<Interpreter>& Of(lua_State* pState) {
        return **static_cast<std::shared_ptr<Interpreter>**>(lua_getextraspace(pState));
    }
    // Call it on the interpreter's own thread: the mutex guards the list, not the Lua state.
    void FreeDropped(lua_State* pState) {
        std::lock_guard lock(DroppedMutex);
        for (int reference : Dropped) {
            luaL_unref(pState, LUA_REGISTRYINDEX, reference);
        }
        Dropped.clear();
    }
};

/// What scripts call by one name.
struct Functions {
    std::string Name;
    // Tried in the order in which they were added; the first that accepts the arguments is called.
    std::vector<std::unique_ptr<ScriptFunction>> Ways;  // told apart by their arguments
};

const char sKnownObjects = 0;             // its address is the registry's key of the table of objects that scripts know
const char* const sClassField = "class";  // of the metatable of what scripts know as a class
// AddMember uses the value of Member as an index here, so the order has to match that enum.
const char* const sMemberTables[] = {"methods", "getters", "setters"};

// Gives an object its class name, with "dead " before it when its address has become null, and
// other values their Lua type. The name is copied before the pop that may release it.
std::string Describe(lua_State* pState, int pIndex) {
    if (ScriptObject* object = ScriptStack::ObjectAt(pState, pIndex)) {
        luaL_getmetafield(pState, pIndex, "__name");
        std::string name = lua_tostring(pState, -1);
        lua_pop(pState, 1);
        return object->Address() ? name : "dead " + name;
    }
    return luaL_typename(pState, pIndex);
}

// The class must have been through AddClass, since its name is read from the metatable in the
// registry.
std::string NameOfClass(lua_State* pState, const ScriptClass& pClass) {
    lua_rawgetp(pState, LUA_REGISTRYINDEX, &pClass);
    lua_getfield(pState, -1, "__name");
    const std::string name = lua_tostring(pState, -1);
    lua_pop(pState, 2);
    return name;
}

/// What scripts call a type, or would.
std::string NameOfType(lua_State* pState, const std::type_info& pType) {
    if (const ScriptClass* known = ScriptStack::FindClass(pState, pType)) {
        return NameOfClass(pState, *known);
    }
    // __cxa_demangle allocates with malloc, hence std::free. If it fails the pointer is null, and
    // the raw name is used.
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(pType.name(), nullptr, nullptr, nullptr),
                                                          &std::free);
    std::string name = readable ? readable.get() : pType.name();
    static const std::string sText = "std::__cxx11::basic_string<char, std::char_traits<char>, std::allocator<char> >";
    // Shortens each occurrence, also inside template arguments. The replacement does not contain
    // the searched text, so the loop ends.
    for (size_t at; (at = name.find(sText)) != std::string::npos;) {
        name.replace(at, sText.size(), "string");
    }
    return name;
}

/// "(1, Door), but (Door, int) or (Door)"
std::string DescribeMismatch(lua_State* pState, const Functions& pFunctions) {
    std::string text;
    const auto list = [&text](size_t pCount, const auto& pName) {
        text += "(";
        for (size_t i = 0; i < pCount; ++i) {
            text += (i > 0 ? ", " : "") + pName(i);
        }
        text += ")";
    };
    // i counts from 0, stack places from 1.
    list(static_cast<size_t>(lua_gettop(pState)), [&](size_t i) { return Describe(pState, static_cast<int>(i) + 1); });
    const char* before = ", but ";
    for (const auto& way : pFunctions.Ways) {
        const std::vector<const std::type_info*> takes = way->Takes();
        // The first function is introduced by ", but ", those after it by " or ".
        text += std::exchange(before, " or ");
        list(takes.size(), [&](size_t i) { return NameOfType(pState, *takes[i]); });
    }
    return text;
}

/// Calls the function that fits the arguments. Below 0 it has failed, and the message is on top.
int Choose(lua_State* pState) {
    try {
        const auto& functions = *static_cast<Functions*>(lua_touserdata(pState, lua_upvalueindex(1)));
        const int count = lua_gettop(pState);
        // Order decides when several would accept the same arguments, so a more particular
        // function has to be added before a more general one.
        for (const auto& function : functions.Ways) {
            if (function->Accepts(pState, count)) {
                return function->Call(pState);
            }
        }
        const std::string text = functions.Name + " does not take " + DescribeMismatch(pState, functions);
        // Level 1 is the caller of this C function, so the message begins with the script's name
        // and line.
        luaL_where(pState, 1);
        lua_pushstring(pState, text.c_str());
    } catch (const std::exception& error) {
        luaL_where(pState, 1);
        lua_pushstring(pState, error.what());
    }
    // Joins the position and the message, the two topmost values, into one.
    lua_concat(pState, 2);
    return -1;
}

// Apart from Choose, so that the strings and exceptions there are destroyed before lua_error
// leaves without unwinding.
int Dispatch(lua_State* pState) {
    const int results = Choose(pState);
    // Raising the error jumps; nothing that needs a destructor may live here.
    return results < 0 ? lua_error(pState) : results;
}

/// The functions behind the value on top, null when it is none of ours. Leaves the stack as it is.
Functions* FunctionsOnTop(lua_State* pState) {
    // Our closures are recognised by their C function; their first upvalue is the Functions
    // userdata.
    if (lua_tocfunction(pState, -1) != Dispatch || !lua_getupvalue(pState, -1, 1)) {
        return nullptr;
    }
    auto* functions = static_cast<Functions*>(lua_touserdata(pState, -1));
    lua_pop(pState, 1);
    return functions;
}

// The __index of objects. Upvalue 1 holds the methods, 2 the getters, 3 the class name for
// messages. A method is handed back for the script to call, while a getter is called at once with
// the object and its result returned.
int GetMember(lua_State* pState) {
    lua_pushvalue(pState, 2);
    if (lua_rawget(pState, lua_upvalueindex(1)) != LUA_TNIL) {
        return 1;
    }
    lua_pushvalue(pState, 2);
    if (lua_rawget(pState, lua_upvalueindex(2)) == LUA_TNIL) {
        return luaL_error(pState, "%s has no member '%s'", lua_tostring(pState, lua_upvalueindex(3)),
                          luaL_tolstring(pState, 2, nullptr));
    }
    lua_pushvalue(pState, 1);
    lua_call(pState, 1, 1);
    return 1;
}

// The __newindex of objects: upvalue 1 holds the setters, 2 the class name. The setter gets the
// object and the new value.
int SetMember(lua_State* pState) {
    lua_pushvalue(pState, 2);
    if (lua_rawget(pState, lua_upvalueindex(1)) == LUA_TNIL) {
        return luaL_error(pState, "%s has no member '%s' that can be set", lua_tostring(pState, lua_upvalueindex(2)),
                          luaL_tolstring(pState, 2, nullptr));
    }
    lua_pushvalue(pState, 1);
    lua_pushvalue(pState, 3);
    lua_call(pState, 2, 0);
    return 0;
}

/// Reads a variable such as Game.Speed by calling its function, which stands under its name in the upvalue.
int GetVariable(lua_State* pState) {
    lua_pushvalue(pState, 2);
    if (lua_rawget(pState, lua_upvalueindex(1)) != LUA_TNIL) {
        lua_call(pState, 0, 1);
    }
    return 1;
}

// A name that is no variable is stored raw, so the table stays open for scripts' own entries. A
// variable's value is passed to its function and not stored, so later reads and writes still come
// through the metatable.
int SetVariable(lua_State* pState) {
    lua_pushvalue(pState, 2);
    if (lua_rawget(pState, lua_upvalueindex(1)) == LUA_TNIL) {
        lua_settop(pState, 3);
        lua_rawset(pState, 1);
    } else {
        lua_pushvalue(pState, 3);
        lua_call(pState, 1, 0);
    }
    return 0;
}

int DestroyObject(lua_State* pState) {
    if (auto* object = static_cast<ScriptObject*>(lua_touserdata(pState, 1))) {
        // Ends the C++ object in place; its memory belongs to the userdata, which Lua frees
        // itself.
        object->Destroy(*object);
        // What a finalizer brings back to life finds no object any more.
        lua_pushnil(pState);
        // Without its metatable the userdata is no longer recognised by ObjectAt.
        lua_setmetatable(pState, 1);
    }
    return 0;
}

// The __eq of objects: two userdata are equal when they stand for the same address. A dead object
// has none and so equals no other. Lua does not ask here when both sides are the same userdata.
int SameObject(lua_State* pState) {
    ScriptObject* left = ScriptStack::ObjectAt(pState, 1);
    ScriptObject* right = ScriptStack::ObjectAt(pState, 2);
    lua_pushboolean(pState, left && right && left->Address() && left->Address() == right->Address());
    return 1;
}

// The message handler of ProtectedCall. It runs before the stack unwinds, while the failed calls
// can still be listed; level 1 leaves out the handler itself. luaL_tolstring makes text of error
// values of other types too.
int AddTraceback(lua_State* pState) {
    luaL_traceback(pState, pState, luaL_tolstring(pState, 1, nullptr), 1);
    return 1;
}

/// Calls what stands below the arguments; the result takes its place.
void ProtectedCall(lua_State* pState, int pArgs, int pResults) {
    // With the function at 5 and two arguments at 6 and 7, the handler goes to 5 and the function
    // moves to 6. Once the handler is removed, the first result stands at 5.
    const int handler = lua_gettop(pState) - pArgs;
    lua_pushcfunction(pState, AddTraceback);
    lua_insert(pState, handler);
    const int code = lua_pcall(pState, pArgs, pResults, handler);
    lua_remove(pState, handler);
    if (code != LUA_OK) {
        // Copied first, because the pop may release Lua's text.
        const std::string message = lua_tostring(pState, -1);
        lua_pop(pState, 1);
        throw ScriptError(message);
    }
}

/// The loader's text of the module argument, as a chunk; a message when there is none, as `require` wants it.
int LoadModule(lua_State* pState) {
    // The lambda keeps the strings away from lua_error, which would skip their destructors.
    const auto load = [pState] {
        try {
            const std::string module = luaL_checkstring(pState, 1);
            const auto& loader = Interpreter::Of(pState)->Loader;
            // Having no loader set counts as finding no script.
            const std::optional<std::string> text = loader ? loader(module) : std::nullopt;
            if (!text) {
                // A searcher that returns a string has found nothing; `require` adds the string to
                // its error message.
                lua_pushfstring(pState, "no script '%s'", module.c_str());
                return 1;
            }
            // "t" refuses precompiled chunks, and "@" makes messages show the module's name as
            // that of a file. On a syntax error Lua has left its message on top, and the -1 below
            // raises it.
            if (luaL_loadbufferx(pState, text->data(), text->size(), ("@" + module).c_str(), "t") == LUA_OK) {
                lua_pushstring(pState, module.c_str());
                return 2;
            }
        } catch (const std::exception& error) {
            lua_pushstring(pState, error.what());
        }
        return -1;
    };
    const int results = load();
    return results < 0 ? lua_error(pState) : results;
}

/// os.time: without a date it tells the game's clock, with one it does what Lua's own function does.
int TellTime(lua_State* pState) {
    if (lua_isnoneornil(pState, 1)) {
        lua_pushinteger(pState, Clock::UtcSeconds());
        return 1;
    }
    // Puts the original os.time, kept as upvalue, below the arguments and passes them all on.
    lua_pushvalue(pState, lua_upvalueindex(1));
    lua_insert(pState, 1);
    lua_call(pState, lua_gettop(pState) - 1, 1);
    return 1;
}

/// Gives scripts the game's clock, and a seed from the game's random numbers, so that a run can be repeated.
void ShareClockAndChance(lua_State* pState) {
    lua_getglobal(pState, "os");
    lua_getfield(pState, -1, "time");
    // The original function on top becomes the closure's upvalue, and the closure takes its place
    // in os.
    lua_pushcclosure(pState, TellTime, 1);
    lua_setfield(pState, -2, "time");
    lua_getglobal(pState, "math");
    lua_getfield(pState, -1, "randomseed");
    // Takes one number from the game's generator, so each new interpreter moves that sequence on
    // by one.
    lua_pushinteger(pState, static_cast<lua_Integer>(Random::Next()));
    lua_call(pState, 1, 0);
    lua_pop(pState, 2);
}

/// Scripts may come from outside: they get nothing that reaches files, other programs or the inside of this one. What is
/// loaded counts as well, there the libraries can be found again.
constexpr const char* KeepWhatIsSafe = R"(
    load, loadfile, dofile, io = nil
    os = {time = os.time, date = os.date, clock = os.clock}
    debug = {traceback = debug.traceback}
    package = {loaded = package.loaded}
    for _, name in ipairs {"io", "os", "debug", "package"} do
        package.loaded[name] = _G[name]
    end)";

/// Pushes the table in which the last word of a dotted path belongs, and returns that word.
std::string_view PushParent(lua_State* pState, std::string_view pPath) {
    lua_pushglobaltable(pState);
    for (size_t dot; (dot = pPath.find('.')) != std::string_view::npos; pPath.remove_prefix(dot + 1)) {
        const std::string part(pPath.substr(0, dot));
        if (lua_getfield(pState, -1, part.c_str()) != LUA_TTABLE) {
            lua_pop(pState, 1);
            lua_newtable(pState);
            lua_pushvalue(pState, -1);
            lua_setfield(pState, -3, part.c_str());
        }
        // Removes the outer table, so exactly one stays on the stack.
        lua_remove(pState, -2);
    }
    return pPath;
}

}  // namespace

// ---- The stack

namespace ScriptStack {

const ScriptClass* FindClass(lua_State* pState, const std::type_info& pType) {
    const auto& classes = Interpreter::Of(pState)->Classes;
    const auto found = classes.find(pType);
    return found == classes.end() ? nullptr : found->second;
}

// Gives raw memory whose metatable already has the finalizer. The caller must build a ScriptObject
// in it before Lua can collect it, because DestroyObject calls through it.
void* NewObject(lua_State* pState, size_t pSize, const ScriptClass& pClass) {
    if (lua_rawgetp(pState, LUA_REGISTRYINDEX, &pClass) != LUA_TTABLE) {
        lua_pop(pState, 1);
        throw ScriptError(std::string("scripts do not know the class ") + pClass.Type.name());
    }
    void* room = lua_newuserdatauv(pState, pSize, 0);
    lua_insert(pState, -2);
    lua_setmetatable(pState, -2);
    return room;
}

// Pushes the userdata that already stands for this address and returns true, or leaves the stack
// as it was and returns false.
bool PushKnown(lua_State* pState, void* pAddress, const ScriptClass& pClass) {
    lua_rawgetp(pState, LUA_REGISTRYINDEX, &sKnownObjects);
    lua_rawgetp(pState, -1, pAddress);
    lua_remove(pState, -2);
    ScriptObject* object = ObjectAt(pState, -1);
    // The address alone proves little: an object and its first member share one, and a new object
    // may get that of a dead one. So the class and the current address have to match too.
    if (object && object->Class == &pClass && object->Address() == pAddress) {
        return true;
    }
    lua_pop(pState, 1);
    return false;
}

// Expects the userdata on top and leaves it there. The table holds its values weakly, so being
// remembered does not keep an object alive.
void Remember(lua_State* pState, void* pAddress) {
    lua_rawgetp(pState, LUA_REGISTRYINDEX, &sKnownObjects);
    lua_pushvalue(pState, -2);
    lua_rawsetp(pState, -2, pAddress);
    lua_pop(pState, 1);
}

ScriptObject* ObjectAt(lua_State* pState, int pIndex) {
    // Only our metatables, which scripts cannot reach, have this finalizer.
    if (lua_type(pState, pIndex) != LUA_TUSERDATA || luaL_getmetafield(pState, pIndex, "__gc") == LUA_TNIL) {
        return nullptr;
    }
    // Userdata of other origin, such as the Functions made by ScriptFunction::Push, has another
    // finalizer and gives null.
    const bool ours = lua_tocfunction(pState, -1) == DestroyObject;
    lua_pop(pState, 1);
    return ours ? static_cast<ScriptObject*>(lua_touserdata(pState, pIndex)) : nullptr;
}

// Walks from the object's own class up to pClass and adjusts the address at each step, since a
// base part may lie at another place within the object. Null when the value is no live object of
// ours or pClass is not among its bases.
void* ToObject(lua_State* pState, int pIndex, const ScriptClass& pClass) {
    ScriptObject* object = ObjectAt(pState, pIndex);
    void* address = object ? object->Address() : nullptr;
    for (const ScriptClass* known = address ? object->Class : nullptr; known; known = known->Base) {
        if (known == &pClass) {
            return address;
        }
        address = known->ToBase ? known->ToBase(address) : nullptr;
    }
    return nullptr;
}

}  // namespace ScriptStack

// Accepts an object, giving its class, or a class table as AddClass makes it. A dead object gives
// no class.
ScriptType ScriptValue<ScriptType>::Read(lua_State* pState, int pIndex) {
    ScriptType type;
    type.mState = pState;
    if (ScriptObject* object = ScriptStack::ObjectAt(pState, pIndex)) {
        type.mClass = object->Address() ? object->Class : nullptr;
    } else if (lua_istable(pState, pIndex) && luaL_getmetafield(pState, pIndex, sClassField) != LUA_TNIL) {
        // Scripts can copy such a value, but not make one.
        type.mClass = lua_islightuserdata(pState, -1) ? static_cast<ScriptClass*>(lua_touserdata(pState, -1)) : nullptr;
        lua_pop(pState, 1);
    }
    return type;
}

std::string ScriptType::Name() const {
    return mClass ? NameOfClass(mState, *mClass) : "";
}

// A class counts as its own base. An empty type on either side gives false, because the walk then
// ends at null.
bool ScriptType::IsA(const ScriptType& pBase) const {
    const ScriptClass* own = mClass;
    while (own && own != pBase.mClass) {
        own = own->Base;
    }
    return own;
}

// Without an interpreter, or for a class that scripts do not know, own stays empty and the answer
// is false.
bool ScriptType::IsBaseOf(const std::type_info& pClass) const {
    ScriptType own;
    own.mClass = mState ? ScriptStack::FindClass(mState, pClass) : nullptr;
    return own.IsA(*this);
}

// Pushes a closure of Dispatch whose upvalue owns the function. Further functions can be added to
// its Ways through FunctionsOnTop.
void ScriptFunction::Push(lua_State* pState, std::unique_ptr<ScriptFunction> pFunction, std::string pName) {
    auto* functions = static_cast<Functions*>(lua_newuserdatauv(pState, sizeof(Functions), 0));
    // Built before the metatable is set, so the finalizer cannot meet unbuilt memory.
    new (functions) Functions{std::move(pName), {}};
    functions->Ways.push_back(std::move(pFunction));
    lua_createtable(pState, 0, 1);
    lua_pushcfunction(pState, [](lua_State* pOwn) {
        // Lua frees just the block, so the name and the functions have to be destroyed by hand.
        static_cast<Functions*>(lua_touserdata(pOwn, 1))->~Functions();
        return 0;
    });
    lua_setfield(pState, -2, "__gc");
    lua_setmetatable(pState, -2);
    lua_pushcclosure(pState, Dispatch, 1);
}

// ---- References

struct ScriptRef::Kept {
    // Keeps the Interpreter struct alive, not the Lua state; DroppedMutex and Dropped therefore
    // still exist when a reference outlives its Script.
    std::shared_ptr<Interpreter> Owner;
    int Reference;

    // May run on any thread, so it just notes the slot. FreeDropped gives it back at the next
    // Take, Collect or CollectStep.
    ~Kept() {
        std::lock_guard lock(Owner->DroppedMutex);
        Owner->Dropped.push_back(Reference);
    }
};

// Takes the value on top off the stack and holds it in the registry. Nil gives an empty reference
// and uses no slot.
ScriptRef ScriptRef::Take(lua_State* pState) {
    ScriptRef taken;
    if (lua_isnil(pState, -1)) {
        lua_pop(pState, 1);
        return taken;
    }
    const std::shared_ptr<Interpreter>& owner = Interpreter::Of(pState);
    // Done first, so that luaL_ref can use the released slots again.
    owner->FreeDropped(pState);
    taken.mKept.reset(new Kept{owner, luaL_ref(pState, LUA_REGISTRYINDEX)});
    return taken;
}

ScriptRef::operator bool() const {
    return mKept && mKept->Owner->State;
}

// Copies of one reference share mKept and are equal, as are two empty ones. References taken
// separately are equal when they lead to the same table or function. Numbers and booleans have no
// identity, so two separate references to 5 differ.
bool ScriptRef::operator==(const ScriptRef& pOther) const {
    return mKept == pOther.mKept || (*this && pOther && Identity() && Identity() == pOther.Identity());
}

const void* ScriptRef::Identity() const {
    if (!*this) {
        return nullptr;
    }
    lua_State* state = mKept->Owner->State;
    Push(state);
    const void* identity = lua_topointer(state, -1);
    lua_pop(state, 1);
    return identity;
}

// pState may be a coroutine but must belong to the same interpreter, because the slot number means
// something in that registry alone.
void ScriptRef::Push(lua_State* pState) const {
    if (*this) {
        lua_rawgeti(pState, LUA_REGISTRYINDEX, mKept->Reference);
    } else {
        lua_pushnil(pState);
    }
}

// Leaves the function on the stack. The caller pushes the arguments and then calls FinishCall;
// null means that there is nothing to call.
lua_State* ScriptRef::BeginCall() const {
    if (!*this) {
        return nullptr;
    }
    lua_State* state = mKept->Owner->State;
    // lua_checkstack returns false at the stack's limit instead of raising a Lua error, which no
    // protected call might catch here.
    if (!lua_checkstack(state, 32)) {
        throw ScriptError("scripts and the game call each other without end");
    }
    Push(state);
    return state;
}

// The results stay on the stack for the caller to read and pop.
void ScriptRef::FinishCall(lua_State* pState, int pArgs, int pResults) {
    ProtectedCall(pState, pArgs, pResults);
}

void ScriptRef::LogError(const std::exception& pError) {
    Log::Error(pError.what());
}

// Follows a path such as "Door.Lock.Key" table by table. Success leaves the last value on top,
// which may be nil; null means that the reference is empty or something on the way was no table,
// and the stack is as before.
lua_State* ScriptRef::PushField(std::string_view pPath) const {
    if (!*this) {
        return nullptr;
    }
    lua_State* state = mKept->Owner->State;
    Push(state);
    while (lua_istable(state, -1)) {
        const size_t dot = pPath.find('.');
        // For the last word dot is npos, and substr gives all that is left.
        lua_getfield(state, -1, std::string(pPath.substr(0, dot)).c_str());
        lua_remove(state, -2);
        if (dot == std::string_view::npos) {
            return state;
        }
        pPath.remove_prefix(dot + 1);
    }
    lua_pop(state, 1);
    return nullptr;
}

// A last value of nil ends as an empty reference too, through Take.
ScriptRef ScriptRef::Find(std::string_view pPath) const {
    lua_State* state = PushField(pPath);
    return state ? Take(state) : ScriptRef();
}

// Leaves the table and the key on the stack; the caller pushes the value and calls FinishSet.
lua_State* ScriptRef::BeginSet(std::string_view pKey) const {
    if (!*this) {
        return nullptr;
    }
    lua_State* state = mKept->Owner->State;
    Push(state);
    ScriptStack::Push(state, pKey);
    return state;
}

void ScriptRef::FinishSet(lua_State* pState) {
    // The table lies below key and value, at -3. Set raw, so no __newindex is called.
    lua_rawset(pState, -3);
    lua_pop(pState, 1);
}

// Empties the table in place, so that whoever else holds it sees the new content. The caller then
// pushes the table to copy from and calls FinishAssign.
lua_State* ScriptRef::BeginAssign() const {
    if (!*this) {
        return nullptr;
    }
    lua_State* state = mKept->Owner->State;
    Push(state);
    // Lua allows existing fields to be cleared during a walk with lua_next. At the rawset the
    // stack holds table, key, key, nil, so the table is at -4.
    for (lua_pushnil(state); lua_next(state, -2);) {
        lua_pop(state, 1);
        lua_pushvalue(state, -1);  // the key leads on
        lua_pushnil(state);
        lua_rawset(state, -4);
    }
    return state;
}

// Expects the target with the source above it. The key is copied because rawset uses one up and
// lua_next needs the other; with target, source, key, key, value the target is at -5.
void ScriptRef::FinishAssign(lua_State* pState) {
    for (lua_pushnil(pState); lua_next(pState, -2);) {
        lua_pushvalue(pState, -2);
        lua_insert(pState, -2);
        lua_rawset(pState, -5);
    }
    lua_pop(pState, 2);
}

ScriptRef ScriptValue<ScriptRef>::Read(lua_State* pState, int pIndex) {
    // Take removes what it reads, so it gets a copy and the value at pIndex stays.
    lua_pushvalue(pState, pIndex);
    return ScriptRef::Take(pState);
}

// ---- The interpreter

Script::Script() : mState(luaL_newstate()) {
    if (!mState) {
        throw std::bad_alloc();
    }
    // On the heap, since the extra space has room for one plain pointer; the destructor deletes
    // it. It must be in place before anything calls Interpreter::Of.
    auto* interpreter = new std::shared_ptr<Interpreter>(std::make_shared<Interpreter>());
    (*interpreter)->State = mState;
    *static_cast<std::shared_ptr<Interpreter>**>(lua_getextraspace(mState)) = interpreter;

    FieldTypes<bool, int8_t, int16_t, int32_t, int64_t, uint8_t, uint16_t, uint32_t, uint64_t, float, double,
               std::string>();
    // A step of collecting falls into any frame that allocates. At the usual speed of 100 it takes 2 ms; at this one the
    // same work is spread over more steps, for hardly any more memory.
    constexpr int AsUsual = 0, Speed = 25;
    lua_gc(mState, LUA_GCINC, AsUsual, Speed, AsUsual);
    luaL_openlibs(mState);
    // After luaL_openlibs, whose functions it wraps, and before KeepWhatIsSafe, which carries the
    // new os.time into the reduced table.
    ShareClockAndChance(mState);
    // Modules come from the loader alone, not from files or libraries that happen to lie somewhere.
    lua_getglobal(mState, "package");
    lua_getfield(mState, -1, "searchers");
    lua_pushcfunction(mState, LoadModule);
    // Place 1 stays Lua's own searcher for package.preload, which finds "rapidjson" below; place
    // 2, the one for Lua files, becomes the loader.
    lua_rawseti(mState, -2, 2);
    // From the end, so that the list has no hole at any time.
    for (int other : {4, 3}) {
        lua_pushnil(mState);
        lua_rawseti(mState, -2, other);
    }
    lua_pop(mState, 1);
    lua_getfield(mState, -1, "preload");
    lua_pushcfunction(mState, OpenScriptJson);
    lua_setfield(mState, -2, "rapidjson");
    lua_pop(mState, 2);
    // Comes last, as it takes away the searchers and preload that were just set up. `require` goes
    // on using them, because it keeps the original package table as its upvalue.
    Run(KeepWhatIsSafe, "libraries");

    // The table behind PushKnown and Remember. Mode "v" makes its values weak, so an entry
    // disappears once scripts have let go of the object.
    lua_newtable(mState);
    lua_createtable(mState, 0, 1);
    lua_pushliteral(mState, "v");
    lua_setfield(mState, -2, "__mode");
    lua_setmetatable(mState, -2);
    lua_rawsetp(mState, LUA_REGISTRYINDEX, &sKnownObjects);
}

Script::~Script() {
    // Fetched before closing, because the extra space goes with the state.
    std::shared_ptr<Interpreter>* interpreter = &Interpreter::Of(mState);
    // Finalizers still find the interpreter, kept references no longer.
    lua_close(std::exchange((*interpreter)->State, nullptr));
    // Drops this share alone; the Interpreter itself lives on while any ScriptRef holds it.
    delete interpreter;
}

// A syntax error and an error while running both arrive as ScriptError, and the chunk's results
// are dropped.
void Script::Run(std::string_view pText, const std::string& pName) {
    if (luaL_loadbufferx(mState, pText.data(), pText.size(), ("@" + pName).c_str(), "t") != LUA_OK) {
        const std::string message = lua_tostring(mState, -1);
        lua_pop(mState, 1);
        throw ScriptError(message);
    }
    ProtectedCall(mState, 0, 0);
}

void Script::SetLoader(std::function<std::optional<std::string>(const std::string&)> pLoader) {
    Interpreter::Of(mState)->Loader = std::move(pLoader);
}

ScriptRef Script::Globals() {
    lua_pushglobaltable(mState);
    return ScriptRef::Take(mState);
}

ScriptRef Script::NewTable() {
    lua_newtable(mState);
    return ScriptRef::Take(mState);
}

// Keys missing in pTable are looked up in pFrom. The new metatable replaces any that pTable had.
void Script::Inherit(const ScriptRef& pTable, const ScriptRef& pFrom) {
    pTable.Push(mState);
    lua_createtable(mState, 0, 1);
    pFrom.Push(mState);
    lua_setfield(mState, -2, "__index");
    lua_setmetatable(mState, -2);
    lua_pop(mState, 1);
}

// A second function under the same path joins the first as another way to call it. Anything else
// found there is replaced.
void Script::Add(std::string_view pPath, std::unique_ptr<ScriptFunction> pFunction) {
    const std::string name(PushParent(mState, pPath));
    lua_getfield(mState, -1, name.c_str());
    if (Functions* functions = FunctionsOnTop(mState)) {
        functions->Ways.push_back(std::move(pFunction));
        lua_pop(mState, 2);
        return;
    }
    lua_pop(mState, 1);
    ScriptFunction::Push(mState, std::move(pFunction), std::string(pPath));
    lua_setfield(mState, -2, name.c_str());
    lua_pop(mState, 1);
}

// The parent table gets a metatable whose "variables" table maps names to functions. GetVariable
// and SetVariable share that table as upvalue, so variables added later need no new closures.
void Script::AddVariable(std::string_view pPath, std::unique_ptr<ScriptFunction> pGet,
                         std::unique_ptr<ScriptFunction> pSet) {
    const std::string name(PushParent(mState, pPath));
    // A metatable that is already there, perhaps from Inherit, is extended and not replaced.
    if (!lua_getmetatable(mState, -1)) {
        lua_newtable(mState);
        lua_pushvalue(mState, -1);
        lua_setmetatable(mState, -3);
    }
    if (lua_getfield(mState, -1, "variables") == LUA_TNIL) {
        lua_pop(mState, 1);
        lua_newtable(mState);
        for (const auto& [event, function] : {std::pair("__index", &GetVariable), {"__newindex", &SetVariable}}) {
            lua_pushvalue(mState, -1);
            lua_pushcclosure(mState, function, 1);
            lua_setfield(mState, -3, event);
        }
        lua_pushvalue(mState, -1);
        lua_setfield(mState, -3, "variables");
    }
    ScriptFunction::Push(mState, std::move(pGet), std::string(pPath));
    // Getter and setter are two ways of one function, told apart by their arguments: GetVariable
    // calls it with none, SetVariable with one. Choose asks each of them, so pSet must not be
    // null.
    FunctionsOnTop(mState)->Ways.push_back(std::move(pSet));
    lua_setfield(mState, -2, name.c_str());
    // The parent, its metatable and the table of variables.
    lua_pop(mState, 3);
}

// Takes the value from the top of the stack.
void Script::SetGlobal(std::string_view pPath) {
    const std::string name(PushParent(mState, pPath));
    // PushParent has put the table above the value; lua_setfield needs it below.
    lua_insert(mState, -2);
    lua_setfield(mState, -2, name.c_str());
    lua_pop(mState, 1);
}

// Makes two things: the table that scripts see under the path, and the metatable for the objects,
// which goes to the registry. A second call for the same class starts with new member tables.
void Script::AddClass(std::string_view pPath, const ScriptClass& pClass) {
    Interpreter::Of(mState)->Classes[pClass.Type] = &pClass;
    const std::string name(pPath);

    // The class itself: a table that is called to make an object.
    lua_newtable(mState);
    lua_createtable(mState, 0, 1);
    lua_pushcfunction(mState, [](lua_State* pState) {
        // Looked up at each call, so "New" may be added after the class.
        if (lua_getfield(pState, 1, "New") == LUA_TNIL) {
            return luaL_error(pState, "scripts cannot make objects of this class");
        }
        // "New" takes the place of the class table, which Lua passes as first argument, so the
        // script's own arguments follow it directly.
        lua_replace(pState, 1);
        lua_call(pState, lua_gettop(pState) - 1, 1);
        return 1;
    });
    lua_setfield(mState, -2, "__call");
    lua_pushlightuserdata(mState, const_cast<ScriptClass*>(&pClass));
    lua_setfield(mState, -2, sClassField);
    lua_setmetatable(mState, -2);
    SetGlobal(pPath);

    // Its objects. They begin with all members of the base.
    lua_newtable(mState);
    const int meta = lua_gettop(mState);
    for (const char* members : sMemberTables) {
        lua_newtable(mState);
        // Copying saves a walk up the bases at each access, but what the base gains later does not
        // arrive here. A base that is not registered yet contributes nothing.
        if (pClass.Base && lua_rawgetp(mState, LUA_REGISTRYINDEX, pClass.Base) == LUA_TTABLE) {
            lua_getfield(mState, -1, members);
            lua_pushnil(mState);
            while (lua_next(mState, -2)) {
                // lua_rawset uses up a key and a value, and lua_next needs the key once more.
                lua_pushvalue(mState, -2);
                lua_insert(mState, -2);
                lua_rawset(mState, meta + 1);
            }
            lua_pop(mState, 1);
        }
        lua_settop(mState, meta + 1);
        lua_setfield(mState, meta, members);
    }
    // The closures hold the tables themselves, so members that AddMember puts in later are found
    // without further work.
    lua_getfield(mState, meta, "methods");
    lua_getfield(mState, meta, "getters");
    lua_pushstring(mState, name.c_str());
    lua_pushcclosure(mState, GetMember, 3);
    lua_setfield(mState, meta, "__index");
    lua_getfield(mState, meta, "setters");
    lua_pushstring(mState, name.c_str());
    lua_pushcclosure(mState, SetMember, 2);
    lua_setfield(mState, meta, "__newindex");
    // Besides destroying the object, this function is the mark by which ObjectAt knows our
    // userdata.
    lua_pushcfunction(mState, DestroyObject);
    lua_setfield(mState, meta, "__gc");
    lua_pushcfunction(mState, SameObject);
    lua_setfield(mState, meta, "__eq");
    lua_pushstring(mState, name.c_str());
    lua_setfield(mState, meta, "__name");
    // Makes getmetatable return false and setmetatable fail in scripts; the C functions used here
    // do not look at it.
    lua_pushboolean(mState, false);
    lua_setfield(mState, meta, "__metatable");
    lua_rawsetp(mState, LUA_REGISTRYINDEX, &pClass);
}

// Three cases: a new name gets a new function; a name that this class already has gains another
// way; a name inherited from the base is replaced, which leaves the base's own function unchanged.
void Script::AddMember(const ScriptClass& pClass, Member pKind, const char* pName,
                       std::unique_ptr<ScriptFunction> pFunction) {
    const int top = lua_gettop(mState);
    const char* members = sMemberTables[static_cast<int>(pKind)];
    lua_rawgetp(mState, LUA_REGISTRYINDEX, &pClass);
    lua_getfield(mState, -1, members);
    lua_getfield(mState, -1, pName);
    Functions* functions = FunctionsOnTop(mState);
    if (functions && pClass.Base && lua_rawgetp(mState, LUA_REGISTRYINDEX, pClass.Base) == LUA_TTABLE) {
        lua_getfield(mState, -1, members);
        lua_getfield(mState, -1, pName);
        // AddClass copied the closures and not the Functions behind them, so the same pointer in
        // both tables means that the member was inherited.
        if (FunctionsOnTop(mState) == functions) {
            functions = nullptr;  // the base's own, which this class replaces
        }
        lua_pop(mState, 2);
    }
    if (functions) {
        functions->Ways.push_back(std::move(pFunction));
    } else {
        // Fetched again, because the stack above top differs with the path taken; lua_settop
        // clears it all at the end.
        lua_rawgetp(mState, LUA_REGISTRYINDEX, &pClass);
        lua_getfield(mState, -1, members);
        ScriptFunction::Push(mState, std::move(pFunction), NameOfClass(mState, pClass) + "." + pName);
        lua_setfield(mState, -2, pName);
    }
    lua_settop(mState, top);
}

void Script::AddFieldType(const std::type_info& pType, const ScriptFieldAccess& pAccess) {
    // emplace keeps the first access for a type. Elements of an unordered_map stay in place when
    // it grows, so FieldFunction may keep a pointer to one.
    Interpreter::Of(mState)->FieldTypes.emplace(pType, pAccess);
}

namespace {

/// Reads or sets what lies so far behind the beginning of an object.
struct FieldFunction : ScriptFunction {
    // The class that declares the field; Offset counts from the beginning of its part of the
    // object.
    const ScriptClass& Class;
    std::string Name;  // for messages
    std::ptrdiff_t Offset;
    const std::type_info& Type;
    bool Sets;
    mutable const ScriptFieldAccess* Access =
        nullptr;  // a class may be known to scripts only after those who refer to it

    FieldFunction(const ScriptClass& pClass, std::string pName, std::ptrdiff_t pOffset, const std::type_info& pType,
                  bool pSets)
        : Class(pClass), Name(std::move(pName)), Offset(pOffset), Type(pType), Sets(pSets) {}

    // Accepts anything, so that Call makes the checks itself and its message can name the field.
    bool Accepts(lua_State*, int) const override { return true; }
    std::vector<const std::type_info*> Takes() const override { return {&Class.Type, &Type}; }
    int Call(lua_State* pState) const override {
        // Also takes objects of derived classes: ToObject returns the address of their Class part,
        // from which Offset is right.
        char* object = static_cast<char*>(ScriptStack::ToObject(pState, 1, Class));
        if (!object) {
            throw ScriptError(Name + " is no field of " + Describe(pState, 1));
        }
        if (!Access) {
            const auto& types = Interpreter::Of(pState)->FieldTypes;
            const auto type = types.find(Type);
            if (type == types.end()) {
                throw ScriptError(Name + " is of a type that scripts do not know");
            }
            // Looked up at the first use and then kept.
            Access = &type->second;
        }
        if (!Sets) {
            Access->Push(pState, object + Offset);
            return 1;
        }
        if (!Access->Is(pState, 2)) {
            throw ScriptError(Name + " does not take " + Describe(pState, 2) + ", but " + NameOfType(pState, Type));
        }
        Access->Set(pState, 2, object + Offset);
        return 0;
    }
};

}  // namespace

// pSample is an object of the class, and each described field gives its address within it. A field
// at 1016 in a sample of 64 bytes at 1000 has offset 16; one at 5000 has 4000 and is left out.
void Script::AddFields(const ScriptClass& pClass, const std::string& pPath, void* pSample, size_t pSize,
                       const std::vector<DescribedField>& pFields) {
    const std::vector<DescribedField> ofBase =
        pClass.FieldsOfBase ? pClass.FieldsOfBase(pSample) : std::vector<DescribedField>();
    for (const DescribedField& field : pFields) {
        const std::ptrdiff_t offset = field.Address - static_cast<char*>(pSample);
        const bool isWithin = offset >= 0 && static_cast<size_t>(offset) < pSize;  // not something that it refers to
        // The base's fields arrived with the copied members. A name already registered is kept, so
        // members written by hand must be added before this call to take precedence.
        if (!isWithin || std::ranges::find(ofBase, field.Address, &DescribedField::Address) != ofBase.end() ||
            HasMember(pClass, field.Name)) {
            continue;
        }
        for (const Member kind : {Member::Get, Member::Set}) {
            AddMember(pClass, kind, field.Name.c_str(),
                      std::make_unique<FieldFunction>(pClass, pPath + "." + field.Name, offset, *field.Type,
                                                      kind == Member::Set));
        }
    }
}

// Looks in all three tables, and as they include copies from the base, inherited members count.
bool Script::HasMember(const ScriptClass& pClass, const std::string& pName) const {
    const int top = lua_gettop(mState);
    lua_rawgetp(mState, LUA_REGISTRYINDEX, &pClass);
    bool has = false;
    for (const char* members : sMemberTables) {
        lua_getfield(mState, top + 1, members);
        // has stands last, so the lookup runs in each round; lua_settop then clears whatever the
        // rounds left.
        has = lua_getfield(mState, -1, pName.c_str()) != LUA_TNIL || has;
    }
    lua_settop(mState, top);
    return has;
}

void Script::Collect() {
    // First, so that what the dropped references held can go in this same collection.
    Interpreter::Of(mState)->FreeDropped(mState);
    lua_gc(mState, LUA_GCCOLLECT);
}

void Script::CollectStep() {
    Interpreter::Of(mState)->FreeDropped(mState);
    // With 0 Lua does a single basic step.
    lua_gc(mState, LUA_GCSTEP, 0);
}

size_t Script::MemoryKb() const {
    return static_cast<size_t>(lua_gc(mState, LUA_GCCOUNT));
}

}  // namespace Engine

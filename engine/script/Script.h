#pragma once

#include "engine/core/AtEnd.h"
#include "engine/core/Data.h"
#include "engine/core/Signal.h"
#include "engine/script/ScriptFunction.h"
#include "engine/script/ScriptValue.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// A script's value kept in C++: mostly a function or a table. It may outlive the interpreter; calls then do nothing,
/// and everything reads as missing. Copies refer to the same value.
class ScriptRef {
public:
    ScriptRef() = default;
    /// Takes the value off the top of the stack.
    static ScriptRef Take(lua_State* pState);

    explicit operator bool() const;  ///< there is a value and it can be reached
    bool operator==(const ScriptRef& pOther) const;
    /// An address that tells functions and tables apart, for as long as they live.
    const void* Identity() const;

    /// Throws ScriptError when it fails or answers something else.
    template <class Result = void, class... Args>
    Result Call(const Args&... pArgs) const {
        lua_State* state = BeginCall();
        if (!state) {
            if constexpr (std::is_void_v<Result>) {
                return;
            } else {
                return Result{};
            }
        }
        (ScriptValueOf<Args>::Push(state, pArgs), ...);
        FinishCall(state, sizeof...(Args), std::is_void_v<Result> ? 0 : 1);
        if constexpr (!std::is_void_v<Result>) {
            std::optional<Result> result = TakeTop<Result>(state);
            return result ? std::move(*result)
                          : throw ScriptError("the function has answered with a value of another type");
        }
    }
    /// Logs what Call would throw, and then answers like a missing function. For calls that nobody waits for.
    template <class Result = void, class... Args>
    Result Send(const Args&... pArgs) const {
        try {
            return Call<Result>(pArgs...);
        } catch (const std::exception& error) {
            LogError(error);
        }
        return Result();
    }

    /// A field of a table, also by a path with dots; none when it is missing or something else. Throws ScriptError when
    /// it is a list or map with something else in it.
    template <class T>
    std::optional<T> Get(std::string_view pPath) const {
        lua_State* state = PushField(pPath);
        return state ? TakeTop<T>(state) : std::nullopt;
    }
    /// An empty one when the field is missing.
    ScriptRef Find(std::string_view pPath) const;
    template <class T>
    void Set(std::string_view pKey, const T& pValue) const {
        if (lua_State* state = BeginSet(pKey)) {
            ScriptValueOf<T>::Push(state, pValue);
            FinishSet(state);
        }
    }

    /// Gives a table the content of a map or list in place of its own; whoever has it sees that.
    template <class T>
    void Assign(const T& pTable) const {
        if (lua_State* state = BeginAssign()) {
            ScriptValueOf<T>::Push(state, pTable);
            FinishAssign(state);
        }
    }

    /// Puts the value on top of the stack, nil when it cannot be reached.
    void Push(lua_State* pState) const;

private:
    friend class Script;
    struct Kept;

    /// The value on top of the stack, which is taken off whatever happens; none when it is no T.
    template <class T>
    static std::optional<T> TakeTop(lua_State* pState) {
        const AtEnd clean([&, top = ScriptStack::Top(pState) - 1] { ScriptStack::SetTop(pState, top); });
        return ScriptValueOf<T>::Is(pState, -1) ? std::optional<T>(ScriptValueOf<T>::Read(pState, -1)) : std::nullopt;
    }

    lua_State* BeginCall() const;
    static void FinishCall(lua_State* pState, int pArgs, int pResults);
    static void LogError(const std::exception& pError);
    lua_State* PushField(std::string_view pPath) const;
    lua_State* BeginSet(std::string_view pKey) const;
    static void FinishSet(lua_State* pState);
    lua_State* BeginAssign() const;
    static void FinishAssign(lua_State* pState);

    std::shared_ptr<const Kept> mKept;
};

template <class T>
class ScriptClassBinder;
class ScriptTable;

/// How a field of some type goes to scripts and comes back.
struct ScriptFieldAccess {
    void (*Push)(lua_State* pState, const void* pField);
    bool (*Is)(lua_State* pState, int pIndex);
    void (*Set)(lua_State* pState, int pIndex, void* pField);
};

/// One interpreter with the classes and functions that scripts may use.
///
///     Script script;
///     script.Class<Door>("Door").Constructor<int>().Method("Open", &Door::Open).Field("Width", &Door::Width);
///     script.Function("Game.Quit", &Quit);
///     script.Run("local door = Door(3) door:Open()", "start");
///     int lives = script.Globals().Find("Player.Lives").Call<int>();
class Script {
public:
    Script();
    ~Script();
    Script(const Script&) = delete;
    Script& operator=(const Script&) = delete;

    /// Runs a text. Throws ScriptError; the name stands in its message.
    void Run(std::string_view pText, const std::string& pName);
    /// Where `require` gets its texts, by module name; there is no other source.
    void SetLoader(std::function<std::optional<std::string>(const std::string& pModule)> pLoader);

    ScriptRef Globals();
    ScriptRef NewTable();
    /// Looks missing keys of the table up in another one.
    void Inherit(const ScriptRef& pTable, const ScriptRef& pFrom);

    /// Functions of one name are told apart by their arguments. A path with dots makes the tables on its way.
    template <class F>
    void Function(std::string_view pPath, F pFunction) {
        Add(pPath, ScriptFunction::Of(std::move(pFunction)));
    }
    /// Takes several functions of one table. A method is called on the only instance of its class, Sounds::Instance():
    ///
    ///     script.Table("Sounds").Function("Play", &Sounds::Play).Function("Names", [] { return NamesOf<Sound>(); });
    ScriptTable Table(std::string_view pPath);
    template <class T>
    void Constant(std::string_view pPath, const T& pValue) {
        ScriptValueOf<T>::Push(mState, pValue);
        SetGlobal(pPath);
    }
    /// A variable that scripts read and set, as in Game.Speed = 2. pValue must outlive the scripts.
    template <class T>
    void Variable(std::string_view pPath, T& pValue) {
        AddVariable(pPath, ScriptFunction::Of([&pValue] { return pValue; }),
                    ScriptFunction::Of([&pValue](T pNew) { pValue = std::move(pNew); }));
    }
    /// Lets scripts reach fields of these types, and of lists of them, with ScriptClassBinder::Fields(). Simple types,
    /// references to classes and records that describe themselves are known already.
    template <class... T>
    void FieldTypes() {
        (AddFieldType<T>(), ...);
        (AddFieldType<std::vector<T>>(), ...);
    }
    /// Register a class after its base.
    template <class T>
    ScriptClassBinder<T> Class(std::string_view pPath);
    template <class T, class Base>
    ScriptClassBinder<T> Class(std::string_view pPath);

    /// Frees what nobody uses; a step of it takes little time.
    void Collect();
    void CollectStep();
    size_t MemoryKb() const;

private:
    template <class T>
    friend class ScriptClassBinder;
    friend class ScriptRef;

    enum class Member { Method, Get, Set };

    template <class T>
    void AddFieldType() {
        AddFieldType(typeid(T), {[](lua_State* pState, const void* pField) {
                                     ScriptValueOf<T>::Push(pState, *static_cast<const T*>(pField));
                                 },
                                 [](lua_State* pState, int pIndex) { return ScriptValueOf<T>::Is(pState, pIndex); },
                                 [](lua_State* pState, int pIndex, void* pField) {
                                     *static_cast<T*>(pField) = ScriptValueOf<T>::Read(pState, pIndex);
                                 }});
    }
    void AddFieldType(const std::type_info& pType, const ScriptFieldAccess& pAccess);
    template <class T>
    void AddFieldTypesOf();
    void AddFields(const ScriptClass& pClass, const std::string& pPath, void* pSample, size_t pSize,
                   const std::vector<DescribedField>& pFields);
    bool HasMember(const ScriptClass& pClass, const std::string& pName) const;

    void Add(std::string_view pPath, std::unique_ptr<ScriptFunction> pFunction);
    void AddVariable(std::string_view pPath, std::unique_ptr<ScriptFunction> pGet,
                     std::unique_ptr<ScriptFunction> pSet);
    void SetGlobal(std::string_view pPath);
    void AddClass(std::string_view pPath, const ScriptClass& pClass);
    void AddMember(const ScriptClass& pClass, Member pKind, const char* pName,
                   std::unique_ptr<ScriptFunction> pFunction);

    lua_State* mState;
};

/// Registers the members of a class; see Script.
template <class T>
class ScriptClassBinder {
public:
    ScriptClassBinder(Script& pScript, std::string_view pPath) : mScript(pScript), mPath(pPath) {}

    /// Scripts call the class to make an object of their own.
    template <class... Args>
    ScriptClassBinder& Constructor() {
        return Function("New", [](Args... pArgs) { return T{std::forward<Args>(pArgs)...}; });
    }
    /// A function that is called without an object: Class.Name(…).
    template <class F>
    ScriptClassBinder& Function(std::string_view pName, F pFunction) {
        mScript.Function(InClass(pName), std::move(pFunction));
        return *this;
    }
    template <class V>
    ScriptClassBinder& Constant(std::string_view pName, const V& pValue) {
        mScript.Constant(InClass(pName), pValue);
        return *this;
    }
    /// A function that is called with an object: object:Name(…). It may also take the object first.
    template <class F>
    ScriptClassBinder& Method(const char* pName, F pMethod) {
        return Add(Script::Member::Method, pName, std::move(pMethod));
    }
    /// object.Name, read and written. Fields that are objects are read as copies.
    template <class V, class C>
    ScriptClassBinder& Field(const char* pName, V C::*pField) {
        ReadOnly(pName, pField);
        return Add(Script::Member::Set, pName, [pField](T& pObject, V pValue) { pObject.*pField = std::move(pValue); });
    }
    template <class V, class C>
    ScriptClassBinder& ReadOnly(const char* pName, V C::*pField) {
        return Add(Script::Member::Get, pName, [pField](T& pObject) { return pObject.*pField; });
    }
    template <class Get>
    ScriptClassBinder& Property(const char* pName, Get pGet) {
        return Add(Script::Member::Get, pName, std::move(pGet));
    }
    template <class Get, class Set>
    ScriptClassBinder& Property(const char* pName, Get pGet, Set pSet) {
        Property(pName, std::move(pGet));
        return Add(Script::Member::Set, pName, std::move(pSet));
    }

    /// A signal: object:Name(function) adds a listener and answers with its number, which removes it in the same way.
    template <class C, class... Args>
    ScriptClassBinder& Event(const char* pName, Signal<Args...> C::*pSignal) {
        Method(pName, [pSignal](T& pObject, int pListener) { (pObject.*pSignal).Remove(pListener); });
        return Method(pName, [pSignal](T& pObject, std::function<void(std::decay_t<Args>...)> pListener) {
            return (pObject.*pSignal).Add(std::move(pListener));
        });
    }
    /// All that its Describe names and scripts cannot reach yet, by the same names; what its base describes is up to
    /// the base. It comes last: fields with consequences have been bound with their setters before. Enumerations are
    /// numbers, lists and records copies.
    ScriptClassBinder& Fields() {
        const auto sample = std::make_unique<T>();
        mScript.AddFields(ScriptClass::Of<T>(), mPath, sample.get(), sizeof(T), Engine::Fields::Of(*sample));
        return *this;
    }

private:
    std::string InClass(std::string_view pName) const { return (mPath + ".").append(pName); }
    template <class F>
    ScriptClassBinder& Add(Script::Member pKind, const char* pName, F pFunction) {
        mScript.AddMember(ScriptClass::Of<T>(), pKind, pName, ScriptFunction::Of<T>(std::move(pFunction)));
        return *this;
    }

    Script& mScript;
    std::string mPath;
};

/// Registers functions of one table; see Script.
class ScriptTable {
public:
    ScriptTable(Script& pScript, std::string_view pPath) : mScript(pScript), mPath(pPath) {}

    template <class F>
    const ScriptTable& Function(std::string_view pName, F pFunction) const {
        mScript.Function((mPath + ".").append(pName), std::move(pFunction));
        return *this;
    }
    template <class Class, class Result, class... Args>
    const ScriptTable& Function(std::string_view pName, Result (Class::*pMethod)(Args...)) const {
        return Function(pName, OfInstance<Class, Result, Args...>(pMethod));
    }
    template <class Class, class Result, class... Args>
    const ScriptTable& Function(std::string_view pName, Result (Class::*pMethod)(Args...) const) const {
        return Function(pName, OfInstance<Class, Result, Args...>(pMethod));
    }

private:
    template <class Class, class Result, class... Args, class Method>
    static auto OfInstance(Method pMethod) {
        return [pMethod](Args... pArgs) -> Result {
            return std::invoke(pMethod, Class::Instance(), std::forward<Args>(pArgs)...);
        };
    }

    Script& mScript;
    std::string mPath;
};
inline ScriptTable Script::Table(std::string_view pPath) {
    return {*this, pPath};
}

template <class T>
void Script::AddFieldTypesOf() {
    using Reference = typename ScriptHandle<T>::Type;
    if constexpr (!std::is_pointer_v<Reference>) {
        FieldTypes<Reference>();
    } else if constexpr (Described<T> && std::copyable<T>) {
        FieldTypes<std::shared_ptr<T>, T>();
    } else {
        FieldTypes<std::shared_ptr<T>>();
    }
}
template <class T>
ScriptClassBinder<T> Script::Class(std::string_view pPath) {
    AddFieldTypesOf<T>();
    AddClass(pPath, ScriptClass::Of<T>());
    return {*this, pPath};
}
template <class T, class Base>
ScriptClassBinder<T> Script::Class(std::string_view pPath) {
    static_assert(std::is_base_of_v<Base, T>);
    AddFieldTypesOf<T>();
    ScriptClass& known = ScriptClass::Of<T>();
    known.Base = &ScriptClass::Of<Base>();
    known.ToBase = [](void* pObject) -> void* { return static_cast<Base*>(static_cast<T*>(pObject)); };
    if constexpr (Described<Base> && !std::is_abstract_v<Base>) {  // an abstract one cannot offer its fields itself
        known.FieldsOfBase = [](void* pObject) { return Fields::Of<Base>(*static_cast<T*>(pObject)); };
    }
    AddClass(pPath, known);
    return {*this, pPath};
}

template <>
struct ScriptValue<ScriptRef> {
    static void Push(lua_State* pState, const ScriptRef& pValue) { pValue.Push(pState); }
    static bool Is(lua_State*, int) { return true; }
    static ScriptRef Read(lua_State* pState, int pIndex);
};

/// A script's function as a C++ one. Whoever calls it knows nothing of scripts, so what fails in it is only logged.
template <class Result, class... Args>
struct ScriptValue<std::function<Result(Args...)>> {
    static void Push(lua_State* pState, std::function<Result(Args...)> pValue) {
        pValue ? ScriptFunction::Push(pState, ScriptFunction::Of(std::move(pValue))) : ScriptStack::PushNil(pState);
    }
    static bool Is(lua_State* pState, int pIndex) {
        return ScriptStack::IsNil(pState, pIndex) || ScriptStack::KindAt(pState, pIndex) == ScriptStack::Kind::Function;
    }
    static std::function<Result(Args...)> Read(lua_State* pState, int pIndex) {
        if (ScriptStack::IsNil(pState, pIndex)) {
            return nullptr;
        }
        return [function = ScriptValue<ScriptRef>::Read(pState, pIndex)](Args... pArgs) {
            return function.template Send<Result>(pArgs...);
        };
    }
};

}  // namespace Engine

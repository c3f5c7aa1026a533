#pragma once

#include "engine/script/ScriptValue.h"

#include <functional>
#include <memory>
#include <utility>

namespace Engine {

/// A C++ function that scripts call: checks the arguments, converts them, and answers with its result.
class ScriptFunction {
public:
    virtual ~ScriptFunction() = default;

    /// Whether it takes these arguments.
    virtual bool Accepts(lua_State* pState, int pCount) const = 0;
    /// Pushes the result and tells how many values it has.
    virtual int Call(lua_State* pState) const = 0;

    /// The types of its arguments, for messages.
    virtual std::vector<const std::type_info*> Takes() const = 0;

    /// Puts it on top of the stack, as a function that owns it. Messages call it by the name.
    static void Push(lua_State* pState, std::unique_ptr<ScriptFunction> pFunction, std::string pName = "the function");

    /// Functions, function objects, and methods, which take their object first; of Owner when that is another class.
    template <class Owner = void, class F>
    static std::unique_ptr<ScriptFunction> Of(F pFunction) {
        return Wrap<Owner>(std::move(pFunction), &F::operator());
    }
    template <class Owner = void, class Result, class... Args>
    static std::unique_ptr<ScriptFunction> Of(Result (*pFunction)(Args...)) {
        return std::make_unique<Typed<Result (*)(Args...), Result, Args...>>(pFunction);
    }
    template <class Owner = void, class Class, class Result, class... Args>
    static std::unique_ptr<ScriptFunction> Of(Result (Class::*pMethod)(Args...)) {
        return OfMethod<std::conditional_t<std::is_void_v<Owner>, Class, Owner>&, Result, Args...>(pMethod);
    }
    template <class Owner = void, class Class, class Result, class... Args>
    static std::unique_ptr<ScriptFunction> Of(Result (Class::*pMethod)(Args...) const) {
        return OfMethod<const std::conditional_t<std::is_void_v<Owner>, Class, Owner>&, Result, Args...>(pMethod);
    }

private:
    template <class F, class Result, class... Args>
    class Typed;

    template <class Owner, class F, class Result, class... Args>
    static std::unique_ptr<ScriptFunction> Wrap(F pFunction, Result (F::*)(Args...) const) {
        return std::make_unique<Typed<F, Result, Args...>>(std::move(pFunction));
    }
    template <class Owner, class F, class Result, class... Args>
    static std::unique_ptr<ScriptFunction> Wrap(F pFunction, Result (F::*)(Args...)) {
        return std::make_unique<Typed<F, Result, Args...>>(std::move(pFunction));
    }
    template <class Object, class Result, class... Args, class Method>
    static std::unique_ptr<ScriptFunction> OfMethod(Method pMethod) {
        return Of([pMethod](Object pObject, Args... pArgs) -> Result {
            return (pObject.*pMethod)(std::forward<Args>(pArgs)...);
        });
    }
};

template <class F, class Result, class... Args>
class ScriptFunction::Typed final : public ScriptFunction {
public:
    explicit Typed(F pFunction) : mFunction(std::move(pFunction)) {}

    bool Accepts(lua_State* pState, int pCount) const override {
        return pCount <= static_cast<int>(sizeof...(Args)) && Accepts(pState, std::index_sequence_for<Args...>());
    }
    int Call(lua_State* pState) const override { return Call(pState, std::index_sequence_for<Args...>()); }
    std::vector<const std::type_info*> Takes() const override {
        return {&typeid(std::remove_pointer_t<std::remove_cvref_t<Args>>)...};
    }

private:
    template <size_t... Places>
    static bool Accepts([[maybe_unused]] lua_State* pState, std::index_sequence<Places...>) {
        return (ScriptValueOf<Args>::Is(pState, static_cast<int>(Places) + 1) && ...);
    }
    template <size_t... Places>
    int Call([[maybe_unused]] lua_State* pState, std::index_sequence<Places...>) const {
        if constexpr (std::is_void_v<Result>) {
            std::invoke(mFunction, ScriptValueOf<Args>::Read(pState, static_cast<int>(Places) + 1)...);
            return 0;
        } else {
            decltype(auto) result =
                std::invoke(mFunction, ScriptValueOf<Args>::Read(pState, static_cast<int>(Places) + 1)...);
            using Value = std::remove_reference_t<Result>;
            if constexpr (std::is_lvalue_reference_v<Result> && std::is_class_v<Value> && !std::is_const_v<Value>) {
                ScriptValue<Value*>::Push(pState, &result);  // a reference is the object itself, not a copy
            } else {
                ScriptValueOf<Result>::Push(pState, std::forward<Result>(result));
            }
            return 1;
        }
    }

    mutable F mFunction;
};

}  // namespace Engine

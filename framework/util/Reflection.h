#pragma once

#include "engine/core/Data.h"
#include "framework/Value.h"
#include "framework/util/TypeName.h"

/// Fields and types by their names, for tools that know nothing else of them.
namespace ZelFramework::Utility::RuntimeUtil {

/// Nothing when the object has no such field.
template <class Value, Engine::Described T>
std::optional<Value> GetMemberValue(const T& pObject, std::string_view pName) {
    const Engine::DataFile data = Engine::DataFile::Of(pObject);
    const std::optional<Engine::DataNode> member = data.Root().Find(pName);
    return member ? std::optional(member->As<Value>()) : std::nullopt;
}
/// Throws Engine::DataError when there is no such field, or none of this kind.
template <Engine::Described T, class Value>
void SetMemberValue(T& pObject, const std::string& pName, const Value& pValue) {
    const auto data = Engine::DataFile::Of(std::map<std::string, Value>{{pName, pValue}});
    Engine::Fields::Read(data.Root(), pObject);
}
/// A text is also taken for a number, or whatever the field holds, when it reads as one in a data file.
template <Engine::Described T>
void SetMemberValue(T& pObject, const std::string& pName, const std::string& pText) {
    const Engine::DataFile now = Engine::DataFile::Of(pObject);
    if (const auto member = now.Root().Find(pName); member && !member->IsText()) {
        const std::string value = Engine::DataFile(pText, pName).Text();  // one value, and nothing beside it
        const Engine::DataFile data("{\"" + pName + "\": " + value + "}", pName);
        Engine::Fields::Read(data.Root(), pObject);
    } else {
        SetMemberValue<T, std::string>(pObject, pName, pText);
    }
}

/// Calls methods by their names: those that were registered for the class, no others.
///
///     ClassMethods<Door>::Register("Open", &Door::Open);
///     ClassMethods<Door>::InvokeMethod(door, "Open", {30});
template <class T>
class ClassMethods {
public:
    using Arguments = std::vector<Value>;

    template <class Result, class... Args>
    static void Register(const std::string& pName, Result (T::*pMethod)(Args...)) {
        sMethods[pName] = [pMethod](T& pObject, const Arguments& pArguments) {
            if (pArguments.size() != sizeof...(Args)) {
                throw std::invalid_argument("the method takes another number of arguments");
            }
            [[maybe_unused]] auto next = pArguments.begin();
            std::tuple<std::remove_cvref_t<Args>...> arguments{(next++)->template As<std::remove_cvref_t<Args>>()...};
            const auto call = [&](auto&... pValues) { return (pObject.*pMethod)(pValues...); };
            if constexpr (std::is_void_v<Result>) {
                std::apply(call, arguments);
                return Value();
            } else {
                return Value(std::apply(call, arguments));
            }
        };
    }
    /// Throws when there is no such method, and for arguments that do not fit.
    static Value InvokeMethod(T& pObject, const std::string& pName, const Arguments& pArguments) {
        const auto found = sMethods.find(pName);
        return found == sMethods.end() ? throw std::invalid_argument("there is no method " + pName)
                                       : found->second(pObject, pArguments);
    }

private:
    static inline std::map<std::string, std::function<Value(T&, const Arguments&)>> sMethods;
};

/// Makes objects by the full names of their types: of those that were registered for their common base, no others.
///
///     ClassObjects<Tool>::Register<Ruler>();
///     std::unique_ptr<Tool> tool = ClassObjects<Tool>::Create("Editor::Ruler");
template <class Base>
class ClassObjects {
public:
    template <std::derived_from<Base> T>
    static void Register() {
        sMakers[std::string(TypeName<T>())] = []() -> std::unique_ptr<Base> { return std::make_unique<T>(); };
    }
    /// Null for another name.
    static std::unique_ptr<Base> Create(const std::string& pFullName) {
        const auto found = sMakers.find(pFullName);
        return found == sMakers.end() ? nullptr : found->second();
    }
    static std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (const auto& [name, maker] : sMakers) {
            names.push_back(name);
        }
        return names;
    }

private:
    static inline std::map<std::string, std::unique_ptr<Base> (*)()> sMakers;
};

}  // namespace ZelFramework::Utility::RuntimeUtil

#pragma once

#include "engine/core/Data.h"
#include "framework/util/TypeName.h"

/// For tools that know fields and types only by their names.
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

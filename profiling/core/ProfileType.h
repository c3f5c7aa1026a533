#pragma once

#include "engine/assets/Assets.h"
#include "engine/core/Data.h"

#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>

namespace GamePerformanceProfiling {

class ProfileType;

/// Whatever plans make by the name of its type: settings of modules, analyzers and exporters, and services.
struct ProfileObject {
    virtual ~ProfileObject() = default;
    virtual void Describe(Engine::Fields&) {}
};

/// What plans, plugins and messages call a type: "GamePerformanceProfiling.ProfileModuleConfig".
class ProfileType {
public:
    std::string FullName;
    /// The class of settings that this type derives from, or the type itself. It tells which kind of plugin the
    /// settings are for.
    const ProfileType* Base;
    /// Null for an abstract type.
    std::shared_ptr<ProfileObject> (*Create)();

    /// The name with the library that it comes from, as service assets store it.
    std::string QualifiedName() const { return FullName + ", GamePerformanceProfiling"; }
    bool IsAbstract() const { return Create == nullptr; }
    bool Is(const ProfileType& pType) const { return this == &pType || Base == &pType; }

    template <class T>
    static const ProfileType& Of() {
        static const ProfileType sType = Make<T>();
        return sType;
    }
    /// The type of an object; null when it was never registered.
    static const ProfileType* Of(const ProfileObject& pObject);

    /// Lets files and service assets name the types.
    template <class... T>
    static void Register() {
        (Add(typeid(T), Of<T>()), ...);
    }

    /// "std.invalid_argument"
    static std::string NameOf(const std::type_info& pType);

private:
    template <class T>
    static ProfileType Make() {
        ProfileType type{NameOf(typeid(T)), nullptr, nullptr};
        if constexpr (requires { typename T::ProfileBase; }) {
            if constexpr (!std::is_same_v<T, typename T::ProfileBase>) {
                type.Base = &Of<typename T::ProfileBase>();
            }
        }
        if constexpr (!std::is_abstract_v<T> && std::is_base_of_v<ProfileObject, T>) {
            type.Create = []() -> std::shared_ptr<ProfileObject> { return std::make_shared<T>(); };
        }
        return type;
    }
    static void Add(const std::type_info& pType, const ProfileType& pAdded);
};

namespace ProfileRuntimeTypeResolver {
/// The type with this full or qualified name; null when there is none.
const ProfileType* ResolveType(std::string_view pTypeName);
}  // namespace ProfileRuntimeTypeResolver

/// A JSON object that begins with its "type", or the address of a file that holds one.
std::shared_ptr<ProfileObject> ReadProfileObject(const Engine::DataNode& pNode);

template <std::derived_from<ProfileObject> T>
void ReadValue(const Engine::DataNode& pNode, std::shared_ptr<T>& pValue) {
    pValue = std::dynamic_pointer_cast<T>(ReadProfileObject(pNode));
    if (!pValue) {
        pNode.Fail("must be a " + ProfileType::Of<T>().FullName);
    }
}

}  // namespace GamePerformanceProfiling

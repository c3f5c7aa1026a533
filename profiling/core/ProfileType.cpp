/*
 * Keeps the table of registered types and makes objects from data by the names in it. Register
 * fills the table through Add; ResolveType then searches it by name, and Of by an object's dynamic
 * type. A type must therefore be registered before data that names it is read.
 */
#include "profiling/core/ProfileType.h"

#include "framework/OrderedMap.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <typeindex>

namespace GamePerformanceProfiling {
namespace {

// A local static is made at the first call, so types can also be registered while other globals
// are still being set up.
ZelFramework::OrderedMap<std::type_index, const ProfileType*>& Registered() {
    static ZelFramework::OrderedMap<std::type_index, const ProfileType*> sTypes;
    return sTypes;
}

// The node's one member is named after the type and holds its fields: {"A.B": {...}}.
std::shared_ptr<ProfileObject> Read(const Engine::DataNode& pNode) {
    const auto members = pNode.Members();
    if (members.size() != 1) {
        pNode.Fail("must hold the name of one type, and its fields");
    }
    const auto& [name, fields] = members.front();
    const ProfileType* type = ProfileRuntimeTypeResolver::ResolveType(name);
    if (!type || type->IsAbstract()) {
        pNode.Fail("names no type that can be made: " + name);
    }
    std::shared_ptr<ProfileObject> object = type->Create();
    Engine::Fields::Read(fields, *object);
    return object;
}

}  // namespace

const ProfileType* ProfileType::Of(const ProfileObject& pObject) {
    const ProfileType* const* found = Registered().Find(typeid(pObject));
    return found ? *found : nullptr;
}

void ProfileType::Add(const std::type_info& pType, const ProfileType& pAdded) {
    // Keeps the address, so pAdded must outlive the table; Register passes the statics inside Of.
    Registered().Set(pType, &pAdded);
}

std::string ProfileType::NameOf(const std::type_info& pType) {
    char* readable = abi::__cxa_demangle(pType.name(), nullptr, nullptr, nullptr);
    std::string name = readable ? readable : pType.name();
    std::free(readable);
    // For "std::x" at is 3: the first colon becomes a dot and the second is erased, giving
    // "std.x".
    for (size_t at; (at = name.find("::")) != std::string::npos;) {
        name[at] = '.';
        name.erase(at + 1, 1);
    }
    return name;
}

const ProfileType* ProfileRuntimeTypeResolver::ResolveType(std::string_view pTypeName) {
    const auto found = std::ranges::find_if(Registered(), [&](const auto& pEntry) {
        return pEntry.second->FullName == pTypeName || pEntry.second->QualifiedName() == pTypeName;
    });
    return found == Registered().end() ? nullptr : found->second;
}

std::shared_ptr<ProfileObject> ReadProfileObject(const Engine::DataNode& pNode) {
    if (!pNode.IsText()) {
        return Read(pNode);
    }
    const std::string address = pNode.As<std::string>();
    const std::optional<std::string> text = Engine::LoadAsset(address);
    if (!text) {
        pNode.Fail("names a file that isn't there: " + address);
    }
    // A file that holds just another address isn't followed, since this calls Read and not
    // ReadProfileObject.
    return Read(Engine::DataFile(*text, address).Root());
}

}  // namespace GamePerformanceProfiling

#pragma once

#include "engine/script/Stack.h"

#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Engine {

struct DescribedField;

/// What scripts know a C++ class by. One for each class in the process; what it offers is registered in each Script.
struct ScriptClass {
    const std::type_info& Type;
    const ScriptClass* Base = nullptr;
    void* (*ToBase)(void*) = nullptr;
    /// What the base describes of an object of this class.
    std::vector<DescribedField> (*FieldsOfBase)(void* pObject) = nullptr;

    template <class T>
    static ScriptClass& Of() {
        static ScriptClass sClass{typeid(T)};
        return sClass;
    }
};

/// How scripts refer to an object that C++ owns: by its address, unless the class has something that notices its death.
template <class T, class = void>
struct ScriptHandle {
    using Type = T*;
};

/// A C++ object in a script's hands: a copy, a share, or a handle.
struct ScriptObject {
    const ScriptClass* Class;
    std::ptrdiff_t Offset;  ///< from what is held to where an object of the class begins
    void* (*Held)(ScriptObject&);
    std::shared_ptr<void> (*Share)(ScriptObject&);
    void (*Destroy)(ScriptObject&);

    /// Null once the object is gone.
    void* Address() {
        void* held = Held(*this);
        return held ? static_cast<char*>(held) + Offset : nullptr;
    }
};

template <class Holder>
struct ScriptObjectOf : ScriptObject {
    Holder Object;

    ScriptObjectOf(const ScriptClass& pClass, std::ptrdiff_t pOffset, Holder pObject)
        : ScriptObject{&pClass, pOffset, &AddressOfHeld, &ShareHeld, &DestroyHeld}, Object(std::move(pObject)) {}

private:
    static void* AddressOfHeld(ScriptObject& pSelf) {
        Holder& object = static_cast<ScriptObjectOf&>(pSelf).Object;
        if constexpr (std::is_pointer_v<Holder>) {
            return object;
        } else if constexpr (requires { object.get(); }) {
            return object.get();
        } else if constexpr (requires { object.Get(); }) {
            return object.Get();
        } else {
            return &object;
        }
    }
    static std::shared_ptr<void> ShareHeld(ScriptObject& pSelf) {
        if constexpr (std::is_convertible_v<Holder, std::shared_ptr<void>> && !std::is_pointer_v<Holder>) {
            return static_cast<ScriptObjectOf&>(pSelf).Object;
        } else {
            return nullptr;
        }
    }
    static void DestroyHeld(ScriptObject& pSelf) { static_cast<ScriptObjectOf&>(pSelf).~ScriptObjectOf(); }
};

namespace ScriptStack {

/// The class of this type in this state, or null.
const ScriptClass* FindClass(lua_State* pState, const std::type_info& pType);
/// Room for an object on top of the stack, with the members of its class.
void* NewObject(lua_State* pState, size_t pSize, const ScriptClass& pClass);
/// Pushes the value that scripts already have for the object at an address; false when they have none.
bool PushKnown(lua_State* pState, void* pAddress, const ScriptClass& pClass);
/// Remembers the value on top for PushKnown.
void Remember(lua_State* pState, void* pAddress);
/// Null when there is none.
ScriptObject* ObjectAt(lua_State* pState, int pIndex);
/// The object at an index as one of pClass; null when it is something else or gone.
void* ToObject(lua_State* pState, int pIndex, const ScriptClass& pClass);

template <class Holder>
void PushObject(lua_State* pState, const ScriptClass& pClass, std::ptrdiff_t pOffset, Holder pHolder) {
    void* room = NewObject(pState, sizeof(ScriptObjectOf<Holder>), pClass);
    new (room) ScriptObjectOf<Holder>(pClass, pOffset, std::move(pHolder));
}

/// Something with an identity: the same object is the same value for scripts, with all that its own class offers.
template <class T, class Holder>
void PushReference(lua_State* pState, T* pObject, Holder pHolder) {
    if (!pObject) {
        return PushNil(pState);
    }
    const ScriptClass* known = &ScriptClass::Of<T>();
    std::ptrdiff_t offset = 0;
    if constexpr (std::is_polymorphic_v<T>) {
        if (const ScriptClass* own = FindClass(pState, typeid(*pObject))) {
            known = own;
            offset = static_cast<char*>(dynamic_cast<void*>(pObject)) - reinterpret_cast<char*>(pObject);
        }
    }
    void* address = reinterpret_cast<char*>(pObject) + offset;
    if (!PushKnown(pState, address, *known)) {
        PushObject(pState, *known, offset, std::move(pHolder));
        Remember(pState, address);
    }
}

}  // namespace ScriptStack
}  // namespace Engine

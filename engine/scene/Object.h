#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Engine {

/// What can be destroyed while others still know it: scene objects and components. They are kept as a Handle, which is
/// empty from the moment of the destruction; the memory stays until the frame ends, so that a running method may
/// return.
class Object {
public:
    /// Never 0 and never given twice.
    int InstanceId() const { return mInstanceId; }

    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

protected:
    Object();
    ~Object();
    /// All handles are empty from here on.
    void Expire();

    /// While a hierarchy is being copied: what this one became there.
    mutable Object* mCopy = nullptr;

private:
    template <class>
    friend class Handle;

    struct Slot {
        Object* mObject;
        uint32_t mGeneration;
    };
    // The first one stands for "none".
    static inline std::vector<Slot> sSlots = {{nullptr, 0}};
    static Object* At(uint32_t pSlot, uint32_t pGeneration) {
        const Slot& slot = sSlots[pSlot];
        return slot.mGeneration == pGeneration ? slot.mObject : nullptr;
    }

    uint32_t mSlot;
    uint32_t mGeneration;
    int mInstanceId;
};

/// A kept reference to a scene object or component; reads as null once that is gone.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* pObject) {
        if (const Object* object = pObject) {
            mSlot = object->mSlot;
            mGeneration = object->mGeneration;
        }
    }

    T* Get() const { return static_cast<T*>(Object::At(mSlot, mGeneration)); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    operator T*() const { return Get(); }
    /// Referred to something, which is gone.
    bool Gone() const { return mSlot != 0 && !Get(); }

    /// The copy of what this one means, in a copied hierarchy, if that was copied too.
    Handle Copied() const {
        T* original = Get();
        return original && original->Object::mCopy ? static_cast<T*>(original->Object::mCopy) : original;
    }

private:
    uint32_t mSlot = 0;
    uint32_t mGeneration = 0;
};

template <class T>
void CopyValue(const Handle<T>& pFrom, Handle<T>& pTo) {
    pTo = pFrom.Copied();
}

}  // namespace Engine

#pragma once

#include "board/model/EntityRef.h"
#include "board/model/Matcher.h"

#include <stdexcept>
#include <string>
#include <utility>

namespace Tolvar::Eliminate {

class LogicContext;

/// How to keep the components of one type, for the entities of one page.
struct ColumnType {
    static constexpr size_t Length = 64;

    void* (*Make)();
    void* (*Copy)(const void* pColumn, uint64_t pPresent);
    void (*Free)(void* pColumn);
};

template <class T>
inline constexpr ColumnType ColumnOf = {
    .Make = []() -> void* { return new T[ColumnType::Length](); },
    .Copy = [](const void* pColumn, uint64_t pPresent) -> void* {
        T* copy = new T[ColumnType::Length]();
        for (; pPresent; pPresent &= pPresent - 1) {
            const int at = std::countr_zero(pPresent);
            copy[at] = static_cast<const T*>(pColumn)[at];
        }
        return copy;
    },
    .Free = [](void* pColumn) { delete[] static_cast<T*>(pColumn); },
};

/// Misuse of entities: a component that is missing or there already, a change after destruction.
struct EntityError : std::logic_error {
    using std::logic_error::logic_error;
};

/// One thing on the board or beside it: a grid, a piece, an effect under way, a manager. It is what it carries: data
/// components, which are plain structs, and flags. Groups (LogicContext::Each) follow every change at once.
///
///     cell.Add<DestroyCell>({.TargetFrame = 5});
///     if (grid.Has<FallingCell>()) { grid.Get<FallingData>().CurVelocity = speed; }
///     grid.Set<IsConvertToOtherCell>(false);
///
/// A reference to a component stays good as long as the context, whatever other entities and components do. After
/// Replace it shows the new values; after Remove or Destroy still the old ones, until the place is taken again.
class Entity {
public:
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

    template <class T>
    bool Has() const {
        return mCarried.Has(ComponentIndex<T>);
    }
    /// Throws when it is missing.
    template <class T>
    T& Get() {
        if (!Has<T>()) {
            Fail(Misuse::Get, ComponentIndex<T>);
        }
        return Place<T>();
    }
    template <class T>
    const T& Get() const {
        return const_cast<Entity*>(this)->Get<T>();
    }
    /// Null when it is missing.
    template <class T>
    T* TryGet() {
        return Has<T>() ? &Place<T>() : nullptr;
    }
    template <class T>
    const T* TryGet() const {
        return const_cast<Entity*>(this)->TryGet<T>();
    }

    /// Throws when it is there already.
    template <class T>
    T& Add(T pValue = {}) {
        if (Has<T>() || !IsEnabled()) {
            Fail(Misuse::Add, ComponentIndex<T>);
        }
        EnsureColumn<T>();
        T& place = Place<T>() = std::move(pValue);
        Attach(ComponentIndex<T>);
        return place;
    }
    /// The one that is there, or this as a new one.
    template <class T>
    T& GetOrAdd(T pValue = {}) {
        return Has<T>() ? Place<T>() : Add<T>(std::move(pValue));
    }
    /// Adds it when it is missing. To those who watch, the old one goes and a new one comes; a field set through Get
    /// changes unseen.
    template <class T>
    T& Replace(T pValue = {}) {
        if (!Has<T>()) {
            return Add<T>(std::move(pValue));
        }
        T& place = Place<T>() = std::move(pValue);
        OnReplaced(ComponentIndex<T>);
        return place;
    }
    /// Throws when it is missing.
    template <class T>
    void Remove() {
        if (!TryRemove<T>()) {
            Fail(Misuse::Remove, ComponentIndex<T>);
        }
    }
    /// False when it is missing.
    template <class T>
    bool TryRemove() {
        const bool has = Has<T>();
        if (has) {
            Detach(ComponentIndex<T>);
        }
        return has;
    }

    /// Removes all but these.
    void Keep(const Matcher& pKept);

    /// Has, for flags.
    template <class T>
    bool Is() const {
        return Has<T>();
    }
    template <class T>
    void Set(bool pValue) {
        static_assert(
            !requires { sizeof(T); }, "only flags are set; this is added, replaced and removed");
        if (pValue == Has<T>()) {
            return;
        }
        if (!pValue) {
            Detach(ComponentIndex<T>);
        } else if (IsEnabled()) {
            Attach(ComponentIndex<T>);
        } else {
            Fail(Misuse::Add, ComponentIndex<T>);
        }
    }

    /// The live cell in a layer of this grid (CellIn<Mid>()), or in any other component with a field Cell; or null.
    template <class T>
    Entity* CellIn() const;

    /// Takes it out of everything; its place serves the next entity created.
    void Destroy();
    /// Not destroyed yet.
    bool IsEnabled() const { return mSelf.Generation != 0; }

    /// Counts the entities that the board has ever had.
    int32_t CreationIndex() const { return static_cast<int32_t>(mSelf.Generation) - 1; }
    operator EntityRef() const { return mSelf; }
    LogicContext& Context() const { return *mContext; }
    const Matcher& Carried() const { return mCarried; }
    std::string ToString() const;

private:
    friend class LogicContext;
    friend struct EntityPage;
    Entity() = default;

    template <class T>
    T& Place() {
        return static_cast<T*>(mColumns[ComponentIndex<T>])[mSelf.Index % ColumnType::Length];
    }
    template <class T>
    void EnsureColumn() {
        if (!mColumns[ComponentIndex<T>]) {
            MakeColumn(ComponentIndex<T>, ColumnOf<T>);
        }
    }
    void MakeColumn(size_t pIndex, const ColumnType& pType);
    void Attach(size_t pIndex);
    void Detach(size_t pIndex);
    void OnReplaced(size_t pIndex);
    enum class Misuse { Add, Remove, Get };
    [[noreturn]] void Fail(Misuse pMisuse, size_t pIndex) const;

    Matcher mCarried;
    void** mColumns = nullptr;  // of its page, by component
    LogicContext* mContext = nullptr;
    EntityRef mSelf;
};

/// None for null.
inline EntityRef RefOf(const Entity* pEntity) {
    return pEntity ? EntityRef(*pEntity) : EntityRef();
}

}  // namespace Tolvar::Eliminate

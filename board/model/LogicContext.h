#pragma once

#include "board/model/Group.h"

namespace Tolvar::Eliminate {

/// The place of some entities and of their components.
struct EntityPage {
    std::array<void*, ComponentTypes::Size> Columns{};
    Entity Entities[ColumnType::Length];
};

/// Some entities as they were when asked for: the loop may change everything. Those that have been destroyed since, or
/// have lost what was asked for, are passed over.
class EntityList {
public:
    class Iterator {
    public:
        Iterator(const EntityList* pList, size_t pAt) : mList(pList), mAt(pAt) { Skip(); }
        Entity& operator*() const { return *mEntity; }
        Iterator& operator++() {
            ++mAt;
            Skip();
            return *this;
        }
        bool operator==(const Iterator& pOther) const { return mAt == pOther.mAt; }

    private:
        void Skip();

        const EntityList* mList;
        size_t mAt;
        Entity* mEntity = nullptr;
    };

    EntityList(LogicContext& pContext, const Matcher& pAsked, const EntitySet& pEntities);
    EntityList(LogicContext& pContext, const Matcher& pAsked, EntitySet&& pEntities)
        : EntityList(pContext, pAsked, pEntities) {
        pEntities.Clear();
    }
    EntityList(const EntityList&) = delete;
    ~EntityList();

    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, mEntities.size()}; }
    bool Empty() const { return mEntities.empty(); }

private:
    LogicContext& mContext;
    const Matcher mAsked;
    std::vector<EntityRef> mEntities;  // lent by the context
};

/// Everything that is on one board. Copying it copies the board: the copy plays on exactly as the source would, and
/// references to entities mean the same ones in both.
///
///     for (Entity& cell : context.Each<Cell, IsMovable>()) { … }
///     context.Replace<Tick>({context.Get<Tick>().Value + 1});
class LogicContext {
public:
    LogicContext();
    LogicContext(const LogicContext& pSource);
    LogicContext& operator=(const LogicContext&) = delete;
    ~LogicContext();

    Entity& CreateEntity();
    /// The entity, or null when it has been destroyed or the reference is empty.
    Entity* Find(EntityRef pEntity) const;
    const EntitySet& Entities() const { return mEntities; }
    void DestroyAllEntities();
    /// Makes room ahead of time for so many entities and, on them, for these components. Changes nothing else.
    template <class... Types>
    void Reserve(size_t pEntities) {
        while (mPages.size() * ColumnType::Length < pEntities) {
            AddPage();
        }
        for (const auto& page : mPages) {
            (page->Entities[0].EnsureColumn<Types>(), ...);
        }
    }

    /// All that carry these now. A freed place in the order goes to the next that comes.
    template <class... Types>
    EntityList Each() {
        return {*this, AllOf<Types...>, mGroups[GroupNumber<Types...>].Entities};
    }
    /// How many there are.
    template <class... Types>
    size_t Count() const {
        return mGroups[GroupNumber<Types...>].Entities.Size();
    }
    /// Each that has come to carry these, or had one of them replaced, since the last call. A copied board goes on with
    /// what its source had not taken yet.
    template <class... Types>
    EntityList TakeEntered() {
        return {*this, AllOf<Types...>, std::move(mGroups[WatchedGroupNumber<Types...>].Entered)};
    }

    // Components that at most one entity carries: the board, the clock and the managers. More than one is an error.

    /// Who carries it, or null.
    template <class T>
    Entity* EntityOf() {
        return Single(mGroups[GroupNumber<T>]);
    }
    template <class T>
    bool Has() {
        return EntityOf<T>() != nullptr;
    }
    /// Throws when nobody carries it.
    template <class T>
    T& Get() {
        return Carrier<T>().template Get<T>();
    }
    /// Null when nobody carries it.
    template <class T>
    T* TryGet() {
        Entity* entity = EntityOf<T>();
        return entity ? entity->template TryGet<T>() : nullptr;
    }
    /// Makes it on an entity of its own when nobody carries it.
    template <class T>
    T& GetOrAdd() {
        Entity* entity = EntityOf<T>();
        return (entity ? *entity : Add<T>()).template Get<T>();
    }
    /// Makes it on an entity of its own. Throws when it is there already.
    template <class T>
    Entity& Add(T pValue = {}) {
        if (Has<T>()) {
            FailAdd(ComponentIndex<T>);
        }
        Entity& entity = CreateEntity();
        entity.Add<T>(std::move(pValue));
        return entity;
    }
    /// Sets it on the entity that carries it, or on a new one.
    template <class T>
    Entity& Replace(T pValue = {}) {
        Entity* entity = EntityOf<T>();
        if (!entity) {
            return Add<T>(std::move(pValue));
        }
        entity->Replace<T>(std::move(pValue));
        return *entity;
    }
    /// Destroys the entity that carries it, with all else on it.
    template <class T>
    void Remove() {
        Carrier<T>().Destroy();
    }
    template <class T>
    bool Is() {
        return Has<T>();
    }
    template <class T>
    void Set(bool pValue) {
        if (pValue == Has<T>()) {
            return;
        }
        if (pValue) {
            CreateEntity().template Set<T>(true);
        } else {
            Remove<T>();
        }
    }

private:
    friend class Entity;
    friend class EntityList;

    template <class T>
    Entity& Carrier() {
        Entity* entity = EntityOf<T>();
        if (!entity) {
            FailGet(ComponentIndex<T>);
        }
        return *entity;
    }
    Entity* Single(const Group& pGroup) const;
    [[noreturn]] static void FailAdd(size_t pIndex);
    [[noreturn]] static void FailGet(size_t pIndex);

    void AddPage();
    void OnDestroyed(Entity& pEntity);

    std::vector<std::unique_ptr<EntityPage>> mPages;
    std::vector<uint32_t> mFree;  // places of destroyed entities, the last one is taken first
    EntitySet mEntities;
    uint32_t mCreated = 0;

    std::vector<Group> mGroups;  // by number
    const MatcherNumbers& mGroupsOf = MatchersOf();
    std::array<const ColumnType*, ComponentTypes::Size> mColumnTypes{};

    std::vector<std::vector<EntityRef>> mSpareLists;
};

inline Entity* LogicContext::Find(EntityRef pEntity) const {
    if (!pEntity) {
        return nullptr;
    }
    Entity& entity = mPages[pEntity.Index / ColumnType::Length]->Entities[pEntity.Index % ColumnType::Length];
    return entity.mSelf == pEntity ? &entity : nullptr;
}

inline void EntityList::Iterator::Skip() {
    for (; mAt < mList->mEntities.size(); ++mAt) {
        mEntity = mList->mContext.Find(mList->mEntities[mAt]);
        if (mEntity && mList->mAsked.Matches(mEntity->Carried())) {
            return;
        }
    }
}

/// Whether anything carries one of these.
template <class... Types>
bool HasAny(const LogicContext& pContext) {
    return (pContext.Count<Types>() + ...) > 0;
}

template <class T>
Entity* Entity::CellIn() const {
    const T* component = TryGet<T>();
    return component ? mContext->Find(component->Cell) : nullptr;
}

}  // namespace Tolvar::Eliminate

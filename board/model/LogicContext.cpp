/*
 * Stores the entities of a board and the groups that follow them. Matchers are registered in one
 * list for the whole program, and a new context starts with a copy of it, so a group has the same
 * number in each context. Entities live in pages of 64 that stay where they are; mFree lists the
 * open places, taken from its back. Copying a context repeats places, generations and free list,
 * so references hold in both and later creations go the same way.
 */
#include "board/model/LogicContext.h"

#include <algorithm>

namespace Tolvar::Eliminate {

namespace {

/// An empty group for each matcher.
std::vector<Group>& Groups() {
    // Static inside the function, so it exists at the first call even though registrations run
    // during start-up in no fixed order between source files.
    static std::vector<Group> groups;
    return groups;
}

}  // namespace

size_t RegisterMatcher(const Matcher& pMatcher, bool pIsWatched) {
    std::vector<Group>& all = Groups();
    auto group = std::ranges::find(all, pMatcher, &Group::Asked);
    if (group == all.end()) {
        group = all.insert(group, {.Asked = pMatcher});
    }
    // One watched registration is enough to watch the shared group, whichever came first.
    group->IsWatched |= pIsWatched;
    return static_cast<size_t>(group - all.begin());
}

const MatcherNumbers& MatchersOf() {
    // Built at the first call and never again, so matchers have to be registered before it. A
    // matcher for A and B with number 4 puts 4 into the lists of both.
    static const MatcherNumbers numbers = [] {
        MatcherNumbers asking;
        for (size_t i = 0; i < Groups().size(); ++i) {
            Groups()[i].Asked.ForEach([&](size_t pComponent) { asking[pComponent].push_back(i); });
        }
        return asking;
    }();
    return numbers;
}

EntityList::EntityList(LogicContext& pContext, const Matcher& pAsked, const EntitySet& pEntities)
    : mContext(pContext), mAsked(pAsked) {
    // Takes over a vector from an earlier list to save an allocation. The references are copied,
    // so the groups may change while the list is walked.
    if (!pContext.mSpareLists.empty()) {
        mEntities = std::move(pContext.mSpareLists.back());
        pContext.mSpareLists.pop_back();
    }
    mEntities.assign(pEntities.begin(), pEntities.end());
}

EntityList::~EntityList() {
    mContext.mSpareLists.push_back(std::move(mEntities));
}

LogicContext::LogicContext() : mGroups(Groups()) {}

LogicContext::LogicContext(const LogicContext& pSource)
    : mEntities(pSource.mEntities),
      mCreated(pSource.mCreated),
      mGroups(pSource.mGroups),
      mColumnTypes(pSource.mColumnTypes) {
    for (const auto& source : pSource.mPages) {
        // Sets the context, column pointers and indices of the new page; only the reference and
        // the carried set come from the source.
        AddPage();
        EntityPage& page = *mPages.back();
        // For each component a bit per place: 9 means that places 0 and 3 of the page carry it.
        std::array<uint64_t, ComponentTypes::Size> present{};
        for (size_t i = 0; i < ColumnType::Length; ++i) {
            page.Entities[i].mSelf = source->Entities[i].mSelf;
            page.Entities[i].mCarried = source->Entities[i].mCarried;
            page.Entities[i].mCarried.ForEach([&](size_t pIndex) { present[pIndex] |= uint64_t(1) << i; });
        }
        for (size_t i = 0; i < ComponentTypes::Size; ++i) {
            // Flags have no column. A column that nobody on the page uses is left out, and
            // Entity::EnsureColumn makes it when needed.
            if (present[i] && source->Columns[i]) {
                page.Columns[i] = mColumnTypes[i]->Copy(source->Columns[i], present[i]);
            }
        }
    }
    // Must follow the loop, because AddPage has put all the places of each new page into mFree.
    mFree = pSource.mFree;
}

LogicContext::~LogicContext() {
    for (const auto& page : mPages) {
        for (size_t i = 0; i < ComponentTypes::Size; ++i) {
            if (page->Columns[i]) {
                mColumnTypes[i]->Free(page->Columns[i]);
            }
        }
    }
}

void LogicContext::AddPage() {
    const auto first = static_cast<uint32_t>(mPages.size() * ColumnType::Length);
    mPages.push_back(std::make_unique<EntityPage>());
    EntityPage& page = *mPages.back();
    std::array<uint32_t, ColumnType::Length> places;
    for (uint32_t i = 0; i < ColumnType::Length; ++i) {
        page.Entities[i].mContext = this;
        page.Entities[i].mColumns = page.Columns.data();
        page.Entities[i].mSelf.Index = first + i;
        // Filled backwards, so that the lowest place is at the back and is taken first.
        places[ColumnType::Length - 1 - i] = first + i;
    }
    mFree.insert(mFree.begin(), places.begin(), places.end());
}

Entity& LogicContext::CreateEntity() {
    if (mFree.empty()) {
        AddPage();
    }
    const uint32_t place = mFree.back();
    mFree.pop_back();
    Entity& entity = mPages[place / ColumnType::Length]->Entities[place % ColumnType::Length];
    // Raised before use, because generation 0 means destroyed. Place 70 is entity 6 of page 1.
    entity.mSelf.Generation = ++mCreated;
    mEntities.Add(entity);
    return entity;
}

void LogicContext::OnDestroyed(Entity& pEntity) {
    // Removed while the reference still has its generation; clearing it first would leave the set
    // looking for another one.
    mEntities.Remove(pEntity);
    pEntity.mSelf.Generation = 0;
    mFree.push_back(pEntity.mSelf.Index);
}

void LogicContext::DestroyAllEntities() {
    // Walks a copy, since each Destroy takes its entity out of mEntities. Pages and the creation
    // count remain.
    for (Entity& entity : EntityList(*this, {}, mEntities)) {
        entity.Destroy();
    }
}

Entity* LogicContext::Single(const Group& pGroup) const {
    if (pGroup.Entities.Size() > 1) {
        std::string text = "Cannot get the single entity from Group(AllOf(" + pGroup.Asked.ToString() +
                           "))!\nGroup contains " + std::to_string(pGroup.Entities.Size()) + " entities:";
        for (EntityRef entity : pGroup.Entities) {
            text += "\n" + Find(entity)->ToString();
        }
        throw EntityError(text);
    }
    return pGroup.Entities.Empty() ? nullptr : Find(*pGroup.Entities.begin());
}

void LogicContext::FailAdd(size_t pIndex) {
    const std::string name(ComponentName(pIndex));
    throw EntityError("Could not set " + name + "!\nLogic already has an entity with Tolvar.Eliminate." + name +
                      "!\nYou should check if the context already has one before setting it or use context.Replace().");
}

void LogicContext::FailGet(size_t pIndex) {
    throw EntityError("No entity has " + std::string(ComponentName(pIndex)) + "! Use Has first.");
}

}  // namespace Tolvar::Eliminate

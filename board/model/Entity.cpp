#include "board/model/LogicContext.h"

namespace Tolvar::Eliminate {

namespace {

template <class T>
constexpr std::string_view NameOf() {
    std::string_view name = __PRETTY_FUNCTION__;  // … [with T = Tolvar::Eliminate::Cell; …
    name.remove_prefix(name.find("T = ") + 4);
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

template <class... Types>
constexpr std::array<std::string_view, sizeof...(Types)> NamesOf(ZelFramework::TypeList<Types...>) {
    return {NameOf<Types>()...};
}

constexpr auto kNames = NamesOf(ComponentTypes());
static_assert(kNames[ComponentIndex<GridPos>] == "GridPos");

}  // namespace

std::string_view ComponentName(size_t pIndex) {
    return kNames[pIndex];
}

std::string Entity::ToString() const {
    std::string text = "Entity_" + std::to_string(CreationIndex()) + "(";
    const char* separator = "";
    mCarried.ForEach([&](size_t pIndex) {
        text.append(separator).append(ComponentName(pIndex));
        separator = ", ";
    });
    return text + ")";
}

void Entity::Destroy() {
    if (!IsEnabled()) {
        throw EntityError("Cannot destroy an entity that has already been destroyed!");
    }
    const Matcher carried = mCarried;
    carried.ForEach([&](size_t pIndex) { Detach(pIndex); });
    mContext->OnDestroyed(*this);
}

void Entity::MakeColumn(size_t pIndex, const ColumnType& pType) {
    mColumns[pIndex] = pType.Make();
    mContext->mColumnTypes[pIndex] = &pType;
}

void Entity::Attach(size_t pIndex) {
    mCarried.Add(pIndex);
    for (size_t number : mContext->mGroupsOf[pIndex]) {
        Group& group = mContext->mGroups[number];
        if (group.Asked.Matches(mCarried)) {
            group.Entities.Add(mSelf);
            if (group.IsWatched) {
                group.Entered.Add(mSelf);
            }
        }
    }
}

void Entity::Detach(size_t pIndex) {
    for (size_t number : mContext->mGroupsOf[pIndex]) {
        Group& group = mContext->mGroups[number];
        if (group.Asked.Matches(mCarried)) {
            group.Entities.Remove(mSelf);
        }
    }
    mCarried.Remove(pIndex);
}

void Entity::OnReplaced(size_t pIndex) {
    for (size_t number : mContext->mGroupsOf[pIndex]) {
        Group& group = mContext->mGroups[number];
        if (group.IsWatched && group.Asked.Matches(mCarried)) {
            group.Entered.Add(mSelf);
        }
    }
}

void Entity::Fail(const char* pVerb, size_t pIndex) const {
    const char* reason = !IsEnabled()           ? "The entity has already been destroyed."
                         : mCarried.Has(pIndex) ? "It has one already: use Replace, or Has first."
                                                : "It has none: use Has first.";
    throw EntityError("Cannot " + std::string(pVerb) + " component '" + std::string(ComponentName(pIndex)) + "' of " +
                      ToString() + "! " + reason);
}

}  // namespace Tolvar::Eliminate

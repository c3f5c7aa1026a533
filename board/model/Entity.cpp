/*
 * Changes what an entity carries and keeps the groups of its context in step. Attach and Detach do
 * this for one component, and Keep and Destroy are built from Detach. The templates in the header
 * write a value into its column before they call Attach, so an entity that joins a group already
 * has its data. Misuse ends in Fail, which throws.
 */
#include "board/model/LogicContext.h"

#include "framework/util/TypeName.h"

#include <sstream>

namespace Tolvar::Eliminate {

namespace {

template <class... Types>
constexpr std::array<std::string_view, sizeof...(Types)> NamesOf(ZelFramework::TypeList<Types...>) {
    return {ZelFramework::ShortTypeName<Types>()...};
}

// A name's position is its component's index, since both follow ComponentTypes; the assertion
// below checks one entry while compiling.
constexpr auto ComponentNames = NamesOf(ComponentTypes());
static_assert(ComponentNames[ComponentIndex<GridPos>] == "GridPos");

}  // namespace

std::string_view ComponentName(size_t pIndex) {
    return ComponentNames[pIndex];
}

std::string Matcher::ToString() const {
    std::string text;
    ForEach([&](size_t pIndex) { text.append(text.empty() ? "" : ", ").append(ComponentName(pIndex)); });
    return text;
}

// The first entity is Entity_0; a destroyed one reads Entity_-1() because its generation is 0 and
// it carries nothing.
std::string Entity::ToString() const {
    return "Entity_" + std::to_string(CreationIndex()) + "(" + mCarried.ToString() + ")";
}

void Entity::Keep(const Matcher& pKept) {
    // Detach changes mCarried, so the walk goes over a copy.
    const Matcher carried = mCarried;
    carried.ForEach([&](size_t pIndex) {
        if (!pKept.Has(pIndex)) {
            Detach(pIndex);
        }
    });
}

void Entity::Destroy() {
    if (!IsEnabled()) {
        throw EntityError("Cannot destroy " + ToString() + "!\nEntity is not enabled!");
    }
    const Matcher carried = mCarried;
    carried.ForEach([&](size_t pIndex) { Detach(pIndex); });
    // This comes last because it clears the generation in mSelf, which Detach still needs to find
    // the entity in its groups.
    mContext->OnDestroyed(*this);
}

void Entity::MakeColumn(size_t pIndex, const ColumnType& pType) {
    mColumns[pIndex] = pType.Make();
    // The context needs the type later to copy or free the column, which is only a void pointer by
    // then.
    mContext->mColumnTypes[pIndex] = &pType;
}

void Entity::Attach(size_t pIndex) {
    // The component must count before groups are matched: an entity with A that gains B joins
    // AllOf<A, B> only if both are seen.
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
        // Matched while the component still counts, since afterwards no group asking for it would
        // match and the entity would stay in them. Entered is left as it is.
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

void Entity::Fail(Misuse pMisuse, size_t pIndex) const {
    // In the order of Misuse, whose value is the index here.
    constexpr struct {
        const char *Verb, *Side, *Hint;
    } texts[] = {{"add", "to", "already has the component before adding it or use entity.Replace()."},
                 {"remove", "from", "has the component before removing it."},
                 {"get", "from", "has the component before getting it."}};
    const auto& [verb, side, hint] = texts[static_cast<size_t>(pMisuse)];
    std::ostringstream text;
    text << "Cannot " << verb << " component '" << ComponentName(pIndex) << "' " << side << " " << ToString() << "!\n";
    if (!IsEnabled() && pMisuse != Misuse::Get) {
        text << "Entity is not enabled!\nThe entity has already been destroyed. You cannot modify destroyed entities.";
    } else {
        text << "Entity " << (pMisuse == Misuse::Add ? "already has" : "does not have") << " a component at index "
             << pIndex << "!\nYou should check if an entity " << hint;
    }
    throw EntityError(text.str());
}

}  // namespace Tolvar::Eliminate

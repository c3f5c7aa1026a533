#pragma once

#include "board/model/Entity.h"
#include "framework/SlotSet.h"

#include <memory>

namespace Tolvar::Eliminate {

using EntitySet = ZelFramework::SlotSet<EntityRef>;

enum class GroupEvent : uint8_t { Added, Removed, AddedOrRemoved };

/// Gathers, each once, the entities that enter or leave a group. A replaced component leaves and enters.
struct Collector {
    GroupEvent On;
    bool Active;
    EntitySet Collected;
};

/// Numbers a matcher; equal ones share their number. All that the program asks for are known before main(), so that a
/// context has all its groups from the start: the order of a group must not depend on who asked first.
size_t RegisterMatcher(const Matcher& pMatcher);
/// For every component, the numbers of the matchers that ask for it.
using MatcherNumbers = std::array<std::vector<size_t>, ComponentTypes::Size>;
const MatcherNumbers& MatchersOf();

template <class... Types>
inline const size_t GroupNumber = RegisterMatcher(AllOf<Types...>);

/// All entities of a context that match, kept up to date with every change.
class Group {
public:
    explicit Group(const Matcher& pMatcher) : mMatcher(pMatcher) {}
    Group(const Group& pSource);

    const EntitySet& Entities() const { return mEntities; }

    /// An active collector of the caller's own. In a copied board the first to ask goes on with what the source's had
    /// gathered.
    Collector& Collect(GroupEvent pEvent);

private:
    friend class Entity;
    friend class LogicContext;
    void Notify(EntityRef pEntity, GroupEvent pEvent);

    Matcher mMatcher;
    EntitySet mEntities;
    std::vector<std::unique_ptr<Collector>> mCollectors;
};

}  // namespace Tolvar::Eliminate

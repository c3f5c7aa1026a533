#pragma once

#include "board/model/Entity.h"
#include "framework/SlotSet.h"

#include <memory>
#include <vector>

namespace Tolvar::Eliminate {

using EntitySet = ZelFramework::SlotSet<EntityRef>;

/// Numbers a matcher; equal ones share their number. All that the program asks for are known before main(), so that a
/// context has all its groups from the start: the order of a group must not depend on who asked first.
size_t RegisterMatcher(const Matcher& pMatcher, bool pIsWatched = false);
/// The numbers of the matchers that ask for a component, by component.
using MatcherNumbers = std::array<std::vector<size_t>, ComponentTypes::Size>;
const MatcherNumbers& MatchersOf();

template <class... Types>
inline const size_t GroupNumber = RegisterMatcher(AllOf<Types...>);
/// Groups with such a number remember who has entered them.
template <class... Types>
inline const size_t WatchedGroupNumber = RegisterMatcher(AllOf<Types...>, true);

/// All entities of a context that match, kept up to date with every change.
struct Group {
    Matcher Asked;
    EntitySet Entities;
    bool IsWatched = false;
    EntitySet Entered;  ///< since it was last taken; see LogicContext::TakeEntered
};

}  // namespace Tolvar::Eliminate

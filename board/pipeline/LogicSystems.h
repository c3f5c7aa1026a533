#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// The steps of a logic tick, in their order, on which the rules rely. Each is a function, defined beside the rules
/// that it runs; this list declares it. What it remembers lies in components or in a service's State.
#define LOGIC_SYSTEMS(SYSTEM) \
    SYSTEM(TickSystem)                  \
    SYSTEM(InitViewSystem)

#define DECLARE_SYSTEM(NAME) void NAME(EcsEnv& pEnv);
LOGIC_SYSTEMS(DECLARE_SYSTEM)
#undef DECLARE_SYSTEM

/// For EcsEnv::LogicSystems.
std::span<const LogicSystem> AllLogicSystems();

/// Counts a tick of each, and takes away those whose time has come.
template <class Counter>
void RemoveDue(EcsEnv& pEnv) {
    for (Entity& entity : pEnv.Context.Each<Counter>()) {
        if (IsDue(entity.Get<Counter>())) {
            entity.Remove<Counter>();
        }
    }
}

}  // namespace Tolvar::Eliminate

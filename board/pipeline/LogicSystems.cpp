/*
 * Expands the list of logic systems into a static table of names and functions, in the list's
 * order, and counts the ticks.
 */
#include "board/rules/LogicSystems.h"

#include "board/model/components/Managers.h"

namespace Tolvar::Eliminate {

std::span<const LogicSystem> AllLogicSystems() {
#define SYSTEM_ROW(NAME) {#NAME, NAME},
    static constexpr LogicSystem systems[] = {LOGIC_SYSTEMS(SYSTEM_ROW)};
#undef SYSTEM_ROW
    return systems;
}

void TickSystem(EcsEnv& pEnv) {
    pEnv.Context.Replace<Tick>({pEnv.Context.Get<Tick>().Value + 1});
}

}  // namespace Tolvar::Eliminate

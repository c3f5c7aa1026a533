/*
 * Builds the rule services of one board and enters them there, so that the board's pointers lead
 * to them. AddServices makes a single Services object; each service in it writes its own address
 * into its place in the board and, if a source board is given, takes over the State of that
 * board's counterpart. The board then holds the whole set through its shared pointer.
 */
#include "board/rules/Services.h"

#include "board/rules/ChargeApi.h"
#include "board/rules/DDAApi.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/MatchApi.h"
#include "board/rules/MultiBoardApi.h"
#include "board/rules/PropApi.h"
#include "board/rules/RewardApi.h"
#include "board/rules/SkillApi.h"
#include "board/rules/SwapApi.h"

namespace Tolvar::Eliminate {

namespace {

/// Enters itself into its board.
template <class T>
struct Service : T {
    Service(EcsEnv& pEnv, const EcsEnv* pSource, T* EcsEnv::*pPlace) : T(pEnv) {
        pEnv.*pPlace = this;
        if constexpr (requires { this->State; }) {
            if (pSource) {
                // Reached only by services that have a State. The source must be a different board
                // whose services are already in place: this board's place was overwritten above,
                // so its earlier State can no longer be reached through it.
                this->State = (pSource->*pPlace)->State;
            }
        }
    }
};

// Env and Source stand first because members are initialised in the order of their declaration,
// and the services below are built from both.
struct Services {
    EcsEnv& Env;
    const EcsEnv* Source;
    Service<InputApi> Input{Env, Source, &EcsEnv::InputApi};
    Service<LogicApi> Logic{Env, Source, &EcsEnv::LogicApi};
    Service<MultiBoardApi> Boards{Env, Source, &EcsEnv::MultiBoardApi};
    Service<SwapApi> Swap{Env, Source, &EcsEnv::SwapApi};
    Service<MatchApi> Match{Env, Source, &EcsEnv::MatchApi};
    Service<EliminateApi> Eliminate{Env, Source, &EcsEnv::EliminateApi};
    Service<DDAApi> Difficulty{Env, Source, &EcsEnv::DDAApi};
    Service<GenerateApi> Generate{Env, Source, &EcsEnv::GenerateApi};
    Service<FallDownApi> Falling{Env, Source, &EcsEnv::FallDownApi};
    Service<PropApi> Prop{Env, Source, &EcsEnv::PropApi};
    Service<SkillApi> Skill{Env, Source, &EcsEnv::SkillApi};
    Service<HintApi> Hint{Env, Source, &EcsEnv::HintApi};
    Service<ChargeApi> Charge{Env, Source, &EcsEnv::ChargeApi};
    Service<RewardApi> Reward{Env, Source, &EcsEnv::RewardApi};
    Service<EventApi> Events{Env, Source, &EcsEnv::EventApi};
};

}  // namespace

void AddServices(EcsEnv& pEnv, const EcsEnv* pSource) {
    // On a board that had services, the new set is complete and entered before this assignment
    // lets go of the old one.
    pEnv.Services = std::make_shared<Services>(pEnv, pSource);
}

}  // namespace Tolvar::Eliminate

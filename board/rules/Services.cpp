#include "board/rules/Services.h"

#include "board/rules/LogicApi.h"

namespace Tolvar::Eliminate {

namespace {

/// Enters itself into its board.
template <class T>
struct Service : T {
    Service(EcsEnv& pEnv, const EcsEnv* pSource, T* EcsEnv::*pPlace) : T(pEnv) {
        pEnv.*pPlace = this;
        if constexpr (requires { this->State; }) {
            if (pSource) {
                this->State = (pSource->*pPlace)->State;
            }
        }
    }
};

struct Services {
    EcsEnv& Env;
    const EcsEnv* Source;
    Service<LogicApi> Logic{Env, Source, &EcsEnv::LogicApi};
};

}  // namespace

void AddServices(EcsEnv& pEnv, const EcsEnv* pSource) {
    pEnv.Services = std::make_shared<Services>(pEnv, pSource);
}

}  // namespace Tolvar::Eliminate

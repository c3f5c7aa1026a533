/*
 * Wraps plain functions as ISystem objects and appends them to the board's LogicSystems; an object
 * keeps a reference to the environment it was made with, which must therefore outlive it.
 */
#include "board/pipeline/Systems.h"

#include "board/model/components/Managers.h"

namespace Tolvar::Eliminate {

namespace {

class System final : public ISystem {
public:
    System(EcsEnv& pEnv, void (*pRun)(EcsEnv&)) : mEnv(pEnv), mRun(pRun) {}
    void Execute() override { mRun(mEnv); }

private:
    EcsEnv& mEnv;
    void (*const mRun)(EcsEnv&);
};

}  // namespace

void AddSystems(EcsEnv& pEnv) {
    const auto add = [&](void (*pRun)(EcsEnv&)) { pEnv.LogicSystems.push_back(std::make_unique<System>(pEnv, pRun)); };

    add(TickSystem);
}

void TickSystem(EcsEnv& pEnv) {
    pEnv.Context.Replace<Tick>({pEnv.Context.Get<Tick>().Value + 1});
}

}  // namespace Tolvar::Eliminate

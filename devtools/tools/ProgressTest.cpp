/*
 * Feeds the progress widget with this component's own numbers at the start and again in the update
 * after Test is set, logging the stage actions it calls back.
 */
#include "devtools/tools/ProgressTest.h"

#include "engine/core/Log.h"

namespace Tolvar::Eliminate {

void ProgressTest::Begin() const {
    // The callbacks hold a copy of the handle, so they need nothing of this component later.
    const auto tell = [bar = customProgress](const char* pWhat, bool pGoesOn) {
        return [=](int pId) {
            Engine::Log::Info(pWhat + std::to_string(pId));
            if (pGoesOn && bar) {
                bar->Continue();
            }
        };
    };
    if (customProgress) {
        customProgress->Init(keys, values, _testInitValue, _testCurrValue, false, tell("StageAction id:", true),
                             tell("FinalStageAction id:", true), tell("FinishAction id:", false));
        customProgress->CanStart();
    }
}

void ProgressTest::OnStart() {
    Begin();
    if (animator) {
        animator->Play("HFRewardShow");
    }
}

void ProgressTest::OnUpdate() {
    if (std::exchange(Test, false)) {
        Begin();
    }
}

}  // namespace Tolvar::Eliminate

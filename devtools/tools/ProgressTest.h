#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/Templates.h"
#include "widgets/progress/CustomProgress.h"

namespace Tolvar::Eliminate {

/// Fills a ladder of stages with numbers of its own, so that it can be looked at in a scene.
class ProgressTest : public Engine::Component {
public:
    Engine::Handle<CustomProgress> customProgress;
    Engine::Handle<Engine::Animator> animator;  ///< of what appears with it
    std::vector<int> keys = {7, 8, 9, 10, 11};
    std::vector<int> values = {100, 200, 300, 400, 500};
    int _testInitValue = 120;
    int _testCurrValue = 440;
    bool Test = false;  ///< again

    void OnStart() override;
    void OnUpdate() override;
    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(customProgress, animator, keys, values, _testInitValue, _testCurrValue, Test);
        pFields.MayBeEmpty(animator);
    }

private:
    void Begin() const;
};

}  // namespace Tolvar::Eliminate

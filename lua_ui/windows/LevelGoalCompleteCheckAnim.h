#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Component.h"

namespace Tolvar {

/// Lets the check mark of a goal jump when scripts ask for it.
class LevelGoalCompleteCheckAnim : public Engine::Component {
public:
    float Duration = 0.35f;
    Engine::Curve ScaleCurve;  ///< over the share of the time

    /// Plays from its beginning, also while it runs.
    void Process_Anim() { mCurTime = 0; }

    void OnEnable() override;
    void OnDisable() override { mCurTime = -1; }
    void OnUpdate() override;
    OVERRIDE_FIELDS(Duration, ScaleCurve)

private:
    float mCurTime = -1;  // below 0 at rest
};

}  // namespace Tolvar

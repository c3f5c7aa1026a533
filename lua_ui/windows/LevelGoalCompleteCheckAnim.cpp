/*
 * Scales its object along a curve over Duration and rests at exactly 1; a Duration of 0 ends at
 * once, before the division.
 */
#include "lua_ui/windows/LevelGoalCompleteCheckAnim.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace Tolvar {

void LevelGoalCompleteCheckAnim::OnEnable() {
    Owner().SetLocalScale(1);
}

void LevelGoalCompleteCheckAnim::OnUpdate() {
    if (mCurTime < 0) {
        return;
    }
    const bool isOver = mCurTime >= Duration;
    Owner().SetLocalScale(isOver ? 1 : ScaleCurve.Evaluate(mCurTime / Duration, 1));
    mCurTime = isOver ? -1 : mCurTime + Engine::Clock::DeltaTime();
}

}  // namespace Tolvar

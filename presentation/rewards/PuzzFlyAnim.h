#pragma once

#include "board/view/ThrowBev.h"
#include "board/view/ViewSettings.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Templates.h"
#include "framework/Value.h"

namespace Tolvar {

/// Has a piece of a puzzle fly to its place in a window. The window's animator stands still for a moment when that is
/// announced (Global_UIPlayPuzzFly), and goes on when the piece has arrived, which is told, too.
class PuzzFlyAnim : public Engine::Component {
public:
    Eliminate::ThrowBevConfig PuzzFlyAnimCfg;
    Engine::Handle<Engine::SceneObject> Go;  ///< the piece
    Engine::Handle<Engine::Animator> Self;

    /// Both ends are places of the world.
    void Fly(const glm::vec3& pBegin, const glm::vec3& pEnd, float pSeconds);

    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;
    OVERRIDE_FIELDS(PuzzFlyAnimCfg, Go, Self)

private:
    void OnPlayPuzzFly(int, const ZelFramework::Value&, const ZelFramework::Value&);
    void Switch(bool pOn) const;
    Eliminate::ThrowBev mThrowBev;
};

}  // namespace Tolvar

#pragma once

#include "engine/async/Task.h"
#include "engine/core/Curve.h"
#include "engine/core/Data.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

namespace Tolvar {

/// How the level screen comes in. Places of bars are anchored positions, that of the camera is beside the board; times
/// are seconds.
struct LevelEnterAnimConfig {
    struct Move {
        glm::vec2 BeginPos = glm::vec2(0);
        glm::vec2 EndPos = glm::vec2(0);
        float DelayEnterTime = 0;
        float EnterTime = 0;
        Engine::Curve Curve;
        FIELDS(BeginPos, EndPos, DelayEnterTime, EnterTime, Curve)
    };
    Move TopUI, BottomUI, SettingUI, Camera;
    FIELDS(TopUI, BottomUI, SettingUI, Camera)
};

/// Slides the parts of the window "Level" and the camera to their places. From its making until the end of Play() they
/// wait at their beginnings; if it goes earlier, they are where they belong. What is missing is left out.
class LevelEnterAnim {
public:
    LevelEnterAnim(const LevelEnterAnimConfig& pConfig, Engine::SceneObject* pLevelView, Engine::SceneObject* pCamera);
    ~LevelEnterAnim();
    LevelEnterAnim(const LevelEnterAnim&) = delete;

    Engine::Task<> Play();

private:
    struct Part {
        const LevelEnterAnimConfig::Move* mMove;
        std::function<void(const glm::vec2&)> mSet;
        Engine::Task<> Slide() const;
    };
    void Add(const LevelEnterAnimConfig::Move& pMove, Engine::SceneObject* pObject);

    std::vector<Part> mParts;
};

}  // namespace Tolvar

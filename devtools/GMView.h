#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// The panel of whoever develops the game: jumps to levels, shows them again, helps in them, and tells the frame rate.
class GMView {
public:
    void Show();
    void Hide() const;
    void Update();

private:
    void Init();
    void JumpLevel() const;

    Engine::Handle<Engine::SceneObject> mGo;
    int mFrames = 0;
    float mTime = 0;  // that they took
};

}  // namespace Tolvar

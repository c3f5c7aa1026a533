#pragma once

#include "engine/async/Task.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "ui/ConfigAsset.h"

#include <functional>

/// What helps to make effects.
namespace ParticleShadow2D::Core {

/// A backdrop for scenes in which effects are tried: an interface before the main camera, with a picture.
class BackgroundCreator : public Engine::Component {
public:
    std::string UIRoot;  ///< a template with the canvas "GlobalCanvas"
    std::shared_ptr<Engine::Sprite> Bg;

    void InitBg() const;
    void OnStart() override { InitBg(); }
    OVERRIDE_FIELDS(UIRoot, Bg)
};

/// Pools of the board whose views are made anew during a level, after their templates have been changed.
struct ResRefresh : Tolvar::ConfigAsset<ResRefresh> {
    std::vector<int> PoolTypes;
    FIELDS(PoolTypes)

    void Refresh() const;
};

/// Calls functions so many times a second until they are stopped.
class UpdateInEditorUtil {
public:
    int StartUpdate(std::function<void()> pUpdate, float pFrame);
    void StopUpdate(int pId) { mRunning.Stop(pId); }
    void StopAllUpdate() { mRunning.StopAll(); }

private:
    Engine::Routines mRunning;
};

}  // namespace ParticleShadow2D::Core

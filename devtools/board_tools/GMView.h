#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// The panel of whoever develops the game: it jumps to levels, shows played ones again, helps in them, and takes
/// commands, see RunGMCommand().
class GMView {
public:
    void Show();
    void Hide() const;
    /// Null before it is first shown.
    Engine::SceneObject* Go() const { return mGo; }

private:
    void Init();
    void Switch() const;
    void ShowRecords() const;
    void JumpLevel() const;
    void RunCommand() const;
    Engine::SceneObject& Node(const char* pName) const { return *mGo->FindDeep(pName); }

    Engine::Handle<Engine::SceneObject> mGo;
};

}  // namespace Tolvar

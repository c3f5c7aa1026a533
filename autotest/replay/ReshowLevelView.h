#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar::AutoTestNew {
class MovePlayer;
}

namespace Tolvar::AutoTestNew::ReshowLevel {

/// The panel of the tools that play by themselves, for developers who started the game with --tools: it replays a
/// folder of records and shows how far that is, or a single record, and lets the open level be played.
class ReshowLevelView : public Engine::Component {
public:
    /// Shows the panel, once the game has windows. It needs no --tools for that.
    void Open() {
        if (!mGroup) {
            Init();
        }
    }
    void OnUpdate() override;

private:
    void Init();
    void Show(const char* pLabel, const std::string& pText) const;
    void Run() const;
    void Play(std::shared_ptr<MovePlayer> pPlayer) const;

    Engine::Handle<Engine::SceneObject> mGroup;
};

}  // namespace Tolvar::AutoTestNew::ReshowLevel

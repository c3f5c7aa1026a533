#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// A panel for whoever films the game: how large the picture is, whether it fills the display, and the colour behind
/// it, which stays for the next time.
class ResolutionSetup : public Engine::Component {
public:
    static void Open();
    /// Green until another one has been chosen.
    static glm::vec4 Color();

    void OnStart() override;

private:
    void Apply();
    void ShowColor() const;
};

}  // namespace Tolvar

#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// A panel for whoever films the game: how large the picture is, whether it fills the display, and the colour behind
/// it, which stays for the next time.
class ResolutionSetup : public Engine::Component {
public:
    static void Open();
    /// Clear until the panel has been open in this run.
    static glm::vec4 Color() { return sColor; }

    void OnStart() override;

private:
    void Apply();
    void ShowColor() const;

    static inline glm::vec4 sColor = glm::vec4(0);
};

}  // namespace Tolvar

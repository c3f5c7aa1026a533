#pragma once

#include "engine/scene/Templates.h"

#include <memory>
#include <string>
#include <vector>

namespace MeshCombineLib {

/// For those who make characters: tells with which shaders their parts are drawn, and bakes them all at once, so that one
/// that cannot be baked is found before it walks through the home world. Each action is a call of the console or a script.
class CharacterBakerControllerInEditor : public Engine::Component {
public:
    std::vector<std::string> Characters, BlackList;   ///< templates, and those among them that are left out
    std::vector<std::string> BlackGPUAnimationList;   ///< … of baking
    FIELDS(Characters, BlackList, BlackGPUAnimationList)

    std::vector<std::string> GetCharacters() const;
    /// A text in the log for each shader, with the parts that have it.
    void DebugShaders() const;
    /// Leaves a child with the results, each an object that is named after its template; it takes the place of the last
    /// one. Returns how many could be baked.
    int BakeGPUAnimation();
};

}  // namespace MeshCombineLib

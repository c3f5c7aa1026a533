#pragma once

#include "engine/scene/Templates.h"
#include "framework/scene/DeveloperTool.h"

#include <memory>
#include <string>
#include <vector>

namespace MeshCombineLib {

/// A tool for people who make characters: tells which shaders draw their parts, and bakes all characters at once, so
/// that one that cannot be baked is found before it walks through the home world.
class CharacterBakerControllerInEditor : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<std::string> Directories;            ///< folders in which characters are searched
    std::vector<std::string> Characters, BlackList;  ///< templates; those in BlackList are left out
    std::vector<std::string> BlackGPUAnimationList;  ///< templates that are not baked
    OVERRIDE_FIELDS(Directories, Characters, BlackList, BlackGPUAnimationList)

    /// Fills Characters with all templates in Directories whose "Root" has an animator and parts, and logs their names.
    void RefreshTemplatesFromDirectories();
    std::vector<std::string> GetCharacters() const;
    /// A text in the log for each shader, with the parts that have it.
    void DebugShaders() const;
    /// Leaves a child with the results, each an object that is named after its template; it takes the place of the last
    /// one. Returns how many could be baked.
    int BakeGPUAnimation();

    std::vector<Operation> Operations() override;
};

}  // namespace MeshCombineLib

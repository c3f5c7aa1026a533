#pragma once

#include "engine/scene/Templates.h"
#include "framework/scene/DeveloperTool.h"

#include <memory>
#include <string>
#include <vector>

namespace MeshCombineLib {

/// For those who make characters: tells with which shaders their parts are drawn, and bakes them all at once, so that one
/// that cannot be baked is found before it walks through the home world.
class CharacterBakerControllerInEditor : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<std::string> Directories;            ///< of templates
    std::vector<std::string> Characters, BlackList;  ///< templates, and those among them that are left out
    std::vector<std::string> BlackGPUAnimationList;  ///< … of baking
    FIELDS(Directories, Characters, BlackList, BlackGPUAnimationList)

    /// The characters are all in the folders whose "Root" has an animator and parts. Their names go to the log.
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

#pragma once

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <memory>
#include <string>
#include <vector>

namespace GPUAnimationLib {

/// An animation as rows of the figure's texture, from its first moment to its last.
struct GPUAnimationData {
    std::string Name;
    int StartIndex = 0;
    int Length = 0;
    bool Loop = false;
    float SampleFrameRate = 0;  ///< rows a second

    float Seconds() const { return static_cast<float>(std::max(Length - 1, 1)) / SampleFrameRate; }
};

/// A character that the graphics device moves. All its parts are one mesh, whose vertices know their part; where each
/// part is in each sampled moment lies in a texture, which the shader reads.
class BakedFigure {
public:
    /// Bakes a template whose "Root" has the parts below it and an Animator that moves them: all its states are played
    /// once. All users of a template share one result. Any other template gives null, and a line in the log.
    static std::shared_ptr<const BakedFigure> Of(const std::string& pTemplate);

    const std::shared_ptr<Engine::Mesh> Mesh = std::make_shared<Engine::Mesh>();
    std::shared_ptr<Engine::Material> Material;
    std::vector<GPUAnimationData> AnimationDatas;
    Engine::Bounds Bounds;  ///< of all moments

    /// Null when there is none.
    const GPUAnimationData* Find(const std::string& pAnimation) const;
    /// The part at this path from "Root"; -1 when there is none.
    int PartOf(const std::string& pPath) const;
    /// Where a part is, between two rows.
    glm::mat4 PlaceOf(int pPart, float pRow) const;

private:
    bool Bake(Engine::SceneObject& pRoot);

    std::vector<std::string> mParts;
    std::vector<glm::mat4> mPlaces;  // row by row
};

}  // namespace GPUAnimationLib

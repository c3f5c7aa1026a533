#pragma once

#include "world/gpu_animation/CrowdMesh.h"

#include <span>
#include <vector>

namespace MeshCombineLib {

/// Shows the meshes of many objects as one, in one call of the graphics device, and goes on following each of them. The
/// shader is that of baked figures, so what counts of them are their vertices' colours.
///
///     combiner.AddDelete(parts, {});
///     combiner.Apply();               // from here on the parts do not draw themselves
class MeshCombiner : public Engine::MeshRenderer {
public:
    using Objects = std::span<const Engine::Handle<Engine::SceneObject>>;

    /// Takes effect with the next Apply(). What is deleted draws itself again.
    void AddDelete(Objects pAdd, Objects pDelete);
    void Apply();
    /// Nothing is combined any more.
    void Clear();
    /// Whether somebody has destroyed a part that is combined; the next Apply() leaves it out.
    bool HasLostParts() const;
    int VertexCount() const { return Mesh ? static_cast<int>(Mesh->Positions.size()) : 0; }

    /// The middle of the small box that its bounds are. Its own object may be anywhere.
    glm::vec3 Center = glm::vec3(0);
    Engine::Bounds WorldBounds() const override { return {Center - glm::vec3(0.5f), Center + glm::vec3(0.5f)}; }
    void Draw(Engine::DrawList& pList) override;
    void OnDestroy() override { Clear(); }

private:
    std::vector<Engine::Handle<Engine::MeshRenderer>> mParts;
    GPUAnimationLib::PartPlaces mPlaces;  // from the center, since half floats are exact only near it
};

}  // namespace MeshCombineLib

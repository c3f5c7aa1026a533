#pragma once

#include "world/gpu_animation/CrowdMesh.h"

#include <span>
#include <vector>

namespace MeshCombineLib {

/// Draws the meshes of many objects in one call of the graphics device, each where its object is. The position of the
/// combiner's own object only decides whether and in which order they are drawn. The shader is that of baked figures:
/// it uses the vertex colours of the parts, not their materials.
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

    /// A small box around the combiner's own object, wherever the parts are.
    Engine::Bounds WorldBounds() const override;
    void Draw(Engine::DrawList& pList) override;
    void OnDestroy() override { Clear(); }

private:
    std::vector<Engine::Handle<Engine::MeshRenderer>> mParts;
    GPUAnimationLib::PartPlaces mPlaces;  // relative to the combiner's object; half floats are coarse far from it
};

}  // namespace MeshCombineLib

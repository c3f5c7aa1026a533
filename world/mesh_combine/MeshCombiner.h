#pragma once

#include "world/gpu_animation/CrowdMesh.h"

#include <span>
#include <vector>

namespace MeshCombineLib {

/// Shows the meshes of many objects as one, in one call of the graphics device, and goes on following each of them,
/// wherever its own object is; that one decides before and after what it is drawn. The shader is that of baked figures, so
/// what counts of the parts are their vertices' colours.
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

    /// A small box around its own object.
    Engine::Bounds WorldBounds() const override;
    void Draw(Engine::DrawList& pList) override;
    void OnDestroy() override { Clear(); }

private:
    std::vector<Engine::Handle<Engine::MeshRenderer>> mParts;
    GPUAnimationLib::PartPlaces mPlaces;  // from its own, which must not be far away: half floats are coarse there
};

}  // namespace MeshCombineLib

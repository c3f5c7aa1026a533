#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Poolable.h"
#include "engine/scene/SceneObject.h"

namespace ZeduvuRadur {

/// Belongs on templates whose parts are moved about while in use: an object that comes back to its pool, or is told
/// to, has itself and everything below it at its place again, drawn in the old order and with the old materials.
class ObjectGoStateRecord : public Engine::Component, public Engine::Poolable {
public:
    void CaptureState() override;
    void ResetState() override;
    void ResetRendersStartDepth();

    /// What a renderer began with; of one that came later, what it has now.
    int GetNodeStartDepth(const Engine::Renderer& pRenderer) const;
    std::shared_ptr<Engine::Material> GetNodeStartMaterial(const Engine::Renderer& pRenderer) const;

private:
    struct Place {
        Engine::Handle<Engine::SceneObject> Object;
        bool Active;
        glm::vec3 Position, Scale;
        glm::quat Rotation;
        glm::vec2 AnchorMin, AnchorMax, Pivot, SizeDelta;  ///< of a rectangle
    };
    struct Look {
        Engine::Handle<Engine::Renderer> Renderer;
        int Order;
        std::shared_ptr<Engine::Material> Material;
    };
    const Look* Find(const Engine::Renderer& pRenderer) const;

    std::vector<Place> mPlaces;
    std::vector<Look> mLooks;
};

}  // namespace ZeduvuRadur

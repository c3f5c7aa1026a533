#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "world/map/BuildMapMgr.h"

#include <cmath>

#include <map>
#include <string>
#include <vector>

namespace Tolvar::Build {

/// Parts of a template by keys of their own; the first one with a key counts.
class ReferenceCollector : public Engine::Component {
public:
    struct ReferenceCollectorData {
        std::string key;
        Engine::Handle<Engine::SceneObject> sceneObject;
        FIELDS(key, sceneObject)
    };
    std::vector<ReferenceCollectorData> data;
    OVERRIDE_FIELDS(data)

    /// The object with that key, or null.
    Engine::SceneObject* GetObject(std::string_view pKey) const {
        for (const ReferenceCollectorData& item : data) {
            if (item.key == pKey) {
                return item.sceneObject;
            }
        }
        return nullptr;
    }
    /// The component of that object.
    template <class T>
    T* Get(std::string_view pKey) const {
        Engine::SceneObject* object = GetObject(pKey);
        return object ? object->Get<T>() : nullptr;
    }
};

/// Lifts who hears the land when the camera sees more of it, so that the land gets quieter.
class QuarnFMODListenerFollowCamera : public Engine::Component {
public:
    Engine::Handle<Engine::Camera> targetCamera;
    float standardCameraSize = 11;  ///< at which it stays where it is
    float modifyDisFactor = 1;
    OVERRIDE_FIELDS(targetCamera, standardCameraSize, modifyDisFactor)

    void OnStart() override { _originPos = Owner().LocalPosition(); }
    void OnUpdate() override {
        constexpr float LeastChange = 0.1f;
        const float size = targetCamera ? targetCamera->OrthographicSize : _lastCameraSize;
        if (std::abs(size - _lastCameraSize) >= LeastChange) {
            _lastCameraSize = size;
            Owner().SetLocalPosition(_originPos + glm::vec3(0, (size - standardCameraSize) * modifyDisFactor, 0));
        }
    }

private:
    float _lastCameraSize = -1;
    glm::vec3 _originPos = glm::vec3(0);
};

/// Something that lies around in the home world and can be tapped; its object is named after its number.
class BuildingFreeArticleComponent : public Engine::Component {
public:
    Engine::Handle<ReferenceCollector> m_ReferenceCollector;
    OVERRIDE_FIELDS(m_ReferenceCollector)

    Engine::SceneObject* GetRootNode() const {
        return m_ReferenceCollector ? m_ReferenceCollector->GetObject("Root") : nullptr;
    }
};

/// Knows the picture that its object shows.
class TextureMoveView : public Engine::Component {
public:
    std::shared_ptr<const Engine::Texture> mTexture;
    void OnStart() override {
        if (const auto* sprite = Owner().Get<Engine::SpriteRenderer>(); sprite && sprite->Sprite) {
            mTexture = sprite->Sprite->Texture;
        } else if (const auto* mesh = Owner().Get<Engine::MeshRenderer>()) {
            mTexture = mesh->Texture;
        }
    }
};

/// A tool for people who build scenes: tells on which cell its object stands at the start, and where any cell is.
class CellPointTest : public Engine::Component {
public:
    glm::vec3 WPos = glm::vec3(0);
    glm::vec2 CellPoint = glm::vec2(0);
    OVERRIDE_FIELDS(WPos, CellPoint)

    void OnStart() override {
        WPos = Owner().Position();
        const auto cell = BuildMapMgr::Instance().On3DToCellPoint(WPos);
        CellPoint = {cell.x, cell.y};
    }
    void OnCellPointChanged(const glm::vec2& pCellPoint) {
        WPos = BuildMapMgr::Instance().OnCellePointTo3D(static_cast<int>(pCellPoint.x), static_cast<int>(pCellPoint.y));
    }
};

}  // namespace Tolvar::Build

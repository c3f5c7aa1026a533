#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Templates.h"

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
    FIELDS(data)

    /// Or null.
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

/// Something that lies around in the home world and can be tapped; its object is named after its number.
class BuildingFreeArticleComponent : public Engine::Component {
public:
    Engine::Handle<ReferenceCollector> m_ReferenceCollector;
    FIELDS(m_ReferenceCollector)

    Engine::SceneObject* GetRootNode() const {
        return m_ReferenceCollector ? m_ReferenceCollector->GetObject("Root") : nullptr;
    }
};

}  // namespace Tolvar::Build

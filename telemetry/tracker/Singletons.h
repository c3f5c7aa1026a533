#pragma once

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "framework/util/TypeName.h"

#include <memory>
#include <mutex>

namespace KELV_SDK {

/// Gives T one object for the process, made at its first use, from any thread.
template <class T>
class Singleton {
public:
    static std::shared_ptr<T> Instance() {
        const std::lock_guard lock(sMutex);
        if (!sInstance) {
            sInstance = std::make_shared<T>();
        }
        return sInstance;
    }
    /// The next use makes a new one. Who holds the old one keeps it.
    static void ResetStatic() {
        const std::lock_guard lock(sMutex);
        sInstance = nullptr;
    }

private:
    static inline std::mutex sMutex;
    static inline std::shared_ptr<T> sInstance;
};

/// Gives T, a component, one instance: the first that stands in a scene, or else a new one on an object named after its
/// class. Others that stand in scenes are destroyed with their objects. Main thread only.
template <class T>
class ComponentSingleton : public Engine::Component {
public:
    static T& Instance() {
        if (sInstance) {
            return *sInstance;
        }
        const std::vector<T*> standing = Engine::Scene::FindAll<T>();
        for (size_t i = 1; i < standing.size(); ++i) {
            standing[i]->Owner().Destroy();
        }
        if (!standing.empty()) {
            sInstance = standing.front();
            return *sInstance;
        }
        const std::string name(ZelFramework::ShortTypeName<T>());
        Engine::SceneObject* host = Engine::Scene::Find(name);
        if (!host) {
            host = Engine::SceneObject::Create(name);
            host->KeepAcrossScenes();
        }
        sInstance = &host->Add<T>();
        return *sInstance;
    }

private:
    static inline Engine::Handle<T> sInstance;
};

}  // namespace KELV_SDK

#pragma once

#include "engine/scene/SceneObject.h"
#include "framework/util/TypeName.h"

namespace ZelFramework::Utility {

/// Gives T, a component, one instance that outlives the scenes, made at its first use on an object of its own. One that
/// stands in a scene already calls SetInstance() when it wakes.
template <class T>
class ComponentSingleton : public Engine::Component {
public:
    static T& Instance() {
        if (!sInstance) {
            auto* host = Engine::SceneObject::Create(std::string(ShortTypeName<T>()));
            host->KeepAcrossScenes();
            sInstance = &host->Add<T>();
        }
        return *sInstance;
    }
    static void SetInstance(T& pInstance) { sInstance = &pInstance; }

private:
    static inline Engine::Handle<T> sInstance;
};

}  // namespace ZelFramework::Utility

#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Poolable.h"

#include <functional>
#include <vector>

namespace Module::ObjectPool {

/// For templates of which users change nearly everything: puts back places, rectangles, what renderers show and how
/// groups are faded, by one handler a component. Other kinds of components bring their own:
///
///     ObjectPoolItemReset::RegisterHandlerFactory<Lamp>([](Lamp& pLamp) -> ObjectPoolItemReset::Handler {
///         return [lamp = Handle<Lamp>(&pLamp), light = pLamp.Light] { if (lamp) { lamp->Light = light; } };
///     });
class ObjectPoolItemReset : public Engine::Component, public Engine::Poolable {
public:
    /// Puts one component back as it was when this was made.
    using Handler = std::function<void()>;
    template <class T>
    static void RegisterHandlerFactory(Handler (*pFactory)(T&)) {
        Factories().push_back(For(pFactory));
    }

    void CreateSnapshot();
    /// Puts everything back to the snapshot; without one it takes it, and that is all.
    void ResetToOriginal();

    void CaptureState() override { CreateSnapshot(); }
    void ResetState() override { ResetToOriginal(); }
    void Describe(Engine::Fields& pFields) override { pFields("includeChildren", mIncludeChildren); }

private:
    using Factory = std::function<Handler(Engine::Component&)>;
    template <class T>
    static Factory For(Handler (*pFactory)(T&)) {
        return [pFactory](Engine::Component& pComponent) {
            T* component = dynamic_cast<T*>(&pComponent);
            return component ? pFactory(*component) : nullptr;
        };
    }
    static std::vector<Factory>& Factories();
    void Gather(Engine::SceneObject& pObject);

    bool mIncludeChildren = true;
    bool mHasSnapshot = false;
    std::vector<Handler> mResetHandlers;
};

}  // namespace Module::ObjectPool

#pragma once

#include "engine/scene/Object.h"

#include <memory>
#include <string>

namespace Engine {
class SceneObject;
class Template;
}  // namespace Engine

namespace Orvale::UI {

/// What the views of a list are copies of: the template at an address, or an object that is there already.
class ItemTemplate {
public:
    bool Pooled = false;  ///< views come from the object pool and go back there

    explicit operator bool() const { return !mAddress.empty() || mObject; }
    const std::string& Address() const { return mAddress; }
    Engine::SceneObject* Object() const { return mObject.Get(); }
    /// Both tell whether it has changed, and with it how views look. An address turns pooling on.
    bool Set(const std::string& pAddress);
    bool Set(Engine::SceneObject* pObject);

    /// The original, loaded when it is asked for; null when there is none.
    Engine::SceneObject* Get();
    void Unload() { mLoaded = nullptr; }

    /// A view that is switched on; null without a template.
    Engine::SceneObject* Take(Engine::SceneObject* pParent);
    void Put(Engine::SceneObject* pView) const;

private:
    std::string mAddress;
    Engine::Handle<Engine::SceneObject> mObject;
    std::shared_ptr<Engine::Template> mLoaded;
};

}  // namespace Orvale::UI

#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {
class Label;
}

namespace Tolvar {

/// A panel over everything else that shows developers what has gone wrong. It is made with the first Show().
class ErrorView {
public:
    void Show(const std::string& pMessage);
    void Hide() const;
    /// The order among all canvases of the interface.
    void SetSortingOrder(int pOrder) const;

private:
    void Init();
    Engine::Handle<Engine::SceneObject> mGo;
};

}  // namespace Tolvar

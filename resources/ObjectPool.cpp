/*
 * Lends copies by two routes and takes them back by what the object carries. An address goes to
 * the pool service; a template object gets a listener component that lists its waiting copies, and
 * each copy's own listener points back to that one. Get takes the copy that was put back last or
 * makes a new one, and Put appends to the same list after switching the copy off. When the
 * template is destroyed, its waiting copies go with it.
 */
#include "resources/ObjectPool.h"

#include "resources/PoolExtends.h"

#include <algorithm>

using Engine::Handle;
using Engine::SceneObject;

namespace Orvale::ObjectPool {
namespace {

/// A template has its waiting copies here, a copy knows its template.
class DestroyListener : public Engine::Component {
public:
    Handle<DestroyListener> Template;
    std::vector<Handle<SceneObject>> Waiting;

    void OnDestroy() override { DestroyAll(); }
    void DestroyAll() {
        // The list is emptied before the first copy is destroyed, so the loop runs over a vector
        // that no other code can change.
        for (const Handle<SceneObject>& copy : std::exchange(Waiting, {})) {
            if (copy) {
                copy->Destroy();
            }
        }
    }
};

}  // namespace

SceneObject* Get(std::string_view pAddress, SceneObject* pParent, bool pWorldPositionStays) {
    return pAddress.empty()
               ? nullptr
               : PoolExtends::Spawn(std::string(pAddress), {.Parent = pParent, .KeepWorldPose = pWorldPositionStays});
}

SceneObject* Get(SceneObject* pTemplate, SceneObject* pParent, bool pWorldPositionStays) {
    if (!pTemplate) {
        return nullptr;
    }
    auto& listener = pTemplate->GetOrAdd<DestroyListener>();
    // A waiting copy may have been destroyed from elsewhere; its handle is then empty and is
    // dropped until a live one turns up or the list runs out.
    while (!listener.Waiting.empty()) {
        const Handle<SceneObject> copy = listener.Waiting.back();
        listener.Waiting.pop_back();
        if (copy) {
            copy->SetParent(pParent, pWorldPositionStays);
            copy->SetActive(true);
            return copy.Get();
        }
    }
    SceneObject* copy = Engine::Templates::Copy(*pTemplate, pWorldPositionStays ? nullptr : pParent);
    copy->GetOrAdd<DestroyListener>().Template = &listener;
    if (pWorldPositionStays) {
        copy->SetParent(pParent);
    }
    return copy;
}

void Put(SceneObject* pObject, float pDelay) {
    if (!pObject) {
        return;
    }
    // A template has a listener too, but its Template is empty, as is that of a copy whose
    // template is gone; both end in the last branch and are destroyed.
    const auto* copy = pObject->Get<DestroyListener>();
    if (pObject->Get<ZeduvuRadur::PooledInstance>()) {
        PoolExtends::Recycle(pObject, pDelay);
    } else if (copy && copy->Template) {
        auto& waiting = copy->Template->Waiting;
        // Putting the same copy back twice must not list it twice, or two later calls of Get would
        // hand one object to two users.
        if (std::ranges::none_of(waiting, [&](const auto& pOther) { return pOther == pObject; })) {
            waiting.emplace_back(pObject);
            pObject->SetActive(false);
            auto* pools = ZeduvuRadur::PoolService::Instance();
            pObject->SetParent(pools ? &pools->ParkingRoot() : nullptr, false);
        }
    } else {
        pObject->Destroy(pDelay);
    }
}

}  // namespace Orvale::ObjectPool

/*
 * Holds what a list copies its views from, and hands views out with Take and back with Put:
 * through the object pool when Pooled is set, by copying and destroying otherwise.
 */
#include "widgets/lists/ItemTemplate.h"

#include "engine/scene/Templates.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"
#include "resources/ObjectPool.h"

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace Orvale::UI {

bool ItemTemplate::Set(const std::string& pAddress) {
    // An empty address leaves Pooled as it was.
    Pooled |= !pAddress.empty();
    if (pAddress == mAddress) {
        return false;
    }
    mLoaded = nullptr;
    mAddress = pAddress;
    return true;
}

bool ItemTemplate::Set(SceneObject* pObject) {
    // The call stands first because it has to run in any case: it clears the address, which Get
    // and Take would prefer to the object.
    const bool changed = Set(std::string()) || mObject != pObject;
    mObject = pObject;
    return changed;
}

SceneObject* ItemTemplate::Get() {
    if (mAddress.empty()) {
        return mObject.Get();
    }
    const auto& resources = ZelDriver::GlobalResSvc;
    if (!mLoaded && resources) {
        mLoaded = resources->LoadAsset<Engine::Template>(mAddress);
    }
    return mLoaded ? &mLoaded->Object() : nullptr;
}

SceneObject* ItemTemplate::Take(SceneObject* pParent) {
    SceneObject* view = nullptr;
    if (Pooled) {
        view = mAddress.empty() ? ObjectPool::Get(mObject.Get(), pParent) : ObjectPool::Get(mAddress, pParent);
    } else if (const SceneObject* original = Get()) {
        view = Engine::Templates::Copy(*original, pParent);
    }
    if (view) {
        view->SetActive(true);
    }
    return view;
}

void ItemTemplate::Put(SceneObject* pView) const {
    if (!pView) {
        return;
    }
    if (Pooled) {
        // The view may come back scaled, and the next one to take it should find it at 1.
        pView->SetLocalScale(1);
        ObjectPool::Put(pView);
    } else {
        pView->Destroy();
    }
}

}  // namespace Orvale::UI

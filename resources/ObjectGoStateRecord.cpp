/*
 * Remembers the place, active switch and rectangle of every object in a tree, plus the order and
 * material of the renderers in it, and writes them back on demand. CaptureState fills two flat
 * lists of handles that ResetState later walks, so what was destroyed in between is skipped and
 * what was added in between is left as it is. The two getters look a renderer up in the same list.
 */
#include "resources/ObjectGoStateRecord.h"

#include "engine/scene/RectTransform.h"

#include <algorithm>

using Engine::Renderer;
using Engine::SceneObject;

namespace ZeduvuRadur {

void ObjectGoStateRecord::CaptureState() {
    mPlaces.clear();
    mLooks.clear();
    // A lambda held in an auto variable cannot name itself in its own body, so it is handed to
    // itself as the first argument.
    const auto capture = [this](const auto& pSelf, SceneObject& pObject) -> void {
        Place& place = mPlaces.emplace_back(&pObject, pObject.ActiveSelf(), pObject.LocalPosition(),
                                            pObject.LocalScale(), pObject.LocalRotation());
        // The reference to the new entry is used up before the recursion: the children are
        // appended to the same vector, which may move its elements and leave the reference
        // dangling.
        if (const Engine::RectTransform* rect = pObject.Rect()) {
            place.AnchorMin = rect->AnchorMin();
            place.AnchorMax = rect->AnchorMax();
            place.Pivot = rect->Pivot();
            place.SizeDelta = rect->SizeDelta();
        }
        for (SceneObject* child : pObject.Children()) {
            pSelf(pSelf, *child);
        }
    };
    capture(capture, Owner());
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>(true)) {
        mLooks.push_back({renderer, renderer->Order, renderer->Material});
    }
}

void ObjectGoStateRecord::ResetState() {
    for (const Place& place : mPlaces) {
        if (!place.Object) {
            continue;
        }
        if (Engine::RectTransform* rect = place.Object->Rect()) {
            rect->SetAnchors(place.AnchorMin, place.AnchorMax);
            rect->SetPivot(place.Pivot);
            rect->SetSizeDelta(place.SizeDelta);
        }
        place.Object->SetLocalPosition(place.Position);
        place.Object->SetLocalRotation(place.Rotation);
        place.Object->SetLocalScale(place.Scale);
        place.Object->SetActive(place.Active);
    }
    for (const Look& look : mLooks) {
        if (look.Renderer) {
            look.Renderer->Material = look.Material;
        }
    }
    ResetRendersStartDepth();
}

// Touches the order alone, so a caller can restore the drawing order while changed materials and
// places stay.
void ObjectGoStateRecord::ResetRendersStartDepth() {
    for (const Look& look : mLooks) {
        if (look.Renderer) {
            look.Renderer->Order = look.Order;
        }
    }
}

const ObjectGoStateRecord::Look* ObjectGoStateRecord::Find(const Renderer& pRenderer) const {
    const auto look = std::ranges::find(mLooks, &pRenderer, [](const Look& pLook) { return pLook.Renderer.Get(); });
    return look == mLooks.end() ? nullptr : &*look;
}

int ObjectGoStateRecord::GetNodeStartDepth(const Renderer& pRenderer) const {
    const Look* look = Find(pRenderer);
    return look ? look->Order : pRenderer.Order;
}

std::shared_ptr<Engine::Material> ObjectGoStateRecord::GetNodeStartMaterial(const Renderer& pRenderer) const {
    const Look* look = Find(pRenderer);
    return look ? look->Material : pRenderer.Material;
}

}  // namespace ZeduvuRadur

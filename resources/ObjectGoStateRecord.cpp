#include "resources/ObjectGoStateRecord.h"

#include "engine/scene/RectTransform.h"

using Engine::SceneObject;

namespace ZeduvuRadur {

void ObjectGoStateRecord::CaptureState() {
    const auto capture = [this](const auto& pSelf, SceneObject& pObject) -> void {
        Place& place = mPlaces.emplace_back(&pObject, pObject.LocalPosition(), pObject.LocalRotation());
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
    for (SceneObject* child : Owner().Children()) {
        capture(capture, *child);
    }
    for (Engine::Renderer* renderer : Owner().GetAllInChildren<Engine::Renderer>(true)) {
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
    }
    for (const Look& look : mLooks) {
        if (look.Renderer) {
            look.Renderer->Order = look.Order;
            look.Renderer->Material = look.Material;
        }
    }
}

}  // namespace ZeduvuRadur

/*
 * Takes a snapshot of an object as a list of closures, each holding a handle and the old values of
 * one thing, and resets the object by running them all. Gather builds the list: one closure for
 * the place or rectangle of an object, then one for each factory that accepts one of its
 * components, then the same for the children if they are included. Running the closures does not
 * use them up, so one snapshot serves any number of resets.
 */
#include "resources/ObjectPoolItemReset.h"

#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"

using Engine::CanvasGroup;
using Engine::Renderer;
using Engine::SceneObject;

namespace Module::ObjectPool {
namespace {

using Handler = ObjectPoolItemReset::Handler;

Handler OfPlace(SceneObject& pObject) {
    return [object = Engine::Handle(&pObject), position = pObject.LocalPosition(), rotation = pObject.LocalRotation(),
            scale = pObject.LocalScale()] {
        if (object) {
            object->SetLocalPosition(position);
            object->SetLocalRotation(rotation);
            object->SetLocalScale(scale);
        }
    };
}

/// Puts back a rectangle; turns and scales are left to others.
Handler OfRectangle(SceneObject& pObject) {
    // Dereferences the rectangle unchecked, so the object must have one; Gather picks this
    // function only after testing for it.
    const Engine::RectTransform& rect = *pObject.Rect();
    return [object = Engine::Handle(&pObject), min = rect.AnchorMin(), max = rect.AnchorMax(), pivot = rect.Pivot(),
            position = rect.AnchoredPosition(), size = rect.SizeDelta()] {
        if (object) {
            object->Rect()->SetAnchors(min, max);
            object->Rect()->SetPivot(pivot);
            object->Rect()->SetAnchoredPosition(position);
            object->Rect()->SetSizeDelta(size);
        }
    };
}

Handler OfRenderer(Renderer& pRenderer) {
    return [renderer = Engine::Handle(&pRenderer), enabled = pRenderer.Enabled(), material = pRenderer.Material,
            block = pRenderer.Block] {
        if (renderer) {
            renderer->SetEnabled(enabled);
            renderer->Material = material;
            renderer->Block = block;
        }
    };
}

Handler OfGroup(CanvasGroup& pGroup) {
    return [group = Engine::Handle(&pGroup), alpha = pGroup.Alpha, interactable = pGroup.Interactable,
            blocks = pGroup.BlocksRaycasts, ignores = pGroup.IgnoreParentGroups] {
        if (group) {
            group->Alpha = alpha;
            group->Interactable = interactable;
            group->BlocksRaycasts = blocks;
            group->IgnoreParentGroups = ignores;
        }
    };
}

}  // namespace

std::vector<ObjectPoolItemReset::Factory>& ObjectPoolItemReset::Factories() {
    // Being a local static, the list is built on first use, so a registration during the static
    // initialisation of another source file finds it ready. A factory registered later has no
    // effect on snapshots that were already taken.
    static std::vector<Factory> sFactories = {For(&OfRenderer), For(&OfGroup)};
    return sFactories;
}

void ObjectPoolItemReset::Gather(SceneObject& pObject) {
    mResetHandlers.push_back(pObject.Rect() ? OfRectangle(pObject) : OfPlace(pObject));
    for (const auto& component : pObject.Components()) {
        for (const Factory& factory : Factories()) {
            // A factory made by For returns an empty handler for a component of another type,
            // which is how the list is filtered. A component that suits several factories gets a
            // handler from each, run in the order of registration.
            if (Handler handler = factory(*component)) {
                mResetHandlers.push_back(std::move(handler));
            }
        }
    }
    if (mIncludeChildren) {
        for (SceneObject* child : pObject.Children()) {
            Gather(*child);
        }
    }
}

void ObjectPoolItemReset::CreateSnapshot() {
    // Without this a second snapshot would add to the first, and a reset would run the handlers of
    // both.
    mResetHandlers.clear();
    Gather(Owner());
    mHasSnapshot = true;
}

void ObjectPoolItemReset::ResetToOriginal() {
    // With no snapshot there is nothing to go back to, so the present state becomes the one that
    // later calls restore.
    if (!mHasSnapshot) {
        CreateSnapshot();
        return;
    }
    for (const Handler& reset : mResetHandlers) {
        reset();
    }
}

}  // namespace Module::ObjectPool

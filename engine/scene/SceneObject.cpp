/*
 * Keeps the tree of objects, their active state and their components, and looks up layer names. A
 * placed object stands in one list, its parent's children or its scene's roots, which Attach and
 * Detach change. A new place or switch runs UpdateActive, which settles the flags of the subtree,
 * before UpdateComponents lets components react. Since hooks can change the tree and the component
 * lists, the code walks lists of handles, or rereads sizes, while it calls them.
 */
#include "engine/scene/SceneObject.h"

#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <array>

namespace Engine {

SceneObject::SceneObject(std::string pName) : Name(std::move(pName)) {}

SceneObject::~SceneObject() {
    for (SceneObject* child : mChildren) {
        delete child;
    }
}

SceneObject* SceneObject::Create(std::string pName, SceneObject* pParent) {
    auto* object = new SceneObject(std::move(pName));
    object->Attach(pParent, &Scene::Active());
    return object;
}

void SceneObject::Destroy(float pDelay) {
    World::DestroyLater(*this, pDelay);
}

void SceneObject::DestroyNow() {
    if (mDying) {
        return;
    }
    // Set first, so that a hook calling DestroyNow again returns at once and UpdateActive finds
    // the object inactive; the descendants follow through their parent's flag.
    mDying = true;
    UpdateActive();
    UpdateComponents();
    std::vector<Handle<Component>> components;
    ListComponents(components);
    for (Component* component : components) {
        if (component) {
            component->End();
        }
    }
    // Read before Detach clears it; the parent is told only when the object has left its list.
    SceneObject* parent = mParent;
    Detach();
    ExpireTree();
    World::Bury(this);
    if (parent) {
        parent->Tell(&Component::OnChildrenChanged);
    }
}

void SceneObject::ExpireTree() {
    Expire();
    for (const auto& component : mComponents) {
        component->Expire();
    }
    for (SceneObject* child : mChildren) {
        child->ExpireTree();
    }
}

void SceneObject::SetLayerOfTree(int pLayer) {
    Layer = pLayer;
    for (SceneObject* child : mChildren) {
        child->SetLayerOfTree(pLayer);
    }
}

void SceneObject::SetActive(bool pActive) {
    mActiveSelf = pActive;
    if (UpdateActive()) {
        UpdateComponents();
    }
}

// A root counts as active only in a scene, which keeps templates inactive. Children are visited
// only after a change, since their state depends on this flag and their own switches.
bool SceneObject::UpdateActive() {
    bool active = mActiveSelf && !mDying && (mParent ? mParent->mActive : mScene != nullptr);
    if (active == mActive) {
        return false;
    }
    mActive = active;
    for (SceneObject* child : mChildren) {
        child->UpdateActive();
    }
    return true;
}

void SceneObject::UpdateComponents() {
    // Hooks may change anything, so the list is made first and each component is asked again when its turn comes.
    std::vector<Handle<Component>> components;
    ListComponents(components);
    for (Component* component : components) {
        if (component) {
            component->Wake();
        }
    }
    // A second pass, so that the listed components have had their Wake before the first
    // UpdateLive.
    for (Component* component : components) {
        if (component) {
            component->UpdateLive();
        }
    }
}

void SceneObject::ListComponents(std::vector<Handle<Component>>& pList) const {
    for (const auto& component : mComponents) {
        pList.emplace_back(component.get());
    }
    for (const SceneObject* child : mChildren) {
        child->ListComponents(pList);
    }
}

void SceneObject::Tell(void (Component::*pHook)()) const {
    // An index and a fresh size each time, because a hook that adds a component can move the
    // vector's storage.
    for (size_t i = 0; i < mComponents.size(); ++i) {
        if (mComponents[i]->mAwake) {
            World::Call(*mComponents[i], pHook);
        }
    }
}

void SceneObject::TellTree(void (Component::*pHook)()) const {
    std::vector<Handle<Component>> components;
    ListComponents(components);
    for (Component* component : components) {
        if (component && component->mAwake) {
            World::Call(*component, pHook);
        }
    }
}

// ---- The hierarchy

std::vector<SceneObject*>* SceneObject::Siblings() const {
    return mParent ? &mParent->mChildren : mScene ? &mScene->mRoots : nullptr;
}

// Expects the object to be in no list. Pose and rectangle are brought up to date before hooks can
// run. With a parent given, pScene is ignored.
void SceneObject::Attach(SceneObject* pParent, Scene* pScene) {
    mParent = pParent;
    mScene = pParent ? nullptr : pScene;
    if (auto* siblings = Siblings()) {
        siblings->push_back(this);
    }
    MarkMoved();
    if (mRect) {
        mRect->Update();
    }
    if (UpdateActive()) {
        UpdateComponents();
    }
    if (mParent) {
        mParent->Tell(&Component::OnChildrenChanged);
    }
}

void SceneObject::Detach() {
    if (auto* siblings = Siblings()) {
        std::erase(*siblings, this);
    }
    // mActive stays as it was, so Attach calls UpdateComponents only if the new place changes it.
    mParent = nullptr;
    mScene = nullptr;
}

void SceneObject::SetParent(SceneObject* pParent, bool pKeepWorldPose) {
    if (pParent == mParent || mDying) {
        return;
    }
    if (pParent && (pParent == this || pParent->IsBelow(*this))) {
        Log::Error(Name + " cannot be put below itself", InstanceId());
        return;
    }
    // World pose and scene are reached through the old parent, so they are read before Detach.
    // With a null pParent the object becomes a root of the scene it stood in.
    glm::vec3 position = Position();
    glm::quat rotation = Rotation();
    glm::vec3 scale = Scale();
    Scene* scene = GetScene();
    // A handle, since hooks run by Attach may destroy the old parent.
    Handle<SceneObject> before = mParent;

    Detach();
    if (pKeepWorldPose) {
        // The pose must be right before a hook sees it, so it is set as if the object were there already.
        mParent = pParent;
        MarkMoved();
        glm::vec3 above = pParent ? pParent->Scale() : glm::vec3(1);
        for (int axis = 0; axis < 3; ++axis) {
            // A world scale of 6 below a parent of 2 gives 3; where the parent is flat, the local
            // scale is kept, which avoids a division by zero.
            mScale[axis] = above[axis] == 0 ? mScale[axis] : scale[axis] / above[axis];
        }
        SetRotation(rotation);
        SetPosition(position);
    }
    Attach(pParent, scene);
    if (before) {
        before->Tell(&Component::OnChildrenChanged);
    }
    TellTree(&Component::OnParentChanged);
}

bool SceneObject::IsBelow(const SceneObject& pOther) const {
    return mParent && (mParent == &pOther || mParent->IsBelow(pOther));
}

int SceneObject::SiblingIndex() const {
    auto* siblings = Siblings();
    return siblings ? static_cast<int>(std::find(siblings->begin(), siblings->end(), this) - siblings->begin()) : 0;
}

void SceneObject::SetSiblingIndex(int pIndex) {
    auto* siblings = Siblings();
    if (!siblings) {
        return;
    }
    std::erase(*siblings, this);
    // The object is already out of the list, so the size itself is a valid index: moving A to 2 in
    // A, B, C leaves B, C and inserts at the end.
    siblings->insert(siblings->begin() + std::clamp(pIndex, 0, static_cast<int>(siblings->size())), this);
    if (mParent) {
        mParent->Tell(&Component::OnChildrenChanged);
    }
}

void SceneObject::SetAsLastSibling() {
    if (auto* siblings = Siblings()) {
        SetSiblingIndex(static_cast<int>(siblings->size()) - 1);
    }
}

Scene* SceneObject::GetScene() const {
    return mParent ? mParent->GetScene() : mScene;
}

void SceneObject::KeepAcrossScenes() {
    SceneObject* root = this;
    while (root->mParent) {
        root = root->mParent;
    }
    if (root->mScene && root->mScene != &Scene::Lasting()) {
        // Moved between the lists directly, so no hook runs; pose and active state do not depend
        // on which scene it is.
        std::erase(root->mScene->mRoots, root);
        root->mScene = &Scene::Lasting();
        root->mScene->mRoots.push_back(root);
    }
}

SceneObject* SceneObject::Find(std::string_view pPath) const {
    size_t slash = pPath.find('/');
    std::string_view name = pPath.substr(0, slash);
    for (SceneObject* child : mChildren) {
        if (child->Name != name) {
            continue;
        }
        if (slash == std::string_view::npos) {
            return child;
        }
        // For "board/cells/icon" this passes on "cells/icon"; when that fails, a later child also
        // named "board" is tried.
        if (SceneObject* found = child->Find(pPath.substr(slash + 1))) {
            return found;
        }
    }
    return nullptr;
}

SceneObject* SceneObject::FindDeep(std::string_view pName) const {
    for (SceneObject* child : mChildren) {
        if (child->Name == pName) {
            return child;
        }
        if (SceneObject* found = child->FindDeep(pName)) {
            return found;
        }
    }
    return nullptr;
}

// ---- Components

Component& SceneObject::AddAsleep(const ComponentType& pType) {
    mComponents.push_back(pType.Create());
    Component& component = *mComponents.back();
    component.mOwner = this;
    component.mType = &pType;
    return component;
}

Component& SceneObject::Add(const ComponentType& pType) {
    Component& component = AddAsleep(pType);
    component.Wake();
    component.UpdateLive();
    return component;
}

void SceneObject::Remove(Component& pComponent) {
    auto found = std::find_if(mComponents.begin(), mComponents.end(),
                              [&](const auto& pOwn) { return pOwn.get() == &pComponent; });
    if (found == mComponents.end()) {
        return;
    }
    // Taken out of the list before its hooks run, so searches no longer find it and hooks can
    // change the list; the local pointer keeps it alive until Bury takes it.
    std::unique_ptr<Component> removed = std::move(*found);
    mComponents.erase(found);
    removed->SetEnabled(false);
    removed->StopRoutines();
    removed->End();
    removed->Expire();
    World::Bury(std::move(removed));
}

// ---- Layers

namespace {

std::array<std::string, Layers::Count> sLayerNames = {"Default", "", "", "", "", "UI"};

}  // namespace

int Layers::Find(std::string_view pName) {
    auto found = std::find(sLayerNames.begin(), sLayerNames.end(), pName);
    if (!pName.empty() && found != sLayerNames.end()) {
        return static_cast<int>(found - sLayerNames.begin());
    }
    // One without a name is called by its number.
    const int number = ReadNumber<int>(pName).value_or(-1);
    // A number of 7 stays 7, while 32 and -5 both give -1.
    return number < Count ? std::max(number, -1) : -1;
}

void Layers::Name(int pLayer, std::string pName) {
    // Throws std::out_of_range for a number outside 0 to 31; -1 turns into a huge index.
    sLayerNames.at(static_cast<size_t>(pLayer)) = std::move(pName);
}

}  // namespace Engine

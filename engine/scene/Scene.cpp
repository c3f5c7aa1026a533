#include "engine/scene/Scene.h"

#include "engine/scene/Templates.h"

#include <algorithm>

namespace Engine {
namespace {

std::vector<std::unique_ptr<Scene>> sScenes;
Scene* sActive = nullptr;

template <class Match>
SceneObject* FindActive(const SceneObject& pObject, const Match& pMatch) {
    if (!pObject.Active()) {
        return nullptr;
    }
    if (SceneObject* found = pMatch(pObject)) {
        return found;
    }
    for (const SceneObject* child : pObject.Children()) {
        if (SceneObject* found = FindActive(*child, pMatch)) {
            return found;
        }
    }
    return nullptr;
}

template <class Match>
SceneObject* FindActive(const Match& pMatch) {
    for (const auto& scene : sScenes) {
        for (const SceneObject* root : scene->Roots()) {
            if (SceneObject* found = FindActive(*root, pMatch)) {
                return found;
            }
        }
    }
    return nullptr;
}

}  // namespace

Scene& Scene::Lasting() {
    if (sScenes.empty()) {
        sScenes.emplace_back(new Scene("lasting"));
    }
    return *sScenes.front();
}

Scene& Scene::Active() {
    Scene& lasting = Lasting();
    return sActive ? *sActive : lasting;
}

std::span<const std::unique_ptr<Scene>> Scene::All() {
    return sScenes;
}

Scene* Scene::Load(std::string_view pAddress, bool pAdd) {
    const SceneObject* original = Templates::Load(pAddress);
    if (!original) {
        return nullptr;
    }
    Lasting();
    while (!pAdd && sScenes.size() > 1) {
        sScenes.back()->Close();
    }
    sActive = sScenes.emplace_back(new Scene(std::string(pAddress))).get();

    // Copied as one tree, so that references between the roots lead to the copies.
    SceneObject* copy = Templates::CopyTree(*original);
    std::vector<Handle<SceneObject>> roots(copy->mChildren.begin(), copy->mChildren.end());
    for (SceneObject* root : copy->mChildren) {
        root->mParent = nullptr;
        root->mScene = sActive;
        root->MarkMoved();
    }
    sActive->mRoots.swap(copy->mChildren);
    copy->DestroyNow();
    Scene* scene = sActive;
    for (SceneObject* root : roots) {
        root->UpdateActive();
    }
    for (SceneObject* root : roots) {
        if (root) {
            root->UpdateComponents();
        }
    }
    return scene;
}

void Scene::Close() {
    if (sActive == this) {
        sActive = nullptr;
    }
    std::vector<Handle<SceneObject>> roots(mRoots.begin(), mRoots.end());
    for (SceneObject* root : roots) {
        if (root) {
            root->DestroyNow();
        }
    }
    if (this == &Lasting()) {
        return;
    }
    // What the destroyed ones left behind is kept rather than lost.
    while (!mRoots.empty()) {
        mRoots.back()->KeepAcrossScenes();
    }
    std::erase_if(sScenes, [this](const auto& pScene) { return pScene.get() == this; });
}

SceneObject* Scene::Find(std::string_view pPath) {
    size_t slash = pPath.find('/');
    return FindActive([=](const SceneObject& pObject) -> SceneObject* {
        if (pObject.Name != pPath.substr(0, slash)) {
            return nullptr;
        }
        if (slash == std::string_view::npos) {
            return const_cast<SceneObject*>(&pObject);
        }
        SceneObject* found = pObject.Find(pPath.substr(slash + 1));
        return found && found->Active() ? found : nullptr;
    });
}

SceneObject* Scene::FindByTag(std::string_view pTag) {
    return FindActive(
        [=](const SceneObject& pObject) { return pObject.Tag == pTag ? const_cast<SceneObject*>(&pObject) : nullptr; });
}

}  // namespace Engine

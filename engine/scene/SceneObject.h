#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class RectTransform;
class Scene;

/// A named node of the scene: a place in space, children, and components that make it something.
///
/// Its parent owns it, or else its scene; destroying it takes everything below along. Pointers to it hold for the call,
/// what is kept is a Handle<SceneObject>.
class SceneObject final : public Object {
public:
    /// Makes an object in the active scene, or below a parent with an untouched local pose.
    static SceneObject* Create(std::string pName, SceneObject* pParent = nullptr);

    /// When the frame ends; with a delay, when that much game time has passed. It stays usable until then.
    void Destroy(float pDelay = 0);
    void DestroyNow();

    std::string Name;
    std::string Tag;
    int Layer = 0;  ///< 0 to 31, see Layers
    void SetLayerOfTree(int pLayer);

    /// ActiveSelf is the object's own switch; Active asks whether those of all objects above are on, too.
    bool ActiveSelf() const { return mActiveSelf; }
    bool Active() const { return mActive; }
    void SetActive(bool pActive);

    // ---- The hierarchy

    SceneObject* Parent() const { return mParent; }
    std::span<SceneObject* const> Children() const { return mChildren; }
    /// Moves it to the end of the parent's children, or of the active scene. Its place in the world stays, or else its
    /// place within the parent. Not possible below itself.
    void SetParent(SceneObject* pParent, bool pKeepWorldPose = true);
    bool IsBelow(const SceneObject& pOther) const;

    int SiblingIndex() const;
    void SetSiblingIndex(int pIndex);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    /// The scene that it stands in; null for templates.
    Scene* GetScene() const;
    /// Moves its root to the scene that no load closes.
    void KeepAcrossScenes();

    /// A descendant by its path, "board/cells/icon"; inactive ones count.
    SceneObject* Find(std::string_view pPath) const;
    /// A component of such a descendant; null when either is missing.
    template <class T>
    T* Find(std::string_view pPath) const {
        const SceneObject* part = Find(pPath);
        return part ? part->Get<T>() : nullptr;
    }
    /// The first descendant of this name, depth first; inactive ones count.
    SceneObject* FindDeep(std::string_view pName) const;

    // ---- Components. The searches find derived classes and interfaces, too.

    template <class T>
    T& Add() {
        return static_cast<T&>(Add(ComponentType::Of<T>()));
    }
    Component& Add(const ComponentType& pType);

    template <class T>
    T* Get() const {
        for (const auto& component : mComponents) {
            if (T* found = dynamic_cast<T*>(component.get())) {
                return found;
            }
        }
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }

    /// The first component of a type on this object or below, depth first.
    template <class T>
    T* GetInChildren(bool pInactiveToo = false) const {
        std::vector<T*> found;
        Collect(found, pInactiveToo, true);
        return found.empty() ? nullptr : found.front();
    }
    template <class T>
    std::vector<T*> GetAllInChildren(bool pInactiveToo = false) const {
        std::vector<T*> found;
        Collect(found, pInactiveToo, false);
        return found;
    }
    /// The component of a type on this object or the nearest above.
    template <class T>
    T* GetInParents() const {
        T* found = Get<T>();
        return found || !mParent ? found : mParent->GetInParents<T>();
    }
    std::span<const std::unique_ptr<Component>> Components() const { return mComponents; }
    /// Destroys one component at once.
    void Remove(Component& pComponent);

    // ---- The pose. Angles are degrees about z, then x, then y, and read back as 0 to 360.

    const glm::vec3& LocalPosition() const { return mPosition; }
    const glm::quat& LocalRotation() const { return mRotation; }
    const glm::vec3& LocalScale() const { return mScale; }
    glm::vec3 LocalAngles() const;
    void SetLocalPosition(const glm::vec3& pPosition);
    void SetLocalRotation(const glm::quat& pRotation);
    void SetLocalScale(const glm::vec3& pScale);
    void SetLocalScale(float pScale) { SetLocalScale(glm::vec3(pScale)); }
    void SetLocalAngles(const glm::vec3& pDegrees);

    glm::vec3 Position() const { return glm::vec3(WorldMatrix()[3]); }
    glm::quat Rotation() const;
    glm::vec3 Angles() const;
    /// Exact unless rotations and uneven scales mix above it.
    glm::vec3 Scale() const;
    void SetPosition(const glm::vec3& pPosition);
    void SetRotation(const glm::quat& pRotation);
    void SetAngles(const glm::vec3& pDegrees);

    glm::vec3 ToWorld(const glm::vec3& pLocalPoint) const;
    glm::vec3 ToLocal(const glm::vec3& pWorldPoint) const;
    glm::vec3 Right() const { return Rotation() * glm::vec3(1, 0, 0); }
    glm::vec3 Up() const { return Rotation() * glm::vec3(0, 1, 0); }
    glm::vec3 Forward() const { return Rotation() * glm::vec3(0, 0, 1); }

    const glm::mat4& WorldMatrix() const;
    /// Another number whenever the world matrix has changed; for those who keep what follows from it.
    uint32_t PoseVersion() const {
        WorldMatrix();
        return mPoseVersion;
    }

    /// Objects of the interface are rectangles; null for others.
    RectTransform* Rect() const { return mRect.get(); }
    RectTransform& AddRect();

private:
    friend class Object;
    friend class Component;
    friend class RectTransform;
    friend class Scene;
    friend class Templates;
    friend class World;

    explicit SceneObject(std::string pName);
    ~SceneObject();

    template <class T>
    void Collect(std::vector<T*>& pFound, bool pInactiveToo, bool pFirstOnly) const {
        for (const auto& component : mComponents) {
            if (T* match = dynamic_cast<T*>(component.get())) {
                pFound.push_back(match);
            }
        }
        for (const SceneObject* child : mChildren) {
            if (pFirstOnly && !pFound.empty()) {
                return;
            }
            if (pInactiveToo || child->mActiveSelf) {
                child->Collect(pFound, pInactiveToo, pFirstOnly);
            }
        }
    }

    std::vector<SceneObject*>* Siblings() const;
    void Attach(SceneObject* pParent, Scene* pScene);
    void Detach();
    /// Adds a component that has not woken yet.
    Component& AddAsleep(const ComponentType& pType);
    /// Sets mActive here and below; true when it has changed.
    bool UpdateActive();
    /// Wakes, enables and disables what follows from mActive, here and below.
    void UpdateComponents();
    void ListComponents(std::vector<Handle<Component>>& pList) const;
    void TellTree(void (Component::*pHook)()) const;
    void Tell(void (Component::*pHook)()) const;
    void ExpireTree();

    void MarkMoved();
    void PlaceLocally(const glm::vec3& pPosition);

    SceneObject* mParent = nullptr;
    Scene* mScene = nullptr;  // of roots only
    std::vector<SceneObject*> mChildren;
    std::vector<std::unique_ptr<Component>> mComponents;
    std::unique_ptr<RectTransform> mRect;

    glm::vec3 mPosition = glm::vec3(0);
    glm::quat mRotation = glm::quat(1, 0, 0, 0);
    glm::vec3 mScale = glm::vec3(1);
    mutable glm::mat4 mWorld = glm::mat4(1);
    mutable uint32_t mPoseVersion = 0;
    // When set, it is set for all below, too.
    mutable bool mMoved = false;

    bool mActiveSelf = true;
    bool mActive = false;
    bool mDying = false;
};

/// The names of the object layers.
struct Layers {
    static constexpr int Count = 32;
    /// -1 for an unknown one.
    static int Find(std::string_view pName);
    static void Name(int pLayer, std::string pName);
};

}  // namespace Engine

#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// A set of objects that is loaded and closed together. There is always an active one, in which new objects appear, and
/// one that outlives all loads.
class Scene {
public:
    static Scene& Active();
    static Scene& Lasting();
    static std::span<const std::unique_ptr<Scene>> All();

    /// Opens the scene stored under an address, a template whose children become its roots, and makes it the active
    /// one. The others are closed first, unless it is to be added. Null, and nothing changed, when it cannot be read.
    /// Templates::Load has it ready in advance.
    static Scene* Load(std::string_view pAddress, bool pAdd = false);
    /// Destroys its objects now. The lasting one only loses its objects.
    void Close();

    const std::string& Address() const { return mAddress; }
    std::span<SceneObject* const> Roots() const { return mRoots; }

    // Searches go through all scenes; the first one in their order counts.
    /// Finds an active object by its name or by its path from a root, "Root/Board".
    static SceneObject* Find(std::string_view pPath);
    static SceneObject* FindByTag(std::string_view pTag);
    template <class T>
    static std::vector<T*> FindAll(bool pInactiveToo = false) {
        std::vector<T*> found;
        for (const auto& scene : All()) {
            for (const SceneObject* root : scene->mRoots) {
                if (pInactiveToo || root->Active()) {
                    auto below = root->GetAllInChildren<T>(pInactiveToo);
                    found.insert(found.end(), below.begin(), below.end());
                }
            }
        }
        return found;
    }

private:
    friend class SceneObject;
    explicit Scene(std::string pAddress) : mAddress(std::move(pAddress)) {}

    std::string mAddress;
    std::vector<SceneObject*> mRoots;
};

}  // namespace Engine

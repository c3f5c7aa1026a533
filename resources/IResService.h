#pragma once

#include "engine/assets/Assets.h"
#include "engine/async/Task.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/Contracts.h"

#include <functional>
#include <map>
#include <optional>

namespace Engine {
class ShaderVariants;
class Sprite;
}  // namespace Engine

namespace ZelFramework::Core {

/// The place where an object made from a template goes. If the parent ends while a template is loading, nothing is made.
/// What goes into the interface is seen by the cameras that see its parent.
struct SpawnPlace {
    Engine::Handle<Engine::SceneObject> Parent = {};
    bool KeepWorldPose = false;
    std::optional<glm::vec3> Position = {};  ///< in the world
    std::optional<glm::quat> Rotation = {};
    int Priority = Engine::Assets::HighestPriority;  ///< of the template, where it is still to be loaded

    void Put(Engine::SceneObject& pObject) const;
};

/// Where game code gets assets and objects from, by the bare names of their files or their paths, whoever keeps them.
/// What cannot be had is null, with a line in the log.
///
///     std::shared_ptr<Sprite> coin = ZelDriver::GlobalResSvc->LoadAsset<Sprite>("icon_coin");
///
/// An asset goes back when its last pointer goes, an object with ReleaseInstance.
class IResService : public IService {
public:
    void Init(HEnum::ContextType) override {}
    /// Lets go of shaders.
    void Dispose() override { mShaders.reset(); }

    /// A sprite may be named together with its atlas, "icons[icon_coin]". Nobody misses one without a name.
    template <class T>
    std::shared_ptr<T> LoadAsset(std::string_view pKey) {
        const std::string_view name = NameOf<T>(pKey);
        return name.empty() ? nullptr : std::dynamic_pointer_cast<T>(Load(name, Engine::AssetClass::Of<T>()));
    }
    /// Loads without holding up the frame.
    template <class T>
    Engine::Task<std::shared_ptr<T>> LoadAssetAsync(std::string pKey) {
        std::string name(NameOf<T>(pKey));
        if (name.empty()) {
            co_return nullptr;
        }
        std::shared_ptr<Engine::Asset> asset = co_await LoadAsync(std::move(name), Engine::AssetClass::Of<T>());
        co_return std::dynamic_pointer_cast<T>(std::move(asset));
    }

    /// Begins to load an asset, for whoever wants to finish that at once after all.
    template <class T>
    static std::shared_ptr<Engine::AssetRequest> Request(std::string_view pKey) {
        return Request(pKey, Engine::AssetClass::Of<T>());
    }

    /// A file's own text or bytes; none, and no line in the log, when it is not there.
    static std::optional<std::string> LoadText(std::string_view pKey);
    static bool Has(std::string_view pKey);
    /// The names of all files that lie in a folder itself.
    static std::vector<std::string> NamesIn(std::string_view pFolder);
    /// The file's path on this device, for those that read it themselves.
    static std::filesystem::path LocalFile(std::string_view pKey);

    /// An object that its owner keeps, hides and in the end destroys itself. No pool hears of it.
    static Engine::SceneObject* Create(std::string_view pKey, Engine::SceneObject* pParent);

    /// An object that is lent for a while. It may go back by itself when it is switched off.
    virtual Engine::SceneObject* Instantiate(const std::string& pKey, const SpawnPlace& pPlace = {}) = 0;
    using Spawned = std::function<void(Engine::SceneObject*)>;
    /// Makes an object without holding up the frame. pSpawned gets it at once; who waits for the task may have
    /// to do so a little longer.
    virtual Engine::Task<Engine::SceneObject*> InstantiateAsync(std::string pKey, SpawnPlace pPlace = {},
                                                                Spawned pSpawned = {}) = 0;
    /// Takes the object back, after a delay in real seconds.
    virtual void ReleaseInstance(Engine::SceneObject* pObject, double pDelay = 0) = 0;

    /// The events of a bank can be played from then on, until UnloadBank gets the name that this returns. Empty when
    /// there is no such bank.
    std::string LoadBank(std::string_view pPath);
    Engine::Task<std::string> LoadBankAsync(std::string pPath);
    void UnloadBank(std::string_view pName);

    /// The shaders to get ready before they are seen. They stay ready.
    Engine::ShaderVariants* InitShader();

protected:
    virtual std::shared_ptr<Engine::Asset> Load(std::string_view pKey, const Engine::AssetClass& pClass) = 0;
    virtual Engine::Task<std::shared_ptr<Engine::Asset>> LoadAsync(std::string pKey,
                                                                   const Engine::AssetClass& pClass) = 0;

private:
    template <class T>
    static std::string_view NameOf(std::string_view pKey) {
        return std::is_same_v<T, Engine::Sprite> ? NameInAtlas(pKey) : pKey;
    }
    static std::string_view NameInAtlas(std::string_view pKey);
    static std::shared_ptr<Engine::AssetRequest> Request(std::string_view pKey, const Engine::AssetClass& pClass);

    std::shared_ptr<Engine::ShaderVariants> mShaders;
};

}  // namespace ZelFramework::Core

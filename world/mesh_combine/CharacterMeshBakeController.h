#pragma once

#include "framework/scene/ComponentSingleton.h"
#include "world/mesh_combine/CharacterMeshCombined.h"

namespace MeshCombineLib {

/// Characters with one config, and the units that hold them.
class CharacterMeshBakeGroup {
public:
    using Destroy = std::function<void(Engine::SceneObject&)>;

    CharacterMeshBakeGroup(std::shared_ptr<const CharacterBakerConfig> pConfig, Engine::SceneObject& pParent,
                           Destroy pDestroy);
    ~CharacterMeshBakeGroup();
    CharacterMeshBakeGroup(const CharacterMeshBakeGroup&) = delete;

    /// Gives a character a unit of its own, unless it belongs elsewhere, is here already, or has only one part, which
    /// would gain nothing.
    void BakeSingleInstance(Engine::SceneObject& pInstance);
    /// Puts it into the unit with this key.
    void BakeMultiInstance(Engine::SceneObject& pInstance, const std::string& pCombinedKey);
    /// False for one that is not here.
    bool DestroyInstance(const Engine::SceneObject& pInstance);
    /// Returns how many seconds it has taken.
    float OnUpdate(MeshCombineRecorder& pRecorder, float pFreeTime);

private:
    using Single = CharacterSingleMeshCombined;
    using Multi = CharacterMultiMeshCombined;
    using Record = CharacterCombineData::Record;

    template <class Unit>
    Unit& Create(const std::shared_ptr<Engine::Template>& pTemplate);
    Record Register(Engine::SceneObject& pInstance, size_t pLeastParts);
    void DestroyIdleCombined();

    const std::shared_ptr<const CharacterBakerConfig> mConfig;
    Engine::Handle<Engine::SceneObject> mCombinedRoot;
    const Destroy mDestroy;
    std::vector<Single*> mUsableSingleCombinedList, mUsingSingleCombinedList;
    std::vector<std::pair<std::string, Multi*>> mMultiCombinedDict;
    std::vector<Record> mCombineDataDict;
};

/// Combines the meshes of characters while the game runs, a little in every frame. Who makes a character hands it over,
/// and later has it destroyed here:
///
///     controller.BakeMultiInstance(visitor, "pier");
///     if (!controller.DestroyInstance(visitor)) { … }  // it was never taken
class CharacterMeshBakeController : public ZelFramework::Utility::ComponentSingleton<CharacterMeshBakeController> {
public:
    bool Enable = false;
    int TargetFPS = 30;
    float MinUseTime = 0.002f;       ///< seconds for it in a frame that is late already
    float PauseIfCPUUseTime = 0.1f;  ///< after a frame that took so long it does nothing
    std::vector<std::shared_ptr<CharacterBakerConfig>> CharacterBakerConfigList;  ///< the first one with a name counts
    OVERRIDE_FIELDS(Enable, TargetFPS, MinUseTime, PauseIfCPUUseTime, CharacterBakerConfigList)

    void BakeSingleInstance(Engine::SceneObject& pInstance);
    void BakeMultiInstance(Engine::SceneObject& pInstance, const std::string& pCombinedKey);
    /// True when the character goes by itself, now or when it has left its mesh; else it is the caller's to destroy.
    bool DestroyInstance(const Engine::SceneObject& pInstance);
    bool DestroyGroup(const std::string& pGroupKey);
    const MeshCombineRecorder& Recorder() const { return mMeshCombineRecorder; }

    void OnWake() override { SetInstance(*this); }
    void OnStart() override { Init(); }
    void OnLateUpdate() override;
    void OnDestroy() override;

private:
    void Init();
    CharacterMeshBakeGroup* TryGetGroup(const std::string& pInstanceName);

    std::map<std::string, std::shared_ptr<CharacterBakerConfig>> mCharacterBakerConfigMap;  // by their keys
    std::map<std::string, std::string> mSceneObjectNameMap;                                 // to the keys
    std::vector<std::pair<std::string, std::shared_ptr<CharacterMeshBakeGroup>>> mGroups;
    Engine::Handle<Engine::SceneObject> mCombinedRoot;
    MeshCombineRecorder mMeshCombineRecorder;
    bool mHasInit = false;
};

}  // namespace MeshCombineLib

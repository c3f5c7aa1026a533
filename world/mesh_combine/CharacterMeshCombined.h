#pragma once

#include "engine/render/Material.h"
#include "world/mesh_combine/CharacterCombine.h"
#include "world/mesh_combine/MeshCombiner.h"

#include <functional>
#include <map>

namespace MeshCombineLib {

/// A unit with a combined mesh; its object has a MeshCombiner, too. Characters that join or leave wait until OnUpdate()
/// has time for them, and draw themselves meanwhile.
class ICharacterMeshCombined : public Engine::Component {
public:
    using Record = CharacterCombineData::Record;

    virtual void Init(const std::shared_ptr<const CharacterBakerConfig>& pConfig);
    virtual void BakeInstance(const Record& pRecord);
    /// Destroys a character: at once when it has never been in the mesh, else when it has left that.
    virtual void DestroyInstance(const Record& pRecord);
    /// Returns how many seconds it has taken.
    float OnUpdate(MeshCombineRecorder& pRecorder, float pFreeTime);
    /// Does everything that waits, however long it takes.
    void WaitForCombined(MeshCombineRecorder* pRecorder);
    void Dispose();

    /// How characters go; without one they are simply destroyed.
    std::function<void(Engine::SceneObject&)> DestroySceneObjectEvent;
    int VertexCount() const { return mVertexCount; }
    float AddDeleteTime = 0, ApplyTime = 0;  ///< milliseconds of the last change
    float IdleTime = 0;                      ///< seconds without anybody
    void UpdateIdleTime();
    void OnSetActive(bool pActivate);

    /// The character shows and hides itself again.
    static void LetGo(Engine::SceneObject& pInstance);

protected:
    /// Whether it stops when its time is over.
    virtual bool IsShared() const = 0;
    /// The position that the unit's object shall take; none leaves it where it is.
    virtual std::optional<glm::vec3> WantedCenter() const = 0;
    virtual void OnHideSceneObject(bool pIsHide, int pIndex) = 0;
    virtual void OnFadeInOutSceneObject(bool pIsFadeOut, Engine::Property pColor, float pDuration) = 0;

    Engine::Handle<MeshCombiner> mCombiner;
    std::shared_ptr<const CharacterBakerConfig> mConfig;

private:
    bool UnBakeInstance(CharacterCombineData& pRecord);
    void Destroy(const Record& pRecord);
    void DestroyInstances();
    /// Takes the first one of a list, and notes its parts. Returns their vertices.
    int Take(std::vector<Record>& pFrom, bool pIsCombining);
    float AddDeleteApply();
    void UpdateBounds();

    std::vector<Record> mCombineLst, mUnCombineLst, mToDestroySceneObjectLst;
    std::vector<Engine::Handle<Engine::SceneObject>> mToAddSceneObjectLst, mToDeleteSceneObjectLst;
    int mVertexCount = 0;
};

/// Holds one character, and fades with it.
class CharacterSingleMeshCombined final : public ICharacterMeshCombined {
public:
    Engine::Handle<Engine::SceneObject> ObjectToCombine;
    void BakeInstance(const Record& pRecord) override;
    void DestroyInstance(const Record& pRecord) override;

private:
    bool IsShared() const override { return false; }
    std::optional<glm::vec3> WantedCenter() const override;
    void OnHideSceneObject(bool pIsHide, int) override { OnSetActive(!pIsHide); }
    void OnFadeInOutSceneObject(bool pIsFadeOut, Engine::Property pColor, float pDuration) override;

    Engine::Handle<Engine::SceneObject> mFirstPart;
};

/// Holds a crowd, which is seen as long as one of it is.
class CharacterMultiMeshCombined final : public ICharacterMeshCombined {
public:
    int InstanceCount() const { return static_cast<int>(mObjectsToCombineActivatedDict.size()); }
    void BakeInstance(const Record& pRecord) override;
    void DestroyInstance(const Record& pRecord) override;

private:
    bool IsShared() const override { return true; }
    std::optional<glm::vec3> WantedCenter() const override;
    void OnHideSceneObject(bool pIsHide, int pIndex) override;
    void OnFadeInOutSceneObject(bool, Engine::Property, float) override {}

    struct Member {
        Engine::Handle<Engine::SceneObject> Instance;
        bool IsShown = true;
    };
    std::map<int, Member> mObjectsToCombineActivatedDict;
};

}  // namespace MeshCombineLib

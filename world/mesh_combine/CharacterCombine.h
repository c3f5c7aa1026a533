#pragma once

#include "engine/scene/Templates.h"
#include "ui/ConfigAsset.h"

#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

/// Characters are drawn part by part. To draw fewer times, the parts of a character, or of a whole crowd, can be combined
/// while the game runs: units hold the combined meshes, groups of characters their units, and a controller shares out the
/// time that it takes.
namespace MeshCombineLib {

class ICharacterMeshCombined;

/// A group of characters, and what its units are made from.
struct CharacterBakerConfig : Tolvar::ConfigAsset<CharacterBakerConfig> {
    std::string Key;
    int SingleCombinedInitialSize = 0, MultiCombinedInitialSize = 0;  ///< units that are kept when nobody needs them
    float BoundsY = 0;                                                ///< the height at which a crowd's bounds lie
    bool EnableAutoDestroyCombined = false;
    float AutoDestroyCombinedTime = 0;  ///< seconds without work, after which a unit may go
    std::shared_ptr<Engine::Template> SingleMeshCombinedTemplate, MultiMeshCombinedTemplate;
    std::vector<std::string> SceneObjectNameList;  ///< of its characters; none for all
    FIELDS(Key, SingleCombinedInitialSize, MultiCombinedInitialSize, BoundsY, EnableAutoDestroyCombined,
           AutoDestroyCombinedTime, SingleMeshCombinedTemplate, MultiMeshCombinedTemplate, SceneObjectNameList)

    bool Contains(const std::string& pName) const {
        return SceneObjectNameList.empty() || std::ranges::count(SceneObjectNameList, pName) > 0;
    }
    void InitSceneObjectNameList(std::span<Engine::SceneObject* const> pObjects, bool pHasCloneSuffix);
};

enum class CombineStatus { Invalid, Combining, Combined, UnCombining, UnCombine };

/// How it stands with one character.
struct CharacterCombineData {
    using Record = std::shared_ptr<CharacterCombineData>;

    CombineStatus Status = CombineStatus::Invalid;
    Engine::Handle<Engine::SceneObject> Instance;
    ICharacterMeshCombined* BelongCombined = nullptr;
    std::vector<Engine::Handle<Engine::SceneObject>> ObjectsToCombine;
    int VertexCount = 0;
    bool NeedDestroyAfterUnCombined = false;

    void Init(Engine::SceneObject& pInstance);
    void Reset();
};

namespace MeshCombineUtils {

/// How many vertices an object shows itself.
int CheckIsMeshSceneObjectAndReturnVertexCount(const Engine::SceneObject& pObject);
/// All with a mesh, the object itself first. Returns how many vertices they have together.
int GetMeshSceneObjectsAndReturnVertexCount(Engine::SceneObject& pObject,
                                            std::vector<Engine::Handle<Engine::SceneObject>>& pObjects);

}  // namespace MeshCombineUtils

/// Knows how long frames take, and what it costs to combine. All times are real seconds.
class MeshCombineRecorder {
public:
    int Fps = 0;          ///< of the last second
    float DeltaTime = 0;  ///< since the frame before
    void Update();
    /// What is left of a frame at this rate; in a late one at least the minimum.
    float GetFreeTime(int pTargetFps, float pMinFreeTime) const;
    void Record(int pVertexCount, float pUseTime);
    float PredictUseTime(int pVertexCount) const;

private:
    double mLastTime = 0;
    float mWindowTime = 0;
    int mWindowFrames = 0;
    int mTotalVertexCount = 0;
    float mTotalUseTime = 0;
};

}  // namespace MeshCombineLib

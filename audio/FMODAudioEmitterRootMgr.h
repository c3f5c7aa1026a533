#pragma once

#include "engine/core/Signal.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <vector>

/// The sounds of the home world: its lands, buildings and port.
namespace QsFMOD {

class QuarnFmodAECtrl;

/// The lands by their numbers: MapQuarn is the map itself, 100 to 130 are the others.
enum class QuarnType : int { Empty = -1, MapQuarn = 0, Quarn100 = 100, Quarn130 = 130 };

/// Stands in the scene of the home world and owns what is heard there: it makes the emitters of the land that is shown,
/// from templates, and tells all emitters when to play and how loud. It knows the game's five buses, too, which can be
/// silenced whether there is a manager or not.
class FMODAudioEmitterRootMgr : public Engine::Component {
public:
    static inline Engine::Handle<FMODAudioEmitterRootMgr> Instance;  ///< the first that has started

    // ---- Buses: 0 silences one, anything else opens it.

    static void SetSystemBusVolume(float pVolume);
    static void SetBuildBgmBusVolume(float pVolume);
    static void SetMatchBgmBusVolume(float pVolume);
    static void SetBuildSfxBusVolume(float pVolume);
    static void SetMatchSfxBusVolume(float pVolume);
    /// 0 while the player has muted the sounds, else 1.
    static float GetCurVolume();

    // ---- What the emitters listen to

    static inline Engine::Signal<float> OnSetVolume;  ///< all but those of music
    static inline Engine::Signal<const std::vector<int>&> OnUpdateBuildingAudioEmitter;
    static inline Engine::Signal<float> OnUpdateBgmVolume;
    static inline Engine::Signal<> OnFMODPlayAction;
    static inline Engine::Signal<> OnBgmPlayAction;

    // ---- Volumes

    static inline float startSetVolume = -1;  ///< for the manager's start; -1 is none
    float CurrentVolume = -1;                 ///< of the emitters; -1 until it is set
    /// Goes there within half a second.
    void SetAllEmitterVolume(float pVolume);
    void SetBgmEmitterVolume(float pVolume);

    // ---- The land that is shown

    QuarnType CurQuarnType = QuarnType::Empty;
    /// Whether the banks are there; set by scripts.
    bool LoadFModFinish = false, LoadBgmFModFinish = false;
    /// The emitters of another land have to be removed before.
    void OnLoadQuarnAudioEmitter(QuarnType pType);
    void OnRemoveQuarnAudioEmitterNode();
    void OnPlayQuarnBgmEmitter(QuarnType pType);
    void RemoveBgmEmitter();
    void OnPlayerAllEmitter() { OnFMODPlayAction(); }
    /// The land's music, or the home world's own.
    void OnPlayerBgm();

    /// The unlocked buildings of the land.
    void UpdateTargetQuarnBuildingAudioEmitter(QuarnType pType, const std::vector<int>& pBuildingIds);
    /// Keeps buildings for the manager's start.
    static void AddStartUpdateBuildingAudioEmitterList(QuarnType pType, std::vector<int> pBuildingIds);
    void UpdateTargetQuarnPortPlayState(QuarnType pType, bool pState);
    void UpdateTargetQuarnPortPos(QuarnType pType, const glm::vec3& pPosition);
    void SetQuarnBuildings(QuarnType pType, std::vector<int64_t> pBuildings) {
        quarnIDMap[pType] = std::move(pBuildings);
    }
    std::vector<int64_t> GetCurQuarnBuildingList() const;

    void OnEnable() override;
    void OnStart() override;

private:
    struct UpdateBuidlingAudioEmitterST {
        QuarnType quarnType;
        std::vector<int> buildingIdList;
    };
    /// What was made from a land's template.
    struct Node {
        Engine::Handle<Engine::SceneObject> Object;
        Engine::Handle<QuarnFmodAECtrl> Emitters;
        void Release();
    };
    static std::string PathOf(QuarnType pType);
    Node Load(const std::string& pPath);
    Engine::Task<> ChangeVolume();

    static inline std::vector<UpdateBuidlingAudioEmitterST> StartUpdateBuildingAudioEmitterQueue;

    static constexpr float volumeSmoothTime = 0.5f;
    float targetVolume = -1;
    int volumeTransitionRoutine = 0;
    std::map<QuarnType, std::vector<int64_t>> quarnIDMap;
    Node mQuarn, mQuarnBgm;
};

}  // namespace QsFMOD

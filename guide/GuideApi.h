#pragma once

#include "board/model/components/Records.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
class ParticleSystem;
}

namespace Tolvar::Guide {

/// How a part of the interface was before the guide raised it.
struct HighlighUIData {
    Engine::Handle<Engine::SceneObject> Node;
    bool HasCanvas = false;
    bool IsOverrideSorting = false;
    int SortingOrder = 0;
    int AddParticalOrder = 0;
    std::vector<Engine::Handle<Engine::ParticleSystem>> Particles;  ///< that were raised with it
};

/// What the guide does to the interface and to the level that is played.
namespace GuideApi {

/// The node at a window's name and a path in it, "Level/Cav_top"; null, with a line in the log, if there is none.
Engine::SceneObject* FindNode(const std::string& pUIPath);
/// Sorts a part by itself, with the particles below it.
HighlighUIData HighlighUI(const std::string& pUIPath, int pSortingOrder);
void ResetHighlighUI(const HighlighUIData& pData);

// ---- The level. There are no counts: the last call holds. Outside levels nothing happens.

/// The one that is played, or in the hall the next one.
int GetLevel();
bool CheckEliBoardIsStable();
bool HasSpecialPiece(Eliminate::GridPosition pPosition);
/// Sets off the special piece there, as a double tap does.
void SetOff(Eliminate::GridPosition pPosition);
void LockEliminateOperation();
/// Not when all goals are reached.
void UnlockEliminateOperation();
void AllowEliminateLogic(bool pAllow);
void AllowGiveReward(bool pAllow);
/// The level has waited for the guide.
void ContinueLevelStart();

/// The hints for players who wait.
void SetMatchHint(bool pOn);
void PlayHint(const Eliminate::HintData& pHint);
int GetMaxGridRow(const Eliminate::HintData& pHint);

// ---- What is saved, by the number of a task or of GuideDataType

int GetDataInt(int pKeyId, int pDefault);
void SaveDataInt(int pKeyId, int pValue);
std::string GetDataStr(int pKeyId, std::string_view pDefault);
void SaveDataStr(int pKeyId, std::string_view pValue);
bool CheckGuideTaskFinished(int pTaskId);
void SetGuideTaskFinished(int pTaskId);
/// Nothing is taught or told any more: all tutorials, and the chapters of the story.
void SetAllFinished();
/// Everything is 0 again.
void ClearData();

}  // namespace GuideApi

}  // namespace Tolvar::Guide

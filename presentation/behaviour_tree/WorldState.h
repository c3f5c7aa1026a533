#pragma once

#include "engine/core/Data.h"
#include "engine/core/NamedEnum.h"

#include <map>
#include <set>

namespace BT {

/// What the trees of the game know; all of it belongs to the show after a won level.
NAMED_ENUM(EState, LevelSuccessProcessCompleted = 1001, LevelSuccessSkip, LevelSuccessHasRemainStep,
           LevelSuccessLogoAppear, LevelSuccessCoinStackFlyCompleted, LevelSuccessDisappearProcessCompleted,
           LevelSuccessContinue, LevelSuccessActiveBtnSkip, LevelSuccessHideBtnSkip, LevelSuccessActiveBtnContinue,
           LevelSuccessHideBtnContinue, LevelSuccessHasHFReward, LevelSuccessHFInitCompleted,
           LevelSuccessHFRewardCompleted, LevelSuccessHFIsActive, TriggerBoardPropCompleted);

/// States that a node asks for; an object in data files: {"LevelSuccessSkip": false}
using StateValues = std::map<EState, bool>;
void ReadValue(const Engine::DataNode& pNode, StateValues& pValue);

/// Switches that the nodes of a tree read and set. One that is missing is neither on nor off.
class WorldState {
public:
    void Set(EState pKey, bool pValue) { mBoolItems[pKey] = pValue; }
    void Set(const StateValues& pValues) {
        for (const auto& [key, value] : pValues) {
            Set(key, value);
        }
    }
    bool Get(EState pKey, bool pDefault = false) const {
        const auto found = mBoolItems.find(pKey);
        return found == mBoolItems.end() ? pDefault : found->second;
    }
    bool CheckValue(EState pKey, bool pValue) const { return Get(pKey, !pValue) == pValue; }
    bool CheckValues(const StateValues& pValues) const;

    void SetNodeProcessed(int pNodeId) { mNodeProcessed.insert(pNodeId); }
    bool CheckNodeProcessed(int pNodeId) const { return mNodeProcessed.contains(pNodeId); }
    void Reset() { *this = {}; }

private:
    StateValues mBoolItems;
    std::set<int> mNodeProcessed;
};

/// Who runs a tree, and what surrounds it; each has switches of its own.
struct IAgent {
    virtual ~IAgent() = default;
    virtual int GetID() const = 0;
    virtual WorldState& GetSelfState() = 0;
};
struct IContext {
    virtual ~IContext() = default;
    virtual int GetID() const = 0;
    virtual WorldState& GetWorldState() = 0;
};

}  // namespace BT

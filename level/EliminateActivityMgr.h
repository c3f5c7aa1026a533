#pragma once

#include "board/model/RunningLevel.h"

namespace ZelFramework {
class Value;
}

namespace Tolvar {

/// Lets the events of the home world take part in a level: each names a kind of cell, and what the level brings of it
/// is counted until the level ends. Scripts name them anew for each level.
class EliminateActivityMgr : public LevelActivities {
public:
    EliminateActivityMgr();
    ~EliminateActivityMgr() override;

    void Reset() override { mFocusItemDict.clear(); }
    bool TryCollect(int pCellId, int pCount) override;
    std::map<int, int> GetEliminateActivityData() const override;

    bool CheckIsHFCollectNormal1() const override { return CheckIsHFCollector(1010101); }
    bool CheckIsHFCollectFly() const override { return CheckIsHFCollector(1040001); }
    /// Whether somebody does. It was counted when the goals were met.
    bool TryCollectInBonusTime(Eliminate::GridPosition) override {
        return CheckIsHFCollectNormal1() || CheckIsHFCollectFly();
    }

private:
    using Value = ZelFramework::Value;
    void Handle_AddEliminateActivityCollector(int, const Value& pCellId, const Value& pPlayAnim);
    /// Each move that is left counts like the cells that it will become.
    void Handle_Eli_Goal_AllCompleted(int, const Value&, const Value&);
    bool CheckIsHFCollector(int pCellId) const;

    struct FocusItem {
        int Count = 0;
        bool IsEnableAnim = false;  ///< its event wants to be seen, and steers the bonus of a won level
    };
    std::map<int, FocusItem> mFocusItemDict;
};

}  // namespace Tolvar

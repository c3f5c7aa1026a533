#pragma once

#include "board/model/CellId.h"
#include "board/model/RunningLevel.h"
#include "level/FivePersonCompetitionController.h"
#include "level/WinStreakController.h"

namespace Tolvar {

/// Lets the events of the home world take part in a level: each names a kind of cell, and what the level brings of it
/// is counted until the level ends. Scripts name them anew for each level.
class EliminateActivityMgr : public LevelActivities {
public:
    EliminateActivityMgr(const ActivitySettings& pSettings, Eliminate::BoardView& pBoard);
    ~EliminateActivityMgr() override;

    void Reset() override;
    bool TryCollect(int pCellId, int pCount, Eliminate::GridPosition pPlace, float pDelay) override;
    std::map<int, int> GetEliminateActivityData() const override;
    /// What the level has earned for the competition that scripts run.
    int GetFivePersonCompetitionData() const { return mFivePersonCompetition.TotalScore; }

    bool CheckIsHFCollectNormal1() const override { return CheckIsHFCollector(CollectNormal1); }
    bool CheckIsHFCollectFly() const override { return CheckIsHFCollector(CollectFly); }
    /// Whether somebody collects what the move has become. It was counted when the goals were met, and is only shown;
    /// the competition counts it now.
    bool TryCollectInBonusTime(Eliminate::GridPosition pPlace) override;

    /// Tells the player of a competition before a level begins. Returns for how many milliseconds; 0 without one.
    int ShowCompetitionTip();
    WinStreakController WinStreak;

private:
    static constexpr int CollectNormal1 =
                             Eliminate::CellIdOf(Eliminate::CellType::Normal, Eliminate::ColorType::Color1),
                         CollectFly = Eliminate::CellIdOf(Eliminate::CellType::Fly);

    using Value = ZelFramework::Value;
    void Handle_OnLevelInitCompleted(int, const Value&, const Value&) { mFivePersonCompetition.TotalScore = 0; }
    void Handle_AddEliminateActivityCollector(int, const Value& pCellId, const Value& pPlayAnim);
    void Handle_Add50PVPLevelTip(int, const Value&, const Value&) { mIsNeedPopPVP50Wnd = true; }
    void Handle_FivePersonCompetitionGetNote(int, const Value&, const Value&);
    /// Each move that is left counts like the cells that it will become.
    void Handle_Eli_Goal_AllCompleted(int, const Value&, const Value&);
    bool CheckIsHFCollector(int pCellId) const;
    void PlayAnim(int pCellId, int pCount, Eliminate::GridPosition pPlace, float pDelay);

    struct FocusItem {
        int Count = 0;
        bool IsEnableAnim = false;  ///< its event wants to be seen, and steers the bonus of a won level
    };
    const ActivitySettings& mSettings;
    Eliminate::EliminatePool& mPool;
    std::map<int, FocusItem> mFocusItemDict;
    FivePersonCompetitionController mFivePersonCompetition;
    bool mIsNeedPopPVP50Wnd = false;
};

}  // namespace Tolvar

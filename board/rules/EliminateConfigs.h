#pragma once

#include "board/model/Vocabulary.h"
#include "config/SchemeMgr.h"
#include "config/tables/Board.h"

#include <array>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Tolvar::Eliminate {

/// What the board wants to know from the configuration tables, looked up once. It never changes after that, so any
/// number of boards share it.
class EliminateConfigs {
public:
    /// Damaged tables throw.
    explicit EliminateConfigs(const ZelFramework::Core::SchemeMgr& pTables);

    // ---- Cells, by their ids

    const ZelFramework::Scheme::CellItem& GetCell(int pId) const;  ///< throws for an unknown id
    bool HasCell(int pId) const { return mCells.count(pId); }
    const ZelFramework::Scheme::CellItem* GetCellScheme(CellType pType) const;  ///< its first row, or null
    /// What damages it; nothing for big cells, whose settings say it.
    const EliminateReasonSet* GetEliminateReasonCfg(int pId) const;
    /// All cells that count for a goal, in the table's order. Throws for an unknown goal.
    const std::vector<int>& GetSameGoalCells(int pGoalId) const;

    /// What still hits pieces that trigger by themselves at the end of a level.
    static constexpr EliminateReasonSet DelayTriggerPropEliminateReason = {EliminateReason::AutoTriggerProp,
                                                                           EliminateReason::Test};
    /// What still hits cells that nothing may damage any more.
    static constexpr EliminateReasonSet EmptyEliminateReason = {EliminateReason::Test};

    int CoinCount = 1;  ///< coins that a coin piece is worth

    // ---- Top levels: rounds whose levels come from groups of 15. What is missing is told in the log.

    /// Group and place in it, from 0; rounds count from 1 and the groups repeat.
    std::pair<int, int> TopLevelRoundToGroupIdAndIndexInGroup(int pRound) const;
    int GetTopLevelEditorId(int pAbTestId, int pGroupId, int pIndexInGroup) const;
    int GetTopLevelSchemeItemIndex(int pAbTestId, int pEditorLevelId) const;

private:
    void InitCells(const ZelFramework::Core::SchemeMgr& pTables);
    void InitTopLevels(const ZelFramework::Core::SchemeMgr& pTables);

    struct CellEntry {
        const ZelFramework::Scheme::CellItem* Item;
        std::optional<EliminateReasonSet> Reasons;
    };
    std::unordered_map<int, CellEntry> mCells;
    std::map<CellType, const ZelFramework::Scheme::CellItem*> mFirstRows;
    std::unordered_map<int, std::vector<int>> mGoalCells;

    struct TopLevelTable {
        std::map<int, std::vector<int>> EditorIds;  // of each group
        std::map<int, int> Rows;                    // by editor id
    };
    static constexpr int GroupSize = 15;
    std::vector<int> mGroupSequence;
    std::array<TopLevelTable, 4> mTopLevels;
};

/// How rewards grow under certain conditions, by the number of the rule and the item.
class RewardMultiplierConfig {
public:
    struct MultiplierData {
        int Type = 0;  ///< 0 multiplies, 1 adds
        int Value = 0;
    };
    explicit RewardMultiplierConfig(const ZelFramework::Core::SchemeMgr& pTables);
    const MultiplierData* TryGet(int pMultiplierId, int pItemId) const;

private:
    std::map<int, std::map<int, MultiplierData>> mConfigs;
};

}  // namespace Tolvar::Eliminate

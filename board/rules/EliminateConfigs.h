#pragma once

#include "board/model/Vocabulary.h"
#include "config/SchemeMgr.h"
#include "config/tables/Board.h"

#include <map>
#include <optional>
#include <unordered_map>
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

private:
    struct CellEntry {
        const ZelFramework::Scheme::CellItem* Item;
        std::optional<EliminateReasonSet> Reasons;
    };
    std::unordered_map<int, CellEntry> mCells;
    std::map<CellType, const ZelFramework::Scheme::CellItem*> mFirstRows;
    std::unordered_map<int, std::vector<int>> mGoalCells;
};

}  // namespace Tolvar::Eliminate

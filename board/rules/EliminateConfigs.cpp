/*
 * Reads the cell table once, in the constructor, into three maps: rows by id, the first row of a
 * cell type, and ids by goal. The getters only read these maps afterwards. What is kept are
 * pointers into the table, not copies of its rows, so the tables must outlive this object.
 */
#include "board/rules/EliminateConfigs.h"

#include "config/tables/Board.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"

#include <stdexcept>

using ZelFramework::HEnum::SchemeType;
namespace Scheme = ZelFramework::Scheme;

namespace Tolvar::Eliminate {

EliminateConfigs::EliminateConfigs(const ZelFramework::Core::SchemeMgr& pTables) {
    for (const Scheme::CellItem& row : pTables.Require<Scheme::CellScheme>(SchemeType::Cell).CellList) {
        CellEntry entry{&row, std::nullopt};
        const std::string_view reasons = row.EliminateReason;
        // A text such as "3|5" becomes a set of two reasons. Big cells and rows with an empty text
        // keep no set at all.
        if (!row.IsBigCell && !reasons.empty()) {
            entry.Reasons.emplace();
            for (const std::string& part : Engine::Split(reasons, '|')) {
                const std::optional<int> reason = Engine::ReadNumber<int>(part);
                if (!reason) {
                    throw std::runtime_error("cell " + std::to_string(row.Id) + " has a reason that is no number");
                }
                entry.Reasons->Add(static_cast<EliminateReason>(*reason));
            }
        }
        if (!mCells.emplace(row.Id, entry).second) {
            throw std::runtime_error("cell " + std::to_string(row.Id) + " stands twice in the table");
        }
        mGoalCells[row.GoalId].push_back(row.Id);
        // try_emplace leaves an earlier row in place, so the first row of a type wins.
        mFirstRows.try_emplace(static_cast<CellType>(row.CellType), &row);
    }
}

const Scheme::CellItem* EliminateConfigs::GetCellScheme(CellType pType) const {
    const auto found = mFirstRows.find(pType);
    return found != mFirstRows.end() ? found->second : nullptr;
}

const Scheme::CellItem& EliminateConfigs::GetCell(int pId) const {
    const auto found = mCells.find(pId);
    return found != mCells.end() ? *found->second.Item
                                 : throw std::out_of_range("there is no cell " + std::to_string(pId));
}

// Null stands for an unknown id as well as for a cell without a set.
const EliminateReasonSet* EliminateConfigs::GetEliminateReasonCfg(int pId) const {
    const auto found = mCells.find(pId);
    return found != mCells.end() && found->second.Reasons ? &*found->second.Reasons : nullptr;
}

const std::vector<int>& EliminateConfigs::GetSameGoalCells(int pGoalId) const {
    return mGoalCells.at(pGoalId);
}

}  // namespace Tolvar::Eliminate

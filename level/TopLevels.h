#pragma once

#include <array>
#include <map>
#include <utility>
#include <vector>

namespace ZelFramework::Core {
class SchemeMgr;
}

namespace Tolvar {

/// The rounds after the last level: their levels come from groups of 15, and each test group has its own. What is
/// missing is told in the log.
class TopLevels {
public:
    /// Damaged tables throw.
    explicit TopLevels(const ZelFramework::Core::SchemeMgr& pTables);

    /// Group and place in it, from 0; rounds count from 1 and the groups repeat.
    std::pair<int, int> TopLevelRoundToGroupIdAndIndexInGroup(int pRound) const;
    int GetTopLevelEditorId(int pAbTestId, int pGroupId, int pIndexInGroup) const;
    int GetTopLevelSchemeItemIndex(int pAbTestId, int pEditorLevelId) const;

private:
    struct Table {
        std::map<int, std::vector<int>> EditorIds;  // of each group
        std::map<int, int> Rows;                    // by editor id
    };
    static constexpr int GroupSize = 15;
    std::vector<int> mGroupSequence;
    std::array<Table, 4> mTopLevels;
};

}  // namespace Tolvar

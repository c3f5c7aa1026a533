/*
 * Leads from a round after the last level to the level that is played in it. The constructor reads
 * the order of the groups and the four level tables once; the lookups change nothing afterwards. A
 * caller goes from the round to a group and a place in it, from these and the test group to an
 * editor id, and from that id to its row. A lookup that fails writes to the log and answers with a
 * fallback, whereas missing settings or a doubled id throw during construction.
 */
#include "level/TopLevels.h"

#include "config/SchemeMgr.h"
#include "config/tables/Levels.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"

using ZelFramework::HLog;
using ZelFramework::HEnum::SchemeType;
namespace Scheme = ZelFramework::Scheme;

namespace Tolvar {

TopLevels::TopLevels(const ZelFramework::Core::SchemeMgr& pTables) {
    const auto& settings =
        pTables.Require<Scheme::TopLevelSettingScheme>(SchemeType::TopLevelSetting).TopLevelSettingList;
    if (settings.size() == 0) {
        throw std::runtime_error("nothing says in which order the groups of top levels come");
    }
    const std::string_view sequence = settings[0].GroupSequence;
    const std::vector<std::string> parts = Engine::Split(sequence, '|');
    for (const std::string& part : parts) {
        // A part counts when there are at least two and it reads as a number: "2|1|3" gives 2, 1,
        // 3, while "2" alone is logged and becomes 1, as does the x in "2|x".
        const std::optional<int> group = parts.size() > 1 ? Engine::ReadNumber<int>(part) : std::nullopt;
        if (!group) {
            HLog::Error("InitTopLevelSetting error : {0}", std::string(sequence));
        }
        mGroupSequence.push_back(group.value_or(1));
    }

    const auto read = [this](Table& pTable, const auto& pRows) {
        int index = 0;
        for (const auto& row : pRows) {
            // Ids keep the table's order within their group, but index counts the rows of the
            // whole table.
            pTable.EditorIds[row.GroupId].push_back(row.EditorId);
            if (!pTable.Rows.emplace(row.EditorId, index++).second) {
                throw std::runtime_error("a top level stands twice in its table");
            }
        }
    };
    read(mTopLevels[0], pTables.Require<Scheme::TopLevel1Scheme>(SchemeType::TopLevel1).TopLevel1List);
    read(mTopLevels[1], pTables.Require<Scheme::TopLevel2Scheme>(SchemeType::TopLevel2).TopLevel2List);
    read(mTopLevels[2], pTables.Require<Scheme::TopLevel3Scheme>(SchemeType::TopLevel3).TopLevel3List);
    read(mTopLevels[3], pTables.Require<Scheme::TopLevel4Scheme>(SchemeType::TopLevel4).TopLevel4List);
}

std::pair<int, int> TopLevels::TopLevelRoundToGroupIdAndIndexInGroup(int pRound) const {
    const int groups = static_cast<int>(mGroupSequence.size());
    // With three groups a cycle has 45 rounds: round 17 gives place 16, which is index 1 of the
    // second group in the sequence, and round 46 is at place 0 again. Round 0 gives -1, as the
    // remainder keeps its sign.
    const int place = (pRound - 1) % (GroupSize * groups);
    if (place < 0) {
        HLog::Error(
            "TopLevelRoundToGroupIdAndIndexInGroup error! groupIndex越界 : {0}, round : {1}, TopLevelGroups count : "
            "{2}",
            place / GroupSize, pRound, groups);
        return {1, 0};
    }
    return {mGroupSequence[static_cast<size_t>(place / GroupSize)], place % GroupSize};
}

int TopLevels::GetTopLevelEditorId(int pAbTestId, int pGroupId, int pIndexInGroup) const {
    if (pAbTestId < 1 || pAbTestId > static_cast<int>(mTopLevels.size())) {
        HLog::Error("GetTopLevelEditorId error! 尚未初始化的abTestId : {0}, groupId : {1}, indexInGroup : {2}",
                    pAbTestId, pGroupId, pIndexInGroup);
        return 1;
    }
    const auto& groups = mTopLevels[static_cast<size_t>(pAbTestId - 1)].EditorIds;
    const auto group = groups.find(pGroupId);
    if (group == groups.end()) {
        HLog::Error("GetTopLevelEditorId error! 不存在的groupId : {0}, abTestId : {1}, indexInGroup : {2}", pGroupId,
                    pAbTestId, pIndexInGroup);
        return 1;
    }
    // A group has as many ids as the table has rows for it, which need not be 15.
    if (pIndexInGroup < 0 || pIndexInGroup >= static_cast<int>(group->second.size())) {
        HLog::Error("GetTopLevelEditorId error! indexInGroup越界 : {0}, abTestId : {1}, groupId : {2}", pIndexInGroup,
                    pAbTestId, pGroupId);
        return 1;
    }
    return group->second[static_cast<size_t>(pIndexInGroup)];
}

int TopLevels::GetTopLevelSchemeItemIndex(int pAbTestId, int pEditorLevelId) const {
    if (pAbTestId < 1 || pAbTestId > static_cast<int>(mTopLevels.size())) {
        HLog::Error("GetTopLevelSchemeItemIndex error! 尚未初始化的abTestId : {0}, editorLevelId : {1}", pAbTestId,
                    pEditorLevelId);
        return 0;
    }
    const auto& rows = mTopLevels[static_cast<size_t>(pAbTestId - 1)].Rows;
    const auto row = rows.find(pEditorLevelId);
    if (row == rows.end()) {
        HLog::Error("GetTopLevelSchemeItemIndex error! 不存在的editorLevelId : {0}, abTestId : {1}", pEditorLevelId,
                    pAbTestId);
        // 0 is also the index of the first row, so the log alone tells a miss from a hit.
        return 0;
    }
    return row->second;
}

}  // namespace Tolvar

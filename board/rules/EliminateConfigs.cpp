#include "board/rules/EliminateConfigs.h"

#include "config/tables/Items.h"
#include "config/tables/Levels.h"
#include "engine/core/ReadNumber.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <stdexcept>

using ZelFramework::HLog;
using ZelFramework::HEnum::SchemeType;
namespace Scheme = ZelFramework::Scheme;

namespace Tolvar::Eliminate {
namespace {

std::vector<std::string_view> Split(std::string_view pText, char pSeparator) {
    std::vector<std::string_view> parts;
    for (;;) {
        const size_t end = pText.find(pSeparator);
        parts.push_back(pText.substr(0, end));
        if (end == std::string_view::npos) {
            return parts;
        }
        pText.remove_prefix(end + 1);
    }
}

template <class Table>
const Table& Require(const ZelFramework::Core::SchemeMgr& pTables, SchemeType pType) {
    const auto* table = pTables.GetScheme<Table>(pType);
    return table ? *table : throw std::runtime_error("a table that the board needs is missing");
}

template <class Rows>
const auto& Row(const Rows& pRows, size_t pIndex) {
    return pIndex < pRows.size() ? pRows[pIndex]
                                 : throw std::runtime_error("a table that the board needs is too short");
}

}  // namespace

EliminateConfigs::EliminateConfigs(const ZelFramework::Core::SchemeMgr& pTables) {
    InitCells(pTables);
    InitTopLevels(pTables);
    const auto& global = Require<Scheme::GlobalConfigDataScheme>(pTables, SchemeType::GlobalConfigData);
    CoinCount = Row(global.GlobalConfigDataList, 15).IntVal;
}

void EliminateConfigs::InitCells(const ZelFramework::Core::SchemeMgr& pTables) {
    for (const Scheme::CellItem& row : Require<Scheme::CellScheme>(pTables, SchemeType::Cell).CellList) {
        CellEntry entry{&row, std::nullopt};
        const std::string_view reasons = row.EliminateReason;
        if (!row.IsBigCell && !reasons.empty()) {
            entry.Reasons.emplace();
            for (std::string_view part : Split(reasons, '|')) {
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

const EliminateReasonSet* EliminateConfigs::GetEliminateReasonCfg(int pId) const {
    const auto found = mCells.find(pId);
    return found != mCells.end() && found->second.Reasons ? &*found->second.Reasons : nullptr;
}

const std::vector<int>& EliminateConfigs::GetSameGoalCells(int pGoalId) const {
    return mGoalCells.at(pGoalId);
}

// ---- Top levels

void EliminateConfigs::InitTopLevels(const ZelFramework::Core::SchemeMgr& pTables) {
    const auto& setting = Require<Scheme::TopLevelSettingScheme>(pTables, SchemeType::TopLevelSetting);
    const std::string_view sequence = Row(setting.TopLevelSettingList, 0).GroupSequence;
    const std::vector<std::string_view> parts = Split(sequence, '|');
    for (std::string_view part : parts) {
        const std::optional<int> group = parts.size() > 1 ? Engine::ReadNumber<int>(part) : std::nullopt;
        if (!group) {
            HLog::Error("InitTopLevelSetting error : {0}", std::string(sequence));
        }
        mGroupSequence.push_back(group.value_or(1));
    }

    const auto read = [this](TopLevelTable& pTable, const auto& pRows) {
        int index = 0;
        for (const auto& row : pRows) {
            pTable.EditorIds[row.GroupId].push_back(row.EditorId);
            if (!pTable.Rows.emplace(row.EditorId, index++).second) {
                throw std::runtime_error("a top level stands twice in its table");
            }
        }
    };
    read(mTopLevels[0], Require<Scheme::TopLevel1Scheme>(pTables, SchemeType::TopLevel1).TopLevel1List);
    read(mTopLevels[1], Require<Scheme::TopLevel2Scheme>(pTables, SchemeType::TopLevel2).TopLevel2List);
    read(mTopLevels[2], Require<Scheme::TopLevel3Scheme>(pTables, SchemeType::TopLevel3).TopLevel3List);
    read(mTopLevels[3], Require<Scheme::TopLevel4Scheme>(pTables, SchemeType::TopLevel4).TopLevel4List);
}

std::pair<int, int> EliminateConfigs::TopLevelRoundToGroupIdAndIndexInGroup(int pRound) const {
    const int groups = static_cast<int>(mGroupSequence.size());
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

int EliminateConfigs::GetTopLevelEditorId(int pAbTestId, int pGroupId, int pIndexInGroup) const {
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
    if (pIndexInGroup < 0 || pIndexInGroup >= static_cast<int>(group->second.size())) {
        HLog::Error("GetTopLevelEditorId error! indexInGroup越界 : {0}, abTestId : {1}, groupId : {2}", pIndexInGroup,
                    pAbTestId, pGroupId);
        return 1;
    }
    return group->second[static_cast<size_t>(pIndexInGroup)];
}

int EliminateConfigs::GetTopLevelSchemeItemIndex(int pAbTestId, int pEditorLevelId) const {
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
        return 0;
    }
    return row->second;
}

// ---- Rewards

RewardMultiplierConfig::RewardMultiplierConfig(const ZelFramework::Core::SchemeMgr& pTables) {
    const auto& table = Require<Scheme::RewardMultiplierScheme>(pTables, SchemeType::RewardMultiplier);
    for (const auto& row : table.RewardMultiplierList) {
        const std::string_view text = row.Multipliers;
        const auto [rule, isFirst] = mConfigs.try_emplace(row.Id);
        if (!isFirst || text.empty() || text == "0") {
            continue;
        }
        for (std::string_view entry : Split(text, '|')) {
            const std::vector<std::string_view> parts = Split(entry, ';');
            const auto number = [&](size_t pPart) {
                return parts.size() == 3 ? Engine::ReadNumber<int>(parts[pPart]) : std::nullopt;
            };
            if (entry.empty()) {
                continue;
            }
            if (const auto item = number(0), type = number(1), value = number(2); item && type && value) {
                rule->second.try_emplace(*item, MultiplierData{*type, *value});
            } else {
                HLog::Error("解析RewardMultiplier配置表错误，检查配置文件是否填写正确！id：{0}", row.Id);
            }
        }
    }
}

const RewardMultiplierConfig::MultiplierData* RewardMultiplierConfig::TryGet(int pMultiplierId, int pItemId) const {
    const auto rule = mConfigs.find(pMultiplierId);
    if (rule == mConfigs.end()) {
        return nullptr;
    }
    const auto item = rule->second.find(pItemId);
    return item == rule->second.end() ? nullptr : &item->second;
}

}  // namespace Tolvar::Eliminate

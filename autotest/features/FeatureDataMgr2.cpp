/*
 * Turns a live board and the move made on it into numbers for a model, and numbers back into
 * moves. One constant table says what each goal and piece flag stands for; both lookups, the goal
 * search and the board writer read it, so its order is the layout of the data. GetFeatureData
 * numbers the move, then has the window written: goals and movable places are found once, and the
 * cells are filled from them and from their layers.
 */
#include "autotest/features/FeatureDataMgr2.h"

#include "board/model/LevelData.h"
#include "board/model/components/All.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicApi.h"
#include "engine/core/NamedEnum.h"
#include "replay/ATLog.h"

#include <cstdlib>
#include <stdexcept>

namespace Tolvar::AutoTestNew {

using namespace Eliminate;
using namespace FeatureConst2;
using MatrixIndex::ChannelInfo;

// ---- Flags

namespace {

using enum CellType;
using Channels = std::array<ChannelInfo, MatrixIndex::Count>;

// The order here gives the flags their numbers: color goals at 2 to 6, other goals at 7 to 13,
// normal pieces at 14 to 18, props at 19 to 23, and the kinds with hit points from 24 to 51.
// Places 0 and 1 keep the default None, as they tell of the place and not of a piece. An entry put
// in the middle shifts all flags after it.
constexpr Channels MakeChannels() {
    Channels channels;
    size_t next = MatrixIndex::FirstGoal;
    const auto add = [&](CellType pType, int pFirstHp, int pLastHp) {
        for (int hp = pFirstHp; hp <= pLastHp; ++hp) {
            channels[next++] = {pType, ColorType::None, hp};
        }
    };
    const auto addNormal = [&] {
        for (int color = 1; color <= 5; ++color) {
            channels[next++] = {Normal, static_cast<ColorType>(color), 1};
        }
    };
    addNormal();
    for (CellType goal : {Woodbox, Ice, Mermaid, Sunflower, Bottle, Cabinet, Camera}) {
        const int hp = goal != Mermaid && goal != Camera;
        add(goal, hp, hp);
    }
    addNormal();
    for (CellType prop : {Row, Col, Fly, Bomb, Rainbow}) {
        add(prop, 1, 1);
    }
    add(Woodbox, 1, 4);
    add(Ice, 1, 2);
    add(Mermaid, 0, 0);
    add(Sunflower, 1, 9);
    add(Bottle, 1, 2);
    add(Cabinet, 1, 9);
    add(Camera, 0, 0);
    return channels;
}
constexpr Channels sChannels = MakeChannels();
// An entry too many would write past the array, which a constant expression may not do, and one
// too few would leave None in the last place. Either stops the build.
static_assert(sChannels.back().Cell == Camera);

std::string ChannelNameOf(int pIndex) {
    if (pIndex < MatrixIndex::FirstGoal) {
        return pIndex == MatrixIndex::BoardShape ? "BoardShape" : "OperationSpace";
    }
    const auto& [type, color, hp] = sChannels[static_cast<size_t>(pIndex)];
    return ZelFramework::Format("{0}{1}_{2}_{3}", pIndex < MatrixIndex::FirstPiece ? "Goal" : "", Engine::NameOf(type),
                                static_cast<int>(color), hp);
}

}  // namespace

const ChannelInfo& MatrixIndex::GetChannelInfo(int pIndex) {
    return sChannels.at(static_cast<size_t>(pIndex));
}

int MatrixIndex::GetIndex(std::string_view pName) {
    int index = Count - 1;
    while (index >= 0 && ChannelNameOf(index) != pName) {
        --index;
    }
    return index;
}

int MatrixIndex::GetIndex(const ChannelInfo& pCell) {
    // Starts at the pieces, since a goal with the same three values comes earlier: {Ice, None, 1}
    // must give 28 and not 8. All three have to match, so a Woodbox with 5 hit points has no flag.
    const auto found = std::find(sChannels.begin() + FirstPiece, sChannels.end(), pCell);
    return found == sChannels.end() ? -1 : static_cast<int>(found - sChannels.begin());
}

// ---- Moves

int FeatureDataMgr2::TransformOperationType(const Operation& pOperation, GridPosition pWindow) {
    const GridPosition first = pOperation.Pos1 - pWindow, second = pOperation.Pos2 - pWindow;
    if (pOperation.OperationType == Type::DoubleClick) {
        return first.Row * WIDTH + first.Column + OFFSET_CLICK;
    }
    if (pOperation.OperationType != Type::Swap ||
        std::abs(first.Row - second.Row) + std::abs(first.Column - second.Column) != 1) {
        return -1;
    }
    // Swaps along a row take 0 to 87 (11 rows of 8), swaps along a column 88 to 177 (10 rows of
    // 9), clicks 178 to 276. The smaller place names the swap, so both directions agree: (2,3)
    // with (2,4) is 2 * 8 + 3 = 19, and (2,3) with (3,3) is 2 * 9 + 3 + 88 = 109.
    return first.Row == second.Row ? first.Row * (WIDTH - 1) + std::min(first.Column, second.Column)
                                   : std::min(first.Row, second.Row) * WIDTH + first.Column + OFFSET_V_SWAP;
}

std::optional<FeatureDataMgr2::Operation> FeatureDataMgr2::TransformOperationType(int pActionIndex,
                                                                                  GridPosition pWindow) {
    if (pActionIndex < 0 || pActionIndex > MAX_OPERATION_INDEX) {
        ATLog::Error("TransformOperationType error! Action Index 不合法! actionIndex : {0}", pActionIndex);
        return {};
    }
    // Undoes the numbering above: 109 lies from 88 on but below 178, so it is vertical, and 109 -
    // 88 = 21 is row 2, column 3 with 9 columns. The lower or left place always comes back as
    // Pos1.
    const bool isClick = pActionIndex >= OFFSET_CLICK, isVertical = !isClick && pActionIndex >= OFFSET_V_SWAP;
    const int columns = isClick || isVertical ? WIDTH : WIDTH - 1;
    const int number = pActionIndex - (isClick ? OFFSET_CLICK : isVertical ? OFFSET_V_SWAP : 0);
    const GridPosition place = pWindow + GridPosition{number / columns, number % columns};
    return Operation{isClick ? Type::DoubleClick : Type::Swap, place,
                     place + (isClick      ? GridPosition::Zero
                              : isVertical ? GridPosition::Up
                                           : GridPosition::Right)};
}

// ---- A board

namespace {

/// False when the level has goals without a flag.
bool FindGoals(EcsEnv& pEnv, std::array<bool, MatrixIndex::Count>& pFlags) {
    const auto& remaining = pEnv.Context.Get<GoalMgr>().Data;
    size_t known = 0;
    for (int i = MatrixIndex::FirstGoal; i < MatrixIndex::FirstPiece; ++i) {
        const auto& [type, color, hp] = sChannels[static_cast<size_t>(i)];
        const int goal = pEnv.Config->GetCell(CellIdOf(type, color, hp)).GoalId;
        // Counts the level's goals that the table covers. The comparison at the end needs each
        // goal entry to have a GoalId of its own, else one goal would count twice.
        known += remaining.Find(goal) != nullptr;
        pFlags[static_cast<size_t>(i)] = pEnv.LogicApi->CheckIsValidGoal(goal) ||
                                         (type == Ice && pEnv.LogicApi->CheckIsValidGoal(  // mermaids lie below it
                                                             CellIdOf(Mermaid, {}, 0)));
    }
    return known == remaining.Size();
}

bool GetData(EcsEnv& pEnv, GridPosition pWindow, std::vector<uint8_t>& pData) {
    std::array<bool, MatrixIndex::Count> goals{};
    if (!FindGoals(pEnv, goals)) {
        ATLog::Error("当前关卡存在错误目标，请检查关卡数据!");
        return false;
    }
    std::set<GridPosition> movable;
    for (const HintData& move : pEnv.HintApi->TryFindHints({.SingleProps = true, .TwoProps = true, .All = true})) {
        movable.insert({move.CurPos, move.CurPos + move.Dir});
    }
    auto cell = pData.begin();
    for (int row = 0; row < HEIGHT; ++row) {
        for (int column = 0; column < WIDTH; ++column, cell += MatrixIndex::Count) {
            const GridPosition place = pWindow + GridPosition{row, column};
            const Entity* grid = pEnv.LogicApi->GetGrid(place);
            // Has to come first, because it overwrites all 52 flags of the cell. A cell without a
            // grid keeps these goals.
            std::ranges::copy(goals, cell);
            cell[MatrixIndex::BoardShape] = grid != nullptr;
            cell[MatrixIndex::OperationSpace] = movable.contains(place);
            if (!grid) {
                continue;
            }
            for (const Entity* piece :
                 {grid->CellIn<Top>(), grid->CellIn<Mid>(), grid->CellIn<Bottom>(), grid->CellIn<BottomCollection>()}) {
                // All layers share one set of flags, so a normal piece over ice sets two of them.
                // A piece without a flag is passed over and is no error.
                const int index = piece ? MatrixIndex::GetIndex({piece->Get<Cell>().CellType,
                                                                 piece->Get<CellColor>().Value, piece->Get<Hp>().Value})
                                        : -1;
                if (index >= 0) {
                    cell[index] = 1;
                }
            }
        }
    }
    return true;
}

}  // namespace

FeatureData FeatureDataMgr2::GetFeatureData(EcsEnv& pEnv, const Operation& pOperation, std::string pKey) {
    if (pKey.size() > DISK_KEY_BYTES) {
        throw std::invalid_argument("the key " + pKey + " is too long");
    }
    const GridPosition window = {pEnv.MinValidRow, pEnv.MinValidCol};
    // A move without a number leaves OperationType at -1 and does not touch IsValid, which is set
    // by the writing of the board alone.
    FeatureData data = {.Key = std::move(pKey),
                        .Level = pEnv.CurLevelData->Level,
                        .Step = pEnv.LogicApi->GetUseStep(),
                        .Frame = pEnv.LogicApi->GetCurTick(),
                        .OperationType = TransformOperationType(pOperation, window),
                        .MatrixData = std::vector<uint8_t>(MatrixLength)};
    try {
        data.IsValid = GetData(pEnv, window, data.MatrixData);
    } catch (const std::exception& error) {
        ATLog::Error("GetFeatureData error! level : {0}, operationType : {1}, pos1 : {2}, pos2 : {3}\n{4}", data.Level,
                     pOperation.OperationType, pOperation.Pos1.ToString(), pOperation.Pos2.ToString(), error.what());
    }
    return data;
}

}  // namespace Tolvar::AutoTestNew

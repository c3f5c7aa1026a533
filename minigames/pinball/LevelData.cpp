/*
 * Answers questions about level data: what a block type is called, which cells it covers, which
 * colour, file, template or meshes belong to it. One table, Kinds, serves both ways between names
 * and types. Lookups do not fail but fall back, to Normal, white, or an empty result. Where
 * entries repeat, the later one wins in the asset tables, but the first usable one in a palette.
 */
#include "minigames/pinball/LevelData.h"

#include "engine/scene/Vectors.h"

#include <algorithm>
#include <array>

namespace PinBall {
namespace {

struct Kind {
    std::string_view mName;
    glm::ivec2 mCells;  // covered to the right and upwards
    int mCode;
};
// The order must be that of BlockType, as positions are cast to types and back: "powerup_bomb" is
// at 5, the value of PowerupBomb.
constexpr std::array<Kind, 9> Kinds = {{{"normal", {1, 1}, 0},
                                        {"powerup_double", {2, 2}, 4},
                                        {"powerup_invincible", {2, 2}, 5},
                                        {"powerup_spike", {2, 2}, 6},
                                        {"powerup_hard", {2, 2}, 0},
                                        {"powerup_bomb", {2, 2}, 1},
                                        {"powerup_col_clear", {1, 2}, 3},
                                        {"powerup_row_clear", {2, 1}, 2},
                                        {"block", {1, 1}, 0}}};

const Kind& KindOf(BlockType pType) {
    // A negative value becomes huge in size_t, so it falls back to the first kind too.
    const auto index = static_cast<size_t>(pType);
    return Kinds[index < Kinds.size() ? index : 0];
}

}  // namespace

BlockType BlockTypeUtils::Parse(std::string_view pName) {
    const auto found = std::ranges::find(Kinds, pName, &Kind::mName);
    return found == Kinds.end() ? BlockType::Normal : static_cast<BlockType>(found - Kinds.begin());
}
std::string_view BlockTypeUtils::ToString(BlockType pType) {
    return KindOf(pType).mName;
}

int PinBallPowerupIds::GetSize(BlockType pType) {
    return KindOf(pType).mCells.x * KindOf(pType).mCells.y;
}
int PinBallPowerupIds::TriggerCode(BlockType pType) {
    return KindOf(pType).mCode;
}
// Starts at the lower left cell and goes column by column: a 2 by 2 block at (3, 5) gives (3, 5),
// (3, 6), (4, 5), (4, 6). The board's edges are not considered.
std::vector<Cell> PinBallPowerupIds::GetAllPositions(BlockType pType, int pX, int pY) {
    std::vector<Cell> cells;
    for (int x = 0; x < KindOf(pType).mCells.x; ++x) {
        for (int y = 0; y < KindOf(pType).mCells.y; ++y) {
            cells.push_back({pX + x, pY + y});
        }
    }
    return cells;
}

int PinBallLevelData::TargetCount() const {
    return static_cast<int>(std::ranges::count(blocks, true, &PinBallBlockData::isTarget));
}

glm::vec4 PinBallBallColorService::ResolveBallColor(std::string_view pColorId, std::string_view pColorHex,
                                                    const Palette& pPalette) {
    if (const auto own = Engine::ParseColor(pColorHex)) {
        return *own;
    }
    for (const PinBallPaletteEntry& entry : pPalette) {
        // An empty id matches nothing, even an entry without an id. A match with an unreadable hex
        // is passed over, so a later one can still count.
        if (!pColorId.empty() && entry.id == pColorId) {
            if (const auto color = Engine::ParseColor(entry.hex)) {
                return *color;
            }
        }
    }
    return glm::vec4(1);
}

std::string PinBallLevelManifest::GetAssetPackKey(int pIndex) const {
    std::string key;
    for (const Entry& entry : entries) {
        // Empty keys do not replace one found before.
        if (entry.levelIndex == pIndex && !entry.assetpackKey.empty()) {
            key = entry.assetpackKey;
        }
    }
    return key;
}

std::string PinBallBlockTemplateMap::GetTemplateName(BlockType pType) const {
    std::string name;
    for (const Entry& entry : entries) {
        // Entries with an unknown type name count for Normal.
        if (BlockTypeUtils::Parse(entry.blockType) == pType) {
            name = entry.templateName;
        }
    }
    return name;
}

std::vector<PinBallBlockMeshConfig::Stage> PinBallBlockMeshConfig::GetStages(BlockType pType) const {
    std::vector<Stage> stages;
    for (const Entry& entry : entries) {
        if (BlockTypeUtils::Parse(entry.blockType) == pType) {
            // Replaces the stages of an earlier entry; they are not merged.
            stages = entry.stages;
        }
    }
    // PinBallBlock walks the thresholds downwards and needs this order. Equal shares keep the
    // order of the file.
    std::ranges::stable_sort(stages, std::greater(), &Stage::minHpRatio);
    return stages;
}

}  // namespace PinBall

#pragma once

#include "ui/ConfigAsset.h"

#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A game of marbles: a turret shoots them down onto blocks, which break when they have been hit often enough.
namespace PinBall {

enum class BlockType {
    Normal,  ///< has one of the level's colours
    PowerupDouble,
    PowerupInvincible,
    PowerupSpike,
    PowerupHard,
    PowerupBomb,
    PowerupColClear,
    PowerupRowClear,
    Block  ///< looks like its template
};

/// The names that files have for them; unknown ones are Normal.
struct BlockTypeUtils {
    static BlockType Parse(std::string_view pName);
    static std::string_view ToString(BlockType pType);
};

struct Cell {
    int X = 0, Y = 0;
    bool operator==(const Cell&) const = default;
};

/// Blocks that do something when they are hit. Their ids are the names of their types.
struct PinBallPowerupIds {
    static bool IsPowerupId(BlockType pType) { return pType > BlockType::Normal && pType < BlockType::Block; }
    static bool IsPowerupId(std::string_view pId) { return IsPowerupId(BlockTypeUtils::Parse(pId)); }
    /// How many cells it covers.
    static int GetSize(BlockType pType);
    static std::vector<Cell> GetAllPositions(BlockType pType, int pX, int pY);
    /// What scripts hear of it; 0 when they hear nothing.
    static int TriggerCode(BlockType pType);
};

struct PinBallBoardData {
    int width = 0, height = 0;
    int renderWidth = 0, renderHeight = 0;  ///< only the editor of the levels reads these
    FIELDS(width, height, renderWidth, renderHeight)
};

struct PinBallPaletteEntry {
    std::string id, hex;
    std::string name, source;  ///< for the editor
    bool builtIn = false;
    FIELDS(id, name, hex, builtIn, source)
};
using Palette = std::vector<PinBallPaletteEntry>;

struct PinBallBlockData {
    int cellId = 0;  ///< from 1 on; saved games know blocks by it
    int x = 0, y = 0;
    std::string blockType, colorId, colorHex;
    std::string color;  ///< for the editor
    int hp = 0;         ///< hits until it breaks
    int maxHp = 0;      ///< when it is whole; below 1 the same as hp
    bool isTarget = false;

    BlockType Type() const { return BlockTypeUtils::Parse(blockType); }
    int FullHp() const { return maxHp >= 1 ? maxHp : hp; }
    FIELDS(cellId, x, y, blockType, colorId, colorHex, color, hp, maxHp, isTarget)
};

/// What the editor of the levels knows besides; the game has settings of its own for it.
struct PinBallEditorData {
    struct Emitter {
        int id = 0;
        std::string position, releaseRule;
        int rows = 0, ballsPerRow = 0, maxRows = 0;
        std::vector<std::string> rowColors, queue;
        FIELDS(id, position, releaseRule, rows, ballsPerRow, maxRows, rowColors, queue)
    };
    struct Physics {
        std::string playMode;
        int expectedBallCost = 0;
        FIELDS(playMode, expectedBallCost)
    };
    struct Powerups {
        int bombExplosionDiameter = 5;
        FIELDS(bombExplosionDiameter)
    };
    std::string difficultyTag;
    std::vector<std::string> colorPool;
    std::vector<Emitter> emitters;
    Physics physics;
    Powerups powerupConfig;
    FIELDS(difficultyTag, colorPool, emitters, physics, powerupConfig)
};

struct PinBallLevelData : PinBallEditorData {
    std::string levelId, title;
    PinBallBoardData board;
    Palette palette;
    std::vector<PinBallBlockData> blocks;

    int TargetCount() const;
    FIELDS_AND(PinBallEditorData, levelId, title, board, palette, blocks)
};

/// The colour of a block or marble: its own, else that of the palette, else white.
struct PinBallBallColorService {
    static glm::vec4 ResolveBallColor(std::string_view pColorId, std::string_view pColorHex, const Palette& pPalette);
};

/// The files of the levels by their numbers.
struct PinBallLevelManifest : Tolvar::ConfigAsset<PinBallLevelManifest> {
    struct Entry {
        int levelIndex = 0;
        std::string assetpackKey;
        FIELDS(levelIndex, assetpackKey)
    };
    std::string folderPath;
    std::vector<Entry> entries;

    int Count() const { return static_cast<int>(entries.size()); }
    /// "" for a missing one.
    std::string GetAssetPackKey(int pIndex) const;
    FIELDS(folderPath, entries)
};

struct PinBallBlockTemplateMap : Tolvar::ConfigAsset<PinBallBlockTemplateMap> {
    struct Entry {
        std::string blockType, templateName;
        FIELDS(blockType, templateName)
    };
    std::vector<Entry> entries;

    /// "" for a type that cannot be shown.
    std::string GetTemplateName(BlockType pType) const;
    FIELDS(entries)
};

/// What blocks look like the more they are damaged: each stage counts from its share of the full hp on.
struct PinBallBlockMeshConfig : Tolvar::ConfigAsset<PinBallBlockMeshConfig> {
    struct Stage {
        float minHpRatio = 0;
        std::string meshAssetName;
        FIELDS(minHpRatio, meshAssetName)
    };
    struct Entry {
        std::string blockType;
        std::vector<Stage> stages;
        FIELDS(blockType, stages)
    };
    std::vector<Entry> entries;

    /// The highest share first; nothing for a type without stages.
    std::vector<Stage> GetStages(BlockType pType) const;
    FIELDS(entries)
};

}  // namespace PinBall

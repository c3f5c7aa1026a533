/*
 * Turns a level's data, or a save of it, into block objects on the board and keeps track of them.
 * Both ways of building fetch the level, check its cell ids, clear the old blocks, spawn the new
 * ones and finish in Built, which publishes the level as LastBuiltData. Each tracked entry pairs a
 * block with its data, and the game manager goes through them with ForEachLiveBlock to count, hit
 * and save blocks. Building needs the config of a running game manager.
 */
#include "minigames/pinball/PinBallLevelLoader.h"

#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallMgr.h"
#include "resources/IResService.h"

#include <algorithm>
#include <set>

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace PinBall {
namespace {

// Logs and returns false, so a build can refuse and return in one statement.
template <class... Args>
bool Refuse(std::string_view pText, const Args&... pArgs) {
    ZelFramework::QsDebug::LogError(ZelFramework::Format("[PinBallLevelLoader] " + std::string(pText), pArgs...),
                                    "PinBall");
    return false;
}

// How many times as many columns as usual lie beside each other.
float Density(const PinBallConfig& pConfig, const PinBallBoardData& pBoard) {
    // With a densityReferenceWidth of 10, a board 20 wide gives 2, which halves both the cells and
    // the scale of the blocks.
    return pBoard.width < 1 ? 1 : static_cast<float>(pBoard.width) / static_cast<float>(pConfig.densityReferenceWidth);
}

// The blocks by their cells; nothing when two have the same or one has none.
std::optional<std::map<int, const PinBallBlockData*>> TryBuildBlockIdMap(const PinBallLevelData& pLevel) {
    // The pointers lead into pLevel.blocks, so the map must not outlive the level.
    std::map<int, const PinBallBlockData*> blocks;
    for (const PinBallBlockData& block : pLevel.blocks) {
        if (block.cellId < 1) {
            Refuse("关卡 {0} 存在无效方块 cellId: {1}", pLevel.levelId, block.cellId);
            return std::nullopt;
        }
        if (!blocks.emplace(block.cellId, &block).second) {
            Refuse("关卡 {0} 存在重复方块 cellId: {1}", pLevel.levelId, block.cellId);
            return std::nullopt;
        }
    }
    return blocks;
}

}  // namespace

void PinBallLevelLoader::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(manifest, blockTemplateMap, blockMeshConfig, boardRoot);
}

glm::vec2 PinBallLevelLoader::GetEffectiveCellSize(const PinBallConfig* pConfig, const PinBallBoardData& pBoard) {
    return pConfig ? glm::vec2(pConfig->cellSizeX, pConfig->cellSizeZ) / Density(*pConfig, pBoard) : glm::vec2(1);
}
glm::vec2 PinBallLevelLoader::EffectiveCellSize() const {
    return GetEffectiveCellSize(PinBallGameManager::Config(),
                                LastBuiltData ? LastBuiltData->board : PinBallBoardData());
}

std::shared_ptr<const PinBallLevelData> PinBallLevelLoader::LoadLevelContext(int pIndex) const {
    // Config is null without a game manager too, so this test also covers the use of Instance
    // below.
    if (!blockTemplateMap || !boardRoot || !PinBallGameManager::Config()) {
        return nullptr;
    }
    return PinBallMgr::Instance().LevelOf(pIndex, PinBallGameManager::Instance->GetCurrentGuideLineVal(),
                                          manifest.get());
}

// Meshes are loaded once for each type, on first use. Thresholds and Meshes run in parallel. Spawn
// hands the address of the entry to the block, so entries must not move or go while blocks use
// them.
const PinBallBlockRuntimeStages& PinBallLevelLoader::GetOrLoadStages(BlockType pType) {
    const auto [place, isNew] = mStageCache.try_emplace(pType);
    if (isNew && blockMeshConfig) {
        for (const auto& stage : blockMeshConfig->GetStages(pType)) {
            place->second.Thresholds.push_back(stage.minHpRatio);
            place->second.Meshes.push_back(ZelDriver::GlobalResSvc->LoadAsset<Engine::Mesh>(stage.meshAssetName));
        }
    }
    return place->second;
}

// False only when the type has no template. BuildLevel passes over such a block, while
// BuildLevelFromSave gives up.
bool PinBallLevelLoader::Spawn(std::shared_ptr<const PinBallBlockData> pData, const PinBallLevelData& pLevel) {
    const std::string name = blockTemplateMap->GetTemplateName(pData->Type());
    if (name.empty()) {
        return false;
    }
    SceneObject* object = Tolvar::MiniGames::Spawn(name, boardRoot);
    if (!object) {
        return true;  // the log tells why; the others are there all the same
    }
    const PinBallConfig& config = *PinBallGameManager::Config();
    const glm::vec2 cell = GetEffectiveCellSize(&config, pLevel.board);
    const int rows = pLevel.board.height < 1 ? 20 : pLevel.board.height;
    // With 20 rows and flipY, y 0 lands in row 19 and y 19 in row 0.
    const int row = config.flipY ? rows - 1 - pData->y : pData->y;
    const glm::vec2 place = config.boardOrigin + glm::vec2(pData->x, row) * cell;
    // A densityReference of 2 at density 2 gives a scale of 0.25. The lower bound prevents a
    // division by zero and limits the scale to 100.
    const float scale = 1 / std::max(config.densityReference * Density(config, pLevel.board), 0.01f);
    object->SetLocalPosition({place.x, 0, place.y});
    object->SetLocalScale({scale, 3, scale});

    auto& block = object->GetOrAdd<PinBallBlock>();
    mTracked.push_back({pData, &block});
    // Read now, because pData is moved away in the call to Init.
    const BlockType type = pData->Type();
    block.Init(std::move(pData), pLevel.palette, &GetOrLoadStages(type), *this);
    return true;
}

bool PinBallLevelLoader::Built(std::shared_ptr<const PinBallLevelData> pLevel) {
    LastBuiltData = std::move(pLevel);
    Instance = this;
    ++BuildCount;
    return true;
}

bool PinBallLevelLoader::BuildLevel(int pIndex) {
    const auto level = LoadLevelContext(pIndex);
    // Checked before ClearBlocks, so a level that cannot be used leaves the board as it was.
    if (!level || level->blocks.empty() || !TryBuildBlockIdMap(*level)) {
        return false;
    }
    ClearBlocks();
    for (const PinBallBlockData& block : level->blocks) {
        // Shares ownership of the whole level but points to one block: nothing is copied, and the
        // level lives as long as a block's data is in use.
        Spawn({level, &block}, *level);
    }
    return Built(level);
}

bool PinBallLevelLoader::BuildLevelFromSave(int pIndex, const std::vector<SavedBlock>& pBlocks) {
    const auto level = LoadLevelContext(pIndex);
    const auto blocks = level ? TryBuildBlockIdMap(*level) : std::nullopt;
    if (!blocks) {
        return false;
    }
    ClearBlocks();
    std::set<int> seen;
    for (const SavedBlock& saved : pBlocks) {
        if (!saved.cellId || !saved.hp) {
            return Refuse("方块存档缺少 cellId 或 hp");
        }
        if (!seen.insert(*saved.cellId).second) {
            return Refuse("方块存档存在重复 cellId: {0}", *saved.cellId);
        }
        const auto found = blocks->find(*saved.cellId);
        if (found == blocks->end()) {
            return Refuse("方块存档 cellId 在关卡 JSON 中不存在: {0}", *saved.cellId);
        }
        // A copy, since the level's data is shared and must not take on the hp of one save.
        auto block = std::make_shared<PinBallBlockData>(*found->second);
        block->maxHp = block->FullHp();
        // With a full hp of 3, a saved 5 becomes 3 and a saved -1 becomes 0, which spawns nothing.
        // The inner max keeps the upper bound from falling below the lower one, which clamp does
        // not allow.
        block->hp = std::clamp(*saved.hp, 0, std::max(block->maxHp, 0));
        if (block->hp > 0 && !Spawn(block, *level)) {
            return Refuse("未注册的 blockType: " + block->blockType);
        }
    }
    return Built(level);
}

void PinBallLevelLoader::ClearBlocks() {
    // The list is emptied first, so a block that is untracked while it is released cannot disturb
    // the loop.
    for (const Tracked& tracked : std::exchange(mTracked, {})) {
        if (tracked.mBlock) {
            tracked.mBlock->ResetStageMeshes();
            Tolvar::MiniGames::Release(&tracked.mBlock->Owner());
        }
    }
}

void PinBallLevelLoader::ForEachLiveBlock(const Visitor& pVisitor) {
    // Walks a copy, because a visitor may break blocks and so change mTracked. The state is tested
    // just before each visit, so a block broken earlier in the same pass is skipped.
    for (const Tracked& tracked : std::vector<Tracked>(mTracked)) {
        if (tracked.mBlock && tracked.mBlock->InPlay() && tracked.mBlock->Owner().Active()) {
            pVisitor(*tracked.mBlock, *tracked.mData);
        }
    }
}

// Compares addresses, not cell ids. After a build from a save the tracked data are copies, so an
// entry of LastBuiltData finds nothing here.
SceneObject* PinBallLevelLoader::FindBlockByData(const PinBallBlockData& pData) const {
    const auto found =
        std::ranges::find_if(mTracked, [&](const Tracked& pTracked) { return pTracked.mData.get() == &pData; });
    SceneObject* object = found != mTracked.end() && found->mBlock ? &found->mBlock->Owner() : nullptr;
    return object && object->Active() ? object : nullptr;
}

// Only forgets the block, which then no longer turns up in searches or visits. The object itself
// is not released here.
void PinBallLevelLoader::UntrackBlock(const PinBallBlockData& pData) {
    std::erase_if(mTracked, [&](const Tracked& pTracked) { return pTracked.mData.get() == &pData; });
}

}  // namespace PinBall

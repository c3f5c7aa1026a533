#pragma once

#include "minigames/Common.h"
#include "minigames/pinball/LevelData.h"
#include "minigames/pinball/PinBallBlock.h"

#include <functional>
#include <map>
#include <optional>

namespace PinBall {

struct PinBallConfig;

/// A block as a saved game has it; the level knows the rest.
struct SavedBlock {
    std::optional<int> cellId, hp;
};

/// Turns a level, or what is left of one, into blocks on the board, and knows those that live.
class PinBallLevelLoader : public Engine::Component {
public:
    /// The one that has built last, while it lives.
    static inline Engine::Handle<PinBallLevelLoader> Instance;

    std::shared_ptr<PinBallLevelManifest> manifest;
    std::shared_ptr<PinBallBlockTemplateMap> blockTemplateMap;
    std::shared_ptr<PinBallBlockMeshConfig> blockMeshConfig;
    Engine::Handle<Engine::SceneObject> boardRoot;

    /// False, mostly with the reason in the log. The old board is gone then, too, unless the level itself is no good.
    bool BuildLevel(int pIndex);
    bool BuildLevelFromSave(int pIndex, const std::vector<SavedBlock>& pBlocks);
    void ClearBlocks();

    /// Visits blocks in the order in which they came. It may destroy some.
    using Visitor = std::function<void(PinBallBlock&, const PinBallBlockData&)>;
    void ForEachLiveBlock(const Visitor& pVisitor);
    Engine::SceneObject* FindBlockByData(const PinBallBlockData& pData) const;
    void UntrackBlock(const PinBallBlockData& pData);
    int CurrentBlockCount() const { return static_cast<int>(mTracked.size()); }

    /// The last level that could be built; null before.
    std::shared_ptr<const PinBallLevelData> LastBuiltData;
    /// Grows with each of them.
    int BuildCount = 0;

    static glm::vec2 GetEffectiveCellSize(const PinBallConfig* pConfig, const PinBallBoardData& pBoard);
    glm::vec2 EffectiveCellSize() const;

    void Describe(Engine::Fields& pFields) override;
    void OnDisable() override { ClearBlocks(); }

private:
    struct Tracked {
        std::shared_ptr<const PinBallBlockData> mData;
        Engine::Handle<PinBallBlock> mBlock;
    };
    std::shared_ptr<const PinBallLevelData> LoadLevelContext(int pIndex) const;
    bool Spawn(std::shared_ptr<const PinBallBlockData> pData, const PinBallLevelData& pLevel);
    const PinBallBlockRuntimeStages& GetOrLoadStages(BlockType pType);
    bool Built(std::shared_ptr<const PinBallLevelData> pLevel);

    std::vector<Tracked> mTracked;
    std::map<BlockType, PinBallBlockRuntimeStages> mStageCache;
};

}  // namespace PinBall

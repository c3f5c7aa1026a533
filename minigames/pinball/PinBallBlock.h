#pragma once

#include "engine/render/Mesh.h"
#include "minigames/Common.h"
#include "minigames/pinball/LevelData.h"

namespace PinBall {

class PinBallLevelLoader;

/// What blocks of one type look like, the healthiest first; a mesh may be missing.
struct PinBallBlockRuntimeStages {
    std::vector<std::shared_ptr<Engine::Mesh>> Meshes;
    std::vector<float> Thresholds;  ///< the share of the full hp from which on each counts
};

/// A block on the board. It lives from Init until it has been hit often enough, or is removed by force; its object then
/// goes back to its pool.
class PinBallBlock : public Engine::Component, public Engine::Poolable {
public:
    Engine::Handle<Engine::MeshRenderer> meshRenderer;
    Engine::Handle<Engine::SceneObject> centerPoint;  ///< where effects appear; the object itself without one

    int gridX = 0, gridY = 0;
    std::string colorId, colorHex;
    BlockType blockType = BlockType::Normal;
    int hp = 0, maxHp = 0;
    bool isTarget = false;

    /// Told once, before it leaves the board.
    Engine::Signal<PinBallBlock&> OnDestroyed;
    Engine::Signal<PinBallBlock&> OnPowerupHit;

    void Init(std::shared_ptr<const PinBallBlockData> pData, const Palette& pPalette,
              const PinBallBlockRuntimeStages* pStages, PinBallLevelLoader& pLoader);
    /// Nothing on one that has left play.
    void OnHit(int pDamage);
    /// Removes it whatever its hp.
    void ForceEliminate();
    void NotifyPowerupHit() { OnPowerupHit(*this); }
    void ResetStageMeshes();

    bool InPlay() const { return mLevelData != nullptr; }
    bool IsPowerup() const { return PinBallPowerupIds::IsPowerupId(blockType); }
    bool HasColor(std::string_view pColorId, std::string_view pColorHex) const {
        return colorId == pColorId || colorHex == pColorHex;
    }
    /// The block's colour as the level has it, and as it is shown.
    const glm::vec4& RawColor() const { return mRawColor; }
    const glm::vec4& DisplayColor() const { return mCurrentColor; }
    glm::vec3 Center() const { return (centerPoint ? *centerPoint : Owner()).Position(); }

    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(meshRenderer, centerPoint);
        pFields.MayBeEmpty(meshRenderer, centerPoint);
    }
    void OnWake() override;
    void OnDestroy() override { ResetStageMeshes(); }
    void OnRecycled() override { mLevelData = nullptr; }

private:
    void ApplyMeshForHp();
    void Leave();
    static void PlayBreakingSound();
    void PlayDestroyEffect(bool pByForce) const;

    std::shared_ptr<const PinBallBlockData> mLevelData;  // none when it is out of play
    Engine::Handle<PinBallLevelLoader> mOwnerLoader;
    std::shared_ptr<Engine::Mesh> mDefaultMesh;
    PinBallBlockRuntimeStages mStages;
    glm::vec4 mRawColor = glm::vec4(1), mCurrentColor = glm::vec4(1);
};

}  // namespace PinBall

#pragma once

#include "minigames/pinball/PinBallBlock.h"

namespace PinBall {

class PinBallController;

/// What power-ups do, by their types: to a marble that hits one, or when a line clear or a blast has broken it.
class PinBallPowerupManager : public Engine::Component {
public:
    static inline Engine::Handle<PinBallPowerupManager> Instance;
    /// Lines that clear further lines end there.
    static constexpr int MaxDepth = 12;

    void HandleHit(PinBallController& pMarble, PinBallBlock& pBlock, const glm::vec3& pContactPoint);
    void InvokeStrategy(BlockType pPowerup, const glm::vec3& pPosition, Cell pCell);

    void OnWake() override { Instance = this; }

private:
    /// Where something happens, and by what: a chained one has neither marble nor block.
    struct Context {
        PinBallController* mMarble;
        PinBallBlock* mBlock;
        glm::vec3 mContactPoint, mPosition;
        Cell mCell;
    };
    static void Run(BlockType pType, const Context& pContext);
    static void SpawnMarble(BlockType pType, const Context& pContext);
    static void Spike(const Context& pContext);
    static void ClearLine(bool pIsColumn, const Context& pContext);
    static void Explode(const Context& pContext);
    static void PlayVibrate(BlockType pType, bool pChained);
};

/// Hits everything within so many cells around a bomb, which covers 2 by 2, but for the bomb itself. Returns how many
/// that were.
int ExplodeBomb(Cell pCell, int pDiameter);

}  // namespace PinBall

#pragma once

#include "board/view/BoardView.h"
#include "level/ActivitySettings.h"

namespace Tolvar {

/// Shows how the special pieces of a winning streak come onto the board. Each enters it as an operation of its own,
/// like a touch, when its flight is nearly over.
class WinStreakController {
public:
    WinStreakController(const WinStreakConfig& pConfig, Eliminate::BoardView& pBoard);
    ~WinStreakController();

    /// The first piece flies to the first place. False, and nothing happens, when there is nothing to show it with:
    /// then the rules place all pieces at once.
    bool GiveReward(int pStage, const std::vector<Eliminate::CellType>& pProps,
                    const std::vector<Eliminate::GridPosition>& pPlaces, std::function<void()> pCompleted);
    /// Together with that of the views, which ends all flights.
    void Reset();

private:
    void ShowInBox(const WinStreakConfig::Slot& pSlot, const glm::vec3& pFrom, int pOrder, Eliminate::CellType pProp,
                   Eliminate::GridPosition pPlace);
    glm::vec3 CalculatePos() const;

    const WinStreakConfig& mConfig;
    Eliminate::EliminatePool& mPool;
    Engine::Handle<Engine::SceneObject> mBox;
};

}  // namespace Tolvar

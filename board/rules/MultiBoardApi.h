#pragma once

#include "board/model/EcsEnv.h"
#include "framework/OrderedMap.h"

namespace Tolvar::Eliminate {

struct BoardData;

/// Levels that are played part by part, from the top: several boards one after the other (Normal), or one tall field
/// that scrolls as the birds come down (StepByStep). It counts the goals of the part in view and moves the camera on
/// when they are done. In levels of one board most of it does nothing.
class MultiBoardApi {
public:
    explicit MultiBoardApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        bool CurStepCompleteCurGoals = false;  ///< those in view, until the next move
        int LastShowingMaxRow = 0;             ///< of the field that scrolls
    } State;

    bool IsStepByStep() const;

    void SetMultiBoardState(MultiBoardState pState);
    bool CheckMultiBoardMoving();
    /// The camera stays where it is.
    void Reset();

    // ---- Goals of the part in view

    /// One less when something is collected, one more when a parterre sows.
    void UpdateMultiBoardGoal(int pGoalId, int pChange);
    bool CheckMultiBoardGoalCompleted(int pGoalId);
    /// True when all goals in view are reached. A field that scrolls also looks for its next part; false without one.
    bool CheckMultiBoardGoalsCompleted();
    void OnMultiBoardGoalsCompleted();

    // ---- From part to part

    /// The camera moves from the lowest board up to the first one to play.
    void ProcessMultiBoardAnimOnBegin();
    /// False when the board in view is the last one.
    bool TryMoveToNextBoard();
    void MoveToNextStep();
    /// One tick of the camera. True when it has arrived and the part in view can be played.
    bool UpdateCamera();

private:
    // Boards are counted from the lowest here.
    int BoardInView();
    const BoardData& BoardAt(int pBoard) const;
    bool TryUpdateShowingMaxRow();

    void MovingCameraTo(GridPosition pCenter);
    void StartLeg(const HMath::HVector3& pFrom, const HMath::HVector3& pTo, bool pPauses);
    void OnCameraMovingEnd();

    void SetupMultiBoardGoals();
    void CountGoalsInView(ZelFramework::OrderedMap<int, int>& pGoals);
    void SetupCollector();

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate

#pragma once

#include "board/model/CellId.h"
#include "difficulty/DDABoard.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// Decides how hard a level is to be: whether it is adjusted at all when it starts, and the ratios after each move.
class IStrategy {
public:
    static constexpr int MIN_DDA_INDEX = -2;  ///< as easy as can be
    static constexpr int MAX_DDA_INDEX = 2;

    virtual ~IStrategy() = default;
    IStrategy(const IStrategy&) = delete;

    bool EnableCurrentLevelAdjust = false;
    int DDAVersion = 0;         ///< of the player, settled when the level starts
    int DDAIndex = 0;           ///< of the level
    int ExpectedStepCount = 0;  ///< the move that is to win it

    virtual void AdjustLevel() = 0;
    /// Adjusts the board after a move. Null data only makes a line in the log.
    void AdjustAfterStep(Emotion::LevelPlayData* pData);
    /// Sets what held when the level was recorded, for playing it again.
    virtual void SetDDAState(bool pEnableLevelAdjust, int pDDAIndex);
    virtual void OnTestIdChanged(int /*testId*/) {}

protected:
    IStrategy(const DDABoard& pBoard, const char* pName) : mBoard(pBoard), mName(pName) {}

    /// Only while the level is adjusted.
    virtual void Adjust(Emotion::LevelPlayData& pData) = 0;
    virtual bool IsAsked() const { return EnableCurrentLevelAdjust; }

    /// Takes players over to the current version who may have it. True when this player is adjusted at all.
    bool SettleVersion();
    /// Nothing when scripts have none from -2 to 2.
    std::optional<int> TryGetDDAIndex(int pLevel) const;

    DDABoard mBoard;
    const char* const mName;
};

/// Only players whose adjustment version is valid are adjusted: it is given at level 1, and kept.
bool CheckIsValidAdjustVersion(const DDAConfig& pConfig, const std::string& pUid, int pVersion);
int TryUpdateAdjustVersion(const DDAConfig& pConfig, DDAGame& pGame);

void NoteRatio(Emotion::StepData& pStep, const Vector4Int& pRatio);
/// Gives the next pieces this ratio, and notes it in the record of the move.
void SetNextRatio(const DDABoard& pBoard, Emotion::StepData& pStep, const Vector4Int& pRatio);

/// Whether the level's goals ask for coins.
bool CheckIsCoinLevel(const Eliminate::EcsEnv& pEnv);
constexpr int CoinGoal = Eliminate::CellIdOf(Eliminate::CellType::Coin);
int GetLevelColorCount(const Eliminate::EcsEnv& pEnv);

std::unique_ptr<IStrategy> MakeStrategy(const DDABoard& pBoard);

}  // namespace Tolvar::DynamicDifficultyAdjustment

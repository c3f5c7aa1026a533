#pragma once

#include "board/rules/HintApi.h"
#include "framework/HRandom.h"

namespace Tolvar::AutoTestNew {

/// A move: a swap of CurPos with what lies by Dir of it, or a double click where Dir is zero.
struct OperationModel {
    Eliminate::GridPosition CurPos, Dir;
    int Score = 0;

    std::string ToString() const {
        return "得分：" + std::to_string(Score) + "  " + CurPos.ToString() + " => " + (CurPos + Dir).ToString();
    }
};

/// The moves that a board offers, without those that it would refuse.
std::vector<Eliminate::HintData> FindMoves(Eliminate::EcsEnv& pEnv, const Eliminate::HintApi::Search& pSearch);

/// Chooses the moves of levels that are played without a player.
class MovePlayer {
public:
    virtual ~MovePlayer() = default;
    virtual std::string GetAIName() const = 0;
    /// The next move on a board at rest; nothing when it knows none.
    virtual std::optional<OperationModel> AITurn(Eliminate::EcsEnv& pEnv) = 0;
    /// What it has counted, for the log; it begins anew then.
    virtual std::string TakeCounts() { return ""; }
};

/// Tries every move on a copy of the board and takes the one that leaves the least to do. What will fall in from above
/// it does not know.
class LookAheadPlayer : public MovePlayer {
public:
    explicit LookAheadPlayer(int pSeed) : mChance(pSeed) {}
    std::string GetAIName() const override { return "LookAhead"; }
    std::optional<OperationModel> AITurn(Eliminate::EcsEnv& pEnv) override;

private:
    ZelFramework::Utility::HRandom mChance;  // between moves that are as good
};

/// Plays like most people: of three moves that catch the eye it takes the one that looks best, whatever the level wants.
class CasualPlayer : public MovePlayer {
public:
    explicit CasualPlayer(int pSeed) : mChance(pSeed) {}
    std::string GetAIName() const override { return "Casual"; }
    std::optional<OperationModel> AITurn(Eliminate::EcsEnv& pEnv) override;

private:
    ZelFramework::Utility::HRandom mChance;
};

}  // namespace Tolvar::AutoTestNew

#pragma once

#include "difficulty/DDABoard.h"

namespace Tolvar::DynamicDifficultyAdjustment {

class NewSimpleStrategy;

/// One rule of the new simple strategy, and what it remembers of the level. In a level it is asked after every move,
/// those of a lower priority first, until one has an answer; some rules act in the middle of a move instead, when
/// something happens on the board.
class ISubStrategy {
public:
    ISubStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy, std::initializer_list<int> pEvents);
    virtual ~ISubStrategy();
    ISubStrategy(const ISubStrategy&) = delete;
    ISubStrategy& operator=(const ISubStrategy&) = delete;

    const SubStrategyConfig& Config;
    bool IsEnable = false;  ///< in this level

    /// Forgets the last level.
    virtual void Reset() { IsEnable = false; }
    /// The level is adjusted; the rule may still step aside.
    virtual void OnAdjustLevel(const DDALevel& pLevel, int pVersion);
    virtual void OnNewStepBegin() {}
    virtual std::optional<Vector4Int> TryAdjustAfterStep(Emotion::LevelPlayData& pData, Emotion::StepData& pStep) = 0;

protected:
    /// Hears the board's events, at any time.
    virtual void OnBoardEvent(int /*eventId*/, const ZelFramework::Value& /*param*/) {}

    /// Whether the level is won often enough to be left alone; only with super rainbows.
    bool ExceedsPassRate(const DDALevel& pLevel) const;
    /// A rule may act by itself.
    bool IsRunning() const;
    /// Within the moves for which the rule is meant.
    bool IsInStepWindow(const Emotion::LevelPlayData& pData) const;
    const SubStrategyConfig::AdjustData* FindData(int pCount) const;
    std::optional<Vector4Int> FindRatio(int pCount) const;

    NewSimpleStrategy& mStrategy;

private:
    void Hear(int pEventId, const ZelFramework::Value& pParam, const ZelFramework::Value&);
};

/// Null, with a line in the log, for a kind that does not exist.
std::unique_ptr<ISubStrategy> MakeSubStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy);
/// Makes the strategies that go by a prediction, DT and Bootstrap; see ModelStrategies.cpp.
std::unique_ptr<ISubStrategy> MakeModelStrategy(const SubStrategyConfig& pConfig, NewSimpleStrategy& pStrategy);

}  // namespace Tolvar::DynamicDifficultyAdjustment

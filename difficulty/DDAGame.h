#pragma once

#include "difficulty/playdata/LevelPlayData.h"

namespace Tolvar::DynamicDifficultyAdjustment {

class DecisionTreeModel;

/// The moves that a player of each difficulty index is expected to have left over, or to need.
struct DDAExpectedStepCountData {
    int D2 = 0, D1 = 0, Zero = 0, I1 = 0, I2 = 0;  ///< from the easiest to the hardest
    bool IsValid = false;
    static constexpr int None = -9;  ///< a level without an index is played as designed
    int GetExpectedStepCount(int pDDAIndex) const {
        return pDDAIndex == None || pDDAIndex == 0 ? Zero
               : pDDAIndex < 0                     ? (pDDAIndex == -1 ? D1 : D2)
                                                   : (pDDAIndex == 1 ? I1 : I2);
    }
};

/// What the tables say about a level.
struct DDALevel {
    int EditorId = 0;      ///< the number of its file
    bool IsRound = false;  ///< one of those after the last level, whose files have the same numbers
    int HardType = 0;
    int PassRate = 0;  ///< in ten-thousandths
    bool EnableDDA = false;
    int CoinExpectation = 0;
    DDAExpectedStepCountData ExpectedSteps;

    /// What the difficulty has learned of it lies under this number: of round 12 under 2012.
    static constexpr int Rounds = 2000;
    int LearnedId() const { return EditorId + (IsRound ? Rounds : 0); }
};

/// A change of the ratios, and the rule that brought it.
struct DDARatioChangeInLevelData {
    std::string SubStrategyType;
    int Ratio1 = 0, Ratio2 = 0, Ratio3 = 0, Ratio4 = 0;
};

/// A move, for whoever counts them.
struct EventRecordData {
    int Level = 0, TryCount = 0, CurStep = 0;
    float NRemainingGoals = 0, DDAScore = 0;
    int DDAIndex = 0, DDADifficulty = 0, EliOpType = 0;
    float CR = 0, NCR = 0;
};

/// What the difficulty asks of the game around a board, and tells it. The player's game overrides it. Any other board
/// has this one, where nobody listens and nothing is known.
class DDAGame {
public:
    virtual ~DDAGame() = default;

    // ---- The player
    virtual std::string GetUid() { return {}; }
    virtual int GetTestId() { return 0; }
    /// Nothing when scripts have no opinion.
    virtual std::optional<int> GetDDAIndex(int /*level*/) { return std::nullopt; }
    virtual int GetDDAVersion() { return 0; }
    virtual void SetDDAVersion(int /*version*/) {}
    virtual bool GetIsSuperRainbowActive() { return false; }

    // ---- The level
    virtual int GetLevel() { return 0; }
    virtual DDALevel GetLevelFacts(int /*level*/) { return {}; }
    /// The text of an asset.
    virtual std::optional<std::string> LoadText(const std::string& /*address*/) { return std::nullopt; }
    /// Calls back once it is there, with null when there is none.
    virtual void LoadModel(const std::string& pName,
                           std::function<void(std::shared_ptr<const DecisionTreeModel>)> pCompleted);

    // ---- Records
    /// The tries under this name, with this one; the count is kept. A record that is played again is no other try.
    virtual int CountTry(const std::string& /*name*/) { return 1; }
    /// Adds what only the game knows about a try that begins, and one that ends.
    virtual void DescribeStart(Emotion::LevelPlayData&) {}
    virtual void DescribeEnd(Emotion::LevelPlayData&) {}
    /// A try is over, and its record complete.
    virtual void Save(std::shared_ptr<Emotion::LevelPlayData>) {}
    virtual std::string GetRecordKey() { return {}; }

    // ---- What happens
    virtual void OnDDARatioChangeInLevel(const DDARatioChangeInLevelData&) {}
    virtual void EventRecord(const EventRecordData&) {}
};

}  // namespace Tolvar::DynamicDifficultyAdjustment

#pragma once

#include "board/pipeline/LevelDataLoader.h"
#include "config/Table.h"
#include "difficulty/DDAGame.h"
#include "framework/Value.h"
#include "framework/core/Contracts.h"
#include "level/GameFacts.h"
#include "level/TopLevels.h"

namespace Tolvar {

/// Players belong to test groups, and each group has its own list of levels: 1 to 3 the first three, every other number
/// the fourth. Scripts keep the player's group and set it here.
///
/// A level is its number, or, in the mode of top levels, the number of its file.
class ABTestMgr : public ZelFramework::Core::IManager {
public:
    explicit ABTestMgr(const ZelFramework::Core::SchemeMgr& pTables) : mTables(pTables) { sInstance = this; }
    ~ABTestMgr() override { sInstance = nullptr; }
    static ABTestMgr* Instance() { return sInstance; }

    void Init() override;
    void Dispose() override;

    // Set by the level module.
    std::optional<TopLevels> Rounds;
    std::function<Eliminate::ELevelMode()> GetLevelMode = [] { return Eliminate::ELevelMode::Normal; };

    /// Draws the group of a new player by the groups' weights, and does not keep it.
    int InitABTestId() const;
    void RefreshABTestId(int pAbTestId);
    int GetABTestId() const { return mABTestId; }
    /// Which of the four lists that is.
    int Copy() const { return mABTestId >= 1 && mABTestId <= 3 ? mABTestId : 4; }

    int GetLevelEditorId(int pLevel) const { return IsTopLevels() ? pLevel : Get<int>(pLevel, "EditorId"); }
    /// The file that a round of the top levels plays.
    int GetTopLevelId(int pRound) const;
    std::string_view GetLevelScene(int pLevel) const { return Get<std::string_view>(pLevel, "LevelScene"); }
    /// How hard it is: 1, 2 or 3.
    int GetLevelType(int pLevel) const { return Get<int>(pLevel, "Hard"); }
    int GetLevelReward(int pLevel) const { return Get<int>(pLevel, "Award"); }
    /// -1 for the groups whose lists do not say it.
    int GetLevelPassRate(int pLevel) const { return Copy() < 3 ? -1 : Get<int>(pLevel, "PassRate"); }
    int GetCoinLevelExpectation(int pLevel) const { return IsTopLevels() ? 0 : Get<int>(pLevel, "CoinExpectation"); }
    /// By how much the level fills the charge bar faster, in tenths: 10 is plain, as in all rounds.
    int GetLevelChargeScoreMultiple(int pLevel) const {
        return IsTopLevels() ? 10 : Get<int>(pLevel, "ChargeScoreMultiple");
    }
    bool GetLevelEnableDDA(int pLevel) const { return GameFacts::Get().IsEnableDDA && Get<bool>(pLevel, "EnableDDA"); }
    /// The moves that are to be left over; not valid where the list says nothing.
    DynamicDifficultyAdjustment::DDAExpectedStepCountData GetDDAExpectedStepCountData(int pLevel) const;

private:
    using ColumnType = ZelFramework::Scheme::ColumnType;
    void Handle_InitABTestId(int pEventId, const ZelFramework::Value& pId, const ZelFramework::Value&);

    bool IsTopLevels() const { return GetLevelMode() == Eliminate::ELevelMode::TopLevels; }

    /// A column of a level's row. Throws for a level or a column that the list does not have.
    template <class T>
    const T& Get(int pLevel, std::string_view pColumn) const {
        constexpr ColumnType Type = std::is_same_v<T, int>    ? ColumnType::Int
                                    : std::is_same_v<T, bool> ? ColumnType::Bool
                                                              : ColumnType::Text;
        return *reinterpret_cast<const T*>(Find(pLevel, pColumn, Type));
    }
    const std::byte* Find(int pLevel, std::string_view pColumn, ColumnType pType) const;

    static inline ABTestMgr* sInstance = nullptr;

    const ZelFramework::Core::SchemeMgr& mTables;
    int mABTestId = 0;
};

}  // namespace Tolvar

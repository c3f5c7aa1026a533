#pragma once

#include "difficulty/DDASystems.h"
#include "difficulty/records/EliminateRecorderMgr.h"
#include "framework/core/ModuleBase.h"

namespace Tolvar {

/// The difficulty that adjusts itself, on the board that the player plays. The game asks it only how a level stands;
/// everything else follows from events. See DDASystems.
class DDAModule : public ZelFramework::Core::ModuleBase {
public:
    DDAModule();
    ~DDAModule() override;
    /// Null before the modules start and after their end.
    static DDAModule* Instance() { return sInstance; }

    ZelFramework::HEnum::ContextType ContextType() const override { return ZelFramework::HEnum::ContextType::DDA; }

    DynamicDifficultyAdjustment::DDAConfig DDAConfig;
    /// Off without readable settings.
    bool IsEnable() const { return DDAConfig.IsEnable; }

    /// The board is there. From now on its levels are followed.
    void InitBoard(Eliminate::EcsEnv& pEnv);
    /// The board is about to go, and nothing of this may use it any more.
    void LeaveBoard();
    /// Null until then, and while the module is off.
    std::unique_ptr<DynamicDifficultyAdjustment::DDASystems> Board;

    /// How hard the level in play is; nothing is adjusted without a strategy.
    DynamicDifficultyAdjustment::Emotion::DDAData GetState() const;
    /// Sets what held when the level was recorded, for playing it again.
    void SetDDAState(bool pEnableLevelAdjust, int pDDAIndex);

    /// Players are divided once more for tests of the difficulty. Scripts keep the number.
    static int GetTestId();
    void SetTestId(int pTestId);

    /// Levels are as easy as can be from the next one on, for developers. Gives the player that this holds for.
    std::optional<std::string> AlwaysAdjust();

private:
    void InitServices() override;
    void Internal_Init() override {}
    void Internal_Dispose() override { LeaveBoard(); }

    static inline DDAModule* sInstance = nullptr;

    std::unique_ptr<DynamicDifficultyAdjustment::DDAGame> mGame;
    std::unique_ptr<Eliminate::EliminateRecorderMgr> mRecords;
};

}  // namespace Tolvar

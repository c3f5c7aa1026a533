/*
 * Reads the settings of the show and answers questions about what things are worth. Load fills a
 * LevelSuccessConfig from its data file through the Describe methods, which list the fields of
 * each part. Apart from that, StepWorth takes its numbers from the game's tables and works out the
 * coins for remaining moves.
 */
#include "presentation/level_success/LevelSuccessConfig.h"

#include "config/SchemeMgr.h"
#include "config/tables/Board.h"
#include "config/tables/Levels.h"
#include "engine/assets/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "resources/IResService.h"

#include <algorithm>

using ZelFramework::Core::IResService;

namespace Tolvar::LevelSuccess {

void StepToPropConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Props, FlyConfig, GenerateInBoardTimeRatio, IntervalTime, GenerateBeginNodePath, TrailTemplateName);
    // The check stands after the list because it needs the values that were just read.
    pFields.Check(IntervalTime > 0 && GenerateInBoardTimeRatio <= 1,
                  "needs an IntervalTime above 0 and a GenerateInBoardTimeRatio up to 1");
}

void TriggerBoardPropConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Props, IntervalTime, DelayTriggerTime, CoinGenerateIntervalTime, CoinTemplateName,
                CoinTrailTemplateName, CoinScale, CoinEndScale, CoinSpriteNamesGroup, CoinFrameAnimTime,
                CoinGeneratePosRandomRadius, CoinChangeSortingOrderFlyRatio, CoinFlyConfig, CoinFlyToGirlTimeRatio,
                NextCoinArrivedTimeThreshold, CoinCollectAnimTime, DelayTimePlayFirstCollectAnim,
                CoinCollectAnimConfigs);
}

// The first entry for a piece counts if there are several. A piece without an entry is worth 0, so
// callers can pass any kind.
int TriggerBoardPropConfig::RewardCoinCount(CellType pProp) const {
    const auto found = std::ranges::find(Props, pProp, &TriggerConfig::Prop);
    return found == Props.end() ? 0 : found->RewardCoinCount;
}

// A piece that is not listed gets 0 and cannot be told apart from one listed with 0.
int TriggerBoardPropConfig::TriggerPriority(CellType pProp) const {
    const auto found = std::ranges::find(Props, pProp, &TriggerConfig::Prop);
    return found == Props.end() ? 0 : found->TriggerPriority;
}

void LevelSuccessConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(DelayResetLSAgentTime, MaskInRewardViewDisappearTime, GirlCoinLv2Threshold, GirlCoinLv3Threshold,
                GirlAnims, InitialSelfStates, InitialWorldStates, UseDDA, DDARatio_For3Colors, DDARatio_For4Colors,
                EnableDynamicDDARatioFor4Colors, DynamicDDARatio_For4Colors_MinRemainStep,
                DynamicDDARatio_For4Colors_MaxRemainStep, DynamicDDARatio_For4Colors_Min,
                DynamicDDARatio_For4Colors_Max, EnableChangeCellColorOnBonusTime, ColorCount);
    LIST_FIELDS(LogoAppear, LogoLoop, LogoDisappear, PlaySoundBonusTimeBegin, MaskAppear, MaskAppearInRewardView,
                MaskDisappear, WaitGirlAppear, WaitGirlCoinTxtAppear, DisappearProcessTime, WaitStepToProp, GirlAppear,
                GirlDisappear, GirlCoinTxtAppear, GirlCoinTxtDisappear, TopUIDisappear, DisappearProcessSkip,
                PlayEffectWellDone, PlayEffectSkip, PlayTextWellDoneAnim, TextWellDoneDisappear,
                WaitTimeAfterContinueToEnd, SetActiveBtnContinue, SetHideBtnContinue, SetActiveBtnSkip, SetHideBtnSkip,
                PlayAnimationBtnSkipHide, PlayAnimationBtnContinueHide);
    LIST_FIELDS(CheckStateCoinStackFlyCompleted, CheckStateDisappearProcessCompleted, CheckStateActiveBtnSkip,
                CheckStateClickContinue, CheckStateHFIsActive, DisappearCompleted, SetStateActiveBtnContinue,
                SetStateHideBtnContinue, SetStateActiveBtnSkip, SetStateHideBtnSkip, SetStateStopSkip,
                SetStateHFRewardCompleted, SetStateLevelSuccessProcessCompleted, StepToProp, TriggerBoardProp,
                LevelSuccessEnd, ClearBoard, CoinFlight, CoinStack, CoinCounters);
}

StepWorth StepWorth::Read(const ZelFramework::Core::SchemeMgr& pTables, int pLevelStepEarn) {
    using ZelFramework::HEnum::SchemeType;
    const auto* steps = pTables.GetScheme<ZelFramework::Scheme::RemainStepScheme>(SchemeType::RemainStep);
    const auto* cash = pTables.GetScheme<ZelFramework::Scheme::CashScheme>(SchemeType::Cash);
    // Without this table there is nothing to build on: the result is a default StepWorth, and
    // pLevelStepEarn is dropped as well.
    if (!steps || steps->RemainStepList.empty()) {
        return {};
    }
    const auto& worth = steps->RemainStepList[0];
    int earn = pLevelStepEarn;
    if (cash && !cash->CashList.empty()) {
        const int level = Engine::Settings::Get().GetInt("CashLevel");
        // The saved level is used as an index and may not fit the table. With three entries, a
        // level of 5 or -1 takes the first one.
        const bool isThere = level >= 0 && level < static_cast<int>(cash->CashList.size());
        earn += cash->CashList[static_cast<size_t>(isThere ? level : 0)].StepEarn;
    }
    // The extra earnings go into the base value only: a StepOne of 10 with 2 from the level and 3
    // from the cash table becomes 15. As Of multiplies this base, they also raise the later moves.
    return {worth.StepOne + earn, worth.StepMultiple, worth.MaxStep};
}

// Moves count from 1, and each is worth more than a flat StepOne by a share that stops growing at
// MaxStep. With StepOne 10, StepMultiple 2 and MaxStep 3, moves 1 to 4 bring 10, 30, 50 and 50.
// Fractions are cut off.
int StepWorth::Of(int pMove) const {
    const int more = StepOne * (std::min(pMove, MaxStep) - 1);
    return static_cast<int>(static_cast<float>(StepOne) + StepMultiple * static_cast<float>(more));
}

// Adds the moves one by one, as each is rounded on its own. With the numbers above, four moves
// make 140; zero or fewer make 0.
int StepWorth::OfAll(int pMoves) const {
    int sum = 0;
    for (int move = 1; move <= pMoves; ++move) {
        sum += Of(move);
    }
    return sum;
}

// Returns null after logging when the data cannot be read, so the caller has to check before
// building an LSAgent, which takes a reference. A half-filled object is never handed out. Errors
// other than DataError pass through.
std::unique_ptr<LevelSuccessConfig> LevelSuccessConfig::Load() {
    const std::string name = "LevelSuccessConfig";
    try {
        auto config = std::make_unique<LevelSuccessConfig>();
        Engine::Fields::Read(Engine::DataFile(IResService::LoadText(name).value_or(""), name).Root(), *config);
        return config;
    } catch (const Engine::DataError& error) {
        Engine::Log::Error(error.what());
        return nullptr;
    }
}

}  // namespace Tolvar::LevelSuccess

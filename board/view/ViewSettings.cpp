#include "board/view/ViewSettings.h"

namespace Tolvar::Eliminate {

void LevelSuccessFlight::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(CellFlyConfig, Move, Scale, Rotation, MaxScale, Angle);
    pFields.Check(!CellFlyConfig.empty(), "needs at least one CellFlyConfig");
}

void CameraShakeItemCfg::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Delay, Duration, PosRatio, UseRandom, PosX, PosY);
    pFields.Check(Duration > 0, "needs a Duration above 0");
}

void ViewSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Swap, SwapPingPong, SwapEasyMove, GeneratingAtNew, GeneratingAtSlideExit, DestroyAtSlideEnter,
                GeneratingProp, SlideEnterDistance, Combine, Combine_Colorful, CellDestroy, CellDestroyPosY,
                CellFallCompleted, CellFallCompletedMove, ShuffleFlyMove, ShuffleFlyScale, Highlight);
    LIST_FIELDS(Click, NormalClick, SwapBlocked, Hit, QuickShaking, Hint, HintEffects);
    LIST_FIELDS(RainbowTarget, RainbowTarget_Prop, LineGenerateAnimSpeed, TriggerDelays, LineDisTime, FlyBeginAnimSpeed,
                FlyWindingSpeed, FlyLight, Bomb, Bomb2, CollectGoal, CollectGoals, Charge, LevelSuccess, Reward, Camera,
                Particles, EffectTimes);
    pFields.Check(EffectTimes.contains(""), "needs an EffectTimes for \"\"");
    for (const float time :
         {RainbowTarget.ShakeTime, RainbowTarget_Prop.ShakeTime, NormalClick.Duration, NormalClick.RecoverTime}) {
        pFields.Check(time > 0, "needs times above 0 for shakes and touches");
    }
}

const GoalFlight& ViewSettings::GetCollectGoal(CellType pKind) const {
    const auto own = CollectGoals.find(ZelFramework::NameOf(pKind));
    return own == CollectGoals.end() ? CollectGoal : own->second;
}

std::shared_ptr<const ViewSettings> ViewSettings::Read(const std::string& pText, const std::string& pFile) {
    auto settings = std::make_shared<ViewSettings>();
    Engine::Fields::Read(Engine::DataFile(pText, pFile).Root(), *settings);
    return settings;
}

}  // namespace Tolvar::Eliminate

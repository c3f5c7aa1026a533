/*
 * Reads the board's look from JSON into one ViewSettings and picks settings by the kind of cell.
 * Read fills the general settings first, then parses a file for each kind with a Look and merges
 * its effect times and shake into the shared maps. The Describe methods list the fields and check
 * their values; the Get methods share one lookup that falls back to the general setting.
 */
#include "board/view/ViewSettings.h"

#include "board/view/kinds/KindView.h"
#include "engine/core/NamedEnum.h"

namespace Tolvar::Eliminate {

void LevelSuccessFlight::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(CellFlyConfig, Move, Scale, Rotation, MaxScale, Angle);
    // Checked after LIST_FIELDS, since the condition is computed at once from what the fields hold
    // by then.
    pFields.Check(!CellFlyConfig.empty(), "needs at least one CellFlyConfig");
}

void CameraShakeItemCfg::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Delay, Duration, PosRatio, UseRandom, PosX, PosY);
    pFields.Check(Duration > 0, "needs a Duration above 0");
}

void SlideConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(TemplateName, FrontSpriteNameList, BackSpriteNameList, EnterEffectNameList, ExitEffectNameList,
                AnimTime, ScaleX_AnimCurve, ScaleY_AnimCurve, MoveY_AnimCurve, MoveYMaxDis);
    for (const auto* list : {&FrontSpriteNameList, &BackSpriteNameList, &EnterEffectNameList, &ExitEffectNameList}) {
        // Exits use look 3, so index 3 has to exist in each list; longer lists pass.
        pFields.Check(list->size() >= 4, "needs lists with looks 0 to 3");
    }
}

void ViewSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Swap, SwapPingPong, SwapEasyMove, GeneratingAtNew, GeneratingAtSlideExit, DestroyAtSlideEnter,
                GeneratingProp, SlideEnterDistance, SlideCfg, Combine, Combine_Colorful, CellDestroy, CellDestroyPosY,
                CellFallCompleted, CellFallCompletedMove, ShuffleFlyMove, ShuffleFlyScale, Highlight);
    LIST_FIELDS(Click, NormalClick, SwapBlocked, Hit, QuickShaking, Hint, HintEffects);
    LIST_FIELDS(RainbowTarget, RainbowTarget_Prop, LineGenerateAnimSpeed, TriggerDelays, LineDisTime, FlyBeginAnimSpeed,
                FlyWindingSpeed, FlyLight, Bomb, Bomb2, CollectGoal, Charge, LevelSuccess, Reward, ThrowCellCfg, Camera,
                Particles, EffectTimes);
    // Judged before Read merges the kinds' entries, so a kind's file can't supply this default.
    pFields.Check(EffectTimes.contains(""), "needs an EffectTimes for \"\"");
    for (const float time :
         {RainbowTarget.ShakeTime, RainbowTarget_Prop.ShakeTime, NormalClick.Duration, NormalClick.RecoverTime}) {
        pFields.Check(time > 0, "needs times above 0 for shakes and touches");
    }
}

// Falls back to pUsual both when the kind has no entry in Kinds and when its entry leaves this
// optional empty. The result refers into the settings, so it must not outlive them.
template <class T>
static const T& OwnOr(const ViewSettings& pSettings, CellType pKind, std::optional<T> KindLook::*pOwn,
                      const T& pUsual) {
    const auto kind = pSettings.Kinds.find(pKind);
    return kind != pSettings.Kinds.end() && kind->second.get()->*pOwn ? *(kind->second.get()->*pOwn) : pUsual;
}
const GoalFlight& ViewSettings::GetCollectGoal(CellType pKind) const {
    return OwnOr(*this, pKind, &KindLook::CollectGoal, CollectGoal);
}
const Shake& ViewSettings::GetClick(CellType pKind) const {
    return OwnOr(*this, pKind, &KindLook::Click, Click);
}
const Hit& ViewSettings::GetHit(CellType pKind) const {
    return OwnOr(*this, pKind, &KindLook::Hit, Hit);
}

const ThrowBevConfig& ViewSettings::GetThrow(CellType pKind) const {
    return OwnOr(*this, pKind, &KindLook::ThrowCellCfg, ThrowCellCfg);
}

std::shared_ptr<const ViewSettings> ViewSettings::Read(
    const std::function<std::string(const std::string&)>& pReadFile) {
    const auto read = [&](const std::string& pFile, auto& pTo) {
        Engine::Fields::Read(Engine::DataFile(pReadFile(pFile), pFile).Root(), pTo);
    };
    auto settings = std::make_shared<ViewSettings>();
    read("BoardView.json", *settings);
    for (const CellType type : KindView::All()) {
        // A kind without a Look needs no file and gets no entry in Kinds, so OwnOr gives it the
        // general settings.
        if (const KindView& kind = KindView::Of(type); kind.Look) {
            const std::string name(Engine::NameOf(type));
            std::shared_ptr<KindLook> look = kind.Look();
            read("kinds/" + name + ".json", *look);
            // insert keeps keys that are already there: if BoardView.json says 0.5 for an effect
            // and a kind says 2, 0.5 stays. Between two kinds, the earlier in KindView::All()
            // wins.
            settings->EffectTimes.insert(look->EffectTimes.begin(), look->EffectTimes.end());
            if (!look->Shake.empty()) {
                settings->Camera.Shakes.emplace(name, look->Shake);
            }
            // Moved last, because the lines above still read from look.
            settings->Kinds.emplace(type, std::move(look));
        }
    }
    return settings;
}

}  // namespace Tolvar::Eliminate

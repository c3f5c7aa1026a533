/*
 * Sets off special pieces and pairs of them, and turns their skill settings into timed hits, flies
 * or rainbows. The trigger methods choose a skill and hand it to Process_Prop, which runs each
 * sequence at once or parks it on a new entity with its delay in ticks. Area sequences go to
 * Process_NonDir, which schedules hits on grids; directional ones go to Process_Dir, which creates
 * effect entities. Parked steps look their entities up again when they run, so a source may have
 * gone by then. Elimination indexes mark which hits belong together.
 */
#include "board/rules/PropApi.h"
#include "board/model/BoardEvents.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EventApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/SkillArea.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "ids/SoundIds.h"

#include <algorithm>

using ZelFramework::HLog;
using ZelFramework::Utility::HRandom;

namespace Tolvar::Eliminate {

// ---- Special pieces go off

void PropApi::Trigger_Prop(Entity& pCell, bool pIsByRainbow, const SkillArgs& pArgs) {
    // The empty index makes Process_Prop draw a new elimination index, so a piece set off here
    // starts a wave of its own.
    const auto start = [&](SkillName pSkill) { Process_Prop(pCell, mEnv.Settings->Skill(pSkill), {}, pArgs); };
    switch (pCell.Get<Cell>().CellType) {
        case CellType::Row: return start(SkillName::Row);
        case CellType::Col: return start(SkillName::Col);
        case CellType::Fly: return start(pIsByRainbow ? SkillName::FlyByRainbow : SkillName::Fly);
        case CellType::Bomb:
        case CellType::BombSpecial: return start(SkillName::Bomb);
        case CellType::Rainbow: return start(SkillName::Rainbow);
        // Other cell types are passed over without an error, so a caller need not test the type
        // first.
        default: return;
    }
}

void PropApi::Trigger_Bomb(Entity& pCell, int pEliIndex) {
    Process_Prop(pCell, mEnv.Settings->Skill(SkillName::Bomb), pEliIndex);
}

// Two combined pieces go off as one skill, with the arguments adjusted where the pair needs it. An
// unknown pair is logged and nothing starts. Rainbow2 goes on after Process_Prop with a marker
// entity, a view command and an event.
void PropApi::Trigger_PropCombineProp(Entity& pCell, SkillName pSkill, const SkillArgs& pArgs) {
    SkillArgs args = pArgs;
    switch (pSkill) {
        case SkillName::Line2:
        case SkillName::BombRow:
        case SkillName::BombCol:
        case SkillName::Bomb2:
        case SkillName::FlyRow:
        case SkillName::FlyCol:
        case SkillName::FlyBomb: break;
        case SkillName::Fly2: args.SwapDir = SwapDirection::None; break;  // they leave in any direction
        // Prop travels with the arguments to CreateRainbow, which stores it as CreateProp of the
        // selection.
        case SkillName::RainbowLine: args.Prop = CellType::Row; break;
        case SkillName::RainbowFly: args.Prop = CellType::Fly; break;
        case SkillName::RainbowBomb: args.Prop = CellType::Bomb; break;
        // A cell without the IsSuperProp component counts as not super, so Has must come before
        // Get.
        case SkillName::Rainbow2: args.IsSuper = pCell.Has<IsSuperProp>() && pCell.Get<IsSuperProp>().Value; break;
        default: HLog::Error("Trigger_PropCombineProp error! 尚未处理的道具组合类型：{0}", pSkill); return;
    }
    const SkillCfg& skill = mEnv.Settings->Skill(pSkill);
    Process_Prop(pCell, skill, {}, args);
    if (pSkill != SkillName::Rainbow2) {
        return;
    }

    // The two grids stay locked until the blast is over.
    constexpr int AfterBlast = 25;
    // Zero for an ordinary pair. With a trigger delay of 20 ticks and a super delay of 30, the
    // marker's target is 20 + 25 + 30 = 75, which leaves room for the second blast that
    // Process_Prop schedules.
    const int superDelay = args.IsSuper ? Ticks(Cfg().SuperRainbow2TriggerDelayTime) : 0;
    Entity& marker = mEnv.Context.CreateEntity();
    marker.Set<IsRainbow2>(true);
    marker.Add<Rainbow2Data>({.FromPos = LogicApi::GetFromPos(args.Pos, args.SwapDir), .ToPos = args.Pos});
    // The delay comes from the first sequence, so the settings of Rainbow2 must hold at least one,
    // and an area sequence has to come first.
    marker.Add<DelayDestroy>(
        {.TargetFrame = Ticks(skill.SkillSeqLst.front().NonDirData.DelayTriggerTime) + AfterBlast + superDelay});
    mEnv.ViewApi->PropRainbow2(pCell.Get<Position>().Value, args.SwapDir, mEnv.Clock.Frame2Time(superDelay),
                               args.IsSuper);
    mEnv.EventApi->Publish(ZelFramework::EliminateEvent::Eli_OnRainbow2Trigger, pCell.Get<GridPos>().Value,
                           args.IsSuper);
}

// Null and cells that are not of type Bomb are ignored, so a hit may arrive after the bomb has
// gone or changed. BombSpecial does not pass the test either.
void PropApi::TriggerRainbowBombFirstWave(Entity* pCell, int pEliIndex) {
    if (pCell && pCell->Has<Cell>() && pCell->Get<Cell>().CellType == CellType::Bomb) {
        mEnv.ViewApi->Tell(*pCell, {ViewCmdType::BombTrigger});
        Trigger_Bomb(*pCell, pEliIndex);
    }
}

void PropApi::TryTrigger_BombSpecial(Entity& pGrid) {
    // The special bomb does not fire here: its grid is locked and eliminated after
    // BombSpecialLockTime, under a new index.
    if (LogicApi::MidType(pGrid) == CellType::BombSpecial) {
        mEnv.EliminateApi->LockAndDelayEliminate(pGrid,
                                                 {.Reason = EliminateReason::BombSpecial,
                                                  .EliType = EliType::Prop,
                                                  .EliIndex = mEnv.EliminateApi->NextEliminateIndex()},
                                                 Ticks(Cfg().BombSpecialLockTime));
    }
}

// ---- Sequences

void PropApi::Process_Prop(Entity& pDeploy, const SkillCfg& pSkill, std::optional<int> pEliIndex,
                           const SkillArgs& pArgs, int pDelayTime) {
    // The index is settled once before the loop, so the first passes of all area sequences of this
    // skill share it. Directional steps do not carry it.
    const int index = pEliIndex ? *pEliIndex : mEnv.EliminateApi->NextEliminateIndex();
    // Place and grid are noted now, because a delayed step may run when pDeploy has moved or is
    // gone. Process_NonDir centres its area on this grid.
    const GridPosition place = pDeploy.Get<GridPos>().Value;
    const EntityRef grid = RefOf(mEnv.LogicApi->GetGrid(place));
    // The step is taken by value, so setting TargetFrame here leaves the caller's copy alone,
    // which the super pair reuses below. A total delay of zero runs the step within this call; any
    // other is converted from milliseconds to ticks and waits on an entity.
    const auto startOrWait = [&](auto pStep, auto pProcess, int pDelayTime) {
        if (pDelayTime == 0) {
            (this->*pProcess)(pStep);
        } else {
            pStep.TargetFrame = Ticks(pDelayTime);
            mEnv.Context.CreateEntity().Add(pStep);
        }
    };
    // Steps keep a pointer to the sequence instead of a copy, so the SkillCfg must outlive the
    // waiting steps. A temporary one would leave them dangling.
    for (const SkillSequence& sequence : pSkill.SkillSeqLst) {
        if (sequence.SkillType == SkillType::Directional) {
            startOrWait(DelayProcessDirSkill{.SrcEntity = pDeploy,
                                             .Cfg = &sequence,
                                             .GridPos = place,
                                             .Pos = pDeploy.Get<Position>().Value,
                                             .Args = pArgs},
                        &PropApi::Process_Dir, sequence.DirData.DelayTriggerTime + pDelayTime);
            continue;
        }
        DelayProcessNonDirSkill area = {.Grid = grid,
                                        .Deploy = pDeploy,
                                        .Skill = pSkill.Skill,
                                        .Cfg = &sequence,
                                        .Args = pArgs,
                                        .PropEliIndex = index};
        const int delay = sequence.NonDirData.DelayTriggerTime + pDelayTime;
        startOrWait(area, &PropApi::Process_NonDir, delay);
        // A super pair of rainbows blasts twice. If the sequence waits 20 ticks and the super
        // delay is 30, the passes carry 20 and 50. The second has its own index, so its hits are
        // not taken for those of the first.
        if (pSkill.Skill == SkillName::Rainbow2 && pArgs.IsSuper && delay != 0) {
            area.PropEliIndex = mEnv.EliminateApi->NextEliminateIndex();
            area.TargetFrame = Ticks(delay) + Ticks(Cfg().SuperRainbow2TriggerDelayTime);
            mEnv.Context.CreateEntity().Add(area);
        }
    }
    mEnv.EventApi->PublishGlobal(ZelFramework::GlobalEvent::Global_EliTriggerProp, pSkill.Skill);
}

void PropApi::CreateDelaySkillTrigger(int pDelay, EntityRef pDeploy, int pEliIndex, const Entity& pTarget,
                                      const SkillSequence& pSequence, int pWave) {
    // Both the target and its present position are kept, so the place is known even if the target
    // moves later. The default pWave of -1 differs from the two rainbow bomb waves, 0 and 1.
    mEnv.Context.CreateEntity().Add<DelaySkillTrigger>({.Enable = true,
                                                        .TargetFrame = pDelay,
                                                        .Deploy = pDeploy,
                                                        .EliIndex = pEliIndex,
                                                        .Entity = pTarget,
                                                        .TargetGPos = pTarget.Get<GridPos>().Value,
                                                        .SkillCfg = &pSequence,
                                                        .IntArg = pWave});
}

void PropApi::Process_NonDir(const DelayProcessNonDirSkill& pSkill) {
    // Without a centre grid there is no area, and the skill ends quietly. A missing deploying
    // piece is allowed: hits are still scheduled and just the work on its own components is
    // skipped.
    const Entity* center = mEnv.Context.Find(pSkill.Grid);
    if (!center) {
        return;
    }
    Entity* deploy = mEnv.Context.Find(pSkill.Deploy);
    // The same piece can come here more than once, through several sequences or a second pass, so
    // the component is added just the first time.
    if (deploy && mEnv.LogicApi->CheckIsFootclothLevel() && !deploy->Has<ExtraInfoInProp>()) {
        deploy->Add<ExtraInfoInProp>();
    }

    const SkillArea area(mEnv, *pSkill.Cfg, center->Get<GridPos>().Value);
    auto* tag = deploy ? deploy->TryGet<OpEffectTag>() : nullptr;
    for (const SkillArea::Hit& hit : area.Hits) {
        CreateDelaySkillTrigger(hit.Tick, pSkill.Deploy, pSkill.PropEliIndex, *hit.Grid, *pSkill.Cfg);
        // With ValidFrame at 5 and hits at ticks 4, 8 and 6, the second hit raises it to 9 and the
        // third leaves it there. The order of the hits therefore does not matter.
        if (tag && tag->ValidFrame < hit.Tick) {
            tag->ValidFrame = hit.Tick + 1;  // the move lasts until the last hit
        }
        if (pSkill.Cfg->NonDirData.NeedRecordDynamicLockTime) {
            // The value is the time left from this hit to the last one. With the last hit at tick
            // 10, a grid hit at 4 gets 6 and the last grid gets 0.
            hit.Grid->Replace<DynamicLockFrame>({area.LastTick - hit.Tick});
        }
    }
    // This has to follow the loop, since it judges and extends the ValidFrame that the loop may
    // just have raised.
    if (deploy && pSkill.Skill == SkillName::Rainbow2 && pSkill.Args.IsSuper) {
        UpdateSuperRainbow2OpEffectValidFrame(*deploy, area.LastTick);
    }

    // Splash hits share an index apart from that of the direct hits, and name the source found by
    // the area search, not the deploying piece.
    const int splash = mEnv.EliminateApi->NextEliminateIndex();
    for (const SkillArea::Hit& hit : area.Splash) {
        mEnv.EliminateApi->DelayEliminateGrid(*hit.Grid,
                                              {.Reason = EliminateReason::PropRound,
                                               .EliType = EliType::PropRound,
                                               .SrcEntity = RefOf(hit.Source),
                                               .EliIndex = splash},
                                              hit.Tick);
    }

    switch (pSkill.Skill) {
        case SkillName::Bomb:
        case SkillName::Bomb2:
        case SkillName::BombByFly:
            // Splash grids get a wave as well as those hit directly, each at its own tick.
            for (const auto* hits : {&area.Hits, &area.Splash}) {
                for (const SkillArea::Hit& hit : *hits) {
                    AddBombWave(*hit.Grid, pSkill.Skill, *center, hit.Tick);
                }
            }
            break;
        case SkillName::Fly:
        case SkillName::FlyRow:
        case SkillName::FlyCol:
        case SkillName::Fly2:
        case SkillName::FlyBomb: mEnv.ViewApi->PropFlyBlast(center->Get<Position>().Value); break;
        case SkillName::Rainbow2: mEnv.AudioApi->PlaySound(Sound::Rainbow2LightWave); break;
        default: break;
    }
}

void PropApi::AddBombWave(Entity& pGrid, SkillName pSkill, const Entity& pCenter, int pDelay) {
    constexpr size_t MostWaves = 3;
    auto& waves = pGrid.Get<BombWaveDatas>().Datas;
    // A grid holds up to three waves at a time; a further one is dropped without a trace.
    if (waves.size() < MostWaves) {
        waves.push_back(
            {.TargetFrame = pDelay, .Skill = pSkill, .SrcPos = pCenter.Get<Position>().Value.ConvertViewVector3()});
        pGrid.Set<IsBombWaving>(true);
    }
}

void PropApi::UpdateSuperRainbow2OpEffectValidFrame(Entity& pDeploy, int pLastTick) {
    const auto* ctrl = mEnv.Context.TryGet<OpEffectRecorderCtrl>();
    // Without a recorder controller there is no extra margin, and the end depends on the hits
    // alone.
    const int check = ctrl ? ctrl->CheckCompleteFrameCount : 0;
    const int secondPass = Ticks(Cfg().SuperRainbow2TriggerDelayTime);
    if (auto* tag = pDeploy.TryGet<OpEffectTag>()) {
        // Take check 2, last tick 10 and a second pass 30 ticks later. A tag at 11 is not above
        // 41, so the end is 2 + 10 + 1 + 10 + 30 = 53. A tag at 45 is above it, so the end is 13
        // and the maximum keeps 45. The tag is never shortened.
        const bool isSecondPass = tag->ValidFrame > secondPass + pLastTick + 1;
        const int end = check + pLastTick + 1 + (isSecondPass ? 0 : pLastTick + secondPass);
        tag->ValidFrame = std::max(tag->ValidFrame, end);
    } else if (const int step = mEnv.LogicApi->GetUseStep(); mEnv.LogicApi->GetOpEffectRecorder(step)) {
        // A piece without a tag gets one for the step that GetUseStep returns, provided that step
        // has a recorder.
        mEnv.LogicApi->AddOpEffectTag(pDeploy, step, 0, EliType::Prop, check + pLastTick + 1);
    }
}

// ---- Flies and rainbows leave

void PropApi::Process_Dir(const DelayProcessDirSkill& pSkill) {
    switch (pSkill.Cfg->DirData.TargetSelector) {
        case SkillTargetSelector::FlyStrategy:
        case SkillTargetSelector::FlyRowStrategy:
        case SkillTargetSelector::FlyColStrategy:
        case SkillTargetSelector::FlyBombStrategy: return CreateFly(pSkill);
        case SkillTargetSelector::FlyStrategy2:
            // Each call draws its own way out, so the flies of one pair can leave on different
            // curves.
            for (int i = 0; i < Cfg().Fly2CreateCount; ++i) {
                CreateFly(pSkill);
            }
            return;
        case SkillTargetSelector::RainbowStrategy:
        case SkillTargetSelector::RainbowLineStrategy:
        case SkillTargetSelector::RainbowFlyStrategy:
        case SkillTargetSelector::RainbowBombStrategy: return CreateRainbow(pSkill);
    }
}

Entity& PropApi::CreateEffect(const DelayProcessDirSkill& pSkill, LogicEffectType pEffect, bool pIsFromFootcloth) {
    // The source may be gone when a delayed step runs. The position therefore comes from the step,
    // and the move tag is passed on just when the source still has one, with the same recorder and
    // index.
    const Entity* source = mEnv.Context.Find(pSkill.SrcEntity);
    Entity& effect = mEnv.Context.CreateEntity();
    effect.Add<LogicEffect>({pEffect});
    effect.Add<Position>({pSkill.Pos});
    if (pIsFromFootcloth || LogicApi::CheckCellHasFootclothTempTag(source)) {
        effect.Add<FootclothTempTag>({LogicApi::Forever});
    }
    if (const auto* tag = source ? source->TryGet<OpEffectTag>() : nullptr) {
        mEnv.LogicApi->AddOpEffectTag(effect, tag->Recorder, tag->Index, EliType::Prop, -1);
    }
    return effect;
}

void PropApi::CreateFly(const DelayProcessDirSkill& pSkill) {
    constexpr LogicEffectType Effects[] = {LogicEffectType::Fly, LogicEffectType::FlyRow, LogicEffectType::FlyCol,
                                           LogicEffectType::FlyBomb, LogicEffectType::Fly};
    constexpr std::string_view Letters = "  rcfb";  // by kind: what it is made of, for the view
    // The selector's number is used as an index, so the five fly selectors must keep the values 0
    // to 4 in the order of Effects.
    const auto selector = static_cast<size_t>(pSkill.Cfg->DirData.TargetSelector);
    const Entity* grid = mEnv.LogicApi->GetGrid(pSkill.GridPos);
    Entity& fly = CreateEffect(pSkill, Effects[selector], grid && mEnv.LogicApi->CheckHasFootcloth(*grid));
    fly.Add<FlyCfgData>({pSkill.Cfg});
    fly.Add<GridPos>({pSkill.GridPos});
    fly.Add<SwapDir>({pSkill.Args.SwapDir});
    ResourceInfo& look = fly.Add<ResourceInfo>();
    // The two decimal digits of the tag each pick a letter: 24 gives "rf" and 35 gives "cb". A
    // digit above 5 would read past the letters. Tag zero leaves the name unset.
    if (const auto kinds = static_cast<size_t>(pSkill.Args.Tag)) {
        look.TemplateName = {Letters[kinds / 10], Letters[kinds % 10]};
    }

    // Each direction has two ways to leave.
    HRandom& chance = mEnv.EliminateRand.Rand;
    constexpr int FirstWay[] = {0, 6, 0, 2, 4};  // by SwapDirection
    const SwapDirection direction = pSkill.Args.SwapDir;
    // Sector and way are packed into one number. An entry of 6 with a draw of 1 gives 7, which is
    // sector 3 and way 1, so a fly that is not combined gets curve key 10310.
    const int way =
        FirstWay[static_cast<size_t>(direction)] + chance.GetInt(0, direction == SwapDirection::None ? 8 : 2);
    const int curve = CurveKey(1, way / 2, way % 2, fly);
    fly.Add<FlyFlyingData>({.Stage = 1,
                            .CurveDataFindKey = curve,
                            .TotalDis = GetFlyCurveData(curve).GetTotalDistance(),
                            .StartPos = pSkill.Pos});
}

void PropApi::CreateRainbow(const DelayProcessDirSkill& pSkill) {
    const SkillArgs& args = pSkill.Args;
    const GridPosition from = LogicApi::GetFromPos(args.Pos, args.SwapDir);
    const auto hasFootcloth = [&](GridPosition pPlace) {
        const Entity* grid = mEnv.LogicApi->GetGrid(pPlace);
        return grid && mEnv.LogicApi->CheckHasFootcloth(*grid);
    };
    // A swap touches two grids, and a footcloth under either one is enough for the rainbow to
    // carry it on.
    Entity& rainbow = CreateEffect(pSkill, LogicEffectType::Rainbow, hasFootcloth(args.Pos) || hasFootcloth(from));

    bool isSuper = false;
    if (Entity* source = mEnv.Context.Find(pSkill.SrcEntity)) {
        // For a pair, the super flag must belong to a side that is a rainbow; the source's own
        // IsSuperProp is then not consulted. A single rainbow uses its own flag.
        if (const auto* pair = source->TryGet<PropCombineProp>()) {
            isSuper = (pair->FromProp == CellType::Rainbow && pair->isFromSuper) ||
                      (pair->ToProp == CellType::Rainbow && pair->isToSuper);
        } else {
            isSuper = source->Has<IsSuperProp>() && source->Get<IsSuperProp>().Value;
        }
        // CreateEffect has already copied the tag to the rainbow. Removing it any earlier would
        // leave the rainbow without one.
        mEnv.LogicApi->TryRemoveOpEffectTag(*source);
    }
    rainbow.Add<RainbowCfgData>({.Cfg = pSkill.Cfg, .FromPos = from, .ToPos = args.Pos});
    rainbow.Add<GridPos>({args.Pos});
    rainbow.Add<IsSuperProp>({isSuper});
    rainbow.Add<RainbowSelectTargetData>({.SelectedColor = args.Color, .CreateProp = args.Prop});
    rainbow.Add<RainbowTimer>();
    rainbow.Add<CheckCount>();
    rainbow.Add<ResourceInfo>();
    // Selection waits for a delay that depends on isSuper, which is why the flag is worked out
    // before these components are added.
    rainbow.Add<IsRainbowSelectTarget>(
        {.TargetDelayFrame = Ticks(isSuper ? Cfg().SuperRainbowDelayBeginLinkTime : Cfg().RainbowDelayBeginLinkTime)});
}

}  // namespace Tolvar::Eliminate

/*
 * Turns two texts, the rules and the flight curves, into one BoardSettings and refuses values that
 * the rules could not work with. Read fills a new object from the rules, which goes through
 * Describe, then adds the curves and hands the result out as const. Describe lists the fields,
 * moves the skills from their names to their numbers, numbers the sequences and checks the values
 * last.
 */
#include "board/rules/Settings.h"
#include "engine/core/NamedEnum.h"

namespace Tolvar::Eliminate {

void BoardSettings::Describe(Engine::Fields& pFields) {
    // The text keys skills by name while the array is indexed by number, so they are gathered here
    // first.
    std::map<std::string, std::vector<SkillSequence>> skills;
    pFields.List("Logic, SwapTouch, Sweep, Charge, MultiBoard, LevelSuccess, View, Cells, Skills", Logic, SwapTouch,
                 Sweep, Charge, MultiBoard, LevelSuccess, View, Cells, skills);
    for (size_t i = 0; i < Skills.size(); ++i) {
        Skills[i].Skill = static_cast<SkillName>(i);
        const auto found = skills.find(Engine::NameOf(Skills[i].Skill));
        if (found != skills.end()) {
            Skills[i].SkillSeqLst = std::move(found->second);
            // Whatever is left in the map after the loop matched no SkillName, which the first
            // check relies on.
            skills.erase(found);
        }
        for (SkillSequence& sequence : Skills[i].SkillSeqLst) {
            // Ids run on from skill to skill: two sequences in the first and three in the second
            // get 0, 1 and 2, 3, 4.
            sequence.Id = SequenceCount++;
        }
    }

    // What would stop the board, or the process, when a rule meets it:
    pFields.Check(skills.empty(), "has a skill of an unknown name");
    // A start at rest is allowed if the acceleration makes up for it: 0 + 5 passes, 0 + 0 does
    // not.
    pFields.Check(Logic.UseFallingCurve ? !Logic.FallingVelocityList.empty()
                                        : Logic.BeginVelocity + Logic.Acceleration > 0 && Logic.MaxVelocity > 0,
                  "lets nothing fall");
    for (const auto& [kind, flight] : View.CollectGoalCfgs) {
        // GetCollectGoalCfg looks kinds up by name, so a misspelt key would never be found and the
        // general flight would be used without notice.
        pFields.Check(Engine::ParseEnum<CellType>(kind).has_value(), "collects cells of an unknown kind, " + kind);
    }
    pFields.Check(MultiBoard.CameraMoveVelocity > 0, "never moves the camera");
    pFields.Check(Cells.PunchStrengthTesterCfg.CellTypeLst.size() >= 2,
                  "needs two rewards of the punch-strength tester");
    // The sandwich inherits its ThrowRules instead of holding them; converting it gives the whole
    // list one type.
    for (const ThrowRules& thrower :
         {Cells.SuitcaseCfg, Cells.PopcornMachineCfg, Cells.NestCfg.Throw, ThrowRules(Cells.SandwichCfg), Cells.MoleCfg,
          Cells.PunchStrengthTesterCfg.Throw}) {
        pFields.Check(thrower.GenCellFlyVelocity > 0, "has something thrown without speed");
    }
    for (const SkillCfg& skill : Skills) {
        for (const SkillSequence& sequence : skill.SkillSeqLst) {
            const SkillSequence_NonDir& area = sequence.NonDirData;
            // Only an area reached over time needs speeds; with any other trigger they may stay 0.
            const bool isWave =
                sequence.SkillType == SkillType::NonDirectional && area.TriggerType == SkillTriggerType::ByTime;
            pFields.Check(
                !isWave || (area.TriggerMaxVelocity > 0 && area.TriggerBeginVelocity + area.TriggerAcceleration > 0),
                "has a wave without speed in " + Engine::NameOf(skill.Skill));
        }
    }
}

std::shared_ptr<const BoardSettings> BoardSettings::Read(std::string_view pRules, std::string_view pCurves) {
    auto settings = std::make_shared<BoardSettings>();
    Engine::Fields::Read(Engine::DataFile(pRules, "the board's rules").Root(), *settings);
    Engine::Fields::Read(Engine::DataFile(pCurves, "the flight curves").Root(), settings->Curves);
    return settings;
}

}  // namespace Tolvar::Eliminate

/*
 * Connects the guide's C++ classes with the two places that address them by name: component
 * templates and Lua scripts. RegisterGuide is the only entry point. It registers the component
 * types and hands LuaMgr three functions, each of which fills a script environment with one group
 * of bindings. The strings are a contract with templates and scripts, so renaming a C++ method is
 * harmless while changing its string breaks the callers.
 */
#include "guide/Bindings.h"

#include "engine/scene/Templates.h"
#include "guide/GuideApi.h"
#include "guide/GuideMasks.h"
#include "guide/GuideModule.h"
#include "guide/GuideSystem3DObjectNotify.h"
#include "guide/GuideView.h"
#include "guide/dialogue/GuidePlotDialogueRoleComponent.h"
#include "lua/LuaMgr.h"

namespace Tolvar::Guide {
namespace {

void BindData(Engine::Script& pScript) {
    pScript.Function("LuaHelper.SaveDataStr", &GuideApi::SaveDataInt);
    pScript.Function("LuaHelper.GetDataInt", &GuideApi::GetDataInt);
    pScript.Function("LuaHelper.CheckIsRunningGuideTask", [] {
        const GuideModule* guide = GuideModule::Instance();
        // Scripts may ask while no GuideModule exists; the answer is then false.
        return guide && guide->CheckIsRunningGuideTask();
    });
}

void BindNotify(Engine::Script& pScript) {
    using Notify = GuideSystem3DObjectNotify;
    // Naming Engine::Component as the base lets scripts treat the object as a component too.
    pScript.Class<Notify, Engine::Component>("GuideSystem3DObjectNotify")
        .Method("CallFuncEnterQueue", &Notify::CallFuncEnterQueue)
        .Method("TriggerClickCallFunc", &Notify::TriggerClickCallFunc)
        .Method("ClearCallFuncQueue", &Notify::ClearCallFuncQueue);
}

// Turns a script's table into a ScreenplayLine. A missing text becomes an empty string and a
// missing flag false, so scripts need to give only the keys that matter.
ScreenplayLine LineOf(const Engine::ScriptRef& pTable) {
    const auto text = [&](const std::string& pKey) { return pTable.Get<std::string>(pKey).value_or(""); };
    ScreenplayLine line = {.CurSpeakerName = text("curSpeakerName"),
                           .SpeakContent = text("speakContent"),
                           .UseTypeWrite = pTable.Get<bool>("useTypeWrite").value_or(false)};
    for (size_t i = 0; i < line.Slots.size(); ++i) {
        // Slots count from 0 here but from 1 in the scripts: Slots[0] is read from
        // "pos1SpeakerName" and "pos1RoleExpression".
        const std::string slot = "pos" + std::to_string(i + 1);
        line.Slots[i] = {text(slot + "SpeakerName"), text(slot + "RoleExpression")};
    }
    return line;
}

// Most methods are bound directly. ReadScreenplayAndAct goes through a lambda, because scripts
// pass a plain table where the C++ method wants a ScreenplayLine.
void BindDialogue(Engine::Script& pScript) {
    using Role = GuidePlotDialogueRoleComponent;
    using Callback = Role::Callback;
    pScript.Class<EffectConfig>("EffectConfig").Fields();
    pScript.Class<Role, Engine::Component>("GuidePlotDialogueRoleComponent")
        .Method("Init", &Role::Init)
        .Method("SetSpeakText", &Role::SetSpeakText)
        .Method("SetCanBeGrey", &Role::SetCanBeGrey)
        .Method("AddSpeakingStateTagUI", &Role::AddSpeakingStateTagUI)
        .Method("LoadRoleImage", &Role::LoadRoleImage)
        .Method("AddStartSpeakListener", &Role::AddStartSpeakListener)
        .Method("RemoveStartSpeakListener", &Role::RemoveStartSpeakListener)
        .Method("ReadScreenplayAndAct",
                [](Role& pRole, const Engine::ScriptRef& pLine, int pStoryId, Callback pDone) {
                    // The table is converted before the call, so the role gets a finished line and
                    // does not depend on the script's table.
                    pRole.ReadScreenplayAndAct(LineOf(pLine), pStoryId, std::move(pDone));
                })
        .Method("IsStartedSpeak", &Role::IsStartedSpeak)
        .Method("TrySkipRoleTypeWriteSpeak", &Role::TrySkipRoleTypeWriteSpeak)
        .Method("CurrentSingleScreenOver", &Role::CurrentSingleScreenOver)
        .Method("WholeScreenOver", &Role::WholeScreenOver)
        .Method("SynchronizeRuntimeStateFrom", &Role::SynchronizeRuntimeStateFrom)
        .Method("PlayRoleEnter", &Role::PlayRoleEnter)
        .Method("PlayRoleExit", &Role::PlayRoleExit)
        .Method("PlayRolePositionChangeInSameEdge", &Role::PlayRolePositionChangeInSameEdge)
        .Method("PlayRolePositionChangeInDiffEdge", &Role::PlayRolePositionChangeInDiffEdge)
        .Method("PlayerRoleSpeakerStateChange", &Role::PlayerRoleSpeakerStateChange)
        .Method("PlayRoleExpressionChange", &Role::PlayRoleExpressionChange)
        .Fields();
}

}  // namespace

void RegisterGuide() {
    Engine::RegisterComponent<FullMask>("FullMask");
    Engine::RegisterComponent<HollowedMask>("HollowedMask");
    Engine::RegisterComponent<BoardHollowedMask>("BoardHollowedMask");
    Engine::RegisterComponent<GuideView>("GuideView");
    Engine::RegisterComponent<GuideSystem3DObjectNotify>("GuideSystem3DObjectNotify");
    Engine::RegisterComponent<GuidePlotDialogueRoleComponent>("GuidePlotDialogueRoleComponent");
    // Only the functions' addresses are handed over here; the bindings are made when each is
    // called with a script environment.
    LuaMgr::Offer(&BindData);
    LuaMgr::Offer(&BindNotify);
    LuaMgr::Offer(&BindDialogue);
}

}  // namespace Tolvar::Guide

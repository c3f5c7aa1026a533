#include "ui/Bindings.h"

#include "lua/LuaMgr.h"
#include "ui/anim/AdvanceQsAnimController.h"
#include "ui/anim/QsAnimItemController.h"
#include "ui/layout/SafeAreaRect.h"
#include "ui/layout/UIDepth.h"
#include "ui/text/TextAnimComp.h"

using Engine::Script;

namespace Tolvar {
namespace {

void BindAnimations(Script& pScript) {
    pScript.Class<AnimController, Engine::Component>("AnimController")
        .Method("Play", &AnimController::Play)
        .Method("Stop", &AnimController::Stop)
        .Method("IsPlaying", &AnimController::IsPlaying);
    pScript.Class<QsAnimItemController, AnimController>("QsAnimItemController")
        .Method("CheckAnimIsExist", &QsAnimItemController::CheckAnimIsExist)
        .Method("SetNodes2AnimStartState", &QsAnimItemController::SetNodes2AnimStartState)
        .Method("SetNodes2AnimEndState", &QsAnimItemController::SetNodes2AnimEndState)
        .Method("ResetCurrentAnim2Start", &QsAnimItemController::ResetCurrentAnim2Start);
    pScript.Class<AdvanceQsAnimController, AnimController>("AdvanceQsAnimController")
        .Method("Pause", &AdvanceQsAnimController::Pause)
        .Method("Resume", &AdvanceQsAnimController::Resume)
        .Method("CheckAnimIsExist", &AdvanceQsAnimController::CheckAnimIsExist)
        .Method("SetNodes2AnimStartState", &AdvanceQsAnimController::SetNodes2AnimStartState)
        .Method("SetNodes2AnimEndState", &AdvanceQsAnimController::SetNodes2AnimEndState)
        .Method("IsPlayingAnim", &AdvanceQsAnimController::IsPlayingAnim)
        .Method("GetCurrentPlayingAnimName", &AdvanceQsAnimController::PlayingName)
        .Method("GetPlayProgress", &AdvanceQsAnimController::GetPlayProgress);
}

void BindTexts(Script& pScript) {
    using TextAnimationLib::TextAnimComp;
    pScript.Class<TextAnimComp, Engine::Component>("TextAnimComp").Method("PlayAnim", &TextAnimComp::PlayAnim);
}

void BindLayout(Script& pScript) {
    pScript.Class<UIDepth, Engine::Component>("UIDepth")
        .Method("OnSetOrder", &UIDepth::OnSetOrder)
        .Method("OnUpdateOrder", &UIDepth::OnUpdateOrder)
        .Method("RefreshRender", &UIDepth::RefreshRender)
        .Method("RefreshChildDepth", &UIDepth::RefreshChildDepth)
        .Field("Order", &UIDepth::Order);
}

void Bind(Script& pScript) {
    BindAnimations(pScript);
    BindTexts(pScript);
    BindLayout(pScript);
}

}  // namespace

void BindUi() {
    Engine::RegisterComponent<SafeAreaRect>("SafeAreaRect");
    Engine::RegisterComponent<QsAnimItemController>("QsAnimItemController");
    Engine::RegisterComponent<AdvanceQsAnimController>("AdvanceQsAnimController");
    Engine::RegisterComponent<TextAnimationLib::TextAnimComp>("TextAnimComp");
    Engine::RegisterComponent<UIDepth>("UIDepth");
    LuaMgr::Offer(&Bind);
}

}  // namespace Tolvar

/*
 * Makes the developers' tools reachable from outside C++: scenes get them as components, scripts
 * as functions. RegisterDevTools registers the components at once, but only hands Bind to LuaMgr,
 * which needs it to give a script its functions. Those functions look up the console, the guide
 * and the game's facts anew at each call, so they also work when these appear later or are absent.
 */
#include "devtools/Bindings.h"

#include "audio/haptics/QsVibratorManager.h"
#include "autotest/AutoMachine.h"
#include "autotest/replay/AutoReshowLevelBatchHandler.h"
#include "autotest/replay/AutoReshowLevelMgr.h"
#include "autotest/replay/ReshowLevelView.h"
#include "autotest/runner/AutoTestMgr.h"
#include "config/SchemeMgr.h"
#include "devtools/AuthoringTools.h"
#include "devtools/board_tools/CurvePathEditor.h"
#include "devtools/board_tools/EliPropertyDisplay.h"
#include "devtools/board_tools/FpsComponent.h"
#include "devtools/board_tools/GMSvc.h"
#include "devtools/console/CommandHandlers.h"
#include "devtools/console/GMButtons.h"
#include "devtools/console/LogConsole.h"
#include "devtools/console/PerformanceOverlay.h"
#include "devtools/console/RunningGMConsole.h"
#include "devtools/editor_tools/PlayDataAnalysis.h"
#include "devtools/remote/VibrationRemoteClient.h"
#include "devtools/tools/GizmosTester.h"
#include "devtools/tools/LevelRecovery.h"
#include "devtools/tools/ProgressTest.h"
#include "devtools/tools/QsShaderVariantsGetManager.h"
#include "devtools/tools/RunComparison.h"
#include "devtools/tools/SmallTools.h"
#include "devtools/tools/VibrationsEffectShow.h"
#include "devtools/tools/VisitorTools.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/TypeName.h"
#include "game/Managers.h"
#include "guide/GuideModule.h"
#include "lua/LuaMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

using ZelFramework::ZLogTypeConfigSO;

namespace Tolvar {
namespace {

// Scripts find these functions by the quoted names, so renaming one here breaks the scripts that
// call it.
void Bind(Engine::Script& pScript) {
    pScript.Function("LuaHelper.SetGMState", &GMSvc::SetGMState);
    // True in a development build even without a console; otherwise a console must exist and its
    // ShowState must agree.
    pScript.Function("LuaHelper.ShowTestVersionInfo", [] {
        const RunningGMConsole* console = RunningGMConsole::Instance();
        return GameFacts::Get().IsDevelopment || (console && console->ShowState());
    });
    // Changes only the alpha, 1 or 0, and does nothing without a console.
    pScript.Function("LuaHelper.ShowHideGMConsoleWithCG", [](bool pIsShown) {
        if (RunningGMConsole* console = RunningGMConsole::Instance()) {
            console->SetCGAlpha(pIsShown ? 1 : 0);
        }
    });
    pScript.Function("LuaHelper.SetCurVisitorMax", [](int pMost) {
        if (RunningGMConsole* console = RunningGMConsole::Instance()) {
            console->curVisitorMax = pMost;
        }
    });
    pScript.Function("GMHostExecuteUtil.ExecuteGMCode", &GMHostExecuteUtil::ExecuteGMCode);

    // What GMHelper tells of the game.
    pScript.Function("LuaHelper.GetLogTypes", [] {
        // Copies the names in the order of Items, so a script gets a list of its own that later
        // changes don't touch.
        std::vector<std::string> types;
        std::ranges::transform(ZLogTypeConfigSO::Instance().Items, std::back_inserter(types),
                               &ZLogTypeConfigSO::Item::Type);
        return types;
    });
    pScript.Function("LuaHelper.SetLogTypeOpen", [](std::string_view pType, bool pIsOpen) {
        ZLogTypeConfigSO& types = ZLogTypeConfigSO::Instance();
        // Toggle flips a state and can't set one, hence the comparison first: asking to open a
        // type that is already open leaves it alone, where a bare Toggle would close it. The flag
        // to flip depends on IsReleaseMode, as there is one for each mode.
        if (types.GetOpenStateByType(pType) != pIsOpen) {
            types.Toggle(pType, types.IsReleaseMode ? &ZLogTypeConfigSO::Item::IsOpenOnReleaseMode
                                                    : &ZLogTypeConfigSO::Item::IsOpen);
        }
    });
    // Tries to load each table rather than looking at what is loaded already, so a call can take a
    // while. A name is listed when LoadScheme fails for it.
    pScript.Function("LuaHelper.GetMissingSchemes", [] {
        std::vector<std::string> missing;
        Engine::VisitEnumerators<ZelFramework::HEnum::SchemeType>([&](std::string_view pName, auto pType) {
            // Level is a name for the tables of all test groups.
            if (pType != ZelFramework::HEnum::SchemeType::Level && !Managers::Scheme->LoadScheme(pType)) {
                missing.emplace_back(pName);
            }
        });
        return missing;
    });
    pScript.Function("LuaHelper.GetNetType", [] { return GameFacts::Get().Versions->BuiltIn().NetType; });
    // Without a guide the script gets an empty map, not a null, and can go through the result
    // unchecked.
    pScript.Function("LuaHelper.GetGuideTaskStates", [] {
        const Guide::GuideModule* guide = Guide::GuideModule::Instance();
        return guide ? guide->GetTaskStates() : std::map<int, Guide::GuideTaskState>();
    });
}

/// In scenes they are called as their classes.
template <class... Tools>
void Register() {
    (Engine::RegisterComponent<Tools>(ZelFramework::ShortTypeName<Tools>()), ...);
}

}  // namespace

// Component names are made from the class names, so renaming one of these classes also changes
// what scenes must call it.
void RegisterDevTools() {
    Register<GMSvc, RunningGMConsole, LogConsole, GMButtons, GMVibrationTestWin, PerformanceOverlay, FpsComponent>();
    // Of the command "Tool"
    Register<CurvePathEditor, DataAnalysis::DataTranslate, DynamicResolutionTest, EliPropertyDisplay, FeatureDataHelper,
             Orvale::Component_1::GizmosTester, LevelRecovery, PCVideo, Eliminate::ProgressTest,
             QsAnimAndSkeletalPlayManager, QsShaderVariantsGetManager, QsVisitorManager, RunComparison,
             RuntimeHelperInEditor, TestVisitorAction, TqDeviceTierTest, VisitorAIMgrView, VisitorAIModel>();
    Register<VeyraVibrations::CurveDisplay, VeyraVibrations::Shaker, VeyraVibrations::VibrationsEffectShow>();
    using namespace AutoTestNew;
    Register<AutoMachine, AutoTest::AutoTestMgr, ReshowLevel::AutoReshowLevelBatchHandler,
             ReshowLevel::AutoReshowLevelMgr, ReshowLevel::ReshowLevelView>();
    Register<ParticleShadow2D::Core::BackgroundCreator>();
    // Stores the function without calling it; VibrationFallbackUtil can then open the remote
    // client through the pointer.
    VibrationFallbackUtil::OpenFromGm = &VibrationRemoteClient::OpenFromGm;
    // Bind does not run here. It is passed as a pointer, for LuaMgr to call with the script that
    // is to get the functions.
    LuaMgr::Offer(&Bind);
}

}  // namespace Tolvar

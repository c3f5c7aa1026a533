#include "devtools/Bindings.h"

#include "devtools/board_tools/GMSvc.h"
#include "devtools/console/CommandHandlers.h"
#include "devtools/console/RunningGMConsole.h"
#include "framework/logging/QsDebug.h"
#include "guide/GuideModule.h"
#include "level/GameFacts.h"
#include "lua/LuaMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

using ZelFramework::ZLogTypeConfigSO;

namespace Tolvar {

void BindDevTools(Engine::Script& pScript) {
    pScript.Function("LuaHelper.SetGMState", &GMSvc::SetGMState);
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
        std::vector<std::string> types;
        std::ranges::transform(ZLogTypeConfigSO::Instance().Items, std::back_inserter(types),
                               &ZLogTypeConfigSO::Item::Type);
        return types;
    });
    pScript.Function("LuaHelper.SetLogTypeOpen", [](std::string_view pType, bool pIsOpen) {
        ZLogTypeConfigSO& types = ZLogTypeConfigSO::Instance();
        if (types.GetOpenStateByType(pType) != pIsOpen) {
            types.Toggle(pType, types.IsReleaseMode ? &ZLogTypeConfigSO::Item::IsOpenOnReleaseMode
                                                    : &ZLogTypeConfigSO::Item::IsOpen);
        }
    });
    pScript.Function("LuaHelper.GetNetType", [] { return GameFacts::Get().Versions->BuiltIn().NetType; });
    pScript.Function("LuaHelper.GetGuideTaskStates", [] {
        const Guide::GuideModule* guide = Guide::GuideModule::Instance();
        return guide ? guide->GetTaskStates() : std::map<int, Guide::GuideTaskState>();
    });
}

}  // namespace Tolvar

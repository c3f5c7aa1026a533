/*
 * Builds the game's managers, registers each one with the base class and publishes it through a
 * static pointer that other code reads. The objects are held in mOwned, so the static pointers are
 * plain views that must not be used after Internal_Dispose. A new manager needs a place in the
 * constructor, in EndOrder and in Internal_Dispose.
 */
#include "game/Managers.h"

#include "config/SchemeMgr.h"
#include "engine/assets/Assets.h"
#include "level/ABTestMgr.h"
#include "level/GameFacts.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/IResService.h"
#include "resources/SceneMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

using namespace ZelFramework::Core;

namespace Tolvar {

template <class T, class... Args>
T* Managers::Create(Args&&... pArgs) {
    auto manager = std::make_shared<T>(std::forward<Args>(pArgs)...);
    Register_Manager(*manager);
    mOwned.push_back(manager);
    return manager.get();
}

Managers::Managers() {
    GameFacts& facts = GameFacts::Get();
    const auto load = [](const std::string& pKey) { return IResService::LoadText(pKey); };
    Scheme = Create<SchemeMgr>(load, facts.Versions->BuiltIn().IsCompressJsonAndLua);
    // ABTestMgr is built on a reference to the scheme manager, so that one has to exist first.
    ABTest = Create<ABTestMgr>(*Scheme);
    Scene = Create<SceneMgr>();
    Lua = Create<LuaMgr>();
    LuaUI = Create<LuaUIMgr>(LuaUIMgr::Game{.IsInHall = [] { return GameFacts::Get().State == GameState::Hall; },
                                            .Quality = &facts.Quality});
}

void Managers::OnEngineUpdate() {
    Lua->OnEngineUpdate();
}

std::vector<IManager*> Managers::EndOrder(std::vector<IManager*>) const {
    return {Scheme, ABTest, Scene, LuaUI, Lua};  // windows before the engine of their scripts
}

void Managers::Internal_Dispose() {
    // The views are cleared before anything is destroyed, so a destructor that looks here finds
    // null and not a dead manager.
    Scheme = nullptr;
    ABTest = nullptr;
    Scene = nullptr;
    Lua = nullptr;
    LuaUI = nullptr;
    while (!mOwned.empty()) {
        mOwned.pop_back();  // the last first: some need those before them
    }
}

}  // namespace Tolvar

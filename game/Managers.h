#pragma once

#include "framework/core/ManagersBase.h"

#include <memory>

namespace ZelFramework::Core {
class LuaUIMgr;
class SceneMgr;
class SchemeMgr;
}  // namespace ZelFramework::Core

namespace Tolvar {

class ABTestMgr;
class LuaMgr;

/// The managers of the game, in the order of their start. They are there from the end of the hot update until the
/// program ends, null before and after.
class Managers : public ZelFramework::Core::ManagersBase, public ZelFramework::Core::IEngineUpdate {
public:
    Managers();

    static inline ZelFramework::Core::SchemeMgr* Scheme = nullptr;
    static inline ABTestMgr* ABTest = nullptr;
    static inline ZelFramework::Core::SceneMgr* Scene = nullptr;
    static inline LuaMgr* Lua = nullptr;
    static inline ZelFramework::Core::LuaUIMgr* LuaUI = nullptr;

    void OnEngineUpdate() override;

private:
    template <class T, class... Args>
    T* Create(Args&&... pArgs);
    void Internal_Dispose() override;
    std::vector<IManager*> EndOrder(std::vector<IManager*> pManagers) const override;

    std::vector<std::shared_ptr<IManager>> mOwned;
};

}  // namespace Tolvar

#pragma once

#include "framework/core/Contracts.h"

#include <vector>

namespace ZelFramework::Core {

/// Several managers as one, which is ready when all of them are. A subclass registers its managers in its constructor,
/// in the order in which they start; one that needs another waits for it in its own Init().
class ManagersBase : public IManager {
public:
    void Init() final;
    void Dispose() final;

protected:
    void Register_Manager(IManager& pManager) { mMgrs.push_back(&pManager); }
    virtual void Internal_Dispose() {}
    /// The order in which managers end; they are given in that of their start.
    virtual std::vector<IManager*> EndOrder(std::vector<IManager*> pManagers) const { return pManagers; }

private:
    std::vector<IManager*> mMgrs;
};

}  // namespace ZelFramework::Core

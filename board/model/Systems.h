#pragma once

#include "board/model/LogicContext.h"

namespace Tolvar::Eliminate {

/// Counts one tick of anything with CurFrame and TargetFrame. True once the time has come; a target of 0 is due at once.
template <class Counter>
bool IsDue(Counter& pCounter) {
    if (pCounter.CurFrame < pCounter.TargetFrame) {
        ++pCounter.CurFrame;
        return false;
    }
    return true;
}

/// One step of every logic tick.
class ISystem {
public:
    virtual ~ISystem() = default;
    /// Once, when the board is complete.
    virtual void Initialize() {}
    virtual void Execute() = 0;
    /// Forgets what belongs to a level.
    virtual void Reset() {}
};

/// A system that acts on the entities that entered or left a group since its last run, each once, if they still live:
/// ReactiveSystem(context, context.GetGroup<IsDestroy>().Collect(GroupEvent::Added)).
class ReactiveSystem : public ISystem {
public:
    ReactiveSystem(LogicContext& pContext, Collector& pCollector) : mContext(pContext), mCollector(pCollector) {}
    ~ReactiveSystem() override { mCollector.Active = false; }
    void Execute() final {
        const EntityList collected(mContext, mCollector.Collected);
        mCollector.Collected.Clear();
        for (Entity& entity : collected) {
            Execute(entity);
        }
    }

protected:
    virtual void Execute(Entity& pEntity) = 0;

    LogicContext& mContext;

private:
    Collector& mCollector;
};

}  // namespace Tolvar::Eliminate

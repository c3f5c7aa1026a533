#pragma once

#include "framework/async/AsyncOperator.h"

namespace ZelFramework::Core {

/// Lends sequences of actions (see AsyncOperator) and runs those that go on in the timer step.
class AsyncService : public IService, public ITimerUpdate {
public:
    ~AsyncService() override { Dispose(); }

    /// Makes an operator that the service runs from the next timer update on.
    AsyncOperator& CreateAsyncOperatorOnUpdate();
    /// Stops it at once and takes it back in the next timer update. Deleting twice is harmless.
    void DeleteAsyncOperatorOnUpdate(AsyncOperator& pOperator);

    AsyncOperator& CreateAsyncOperatorOnRoutine();
    void DeleteAsyncOperatorOnRoutine(AsyncOperator& pOperator);

    void Init(HEnum::ContextType) override {}
    /// Takes back all that are lent.
    void Dispose() override;
    void OnTimerUpdate() override;

private:
    template <class Operator>
    struct Pool {
        std::vector<std::unique_ptr<Operator>> mLent;  // in the order of lending
        std::vector<std::unique_ptr<Operator>> mFree;

        Operator& Lend(AsyncService& pService);
        void TakeBack(const AsyncOperator* pOperator);
    };

    Pool<AsyncOperator_OnUpdate> mOnUpdate;
    Pool<AsyncOperator_OnRoutine> mOnRoutine;
    size_t mAdmitted = 0;  // of those on update; the others were lent since the last one
    std::vector<AsyncOperator*> mDeleted;
};

}  // namespace ZelFramework::Core

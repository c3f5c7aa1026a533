/*
 * Keeps operators in pools and lends them out, so that they are reused instead of made anew.
 * Operators on update are run by OnTimerUpdate(), which also collects the deleted ones afterwards;
 * those on routines run by themselves and go back at once.
 */
#include "framework/async/AsyncService.h"

#include <algorithm>

namespace ZelFramework::Core {

template <class Operator>
Operator& AsyncService::Pool<Operator>::Lend(AsyncService& pService) {
    if (mFree.empty()) {
        mFree.push_back(std::make_unique<Operator>(pService));
    }
    mLent.push_back(std::move(mFree.back()));
    mFree.pop_back();
    // Lets a Run() still in progress see that the operator has a new borrower.
    ++mLent.back()->mLending;
    return *mLent.back();
}

template <class Operator>
void AsyncService::Pool<Operator>::TakeBack(const AsyncOperator* pOperator) {
    auto found = std::find_if(mLent.begin(), mLent.end(), [&](const auto& pLent) { return pLent.get() == pOperator; });
    if (found != mLent.end()) {
        std::unique_ptr<Operator> back = std::move(*found);
        // It leaves the lent list before Delete() and joins the free ones after it, so nobody can
        // borrow it half emptied. An operator that is not lent is ignored.
        mLent.erase(found);
        back->Delete();  // what dies with it may lend others
        mFree.push_back(std::move(back));
    }
}

AsyncOperator& AsyncService::CreateAsyncOperatorOnUpdate() {
    return mOnUpdate.Lend(*this);
}

void AsyncService::DeleteAsyncOperatorOnUpdate(AsyncOperator& pOperator) {
    pOperator.Delete();
    // It stays in mLent for now, because erasing it would shift the others under the walk in
    // OnTimerUpdate().
    mDeleted.push_back(&pOperator);
}

AsyncOperator& AsyncService::CreateAsyncOperatorOnRoutine() {
    return mOnRoutine.Lend(*this);
}

void AsyncService::DeleteAsyncOperatorOnRoutine(AsyncOperator& pOperator) {
    mOnRoutine.TakeBack(&pOperator);
}

void AsyncService::OnTimerUpdate() {
    // With 3 admitted, a fourth lent by an action waits for the next update. The size is checked
    // as well, since an action may dispose of the service and empty the list.
    for (size_t i = 0; i < std::min(mAdmitted, mOnUpdate.mLent.size()); ++i) {
        mOnUpdate.mLent[i]->OnUpdate();
    }
    for (size_t i = 0; i < mDeleted.size(); ++i) {
        mOnUpdate.TakeBack(mDeleted[i]);
    }
    mDeleted.clear();
    mAdmitted = mOnUpdate.mLent.size();
}

void AsyncService::Dispose() {
    // Checked anew each time, as taking one back may lend another.
    while (!mOnUpdate.mLent.empty()) {
        mOnUpdate.TakeBack(mOnUpdate.mLent.back().get());
    }
    while (!mOnRoutine.mLent.empty()) {
        mOnRoutine.TakeBack(mOnRoutine.mLent.back().get());
    }
    mDeleted.clear();
    mAdmitted = 0;
}

}  // namespace ZelFramework::Core

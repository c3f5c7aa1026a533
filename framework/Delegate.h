#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace ZelFramework {

template <class Signature>
class Delegate;

/// A callback that can be compared, so that whoever subscribed it can take it away again: two are equal when target and
/// routine are. Member functions cost no allocation:
///
///     Delegate<void(int)> callback = Delegate<void(int)>::Of<&Window::OnClick>(window);
///
/// A function object is equal only to copies of its own delegate; its target tells on whose behalf it runs.
template <class Result, class... Args>
class Delegate<Result(Args...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <auto Method, class Target>
    static Delegate Of(Target& pTarget) {
        return Delegate(const_cast<void*>(static_cast<const void*>(&pTarget)), nullptr,
                        [](const Delegate& pSelf, Args... pArgs) -> Result {
                            return (static_cast<Target*>(pSelf.mTarget)->*Method)(std::forward<Args>(pArgs)...);
                        });
    }

    template <class Callable>
    requires(!std::is_same_v<std::remove_cvref_t<Callable>, Delegate> &&
             std::is_invocable_r_v<Result, Callable&, Args...>) Delegate(Callable&& pCallable, void* pTarget = nullptr)
        : Delegate(
              pTarget, std::make_shared<std::decay_t<Callable>>(std::forward<Callable>(pCallable)),
              [](const Delegate& pSelf, Args... pArgs) -> Result {
                  return (*static_cast<std::decay_t<Callable>*>(pSelf.mRoutine.get()))(std::forward<Args>(pArgs)...);
              }) {}

    Result operator()(Args... pArgs) const { return mInvoke(*this, std::forward<Args>(pArgs)...); }
    explicit operator bool() const { return mInvoke != nullptr; }
    void* Target() const { return mTarget; }

    bool operator==(const Delegate&) const = default;
    /// Both run the same code for the same target, perhaps with other captured values.
    bool Resembles(const Delegate& pOther) const { return mTarget == pOther.mTarget && mInvoke == pOther.mInvoke; }

private:
    using Invoke = Result (*)(const Delegate&, Args...);

    Delegate(void* pTarget, std::shared_ptr<void> pRoutine, Invoke pInvoke)
        : mTarget(pTarget), mRoutine(std::move(pRoutine)), mInvoke(pInvoke) {}

    void* mTarget = nullptr;
    std::shared_ptr<void> mRoutine;
    Invoke mInvoke = nullptr;  // one function for each member function, so it tells them apart, too
};

}  // namespace ZelFramework

#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <variant>

namespace ZelFramework::Utils {

/// What starts the next action: the end of the last one, or the next Update().
enum class HostActionQueueType { Trigger, Update };

/// Runs actions one after another. An action is over when it returns, or, if it takes a callback, when it calls that.
class HostActionQueue {
public:
    using Action = std::function<void()>;
    using LongAction = std::function<void(Action pDone)>;
    using Item = std::variant<Action, LongAction>;

    explicit HostActionQueue(HostActionQueueType pType) : mType(pType) {}

    void Push(Action pAction) { mActions.emplace_back(std::move(pAction)); }
    void Push(LongAction pAction) { mActions.emplace_back(std::move(pAction)); }
    /// Takes the oldest out, not from an empty queue.
    Item Pop();
    size_t Count() const { return mActions.size(); }

    /// Starts a Trigger queue.
    void Play();
    /// Runs one action of an Update queue; to be called in every frame.
    void Update();

    // Nothing new begins between these two.
    void EnterActioning() { mIsInAnyActioning = true; }
    void LeaveActioning();

private:
    void Execute();

    HostActionQueueType mType;
    bool mIsInAnyActioning = false;
    std::deque<Item> mActions;
    std::shared_ptr<void> mAlive = std::make_shared<char>();  // for callbacks that come too late
};

}  // namespace ZelFramework::Utils

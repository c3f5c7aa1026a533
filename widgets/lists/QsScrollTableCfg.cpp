/*
 * Carries out the table's requests as a queue of commands, in three manners that share it. Enqueue
 * stores a command, ExecuteCommandQueue starts it if none is under way and sets mIsActioning, and
 * LeaveAction clears that flag and starts the next. Each way through a command therefore has to
 * reach LeaveAction, or the queue stands still. The base configuration places items at once, the
 * ActivityItem one also lays out after adding, and the QsTaskView one moves and fades items in
 * routines of the table, whose ending calls report back.
 */
#include "widgets/lists/QsScrollTableCfg.h"

#include "engine/animation/Ease.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"
#include "widgets/lists/QsScrollTable.h"

#include <glm/geometric.hpp>

using Engine::Call;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::Core::ZelDriver;

namespace Orvale::UI {
namespace {

/// Out of the table at once, though an object ends only with its frame.
void TakeOff(SceneObject& pItem) {
    // Switching it off is not enough: with containInactiveItem the table counts inactive children
    // too, so the item has to leave its parent before the next layout.
    pItem.SetActive(false);
    pItem.SetParent(nullptr, false);
}

}  // namespace

// ---- The queue

void QsScrollTableBaseCfg::Enqueue(std::function<void()> pCommand) {
    mCommands.push_back(std::move(pCommand));
    ExecuteCommandQueue();
}

void QsScrollTableBaseCfg::ExecuteCommandQueue() {
    if (!mIsActioning && !mCommands.empty()) {
        // Taken out of the queue and the flag set before it runs, because a command may call
        // LeaveAction or Enqueue itself and come back in here. The local copy keeps the function
        // alive until it returns.
        const std::function<void()> command = std::move(mCommands.front());
        mCommands.pop_front();
        mIsActioning = true;
        command();
    }
}

void QsScrollTableBaseCfg::LeaveAction() {
    // The next command starts inside this call, so whatever a caller does afterwards may come
    // after that command's work.
    mIsActioning = false;
    ExecuteCommandQueue();
}

void QsScrollTableBaseCfg::RepositionQueue(Done pEndCall) {
    Enqueue([=, this] { RepositionAll(pEndCall); });
}

void QsScrollTableBaseCfg::RepositionItemQueue(int pIndex, Done pEndCall) {
    // Places are worked out for all the items, but only the one at pIndex moves. An index out of
    // range moves nothing, yet pEndCall is told and the queue goes on.
    Enqueue([=, this] {
        const QsScrollTable::Items children = mTable.RichChildrenTransformList();
        const auto index = static_cast<size_t>(pIndex);
        if (pIndex >= 0 && index < children.size()) {
            children[index]->SetLocalPosition(mTable.GetNewPositionList(children)[index]);
        }
        Call(pEndCall);
        LeaveAction();
    });
}

void QsScrollTableBaseCfg::AddItemsQueue(Items pItems, Done pEndCall) {
    Enqueue([=, this] { AddItems(pItems, pEndCall); });
}

void QsScrollTableBaseCfg::RemoveItemsQueue(Items pItems, Done pEndCall) {
    Enqueue([=, this] { RemoveItems(pItems, pEndCall); });
}

void QsScrollTableBaseCfg::RefreshItemsWithRemoveAndAddQueue(Items pRemoved, Items pAdded, Done pEndCall) {
    Enqueue([=, this] { RefreshItemsWithRemoveAndAdd(pRemoved, pAdded, pEndCall); });
}

// ---- Everything at once

void QsScrollTableBaseCfg::Reposition(const Items& pChildren, const Places& pPlaces, const Done& pEndCall) {
    for (size_t i = 0; i < pPlaces.size(); ++i) {
        // Children and places belong together by index, so an empty entry is skipped without
        // shifting the others.
        if (pChildren[i]) {
            pChildren[i]->SetLocalPosition(pPlaces[i]);
        }
    }
    // Still within the action: a command that pEndCall enqueues waits its turn until LeaveAction.
    Call(pEndCall);
    LeaveAction();
}

void QsScrollTableBaseCfg::RepositionAll(const Done& pEndCall) {
    const QsScrollTable::Items children = mTable.RichChildrenTransformList();
    Reposition(Items(children.begin(), children.end()), mTable.GetNewPositionList(children), pEndCall);
}

void QsScrollTableBaseCfg::AddItems(const Items&, const Done& pEndCall) {
    // Leaves the items where they are and only reports.
    Call(pEndCall);
    LeaveAction();
}

void QsScrollTableBaseCfg::RemoveItems(const Items& pItems, const Done& pEndCall) {
    for (SceneObject* item : pItems) {
        if (item) {
            // Destroying alone would leave the item among the children until the frame ends, and
            // the layout below would still count it.
            TakeOff(*item);
            item->Destroy();
        }
    }
    Call(pEndCall);
    LeaveAction();
    // Goes through the table and not straight to RepositionAll, so that the root's height can
    // follow the smaller number of items. It lines up behind commands that are already waiting.
    mTable.Reposition({}, true);
}

void QsScrollTableBaseCfg::RefreshItemsWithRemoveAndAdd(const Items&, const Items&, const Done&) {
    // Neither of these groups takes part in a combined change: items and pEndCall stay untouched,
    // a message is logged, and the queue is free for the next command.
    LeaveAction();
    const char* group = mTable.itemAnimGroupType == ItemAnimGroupType::ActivityItem ? "ActivityItem" : "Default";
    Engine::Log::Info(
        std::string("很抱歉，您访问的AP当前") + group +
        " 动画组暂不支持哦，\n如果你是开发者请尝试自己去完善，\n如果你是非开发人员请联系开发人员去完善。");
}

void QsScrollTableActivityItemAnimCfg::AddItems(const Items&, const Done& pEndCall) {
    RepositionAll(pEndCall);
}

void QsScrollTableActivityItemAnimCfg::RemoveItems(const Items& pItems, const Done& pEndCall) {
    QsScrollTableBaseCfg::RemoveItems(pItems, [=, this] { RepositionAll(pEndCall); });
}

// ---- Items that fly and fade

void QsTaskViewAnimSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(itemNormalScale, itemMoveSpeed, playItemDisappearAnimDuration, disappearAlphaCurve, disappearScaleCurve,
                playItemAppearAnimDuration, appearAlphaCurve, appearScaleCurve);
    // Move divides distances by this speed, so zero must not get through.
    pFields.Check(itemMoveSpeed > 0, "needs items that move");
}

void QsScrollTableQsTaskViewAnimCfg::Reposition(const Items& pChildren, const Places& pPlaces, const Done& pEndCall) {
    mTable.StartOrFinish(Move(pChildren, pPlaces, pEndCall));
}

// The parameters are taken by value because the routine outlives the call that started it, and the
// lambdas below refer to them.
Task<> QsScrollTableQsTaskViewAnimCfg::Move(Items pChildren, Places pPlaces, Done pEndCall) {
    // Set up before the first wait, so that it runs however the routine ends. Items cut short on
    // their way still land exactly on their places.
    const Engine::AtEnd arrived([&] {
        for (size_t i = 0; i < pChildren.size(); ++i) {
            if (pChildren[i]) {
                pChildren[i]->SetLocalPosition(pPlaces[i]);
            }
        }
        LeaveAction();
        Call(pEndCall);
    });
    Places from;
    float longest = 0;
    for (size_t i = 0; i < pChildren.size(); ++i) {
        // An empty entry starts at its target, which makes its distance zero and keeps the indices
        // in step.
        from.push_back(pChildren[i] ? pChildren[i]->LocalPosition() : pPlaces[i]);
        longest = std::max(longest, glm::distance(from[i], pPlaces[i]) / mSettings.itemMoveSpeed);
    }
    const auto step = [&](float pTime) {
        for (size_t i = 0; i < pChildren.size(); ++i) {
            // All items fly at the same speed, so nearer ones arrive sooner. At a speed of 1000,
            // ways of 300 and 100 take 0.3 and 0.1 seconds, and longest is 0.3. At a pTime of one
            // third, 0.1 seconds have passed: the nearer item has arrived, the farther one has a
            // third of its time behind it and, eased, 5/9 of its way. Items without a way are left
            // out, as their duration would be a divisor of zero.
            const float duration = glm::distance(from[i], pPlaces[i]) / mSettings.itemMoveSpeed;
            if (pChildren[i] && duration > 0) {
                const float share = Engine::Evaluate(Engine::Ease::OutQuad, std::min(pTime * longest / duration, 1.0f));
                pChildren[i]->SetLocalPosition(from[i] + (pPlaces[i] - from[i]) * share);
            }
        }
        // False once the table is switched off, which ends the flight early and leaves the rest to
        // arrived.
        return mTable.Owner().Active();
    };
    co_await Engine::NextFrame();  // whoever has nothing to move ends after it has begun, too
    co_await Engine::Over(longest, step);
}

Task<> QsScrollTableQsTaskViewAnimCfg::Fade(Items pItems, float pDuration, Engine::Curve pAlpha, Engine::Curve pScale,
                                            Done pEndCall) {
    const auto show = [&](float pTime) {
        const float scale = pScale.Evaluate(pTime);
        for (SceneObject* item : pItems) {
            if (item) {
                // Adds the group where it is missing. Disappear relies on this when it later reads
                // the group without a check.
                item->GetOrAdd<Engine::CanvasGroup>().Alpha = pAlpha.Evaluate(pTime);
                item->SetLocalScale({scale, scale, 1});
            }
        }
    };
    const Engine::AtEnd faded([&] {
        // Brings the items to the end of their curves even when the fade was cut short. pEndCall
        // is called directly here, so it must not be empty.
        show(1);
        pEndCall();
    });
    const auto step = [&](float pTime) {
        show(pTime);
        return mTable.Owner().Active();
    };
    co_await Engine::Over(pDuration, step);
}

void QsScrollTableQsTaskViewAnimCfg::AddItems(const Items& pItems, const Done& pEndCall) {
    for (SceneObject* item : pItems) {
        if (item) {
            // Items already in the root move to its end and others are attached to it; either way
            // they are switched on, so that the layout counts them.
            if (item->Parent() == mTable.Content) {
                item->SetAsLastSibling();
            } else {
                item->SetParent(mTable.Content.Get());
            }
            item->SetActive(true);
        }
    }
    const QsScrollTable::Items children = mTable.RichChildrenTransformList();
    const Places places = mTable.GetNewPositionList(children);
    // Old and new items alike jump to their places; only the new ones then fade in, already where
    // they belong.
    for (size_t i = 0; i < children.size(); ++i) {
        children[i]->SetLocalPosition(places[i]);
    }
    const auto appeared = [=, this] {
        LeaveAction();
        Call(pEndCall);
    };
    if (pItems.empty()) {
        return appeared();
    }
    mTable.StartOrFinish(Fade(pItems, mSettings.playItemAppearAnimDuration, mSettings.appearAlphaCurve,
                              mSettings.appearScaleCurve, appeared));
}

/// Fades them out and gives them back.
void QsScrollTableQsTaskViewAnimCfg::Disappear(const Items& pItems, const Done& pEndCall) {
    const auto gone = [=, this] {
        for (SceneObject* item : pItems) {
            if (!item) {
                continue;
            }
            // Undoes what the fade left behind, since the instance goes back to the resource
            // service and should not return faded or shrunk.
            item->Get<Engine::CanvasGroup>()->Alpha = 1;
            item->SetLocalScale(mSettings.itemNormalScale);
            TakeOff(*item);
            if (const auto& resources = ZelDriver::GlobalResSvc) {
                resources->ReleaseInstance(item);
            } else {
                item->Destroy();
            }
        }
        // The fade is over, so ReleaseAll has no number left to stop.
        mDisappear = 0;
        pEndCall();
    };
    mDisappear = mTable.StartOrFinish(Fade(pItems, mSettings.playItemDisappearAnimDuration,
                                           mSettings.disappearAlphaCurve, mSettings.disappearScaleCurve, gone));
}

void QsScrollTableQsTaskViewAnimCfg::RemoveItems(const Items& pItems, const Done& pEndCall) {
    if (pItems.empty()) {
        Call(pEndCall);
        return LeaveAction();
    }
    // The action stays open during the fade; it is the layout afterwards, in which the remaining
    // items close the gap, that leaves it.
    Disappear(pItems, [=, this] { RepositionAll(pEndCall); });
}

void QsScrollTableQsTaskViewAnimCfg::RefreshItemsWithRemoveAndAdd(const Items& pRemoved, const Items& pAdded,
                                                                  const Done& pEndCall) {
    if (pRemoved.empty()) {
        return AddItems(pAdded, pEndCall);
    }
    // The others make room for those that come.
    Disappear(pRemoved, [=, this] {
        // The removed items are gone from the root by now. The added ones are counted at the end,
        // so with 5 items, 2 removed and 1 added, places for 4 are worked out. This matters for a
        // table that begins in the middle, where each further item shifts the others.
        QsScrollTable::Items children = mTable.RichChildrenTransformList();
        for (SceneObject* item : pAdded) {
            if (item) {
                children.push_back(item);
            }
        }
        Reposition(Items(children.begin(), children.end()), mTable.GetNewPositionList(children),
                   [=, this] { AddItems(pAdded, pEndCall); });
    });
}

void QsScrollTableQsTaskViewAnimCfg::ReleaseAll() {
    QsScrollTableBaseCfg::ReleaseAll();
    // The number is cleared before the stop, so a second call passes only 0, which StartOrFinish
    // also returns when it starts nothing.
    mTable.StopRoutine(std::exchange(mDisappear, 0));
}

}  // namespace Orvale::UI

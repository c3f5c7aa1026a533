#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/SceneObject.h"

#include <deque>
#include <functional>

namespace Orvale::UI {

class QsScrollTable;

enum class ItemAnimGroupType { Default, QsTaskView, ActivityItem };

/// How the items of a table move, come and go. Every request is a command, and one begins when the one before it has
/// ended. This kind does everything at once.
class QsScrollTableBaseCfg {
public:
    using Items = std::vector<Engine::Handle<Engine::SceneObject>>;
    using Places = std::vector<glm::vec3>;
    using Done = std::function<void()>;

    explicit QsScrollTableBaseCfg(QsScrollTable& pTable) : mTable(pTable) {}
    virtual ~QsScrollTableBaseCfg() = default;

    // Places are those of the moment when the command begins: items may come and go before that.
    void RepositionQueue(Done pEndCall);
    void RepositionItemQueue(int pIndex, Done pEndCall);
    void AddItemsQueue(Items pItems, Done pEndCall);
    void RemoveItemsQueue(Items pItems, Done pEndCall);
    void RefreshItemsWithRemoveAndAddQueue(Items pRemoved, Items pAdded, Done pEndCall);

    bool IsActioning() const { return mIsActioning; }
    /// The command that runs has ended: the next one begins.
    void LeaveAction();
    virtual void ReleaseAll() { mCommands.clear(); }

protected:
    virtual void Reposition(const Items& pChildren, const Places& pPlaces, const Done& pEndCall);
    virtual void AddItems(const Items& pItems, const Done& pEndCall);
    virtual void RemoveItems(const Items& pItems, const Done& pEndCall);
    virtual void RefreshItemsWithRemoveAndAdd(const Items& pRemoved, const Items& pAdded, const Done& pEndCall);

    /// Lays out what is in the table now.
    void RepositionAll(const Done& pEndCall);

    QsScrollTable& mTable;

private:
    void Enqueue(std::function<void()> pCommand);
    void ExecuteCommandQueue();

    bool mIsActioning = false;
    std::deque<std::function<void()>> mCommands;
};

/// What is added or removed lays the others out.
class QsScrollTableActivityItemAnimCfg : public QsScrollTableBaseCfg {
public:
    using QsScrollTableBaseCfg::QsScrollTableBaseCfg;

protected:
    void AddItems(const Items& pItems, const Done& pEndCall) override;
    void RemoveItems(const Items& pItems, const Done& pEndCall) override;
};

struct QsTaskViewAnimSettings {
    float itemNormalScale = 1;
    float itemMoveSpeed = 20;  ///< units a second
    float playItemDisappearAnimDuration = 0.5f;
    Engine::Curve disappearAlphaCurve = Engine::Curve::Linear(0, 1, 1, 0.2f);
    Engine::Curve disappearScaleCurve = Engine::Curve::Linear(0, 1, 1, 0.8f);
    float playItemAppearAnimDuration = 0.5f;
    Engine::Curve appearAlphaCurve = Engine::Curve::Linear(0, 0.4f, 1, 1);
    Engine::Curve appearScaleCurve = Engine::Curve::Linear(0, 0.4f, 1, 1);

    void Describe(Engine::Fields& pFields);
};

/// Items fly to their new places, fade in and out.
class QsScrollTableQsTaskViewAnimCfg : public QsScrollTableBaseCfg {
public:
    QsScrollTableQsTaskViewAnimCfg(QsScrollTable& pTable, const QsTaskViewAnimSettings& pSettings)
        : QsScrollTableBaseCfg(pTable), mSettings(pSettings) {}
    void ReleaseAll() override;

protected:
    void Reposition(const Items& pChildren, const Places& pPlaces, const Done& pEndCall) override;
    void AddItems(const Items& pItems, const Done& pEndCall) override;
    void RemoveItems(const Items& pItems, const Done& pEndCall) override;
    void RefreshItemsWithRemoveAndAdd(const Items& pRemoved, const Items& pAdded, const Done& pEndCall) override;

private:
    Engine::Task<> Move(Items pChildren, Places pPlaces, Done pEndCall);
    /// Whatever cuts it off, the items end as they shall be, and pEndCall is told.
    Engine::Task<> Fade(Items pItems, float pDuration, Engine::Curve pAlpha, Engine::Curve pScale, Done pEndCall);
    void Disappear(const Items& pItems, const Done& pEndCall);

    const QsTaskViewAnimSettings& mSettings;
    int mDisappear = 0;
};

}  // namespace Orvale::UI

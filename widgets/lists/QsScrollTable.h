#pragma once

#include "engine/scene/Templates.h"
#include "engine/ui/ScrollArea.h"
#include "widgets/lists/QsScrollTableCfg.h"

namespace Orvale::UI {

/// Rows from the top, columns from the left: the corner, edge or middle where something lies.
enum class AlignmentType {
    LeftTop,
    CenterTop,
    RightTop,
    LeftCenter,
    Center,
    RightCenter,
    LeftBottom,
    CenterBottom,
    RightBottom
};
enum class ConstraintType { Flexible, FixedColumnCount, FixedRowCount };
enum class ItemSizeConsiderType { ConfigValue, BoundsSize };

/// Lays the children of an object out as a table that fills from any corner, at once or in the way of its animation
/// configuration, which takes one command after the other. It can scroll, too.
class QsScrollTable : public Engine::ScrollArea {
public:
    using Items = std::vector<Engine::SceneObject*>;
    using Done = std::function<void()>;

    AlignmentType itemLayoutStartPos = AlignmentType::LeftTop;  ///< where filling begins
    AlignmentType childAlignment = AlignmentType::Center;       ///< becomes the pivot of every item
    ItemAnimGroupType itemAnimGroupType = ItemAnimGroupType::Default;
    QsTaskViewAnimSettings itemAnimGroupCfg;
    ConstraintType constraintType = ConstraintType::Flexible;
    int constraintCount = 1;
    glm::vec2 itemSize = glm::vec2(100);
    glm::vec2 itemSpacing = glm::vec2(0);
    ItemSizeConsiderType itemSizeConsiderType = ItemSizeConsiderType::ConfigValue;
    bool containInactiveItem = false;
    bool autoRefreshLayout = false;  ///< keeps the layout and the root's height up to date
    bool enableScrollView = false;

    QsScrollTable() {
        Movement = Engine::MovementType::Unrestricted;
        Inertia = false;
    }

    /// Lays everything out. pEndCall is told when all items are in their places.
    void Reposition(const Done& pEndCall = {}, bool pUseAnim = false);
    /// Lays out anew after a change at one item; items count from 0.
    void RepositionItem(int pIndex, const Done& pEndCall, bool pUseAnim);
    std::vector<glm::vec3> CalNewPositionList() const { return GetNewPositionList(RichChildrenTransformList()); }

    void AddItems(const Items& pItems, const Done& pEndCall);
    void RemoveItems(const Items& pItems, const Done& pEndCall);
    void RefreshItemsWithRemoveAndAdd(const Items& pRemoved, const Items& pAdded, const Done& pEndCall);

    void RefreshContentSize();
    glm::vec2 ItemSize() const;
    const std::shared_ptr<QsScrollTableBaseCfg>& CloneItemAnimGroupCfg() const { return mCfg; }

    /// Runs it for as long as the table is there; when it is switched off, a routine that asks for that ends at once.
    int StartOrFinish(Engine::Task<> pRoutine);

    /// The items that take part, in their order.
    Items RichChildrenTransformList() const;
    /// The places of these items in the item root; sets their anchors and pivots, too.
    std::vector<glm::vec3> GetNewPositionList(const Items& pChildren) const;

    bool OnBeginDrag(Engine::PointerEvent& pPointer) override;
    bool OnScroll(Engine::PointerEvent& pPointer) override;
    void OnWake() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
    void Describe(Engine::Fields& pFields) override;

private:
    void PlaceAll();
    glm::vec2 GetItemSize(const Engine::SceneObject& pItem) const;
    int LineMax(int pItems) const;
    std::vector<glm::vec3> PlacesOfOneSize(const Items& pChildren) const;
    std::vector<glm::vec3> PlacesByBounds(const Items& pChildren) const;
    std::vector<std::vector<size_t>> Rows(const std::vector<glm::vec2>& pSizes) const;

    std::shared_ptr<QsScrollTableBaseCfg> mCfg;
    int mLastRefreshChildCount = -1;
};

/// Keeps the children of an object in an order that its template gives; there may be several to choose from.
class UIChildNodeViewPosMgr : public Engine::Component {
public:
    struct ChildSortItem {
        Engine::Handle<Engine::SceneObject> go;
        int pos = 0;
        FIELDS(go, pos)
    };
    struct ChildSortItemGroup {
        std::vector<ChildSortItem> ChildSortItemList;
        FIELDS(ChildSortItemList)
    };
    int useListIndex = -1;
    bool startDynamicCheck = false;
    std::vector<ChildSortItemGroup> ChildSortList;

    void ApplyViewNodePos();
    void OnUpdate() override {
        if (startDynamicCheck) {
            ApplyViewNodePos();
        }
    }
    OVERRIDE_FIELDS(useListIndex, startDynamicCheck, ChildSortList)
};

}  // namespace Orvale::UI

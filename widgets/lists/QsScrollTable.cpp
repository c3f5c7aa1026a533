/*
 * Works out where the children of the item root belong in a table and puts them there, directly or
 * through the configuration that OnWake builds. RichChildrenTransformList picks the items, and
 * GetNewPositionList sets their anchors and pivots and gets their places from PlacesOfOneSize or
 * PlacesByBounds. RefreshContentSize reads the placed items to find the root's height, so placing
 * has to come first; mLastRefreshChildCount holds the count it last saw. With autoRefreshLayout
 * and the default animation group, OnUpdate asks for a new layout whenever positions or count have
 * changed. Apart from the table, ApplyViewNodePos sorts siblings by a list.
 */
#include "widgets/lists/QsScrollTable.h"

#include "engine/core/Call.h"
#include "engine/scene/Vectors.h"
#include "framework/logging/QsDebug.h"

#include <glm/common.hpp>

#include <cmath>

using Engine::Rectangle;
using Engine::SceneObject;
using ZelFramework::QsDebug;

namespace Orvale::UI {
namespace {

/// The pivot as parts of the size, from the lower left.
glm::vec2 PivotOf(AlignmentType pAlignment) {
    // Depends on AlignmentType listing its values in rows of three from the top. RightCenter is 5:
    // 5 % 3 = 2 gives x = 1, and 5 / 3 = 1 gives y = 0.5.
    const int place = static_cast<int>(pAlignment);
    return {static_cast<float>(place % 3) / 2, 1 - static_cast<float>(place / 3) / 2};
}

}  // namespace

// ---- Requests

void QsScrollTable::Reposition(const Done& pEndCall, bool pUseAnim) {
    if (!Content) {
        return QsDebug::LogError("刷新排布失败 ItemRoot为空", "Log");
    }
    // Holds a copy of pEndCall, because a queued layout may end after this call has returned. The
    // height is refreshed first, so pEndCall finds the root in its new size.
    const auto done = [this, pEndCall] {
        if (autoRefreshLayout) {
            RefreshContentSize();
        }
        Engine::Call(pEndCall);
    };
    if (pUseAnim) {
        return mCfg ? mCfg->RepositionQueue(done)
                    : QsDebug::LogError("itemAnimGroupCfg is null， 请先选择一个itemAnimGroupCfg", "Log");
    }
    PlaceAll();
    done();
}

void QsScrollTable::RepositionItem(int pIndex, const Done& pEndCall, bool pUseAnim) {
    if (pUseAnim) {
        return mCfg ? mCfg->RepositionItemQueue(pIndex, pEndCall)
                    : QsDebug::LogError("itemAnimGroupCfg is null， 请先选择一个itemAnimGroupCfg", "Log");
    }
    // Without animation pIndex plays no part, and everything is placed anew. Unlike Reposition,
    // this leaves the root's height alone.
    PlaceAll();
    Engine::Call(pEndCall);
}

void QsScrollTable::PlaceAll() {
    const Items children = RichChildrenTransformList();
    // As long as the children, or empty when there are none. A missing Content gives no children
    // either, so the loop then does nothing.
    const std::vector<glm::vec3> places = GetNewPositionList(children);
    for (size_t i = 0; i < places.size(); ++i) {
        children[i]->SetLocalPosition(places[i]);
    }
}

void QsScrollTable::AddItems(const Items& pItems, const Done& pEndCall) {
    if (mCfg) {
        mCfg->AddItemsQueue({pItems.begin(), pItems.end()}, pEndCall);
    }
}

void QsScrollTable::RemoveItems(const Items& pItems, const Done& pEndCall) {
    if (mCfg) {
        mCfg->RemoveItemsQueue({pItems.begin(), pItems.end()}, pEndCall);
    }
}

void QsScrollTable::RefreshItemsWithRemoveAndAdd(const Items& pRemoved, const Items& pAdded, const Done& pEndCall) {
    if (mCfg) {
        mCfg->RefreshItemsWithRemoveAndAddQueue({pRemoved.begin(), pRemoved.end()}, {pAdded.begin(), pAdded.end()},
                                                pEndCall);
    }
}

int QsScrollTable::StartOrFinish(Engine::Task<> pRoutine) {
    return Owner().Active() ? StartRoutine(std::move(pRoutine)) : 0;
}

// ---- Places

QsScrollTable::Items QsScrollTable::RichChildrenTransformList() const {
    Items children;
    for (SceneObject* child : Content ? Content->Children() : std::span<SceneObject* const>()) {
        // Whatever has no rectangle is left out here, which lets the layout code use Rect() on
        // each item without a check.
        if (child->Rect() && (containInactiveItem || child->ActiveSelf())) {
            children.push_back(child);
        }
    }
    return children;
}

glm::vec2 QsScrollTable::GetItemSize(const SceneObject& pItem) const {
    if (itemSizeConsiderType == ItemSizeConsiderType::ConfigValue) {
        return itemSize;
    }
    const auto* element = pItem.Get<Engine::LayoutElement>();
    const glm::vec2 size = pItem.Rect()->Rect().Size;
    // A layout element that is not ignored decides with its preferred size, worked out for the
    // item's present width; otherwise the rectangle's own size counts.
    return element && !element->Ignore ? Engine::LayoutSize::Of(pItem, size.x).Preferred : size;
}

glm::vec2 QsScrollTable::ItemSize() const {
    if (itemSizeConsiderType == ItemSizeConsiderType::ConfigValue) {
        return itemSize;
    }
    // Without a configured size the first item speaks for the table, and an empty table gives
    // zero.
    const Items children = RichChildrenTransformList();
    return children.empty() ? glm::vec2(0) : GetItemSize(*children.front());
}

std::vector<glm::vec3> QsScrollTable::GetNewPositionList(const Items& pChildren) const {
    const glm::vec2 middle(0.5f);
    for (SceneObject* child : pChildren) {
        Engine::RectTransform& rect = *child->Rect();
        // Written only where something differs, since OnUpdate may come through here in each
        // frame.
        if (rect.AnchorMin() != middle || rect.AnchorMax() != middle) {
            rect.SetAnchors(middle, middle);
        }
        if (rect.Pivot() != PivotOf(childAlignment)) {
            rect.SetPivot(PivotOf(childAlignment));
        }
    }
    // The code below needs at least one item: LineMax would give 0 for a fixed row count, and its
    // clamp for the flexible case would have an upper bound below the lower one.
    if (pChildren.empty()) {
        return {};
    }
    std::vector<glm::vec3> places = itemSizeConsiderType == ItemSizeConsiderType::BoundsSize
                                        ? PlacesByBounds(pChildren)
                                        : PlacesOfOneSize(pChildren);
    // Counted from the root's middle, wherever its pivot is.
    for (glm::vec3& place : places) {
        // A root of 300 by 200 with its pivot in the upper left corner has its centre at (150,
        // -100), and that is added to each place.
        place += glm::vec3(Content->Rect()->Rect().Center(), 0);
    }
    return places;
}

/// How many items stand in a row.
int QsScrollTable::LineMax(int pItems) const {
    const int count = std::max(constraintCount, 1);
    switch (constraintType) {
        // Rounded up so that the items fit into the rows: 7 items in 3 rows give (7 + 2) / 3 = 3
        // in each, and the last row holds just 1.
        case ConstraintType::FixedRowCount: return (pItems + count - 1) / count;
        case ConstraintType::FixedColumnCount: return count;
        case ConstraintType::Flexible: break;
    }
    // Rounds to the nearest number, not down: with items of 100 and a spacing of 10, a width of
    // 350 gives 3.18 and so 3, while 390 gives 3.55 and so 4. The result stays between 1 and the
    // number of items. If size and spacing add up to zero, the quotient is not finite and all
    // items share one row.
    const float fitting = Content->Rect()->Rect().Size.x / (itemSize.x + itemSpacing.x);
    const float most = static_cast<float>(pItems);
    return static_cast<int>(std::isfinite(fitting) ? std::clamp(std::nearbyint(fitting), 1.0f, most) : most);
}

std::vector<glm::vec3> QsScrollTable::PlacesOfOneSize(const Items& pChildren) const {
    const int count = static_cast<int>(pChildren.size());
    const int lineMax = LineMax(count);
    // A fixed row count is taken as configured even when fewer rows fill up. 4 items in 3 rows
    // stand two to a row and fill only 2, yet a table that begins in the middle is centred as if
    // it had 3.
    const int rows = constraintType == ConstraintType::FixedRowCount ? std::max(constraintCount, 1)
                                                                     : (count + lineMax - 1) / lineMax;
    const glm::vec2 room = Content->Rect()->Rect().Size;
    const glm::vec2 anchor = PivotOf(itemLayoutStartPos);
    const glm::vec2 pivot = PivotOf(childAlignment);
    // Columns run to the left only from the right edge, and rows run upwards only from the bottom
    // edge. What begins in the middle goes right and down.
    const glm::vec2 way(anchor.x == 1 ? -1 : 1, anchor.y == 0 ? 1 : -1);
    std::vector<glm::vec3> places;
    for (int i = 0; i < count; ++i) {
        const int row = i / lineMax;
        const int inRow = std::min(lineMax, count - row * lineMax);
        // What begins in the middle lies around it.
        const glm::vec2 before(anchor.x == 0.5f ? -static_cast<float>(inRow - 1) / 2 : 0,
                               anchor.y == 0.5f ? static_cast<float>(rows - 1) / 2 : 0);
        const glm::vec2 cell(i % lineMax, row);
        // Three parts: the starting corner or edge seen from the middle of the room, the step from
        // there to the item's pivot, and the cells passed. With a room of 300 by 200, items of
        // 100, a spacing of 10, a start at the left top and centred pivots, the first item lies at
        // (-150, 100) + (50, -50) = (-100, 50). The one to its right is at (10, 50), the one below
        // it at (-100, -60).
        const glm::vec2 place =
            (anchor - 0.5f) * room + itemSize * (pivot - anchor) + (way * cell + before) * (itemSize + itemSpacing);
        places.emplace_back(place, 0);
    }
    return places;
}

std::vector<std::vector<size_t>> QsScrollTable::Rows(const std::vector<glm::vec2>& pSizes) const {
    std::vector<std::vector<size_t>> rows;
    const auto fixed = static_cast<size_t>(LineMax(static_cast<int>(pSizes.size())));
    float width = 0;
    for (size_t i = 0; i < pSizes.size(); ++i) {
        const float joined = width + itemSpacing.x + pSizes[i].x;
        // The flexible case breaks a row by measured widths: in a room of 300 with a spacing of
        // 10, three items of 100 would need 320, so the third begins a new row. The small
        // allowance keeps rounding errors from breaking a row that just fits. An item wider than
        // the room still gets in, since a new row takes its first item untested.
        const bool isFull = constraintType == ConstraintType::Flexible
                                ? Content->Rect()->Rect().Size.x + 0.001f < joined
                                : i % fixed == 0;
        if (rows.empty() || isFull) {
            rows.emplace_back();
            width = pSizes[i].x;
        } else {
            width = joined;
        }
        rows.back().push_back(i);
    }
    return rows;
}

std::vector<glm::vec3> QsScrollTable::PlacesByBounds(const Items& pChildren) const {
    std::vector<glm::vec2> sizes;
    for (const SceneObject* child : pChildren) {
        sizes.push_back(GetItemSize(*child));
    }
    struct Row {
        std::vector<size_t> Items;
        glm::vec2 Size;
    };
    std::vector<Row> rows;
    // Starts one spacing below zero so that spacing counts only between rows: heights of 50 and 80
    // with a spacing of 10 give -10 + 10 + 50 + 10 + 80 = 140. The width of a row is summed the
    // same way.
    float block = -itemSpacing.y;
    for (std::vector<size_t>& items : Rows(sizes)) {
        glm::vec2 size(-itemSpacing.x, 0);
        for (const size_t item : items) {
            size = {size.x + itemSpacing.x + sizes[item].x, std::max(size.y, sizes[item].y)};
        }
        block += itemSpacing.y + size.y;
        rows.push_back({std::move(items), size});
    }

    const glm::vec2 room = Content->Rect()->Rect().Size;
    const glm::vec2 anchor = PivotOf(itemLayoutStartPos);
    const float pivot = PivotOf(childAlignment).x;
    const float upwards = anchor.y == 0 ? 1 : -1;
    std::vector<glm::vec3> places(sizes.size());
    // The outer edge of the first row, from which the rows go on. A block of 140 that begins in
    // the middle starts at 70 and runs down to -70.
    float edge = anchor.y == 0.5f ? block / 2 : -upwards * room.y / 2;
    for (const Row& row : rows) {
        // The row's left edge from the middle of the room. For a room of 300 and a row of 210 it
        // is -150 from the left, -105 from the centre and -60 from the right.
        const float left = (room.x - row.Size.x) * anchor.x - room.x / 2;
        float before = 0;
        for (const size_t item : row.Items) {
            const float width = sizes[item].x;
            // From the right, the first item takes the right end of its row. In the row of 210, an
            // item of 100 with a centred pivot gets 210 - 50 = 160, which with the left edge of
            // -60 puts it at 100, so it ends at 150, the room's edge.
            const float x = anchor.x == 1 ? row.Size.x - before - (1 - pivot) * width : before + pivot * width;
            places[item] = {left + x, edge + upwards * row.Size.y / 2, 0};
            before += width + itemSpacing.x;
        }
        edge += upwards * (row.Size.y + itemSpacing.y);
    }
    return places;
}

void QsScrollTable::RefreshContentSize() {
    const Items children = RichChildrenTransformList();
    const int count = static_cast<int>(children.size());
    // Only a changed number of items leads to a new height; items that merely change their size do
    // not.
    if (!Content || count == mLastRefreshChildCount) {
        return;
    }
    mLastRefreshChildCount = count;
    if (count == 0) {
        return;
    }
    const SceneObject& first = *children.front();
    const SceneObject& last = *children.back();
    // The distance between the first and last pivot, half of each item's height, and one spacing.
    // Three rows of 100 with a spacing of 10 give 10 + 220 + 100 = 330.
    const float height = std::abs(itemSpacing.y + std::abs(last.LocalPosition().y - first.LocalPosition().y) +
                                  (GetItemSize(first).y + GetItemSize(last).y) / 2);
    Engine::RectTransform& root = *Content->Rect();
    const float growth = height - root.Rect().Size.y;
    root.SetSize({root.Rect().Size.x, height});
    if (itemLayoutStartPos <= AlignmentType::RightTop) {  // the top stays where it is
        // Growth spreads around the pivot: from 200 to 330 with a pivot in the middle, the top
        // would rise by 65, so the root moves down by 65.
        root.SetAnchoredPosition(root.AnchoredPosition() - glm::vec2(0, growth * (1 - root.Pivot().y)));
    }
    PlaceAll();  // their places count from the root's middle
}

// ---- Life

void QsScrollTable::OnWake() {
    // The group is chosen once, here. A later change of itemAnimGroupType leaves mCfg as it is,
    // and until this has run there is no queue to take requests.
    switch (itemAnimGroupType) {
        case ItemAnimGroupType::Default: mCfg = std::make_shared<QsScrollTableBaseCfg>(*this); break;
        case ItemAnimGroupType::ActivityItem: mCfg = std::make_shared<QsScrollTableActivityItemAnimCfg>(*this); break;
        case ItemAnimGroupType::QsTaskView:
            mCfg = std::make_shared<QsScrollTableQsTaskViewAnimCfg>(*this, itemAnimGroupCfg);
            break;
    }
}

void QsScrollTable::OnUpdate() {
    if (itemAnimGroupType != ItemAnimGroupType::Default || !autoRefreshLayout || !Content) {
        return;
    }
    const Items children = RichChildrenTransformList();
    const std::vector<glm::vec3> places = GetNewPositionList(children);
    // Positions are compared exactly. The count is checked as well, because items may already be
    // in place while the root's height is still that of another number. The layout asked for ends
    // in RefreshContentSize, which stores the count, so this comes to rest.
    const bool isSame = std::ranges::equal(children, places, {}, &SceneObject::LocalPosition);
    if (!isSame || static_cast<int>(places.size()) != mLastRefreshChildCount) {
        Reposition({}, true);
    }
}

void QsScrollTable::OnLateUpdate() {
    if (enableScrollView) {
        ScrollArea::OnLateUpdate();
    }
}

bool QsScrollTable::OnBeginDrag(Engine::PointerEvent& pPointer) {
    return enableScrollView && ScrollArea::OnBeginDrag(pPointer);
}

bool QsScrollTable::OnScroll(Engine::PointerEvent& pPointer) {
    return enableScrollView && ScrollArea::OnScroll(pPointer);
}

void QsScrollTable::OnDestroy() {
    // The configuration goes first, as its ReleaseAll may still stop a routine of this table by
    // number.
    if (mCfg) {
        mCfg->ReleaseAll();
    }
    StopRoutines();
}

void QsScrollTable::Describe(Engine::Fields& pFields) {
    // The names follow the order of AlignmentType, and both alignment fields share them.
    const auto alignments = {"leftTop",     "centerTop",  "rightTop",     "leftCenter", "center",
                             "rightCenter", "leftBottom", "centerBottom", "rightBottom"};
    pFields("itemLayoutStartPos", itemLayoutStartPos, alignments);
    pFields("childAlignment", childAlignment, alignments);
    LIST_FIELDS(itemAnimGroupType, constraintType, itemSizeConsiderType, itemAnimGroupCfg, constraintCount, itemSize,
                itemSpacing, containInactiveItem, autoRefreshLayout, enableScrollView);
    pFields("itemRoot", Content);
    pFields("isHorizontal", Horizontal);
    pFields("isVertical", Vertical);
    pFields("useInertia", Inertia);
    DescribeScrolling(pFields, "curMovementType");
}

// ---- Orders of children

void UIChildNodeViewPosMgr::ApplyViewNodePos() {
    if (useListIndex < 0 || useListIndex >= static_cast<int>(ChildSortList.size())) {
        return;
    }
    // A copy, so that sorting leaves the configured list in its own order. Equal numbers keep
    // their order from the list: 5, 2, 5 puts the second entry first, then the first, then the
    // third.
    auto items = ChildSortList[static_cast<size_t>(useListIndex)].ChildSortItemList;
    std::ranges::stable_sort(items, {}, &ChildSortItem::pos);
    // Going upwards matters: moving an object to index i leaves those already set at 0 to i - 1
    // alone. An entry without an object still uses up its index.
    for (int i = 0; const ChildSortItem& item : items) {
        if (item.go && item.go->SiblingIndex() != i) {
            item.go->SetSiblingIndex(i);
        }
        ++i;
    }
}

}  // namespace Orvale::UI

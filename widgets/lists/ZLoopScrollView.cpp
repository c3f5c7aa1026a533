/*
 * Shows a long or endless list with a small pool of objects, which move on to new indices as the
 * content scrolls. ResetList starts Rebuild, which waits, works out the pool size and calls
 * SetNumItems; that grows the pool, sizes the content and has UpdatePosition hand out the objects.
 * From then on OnMoved calls UpdatePosition, which works only when the first visible line changes.
 * Until mHasInit is set, the setters just store their values. ScrollTo only sets a target, and
 * MovesByItself takes the content there.
 */
#include "widgets/lists/ZLoopScrollView.h"

#include "engine/animation/Ease.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <glm/geometric.hpp>

#include <cmath>

using Engine::Clock;
using Engine::MovementType;
using Engine::SceneObject;
using Engine::ScrollbarVisibility;

namespace Tolvar::UI {
namespace {

int Wrap(int pIndex, int pCount) {
    // In C++ the remainder of a negative number is negative, hence the second step: -1 of 5 items
    // gives -1, then 4. No items give 0 instead of a division by zero.
    return pCount > 0 ? (pIndex % pCount + pCount) % pCount : 0;
}

}  // namespace

void ZLoopScrollView::ItemInfo::UpdateIndex(int pVirtualIndex, int pItems) {
    // In a loop this index runs on in both directions: with 10 items, 12 shows item 2 and -1 shows
    // item 9.
    virtualIndex = pVirtualIndex;
    actualIndex = Wrap(pVirtualIndex, pItems);
    if (transform) {
        transform->Name = std::to_string(actualIndex);
    }
}

void ZLoopScrollView::ItemInfo::UpdateActive() const {
    if (transform && transform->ActiveSelf() != active) {
        transform->SetActive(active);
    }
}

// ---- Building it

void ZLoopScrollView::ResetList() {
    if (Owner().Active()) {
        // The rebuild under way is dropped, so several calls in a row end in one.
        StopRoutine(mRebuild);
        mRebuild = StartRoutine(Rebuild());
    } else {
        mHasInit = false;  // as soon as it is seen
    }
}

Engine::Task<> ZLoopScrollView::Rebuild() {
    if (!mHasInit || !CanBuild()) {
        co_await Engine::NextFrame();
    }
    co_await Engine::EndOfFrame();
    // Cleared before the check, so that OnLateUpdate can start another rebuild if this one has to
    // give up.
    mRebuild = 0;
    if (!CanBuild()) {
        co_return;
    }
    Engine::RectTransform& content = Content->AddRect();
    content.SetAnchors({0, 1}, {0, 1});
    content.SetPivot({0, 1});
    // Setting the same template again destroys the old objects and reads the item size afresh.
    SetTemplate(mTemplate.Get());
    const float view = Window().Rect()->Rect().Size[Axis()];
    // One line more than fits, because a scrolled window can cut a line at both ends: a view of
    // 500 with cells of 120 gives 5 + 1 lines, and two items a line make 12 objects.
    mMaxInit = PerLine() * (static_cast<int>(std::ceil(view / std::max(Cell(), 1.0f))) + 1);
    for (const auto& component : Content->Components()) {
        if (dynamic_cast<Engine::LayoutController*>(component.get())) {
            component->SetEnabled(false);  // the list places its items itself
        }
    }
    // Has to come before SetNumItems, which otherwise stores the count and returns.
    mHasInit = true;
    SetNumItems(mNumItems);
    Engine::Call(OnRenderCallBack);
}

void ZLoopScrollView::SetTemplate(SceneObject* pTemplate) {
    for (const auto& item : std::exchange(mItems, {})) {
        if (item->transform) {
            item->transform->Destroy();
        }
    }
    mTemplate = pTemplate;
    itemSize = pTemplate && pTemplate->Rect() ? pTemplate->Rect()->SizeDelta() : glm::vec2(0);
}

void ZLoopScrollView::GrowTo(int pCount) {
    while (mTemplate && static_cast<int>(mItems.size()) < pCount) {
        SceneObject* object = Engine::Templates::Copy(*mTemplate, Content.Get());
        SceneObject::Create("[keep]", object);  // it stays when its window goes back to a pool
        object->SetLocalScale(1);
        object->AddRect().SetAnchors({0, 1}, {0, 1});
        // The pivot in the middle matches the half cell that PlaceOf adds, and lets UpdateScales
        // resize an item without shifting it.
        object->Rect()->SetPivot(glm::vec2(0.5f));
        object->SetActive(false);
        mItems.push_back(std::make_shared<ItemInfo>());
        mItems.back()->transform = object;
    }
}

void ZLoopScrollView::SetNumItems(unsigned pCount) {
    mNumItems = pCount;
    if (!mHasInit || !CanBuild()) {
        return;
    }
    const int count = static_cast<int>(pCount);
    // A loop repeats its items to fill the window, so 3 items still need the whole pool; without a
    // loop 3 objects do.
    GrowTo(mLoop ? mMaxInit : std::min(count, mMaxInit));
    const auto length = [&](int pItems, int pAxis) {
        const auto items = static_cast<float>(pItems);
        return items * itemSize[pAxis] + std::max(items - 1, 0.0f) * space[pAxis];
    };
    const glm::vec2 margins(margin.left + margin.right, margin.top + margin.bottom);
    const int axis = Axis();
    glm::vec2 size = margins;
    // Lines are rounded up: 7 items at two a line make (7 + 1) / 2 = 4 lines, and with size 100
    // and space 10 these take 430 plus the margins. Across, the content is at least as wide as the
    // window.
    size[axis] += length((count + PerLine() - 1) / PerLine(), axis);
    size[!axis] = std::max(size[!axis] + length(PerLine(), !axis), Window().Rect()->Rect().Size[!axis]);
    Content->Rect()->SetSizeDelta(size);
    UpdatePosition(true);
}

void ZLoopScrollView::SetLoop(bool pIsLoop) {
    mLoop = pIsLoop;
    SetMovementType(mMovementType);
    if (mHasInit && CanBuild()) {
        // Only a loop may need more objects; GrowTo(0) adds none, and GrowTo never removes any.
        GrowTo(pIsLoop ? mMaxInit : 0);
        UpdatePosition(true);
    }
}

void ZLoopScrollView::SetMovementType(MovementType pType) {
    mMovementType = pType;
    Movement = mLoop ? MovementType::Unrestricted : pType;  // what has no end is never beyond it
}

// ---- Objects go round

int ZLoopScrollView::LineAt(float pOffset) const {
    const float place = std::nearbyint(Place()[Axis()]) + pOffset;
    const float scrolled = (Axis() ? place : -place) - static_cast<float>(MarginBefore());
    return static_cast<int>(std::floor((mLoop ? scrolled : std::max(scrolled, 0.0f)) / std::max(Cell(), 1.0f)));
}

glm::vec2 ZLoopScrollView::PlaceOf(int pLine, int pInLine) const {
    const int axis = Axis();
    glm::vec2 cell(0);
    cell[axis] = static_cast<float>(pLine);
    cell[!axis] = static_cast<float>(pInLine);
    glm::vec2 before(margin.left, margin.top);
    before[axis] = static_cast<float>(MarginBefore());
    return ((cell + 0.5f) * itemSize + cell * space + before) * glm::vec2(1, -1);
}

void ZLoopScrollView::UpdatePosition(bool pForceRender) {
    if (!mHasInit || !Content) {
        return;
    }
    const int line = LineAt(0);
    if (line == mLine && !pForceRender) {
        return;
    }
    mLine = line;
    const int count = static_cast<int>(mNumItems);
    const int first = line * PerLine();
    const int end = count == 0 ? first : mLoop ? first + mMaxInit : std::min(first + mMaxInit, count);

    std::vector<ItemInfo*> shown(static_cast<size_t>(std::max(end - first, 0)));
    std::vector<ItemInfo*> free;
    for (const auto& item : mItems) {
        // Items still in range keep their objects, so a scroll renders only those that enter,
        // unless all are forced.
        item->active = item->virtualIndex >= first && item->virtualIndex < end;
        item->renderable = item->active && pForceRender;
        if (item->active) {
            shown[static_cast<size_t>(item->virtualIndex - first)] = item.get();
        } else {
            free.push_back(item.get());
        }
    }
    auto next = free.begin();
    for (int index = first; index < end; ++index) {
        ItemInfo* item = shown[static_cast<size_t>(index - first)];
        if (!item && next == free.end()) {
            break;
        }
        if (!item) {
            item = *next++;
            item->active = item->renderable = true;
        }
        // Also one that is kept: there may be fewer items than before, or no margin.
        item->UpdateIndex(index, count);
        if (item->transform) {
            item->transform->Rect()->SetAnchoredPosition(
                PlaceOf(line + (index - first) / PerLine(), (index - first) % PerLine()));
        }
    }
    // Walks a copy, because onItemRender may change the list, and SetTemplate empties mItems; the
    // shared pointers keep each ItemInfo alive meanwhile. The mark is cleared before the callback
    // runs.
    for (const auto& item : std::vector(mItems)) {
        item->UpdateActive();
        if (std::exchange(item->renderable, false) && onItemRender) {
            onItemRender(Owner().Name, item->actualIndex, item->transform.Get());
        }
    }
}

// ---- Scrolling by itself

/// The line that shows an item; in a loop, the one nearest to where the list is.
int ZLoopScrollView::GetClosestLoopIndex(int pIndex) const {
    const int count = static_cast<int>(mNumItems);
    if (!mLoop || count == 0) {
        return std::clamp(pIndex, 0, std::max(count - 1, 0)) / PerLine();
    }
    const int first = mLine * PerLine();
    // Takes the shorter way round: from item 8 to item 1 of 10 the way is -7, more than half, so
    // it becomes 3 and the list runs on to virtual index 11.
    int way = Wrap(pIndex, count) - Wrap(first, count);
    if (std::abs(way) > count / 2) {
        way += way > 0 ? -count : count;
    }
    return static_cast<int>(std::floor(static_cast<float>(first + way) / static_cast<float>(PerLine())));
}

void ZLoopScrollView::ScrollTo(int pIndex, float pDuration) {
    if (!Content) {
        return;
    }
    StopMovement();
    const int axis = Axis();
    int line = pIndex == NoIndex ? LineAt((axis ? 1.0f : -1.0f) * Cell() / 2) : GetClosestLoopIndex(pIndex);
    if (pIndex == NoIndex && !mLoop) {  // where there are still items
        const float hidden = Content->Rect()->Rect().Size[axis] - Window().Rect()->Rect().Size[axis];
        line = std::min(line, static_cast<int>(std::ceil(std::max(hidden, 0.0f) / std::max(Cell(), 1.0f))));
    }
    glm::vec2 target(0);
    // Undoes LineAt: the same sign and margin, so the line stands at the start of the window.
    target[axis] = (axis ? 1.0f : -1.0f) * (static_cast<float>(line) * Cell() + static_cast<float>(MarginBefore()));
    mAutoScroll = {pDuration, Clock::UnscaledTime(), target};
}

bool ZLoopScrollView::MovesByItself(const glm::vec2& pOffset) {
    if (!mAutoScroll && !IsDragging() && autoAttach && Movement == MovementType::Elastic && pOffset != glm::vec2(0)) {
        ScrollTo(NoIndex, attachSnap.Duration);
        return true;
    }
    if (!mAutoScroll) {
        return false;
    }
    const double passed = Clock::UnscaledTime() - mAutoScroll->StartTime;
    // The lower bound avoids a division by zero, and a duration of 0 becomes a jump once any time
    // has passed.
    const double time = std::clamp(passed / std::max(mAutoScroll->Duration, 1e-6f), 0.0, 1.0);
    const float share = Engine::Evaluate(Engine::Ease::InOutCubic, static_cast<float>(time));
    const glm::vec2 target = mAutoScroll->EndScrollPosition;
    // Mixes from the present place, not from the one at the start, so the share is taken of the
    // way that is left. Within one unit the content is set on the target and the scroll ends.
    SetContentAnchoredPosition(glm::mix(Place(), target, share));
    if (std::abs(Place()[Axis()] - target[Axis()]) <= 1) {
        SetContentAnchoredPosition(target);
        mAutoScroll.reset();
    }
    return true;
}

void ZLoopScrollView::OnLateUpdate() {
    if (!mHasInit && mRebuild == 0 && CanBuild() && Window().Rect()->Rect().Size[Axis()] > 0) {
        ResetList();
    }
    Horizontal = motionType == MotionType::Horizontal;
    Vertical = !Horizontal;
    // Noted before the base update, so that the snap below follows a glide and does not start
    // again every frame for a list at rest.
    const bool wasMoving = !mAutoScroll && !IsDragging() && Velocity != glm::vec2(0);
    ScrollArea::OnLateUpdate();
    if (wasMoving && autoAttach && !mAutoScroll && glm::length(Velocity) < attachSnap.VelocityThreshold) {
        ScrollTo(NoIndex, attachSnap.Duration);
    }
}

void ZLoopScrollView::OnMoved() {
    SetLayoutHorizontal();
    UpdatePosition(false);
    if (scaleCurve) {
        UpdateScales();
    }
}

void ZLoopScrollView::UpdateScales() {
    const Engine::Rectangle& view = Window().Rect()->Rect();
    for (const auto& item : mItems) {
        if (item->active && item->transform) {
            const glm::vec3 middle = item->transform->ToWorld({item->transform->Rect()->Rect().Center(), 0});
            const float distance = std::abs((glm::vec2(Window().ToLocal(middle)) - view.Center())[Axis()]);
            // The curve takes the distance from the middle of the window as a share of its length:
            // 100 away in a window of 400 is 0.25.
            item->transform->SetLocalScale(scaleAnimation.Evaluate(distance / std::max(view.Size[Axis()], 1.0f)));
        }
    }
}

void ZLoopScrollView::SetLayoutHorizontal() {
    const auto makesRoom = [&](const Bar& pBar) {
        return pBar.Scrollbar && pBar.Visibility == ScrollbarVisibility::AutoHideAndExpandViewport && Viewport &&
               Viewport->Parent() == &Owner() && pBar.Scrollbar->Owner().Parent() == &Owner();
    };
    if (!makesRoom(HorizontalBar) && !makesRoom(VerticalBar)) {
        return;
    }
    glm::vec2 taken(0);
    Engine::RectTransform& window = *Viewport->Rect();
    window.SetAnchors(glm::vec2(0), glm::vec2(1));
    for (const int axis : {1, 0, 1}) {  // one bar may make the other one needed
        const Bar& bar = axis ? VerticalBar : HorizontalBar;
        window.SetOffsets({0, taken.y}, {-taken.x, 0});
        if (makesRoom(bar) && IsScrollingNeeded(axis)) {
            // A vertical bar takes width and a horizontal one height: a bar 20 wide with spacing 2
            // moves the right edge in by 22.
            taken[!axis] = bar.Spacing + bar.Scrollbar->Owner().Rect()->Rect().Size[!axis];
        }
    }
    window.SetOffsets({0, taken.y}, {-taken.x, 0});
    // The bars end where the window does.
    for (const int axis : {0, 1}) {
        const Bar& bar = axis ? VerticalBar : HorizontalBar;
        if (bar.Scrollbar && makesRoom(axis ? HorizontalBar : VerticalBar)) {
            Engine::RectTransform& rect = *bar.Scrollbar->Owner().Rect();
            glm::vec2 low = rect.AnchorMin(), high = rect.AnchorMax();
            glm::vec2 min = rect.OffsetMin(), max = rect.OffsetMax();
            low[axis] = 0;
            high[axis] = 1;
            min[axis] = axis ? taken.y : 0;
            max[axis] = axis ? 0 : -taken.x;
            rect.SetAnchors(low, high);
            rect.SetOffsets(min, max);
        }
    }
}

// ---- Life

void ZLoopScrollView::OnWake() {
    mStopSpeed = std::sqrt(10.0f);
    if (!Viewport) {
        Viewport = Owner().Find("Viewport");
    }
    SetMovementType(Movement);
}

void ZLoopScrollView::OnDisable() {
    ScrollArea::OnDisable();
    // A rebuild still pending counts as not done, so OnLateUpdate starts it again later; a list
    // already built with none pending stays built.
    mHasInit &= std::exchange(mRebuild, 0) == 0;
}

void ZLoopScrollView::AttachSnap::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(VelocityThreshold, Duration);
}

void ZLoopScrollView::RectOffset::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(left, right, top, bottom);
}

void ZLoopScrollView::Describe(Engine::Fields& pFields) {
    pFields("content", Content);
    pFields("template", mTemplate);
    pFields("numItems", mNumItems);
    LIST_FIELDS(motionType);
    pFields("inertia", Inertia);
    pFields("loop", mLoop);
    LIST_FIELDS(margin, fixedCount, space, autoAttach, attachSnap, scaleCurve, scaleAnimation);
    DescribeScrolling(pFields, "movementType");
}

}  // namespace Tolvar::UI

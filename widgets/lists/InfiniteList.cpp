/*
 * Shows a long list through a few views that go back to a pool when they leave the window and are
 * filled anew for other items. Init measures the template and sets up the pool, ResetSelf or
 * ResetSelfPart starts the showing, and OnLateUpdate brings mShown up to date as the content
 * scrolls. MoveTo and SwapTo run as routines, one at a time under mState. A swap reorders the
 * items only at its end, so indices keep their meaning while it runs.
 */
#include "widgets/lists/InfiniteList.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <cmath>

using Engine::SceneObject;
using Engine::Task;

namespace ZelFW::UIComponent::InfiniteList {

void ItemConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Top, Bottom, Left, Right, Spacing, MoveSpeed, MoveTimeRange, MoveCurve, TopCountInSwapBegin,
                TopCountInSwapEnd, ScaleAnimTime_SwapBegin, ScaleAnimCurve_SwapBegin, ScaleAnimTime_SwapEnd,
                ScaleAnimCurve_SwapEnd, MoveAnimCurve_Swapping);
    // ScrollTo divides by the speed.
    pFields.Check(MoveSpeed > 0, "needs items that move");
}

void WarnOfDuplicate(int pId) {
    Engine::Log::Warning("InfiniteListComponent AddModel error! 请勿重复添加数据：" + std::to_string(pId));
}

// ---- Views

void ItemView::Init(const SceneObject& pTemplate, SceneObject& pParent) {
    if (mGo) {
        return;
    }
    mParent = &pParent;
    mGo = Engine::Templates::Copy(pTemplate, &pParent);
    mGo->SetActive(true);
    // The view hangs at its parent's top left corner with the pivot in its middle, because PlaceAt
    // counts from that corner and gives middles.
    mGo->AddRect().SetAnchors({0, 1}, {0, 1});
    mGo->Rect()->SetPivot(glm::vec2(0.5f));
    if (auto* button = mGo->Find<Engine::Button>("root/Btn_BG1")) {
        button->Clicked.Add([this] { OnClickButton(); });
    }
    OnInit();
}

void ItemView::Dispose() {
    if (mGo) {
        OnDispose();
        mGo->DestroyNow();
    }
}

void ItemView::Reset() {
    if (mGo && mParent) {
        // The hook still sees the view in its old parent and with its click listener. The listener
        // goes afterwards, or clicks on the next item would reach the last one's owner.
        OnReset();
        mGo->SetParent(mParent.Get(), false);
        mGo->SetLocalPosition(glm::vec3(0));
        mGo->SetLocalScale(1);
        OnClickEvent = nullptr;
    }
}

void ItemView::SetPos(const glm::vec2& pPosition) {
    mGo->Rect()->SetAnchoredPosition(pPosition);
}

void ItemView::OnClickButton() {
    Engine::Call(OnClickEvent, *this);
}

// ---- Places. All of them count from the content's start, to the right or downwards.

float InfiniteListBase::ItemStart(int pIndex) const {
    // mAxis is 0 for a horizontal list and 1 for a vertical one, and so picks x or y of a vector.
    // With Top 10, items of 100 and a spacing of 5, item 2 starts at 220.
    return static_cast<float>(mAxis ? Config.Top : Config.Left) +
           static_cast<float>(pIndex) * (mItemSize[mAxis] + Config.Spacing);
}

/// A view's position, in the middle across the list.
glm::vec2 InfiniteListBase::PlaceAt(float pAlong) const {
    const glm::vec2 visual = Owner().Rect()->Rect().Size;
    const float middle = pAlong + mItemSize[mAxis] / 2;
    return mAxis ? glm::vec2(visual.x / 2, -middle) : glm::vec2(middle, -visual.y / 2);
}

glm::vec2 InfiniteListBase::PlaceOf(int pIndex) const {
    // Both ends are -1 outside of a swap, so no item slides then.
    const bool slides = pIndex >= std::min(mSwappingFromIndex, mSwappingToIndex) &&
                        pIndex <= std::max(mSwappingFromIndex, mSwappingToIndex);
    return PlaceAt(ItemStart(pIndex) + (slides ? mSlide : 0));
}

float InfiniteListBase::Scrolled() const {
    const glm::vec2 place = mContent->Rect()->AnchoredPosition();
    // The content goes up or to the left as the list moves on, so only x changes its sign.
    return mAxis ? place.y : -place.x;
}

void InfiniteListBase::SetScrolled(float pPlace) {
    glm::vec2 place = mContent->Rect()->AnchoredPosition();
    place[mAxis] = mAxis ? pPlace : -pPlace;
    mContent->Rect()->SetAnchoredPosition(place);
}

// ---- Set-up

void InfiniteListBase::Init() {
    if (mPool) {
        return;
    }
    mContent = Owner().Find("Viewport/Content");
    mContent->AddRect().SetAnchors({0, 1}, {0, 1});
    mContent->Rect()->SetPivot({0, 1});
    mItemSize = ItemTemplate->Rect()->Rect().Size;
    const float room = Owner().Rect()->Rect().Size[mAxis] -
                       static_cast<float>(mAxis ? Config.Top + Config.Bottom : Config.Left + Config.Right);
    const float place = Config.Spacing + mItemSize[mAxis];
    // A row of n items has n - 1 gaps, hence the extra spacing: a room of 480 with items of 90 and
    // gaps of 10 gives 490 / 100, rounded up to 5.
    mVisualCount = static_cast<int>(std::ceil((Config.Spacing + room) / std::max(place, 1.0f)));
    const auto make = [this](SceneObject& pParent) {
        std::unique_ptr<ItemView> view = MakeView();
        view->Init(*ItemTemplate, pParent);
        return view;
    };
    mPool = std::make_unique<ZelFramework::Core::ObjectPool<ItemView>>(ZelFramework::Core::ObjectPool<ItemView>::Setup{
        .InitialCapacity = mVisualCount + 2,
        .Creator = [this, make] { return make(PoolRoot ? *PoolRoot : Owner()); },
        .Deinitializer = [](ItemView& pView) { pView.Reset(); },
        .Disposer = [](ItemView& pView) { pView.Dispose(); }});
    // This view stays outside of the pool, so giving back the others doesn't touch it, and
    // OnDestroy has to dispose of it separately.
    mSwapItem = make(Owner());
    mSwapItem->Go()->SetActive(false);
}

void InfiniteListBase::ResetSelf() {
    ResetSelfPart();
    SetScrolled(0);
}

void InfiniteListBase::ResetSelfPart() {
    // The routine stops first, as it would go on writing the scroll place and the swap item.
    // Listeners are then dropped without being told.
    StopRoutine(std::exchange(mRoutine, 0));
    mState = StateType::None;
    MoveCompletedEvent.RemoveAll();
    SwapCompletedEvent.RemoveAll();
    mSwapItem->Reset();
    mSwapItem->Go()->SetActive(false);
    DespawnAll();
    const auto count = static_cast<float>(ItemCount());
    glm::vec2 size = mContent->Rect()->Rect().Size;
    size[mAxis] = static_cast<float>(mAxis ? Config.Top + Config.Bottom : Config.Left + Config.Right) +
                  count * mItemSize[mAxis] + (count - 1) * Config.Spacing;
    mContent->Rect()->SetSize(size);
}

/// The views come again with the next late update.
void InfiniteListBase::DespawnAll() {
    mSwappingFromIndex = mSwappingToIndex = -1;
    mSlide = 0;
    mPool->Reset();
    // mShown holds plain pointers to views that the pool owns, so it is emptied together with the
    // pool's reset.
    mShown.clear();
    mNeedRefreshView = true;
}

void InfiniteListBase::OnDisable() {
    if (mState != StateType::None) {  // what was on its way has been cut off
        // Otherwise mState would stay as it is, and MoveTo and SwapTo would refuse from then on.
        ResetSelfPart();
    }
}

void InfiniteListBase::OnDestroy() {
    if (mSwapItem) {
        mSwapItem->Dispose();
    }
    mSwapItem = nullptr;
    mPool = nullptr;
    mShown.clear();
}

void InfiniteListBase::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(ItemTemplate, PoolRoot, Config);
}

// ---- Views go round

void InfiniteListBase::OnLateUpdate() {
    if (!mPool || !mContent) {
        return;
    }
    if (mNeedRefreshView || std::abs(Scrolled() - mRefreshedAt) >= 1) {
        mNeedRefreshView = false;
        RefreshView();
    }
    // mSlide changes even when the content doesn't scroll, so the views are placed in each late
    // update of a swap.
    if (mSwappingFromIndex != -1) {
        for (const auto& [index, view] : mShown) {
            view->SetPos(PlaceOf(index));
        }
    }
}

void InfiniteListBase::RefreshView() {
    mRefreshedAt = Scrolled();
    const float place = mItemSize[mAxis] + Config.Spacing;
    // The last item that has wholly gone out is kept as a spare. With items of 100, gaps of 10, no
    // padding and 250 scrolled, 150 / 110 makes first 1; with 5 visible places last is then 7,
    // which makes 7 views, two more than the window needs.
    const int first = static_cast<int>(std::floor((mRefreshedAt - ItemStart(0) - mItemSize[mAxis]) / place));
    const int last = mVisualCount + std::max(first + 1, 0);
    std::erase_if(mShown, [&](const auto& pShown) {
        const bool isOut = pShown.first < first || pShown.first > last;
        if (isOut) {
            mPool->Despawn(pShown.second);
        }
        return isOut;
    });
    for (int index = std::max(first, 0); index <= last && index < ItemCount(); ++index) {
        // The lifted item's place stays empty, since mSwapItem shows that item.
        if (index == mSwappingFromIndex || mShown.contains(index)) {
            continue;
        }
        ItemView* view = mPool->Spawn();
        view->Index = index;
        view->SetParent(*mContent);
        view->SetPos(PlaceOf(index));
        mShown[index] = view;
        Fill(*view, index);
    }
}

// ---- Ways

InfiniteListBase::Scroll InfiniteListBase::ScrollTo(int pIndex) const {
    const float from = Scrolled();
    const float to = ItemStart(pIndex);
    // With the default settings 200 units take 0.2 seconds instead of 0.1, 800 take 0.4, and 3000
    // take 0.5 instead of 1.5.
    const float seconds = std::max(std::abs(to - from) / Config.MoveSpeed, Config.MoveTimeRange.x);
    return {from, to, std::min(seconds, Config.MoveTimeRange.y)};
}

/// The farthest that still fills the window.
int InfiniteListBase::LimitIndex(int pIndex) const {
    return std::min(std::max(pIndex, 0), ItemCount() - mVisualCount);
}

// The step function is a copy that lives as long as the coroutine. It gets the plain time, not the
// curve's value.
Task<> InfiniteListBase::Follow(Scroll pScroll, std::function<void(float)> pStep) {
    const auto step = [&](float pTime) {
        SetScrolled(std::lerp(pScroll.From, pScroll.To, Config.MoveCurve.Evaluate(pTime)));
        Engine::Call(pStep, pTime);
    };
    co_await Engine::Over(pScroll.Seconds, step);
}

static void Add(Engine::Signal<InfiniteListBase&>& pEvent, InfiniteListBase::Completed pCompleted) {
    if (pCompleted) {
        pEvent.Add(std::move(pCompleted));
    }
}

void InfiniteListBase::MoveTo(int pIndex, Completed pCompleted) {
    // A refused call drops pCompleted without calling it.
    if (mState == StateType::None && mPool && Owner().Active()) {
        mState = StateType::Moving;
        Add(MoveCompletedEvent, std::move(pCompleted));
        mRoutine = StartRoutine(Move(pIndex));
    }
}

Task<> InfiniteListBase::Move(int pIndex) {
    co_await Follow(ScrollTo(pIndex));
    // The event is emptied before its listeners run, so one that they add waits for the next move.
    // mState is still Moving here, so a MoveTo from a listener is refused.
    std::exchange(MoveCompletedEvent, {})(*this);
    mState = StateType::None;
}

// ---- An item changes its place

void InfiniteListBase::SwapTo(int pFromIndex, int pToIndex, Completed pCompleted) {
    // Both have to be items, because Reorder may use them as positions in a vector.
    const auto isItem = [this](int pIndex) { return pIndex >= 0 && pIndex < ItemCount(); };
    if (mState == StateType::None && mPool && Owner().Active() && pFromIndex != pToIndex && isItem(pFromIndex) &&
        isItem(pToIndex)) {
        mState = StateType::Swapping;
        Add(SwapCompletedEvent, std::move(pCompleted));
        mRoutine = StartRoutine(Swap(pFromIndex, pToIndex));
    }
}

Task<> InfiniteListBase::PlayScale(ItemView& pView, float pSeconds, const Engine::Curve& pCurve) const {
    // The view and the curve are held by reference, so both have to outlive the task.
    return Engine::Over(pSeconds, [&](float pTime) { pView.Go()->SetLocalScale(pCurve.Evaluate(pTime)); });
}

Task<> InfiniteListBase::OnSwapFromItemHide(ItemView& pView) {
    return PlayScale(pView, Config.ScaleAnimTime_SwapBegin, Config.ScaleAnimCurve_SwapBegin);
}

Task<> InfiniteListBase::OnSwapFromItemArriviedTo(ItemView& pView) {
    return PlayScale(pView, Config.ScaleAnimTime_SwapEnd, Config.ScaleAnimCurve_SwapEnd);
}

Task<> InfiniteListBase::Swap(int pFromIndex, int pToIndex) {
    co_await Follow(ScrollTo(LimitIndex(pFromIndex - Config.TopCountInSwapBegin)));

    // It leaves its place and stands over the list.
    const auto shown = mShown.find(pFromIndex);
    if (shown != mShown.end()) {
        mPool->Despawn(shown->second);
        mShown.erase(shown);
    }
    mSwappingFromIndex = pFromIndex;
    mSwappingToIndex = pToIndex;
    ItemView& item = *mSwapItem;
    item.Go()->SetActive(true);
    item.SetParent(*mContent);
    // The item is placed inside the content, where ItemStart counts from, and only then hung into
    // the list itself, so that the scrolling content doesn't carry it along.
    item.SetPos(PlaceAt(ItemStart(pFromIndex)));
    item.SetParent(Owner());
    Fill(item, pFromIndex);
    co_await OnSwapFromItemHide(item);

    // The list scrolls, the others make room, and the item flies to where its place will be.
    const int last = ItemCount() - mVisualCount;
    const int end = Config.TopCountInSwapEnd;
    // This is the item's final place in the window. With 20 items, 5 visible and an end of 1, last
    // is 15: index 0 gives 0, index 10 gives 1, and index 19 gives 4, because the scroll stops at
    // 15.
    const int place = pToIndex < end ? pToIndex : last < pToIndex - end ? pToIndex - last : end;
    const glm::vec2 from = item.Go()->Rect()->AnchoredPosition();
    // The start padding comes off, because after the scroll the window begins at an item and not
    // at the padding.
    const glm::vec2 to = PlaceAt(ItemStart(place) - ItemStart(0));
    // From 2 to 5, items 3 to 5 go back by one place; from 5 to 2, items 2 to 4 go on by one.
    const float room = (mItemSize[mAxis] + Config.Spacing) * (pFromIndex < pToIndex ? -1.0f : 1.0f);
    const std::function<void(float)> step = [=, this, &item](float pTime) {
        mSlide = room * Config.MoveCurve.Evaluate(pTime);
        const float share = std::clamp(Config.MoveAnimCurve_Swapping.Evaluate(pTime), 0.0f, 1.0f);
        item.SetPos(from + (to - from) * share);
    };
    co_await Follow(ScrollTo(LimitIndex(pToIndex - end)), step);
    std::exchange(SwapCompletedEvent, {})(*this);
    co_await OnSwapFromItemArriviedTo(item);

    item.Go()->SetActive(false);
    // The new order has to be there before the views are filled again. With mSlide back at 0, the
    // items then stand where they had slid to.
    Reorder(pFromIndex, pToIndex);
    DespawnAll();
    mState = StateType::None;
}

}  // namespace ZelFW::UIComponent::InfiniteList

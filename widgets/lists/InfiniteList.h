#pragma once

#include "engine/core/Call.h"
#include "engine/core/Curve.h"
#include "engine/ui/Controls.h"
#include "framework/pools/ObjectPool.h"

#include <map>
#include <memory>
#include <unordered_set>

namespace ZelFW::UIComponent::InfiniteList {

/// How a list is laid out and how its items move; one, in its template. Times are seconds, lengths units.
struct ItemConfig {
    int Top = 0, Bottom = 0, Left = 0, Right = 0;
    float Spacing = 0;
    float MoveSpeed = 2000;
    glm::vec2 MoveTimeRange = {0.2f, 0.5f};  ///< a scroll takes at least the first and at most the second
    Engine::Curve MoveCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    int TopCountInSwapBegin = 1;  ///< places before the item that moves, when it is lifted out and when it is put down
    int TopCountInSwapEnd = 1;
    float ScaleAnimTime_SwapBegin = 0.2f;
    Engine::Curve ScaleAnimCurve_SwapBegin = Engine::Curve::EaseInOut(0, 1, 1, 1.1f);
    float ScaleAnimTime_SwapEnd = 0.2f;
    Engine::Curve ScaleAnimCurve_SwapEnd = Engine::Curve::EaseInOut(0, 1.1f, 1, 1);
    Engine::Curve MoveAnimCurve_Swapping = Engine::Curve::EaseInOut(0, 0, 1, 1);

    void Describe(Engine::Fields& pFields);
};

/// The view of an item, used for one after the other. Kinds of lists derive their own, see ItemControllerBase.
class ItemView : public ZelFramework::IPoolable {
public:
    virtual ~ItemView() = default;

    int Id = 0;  ///< for its owner
    int Index = -1;
    std::function<void(ItemView&)> OnClickEvent;  ///< until it is given back
    Engine::SceneObject* Go() const { return mGo.Get(); }

    void Init(const Engine::SceneObject& pTemplate, Engine::SceneObject& pParent);
    /// Destroys what is seen of it.
    void Dispose();
    /// Back to where it waits.
    void Reset();
    void SetParent(Engine::SceneObject& pParent) { mGo->SetParent(&pParent); }
    void SetPos(const glm::vec2& pPosition);

protected:
    virtual void OnInit() {}
    virtual void OnDispose() {}
    virtual void OnReset() {}
    virtual void OnClickButton();

private:
    Engine::Handle<Engine::SceneObject> mGo;
    Engine::Handle<Engine::SceneObject> mParent;
};

/// A view that shows models of one type.
template <class M>
class ItemControllerBase : public ItemView {
public:
    void Refresh(const M& pModel) {
        mModel = pModel;
        OnRefresh(mModel);
    }
    const M& GetModel() const { return mModel; }

protected:
    virtual void OnRefresh(const M& /*pModel*/) {}

private:
    M mModel{};
};

enum class StateType { None, Moving, Swapping };

/// Equal items behind the window of a scroll view. There are views for those in sight and two more, which go round. An
/// item can be moved to another place while everybody looks. Its own object scrolls; the content lies at
/// "Viewport/Content".
class InfiniteListBase : public Engine::Component {
public:
    using Completed = std::function<void(InfiniteListBase&)>;

    Engine::Handle<Engine::SceneObject> ItemTemplate;
    Engine::Handle<Engine::SceneObject> PoolRoot;  ///< where views wait, out of sight
    ItemConfig Config;
    /// The end of the way or swap that runs, or else of the next one: told once, and forgotten with a reset.
    Engine::Signal<InfiniteListBase&> MoveCompletedEvent, SwapCompletedEvent;

    /// Shows nothing yet; that begins with ResetSelf().
    void Init();
    StateType State() const { return mState; }
    int VisualCount() const { return mVisualCount; }

    /// Begins anew for new items, from the start or from where the list is. Whatever was on its way is forgotten.
    void ResetSelf();
    void ResetSelfPart();
    /// Brings an item to the window's start. Neither this nor a swap begins while another one runs.
    void MoveTo(int pIndex, Completed pCompleted = {});
    /// Completed when the items have made room; the moved one is put down after that.
    void SwapTo(int pFromIndex, int pToIndex, Completed pCompleted = {});

    void OnLateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Describe(Engine::Fields& pFields) override;

protected:
    explicit InfiniteListBase(int pAxis) : mAxis(pAxis) {}

    virtual int ItemCount() const = 0;
    virtual std::unique_ptr<ItemView> MakeView() const = 0;
    virtual void Fill(ItemView& pView, int pIndex) = 0;
    /// The item at one place shall be at another one from now on.
    virtual void Reorder(int pFromIndex, int pToIndex) = 0;

    /// The lifted item shows itself, and what it does when it is put down.
    virtual Engine::Task<> OnSwapFromItemHide(ItemView& pView);
    virtual Engine::Task<> OnSwapFromItemArriviedTo(ItemView& pView);

    Engine::Task<> PlayScale(ItemView& pView, float pSeconds, const Engine::Curve& pCurve) const;

private:
    float ItemStart(int pIndex) const;
    glm::vec2 PlaceAt(float pAlong) const;
    glm::vec2 PlaceOf(int pIndex) const;
    float Scrolled() const;
    void SetScrolled(float pPlace);
    void RefreshView();
    void DespawnAll();

    /// A way of the content, and how long it takes.
    struct Scroll {
        float From, To, Seconds;
    };
    Scroll ScrollTo(int pIndex) const;
    int LimitIndex(int pIndex) const;
    Engine::Task<> Follow(Scroll pScroll, std::function<void(float)> pStep = nullptr);
    Engine::Task<> Move(int pIndex);
    Engine::Task<> Swap(int pFromIndex, int pToIndex);

    const int mAxis;
    std::unique_ptr<ZelFramework::Core::ObjectPool<ItemView>> mPool;
    std::unique_ptr<ItemView> mSwapItem;  // carries the item that changes its place
    Engine::Handle<Engine::SceneObject> mContent;
    std::map<int, ItemView*> mShown;
    StateType mState = StateType::None;
    int mRoutine = 0;
    int mVisualCount = 0;
    glm::vec2 mItemSize = glm::vec2(0);
    float mRefreshedAt = 0;  // where the content was then
    bool mNeedRefreshView = false;
    // While an item is lifted out, its place is empty, and those up to its new place slide.
    int mSwappingFromIndex = -1;
    int mSwappingToIndex = -1;
    float mSlide = 0;
};

void WarnOfDuplicate(int pId);

/// Keeps its models in their order. M has GetId(), and no two have the same.
template <class T, class M>
class InfiniteList_HorizontalBase : public InfiniteListBase {
public:
    InfiniteList_HorizontalBase() : InfiniteListBase(0) {}

    /// Takes new items; a reset has to follow.
    void SetModels(const std::vector<M>& pModels) {
        mModels.clear();
        std::unordered_set<int> ids;
        for (const M& model : pModels) {
            if (ids.insert(model.GetId()).second) {
                mModels.push_back(model);
            } else {
                WarnOfDuplicate(model.GetId());
            }
        }
        if (State() == StateType::Swapping) {
            ResetSelfPart();  // the item that moves may be gone
        }
    }
    const std::vector<M>& GetModels() const { return mModels; }
    void OnStart() override { Init(); }

protected:
    int ItemCount() const override { return static_cast<int>(mModels.size()); }
    std::unique_ptr<ItemView> MakeView() const override { return std::make_unique<T>(); }
    void Fill(ItemView& pView, int pIndex) override {
        static_cast<T&>(pView).Refresh(mModels[static_cast<size_t>(pIndex)]);
    }
    void Reorder(int pFromIndex, int pToIndex) override {
        const auto at = [&](int pIndex) { return mModels.begin() + pIndex; };
        pFromIndex < pToIndex ? std::rotate(at(pFromIndex), at(pFromIndex + 1), at(pToIndex + 1))
                              : std::rotate(at(pToIndex), at(pFromIndex), at(pFromIndex + 1));
    }

private:
    std::vector<M> mModels;
};

/// Knows only how many items there are: its owner fills their views, and moves them in his own data.
template <class T, class M>
class InfiniteList_VerticalBase : public InfiniteListBase {
public:
    InfiniteList_VerticalBase() : InfiniteListBase(1) {}

    int mModelCount = 0;
    std::function<void(int, Engine::SceneObject*)> mOnChange;
    std::function<void()> mOnSwapEndEvent;

protected:
    int ItemCount() const override { return mModelCount; }
    std::unique_ptr<ItemView> MakeView() const override { return std::make_unique<T>(); }
    void Fill(ItemView& pView, int pIndex) override { Engine::Call(mOnChange, pIndex, pView.Go()); }
    void Reorder(int, int) override { Engine::Call(mOnSwapEndEvent); }
};

// ---- The lists of the game

struct ItemModel {
    int Id = 0;
    std::string IconAddress;
    std::string Info;
    int GetId() const { return Id; }
};
using ItemController = ItemControllerBase<ItemModel>;

class InfiniteList_Horizontal : public InfiniteList_HorizontalBase<ItemController, ItemModel> {
public:
    void OnStart() override {
        InfiniteList_HorizontalBase::OnStart();
        ResetSelf();
    }
};

class InfiniteList_Vertical : public InfiniteList_VerticalBase<ItemController, ItemModel> {};

}  // namespace ZelFW::UIComponent::InfiniteList

#pragma once

#include "engine/core/Curve.h"
#include "engine/ui/ScrollArea.h"

#include <limits>
#include <memory>

namespace Tolvar::UI {

enum class MotionType { Horizontal, Vertical };

/// A list of equal items, in lines of one or several, that can go on from its last item to its first without end.
/// Scripts fill the few objects that it has whenever one of them comes to show another item:
///
///     list.onItemRender = function(name, index, object) … end
///     list.numItems = 500
class ZLoopScrollView : public Engine::ScrollArea {
public:
    /// What happens when scrolling gets slow: the nearest line goes to the window's edge.
    struct AttachSnap {
        float VelocityThreshold = 0.5f;
        float Duration = 0.3f;
        void Describe(Engine::Fields& pFields);
    };
    struct RectOffset {
        int left = 0, right = 0, top = 0, bottom = 0;
        void Describe(Engine::Fields& pFields);
    };
    static constexpr int NoIndex = std::numeric_limits<int>::max();

    /// One of the objects, and what it shows.
    struct ItemInfo {
        Engine::Handle<Engine::SceneObject> transform;
        int virtualIndex = NoIndex;  ///< in the endless sequence
        int actualIndex = NoIndex;   ///< of the item
        bool active = false;
        bool renderable = false;  ///< to be filled

        void UpdateIndex(int pVirtualIndex, int pItems);
        void UpdateActive() const;
    };

    MotionType motionType = MotionType::Vertical;
    RectOffset margin;
    unsigned fixedCount = 1;  ///< items in a line
    glm::vec2 itemSize = glm::vec2(0);
    glm::vec2 space = glm::vec2(0);
    bool autoAttach = false;
    AttachSnap attachSnap;
    bool scaleCurve = false;  ///< items get smaller away from the middle
    Engine::Curve scaleAnimation = Engine::Curve::EaseInOut(0, 1, 1, 0.5f);
    std::function<void(std::string, int, Engine::SceneObject*)> onItemRender;  ///< the list's name, an item, its object
    std::function<void()> OnRenderCallBack;                                    ///< the list has been built anew

    unsigned NumItems() const { return mNumItems; }
    void SetNumItems(unsigned pCount);
    bool IsLoop() const { return mLoop; }
    void SetLoop(bool pIsLoop);
    Engine::MovementType GetMovementType() const { return mMovementType; }
    void SetMovementType(Engine::MovementType pType);
    Engine::SceneObject* Template() const { return mTemplate.Get(); }
    void SetTemplate(Engine::SceneObject* pTemplate);
    const std::vector<std::shared_ptr<ItemInfo>>& VirtualItems() const { return mItems; }

    /// Fills all that is seen again.
    void RefreshList() { UpdatePosition(true); }
    /// Builds everything anew when the frame ends.
    void ResetList();
    /// Brings a line to the window's start; NoIndex is the nearest one.
    void ScrollTo(int pIndex, float pDuration);
    void BackTop() { ScrollTo(0, 0); }
    /// Makes room for scroll bars that want it.
    void SetLayoutHorizontal();

    void OnWake() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void Describe(Engine::Fields& pFields) override;

protected:
    bool MovesByItself(const glm::vec2& pOffset) override;
    void OnMoved() override;

private:
    /// A programmed scroll.
    struct AutoScrollState {
        float Duration;
        double StartTime;
        glm::vec2 EndScrollPosition;
    };

    int Axis() const { return motionType == MotionType::Vertical; }
    int PerLine() const { return std::max(1, static_cast<int>(fixedCount)); }
    float Cell() const { return itemSize[Axis()] + space[Axis()]; }
    int MarginBefore() const { return mLoop ? 0 : Axis() ? margin.top : margin.left; }
    bool CanBuild() const { return Content && mTemplate && Window().Rect(); }

    Engine::Task<> Rebuild();
    void GrowTo(int pCount);
    int LineAt(float pOffset) const;
    glm::vec2 PlaceOf(int pLine, int pInLine) const;
    int GetClosestLoopIndex(int pIndex) const;
    void UpdatePosition(bool pForceRender);
    void UpdateScales();

    Engine::Handle<Engine::SceneObject> mTemplate;
    unsigned mNumItems = 0;
    bool mLoop = false;
    Engine::MovementType mMovementType = Engine::MovementType::Elastic;
    std::vector<std::shared_ptr<ItemInfo>> mItems;
    std::optional<AutoScrollState> mAutoScroll;
    bool mHasInit = false;
    int mRebuild = 0;
    int mMaxInit = 0;  // objects that cover the window
    int mLine = 0;     // at the window's start
};

}  // namespace Tolvar::UI

#pragma once

#include "board/view/CombineView.h"
#include "board/view/IEliminateView.h"

#include <optional>

namespace Engine {
class SpriteMask;
}

namespace Tolvar::Eliminate {

/// What lies on the ground: placed once, it only answers to what passes over it.
class StaticViewBase : public IEliminateView {
public:
    using IEliminateView::IEliminateView;
};

/// The basket under a grid where birds leave the board.
class BirdExit0View final : public StaticViewBase {
public:
    BirdExit0View(EliminatePool& pPool, const EliPool& pKind);
    void OnInitCompleted(const Entity& pEntity) override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;
};

/// A portal: the entrance below a grid, or the exit above one.
class SlideView final : public StaticViewBase {
public:
    SlideView(EliminatePool& pPool, const EliPool& pKind);
    void OnSpawn() override;
    void OnInitCompleted(const Entity& pEntity) override;
    void OnEngineUpdate(float pDeltaTime) override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

private:
    bool IsEnter() const { return Kind().Id == EliPoolEnum::SlideEnterView; }

    Engine::SceneObject* mSkinRoot = nullptr;
    Engine::SceneObject* mEffect = nullptr;
    ViewTimer mPassing;
};

/// A grid's tile with its part of the board's border, which are hidden until the board's outline draws them.
class GridView final : public StaticViewBase {
public:
    static constexpr int PoolId = EliPoolEnum::GridView;

    GridView(EliminatePool& pPool, const EliPool& pKind);
    void OnSpawn() override;
    void OnEngineUpdate(float pDeltaTime) override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

    /// Borders differ by the board's number, 1 or 2. The one for films, 999, is white, so that it takes any colour.
    void SetBoard(int pId, const glm::vec4& pColor);
    /// Null without its template.
    CombineView* Outline() { return mCombineView ? &*mCombineView : nullptr; }

private:
    std::optional<CombineView> mCombineView;
    Engine::SpriteMask* mMask = nullptr;  // falling pieces show inside the board only
    int mCurViewId = -1;
    ViewTimer mHighlight;
    const Curve* mHighlightCurve = nullptr;
};

}  // namespace Tolvar::Eliminate

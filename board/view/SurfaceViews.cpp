#include "board/view/SurfaceViews.h"

#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/EffectView.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Sprite.h"

namespace Tolvar::Eliminate {

StaticViewBase::StaticViewBase(EliminatePool& pPool, const EliPool& pKind) : IEliminateView(pPool, pKind) {
    switch (pKind.Id) {
        case EliPoolEnum::GridView:
            Load("template_elienv_grid");
            break;
        case EliPoolEnum::BirdExit0View:
            Load("template_elienv_birdexit0");
            break;
        case EliPoolEnum::SlideEnterView:
            Load("template_elienv_slideenter");
            break;
        default:
            Load("template_elienv_slideexit");
            break;
    }
}

void StaticViewBase::ProcessViewCmd(const ViewCmd& pCmd) {
    if (pCmd.Cmd == ViewCmdType::ThroughSlide || pCmd.Cmd == ViewCmdType::ArrivedExit) {
        if (auto* skeleton = Go() ? Go()->GetInChildren<Engine::Skeleton>() : nullptr) {
            skeleton->Play("trigger");
        }
    }
}

GridView::GridView(EliminatePool& pPool, const EliPool& pKind) : StaticViewBase(pPool, pKind) {
    if (Go()) {
        mCombineView.emplace(*Go());
        mCombineView->SetSortingOrder(EliminateConst::GridScreenLayer);
        mMask = &mCombineView->Tile()->Owner().Add<Engine::SpriteMask>();
    }
}

void GridView::OnSpawn() {
    StaticViewBase::OnSpawn();
    mHighlight.Stop();
    if (mCombineView) {
        mMask->SetEnabled(false);
        mCombineView->Hide();
        mCombineView->Tile()->Color = glm::vec4(1);
    }
}

void GridView::SetBoardId(int pId) {
    if (!mCombineView) {
        return;
    }
    mMask->SetEnabled(true);
    if (pId == mCurViewId) {
        return;
    }
    mCurViewId = pId;
    const std::string end = pId == 999 ? "_g" : "";
    mCombineView->Load("sprite_elienv_grid" + end, pId == 2 ? "sprite_elienv_grid2_" : "sprite_elienv_grid_", end);
    mMask->Sprite = mCombineView->Tile()->Sprite;
}

void GridView::ProcessViewCmd(const ViewCmd& pCmd) {
    if (pCmd.Cmd == ViewCmdType::HighlightGrid) {
        mHighlight.Start(pCmd.Duration);
        mHighlightCurve = pCmd.AnimCurve && !pCmd.AnimCurve->Empty() ? pCmd.AnimCurve : &Cfg().Highlight;
    }
}

void GridView::OnEngineUpdate(float pDeltaTime) {
    if (mHighlight.IsRunning && mCombineView) {
        const float light = mHighlightCurve->Evaluate(mHighlight.Step(pDeltaTime), 1);
        mCombineView->Tile()->Color = {light, light, light, 1};
    }
}

}  // namespace Tolvar::Eliminate

/*
 * Draws things on the ground that stay in place: a basket, portals and grid tiles. Their
 * constructors load the pictures, OnSpawn clears what an earlier use left on portals and grids,
 * and OnInitCompleted shifts baskets and portals from their given position. Commands start an
 * animation; for portals and grids that is a timer, which OnEngineUpdate turns into scale,
 * position or colour through curves. Where a template or a part of it is absent, the methods skip
 * the work that needs it.
 */
#include "board/view/SurfaceViews.h"

#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/ParticleComps.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Sprite.h"
#include "resources/IResService.h"

using ZelFramework::Core::IResService;

namespace Tolvar::Eliminate {

// ---- Birds leave

BirdExit0View::BirdExit0View(EliminatePool& pPool, const EliPool& pKind) : StaticViewBase(pPool, pKind) {
    Load("template_elienv_birdexit0");
}

void BirdExit0View::OnInitCompleted(const Entity&) {
    // The shift is relative to the present position, so that must be set before, and a second call
    // would shift it again.
    SetPos(GetPos() - glm::vec3(0, 0.133f * EliSize(), 0));
}

void BirdExit0View::ProcessViewCmd(const ViewCmd& pCmd) {
    Engine::Skeleton* skeleton = Find<Engine::Skeleton>("skeletal");
    if (pCmd.Cmd == ViewCmdType::ArrivedExit && skeleton) {
        // The callback returns the skeleton to "idle" when the rebound is complete.
        skeleton->Play("rebound", {.OnComplete = InThisLife([skeleton] { skeleton->Play("idle", true); })});
    }
}

// ---- Portals

SlideView::SlideView(EliminatePool& pPool, const EliPool& pKind) : StaticViewBase(pPool, pKind) {
    const SlideConfig& cfg = Cfg().SlideCfg;
    // Picks the entry in the lists below. Entrance and exit share the sprite lists, so these need
    // at least four entries.
    const size_t look = IsEnter() ? 1 : 3;
    Load(cfg.TemplateName);
    mSkinRoot = Find("skinRoot");
    // Leaves before the effect is created, so mEffect stays null as well; the other methods check
    // for both.
    if (!mSkinRoot) {
        return;
    }
    // One template serves both kinds: the entrance is the exit turned over about the x axis.
    mSkinRoot->SetLocalAngles({IsEnter() ? 180 : 0, 0, 0});
    for (const auto& [name, sprites] :
         {std::pair("skinRoot/skin1", &cfg.FrontSpriteNameList), {"skinRoot/skin2", &cfg.BackSpriteNameList}}) {
        if (Engine::SceneObject* skin = Find(name)) {
            skin->Get<Engine::SpriteRenderer>()->Sprite = LoadSprite((*sprites)[look]);
        }
    }
    const std::string& effect = (IsEnter() ? cfg.EnterEffectNameList : cfg.ExitEffectNameList)[look];
    mEffect = IResService::Create(effect, Go());
    if (auto* particles = mEffect ? mEffect->Get<ParticleComp>() : nullptr) {
        constexpr int PropLayer = 200;
        particles->Init();
        particles->AddSortingOrder(PropLayer + 4);
    }
}

void SlideView::OnSpawn() {
    StaticViewBase::OnSpawn();
    // A passage that was cut short would otherwise leave the skin squeezed or lowered in the next
    // use.
    mPassing.Stop();
    if (mSkinRoot) {
        mSkinRoot->SetLocalScale(1);
        mSkinRoot->SetLocalPosition(glm::vec3(0));
    }
    if (auto* particles = mEffect ? mEffect->Get<ParticleComp>() : nullptr) {
        mEffect->SetLocalPosition(glm::vec3(0));
        particles->Play();
    }
}

void SlideView::OnInitCompleted(const Entity&) {
    // Moves both towards their grid: the entrance lies below its grid and goes up, the exit lies
    // above and goes down.
    SetPos(GetPos() + glm::vec3(0, (IsEnter() ? 0.117f : -0.117f) * EliSize(), 0));
}

void SlideView::ProcessViewCmd(const ViewCmd& pCmd) {
    if (pCmd.Cmd == ViewCmdType::ThroughSlide) {
        mPassing.Start(Cfg().SlideCfg.AnimTime);
    }
}

void SlideView::OnEngineUpdate(float pDeltaTime) {
    if (!mPassing.IsRunning || !mSkinRoot) {
        return;
    }
    const SlideConfig& cfg = Cfg().SlideCfg;
    const float time = mPassing.Step(pDeltaTime);
    // Positive curve values move it down. Dividing by EliScale gives a local distance: a curve
    // value of 0.5, a MoveYMaxDis of 0.2, a size of 1 and a scale of 2 give -0.05.
    const glm::vec3 dip(0, -cfg.MoveY_AnimCurve.Evaluate(time) * cfg.MoveYMaxDis * EliSize() / EliScale(), 0);
    mSkinRoot->SetLocalScale({cfg.ScaleX_AnimCurve.Evaluate(time, 1), cfg.ScaleY_AnimCurve.Evaluate(time, 1), 1});
    mSkinRoot->SetLocalPosition(dip);
    if (mEffect) {
        mEffect->SetLocalPosition(dip);
    }
}

// ---- Grids

GridView::GridView(EliminatePool& pPool, const EliPool& pKind) : StaticViewBase(pPool, pKind) {
    Load("template_elienv_grid");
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
        // SetBoard enables the mask again. The colour is reset because a highlight that was
        // stopped midway leaves its tint. mCurViewId stays, as the loaded sprites do.
        mMask->SetEnabled(false);
        mCombineView->Hide();
        mCombineView->Tile()->Color = glm::vec4(1);
    }
}

void GridView::SetBoard(int pId, const glm::vec4& pColor) {
    if (!mCombineView) {
        return;
    }
    // Colour and mask come before the early return, since OnSpawn has disabled the mask even if
    // the board's number is the same.
    mCombineView->SetColor(pColor);
    mMask->SetEnabled(true);
    if (pId == mCurViewId) {
        return;
    }
    mCurViewId = pId;
    // 1 and 2 share the tile "sprite_elienv_grid" and differ in the border's prefix; 999 takes
    // "sprite_elienv_grid_g" and the plain prefix with "_g" at the end.
    const std::string end = pId == 999 ? "_g" : "";
    mCombineView->Load("sprite_elienv_grid" + end, pId == 2 ? "sprite_elienv_grid2_" : "sprite_elienv_grid_", end);
    // The mask has to follow the tile's new sprite, or it would keep cutting by the old one.
    mMask->Sprite = mCombineView->Tile()->Sprite;
}

void GridView::ProcessViewCmd(const ViewCmd& pCmd) {
    if (pCmd.Cmd == ViewCmdType::HighlightGrid) {
        mHighlight.Start(pCmd.Duration);
        // An absent or empty curve is replaced by the configured one. Only the pointer is kept, so
        // the curve must live as long as the highlight runs.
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

/*
 * Shows a blind fitted to the cells it covers, with a cord and a paper that counts what is still
 * wanted. PersiennesView receives the commands and moves the slats, PaperView handles the sheets,
 * and RopeSimulator the cord; AddTo() steps them all. A change of hit points sets the number and
 * starts flapping, tearing and shaking. CellDestroy starts a chain: the paper comes off, its
 * callback calls Open(), the slats fold down, wait and gather, and Vanish() hides the blind. The
 * view's stay is fixed at the start of that chain, so OpenTime() must cover all its stages.
 */
#include "board/model/components/Cells.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/FrameAnimView.h"
#include "board/view/RopeSimulator.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "engine/render/Text.h"
#include "engine/scene/Templates.h"
#include "ids/SoundIds.h"

#include <array>
#include <cmath>

using Engine::Random;
using Engine::SceneObject;

namespace Tolvar::Eliminate {
namespace {

// Two slats fill one grid, which is why SetSize() makes twice as many slats as rows.
constexpr float SlatHeight = EliminateConst::GridSize / 2;

struct PersiennesLook : KindLook {
    // slats: they flap, fold down, and a moment later gather below the bar
    float HitAnimTime_Leaf = 0, HitAnimMinIntervalTime_Leaf = 0;
    float MoveDownAnimTime_Leaf = 0, MoveUpAnimDelayTime_Leaf = 0, MoveUpAnimTime_Leaf = 0;
    glm::vec2 MoveDownScale_Leaf = glm::vec2(1), MoveUpScale_Leaf = glm::vec2(1);
    Curve MoveDownAnimTimeScaleCurve_Leaf, MoveUpAnimTimeScaleCurve_Leaf, MoveUpAnimTimeMoveCurve_Leaf;

    // the cord, whose handle is pulled meanwhile: aside by up to x
    RopeConfig Rope;
    float MoveDownAnimTime_Rope = 0;
    glm::vec2 MoveDownOffsetPos_Rope = glm::vec2(0);
    Curve MoveDownTimeMoveCurve_Rope;

    // sheets that come off the paper, one after the other …
    float HitAnimTime_Paper = 0, HitAnimMinIntervalTime_Paper = 0;
    float HitAnimMaxTime_Paper = 0;      ///< after so long without a pause no more of them follow …
    float HitAnimMaxMarkTime_Paper = 0;  ///< … which is a pause
    float RandomRadius_Cell = 0;         ///< how far the piece on it slips
    // … which shakes …
    float HitShakeAnimTime_Paper = 0, HitShakeAnimMinIntervalTime_Paper = 0;
    glm::vec2 RandomRadiusRange = glm::vec2(1), RandomHeightRange = glm::vec2(0);
    Curve HitAnimMoveCurve_Paper;
    // … and in the end comes off
    float UpAndShakeAnimTime_Paper = 0, UpAndShakeAngleMultiple_Paper = 0, UpAndShakeHeight_Paper = 0;
    Curve UpAndShakeTimeAngleCurve_Paper, UpAndShakeTimeHeightCurve_Paper, UpAndShakeTimeAlphaCurve_Paper;
    LightSimulatorConfig LightSimulatorCfg;

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(HitAnimTime_Leaf, HitAnimMinIntervalTime_Leaf, MoveDownAnimTime_Leaf, MoveUpAnimDelayTime_Leaf,
                    MoveUpAnimTime_Leaf, MoveDownScale_Leaf, MoveUpScale_Leaf, MoveDownAnimTimeScaleCurve_Leaf,
                    MoveUpAnimTimeScaleCurve_Leaf, MoveUpAnimTimeMoveCurve_Leaf);
        LIST_FIELDS(Rope, MoveDownAnimTime_Rope, MoveDownOffsetPos_Rope, MoveDownTimeMoveCurve_Rope);
        LIST_FIELDS(HitAnimTime_Paper, HitAnimMinIntervalTime_Paper, HitAnimMaxTime_Paper, HitAnimMaxMarkTime_Paper,
                    RandomRadius_Cell, HitShakeAnimTime_Paper, HitShakeAnimMinIntervalTime_Paper, RandomRadiusRange,
                    RandomHeightRange, HitAnimMoveCurve_Paper, UpAndShakeAnimTime_Paper, UpAndShakeAngleMultiple_Paper,
                    UpAndShakeHeight_Paper, UpAndShakeTimeAngleCurve_Paper, UpAndShakeTimeHeightCurve_Paper,
                    UpAndShakeTimeAlphaCurve_Paper, LightSimulatorCfg);
        // PaperView::PlayHit() divides by the upper end of this range.
        pFields.Check(RandomRadiusRange.y > 0, "needs a RandomRadiusRange that ends above 0");
        // StepQueue() adds this interval until the delay is above 0, and with an interval of 0
        // that loop would not end.
        pFields.Check(HitAnimMinIntervalTime_Paper > 0, "needs a HitAnimMinIntervalTime_Paper above 0");
    }

    // Adds the stages that follow one another: 0.3 + 0.2 + 0.1 + 0.4 gives 1 second. The pull on
    // the cord is left out because it starts together with the folding.
    float OpenTime() const {
        return UpAndShakeAnimTime_Paper + MoveDownAnimTime_Leaf + MoveUpAnimDelayTime_Leaf + MoveUpAnimTime_Leaf;
    }
};

/// A block of sheets: what the blind still waits for, and how many of them.
class PaperView {
public:
    // Keeps references to settings, environment and node, so all three must outlive it. The named
    // children have to exist. The home positions are read from mCell and mShadow, so those members
    // must stay declared before them.
    PaperView(const PersiennesLook& pCfg, EcsEnv& pEnv, SceneObject& pNode, const FrameAnimView::Frames& pSheet)
        : mCfg(pCfg),
          mEnv(pEnv),
          mNode(pNode),
          mSheet(*pNode.Find("main")),
          mCell(*pNode.Find<Engine::SpriteRenderer>("main/cell")),
          mNumber(*pNode.Find<Engine::TextRenderer>("main/num")),
          mShadow(*pNode.Find<Engine::SpriteRenderer>("shadow")),
          mCellHome(mCell.Owner().LocalPosition()),
          mShadowHome(mShadow.Owner().LocalPosition()),
          mLight(pCfg.LightSimulatorCfg) {
        const SceneObject& sheet = *pNode.Find("sub");
        // Each slot gets its own copy of the "sub" sheet, so that several can be in the air
        // together.
        for (std::optional<FrameAnimView>& flying : mFlying) {
            flying.emplace(*Engine::Templates::Copy(sheet, &pNode)->Get<Engine::SpriteRenderer>(), pSheet);
        }
    }

    void OnSpawn() {
        mQueue = 0;
        mIsBurst = false;
        mIsAllowShake = true;
        mShake.Stop();
        mUpAndShake.Stop();
        for (std::optional<FrameAnimView>& flying : mFlying) {
            flying->Reset();
        }
        mNode.SetActive(true);
        // The last life may have ended faded out. Alpha has to be restored before Reset(), because
        // SetHeight() in there multiplies the shadow by it.
        SetAlpha(1);
        Reset();
    }

    void SetCell(std::shared_ptr<Engine::Sprite> pSprite) { mCell.Sprite = std::move(pSprite); }
    void SetCount(int pCount) {
        mNumber.SetText(std::to_string(pCount));
        mNumber.Owner().SetLocalScale(pCount < 100 ? 1 : 0.68f);  // clear of the picture beside it
    }

    void PlayHit() {
        mIsBurst = true;
        mPause = 0;
        // The first hit tears a sheet off at once, and further ones wait in the queue. Three quick
        // hits at an interval of 0.1 seconds tear at 0, 0.1 and 0.2. The queue is empty at 0.3, so
        // a hit before that still keeps the interval.
        if (mQueue++ == 0) {
            mDelay = mCfg.HitAnimMinIntervalTime_Paper;
            TearOff();
        }
        // Hits during the pause still tear off sheets but do not start the shake anew, which would
        // make the paper jump.
        if (mIsAllowShake) {
            mIsAllowShake = false;
            mShake.Start(mCfg.HitShakeAnimTime_Paper);
            mShakePause.Start(mCfg.HitShakeAnimMinIntervalTime_Paper);
            const glm::vec2 radius = mCfg.RandomRadiusRange;
            const float side = Random::Range(0, 2) ? 1.0f : -1.0f;
            mShakeWay = {side * Random::Range(radius.x, radius.y), Random::Range(radius.x, radius.y)};
            mShakeHeight = Random::Range(mCfg.RandomHeightRange.x, mCfg.RandomHeightRange.y);
            // It catches the light as it leans to that side.
            const glm::vec3 light = mCfg.LightSimulatorCfg.LightDir;
            // Scales the sideways light by the lean. For a radius of 2, a way of 1 gives (2 - 1) /
            // 4 = 0.25 of it, no lean gives half, and -2 gives all of it. It is worked out from
            // the settings each time, so changes do not pile up.
            mLight.ModifyLightDir({light.x * (radius.y - mShakeWay.x) / (2 * radius.y), light.y, light.z});
        }
    }

    void PlayUpAndShake(std::function<void()> pCompleted) {
        // The small shake moves height and position, too, so it is ended and the paper brought
        // home before the last animation takes over.
        mShake.Stop();
        Reset();
        mUpAndShake.Start(mCfg.UpAndShakeAnimTime_Paper);
        mCompleted = std::move(pCompleted);
    }

    void OnEngineUpdate(float pDeltaTime) {
        StepQueue(pDeltaTime);
        for (std::optional<FrameAnimView>& flying : mFlying) {
            flying->OnEngineUpdate(pDeltaTime);
        }
        if (mShake.IsRunning) {
            const float share = mCfg.HitAnimMoveCurve_Paper.Evaluate(mShake.Step(pDeltaTime));
            mNode.SetLocalPosition({mShakeWay * share, 0});
            SetHeight(mShakeHeight * share);
            // Brings the paper home exactly, whatever value the curve ends on.
            if (!mShake.IsRunning) {
                Reset();
            }
        }
        // IsOver() also moves the pause on, and it is called just while shaking is not allowed.
        mIsAllowShake = mIsAllowShake || mShakePause.IsOver(pDeltaTime);
        if (mUpAndShake.IsRunning) {
            const float time = mUpAndShake.Step(pDeltaTime);
            mNode.SetLocalAngles(
                {0, 0, mCfg.UpAndShakeTimeAngleCurve_Paper.Evaluate(time) * mCfg.UpAndShakeAngleMultiple_Paper});
            SetHeight(mCfg.UpAndShakeTimeHeightCurve_Paper.Evaluate(time) * mCfg.UpAndShakeHeight_Paper);
            SetAlpha(mCfg.UpAndShakeTimeAlphaCurve_Paper.Evaluate(time, 1));
            if (!mUpAndShake.IsRunning) {
                mNode.SetActive(false);
                // The callback is taken out of the member before it runs, so it runs once and may
                // safely be followed by a new one.
                std::exchange(mCompleted, {})();
            }
        }
    }

private:
    // Ends a burst of hits in one of two ways. After a long enough pause the waiting sheets still
    // come off. If the burst itself lasts too long, they are dropped: with a limit of 1 second and
    // a pause of 0.3, hits every 0.2 seconds never make a pause, so the queue is emptied after 1
    // second. The next hit then tears at once and begins a new burst.
    void StepQueue(float pDeltaTime) {
        if (mIsBurst) {
            mPause += pDeltaTime;
            mBurst += pDeltaTime;
            if (mPause >= mCfg.HitAnimMaxMarkTime_Paper || mBurst >= mCfg.HitAnimMaxTime_Paper) {
                mQueue = mPause >= mCfg.HitAnimMaxMarkTime_Paper ? mQueue : 0;
                mIsBurst = false;
                mBurst = 0;
            }
        }
        mDelay -= pDeltaTime;
        // Adding the interval instead of setting it keeps the rhythm over slow frames: with an
        // interval of 0.1, a delay of -0.15 takes two passes and ends at 0.05.
        for (; mQueue > 0 && mDelay <= 0; mDelay += mCfg.HitAnimMinIntervalTime_Paper) {
            // The first sheet was torn by PlayHit() itself, so the last count just waits out the
            // interval and tears nothing.
            if (--mQueue > 0) {
                TearOff();
            }
        }
    }

    void TearOff() {
        // The slots are used in turn, so the seventh sheet takes the first slot again. The
        // callback may hold a reference because the slots are never moved.
        std::optional<FrameAnimView>& sheet = mFlying[mNext++ % mFlying.size()];
        sheet->PlayFrameAnim(mCfg.HitAnimTime_Paper, [&sheet] { sheet->Reset(); });
        const float slip = mCfg.RandomRadius_Cell;
        const float x = Random::Range(-slip, slip), y = Random::Range(-slip, slip);
        // The slip is measured from the home position, so the picture does not wander off over
        // many hits.
        mCell.Owner().SetLocalPosition(mCellHome + glm::vec3(x, y, 0));
        mEnv.AudioApi->PlaySound(Sound::PersiennesTag);
    }

    void Reset() {
        mNode.SetLocalPosition(glm::vec3(0));
        mNode.SetLocalAngles(glm::vec3(0));
        mCell.Owner().SetLocalPosition(mCellHome);
        SetHeight(0);
    }
    // Shows height by the size of the sheet and by size, offset and strength of the shadow. Calls
    // set the full state, so they can come in any order of heights.
    void SetHeight(float pHeight) {
        const LightSimulator light = LightSimulator::Calculate(mLight, pHeight);
        mSheet.SetLocalScale(light.SkinScale / LightSimulator::CellSkinScale);
        mShadow.Owner().SetLocalScale(light.ShadowScale / LightSimulator::CellSkinScale);
        mShadow.Owner().SetLocalPosition(mShadowHome + light.ShadowOffset);
        mShadow.Color.a = light.ShadowAlpha * mAlpha;
    }
    // Leaves the shadow alone, which takes up the new alpha at the next SetHeight().
    void SetAlpha(float pAlpha) {
        mAlpha = pAlpha;
        mSheet.Get<Engine::SpriteRenderer>()->Color.a = mCell.Color.a = mNumber.Color.a = pAlpha;
    }

    const PersiennesLook& mCfg;
    EcsEnv& mEnv;
    SceneObject& mNode;
    SceneObject& mSheet;
    Engine::SpriteRenderer& mCell;
    Engine::TextRenderer& mNumber;
    Engine::SpriteRenderer& mShadow;
    const glm::vec3 mCellHome, mShadowHome;
    // A copy, because each shake turns its light, while the settings are shared and must stay as
    // they are.
    LightSimulatorConfig mLight;
    float mAlpha = 1;

    std::array<std::optional<FrameAnimView>, 6> mFlying;  // more never fly at once
    size_t mNext = 0;
    int mQueue = 0;  // sheets that are still to come off, with the last one
    float mDelay = 0;
    bool mIsBurst = false;
    float mBurst = 0, mPause = 0;  // since the first hit, and the last one

    bool mIsAllowShake = true;
    ViewTimer mShake, mShakePause, mUpAndShake;
    glm::vec2 mShakeWay = glm::vec2(0);
    float mShakeHeight = 0;
    std::function<void()> mCompleted;
};

/// A blind of any size, two slats to a row of grids, with a cord and a paper on it. It rolls up when it has all that it
/// waits for.
class PersiennesView final : public BigCellViewBase {
public:
    PersiennesView(EliminatePool& pPool, const EliPool& pKind) : BigCellViewBase(pPool, pKind) {
        mSkinScale = 1;
        // Without Go() the paper and the cord are never made, so the methods that use them must
        // ask for Go() first.
        if (!Go()) {
            return;
        }
        mBlind = Find("node1");
        mTop = Find<Engine::SpriteRenderer>("node1/top");
        mShadow = Find<Engine::SpriteRenderer>("node1/shadow");
        mPaper.emplace(Look<PersiennesLook>(), Env(), *Find("node1/paper/sheets"), Frames("sheet", 8));
        mRope.emplace(Look<PersiennesLook>().Rope, *Find("node1/rope"), *LoadSprite("sprite_elicell_persiennes_cord"));
        mFlap = Frames("slat", 4);
        // Appends the way back, so the frames run 0 1 2 3 2 1 0 and a flap ends as it began. The
        // list must be complete before SetSize() hands it to the slats.
        for (const size_t back : {2, 1, 0}) {
            mFlap.push_back(mFlap[back]);
        }
    }

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        // A reused view must not go on with the opening of its last life.
        mFold.Stop();
        mRollUp.Stop();
        mPull.Stop();
    }

    void OnInitCompleted(const Entity& pEntity) override {
        if (!Go()) {
            return;
        }
        const auto& grids = pEntity.Get<BigCell>().GPosLst;
        // The size is taken from the outermost cells, so the list must not be empty. Rows 2 to 4
        // make 3 rows.
        const auto [left, right] = std::ranges::minmax(grids, {}, &GridPosition::Column);
        const auto [bottom, top] = std::ranges::minmax(grids, {}, &GridPosition::Row);
        SetSize(top.Row - bottom.Row + 1, right.Column - left.Column + 1);
        const auto& collector = pEntity.Get<CollectorData>();
        mPaper->OnSpawn();
        mPaper->SetCell(LoadSprite(Env().Config->GetCell(collector.CellId).SpriteName));
        mPaper->SetCount(collector.RemainCount);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        // These two commands are handled here alone; the base sees them just when there is no
        // Go().
        if (!Go() || (pCmd.Cmd != ViewCmdType::OnHpChanged && pCmd.Cmd != ViewCmdType::CellDestroy)) {
            BigCellViewBase::ProcessViewCmd(pCmd);
        } else if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            mPaper->SetCount(pCmd.CurHp);
            mPaper->PlayHit();
            mRope->PlayHitAnim();
            // The slats flap at most once per interval, while the paper and the cord take each
            // hit.
            if (!mFlapPause.IsRunning) {
                mFlapPause.Start(Look<PersiennesLook>().HitAnimMinIntervalTime_Leaf);
                for (Slat& slat : Slats()) {
                    slat.Flap.PlayFrameAnim(Look<PersiennesLook>().HitAnimTime_Leaf);
                }
                PlaySound(Sound::PersiennesLeaf);
            }
        } else {
            mPaper->SetCount(0);
            mPaper->PlayUpAndShake([this] { Open(); });
            // Asked for now, because Open() comes only after the paper is gone. The 0.1 seconds
            // are a margin for the last frame.
            StayFor(Look<PersiennesLook>().OpenTime() + 0.1f);
        }
    }

protected:
    void AddTo(SkinPose&, float pDeltaTime) override {
        if (!Go()) {
            return;
        }
        StepOpening(pDeltaTime);
        // Called for its effect: it moves the pause on, without which IsRunning would stay true
        // and the slats would flap once only.
        mFlapPause.IsOver(pDeltaTime);
        for (Slat& slat : Slats()) {
            slat.Flap.OnEngineUpdate(pDeltaTime);
        }
        mPaper->OnEngineUpdate(pDeltaTime);
        mRope->OnEngineUpdate();
    }

private:
    struct Slat {
        Engine::SpriteRenderer& Skin;
        FrameAnimView Flap;
    };
    // The slats in use. Those beyond mCount are left from a larger blind and must not be moved or
    // stepped.
    std::span<Slat> Slats() { return {mSlats.data(), mCount}; }

    static FrameAnimView::Frames Frames(const std::string& pName, int pCount) {
        FrameAnimView::Frames frames;
        for (int i = 0; i < pCount; ++i) {
            frames.push_back(LoadSprite("sprite_elicell_persiennes_" + pName + std::to_string(i)));
        }
        return frames;
    }

    void SetSize(int pRows, int pColumns) {
        const float width = EliminateConst::GridSize * static_cast<float>(pColumns),
                    height = EliminateConst::GridSize * static_cast<float>(pRows);
        mColumns = pColumns;
        mCount = static_cast<size_t>(2 * pRows);
        UseSkin(nullptr);
        // Slats are added but never removed. A smaller blind switches the surplus off below, and a
        // later large one uses it again.
        while (mSlats.size() < mCount) {
            auto& skin = *Engine::Templates::Copy(*Find("node1/leaf"), mBlind)->Get<Engine::SpriteRenderer>();
            skin.Window = mTop->Window;
            mSlats.push_back({skin, {skin, mFlap}});
        }
        for (size_t i = 0; i < mSlats.size(); ++i) {
            Slat& slat = mSlats[i];
            slat.Skin.Owner().SetActive(i < mCount);
            // Of 6 slats the lowest gets order -5 and the topmost 0. The shadow gets -6 and so
            // lies behind them all.
            slat.Skin.Order = static_cast<int>(i) - static_cast<int>(mCount) + 1;  // upper ones lie above
            slat.Skin.Size.x = width;
            slat.Flap.Reset();
            slat.Flap.SetSkin(0);
        }
        PlaceSlats(glm::vec2(1), 1);
        mShadow->Order = -static_cast<int>(mCount);
        mShadow->Visible = true;
        mShadow->Size = glm::vec2(width, height) + 0.4f;
        mTop->Size.x = width + 0.16f;
        mTop->Owner().SetLocalPosition({0, height / 2 - 0.2f, 0});
        // In a single column the paper is made smaller to fit the narrow blind.
        Find("node1/paper")->SetLocalScale(pColumns > 1 ? 1 : 0.7f);
        Find("node1/rope")->SetLocalPosition({0.39f * width, height / 2 - 0.3f, 0});
        // The cord grows with the blind: 6 slats give 11.25, rounded to 11.
        mRope->Init(static_cast<int>(std::nearbyint(1.875f * static_cast<float>(mCount))));
        UseSkin(mBlind);
        ResetScreenLayer();
    }

    /// They hang from the bar; pSpread is how far apart they are.
    void PlaceSlats(const glm::vec2& pScale, float pSpread) {
        auto above = static_cast<float>(mCount);
        const float bar = above / 2 * SlatHeight;
        for (Slat& slat : Slats()) {
            --above;
            // Places are measured down from the bar to the middle of a slat. With 4 slats at full
            // size the bar is at 2 slat heights, the lowest slat at 2 - 3.5 = -1.5 and the topmost
            // at 2 - 0.5 = 1.5. A spread of 0 puts all of them in one place right below the bar.
            slat.Skin.Owner().SetLocalPosition({0, bar - SlatHeight * (pSpread * above + pScale.y / 2), 0});
            slat.Skin.Owner().SetLocalScale({pScale, 1});
        }
    }

    void Open() {
        const auto& look = Look<PersiennesLook>();
        mShadow->Visible = false;
        mFold.Start(look.MoveDownAnimTime_Leaf);
        mPull.Start(look.MoveDownAnimTime_Rope);
        const float aside = look.MoveDownOffsetPos_Rope.x;
        // The pull starts from where the handle hangs at this moment, as the cord may still be
        // swinging from a hit.
        mPullBegin = mRope->GetHandlerPos();
        mPullWay = {Random::Range(-aside, aside), look.MoveDownOffsetPos_Rope.y};
        PlaySound(Sound::PersiennesDestroy);
    }

    void StepOpening(float pDeltaTime) {
        const auto& look = Look<PersiennesLook>();
        if (mPull.IsRunning) {
            mRope->SetHandlerPos(mPullBegin +
                                 mPullWay * look.MoveDownTimeMoveCurve_Rope.Evaluate(mPull.Step(pDeltaTime)));
        }
        if (mFold.IsRunning) {
            const float share = look.MoveDownAnimTimeScaleCurve_Leaf.Evaluate(mFold.Step(pDeltaTime));
            const glm::vec2 scale = glm::mix(glm::vec2(1), look.MoveDownScale_Leaf, share);
            // The spread equals the height of a slat, so the slats stay edge to edge while they
            // are folded.
            PlaceSlats(scale, scale.y);
            if (!mFold.IsRunning) {
                mRollUp.Start(look.MoveUpAnimTime_Leaf);
                // A negative start serves as the delay; the max() below holds the slats still
                // until it reaches 0.
                mRollUp.Current = -look.MoveUpAnimDelayTime_Leaf;
            }
        } else if (mRollUp.IsRunning) {
            const float time = std::max(mRollUp.Step(pDeltaTime), 0.0f);
            const float gathered = look.MoveUpAnimTimeMoveCurve_Leaf.Evaluate(time);
            PlaceSlats(glm::mix(look.MoveDownScale_Leaf, look.MoveUpScale_Leaf,
                                look.MoveUpAnimTimeScaleCurve_Leaf.Evaluate(time)),
                       look.MoveDownScale_Leaf.y * (1 - gathered));
            if (!mRollUp.IsRunning) {
                Vanish();
            }
        }
    }

    void Vanish() {
        for (int column = 0; column < mColumns; ++column) {
            // Centres the columns on the bar: 3 columns give -1, 0 and 1, and 2 give -0.5 and 0.5.
            const float x = static_cast<float>(column) - static_cast<float>(mColumns - 1) / 2;
            const glm::vec3 place = mTop->Owner().Position() + glm::vec3(x * EliSize(), 0, 0);
            mPool.PlayEffect(EliPoolEnum::PersiennesTopDestroyEffectView, place);
            mPool.PlayEffect(EliPoolEnum::PersiennesLeafDestroyEffectView, place);
        }
        SetActive(false);
    }

    SceneObject* mBlind = nullptr;
    Engine::SpriteRenderer* mTop = nullptr;
    Engine::SpriteRenderer* mShadow = nullptr;
    std::optional<PaperView> mPaper;
    std::optional<RopeSimulator> mRope;
    FrameAnimView::Frames mFlap;
    std::vector<Slat> mSlats;  // from below; some may be left over from a larger blind
    size_t mCount = 0;
    int mColumns = 0;
    ViewTimer mFlapPause, mFold, mRollUp, mPull;
    glm::vec2 mPullBegin = glm::vec2(0), mPullWay = glm::vec2(0);
};

}  // namespace

// Sounds stays empty because the view and its paper play their own.
const KindView PersiennesKindView = {.Create = Make<PersiennesView>, .Look = Make<PersiennesLook>};

}  // namespace Tolvar::Eliminate

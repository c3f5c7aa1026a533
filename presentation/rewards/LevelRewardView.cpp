/*
 * Shows the rewards of a level: a main one, a row of sub rewards, and tags that fly onto them for
 * multipliers. Init builds the items, then PlayShowAnim starts Show, which runs the parts side by
 * side and closes with Cheer and End. SkipAnim stops that routine and sets the final state
 * directly. mShowing tells whether a show runs, and End reports through mCompleted exactly once.
 * Items and sub rewards share their index throughout.
 */
#include "presentation/rewards/LevelRewardView.h"

#include "board/rules/BezierCurveUtil.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/Tween.h"
#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "presentation/rewards/Parts.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "resources/IResService.h"
#include "ui/Feedback.h"
#include "ui/widgets/MaterialManager.h"

#include <algorithm>
#include <cmath>

using Engine::SceneObject;
using Engine::Task;
using Engine::Tweens;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {
namespace {

// Gives null for an empty template or a missing parent, so optional parts can be left out of the
// settings; callers test the result.
SceneObject* Spawn(const std::string& pTemplate, SceneObject* pParent) {
    return pTemplate.empty() || !pParent ? nullptr
                                         : ZelDriver::GlobalResSvc->Instantiate(pTemplate, {.Parent = pParent});
}

Task<> After(float pDelay, std::function<void()> pAction) {
    co_await Engine::Seconds(pDelay);
    pAction();
}

}  // namespace

// ---- One thing of the reward

LevelRewardItemView::LevelRewardItemView(const std::string& pTemplate, const std::string& pLight, SceneObject& pParent,
                                         const LevelRewardItemConfig& pConfig, int pLevelType)
    : mCfg(pConfig),
      mLevelType(pLevelType),
      mRoot(Spawn(pTemplate, &pParent)),
      mIcon(mRoot ? mRoot->Find<Engine::Picture>("icon") : nullptr),
      mCnt(mRoot ? mRoot->Find<Engine::Label>("cnt") : nullptr) {
    mEffectGo = mRoot ? mRoot->Find("Tra_LightEffectNode") : nullptr;
    if (mEffectGo) {
        // The light is made once and its node hidden; SetLight later just switches the node.
        Spawn(pLight, mEffectGo);
        mEffectGo->SetActive(false);
    }
    if (mIcon) {
        mIcon->Sprite = nullptr;
    }
    SetTextMat(mCfg.LevelTypeTextMatConfig);
    // The item stays invisible until Show or SkipAnim raises the alpha.
    SetAlpha(0);
}

LevelRewardItemView::~LevelRewardItemView() {
    if (mRoot) {
        mRoot->Destroy();
    }
}

void LevelRewardItemView::SetIcon(const std::string& pSprite) const {
    if (mIcon) {
        mIcon->Sprite = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pSprite);
        mIcon->Owner().AddRect().SetSizeDelta(mCfg.IconSize);
    }
}

void LevelRewardItemView::SetSkeletal(const std::string& pTemplate) {
    // Just the first successful call makes the skeleton, so SkipAnim may ask again after Show has
    // already done so.
    if (!mSkeletal && mRoot) {
        const SceneObject* skeletal = Spawn(pTemplate, mRoot->Find("skeletal_root"));
        mSkeletal = skeletal ? skeletal->Get<Engine::Skeleton>() : nullptr;
    }
}

void LevelRewardItemView::PlaySkeletalAnim(const std::string& pAnim, const std::string& pThen,
                                           std::function<void()> pCompleted) const {
    // Captures copies and not the item, because the animation can end long after this call
    // returns.
    const auto completed = [skeletal = mSkeletal, pThen, pCompleted] {
        if (!pThen.empty() && skeletal) {
            skeletal->Play(pThen, true);
        }
        Engine::Call(pCompleted);
    };
    // With no skeleton, or an animation that does not start, completion runs at once. DoHide
    // counts on this to get its callback in each case.
    if (!mSkeletal || !mSkeletal->Play(pAnim, {.ResetPose = true, .OnComplete = completed})) {
        completed();
    }
}

void LevelRewardItemView::HideCount() const {
    if (mCnt) {
        mCnt->Owner().SetActive(false);
    }
}

void LevelRewardItemView::SetLight(bool pShines) const {
    if (mEffectGo) {
        mEffectGo->SetActive(pShines);
    }
}

void LevelRewardItemView::SetTextMat(const std::vector<std::string>& pByLevelType) const {
    // Level types count from 1, so type 2 takes entry 1. Type 0 becomes a huge index, fails the
    // range test and leaves the text as it is.
    const auto index = static_cast<size_t>(mLevelType - 1);
    if (mCnt && index < pByLevelType.size()) {
        MaterialManager::Text().SwitchMaterial(*mCnt, pByLevelType[index]);
    }
}

// Scales the icon and the number but not the root, whose scale belongs to the layout set in Init.
void LevelRewardItemView::SetScale(float pScale) const {
    for (SceneObject* part : {mIcon ? &mIcon->Owner() : nullptr, mCnt ? &mCnt->Owner() : nullptr}) {
        if (part) {
            part->SetLocalScale(pScale);
        }
    }
}

void LevelRewardItemView::SetAlpha(float pAlpha) const {
    if (mIcon) {
        // An icon without a sprite stays transparent whatever alpha is asked for. Set the sprite
        // first, or the alpha has to be set again.
        mIcon->Color = {1, 1, 1, mIcon->Sprite ? pAlpha : 0};
    }
    if (mCnt) {
        mCnt->Color = {1, 1, 1, pAlpha};
    }
}

// After the first delay, the fade, the light and the change of text material run side by side,
// each with its own time. The task ends with the slowest of them.
Task<> LevelRewardItemView::Show(bool pIsHinted) {
    const auto step = [this](float pShare) {
        SetScale(mCfg.ScaleCurve_Show.Evaluate(pShare, 1));
        SetAlpha(mCfg.AlphaCurve_Show.Evaluate(pShare, 1));
    };
    // A negative DelayPlayEffectTime means no light at all.
    const auto shine = [this] { SetLight(mCfg.DelayPlayEffectTime >= 0); };
    const auto changeText = [this, pIsHinted] {
        if (pIsHinted) {
            SetTextMat(mCfg.LevelTypeTextBeHitMatConfig);
        }
    };
    co_await Engine::Seconds(mCfg.Delay_Show);
    std::vector<Task<>> parts;
    parts.push_back(Engine::Over(mCfg.Duration_Show, step));
    parts.push_back(After(mCfg.DelayPlayEffectTime, shine));
    parts.push_back(After(mCfg.DelayChangeTextMatTime, changeText));
    co_await Engine::WhenAll(std::move(parts));
}

Task<> LevelRewardItemView::BeHit() {
    const auto step = [this](float pShare) {
        SetScale(mCfg.ScaleCurve_BeHit.Evaluate(pShare, 1));
        SetAlpha(mCfg.AlphaCurve_BeHit.Evaluate(pShare, 1));
    };
    co_await Engine::Seconds(mCfg.Delay_BeHit);
    co_await Engine::Over(mCfg.Duration_BeHit, step);
}

Task<> LevelRewardItemView::PlayFrameAnim(std::vector<std::string> pSprites, int pFrameCount) {
    // An empty list must leave here: FrameAnim would refuse to play and the loop below would wait
    // forever.
    if (!mIcon || pSprites.empty()) {
        co_return;
    }
    // FrameAnim starts its own changes with the second picture, so the first is set here, before
    // the list is moved away.
    SetIcon(pSprites.front());
    FrameAnim frames(*mIcon, std::move(pSprites), pFrameCount);
    bool isOver = false;
    frames.OnCompletedEvent.Add([&](FrameAnim&) { isOver = true; });
    frames.Play();
    while (!isOver) {
        co_await Engine::NextFrame();
        frames.OnEngineUpdate();
    }
}

Task<> LevelRewardItemView::Count(int pTo, int pSound) {
    const auto step = [this, pTo](float pShare) {
        // The last step ignores the curve, so the text ends on pTo exactly even if the curve does
        // not end at 1. Before that, 250 at a share of 0.5 reads 125.
        const float share = pShare < 1 ? mCfg.CountTextCurve.Evaluate(pShare, pShare) : 1;
        if (mCnt) {
            mCnt->SetText(std::to_string(std::lrint(static_cast<double>(pTo) * share)));
        }
    };
    co_await Engine::Seconds(mCfg.Delay_CountTextAnim);
    // A sound of 0 means silence, which the main reward uses.
    if (pSound > 0) {
        Feedback::Get().PlaySound(pSound);
    }
    co_await Engine::Over(mCfg.Duration_CountTextAnim, step);
}

void LevelRewardItemView::SkipAnim(int pCount, bool pIsHinted) const {
    // Sets what Show, BeHit and Count would leave behind, taking the scale from the end of the
    // show curve.
    SetScale(mCfg.ScaleCurve_Show.Evaluate(1, 1));
    SetAlpha(1);
    if (pIsHinted) {
        SetTextMat(mCfg.LevelTypeTextBeHitMatConfig);
    }
    SetLight(mCfg.DelayPlayEffectTime >= 0);
    if (mCnt) {
        mCnt->SetText(std::to_string(pCount));
    }
}

// ---- The window

void LevelRewardView::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(MainRewardItemTemplateAddress, SubRewardItemTemplateAddress, RewardItemTagTemplateAddress, RectMain,
                RectSub, MainReward, MainRewardInTopLevels, MainRewardConfig, LayoutConfigs, SubRewardConfigs,
                CoinSkeletalTemplatePath, CoinSkeletalLv1CountThreshold, CoinSkeletalLv2CountThreshold,
                MainRewardItemEffectDelayHideTime, Guest, CheerTemplateAddress);
    // SubConfig and Init fall back on the last entry of these lists, so neither may be empty.
    pFields.Check(!LayoutConfigs.empty() && !SubRewardConfigs.empty(), "needs a layout and settings for sub rewards");
}

const LevelRewardItemConfig& LevelRewardView::SubConfig(size_t pIndex) const {
    // Items beyond the list share its last entry: with 3 settings, the item at index 5 uses index
    // 2.
    return SubRewardConfigs[std::min(pIndex, SubRewardConfigs.size() - 1)];
}

void LevelRewardView::PlayCoinPile(size_t pIndex, const char* pAnim, const char* pThen) const {
    const int count = mRewards.Items[pIndex].Count;
    // With thresholds of 100 and 500, a count of 100 is lv1_, 500 is lv2_ and 501 is lv3_. The
    // size goes by Count, while the text counts to FinalCount.
    const std::string size = count <= CoinSkeletalLv1CountThreshold  ? "lv1_"
                             : count > CoinSkeletalLv2CountThreshold ? "lv3_"
                                                                     : "lv2_";
    mSubRewards[pIndex]->PlaySkeletalAnim(size + pAnim, pThen ? size + pThen : "");
}

void LevelRewardView::Init(LevelRewards pRewards) {
    // Has to come before mRewards changes: a show still running reads the old items by index.
    Clear();
    mRewards = std::move(pRewards);
    mMainReward = std::make_unique<LevelRewardItemView>(MainRewardItemTemplateAddress, Main().LightTemplatePath,
                                                        *RectMain, MainRewardConfig, mRewards.LevelType);
    const size_t count = mRewards.Items.size();
    const LayoutConfig& layout = LayoutConfigs[std::min(count, LayoutConfigs.size()) - 1];
    for (size_t i = 0; i < count; ++i) {
        auto& item = *mSubRewards.emplace_back(std::make_unique<LevelRewardItemView>(
            SubRewardItemTemplateAddress, MainReward.LightTemplatePath, *RectSub, SubConfig(i), mRewards.LevelType));
        if (item.Root()) {
            // Centres the row: at a distance of 100, three items stand at -100, 0 and 100, and two
            // at -50 and 50.
            const float fromMiddle = static_cast<float>(i) - static_cast<float>(count - 1) * 0.5f;
            item.Root()->AddRect().SetAnchoredPosition({layout.IntervalDistance * fromMiddle, 0});
            item.Root()->SetLocalScale(layout.Scale);
        }
        // Coins get no icon; a skeletal pile is made for them in Show or SkipAnim.
        if (mRewards.Items[i].ItemId != LevelRewards::CoinItemId) {
            item.SetIcon(mRewards.Items[i].Icon);
        }
    }
}

void LevelRewardView::PlayShowAnim(int pMainRewardCount, std::function<void(bool)> pCompleted) {
    // Kept for SkipAnim, which has to show the final number without the routine. Init must have
    // run, since Show uses the main reward unchecked.
    mMainRewardCount = pMainRewardCount;
    mCompleted = std::move(pCompleted);
    mShowing = StartRoutine(Show(pMainRewardCount));
}

Task<> LevelRewardView::Show(int pMainRewardCount) {
    mMainReward->SetSkeletal(Main().SkeletalTemplatePath);
    mMainReward->PlaySkeletalAnim(Main().AppearAnimName, Main().IdleAnimName);
    std::vector<Task<>> parts;
    parts.push_back(mMainReward->Show(false));
    parts.push_back(mMainReward->Count(pMainRewardCount, 0));
    parts.push_back(mMainReward->PlayFrameAnim(Main().SpriteAddressList, Main().FrameCount));
    for (size_t i = 0; i < mSubRewards.size(); ++i) {
        const LevelReward& reward = mRewards.Items[i];
        // An item with multipliers counts as hinted and changes its text material on the way.
        parts.push_back(mSubRewards[i]->Show(!reward.Multipliers.empty()));
        parts.push_back(mSubRewards[i]->Count(reward.FinalCount(), reward.AddUpAudioId));
        if (reward.ItemId == LevelRewards::CoinItemId) {
            // Takes the index by value, as the action runs after this turn of the loop is over.
            const auto appear = [this, i] {
                mSubRewards[i]->SetSkeletal(CoinSkeletalTemplatePath);
                PlayCoinPile(i, "appear", "idle");
            };
            // Uses the delay of the item's own Show, so the pile appears as the item does.
            parts.push_back(After(SubConfig(i).Delay_Show, appear));
        }
        // Tags need both a multiplier and a setting; multipliers beyond the settings get no tag.
        for (size_t tag = 0; tag < std::min(reward.Multipliers.size(), SubConfig(i).TagConfigs.size()); ++tag) {
            parts.push_back(FlyTag(i, tag));
        }
    }
    co_await Engine::WhenAll(std::move(parts));
    // Cheers before End, so a callback that clears the window finds the effect already there to
    // release.
    Cheer();
    End(false);
}

void LevelRewardView::Cheer() {
    if (Guest) {
        Guest->SetActive(true);
    }
    const auto* canvas = Owner().GetInParents<Engine::Canvas>();
    // Lies one order above the canvas around it: on a canvas of order 10 it adds 11.
    mCheer = UIEffectPool::Spawn(CheerTemplateAddress, nullptr, {.AddOrder = canvas ? canvas->Order + 1 : 0});
    if (mCheer) {
        mCheer->SetPosition(Owner().Position());
    }
}

Task<> LevelRewardView::FlyTag(size_t pIndex, size_t pTag) {
    LevelRewardItemView& item = *mSubRewards[pIndex];
    const LevelRewardItemTagConfig& config = SubConfig(pIndex).TagConfigs[pTag];
    const Engine::Handle<SceneObject> tag = Spawn(RewardItemTagTemplateAddress, item.Root());
    if (!tag) {
        co_return;
    }
    // Noted here so that End can destroy the tag even when the routine was stopped halfway.
    mTags.push_back(tag);
    auto& group = tag->GetOrAdd<Engine::CanvasGroup>();
    // Hides the tag during its delay; the first step gives it its alpha.
    group.Alpha = 0;
    if (auto* text = tag->Find<Engine::Label>("txt")) {
        text->SetText(LevelReward::TextOf(mRewards.Items[pIndex].Multipliers[pTag]));
    }
    // Capturing by reference is sound here, since the locals live in the coroutine until Over has
    // finished.
    const auto step = [&](float pShare) {
        const float way = config.MoveCurve.Evaluate(pShare, pShare);
        tag->AddRect().SetAnchoredPosition(
            BezierCurveUtil::GetBezier2Pos(way, config.BeginPosOffset, config.CtrlPosOffset, config.EndPosOffset));
        tag->SetLocalScale(config.ScaleCurve.Evaluate(pShare, 1));
        group.Alpha = config.AlphaCurve.Evaluate(pShare, 1);
    };
    co_await Engine::Seconds(config.Delay);
    co_await Engine::Over(config.Duration, step);
    // The item reacts once the tag has landed. The tag itself stays until End.
    co_await item.BeHit();
}

void LevelRewardView::SkipAnim() {
    if (!mShowing) {
        return;
    }
    // Stops the routine first, or its steps would write over the final state set below.
    StopRoutine(mShowing);
    mMainReward->SetSkeletal(Main().SkeletalTemplatePath);
    // Naming the idle animation twice plays it once and then loops it.
    mMainReward->PlaySkeletalAnim(Main().IdleAnimName, Main().IdleAnimName);
    if (!Main().SpriteAddressList.empty()) {
        // Has to come before the item's SkipAnim, whose SetAlpha keeps an icon without a sprite
        // transparent.
        mMainReward->SetIcon(Main().SpriteAddressList.back());
    }
    mMainReward->SkipAnim(mMainRewardCount, false);
    for (size_t i = 0; i < mSubRewards.size(); ++i) {
        const LevelReward& reward = mRewards.Items[i];
        mSubRewards[i]->SkipAnim(reward.FinalCount(), !reward.Multipliers.empty());
        if (reward.ItemId == LevelRewards::CoinItemId) {
            // Makes the pile if the show was stopped before its turn, and does nothing if it is
            // there.
            mSubRewards[i]->SetSkeletal(CoinSkeletalTemplatePath);
            PlayCoinPile(i, "idle", "idle");
        }
    }
    Cheer();
    End(true);
}

void LevelRewardView::End(bool pSkipped) {
    // Cleared before the callback, so a SkipAnim or Clear called from there does not end the show
    // again.
    mShowing = 0;
    for (SceneObject* tag : std::exchange(mTags, {})) {
        if (tag) {
            tag->Destroy();
        }
    }
    // Taken out of the member before the call, so it is told once and may set up another show.
    if (const auto completed = std::exchange(mCompleted, nullptr)) {
        completed(pSkipped);
    }
}

void LevelRewardView::DoHide(std::function<void()> pCompleted) {
    // Before Init or after Clear there is nothing to hide, so the caller is told at once.
    if (!mMainReward) {
        pCompleted();
        return;
    }
    mMainReward->HideCount();
    const auto hideLight = [this] {
        // Checks again because Clear may have removed the main reward during the delay.
        if (mMainReward) {
            mMainReward->SetLight(false);
        }
    };
    StartRoutine(After(MainRewardItemEffectDelayHideTime, hideLight));
    for (size_t i = 0; i < mSubRewards.size(); ++i) {
        mSubRewards[i]->HideCount();
        if (mRewards.Items[i].ItemId == LevelRewards::CoinItemId) {
            // No animation follows, so the pile does not go back to idle.
            PlayCoinPile(i, "disappear", nullptr);
        }
    }
    if (auto* group = Owner().Get<Engine::CanvasGroup>()) {
        // Fades from the present alpha within a quarter of a second. Completion does not wait for
        // this; it follows the main reward's animation.
        Tweens::Value<float>(group->Alpha, 0, 0.25f, [group](const float& pAlpha) {
            group->Alpha = pAlpha;
        }).SetTarget(&Owner());
    }
    mMainReward->PlaySkeletalAnim(Main().DisappearAnimName, "", std::move(pCompleted));
}

glm::vec3 LevelRewardView::GetMainRewardPosition() const {
    return mMainReward && mMainReward->Root() ? mMainReward->Root()->Position() : glm::vec3(0);
}

glm::vec3 LevelRewardView::GetGoldRewardPosition() const {
    const auto coins = std::ranges::find(mRewards.Items, LevelRewards::CoinItemId, &LevelReward::ItemId);
    const auto index = static_cast<size_t>(coins - mRewards.Items.begin());
    // Without coins the index equals the number of items and fails the test, which gives the zero
    // vector. After Clear it fails as well, because the sub rewards are gone.
    return index < mSubRewards.size() && mSubRewards[index]->Root() ? mSubRewards[index]->Root()->Position()
                                                                    : glm::vec3(0);
}

void LevelRewardView::Clear() {
    // A running show is stopped and reported as skipped before the items go, because its parts
    // still hold references to them.
    if (mShowing) {
        StopRoutine(mShowing);
        End(true);
    }
    mMainReward = nullptr;
    mSubRewards.clear();
    if (Guest) {
        Guest->SetActive(false);
    }
    ZelDriver::GlobalResSvc->ReleaseInstance(mCheer);
    mCheer = nullptr;
}

}  // namespace Tolvar::Eliminate

#pragma once

#include "ids/Layers.h"
#include "presentation/rewards/RewardFloatingTextAnim.h"

namespace Tolvar::Eliminate {

/// What all flights of rewards have in common: some things appear around a place and fly from there to a target, one
/// after the other. How they do that is in the settings of their type.
class RewardFlyAnimBase : public IRewardAnim {
public:
    /// A sprite that is given here counts for all later flights of the type, too.
    RewardFlyAnimBase(RewardFlyAnimConfig& pConfig, const std::string& pCustomSprite);

    // Events tell places in the world: that of a thing that begins, or of the target.
    using Event = Engine::Signal<const glm::vec3&>;
    Event OnRewardItemBeginEvent, OnRewardItemArrivedEvent, OnFirstRewardItemArrivedEvent, OnRewardItemAnimFinishEvent;
    /// Lets listeners put something into a thing that is an empty node at first.
    Engine::Signal<RewardItemViewBase&> OnRewardItemGenerateEvent;

    const RewardFlyAnimType AnimType;
    bool IsPlaying = false;  ///< switched off, it ends in its next steps, without a word
    int LogicCount = 0;      ///< of the reward, however many things fly
    int BottomLayer = ZelFramework::HConst::SortingLayer::UI;
    /// Things that fly move along with this parent.
    void UseParentPositionSpace(Engine::SceneObject* pParent) { mRewardItemParent = pParent; }
    /// The animation goes when its run is over; else it can run again.
    void SetAutoDestroy() { mIsAutoDestroy = true; }

    int ModifyCount(int pCount) const { return mCfg.ModifyCount(pCount); }
    int GenerateCount() const { return mGenerateCount; }
    bool IsLastItemArrived() const { return mArrivedCount >= mGenerateCount; }
    int GetOrderInLayer() const { return mCfg.OrderInLayer; }

    void OnEngineUpdate() override;
    void Dispose() override;

    /// pReach is the width and height within which it varies.
    static glm::vec3 GetRandomCtrlPoint(const RewardCtrlPoint& pConfig, const glm::vec3& pCtrl, const glm::vec3& pBegin,
                                        const glm::vec3& pTarget, const glm::vec2& pReach);

protected:
    static constexpr float ShortestWait = 0.001f;
    /// Where curves bend unless the settings say otherwise: the lower left of both points.
    static glm::vec3 CornerOf(const glm::vec3& pA, const glm::vec3& pB);

    /// Makes a thing at its place, above or below the others. Null when the settings name nothing.
    RewardItemViewBase* SpawnRewardItemView(const std::string& pSprite, const glm::vec3& pPosition, int pOrder);
    /// One of the things that the player gets, with the effects that the settings give it.
    RewardItemViewBase* SpawnItem(const glm::vec3& pPosition, int pOrder);
    void DespawnRewardItemView(RewardItemViewBase& pView);
    /// The flight of one thing as the settings have it. pOrigin is where all of them come from: the curve bends by it.
    RewardItemViewBase::Flight FlightOf(const glm::vec3& pOrigin, const glm::vec3& pBegin,
                                        const glm::vec3& pTarget) const;
    Engine::Task<> Fly(RewardItemViewBase& pView, RewardItemViewBase::Flight pFlight) const;
    void Arrive(RewardItemViewBase& pView, int pIndex, const glm::vec3& pTarget);
    void Vibrate() const;
    void Begin(int pGenerateCount);
    /// Called at the end of a run, which takes away what is still seen; nothing of this object may be used any more.
    void End(const std::function<void()>& pCompleted);
    std::shared_ptr<RewardFloatingTextAnim> ShowText(RewardFloatingTextAnimType pType, const std::string& pText,
                                                     const glm::vec3& pPosition, bool pIsDelay) const;

    RewardFlyAnimConfig& mCfg;
    int mGenerateCount = 0;
    int mArrivedCount = 0;
    Engine::Routines mRoutines;

private:
    Engine::Handle<Engine::SceneObject> mRewardItemParent;
    std::vector<std::unique_ptr<RewardItemViewBase>> mUsing;
    std::vector<std::unique_ptr<RewardItemViewBase>> mPrepare2Remove;  // may still be in use in this frame
    bool mIsAutoDestroy = false;
};

/// Coins, hearts or boosters that fly to where they are counted.
///
///     auto flight = RewardAnimController::Instance().CreateRewardFlyAnim(RewardFlyAnimType::HeartFlyReward);
///     flight->OnRewardItemArrivedEvent.Add([=](const glm::vec3&) { CountOneMore(); });
///     flight->SetAutoDestroy();
///     flight->ProcessAnim({.Count = 3, .BeginPos = shop, .Target = heart});
class RewardFlyAnim : public RewardFlyAnimBase {
public:
    using RewardFlyAnimBase::RewardFlyAnimBase;

    struct Run {
        int Count = 0;
        glm::vec3 BeginPos = glm::vec3(0);
        /// Where this is when the run begins, …
        Engine::Handle<Engine::SceneObject> Target = {};
        /// … or this, where it is not zero.
        glm::vec3 TargetPos = glm::vec3(0);
        std::function<void()> Completed = {}, Started = {};
    };
    void ProcessAnim(Run pRun);

    // Called once, at its end or when it is destroyed before.
    std::function<int()> GetEndCountFunc;
    std::function<void()> EndCallBack;
    void Dispose() override;

private:
    Engine::Task<> RewardItemsFlyAsync(Run pRun);
    Engine::Task<> RewardItemFlyAsync(int pIndex, glm::vec3 pBegin, glm::vec3 pTarget);
    void ShowTextAt(const glm::vec3& pPosition) const;
    float ScatterRadius(int pIndex) const;
};

/// A reward that is doubled on its way: a text tells how much it is, something flies onto that from beside it, and
/// twice as much goes on to the target. All places are where their nodes are at that moment.
class RewardDoubleFlyAnim : public RewardFlyAnimBase {
public:
    using RewardFlyAnimBase::RewardFlyAnimBase;

    Event OnFirstRewardDoubleItemArrivedEvent;
    /// For things that carry a text: what the first one shows before it is doubled, and after. Once there are such
    /// texts, the reward is only doubled if told so.
    void SetDoubleTexts(const std::string& pBefore, const std::string& pAfter);
    void SetIsDouble(bool pIsDouble) { mIsDouble = pIsDouble; }

    struct Run {
        int Count = 0;
        Engine::Handle<Engine::SceneObject> BeginPos, DoubleBeginPos, Target;
        std::function<void()> Completed = {}, Started = {};
    };
    void ProcessAnim(Run pRun);
    void Dispose() override;

private:
    Engine::Task<> RewardItemsFlyAsync(Run pRun);
    Engine::Task<> RewardDoubleItemFlyAsync(Run pRun);
    Engine::Task<> RewardItemFlyAsync(int pIndex, const Run& pRun, bool pIsDoubled);
    void OnDoubled(int pCount);
    void DestroyText();

    std::string mBeforeDoubleText, mAfterDoubleText;
    bool mIsDouble = false;
    int mOrderInLayer = 0;
    std::shared_ptr<RewardFloatingTextAnim> mFloatingText;
    RewardItemView_SpriteText* mDoubleTextItem = nullptr;  // until it has arrived
};

}  // namespace Tolvar::Eliminate

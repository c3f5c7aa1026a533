#pragma once

#include "engine/scene/Templates.h"
#include "presentation/rewards/FrameAnim.h"
#include "presentation/rewards/LevelRewards.h"

#include <functional>

namespace Engine {
class Label;
class Skeleton;
}  // namespace Engine

namespace Tolvar::Eliminate {

/// How a multiplier flies to what it makes more. Places are counted from the middle of that, curves run over the time.
struct LevelRewardItemTagConfig {
    glm::vec2 BeginPosOffset = glm::vec2(0), EndPosOffset = glm::vec2(0), CtrlPosOffset = glm::vec2(0);
    float Delay = 0, Duration = 0;
    Engine::Curve MoveCurve, ScaleCurve, AlphaCurve;
    FIELDS(BeginPosOffset, EndPosOffset, CtrlPosOffset, Delay, Duration, MoveCurve, ScaleCurve, AlphaCurve)
};

/// How one thing of the reward comes. A missing curve leaves things as they are.
struct LevelRewardItemConfig {
    float Delay_Show = 0, Duration_Show = 0;
    Engine::Curve ScaleCurve_Show, AlphaCurve_Show;
    float Delay_BeHit = 0, Duration_BeHit = 0;  ///< when a multiplier has arrived
    Engine::Curve ScaleCurve_BeHit, AlphaCurve_BeHit;
    float Delay_CountTextAnim = 0, Duration_CountTextAnim = 0;
    Engine::Curve CountTextCurve;
    std::vector<LevelRewardItemTagConfig> TagConfigs;  ///< the multipliers that are seen
    float DelayChangeTextMatTime = 0;
    std::vector<std::string> LevelTypeTextMatConfig, LevelTypeTextBeHitMatConfig;  ///< by how hard the level is
    glm::vec2 IconSize = glm::vec2(0);
    float DelayPlayEffectTime = 0;  ///< before its light shines; below 0 for none
    FIELDS(Delay_Show, Duration_Show, ScaleCurve_Show, AlphaCurve_Show, Delay_BeHit, Duration_BeHit, ScaleCurve_BeHit,
           AlphaCurve_BeHit, Delay_CountTextAnim, Duration_CountTextAnim, CountTextCurve, TagConfigs,
           DelayChangeTextMatTime, LevelTypeTextMatConfig, LevelTypeTextBeHitMatConfig, IconSize, DelayPlayEffectTime)
};

/// One thing of the reward: a picture or something that moves, light behind it, and how much it is.
class LevelRewardItemView {
public:
    LevelRewardItemView(const std::string& pTemplate, const std::string& pLight, Engine::SceneObject& pParent,
                        const LevelRewardItemConfig& pConfig, int pLevelType);
    ~LevelRewardItemView();
    LevelRewardItemView(const LevelRewardItemView&) = delete;

    Engine::SceneObject* Root() const { return mRoot; }
    void SetIcon(const std::string& pSprite) const;
    void SetSkeletal(const std::string& pTemplate);
    /// pAnim is followed by pThen, over and over.
    void PlaySkeletalAnim(const std::string& pAnim, const std::string& pThen,
                          std::function<void()> pCompleted = {}) const;
    void HideCount() const;
    void SetLight(bool pShines) const;

    // Each ends with the item.
    Engine::Task<> Show(bool pIsHinted);
    Engine::Task<> BeHit();
    Engine::Task<> PlayFrameAnim(std::vector<std::string> pSprites, int pFrameCount);
    Engine::Task<> Count(int pTo, int pSound);
    /// Shows the end at once.
    void SkipAnim(int pCount, bool pIsHinted) const;

private:
    void SetTextMat(const std::vector<std::string>& pByLevelType) const;
    void SetScale(float pScale) const;
    void SetAlpha(float pAlpha) const;

    const LevelRewardItemConfig& mCfg;
    const int mLevelType;
    Engine::Handle<Engine::SceneObject> mRoot, mEffectGo;
    Engine::Handle<Engine::Picture> mIcon;
    Engine::Handle<Engine::Label> mCnt;
    Engine::Handle<Engine::Skeleton> mSkeletal;
};

/// The window with what a won level has brought: the main reward in the middle, and below it the coins and the items of
/// the level. Each count rises, and multipliers fly there and make it more.
class LevelRewardView : public Engine::Component {
public:
    std::string MainRewardItemTemplateAddress, SubRewardItemTemplateAddress, RewardItemTagTemplateAddress;
    Engine::Handle<Engine::SceneObject> RectMain, RectSub;
    struct RewardConfig {
        std::string SkeletalTemplatePath, AppearAnimName, IdleAnimName, DisappearAnimName, LightTemplatePath;
        std::vector<std::string> SpriteAddressList;  ///< shown one after the other, so many a second
        int FrameCount = 30;
        FIELDS(SkeletalTemplatePath, AppearAnimName, IdleAnimName, DisappearAnimName, LightTemplatePath,
               SpriteAddressList, FrameCount)
    };
    RewardConfig MainReward, MainRewardInTopLevels;
    LevelRewardItemConfig MainRewardConfig;
    struct LayoutConfig {
        float Scale = 1;
        float IntervalDistance = 0;  ///< between the middles of neighbours
        FIELDS(Scale, IntervalDistance)
    };
    std::vector<LayoutConfig> LayoutConfigs;              ///< for one sub reward, for two …
    std::vector<LevelRewardItemConfig> SubRewardConfigs;  ///< from the left; the last one is that of all further ones
    std::string CoinSkeletalTemplatePath;                 ///< a pile in three sizes
    int CoinSkeletalLv1CountThreshold = 0, CoinSkeletalLv2CountThreshold = 0;  ///< up to the first it is small
    float MainRewardItemEffectDelayHideTime = 0;
    Engine::Handle<Engine::SceneObject> Guest;  ///< who comes once everything is counted, …
    std::string CheerTemplateAddress;           ///< … and the effect that plays then
    void Describe(Engine::Fields& pFields) override;

    void Init(LevelRewards pRewards);
    /// Once it is over, pCompleted is told whether it was skipped.
    void PlayShowAnim(int pMainRewardCount, std::function<void(bool pSkipped)> pCompleted);
    bool IsPlayingAnim() const { return mShowing != 0; }
    void SkipAnim();
    void DoHide(std::function<void()> pCompleted);
    // Places in the world; zero for what is not there.
    glm::vec3 GetMainRewardPosition() const;
    glm::vec3 GetGoldRewardPosition() const;
    void OnDestroy() override { Clear(); }

private:
    const RewardConfig& Main() const { return mRewards.IsTopLevel ? MainRewardInTopLevels : MainReward; }
    const LevelRewardItemConfig& SubConfig(size_t pIndex) const;
    void Cheer();
    void PlayCoinPile(size_t pIndex, const char* pAnim, const char* pThen) const;
    Engine::Task<> Show(int pMainRewardCount);
    Engine::Task<> FlyTag(size_t pIndex, size_t pTag);
    void End(bool pSkipped);
    void Clear();

    LevelRewards mRewards;
    std::unique_ptr<LevelRewardItemView> mMainReward;
    std::vector<std::unique_ptr<LevelRewardItemView>> mSubRewards;
    std::vector<Engine::Handle<Engine::SceneObject>> mTags;
    Engine::Handle<Engine::SceneObject> mCheer;
    int mMainRewardCount = 0;
    int mShowing = 0;  // the routine, while it runs
    std::function<void(bool)> mCompleted;
};

}  // namespace Tolvar::Eliminate

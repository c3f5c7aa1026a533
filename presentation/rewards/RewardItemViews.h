#pragma once

#include "engine/ui/Graphics.h"
#include "presentation/rewards/FrameAnim.h"
#include "presentation/rewards/RewardItemViewBase.h"

/// What flies: each kind finds its parts among the children of its template, and leaves out those that are missing.
namespace Tolvar::Eliminate {

/// A picture: the sprite of the child "skin", or with pUseImageSkin the image of the interface "imageskin". Kept for
/// the next flight when it has arrived.
class RewardItemView_Sprite : public RewardItemViewBase {
public:
    RewardItemView_Sprite(const std::string& pAddress, const std::string& pSpriteName, const Options& pOptions,
                          bool pUseImageSkin);

    void OnSpawn() override;
    void SetAlpha(float pAlpha) override;
    void GenerateItemEffect(const std::string& pAddress) override;
    void ItemTrailingEffect(const std::string& pAddress) override;

protected:
    void DestroySelf() override { Reset(); }
    /// The picture that is shown now.
    void SetSprite(const std::shared_ptr<Engine::Sprite>& pSprite);
    std::shared_ptr<Engine::Sprite>* Shown() const;
    /// The node of that picture.
    Engine::SceneObject* ShownPart() const;

    Engine::Handle<Engine::SpriteRenderer> mSkin;
    Engine::Handle<Engine::Picture> mImageSkin;

private:
    bool mHasItemEffect = false, mHasTrail = false;
};

/// A picture with a text that changes when the reward is doubled.
class RewardItemView_SpriteText : public RewardItemView_Sprite {
public:
    RewardItemView_SpriteText(const std::string& pAddress, const std::string& pSpriteName, const Options& pOptions,
                              bool pUseImageSkin);

    void OnSpawn() override;
    void SetText(const std::string& pText) const { Write(pText, ""); }
    void SetDoubleText(const std::string& pText) const { Write("", pText); }

private:
    void Write(const std::string& pText, const std::string& pDoubleText) const;
    Engine::Handle<Engine::TextRenderer> mText, mDoubleText;
};

/// Pictures of a sequence, round and round.
class RewardItemView_FrameAnim : public RewardItemView_Sprite {
public:
    RewardItemView_FrameAnim(const std::string& pAddress, FrameAnimAtlasPackage pAtlases, const Options& pOptions,
                             bool pUseImageSkin);

    void PlayFrameAnim(float pDuration, bool pIsRandomAtlas, bool pIsRandomBeginFrameIndex) override;
    void StopFrameAnim() { mFrames.IntervalTime = 0; }
    void OnSpawn() override;
    void Reset() override;
    void OnEngineUpdate(float pDeltaTime) override;

private:
    const FrameAnimAtlasPackage mAtlasPackage;
    FrameLoop mFrames;
};

/// A text that rises, "text" in the world or "uitext" of the interface, and maybe a picture.
class RewardItemView_FloatingText : public RewardItemViewBase {
public:
    RewardItemView_FloatingText(const std::string& pAddress, const std::string& pSpriteName, const Options& pOptions);
    /// Puts back what the next user of the template expects.
    ~RewardItemView_FloatingText() override;

    void SetTextMat(const std::string& pMatAddress);
    void SetText(const std::string& pContent) const;
    void SetFontSize(float pSize) const;
    void RefreshActiveText(bool pUseUIText) const;
    /// Changes the picture and the text in the world.
    void SetAlpha(float pAlpha) override;
    Engine::Task<> PlayFloatingAnimAsync(RewardFloatingTextAnimConfig pConfig, glm::vec3 pBegin, glm::vec3 pEnd);

protected:
    void DestroySelf() override { Reset(); }

private:
    Engine::Handle<Engine::SpriteRenderer> mSkin;
    Engine::Handle<Engine::TextRenderer> mText;
    Engine::Handle<Engine::Label> mUIText;
    std::shared_ptr<Engine::Material> mStartMat, mUiStartMat;
    std::string mTextMatAddress;
    float mInitFontSize = 0, mInitUIFontSize = 0;
};

/// A template as it is; whoever has it fly puts something into it.
class RewardItemView_FlyNode : public RewardItemViewBase {
public:
    using RewardItemViewBase::RewardItemViewBase;
    void SetAlpha(float) override {}
};

/// Makes what the settings of a flight name. Null, with a line in the log, where they name nothing that flies.
std::unique_ptr<RewardItemViewBase> CreateRewardItemView(const RewardFlyAnimConfig& pConfig,
                                                         const std::string& pSpriteName,
                                                         RewardItemViewBase::Options pOptions);

}  // namespace Tolvar::Eliminate

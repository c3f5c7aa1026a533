/*
 * Builds the objects that fly or rise when a reward is given. Each constructor looks up named
 * children of its template, and as one may be missing, the handles are tested before use. The
 * picture kinds share one base that holds a world picture and an interface picture and works on
 * the active one; the kinds with a text or with frames add to it. The floating text stands apart,
 * with its own children and a coroutine that moves it. The factory at the end picks the kind from
 * the flight's settings.
 */
#include "presentation/rewards/RewardItemViews.h"

#include "engine/core/NamedEnum.h"
#include "engine/core/Random.h"
#include "framework/logging/HLog.h"
#include "presentation/rewards/Parts.h"
#include "ui/widgets/MaterialManager.h"

#include <glm/common.hpp>

using Engine::SceneObject;
using Engine::Sprite;

namespace Tolvar::Eliminate {
// ---- Sprite

RewardItemView_Sprite::RewardItemView_Sprite(const std::string& pAddress, const std::string& pSpriteName,
                                             const Options& pOptions, bool pUseImageSkin)
    : RewardItemViewBase(pAddress, pOptions),
      mSkin(Find<Engine::SpriteRenderer>("skin")),
      mImageSkin(Find<Engine::Picture>("imageskin")) {
    // The flag turns one of the two pictures on and the other off. Both still receive each sprite,
    // so being active is what decides which one is seen.
    if (mSkin) {
        mSkin->Owner().SetActive(!pUseImageSkin);
    }
    if (mImageSkin) {
        mImageSkin->Owner().SetActive(pUseImageSkin);
    }
    SetSprite(LoadSprite(pSpriteName));
}

void RewardItemView_Sprite::SetSprite(const std::shared_ptr<Sprite>& pSprite) {
    if (mSkin) {
        mSkin->Sprite = pSprite;
    }
    if (mImageSkin) {
        mImageSkin->Sprite = pSprite;
        // Without a sprite there is no native size to take, so the image then keeps the size it
        // had.
        if (pSprite) {
            mImageSkin->SetNativeSize();
        }
    }
}

// Gives the address of the sprite field itself, so that the frame loop can write the next frame
// straight into it. The choice follows the active state of the node at the time of the call, not
// the flag given to the constructor. Null when "skin" is missing or inactive and there is no
// "imageskin".
std::shared_ptr<Sprite>* RewardItemView_Sprite::Shown() const {
    return mSkin && mSkin->Owner().ActiveSelf() ? &mSkin->Sprite : mImageSkin ? &mImageSkin->Sprite : nullptr;
}

// Chooses as Shown() does, but falls back to the view's own node, so an effect still has something
// to hang on when neither picture is there.
SceneObject* RewardItemView_Sprite::ShownPart() const {
    return mSkin && mSkin->Owner().ActiveSelf() ? &mSkin->Owner()
           : mImageSkin                         ? &mImageSkin->Owner()
                                                : GetSceneObject();
}

// The view is used again for later flights. The effects are released and both flags cleared
// together: a flag left standing would keep the next flight from getting its effect.
void RewardItemView_Sprite::OnSpawn() {
    RewardItemViewBase::OnSpawn();
    ReleaseItemEffects();
    mHasItemEffect = mHasTrail = false;
}

void RewardItemView_Sprite::SetAlpha(float pAlpha) {
    RewardItemViewBase::SetAlpha(pAlpha);
    if (mImageSkin) {
        mImageSkin->Color.a = pAlpha;
    }
}

void RewardItemView_Sprite::GenerateItemEffect(const std::string& pAddress) {
    // The exchange sets the flag and tests its old value in one step. A second call before the
    // next OnSpawn() adds nothing, even with another address.
    if (!std::exchange(mHasItemEffect, true)) {
        AddItemEffect(pAddress, ShownPart(), 8000);
    }
}

void RewardItemView_Sprite::ItemTrailingEffect(const std::string& pAddress) {
    constexpr int Under = -10;  // more than an effect has parts
    if (!std::exchange(mHasTrail, true)) {
        // The trail goes ten orders below the world picture: with the skin at order 5 it gets -5,
        // without a skin -10.
        AddItemEffect(pAddress, ShownPart(), (mSkin ? mSkin->Order : 0) + Under);
    }
}

// ---- With a text

RewardItemView_SpriteText::RewardItemView_SpriteText(const std::string& pAddress, const std::string& pSpriteName,
                                                     const Options& pOptions, bool pUseImageSkin)
    : RewardItemView_Sprite(pAddress, pSpriteName, pOptions, pUseImageSkin),
      mText(Find<Engine::TextRenderer>("text")),
      mDoubleText(Find<Engine::TextRenderer>("doubleText")) {}

// Clears both texts, or a view used again would show the amount of its last flight.
void RewardItemView_SpriteText::OnSpawn() {
    RewardItemView_Sprite::OnSpawn();
    Write("", "");
}

// Writes both fields each time, which is how SetText() and SetDoubleText() replace one another:
// setting the one passes an empty string for the other.
void RewardItemView_SpriteText::Write(const std::string& pText, const std::string& pDoubleText) const {
    if (mText) {
        mText->SetText(pText);
    }
    if (mDoubleText) {
        mDoubleText->SetText(pDoubleText);
    }
}

// ---- Frames

RewardItemView_FrameAnim::RewardItemView_FrameAnim(const std::string& pAddress, FrameAnimAtlasPackage pAtlases,
                                                   const Options& pOptions, bool pUseImageSkin)
    : RewardItemView_Sprite(pAddress, "", pOptions, pUseImageSkin), mAtlasPackage(std::move(pAtlases)) {}

// With no valid atlas this returns early and leaves the picture and the frame loop as they were.
void RewardItemView_FrameAnim::PlayFrameAnim(float pDuration, bool pIsRandomAtlas, bool pIsRandomBeginFrameIndex) {
    const FrameAnimAtlasController::Atlas atlas = mAtlasPackage.GetAtlas(pIsRandomAtlas);
    if (!atlas || !atlas->IsValid()) {
        return;
    }
    const int count = atlas->FrameCount();
    const int first = pIsRandomBeginFrameIndex ? Engine::Random::Range(0, count) : 0;
    // The duration is shared among the steps between frames, not the frames: 9 frames in 0.8
    // seconds give 0.1 seconds a step. The maximum keeps a single frame from dividing by zero.
    mFrames = {.Sprites = atlas->Sprites(),
               .IntervalTime = pDuration / static_cast<float>(std::max(count - 1, 1)),
               .Index = static_cast<size_t>(first)};
    // Shows the starting frame at once instead of waiting for the loop's first change.
    SetSprite(atlas->GetSprite(first));
}

void RewardItemView_FrameAnim::OnSpawn() {
    RewardItemView_Sprite::OnSpawn();
    StopFrameAnim();
}

void RewardItemView_FrameAnim::Reset() {
    RewardItemView_Sprite::Reset();
    StopFrameAnim();
}

void RewardItemView_FrameAnim::OnEngineUpdate(float pDeltaTime) {
    RewardItemView_Sprite::OnEngineUpdate(pDeltaTime);
    // The loop is only moved on while there is a picture to write to, and it changes just the one
    // that Shown() picks.
    if (std::shared_ptr<Sprite>* shown = Shown()) {
        mFrames.OnEngineUpdate(pDeltaTime, *shown);
    }
}

// ---- Floating text

RewardItemView_FloatingText::RewardItemView_FloatingText(const std::string& pAddress, const std::string& pSpriteName,
                                                         const Options& pOptions)
    : RewardItemViewBase(pAddress, pOptions),
      mSkin(Find<Engine::SpriteRenderer>("skin")),
      mText(Find<Engine::TextRenderer>("text")),
      mUIText(Find<Engine::Label>("uitext")) {
    if (mSkin) {
        mSkin->Sprite = LoadSprite(pSpriteName);
    }
    // Material and font size are noted before SetTextMat() or SetFontSize() can change them; the
    // destructor writes these values back.
    if (mText) {
        mStartMat = mText->Material;
        mInitFontSize = mText->Style.Size;
    }
    if (mUIText) {
        mUiStartMat = mUIText->Material;
        mInitUIFontSize = mUIText->Style.Size;
    }
}

RewardItemView_FloatingText::~RewardItemView_FloatingText() {
    if (mText) {
        mText->Material = mStartMat;
        mText->Style.Size = mInitFontSize;
    }
    if (mUIText) {
        mUIText->Material = mUiStartMat;
        mUIText->Style.Size = mInitUIFontSize;
    }
}

void RewardItemView_FloatingText::SetTextMat(const std::string& pMatAddress) {
    // An empty address keeps the present material, and a repeated one returns before the material
    // manager is asked again.
    if (pMatAddress.empty() || pMatAddress == mTextMatAddress) {
        return;
    }
    mTextMatAddress = pMatAddress;
    const std::shared_ptr<Engine::Material> material = MaterialManager::Text().GetMaterial(pMatAddress);
    if (mText) {
        mText->Material = material;
    }
    if (mUIText) {
        mUIText->Material = material;
    }
}

void RewardItemView_FloatingText::SetText(const std::string& pContent) const {
    if (mText) {
        mText->SetText(pContent);
    }
    if (mUIText) {
        mUIText->SetText(pContent);
    }
}

void RewardItemView_FloatingText::SetFontSize(float pSize) const {
    // The two handles hold different types, hence the generic lambda. The size is written straight
    // into the style, so Changed() has to follow each write.
    const auto set = [&](auto& pText) {
        if (pText) {
            pText->Style.Size = pSize;
            pText->Changed();
        }
    };
    set(mText);
    set(mUIText);
}

void RewardItemView_FloatingText::RefreshActiveText(bool pUseUIText) const {
    if (mText) {
        mText->Owner().SetActive(!pUseUIText);
    }
    if (mUIText) {
        mUIText->Owner().SetActive(pUseUIText);
    }
}

void RewardItemView_FloatingText::SetAlpha(float pAlpha) {
    if (mSkin) {
        mSkin->Color.a = pAlpha;
    }
    if (mText) {
        mText->Color.a = pAlpha;
    }
}

// Settings and positions are taken by value: the coroutine may still run after the caller's own
// variables are gone. The step function refers to these copies, which live as long as the
// coroutine does.
Engine::Task<> RewardItemView_FloatingText::PlayFloatingAnimAsync(RewardFloatingTextAnimConfig pConfig,
                                                                  glm::vec3 pBegin, glm::vec3 pEnd) {
    const std::function<void(float)> step = [&](float pShare) {
        SetPos(glm::mix(pBegin, pEnd, pConfig.AnimMoveCurve.Evaluate(pShare, pShare)));
        SetScale(pConfig.AnimScaleCurve.Evaluate(pShare, 1));
        SetAlpha(pConfig.AnimAlphaCurve.Evaluate(pShare, 1));
    };
    // A default stop token has no source behind it, so a stop can never be requested through it.
    const std::stop_token never;
    co_await Animate(pConfig.AnimTime, step, never);
    // Sets scale and alpha to the end of their curves. The position is then set once more, because
    // the move curve need not end at 1: one ending at 0.9 would leave the text a tenth of the way
    // short.
    step(1);
    SetPos(pEnd);
}

// ---- The factory

std::unique_ptr<RewardItemViewBase> CreateRewardItemView(const RewardFlyAnimConfig& pConfig,
                                                         const std::string& pSpriteName,
                                                         RewardItemViewBase::Options pOptions) {
    const RewardAnimsConfig& all = RewardAnimsConfig::Get();
    // The options came by value, so the caller's own copy does not get this effect address.
    pOptions.EffectAddress = pConfig.EffectAddress;
    if (pConfig.ItemType == RewardItemType::FlyNode) {
        return std::make_unique<RewardItemView_FlyNode>("template_effectui_flynodego", pOptions);
    }
    // The order of these tests matters. A fly node needs no sprite and is dealt with first; a
    // sprite name then wins over atlases, and atlases are used only without one. Past this point
    // an empty name means that there is nothing to show.
    if (pSpriteName.empty() && !pConfig.FrameAnimAtlasPackages.empty()) {
        return std::make_unique<RewardItemView_FrameAnim>(all.RewardItemTemplateAddress,
                                                          FrameAnimAtlasPackage(pConfig.FrameAnimAtlasPackages, true),
                                                          pOptions, pConfig.useImageSkin);
    }
    if (pSpriteName.empty()) {
        ZelFramework::HLog::Error("CreateRewardItemView error! 配置出错, animType : {0},  error!",
                                  Engine::NameOf(pConfig.AnimType));
        return nullptr;
    }
    if (pConfig.ItemType == RewardItemType::SpriteWithText) {
        return std::make_unique<RewardItemView_SpriteText>(all.RewardItemImageWithTextTemplateAddress, pSpriteName,
                                                           pOptions, pConfig.useImageSkin);
    }
    return std::make_unique<RewardItemView_Sprite>(all.RewardItemTemplateAddress, pSpriteName, pOptions,
                                                   pConfig.useImageSkin);
}

}  // namespace Tolvar::Eliminate

/*
 * Shows sprites and textures that are named by an address, loading them through the global
 * resource service. A picture keeps the address of what it shows, so asking for the same one again
 * does not load it again, and setting a picture by hand clears the address. The raw picture also
 * numbers its loads: each new load or texture set by hand raises the number, and an asynchronous
 * result is shown only while its own number is still the latest.
 */
#include "widgets/images/AddressedImages.h"

#include "engine/animation/Tween.h"
#include "engine/core/Call.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using Engine::Texture;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {

// ---- LImage

void LImage::Load(const std::string& pAddress, bool pIsNative) {
    if (pAddress.empty()) {
        SetSprite(nullptr);
    } else if (pAddress != mAddress || !Sprite) {
        // The address is kept even when no sprite comes; the test for a missing sprite then lets
        // the same address be tried again.
        mAddress = pAddress;
        Sprite = ZelDriver::GlobalResSvc ? ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pAddress) : nullptr;
    }
    if (pIsNative && Sprite) {
        SetNativeSize();
    }
}

void LImage::SetSprite(std::shared_ptr<Engine::Sprite> pSprite, bool pIsNative) {
    // Without this, Load("a"), SetSprite(other) and Load("a") again would find the address
    // unchanged and keep the other sprite.
    mAddress.clear();
    Sprite = std::move(pSprite);
    if (pIsNative && Sprite) {
        SetNativeSize();
    }
}

void LImage::DoFadeAnim(float pAlpha, float pDuration) {
    Engine::Tweens::Value<float>(Color.a, pAlpha, pDuration, [this](float pValue) {
        Color.a = pValue;
    }).SetTarget(&Owner());
}

void LImage::PlayAmountAnim(float pStart, float pEnd, float pDuration, std::function<void()> pCallback) {
    StopRoutine(mFill);
    mFill = StartRoutine(FillOver(pStart, pEnd, pDuration, std::move(pCallback)));
}

Engine::Task<> LImage::FillOver(float pStart, float pEnd, float pDuration, std::function<void()> pCallback) {
    const auto fill = [&](float pShare) {
        // A curve that leaves the range 0 to 1 is cut off: from 0.2 to 0.8, a curve value of 0.5
        // gives 0.5 and one of 1.3 gives 0.8.
        FillAmount = std::lerp(pStart, pEnd, std::clamp(amountAnimCurve.Evaluate(pShare), 0.0f, 1.0f));
    };
    co_await Engine::Over(pDuration, fill);
    FillAmount = pEnd;
    Engine::Call(pCallback);
}

void LImage::Describe(Engine::Fields& pFields) {
    Picture::Describe(pFields);
    LIST_FIELDS(amountAnimCurve);
}

// ---- LRawImage

void LRawImage::Show(std::shared_ptr<Engine::Texture> pTexture) {
    Texture = std::move(pTexture);
    if (isAutoSize) {
        SetNativeSizeCall();
    }
}

void LRawImage::SetNativeSizeCall() {
    if (Texture) {
        Owner().AddRect().SetSize({Texture->Width(), Texture->Height()});
    }
}

void LRawImage::Load(const std::string& pAddress) {
    LoadFrom(pAddress.empty() ? pAddress : "Assets/GameData/TextureDynamic/UI/Loading/" + pAddress + ".png", pAddress);
}

void LRawImage::LoadFrom(const std::string& pPath, const std::string& pAddress) {
    if (pAddress == mAddress || !ZelDriver::GlobalResSvc) {
        return;
    }
    ++mLoads;  // what is still on its way comes too late
    Show(ZelDriver::GlobalResSvc->LoadAsset<Engine::Texture>(pPath));
    // A failed load leaves no address, so asking again is not taken for a repeat.
    mAddress = Texture ? pAddress : std::string();
}

void LRawImage::LoadAsyncTexture(const std::string& pAddress,
                                 std::function<void(std::shared_ptr<Engine::Texture>)> pCallback) {
    if (pAddress == mAddress || !ZelDriver::GlobalResSvc) {
        return;
    }
    mAddress = pAddress;
    Texture = nullptr;
    // Captures nothing, because the lambda object is gone before the coroutine ends, while its
    // parameters are kept in the coroutine's frame.
    const auto load = [](Engine::Handle<LRawImage> pSelf, int pLoad, std::string pName, auto pDone) -> Engine::Task<> {
        const std::shared_ptr<Engine::Texture> texture =
            co_await ZelDriver::GlobalResSvc->LoadAssetAsync<Engine::Texture>(std::move(pName));
        // If "a" is load 1 and "b" is load 2, an "a" that arrives last compares 1 with 2 and is
        // not shown; its callback still gets the texture.
        if (pSelf && pSelf->mLoads == pLoad) {
            pSelf->Show(texture);
            pSelf->Color.a = pSelf->loadedShowSelf ? 1 : pSelf->Color.a;
            if (!texture) {
                pSelf->mAddress.clear();  // the next try may find it
            }
        }
        Engine::Call(pDone, texture);
    };
    Engine::Forget(load(this, ++mLoads, pAddress, std::move(pCallback)));
}

void LRawImage::SetTexture(std::shared_ptr<Engine::Texture> pTexture) {
    ++mLoads;
    mAddress.clear();
    Show(std::move(pTexture));
}

void LRawImage::OnWake() {
    if (useAutoLoad && !m_autoLoadAddress.empty()) {
        LoadTexture(m_autoLoadAddress);
        Color.a = loadedShowSelf ? 1 : Color.a;
    }
}

void LRawImage::ResetState() {
    RawPicture::ResetState();
    // Also outdates a load that is still under way, so that it cannot fill a picture that has been
    // reset.
    SetTexture(nullptr);
}

void LRawImage::Describe(Engine::Fields& pFields) {
    RawPicture::Describe(pFields);
    LIST_FIELDS(isAutoSize, m_autoLoadAddress, useAutoLoad, loadedShowSelf);
}

}  // namespace Tolvar::Eliminate

#pragma once

#include "engine/scene/Templates.h"
#include "engine/ui/Graphics.h"

namespace Tolvar::Eliminate {

/// A picture known by the name of its file.
class LImage : public Engine::Picture {
public:
    Engine::Curve amountAnimCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);

    const std::string& Address() const { return mAddress; }
    /// An empty name shows nothing.
    void Load(const std::string& pAddress, bool pIsNative = false);
    void SetSprite(std::shared_ptr<Engine::Sprite> pSprite, bool pIsNative = false);
    void DoFadeAnim(float pAlpha, float pDuration);
    /// Shows more and more of it, or less.
    void PlayAmountAnim(float pStart, float pEnd, float pDuration, std::function<void()> pCallback);

    void Describe(Engine::Fields& pFields) override;

private:
    Engine::Task<> FillOver(float pStart, float pEnd, float pDuration, std::function<void()> pCallback);
    std::string mAddress;
    int mFill = 0;
};

/// A texture known by the name of its file, loaded at once or without holding up the frame.
class LRawImage : public Engine::RawPicture {
public:
    bool isAutoSize = true;  ///< takes the texture's size
    std::string m_autoLoadAddress;
    bool useAutoLoad = false;
    bool loadedShowSelf = false;  ///< unseen until then

    const std::string& Address() const { return mAddress; }
    /// One of the pictures for loading.
    void Load(const std::string& pAddress);
    void LoadTexture(const std::string& pAddress) { LoadFrom(pAddress, pAddress); }
    /// Shows the one that was asked for last. pCallback is told, with null when there is no such texture, unless that is
    /// the one that it has already.
    void LoadAsyncTexture(const std::string& pAddress,
                          std::function<void(std::shared_ptr<Engine::Texture>)> pCallback = {});
    void SetTexture(std::shared_ptr<Engine::Texture> pTexture);
    void SetNativeSizeCall();

    void OnWake() override;
    void ResetState() override;
    void Describe(Engine::Fields& pFields) override;

private:
    void LoadFrom(const std::string& pPath, const std::string& pAddress);
    void Show(std::shared_ptr<Engine::Texture> pTexture);
    std::string mAddress;
    int mLoads = 0;
};

}  // namespace Tolvar::Eliminate

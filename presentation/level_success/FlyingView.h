#pragma once

#include "board/view/FlyBev2.h"
#include "presentation/rewards/RewardItemViewBase.h"

namespace Tolvar::LevelSuccess {

/// A piece or a coin between the board and what is shown over it, with its shadow on the board below and a trail.
class FlyingView : public RewardItemViewBase {
public:
    /// pSkin names the part of the template that rises and falls, beside its "shadow".
    FlyingView(const std::string& pAddress, std::string_view pSkin, const std::string& pTrail, float pScale);

    /// Returns how long it takes.
    float Fly(const Eliminate::FlyBev2Config& pConfig, const glm::vec3& pBegin, const glm::vec3& pEnd);
    bool HasArrived = false;
    float EndScale = 1;  ///< how much larger it is in the end
    /// Shows the piece; without it only the trail flies.
    void SetPieceActive(bool pActive) const;

    void OnEngineUpdate(float pDeltaTime) override { mFlyBev.OnEngineUpdate(pDeltaTime); }
    /// The trail lies well below.
    void SetOrderInLayer(int pOrder) override;

protected:
    Engine::SceneObject* Skin() const { return mSkin; }
    /// Called after it has been moved, with the share of the time.
    virtual void OnUpdateProgress(float /*progress*/) {}
    virtual void OnFlyArrived() { HasArrived = true; }

private:
    void ApplyHeightChange(const Eliminate::LightSimulator& pLook, float pFlyRatio);

    Engine::Handle<Engine::SceneObject> mSkin;
    Engine::Handle<Engine::SpriteRenderer> mShadow;
    Eliminate::FlyBev2 mFlyBev;
};

}  // namespace Tolvar::LevelSuccess

#pragma once

#include "presentation/rewards/RewardItemView.h"

namespace Engine {
class Sprite;
}

namespace Tolvar {

/// A coin that turns while it flies.
class CoinView : public RewardItemView {
public:
    /// pRotateTime is that of one turn; the pictures are those of the turn.
    CoinView(const std::string& pAddress, const std::vector<std::string>& pSpriteNames, float pRotateTime,
             float pBaseScale = 1, const std::string& pEffectAddress = "");

private:
    void OnUpdate(float pDeltaTime) override;

    std::vector<std::shared_ptr<Engine::Sprite>> mSprites;
    const float mRotateTime;
    float mTurned;  // how many times
};

}  // namespace Tolvar

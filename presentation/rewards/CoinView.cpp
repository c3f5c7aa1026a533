/*
 * Turns a coin by stepping through its pictures on update, from a random point of the turn so that
 * coins need not look alike.
 */
#include "presentation/rewards/CoinView.h"

#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "resources/AssetNames.h"

#include <cmath>

namespace Tolvar {

CoinView::CoinView(const std::string& pAddress, const std::vector<std::string>& pSpriteNames, float pRotateTime,
                   float pBaseScale, const std::string& pEffectAddress)
    : RewardItemView(pAddress, nullptr, pBaseScale, pEffectAddress),
      mRotateTime(pRotateTime),
      mTurned(Engine::Random::Range(0.0f, 1.0f)) {
    for (const std::string& name : pSpriteNames) {
        mSprites.push_back(Engine::Assets::Load<Engine::Sprite>(assetpack::GetAssetPathByName(name)));
    }
}

void CoinView::OnUpdate(float pDeltaTime) {
    auto* skin = GetSceneObject() ? GetSceneObject()->GetInChildren<Engine::SpriteRenderer>() : nullptr;
    if (skin && !mSprites.empty() && mRotateTime > 0) {
        mTurned = std::fmod(mTurned + pDeltaTime / mRotateTime, 1.0f);
        // mTurned is a share from 0 to below 1: with 8 pictures, 0.95 gives 7.6 and so picture 7.
        // The modulo keeps the index in range should the product round up to 8.
        skin->Sprite = mSprites[static_cast<size_t>(mTurned * static_cast<float>(mSprites.size())) % mSprites.size()];
    }
}

}  // namespace Tolvar

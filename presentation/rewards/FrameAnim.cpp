#include "presentation/rewards/FrameAnim.h"

#include "resources/AssetNames.h"

namespace Tolvar {

FrameAnim::Frames FrameAnim::Load(const std::vector<std::string>& pNames) {
    Frames frames;
    for (const std::string& name : pNames) {
        frames.push_back(Engine::Assets::Load<Engine::Sprite>(assetpack::GetAssetPathByName(name)));
    }
    return frames;
}

void FrameAnim::OnEngineUpdate(float pDeltaTime, Engine::SpriteRenderer& pSkin) {
    if (Sprites.empty() || IntervalTime <= 0) {
        return;
    }
    for (Time += pDeltaTime; Time > IntervalTime; Time -= IntervalTime) {
        Index = (Index + 1) % Sprites.size();
    }
    pSkin.Sprite = Sprites[Index];
}

}  // namespace Tolvar

#include "presentation/rewards/UICoinView.h"

namespace Tolvar {
namespace {

constexpr int FrameCount = 9;  // the last one is like the first

}  // namespace

UICoinView::UICoinView() : RewardItemViewBase("template_effectui_coin") {
    std::vector<std::string> names;
    for (int i = 1; i <= FrameCount; ++i) {
        names.push_back("sprite_elicell_coin_0" + std::to_string(i));
    }
    mFrames.Sprites = FrameLoop::Load(names);
}

void UICoinView::Play_RotateAnim(float pDuration) {
    mFrames.IntervalTime = pDuration / (FrameCount - 1);
}

void UICoinView::OnEngineUpdate(float pDeltaTime) {
    RewardItemViewBase::OnEngineUpdate(pDeltaTime);
    const Engine::SceneObject* skin = GetSceneObject() ? GetSceneObject()->Find("skin") : nullptr;
    if (skin) {
        mFrames.OnEngineUpdate(pDeltaTime, skin->Get<Engine::SpriteRenderer>()->Sprite);
    }
}

}  // namespace Tolvar

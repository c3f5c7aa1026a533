/*
 * Moves a coin along a straight line while its pictures turn. The two run independently: each
 * update first advances the line, if there is one, and then the frames.
 */
#include "presentation/rewards/UICoinView.h"

#include "engine/core/Call.h"

#include <glm/geometric.hpp>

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
    // Nine pictures make eight steps: a turn of 0.8 seconds shows each for 0.1.
    mFrames.IntervalTime = pDuration / (FrameCount - 1);
}

void UICoinView::Play_LineAnim(const glm::vec3& pBegin, const glm::vec3& pEnd, const Engine::Curve& pVelocity,
                               std::function<void()> pCompleted) {
    // Replaces a line still under way, whose callback is then not called.
    mLine = {pBegin, pEnd, pVelocity, std::move(pCompleted)};
    SetPos(pBegin);
}

void UICoinView::MoveOn(float pDeltaTime) {
    const float length = glm::distance(mLine->Begin, mLine->End);
    // A line without length counts as finished, which avoids dividing by zero; the coin arrives on
    // its first update.
    const float share = length > 0 ? mLine->Way / length : 1;
    mLine->Way += pDeltaTime * mLine->Velocity.Evaluate(share, 1);
    if (mLine->Way < length) {
        SetPos(mLine->Begin + (mLine->End - mLine->Begin) * (mLine->Way / length));
        return;
    }
    SetPos(mLine->End);
    // The callback is taken out and the line cleared before the call, so the callback can start a
    // new line that is not wiped afterwards.
    const auto completed = std::move(mLine->Completed);
    mLine.reset();
    Engine::Call(completed);
}

void UICoinView::OnEngineUpdate(float pDeltaTime) {
    RewardItemViewBase::OnEngineUpdate(pDeltaTime);
    if (mLine) {
        MoveOn(pDeltaTime);
    }
    const Engine::SceneObject* skin = GetSceneObject() ? GetSceneObject()->Find("skin") : nullptr;
    if (skin) {
        mFrames.OnEngineUpdate(pDeltaTime, skin->Get<Engine::SpriteRenderer>()->Sprite);
    }
}

}  // namespace Tolvar

#pragma once

#include "board/view/IEliminateView.h"

namespace Tolvar::Eliminate {

/// A flip-book: shows pictures one after the other, each as long, on a renderer that its owner has. The last one stays.
class FrameAnimView {
public:
    using Frames = std::vector<std::shared_ptr<Engine::Sprite>>;
    FrameAnimView(Engine::SpriteRenderer& pSkin, Frames pFrames)
        : mSkin(pSkin), mFrames(std::move(pFrames)), mLast(std::max(static_cast<float>(mFrames.size()) - 1, 0.0f)) {}

    /// pCompleted is called with the last picture, unless Reset or another play comes first.
    void PlayFrameAnim(float pSeconds, std::function<void()> pCompleted = {});
    void OnEngineUpdate(float pDeltaTime);
    void SetSkin(size_t pFrame);
    /// Shows nothing.
    void Reset();

private:
    Engine::SpriteRenderer& mSkin;
    const Frames mFrames;
    const float mLast;
    ViewTimer mTimer;
    std::function<void()> mCompleted;
};

}  // namespace Tolvar::Eliminate

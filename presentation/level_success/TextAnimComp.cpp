/*
 * Scales a label's characters in turn by changing their vertices each time the label is laid out.
 * PlayAnim hooks Move to the layout, OnLateUpdate advances the time and asks for a new layout, and
 * OnDisable unhooks it.
 */
#include "presentation/level_success/TextAnimComp.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace Tolvar::LevelSuccess {

void TextAnimComp::PlayAnim(const TextAnimConfig& pConfig, std::function<void()> pCompleted) {
    mConfig = pConfig;
    mCompleted = std::move(pCompleted);
    mTime = 0;
    auto* label = Owner().Get<Engine::Label>();
    // A listener of 0 means none, so replaying does not add a second one that would scale twice.
    if (label && !mListener) {
        mListener = label->LaidOut.Add([this](Engine::TextLayout& pLayout) { Move(pLayout); });
    }
    if (label) {
        label->Changed();
    }
}

void TextAnimComp::OnLateUpdate() {
    auto* label = Owner().Get<Engine::Label>();
    // The callback also marks that the animation runs: without one, time does not advance.
    if (!mCompleted || !label) {
        return;
    }
    mTime += Engine::Clock::DeltaTime();
    label->Changed();
    const auto characters = static_cast<float>(label->Layout().Characters.size());
    // Four characters at an interval of 0.1 s and a duration of 0.5 s end at 0.9 s.
    if (mTime >= mConfig.Interval * characters + mConfig.Duration) {
        // Emptied before the call, so that the callback may start a new animation without its own
        // callback being wiped.
        std::exchange(mCompleted, nullptr)();
    }
}

void TextAnimComp::OnDisable() {
    if (auto* label = Owner().Get<Engine::Label>()) {
        label->LaidOut.Remove(std::exchange(mListener, 0));
        label->Changed();
    }
    mCompleted = nullptr;
}

void TextAnimComp::Move(Engine::TextLayout& pLayout) const {
    float begin = 0;
    for (const Engine::TextLayout::Character& character : pLayout.Characters) {
        const float share = mConfig.Duration > 0 ? std::clamp((mTime - begin) / mConfig.Duration, 0.0f, 1.0f) : 1;
        // Advanced before the test below, so a character without vertices still takes its turn.
        begin += mConfig.Interval;
        if (character.FirstVertex < 0) {
            continue;
        }
        const float scale = mConfig.Scale.Evaluate(share, share);
        Engine::Vertex* corners =
            &pLayout.Meshes[static_cast<size_t>(character.Mesh)].Vertices[static_cast<size_t>(character.FirstVertex)];
        const auto middle =
            (corners[0].Position + corners[1].Position + corners[2].Position + corners[3].Position) * 0.25f;
        for (int i = 0; i < 4; ++i) {
            corners[i].Position = middle + (corners[i].Position - middle) * scale;
        }
    }
}

}  // namespace Tolvar::LevelSuccess

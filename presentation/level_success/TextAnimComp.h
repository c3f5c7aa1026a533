#pragma once

#include "engine/ui/Graphics.h"
#include "presentation/level_success/LevelSuccessConfig.h"

namespace Tolvar::LevelSuccess {

/// Lets the characters of the label beside it grow or shrink one after the other.
class TextAnimComp : public Engine::Component {
public:
    void PlayAnim(const TextAnimConfig& pConfig, std::function<void()> pCompleted);

    void OnLateUpdate() override;
    void OnDisable() override;
    /// Around the middle of each character.
    void Move(Engine::TextLayout& pLayout) const;

private:
    TextAnimConfig mConfig;
    std::function<void()> mCompleted;  // while it plays
    float mTime = 0;
    int mListener = 0;
};

}  // namespace Tolvar::LevelSuccess

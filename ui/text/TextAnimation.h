#pragma once

#include "engine/ui/Graphics.h"

namespace Tolvar::Build {

/// Types a text of the interface, letter by letter.
class TextAnimation : public Engine::Component {
public:
    float mStartDelay = 0.4f;
    float mDelay = 0.1f;  ///< seconds for each letter

    void OnPlay(const std::string& pText) {
        if (auto* label = Owner().Get<Engine::Label>()) {
            label->SetText(pText);
            label->MaxVisible = 0;
            StopRoutines();
            StartRoutine(Type(*label));
        }
    }
    OVERRIDE_FIELDS(mStartDelay, mDelay)

private:
    Engine::Task<> Type(Engine::Label& pLabel) {
        co_await Engine::Seconds(mStartDelay);
        const auto count = static_cast<int>(pLabel.Layout().Characters.size());
        for (int shown = 0; shown <= count; ++shown) {
            // The next text may be longer.
            pLabel.MaxVisible = shown < count ? shown : Engine::TextLayout::AllCharacters;
            co_await Engine::Seconds(mDelay);
        }
    }
};

}  // namespace Tolvar::Build

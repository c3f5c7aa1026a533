#pragma once

#include "engine/scene/Templates.h"
#include "engine/ui/Graphics.h"

namespace Tolvar::Build {

/// Breaks the text beside it into lines that flow around an image. It takes the first text that it is given.
class TextAroundImage : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> imageRect;
    float widthPercent = 100;  ///< of a line that may be filled

    void SetText(const std::string& pText);
    /// The text that it began with anew, after the image has moved.
    void RecalculateLayout();

    OVERRIDE_FIELDS(imageRect, widthPercent)
    void OnWake() override;

private:
    void Show(const std::string& pText);
    /// How long a line around this height may be.
    float GetAvailableWidth(float pHeight, float pLineHeight) const;

    std::string originalText;
    bool mIsSet = false;
};

}  // namespace Tolvar::Build

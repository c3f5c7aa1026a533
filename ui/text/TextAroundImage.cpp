/*
 * Wraps a text at its spaces, line by line from the top, measuring each attempt against the width
 * that the image leaves at that height. Heights count from the middle of the rectangle, and the
 * breaks are written into the label's text.
 */
#include "ui/text/TextAroundImage.h"

#include <algorithm>
#include <sstream>

namespace Tolvar::Build {

void TextAroundImage::OnWake() {
    if (const auto* label = Owner().Get<Engine::Label>()) {
        originalText = label->Text();
    }
}

void TextAroundImage::SetText(const std::string& pText) {
    if (!std::exchange(mIsSet, true)) {
        Show(pText);
    }
}

void TextAroundImage::RecalculateLayout() {
    const auto* label = Owner().Get<Engine::Label>();
    // The source is kept apart because the label's text may already contain breaks from an earlier
    // Show.
    if (originalText.empty() && label) {
        originalText = label->Text();
    }
    Show(originalText);
}

float TextAroundImage::GetAvailableWidth(float pHeight, float pLineHeight) const {
    constexpr float Margin = 3, LeastShare = 0.3f;
    const float width = Owner().Rect()->Rect().Size.x, half = width / 2;
    if (!imageRect) {
        return width;
    }
    const auto corners = imageRect->Rect()->WorldCorners();
    const glm::vec3 low = Owner().ToLocal(corners[0]), high = Owner().ToLocal(corners[2]);
    if (pHeight - pLineHeight / 2 < low.y || pHeight - pLineHeight / 2 > high.y) {
        return width;
    }
    const auto beside = [&](float pSpace) { return std::max(pSpace - Margin, LeastShare * width); };
    // An image with its left edge inside leaves only the space to its left. At a width of 400 and
    // an edge at 50 that is 250 - 3 = 247, and never less than 120.
    if (low.x > -half && low.x < half) {
        return beside(low.x + half);
    }
    if (high.x > -half && high.x < half) {
        return beside(half - high.x);
    }
    return low.x <= -half && high.x >= half ? 0 : width;
}

void TextAroundImage::Show(const std::string& pText) {
    auto* label = Owner().Get<Engine::Label>();
    if (!label) {
        return;
    }
    const auto measure = [&](const std::string& pLine) {
        Engine::TextLayout layout;
        layout.Build(pLine, label->Style, {});
        return layout.Extent.Size.x;
    };
    const float lineHeight = label->Style.Size, whole = Owner().Rect()->Rect().Size.x;
    float height = Owner().Rect()->Rect().Size.y / 2;
    std::string shown, line;
    std::istringstream words(pText);
    for (std::string word; std::getline(words, word, ' ');) {
        const std::string longer = line.empty() ? word : line + " " + word;
        const bool fits = measure(longer) * widthPercent / 100 <= GetAvailableWidth(height, lineHeight);
        if (fits || line.empty()) {  // a word is never broken
            line = longer;
            continue;
        }
        shown += line + "\n";
        line = word;
        height -= lineHeight;
        const float bottom = -Owner().Rect()->Rect().Size.y / 2;
        // Moves a word below the image with blank lines while less than half the width is free. At
        // a width of 400, a word of 150 skips a space of 120, but one of 300 stays in a space of
        // 247. The bottom ends the search.
        while (measure(word) > GetAvailableWidth(height, lineHeight) && height > bottom &&
               GetAvailableWidth(height, lineHeight) < whole / 2) {
            shown += "\n";
            height -= lineHeight;
        }
    }
    shown += line;
    if (label->Text() != shown) {
        label->SetText(shown);
    }
}

}  // namespace Tolvar::Build

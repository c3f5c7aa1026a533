/*
 * Finds overlapping texts by comparing boxes in world space. It first gathers the boxes of the
 * labels and of the button pictures in the given windows, then holds each text against each of
 * these parts.
 */
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"

#include <string>
#include <vector>

namespace Engine {

/// The texts in some windows that lie on another text, or on the picture of a button that is not theirs.
inline std::vector<std::string> TextsInTheWay(const std::vector<const SceneObject*>& pWindows) {
    struct Part {
        const SceneObject* mObject;
        // Empty for the picture of a button.
        std::string mText;
        glm::vec2 mMin, mMax;
    };
    const auto partOf = [](const SceneObject& pObject, const std::string& pText, const Rectangle& pPlace) {
        return Part{&pObject, pText, pObject.ToWorld({pPlace.Min, 0}), pObject.ToWorld({pPlace.Max(), 0})};
    };
    std::vector<Part> texts, parts;
    for (const SceneObject* window : pWindows) {
        for (Label* label : window->GetAllInChildren<Label>()) {
            Rectangle place = label->Layout().Extent;
            // A size of 30 takes 3 off at the top and 3 at the bottom, so lines that merely stand
            // close are not reported.
            const float room = label->Layout().Size / 10;  // in lines, above and below
            place.Min.y += room;
            place.Size.y -= 2 * room;
            texts.push_back(partOf(label->Owner(), label->Text(), place));
        }
        for (const Button* button : window->GetAllInChildren<Button>()) {
            if (const Picture* picture = button->Owner().GetInChildren<Picture>()) {
                parts.push_back(partOf(picture->Owner(), "", picture->Owner().Rect()->Rect()));
            }
        }
    }
    parts.insert(parts.end(), texts.begin(), texts.end());

    std::vector<std::string> found;
    for (const Part& text : texts) {
        for (const Part& part : parts) {
            // The width and height two boxes share: 0 to 10 and 8 to 20 share 2. Boxes that just
            // touch share 0 and do not count.
            const glm::vec2 common = glm::min(text.mMax, part.mMax) - glm::max(text.mMin, part.mMin);
            // Also keeps a text from being compared with itself, since the texts are among the
            // parts.
            const bool isLayer = part.mText == text.mText;  // of a text with some depth
            // A label below the picture in the tree belongs to that button. Two different texts
            // that overlap are usually reported twice, once from each side.
            if (!isLayer && !text.mObject->IsBelow(*part.mObject) && common.x > 0 && common.y > 0) {
                found.push_back(text.mText + " on " + part.mObject->Name);
            }
        }
    }
    return found;
}

}  // namespace Engine

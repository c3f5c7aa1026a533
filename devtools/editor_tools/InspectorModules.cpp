/*
 * Turns the state of inspector widgets into display text, a selection and named fields. In the
 * button group, the label list also sets how many buttons show, and a press settles the selection
 * before the callback runs, so the callback sees the new choice.
 */
#include "devtools/editor_tools/InspectorModules.h"

#include "engine/core/Call.h"
#include "framework/util/Format.h"

namespace Orvale {

std::string QsInspectorProgressModule::customValueString() const {
    return customValueStringGetter ? customValueStringGetter(currentProgress, progressMaxValue, progressMinValue)
                                   : ZelFramework::Format("{0:F2}/{1:F2}", currentProgress, progressMaxValue);
}

void QsInspectorVerticalButtonGroupModule::RichButtonLabels(const std::vector<std::string>& pLabels) {
    mShowButtonNum = static_cast<int>(pLabels.size());
    // Stops at the shorter list: two labels replace the first two and leave "Button3" and
    // "Button4" standing.
    std::copy_n(pLabels.begin(), std::min(pLabels.size(), ButtonLabels.size()), ButtonLabels.begin());
}

void QsInspectorVerticalButtonGroupModule::Press(int pButton) {
    // The fold button still reaches the callback, but the earlier choice stays.
    if (FoldButtonIndex != pButton) {
        SelectButtonIndex = pButton;
    }
    Engine::Call(OnClickButton, pButton);
}

void QsInspectorVerticalButtonGroupModule::Describe(Engine::Fields& pFields) {
    constexpr const char* Labels[] = {"_button1Label", "_button2Label", "_button3Label", "_button4Label"};
    pFields("_buttonSize", ButtonSize);
    pFields("_showButtonNum", mShowButtonNum);
    pFields("_groupName", GroupName);
    for (size_t i = 0; i < std::size(Labels); ++i) {
        // ButtonLabels needs at least four entries here, since the index runs over the four names.
        pFields(Labels[i], ButtonLabels[i]);
    }
    pFields("_usedSelectColor", UsedSelectColor);
    pFields("_selectButtonIndex", SelectButtonIndex);
    LIST_FIELDS(FoldButtonIndex);
}

}  // namespace Orvale

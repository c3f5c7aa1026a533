#pragma once

#include "engine/core/Data.h"

#include <algorithm>
#include <functional>

/// What settings of an editor's tools are put together from: plain values, which the editor draws.
namespace Orvale {

/// A line on which a file or a folder is picked. A copy has the same asset.
struct QsInspectorObjectFilePathConfigModule {
    std::string objFilePath, objFolderPath;
    std::string objAsset;  ///< the address of one
    std::string lineLabel = "ObjGet";
    bool isFolder = false;

    const std::string& GetPath() const { return isFolder ? objFolderPath : objFilePath; }
    FIELDS(objFilePath, objFolderPath, objAsset, lineLabel, isFolder)
};

/// A bar between two buttons.
class QsInspectorProgressModule {
public:
    std::string leftBtnLabel = "Left", rightBtnLabel = "Right";
    float progressMinValue = 0, progressMaxValue = 100, currentProgress = 0;
    bool canSetProgressOnInspector = false;  ///< the bar can be drawn
    std::function<std::string(float pCurrent, float pMax, float pMin)> customValueStringGetter;
    std::function<void()> OnClickLeftBtn, OnClickRightBtn;

    /// Somebody draws the bar.
    void SetMainProgress(float pValue) {
        if (canSetProgressOnInspector) {
            currentProgress = pValue;
        }
    }
    /// "12.50/100.00", unless somebody has other wishes.
    std::string customValueString() const;

    FIELDS(leftBtnLabel, rightBtnLabel, progressMinValue, progressMaxValue, currentProgress, canSetProgressOnInspector)
};

/// Up to four buttons below one another, the last pressed of which stays chosen.
class QsInspectorVerticalButtonGroupModule {
public:
    enum ButtonSizes { Small = 0, Medium = 22, Large = 31, Gigantic = 62 };

    int ButtonSize = Small;
    std::string GroupName = "ButtonGroup";
    std::vector<std::string> ButtonLabels = {"Button1", "Button2", "Button3", "Button4"};
    bool UsedSelectColor = false;
    int SelectButtonIndex = 0;  ///< from 1 on; 0 for none
    int FoldButtonIndex = 0;    ///< the one that is never chosen
    std::function<void(int pButton)> OnClickButton;

    int ShowButtonNum() const { return mShowButtonNum; }
    void SetShowButtonNum(int pCount) { mShowButtonNum = std::clamp(pCount, 1, 4); }
    /// Shows as many as there are labels; those after the fourth count, but are not kept.
    void RichButtonLabels(const std::vector<std::string>& pLabels);
    void Press(int pButton);
    void Describe(Engine::Fields& pFields);

private:
    int mShowButtonNum = 1;
};

}  // namespace Orvale

#pragma once

#include "engine/scene/Templates.h"
#include "engine/ui/Graphics.h"
#include "world/map/CellPoint.h"

#include <functional>

namespace Tolvar::Build {

/// Tells scripts which cell of the land was tapped. Nothing is told while nobody waits for double clicks.
class BuildSceneView : public Engine::Component {
public:
    using CallBack = std::function<void(int pCellX, int pCellY)>;
    void OnSetDoubleClickCallBack(CallBack pCallBack) { mDoubleClickCallBack = std::move(pCallBack); }
    void OnClickCallBack(CallBack pCallBack) { mClickCallBack = std::move(pCallBack); }

    /// Who speaks; sides without a label stay silent.
    Engine::Handle<Engine::Label> mDialogueLeftName, mDialogueRightName;
    void OnSetDialogueName(const std::string& pLeftName, const std::string& pRightName);

    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(mDialogueLeftName, mDialogueRightName);
        pFields.MayBeEmpty(mDialogueLeftName, mDialogueRightName);
    }
    void OnLateUpdate() override;

private:
    CallBack mClickCallBack, mDoubleClickCallBack;
    double mLastClickTime = -1;
    bool mIsPressed = false;  // by one finger, which has not moved away
    glm::vec2 mPressedPlace = glm::vec2(0);
    CellPoint mPressedCell = {};
};

}  // namespace Tolvar::Build

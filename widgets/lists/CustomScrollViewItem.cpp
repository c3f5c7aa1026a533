/*
 * Fills and places the rows of a vertical list in which a fixed number of rows is reused. The
 * getter and the renderer have to be set before Init, which shows the first index. After that
 * OnValueChanged works out from the parent's position whether this row has left the window, and
 * ChangeIndex brings it to the other end: it asks for the model, fills the controls and sets the
 * position.
 */
#include "widgets/lists/CustomScrollViewItem.h"

#include "engine/core/Call.h"
#include "engine/core/Settings.h"
#include "framework/core/ZelDriver.h"
#include "framework/util/Format.h"
#include "resources/IResService.h"

using namespace Engine;
using ZelFramework::Format;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {

void CustomScrollViewItem::AddGetModelListener(std::function<CustomScrollViewItemModel(int)> pOnGetModel,
                                               std::function<void(int, SceneObject&)> pOnRender) {
    mGetModel = std::move(pOnGetModel);
    mOnRender = std::move(pOnRender);
}

void CustomScrollViewItem::Init(int pIndex, int pSpawnNum, float pSpacing) {
    // With -1, an index from 0 on counts as new, so ChangeIndex doesn't skip the first one.
    // mHeight and mPitch have to be set before that call, which places the row with them.
    mIndex = -1;
    mSpawnNum = pSpawnNum;
    mHeight = Owner().Rect()->Rect().Size.y;
    mPitch = mHeight + pSpacing;
    ChangeIndex(pIndex);
    if (auto* button = Owner().Find<Button>("root/Btn_BG1")) {
        button->Clicked.Add([this] { ShowPopup(true); });
    }
    if (auto* button = Owner().Find<Button>("root/Btn_ClosePoup")) {
        button->Clicked.Add([this] { ShowPopup(false); });
    }
}

void CustomScrollViewItem::ChangeIndex(int pNewIndex) {
    const auto model = mGetModel && pNewIndex != mIndex ? mGetModel(pNewIndex) : CustomScrollViewItemModel();
    if (model == CustomScrollViewItemModel()) {
        return;
    }
    // The renderer runs before mIndex changes, so Index() still gives the old row meanwhile; the
    // new one comes as its argument.
    Engine::Call(mOnRender, pNewIndex, Owner());
    mIndex = pNewIndex;
    SetModel(model);
    RectTransform& rect = *Owner().Rect();
    // y grows upwards, and half the height leads to the row's middle: with a height of 100 and a
    // spacing of 10, index 2 lies at -220 - 50 = -270.
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, -mPitch * static_cast<float>(mIndex) - mHeight / 2});
    ShowPopup(false);
}

void CustomScrollViewItem::OnValueChanged() {
    const float scrolled = Owner().Parent()->Rect()->AnchoredPosition().y;
    const int first = static_cast<int>(std::floor(scrolled / mPitch));
    const int end = first + mSpawnNum;
    if (mIndex < first || mIndex >= end) {
        // With 5 rows, a pitch of 110 and 250 scrolled, the window holds rows 2 to 6, so row 1
        // becomes row 6. Pulled past the start, the list asks for index -1, for which the getter
        // has to return an empty model.
        ChangeIndex(mIndex < first ? mIndex + mSpawnNum : mIndex - mSpawnNum);
        SetActive(true);
    }
}

void CustomScrollViewItem::SetActive(bool pActivate) {
    auto* icon = Owner().Find<Picture>("root/Btn_BG1/icon");
    // The icon's state stands for the labels, too: if it fits already, they are left as they are.
    if (!icon || icon->Enabled() == pActivate) {
        return;
    }
    icon->SetEnabled(pActivate);
    for (const char* text : {"root/txt", "root/Btn_BG1/count"}) {
        if (auto* label = Owner().Find<Label>(text)) {
            label->SetEnabled(pActivate);
        }
    }
}

std::string CustomScrollViewItem::CountText(const CustomScrollViewItemModel& pModel) {
    if (pModel.Id <= 10000) {
        return Format("X{0}", pModel.Count);
    }
    // Fractions are cut off. 3700 gives "1h 1m" without its 40 seconds, and 90 gives "1m 30s".
    const auto duration = static_cast<int64_t>(pModel.Count);
    const int64_t seconds = duration % 60, minutes = duration / 60 % 60, hours = duration / 3600 % 24;
    if (duration >= 3600) {
        return Format("{0}h ", hours) + (minutes > 0 ? Format("{0}m", minutes) : "");
    }
    return duration < 60 ? Format("{0}s", seconds)
                         : Format("{0}m ", minutes) + (seconds > 0 ? Format("{0}s", seconds) : "");
}

void CustomScrollViewItem::SetModel(const CustomScrollViewItemModel& pModel) {
    auto* icon = Owner().Find<Picture>("root/Btn_BG1/icon");
    if (!icon) {
        return;
    }
    icon->Sprite = ZelDriver::GlobalResSvc ? ZelDriver::GlobalResSvc->LoadAsset<Sprite>(pModel.Sprite) : nullptr;
    if (auto* text = Owner().Find<Label>("root/txt")) {
        text->SetText(pModel.Describe);
    }
    if (auto* count = Owner().Find<Label>("root/Btn_BG1/count")) {
        count->SetText(CountText(pModel));
    }
    // A text that doesn't start with a number counts as level 0. At an HFLevel of 5, a row for "4"
    // is marked and can't be pressed, while one for "5" still can.
    const bool isPast = std::atoi(pModel.Describe.c_str()) < Settings::Get().GetInt("HFLevel");
    if (auto* button = Owner().Find<Button>("root/Btn_BG1")) {
        button->SetEnabled(!isPast);
    }
    for (const char* mark : {"root/BG1Mask", "root/BgMask", "root/Gou"}) {
        if (auto* picture = Owner().Find<Picture>(mark)) {
            picture->SetEnabled(isPast);
        }
    }
}

void CustomScrollViewItem::ShowPopup(bool pShown) {
    SceneObject* popup = Owner().Find("root/Poup");
    SceneObject* close = Owner().Find("root/Btn_ClosePoup");
    if (popup && close) {
        popup->SetActive(pShown);
        close->SetActive(pShown);
    }
}

void CustomScrollViewItem::Move(const glm::vec2& pAnchoredPos, float pDuration, const Curve& pMoveCurve) {
    const glm::vec2 from = Owner().Rect()->AnchoredPosition();
    // Two moves at once would both write the position. The curve is captured as a copy, because
    // the routine goes on after this call.
    StopRoutine(mMove);
    mMove = StartRoutine(Over(pDuration, [=, this](float pTime) {
        Owner().Rect()->SetAnchoredPosition(glm::mix(from, pAnchoredPos, pMoveCurve.Evaluate(pTime)));
    }));
}

}  // namespace Tolvar::Eliminate

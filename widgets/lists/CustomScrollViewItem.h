#pragma once

#include "engine/core/Curve.h"
#include "engine/ui/Controls.h"

namespace Tolvar::Eliminate {

/// What a row shows: a reward that is unlocked at a level.
struct CustomScrollViewItemModel {
    std::string Sprite;
    std::string Describe;  ///< the level
    double Count = 0;      ///< how many of it, or for how many seconds when the id is above 10,000
    double Id = 0;

    /// A model that equals a new one stands for no row.
    bool operator==(const CustomScrollViewItemModel&) const = default;
};

/// One of a few rows that a vertical list uses again and again: the one that leaves the window at one end comes back at
/// the other.
class CustomScrollViewItem : public Engine::Component {
public:
    void AddGetModelListener(std::function<CustomScrollViewItemModel(int)> pOnGetModel,
                             std::function<void(int, Engine::SceneObject&)> pOnRender);
    /// pSpawnNum is how many rows the list has made.
    void Init(int pIndex, int pSpawnNum, float pSpacing);
    int Index() const { return mIndex; }
    /// Nothing happens when there is no model for it.
    void ChangeIndex(int pNewIndex);
    /// The list has scrolled.
    void OnValueChanged();
    void Move(const glm::vec2& pAnchoredPos, float pDuration, const Engine::Curve& pMoveCurve);
    void SetActive(bool pActivate);

    static std::string CountText(const CustomScrollViewItemModel& pModel);

private:
    void SetModel(const CustomScrollViewItemModel& pModel);
    void ShowPopup(bool pShown);

    std::function<CustomScrollViewItemModel(int)> mGetModel;
    std::function<void(int, Engine::SceneObject&)> mOnRender;
    int mIndex = -1;
    int mSpawnNum = 0;
    float mPitch = 0;  // from one row to the next
    float mHeight = 0;
    int mMove = 0;
};

}  // namespace Tolvar::Eliminate

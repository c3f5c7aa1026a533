/*
 * Moves a strip of decorations by the change in the main list's scroll position. The list's event
 * leads to Follow, which turns the change into a distance, and Move shifts the items and, when
 * circulating, brings one that has left round to the other end.
 */
#include "widgets/lists/QsLuaListScrollSubView.h"

using Engine::SceneObject;

namespace Orvale::UI {

void QsLuaListScrollSubView::OnEnable() {
    // Disabling does not remove the listener here, so an earlier one is taken off before a new one
    // is added.
    OnDestroy();  // not twice
    if (mainView) {
        mListener = mainView->OnScrollPositionChangeWithParamEvent.Add([this](double pPosition) { Follow(pPosition); });
    }
}

void QsLuaListScrollSubView::OnDestroy() {
    if (mainView) {
        mainView->OnScrollPositionChangeWithParamEvent.Remove(mListener);
    }
}

void QsLuaListScrollSubView::Follow(double pPosition) {
    // The first position is only remembered, as there is nothing to compare it with. After that,
    // going from 0.75 to 0.5 with a unitLength of 100 moves by -25, which is downwards.
    const std::optional<double> before = std::exchange(mLastPosition, pPosition);
    if (contentNode && before) {
        Move(unitLength * static_cast<float>(pPosition - *before));
    }
}

void QsLuaListScrollSubView::Move(float pWay) {
    // A copy, because changing the sibling order below alters the children themselves.
    const std::vector<SceneObject*> items(contentNode->Children().begin(), contentNode->Children().end());
    const bool isUp = pWay > 0;
    const auto move = [&](SceneObject& pItem) {
        pItem.SetLocalPosition(pItem.LocalPosition() + glm::vec3(0, pWay, 0));
    };
    if (items.empty()) {
        return;
    }
    if (items.size() == 1 || !useCirculate) {
        // Stops once the item is fully outside on the side it moves to. A move the other way is
        // tested against the opposite edge, so it can return.
        if (!IsBeyond(*items.front(), isUp)) {
            move(*items.front());
        }
        return;
    }
    for (SceneObject* item : items) {
        move(*item);
    }
    // What has left touches the item at the other end.
    SceneObject& leaving = isUp ? *items.front() : *items.back();
    const SceneObject& other = isUp ? *items.back() : *items.front();
    if (IsBeyond(leaving, isUp)) {
        // Half of each height lies between the two middles: heights of 40 and 60 put the items 50
        // apart.
        const float way = (leaving.Rect()->Rect().Size.y + other.Rect()->Rect().Size.y) / 2;
        leaving.SetLocalPosition(other.LocalPosition() + glm::vec3(0, isUp ? -way : way, 0));
        // The sibling order has to follow the order from top to bottom, since the first and last
        // children are taken as the two ends.
        isUp ? leaving.SetAsLastSibling() : leaving.SetAsFirstSibling();
    }
}

/// Fully above the strip's window, or below it.
bool QsLuaListScrollSubView::IsBeyond(const SceneObject& pItem, bool pUpwards) const {
    const auto corners = pItem.Rect()->WorldCorners();
    const auto window = contentNode->Rect()->WorldCorners();
    const auto byHeight = [](const glm::vec3& pOne, const glm::vec3& pOther) { return pOne.y < pOther.y; };
    return pUpwards ? std::ranges::min(corners, byHeight).y > std::ranges::max(window, byHeight).y
                    : std::ranges::max(corners, byHeight).y < std::ranges::min(window, byHeight).y;
}

}  // namespace Orvale::UI

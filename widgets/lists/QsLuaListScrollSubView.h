#pragma once

#include "engine/scene/Templates.h"
#include "widgets/lists/QsLuaListScrollView.h"

namespace Orvale::UI {

/// A strip of decorations beside a list that moves when the list scrolls.
class QsLuaListScrollSubView : public Engine::Component {
public:
    Engine::Handle<QsLuaListScrollView> mainView;
    Engine::Handle<Engine::SceneObject> contentNode;  ///< its children are the strip, one below the other
    float unitLength = 100;                           ///< the way from one end of the list to the other
    bool useCirculate = false;                        ///< what leaves at one end comes in at the other

    void OnEnable() override;
    void OnDestroy() override;
    OVERRIDE_FIELDS(mainView, contentNode, unitLength, useCirculate)

private:
    void Follow(double pPosition);
    void Move(float pWay);
    bool IsBeyond(const Engine::SceneObject& pItem, bool pUpwards) const;

    int mListener = 0;
    std::optional<double> mLastPosition;
};

}  // namespace Orvale::UI

#pragma once

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Canvas.h"

namespace Tolvar {

/// Fits the canvas beside it: by the width on screens as tall as a phone's; on broader ones all of a phone's screen has
/// room.
class QsCanvasScalerAdpter : public Engine::Component {
public:
    glm::vec2 DefaultVerticalScreenSize = {1080, 1917};
    void OnEnable() override;
    OVERRIDE_FIELDS(DefaultVerticalScreenSize)
};

}  // namespace Tolvar

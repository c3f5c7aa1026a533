#pragma once

#include "game/GMView.h"

namespace Tolvar {

/// For whoever develops the game: keys that change its speed, give and take moves and win levels, and a panel with the
/// rest.
struct GMSvc {
    bool Enable = false;
    GMView View;

    void Init(bool pEnable);
    void Update();
};

}  // namespace Tolvar

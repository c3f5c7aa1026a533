#pragma once

namespace Tolvar {

/// Keys for whoever develops the game, on a keyboard: they change its speed, give and take moves, and win levels.
struct GMSvc {
    bool Enable = false;
    void Update() const;
};

}  // namespace Tolvar

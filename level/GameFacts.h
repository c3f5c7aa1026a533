#pragma once

#include "board/model/RunningLevel.h"
#include "board/pipeline/EcsController.h"
#include "framework/device/PerformanceScaler.h"

namespace ZelFW {
class PackageVersionInfoStorage;
}

namespace Tolvar {

/// What levels must know of the game around them. Its root object fills it in, the switches from the first scene.
struct GameFacts {
    static GameFacts& Get() {
        static GameFacts sFacts;
        return sFacts;
    }

    Eliminate::EliminateMode EliminateMode = Eliminate::EliminateMode::Logic30_ViewAppFrame;
    int AppFrame = 60;               ///< frames a second
    int MaxLevel = 0;                ///< 0 until the tables are there: as many as they have
    bool IsEnableDDA = false;        ///< levels may adjust themselves to the player
    bool IsSingleClickMode = false;  ///< one tap sets off special pieces
    bool EnableView = true;          ///< while developing, the board may be played unseen
    bool EnablePCPackageInEditor =
        false;  ///< developers' top levels lie in "PCLevel/TopLevels", two folders above the data
    bool EnableRecordDataStates = false;  ///< see DataStateRecorderMgr
    ZelFramework::PerformanceScaler Quality;
    float BgScaleRatio = 1;  ///< see CameraMgr

    GameState State = GameState::Default;
    const ZelFW::PackageVersionInfoStorage* Versions = nullptr;  ///< of the package and of what was downloaded
    bool IsDevelopment = false;                                  ///< the package is one for developers
};

}  // namespace Tolvar

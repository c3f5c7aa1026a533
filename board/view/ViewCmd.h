#pragma once

#include "board/model/GridPosition.h"
#include "board/model/ViewApi.h"

#include <glm/vec3.hpp>

namespace Engine {
class Curve;
}

namespace Tolvar::Eliminate {

class IEliminateView;

/// What a view is to show. Each command uses the fields that BoardView gives it; what they point to holds for the call.
struct ViewCmd {
    ViewCmdType Cmd;
    float Duration = 0;
    float Delay = 0;
    glm::vec3 SelfPos = glm::vec3(0);
    glm::vec3 TargetPos = glm::vec3(0);
    glm::vec3 Vec3Arg = glm::vec3(0);
    GridPosition GPosArg;
    bool BoolArg = false;
    int IntArg = 0;
    float FloatArg = 0;

    bool IsSwapBegin = false;
    int SwapDir = 0;
    CellType FromCell = CellType::None;
    int CurHp = 0;
    int PreHp = 0;   ///< before the hit
    int EliDir = 0;  ///< where the hit comes from; as in Cue
    CombineAnimType CombineAnim = CombineAnimType::Center;
    ColorType TargetColor = ColorType::None;
    bool IsBySuper = false;
    bool IsRainbowCreateProp = false;
    bool IsThrown = false;  ///< an obstacle gives the reward
    int AddOrderInLayer = 0;
    int GoalId = 0;  ///< to be counted when it arrives; 0 for none
    Entity* TargetCell = nullptr;
    const EliminateRocketDatas* Rocket = nullptr;
    const Engine::Curve* AnimCurve = nullptr;
};

}  // namespace Tolvar::Eliminate

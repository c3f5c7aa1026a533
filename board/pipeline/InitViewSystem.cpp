#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Props.h"
#include "board/rules/LogicSystems.h"

namespace Tolvar::Eliminate {

/// Gives what is new a LogicView, and a picture where the board is shown. Rules only ask whether there is the former:
/// pieces wait for it before they fall, so that all boards play alike.
void InitViewSystem(EcsEnv& pEnv) {
    for (Entity& entity : pEnv.Context.TakeEntered<ResourceInfo>()) {
        ViewType type = ViewType::None;
        if (entity.Has<Cell>() || entity.Has<BigCell>()) {
            type = ViewType::CellView;
        } else if (entity.Has<LogicEffect>()) {
            type = ViewType::EffectView;
        } else if (entity.Is<IsGrid>() || entity.Is<IsBirdExit>() || entity.Is<IsSlideEnter>() ||
                   entity.Is<IsSlideExit>()) {
            type = ViewType::StaticView;
        } else {
            continue;
        }
        if (entity.Has<LogicView>()) {
            pEnv.ViewApi->Despawn(entity);
        }
        entity.Replace<LogicView>({.ViewType = type});
        pEnv.ViewApi->InitView(entity);
    }
}

}  // namespace Tolvar::Eliminate

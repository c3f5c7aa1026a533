#include "board/model/components/Obstacles.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// Shows the colour that it waits for.
class JellyFishView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        ShowColor(pEntity.Get<JellyFishData>().Color);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::ChangeColor) {
            ShowColor(pCmd.TargetColor);
        }
    }

private:
    void ShowColor(ColorType pColor) { ShowWanted(LogicApi::TransformCellType2CellId(CellType::Normal, pColor, 1)); }
};

}  // namespace

const KindView kJellyFishView = {.Create = Make<JellyFishView>};

}  // namespace Tolvar::Eliminate

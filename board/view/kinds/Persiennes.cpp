#include "board/model/components/Obstacles.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// Shows what it collects, and how much of that it still waits for.
class PersiennesView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        const auto& collector = pEntity.Get<CollectorData>();
        ShowWanted(collector.CellId, collector.RemainCount);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            ShowWanted(Shown()->Get<CollectorData>().CellId, pCmd.CurHp);
        }
    }
};

}  // namespace

const KindView kPersiennesView = {.Sounds = {.Hit = 2070, .Break = 2072}, .Create = Make<PersiennesView>};

}  // namespace Tolvar::Eliminate

#include "board/model/components/Obstacles.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// Shows what it gives on its target, once the cover is off.
class PunchStrengthTesterView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        ShowPrize(pEntity.Get<Hp>().Value);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            ShowPrize(pCmd.CurHp);
        } else if (pCmd.Cmd == ViewCmdType::PunchStrengthTesterDeathTwinkle) {
            PlaySound(Sound::PunchWarningMul);
            mAnims.Play(ECellAnimType::QuickShaking);
        }
    }

private:
    void ShowPrize(int pHp) {
        constexpr int HpWithoutCover = 3;
        const auto* prize = Shown()->TryGet<PunchStrengthTesterPropData>();
        if (prize && pHp <= HpWithoutCover) {
            ShowWanted(LogicApi::TransformCellType2CellId(prize->PropType, ColorType::None, 1), 0, 0.28f);
        }
    }
};

}  // namespace

const KindView kPunchStrengthTesterView = {.Sounds = {.Hit = 2512, .Break = 2515},
                                           .Create = Make<PunchStrengthTesterView>};

}  // namespace Tolvar::Eliminate

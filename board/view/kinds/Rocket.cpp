#include "board/model/components/Obstacles.h"
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"
#include "engine/animation/Tween.h"

using Engine::Tweens;

namespace Tolvar::Eliminate {
namespace {

/// Once it is open, it shows the colours of its rockets. One rises, bursts, and its parts fly on in arcs.
class RocketView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        ShowRockets();
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            ShowRockets();
        } else if (pCmd.Cmd == ViewCmdType::EliminateBigRocket) {
            ShowRockets();
            Launch(*pCmd.Rocket);
        }
    }

private:
    template <class Visit>
    void EachPart(Visit&& pVisit) {
        for (const EntityRef ref : Shown()->Get<BigCell>().CellLst) {
            if (const Entity* part = Env().Context.Find(ref)) {
                pVisit(*part);
            }
        }
    }

    void ShowRockets() {
        constexpr int OpenHp = 4;
        std::vector<ColorSign> signs;
        EachPart([&](const Entity& pPart) {
            const auto* rocket = pPart.TryGet<RocketData>();
            if (rocket && pPart.Get<Hp>().Value > 0 && Shown()->Get<Hp>().Value <= OpenHp) {
                const glm::vec3 place = pPart.Get<Position>().Value.ConvertViewVector3() - GetPos();
                signs.push_back({rocket->Color, glm::vec2(place) / EliSize()});
            }
        });
        ShowColors(signs);
    }

    static void Fly(EliminatePool& pPool, std::vector<glm::vec3> pWay, float pTime) {
        if (auto* rocket = pPool.PlayEffect(EliPoolEnum::RocketCellTrailEffectView, pWay.front())) {
            Tweens::Path(*rocket->Go(), std::move(pWay), pTime);
            rocket->DelayDestroy(pTime);
        }
    }

    void Launch(const EliminateRocketDatas& pRocket) {
        constexpr int ArcSteps = 8;
        const float height = static_cast<float>(Env().Settings->Cells.RocketCfg.BigRocketFlyHeight_100) / 100;
        const Entity* part =
            Env().Context.Find(Shown()->Get<BigCell>().CellLst.at(static_cast<size_t>(pRocket.Id - 1)));
        const glm::vec3 begin = part ? part->Get<Position>().Value.ConvertViewVector3() : GetPos();
        const glm::vec3 top = begin + glm::vec3(0, height, 0);
        Fly(mPool, {begin, top}, pRocket.FlyStage1Time);
        mPool.After(pRocket.FlyStage1Time, [&pool = mPool, top, flights = pRocket.Datas] {
            pool.PlayEffect(EliPoolEnum::RocketCellSplitBoomEffectView, top);
            for (const EliminateRocketData& flight : flights) {
                const glm::vec3 end = flight.TargetPos.ConvertViewVector3();
                std::vector<glm::vec3> way;
                for (int i = 0; i <= ArcSteps; ++i) {
                    way.push_back(BezierCurveUtil::GetBezier2Pos(static_cast<float>(i) / ArcSteps, top,
                                                                 flight.CtrlPos.ConvertViewVector3(), end));
                }
                Fly(pool, std::move(way), flight.FlyStage2Time);
                pool.After(flight.FlyStage2Time,
                           [&pool, end] { pool.PlayEffect(EliPoolEnum::RocketCellBoomEffectView, end); });
            }
        });
    }
};

}  // namespace

const KindView kRocketView = {.Sounds = {.Click = 2479, .Hit = 2098, .Break = 2472}, .Create = Make<RocketView>};

}  // namespace Tolvar::Eliminate

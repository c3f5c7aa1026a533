#include "presentation/level_success/StepToProp.h"

#include "board/model/components/Records.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "board/view/EffectView.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/core/HConst.h"
#include "presentation/level_success/Flight.h"
#include "presentation/level_success/LSAgent.h"

#include <algorithm>

using BT::NodeState;

namespace Tolvar::LevelSuccess {

using namespace Eliminate;

namespace {

constexpr float CHECK_TIME = 0.2f;
constexpr int PropSortOrder = 5160;  // over the moves that it comes from

}  // namespace

CellType GetRandomProp(const StepToPropConfig& pConfig) {
    float sum = 0;
    for (const PropConfig& prop : pConfig.Props) {
        sum += std::max(0.0f, prop.Probability);
    }
    float draw = Engine::Random::Range(0.0f, sum);
    CellType last = CellType::Bomb;
    for (const PropConfig& prop : pConfig.Props) {
        if (prop.Probability > 0) {
            last = prop.Prop;
            if (draw < prop.Probability) {
                break;
            }
            draw -= prop.Probability;
        }
    }
    return last;
}

struct StepToProp::Flying {
    std::unique_ptr<RewardItemView> View;
    GridPosition Target;
    CellType Prop;
    float ConvertTime;  // left until the board has the piece
    bool IsConverted = false;
    bool HasArrived = false;
};

StepToProp::StepToProp(LSAgent& pAgent) : mAgent(pAgent), mConfig(pAgent.Config.StepToProp) {}
StepToProp::~StepToProp() = default;

void StepToProp::OnInitialize(BT::IContext&, BT::IAgent&) {
    LogicApi& logic = *mAgent.Env().LogicApi;
    mTargets = logic.GetGridsInCurBoard(LogicApi::Pieces::Normal);
    Engine::Random::Shuffle(mTargets);
    // What was not drawn when the coins were predicted does not fly.
    const size_t count =
        std::min({mTargets.size(), mAgent.RandomPropList.size(), static_cast<size_t>(std::max(0, mAgent.RemainStep))});
    mTargets.resize(count);
    for (GridPosition target : mTargets) {
        logic.LockGrid(*logic.GetGrid(target), GridLockReason::GenThrowing, 999, true);
    }
    mFlying.clear();
    mLaunched = 0;
    mAcceleratorTime = mCheckTime = 0;
}

NodeState StepToProp::OnUpdate(BT::IContext&, BT::IAgent&) {
    if (mAgent.IsSkipped()) {
        mAgent.SetStepCountText(0);
        return NodeState::Success;
    }
    const float delta = Engine::Clock::DeltaTime();
    if (mLaunched < mTargets.size()) {
        mAcceleratorTime += delta;
        for (; mAcceleratorTime > mConfig.IntervalTime && mLaunched < mTargets.size();
             mAcceleratorTime -= mConfig.IntervalTime) {
            Launch(mLaunched++);
            mAgent.SetStepCountText(mAgent.RemainStep - static_cast<int>(mLaunched));
        }
    }
    // The board has the piece before its picture arrives, however long the frame was.
    for (Flying& flying : mFlying) {
        flying.ConvertTime -= delta;
        if (flying.ConvertTime <= 0 && !flying.IsConverted) {
            flying.IsConverted = true;
            Convert(flying);
        }
        flying.View->OnEngineUpdate(delta);
    }
    std::erase_if(mFlying, [](const Flying& pFlying) { return pFlying.HasArrived; });

    const bool rests = mLaunched == mTargets.size() && mFlying.empty() && mAgent.Env().FallDownApi->State.IsBoardStable;
    if (rests && mCheckTime >= CHECK_TIME) {
        return NodeState::Success;
    }
    mCheckTime = rests ? mCheckTime + delta : 0;
    return NodeState::Running;
}

void StepToProp::Launch(size_t pIndex) {
    EcsEnv& env = mAgent.Env();
    const GridPosition target = mTargets[pIndex];
    const CellType prop = mAgent.RandomPropList[pIndex];
    const PropConfig* config = mConfig.Find(prop);
    const Engine::SceneObject* from = mAgent.Node(mConfig.GenerateBeginNodePath);
    const glm::vec3 end = mAgent.BoardToUI(mAgent.PlaceOf(target));

    Flying& flying = mFlying.emplace_back();
    flying.View = std::make_unique<RewardItemView>(config ? config->TemplateName : "", nullptr, mAgent.PieceScaleInUI(),
                                                   mConfig.TrailTemplateName);
    flying.Target = target;
    flying.Prop = prop;
    flying.View->SetLayer(ZelFramework::HConst::SortingLayer::UI);
    flying.View->SetOrderInLayer(PropSortOrder);
    flying.View->OnSpawn();
    RewardItemView::Flight flight = MakeFlight(mConfig.Fly, from ? from->Position() : end, end);
    flying.ConvertTime = flight.Duration * mConfig.GenerateInBoardTimeRatio - 0.035f;
    flying.View->PlayFlyAnim(std::move(flight), [this, view = flying.View.get()] {
        std::ranges::find(mFlying, view, [](const Flying& pFlying) { return pFlying.View.get(); })->HasArrived = true;
    });
    env.AudioApi->PlaySound(Engine::Random::Range(2155, 2158));
}

void StepToProp::Convert(const Flying& pFlying) {
    EcsEnv& env = mAgent.Env();
    const EliData data = {.Reason = EliminateReason::ConvertToOtherCell,
                          .EliType = EliType::OnLevelSuccess,
                          .EliIndex = env.EliminateApi->NextEliminateIndex()};
    env.GenerateApi->ConvertToOtherCell(data, CellGeneratingType::GenerateAnywhere, {.Type = pFlying.Prop},
                                        *env.LogicApi->GetGrid(pFlying.Target), 0);
    mAgent.Game.View.GetPool().PlayEffect(EliPoolEnum::GenRewardPropEffectView, mAgent.PlaceOf(pFlying.Target));
}

void StepToProp::OnTerminate(BT::IContext&, BT::IAgent&) {
    // Cells that nothing has reached are free again.
    for (size_t i = 0; i < mTargets.size(); ++i) {
        const auto flying = std::ranges::find(mFlying, mTargets[i], &Flying::Target);
        if (i >= mLaunched || (flying != mFlying.end() && !flying->IsConverted)) {
            if (Entity* grid = mAgent.Env().LogicApi->GetGrid(mTargets[i])) {
                grid->Set<LockingGrid>(false);
            }
        }
    }
    mFlying.clear();
    mTargets.clear();
}

}  // namespace Tolvar::LevelSuccess

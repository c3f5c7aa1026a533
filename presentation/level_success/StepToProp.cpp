/*
 * Turns remaining moves into special pieces on the board. The constructor picks and locks one
 * normal piece per move; IsOver, called each frame, launches the flights, converts each target
 * shortly before its picture lands, and waits for the board to rest. mIndex parts launched targets
 * from waiting ones, and mItemViews holds the flights under way. From these two the destructor
 * knows which locks are left when the step is skipped.
 */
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
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"
#include "presentation/level_success/FlyingView.h"
#include "presentation/level_success/LSAgent.h"

#include <algorithm>

namespace Tolvar::LevelSuccess {

using namespace Eliminate;

namespace {

constexpr float CHECK_TIME = 0.2f;
constexpr int PropSortOrder = 5150;  // over the moves that it comes from

}  // namespace

CellType GetRandomProp(const LSAgent& pAgent) {
    if (pAgent.Game.Level.Activities->CheckIsHFCollectFly()) {
        return CellType::Fly;
    }
    const std::vector<PropConfig>& props = pAgent.Config.StepToProp.Props;
    float sum = 0;
    for (const PropConfig& prop : props) {
        sum += std::max(0.0f, prop.Probability);
    }
    // With weights 1 and 3 the sum is 4. A draw of 2.5 is not below 1, so 1.5 is left, which is
    // below 3: the second one is taken.
    float draw = Engine::Random::Range(0.0f, sum);
    // Stays Bomb when no weight is positive. Otherwise it ends as the last piece with a weight,
    // should rounding carry the draw past all of them.
    CellType last = CellType::Bomb;
    for (const PropConfig& prop : props) {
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

struct StepToProp::ItemView : FlyingView {
    using FlyingView::FlyingView;
    GridPosition Target;
    CellType Prop = CellType::None;
    float ConvertTime = 0;  // left until the board has the piece
    bool IsConverted = false;
};

StepToProp::StepToProp(LSAgent& pAgent) : mAgent(pAgent), mConfig(pAgent.Config.StepToProp) {
    LogicApi& logic = *mAgent.Env().LogicApi;
    if (mAgent.Game.Level.Activities->CheckIsHFCollectNormal1()) {
        mTargets = logic.GetNormalGrids_Normal1Priority(true);
    } else {
        mTargets = logic.GetGridsInCurBoard(LogicApi::Pieces::Normal);
        // Shuffled before the list is cut, so that chance decides which pieces are hit. The other
        // branch keeps the order it was given.
        Engine::Random::Shuffle(mTargets);
    }
    // With 12 pieces and 5 moves 5 targets remain, with 3 pieces and 5 moves 3. A negative count
    // of moves gives none.
    mTargets.resize(std::min(mTargets.size(), static_cast<size_t>(std::max(0, mAgent.RemainStep))));
    for (GridPosition target : mTargets) {
        logic.LockGrid(*logic.GetGrid(target), GridLockReason::GenThrowing, 999, true);
    }
}

bool StepToProp::IsOver(float) {
    // Flights under way are dropped; the destructor then releases the targets that were not
    // converted.
    if (mAgent.IsSkipped()) {
        mAgent.SetStepCountText(0);
        return true;
    }
    const float delta = Engine::Clock::DeltaTime();
    if (mIndex < mTargets.size()) {
        mAcceleratorTime += delta;
        // The remainder is carried over, so a long frame catches up: at an interval of 0.1 s, 0.35
        // s launches three and leaves 0.05 s.
        for (; mAcceleratorTime > mConfig.IntervalTime && mIndex < mTargets.size();
             mAcceleratorTime -= mConfig.IntervalTime) {
            StepToPropOne();
        }
    }
    // The board has the piece before its picture arrives, however long the frame was.
    for (const auto& item : mItemViews) {
        item->ConvertTime -= delta;
        // ConvertTime goes on falling below 0, so the flag is what keeps it to one conversion.
        if (item->ConvertTime <= 0 && !item->IsConverted) {
            Convert(*item);
        }
        item->OnEngineUpdate(delta);
        if (item->HasArrived) {
            mAgent.Game.Level.Activities->TryCollectInBonusTime(item->Target);
        }
    }
    // Removed after the loop, as erasing inside it would invalidate its iterators. It also means
    // that each arrival is collected once.
    std::erase_if(mItemViews, [](const auto& pItem) { return pItem->HasArrived; });

    const bool rests = mIndex == mTargets.size() && mItemViews.empty() && mAgent.Env().FallDownApi->State.IsBoardStable;
    const bool isOver = rests && mCheckTime >= CHECK_TIME;
    // Any unrest starts the count again, since a conversion may set pieces falling. With frames of
    // 0.1 s, the third restful one in a row ends the step.
    mCheckTime = rests ? mCheckTime + delta : 0;
    return isOver;
}

void StepToProp::StepToPropOne() {
    const size_t i = mIndex++;
    // mIndex has already moved on, so with 5 moves the first launch shows 4.
    mAgent.SetStepCountText(mAgent.RemainStep - static_cast<int>(mIndex));
    if (i < mAgent.RandomPropList.size()) {
        FlyToBoard(mTargets[i], mAgent.RandomPropList[i]);
        return;
    }
    // More moves than the coins were predicted for.
    ZelFramework::HLog::Error("StepToPropOne error! mIndex {0} >= Agent.RandomPropList.Count {1}", i,
                              mAgent.RandomPropList.size());
    // The destructor starts at mIndex and finds no flight for this target, so it has to be
    // unlocked here.
    Unlock(mTargets[i]);
}

void StepToProp::FlyToBoard(GridPosition pTarget, CellType pProp) {
    const auto config = std::ranges::find(mConfig.Props, pProp, &PropConfig::Prop);
    // A piece without a config flies unseen, but is still converted on the board. Without a start
    // node the flight begins at its own end.
    const bool isKnown = config != mConfig.Props.end();
    const Engine::SceneObject* from = mAgent.Node(mConfig.GenerateBeginNodePath);
    const glm::vec3 end = mAgent.BoardToUI(mAgent.PlaceOf(pTarget));

    auto& item = mItemViews.emplace_back(std::make_unique<ItemView>(
        isKnown ? config->TemplateName : "", "skeletal1", mConfig.TrailTemplateName, mAgent.PieceScaleInUI()));
    item->Target = pTarget;
    item->Prop = pProp;
    item->SetOrderInLayer(PropSortOrder);
    item->SetPieceActive(isKnown && config->IsShowProp);
    const float time = item->Fly(mConfig.FlyConfig, from ? from->Position() : end, end);
    // A flight of 1 s with a ratio of 0.9 converts after 0.865 s. A very short flight can give a
    // negative time, which converts at the next check.
    item->ConvertTime = time * mConfig.GenerateInBoardTimeRatio - 0.035f;
    mAgent.Env().AudioApi->PlaySound(Sound::BonusMove1 + Engine::Random::Range(0, 3));
}

void StepToProp::Convert(ItemView& pItem) {
    // From here on the destructor leaves this target's lock alone.
    pItem.IsConverted = true;
    EcsEnv& env = mAgent.Env();
    const EliData data = {.Reason = EliminateReason::ConvertToOtherCell,
                          .EliType = EliType::OnLevelSuccess,
                          .EliIndex = env.EliminateApi->NextEliminateIndex()};
    env.GenerateApi->ConvertToOtherCell(data, CellGeneratingType::GenerateAnywhere, {.Type = pItem.Prop},
                                        *env.LogicApi->GetGrid(pItem.Target), 0);
    mAgent.Game.View.GetPool().PlayEffect(EliPoolEnum::GenRewardPropEffectView, mAgent.PlaceOf(pItem.Target));
}

void StepToProp::Unlock(GridPosition pTarget) const {
    if (Entity* grid = mAgent.Env().LogicApi->GetGrid(pTarget)) {
        grid->TryRemove<LockingGrid>();
    }
}

StepToProp::~StepToProp() {
    // Two groups still hold a lock: targets never launched, and those whose flight ended before
    // the conversion.
    for (size_t i = mIndex; i < mTargets.size(); ++i) {
        Unlock(mTargets[i]);
    }
    for (const auto& item : mItemViews) {
        if (!item->IsConverted) {
            Unlock(item->Target);
        }
    }
}

}  // namespace Tolvar::LevelSuccess

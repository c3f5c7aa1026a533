/*
 * Applies difficulty changes: DDASetSystem takes the last queued request, empties the queue and
 * passes the request to SetDDADirectly, which also records it unless the level has succeeded or
 * been quit.
 */
#include "board/rules/DDAApi.h"

#include "board/rules/LogicApi.h"

namespace Tolvar::Eliminate {

void DDAApi::SetDDADirectly(bool pEnable, const Vector4Int& pRatio) {
    auto* difficulty = mEnv.Context.TryGet<DDAMgr>();
    if (!difficulty) {
        return;
    }
    difficulty->IsEnable = pEnable;
    difficulty->Ratio = pRatio;
    if (const LevelState state = mEnv.LogicApi->GetLevelState();
        state != LevelState::Success && state != LevelState::Quit) {
        // Off is recorded as four times -1, whatever ratio came with it, though DDAMgr keeps that
        // ratio.
        const auto [a, b, c, d] = pEnable ? pRatio : Vector4Int{-1, -1, -1, -1};
        mEnv.RecordData(RecordableOperationDataType::SetDDA, {a, b}, {c, d});
    }
}

void DDASetSystem(EcsEnv& pEnv) {
    auto* difficulty = pEnv.Context.TryGet<DDAMgr>();
    if (difficulty && !difficulty->SetList.empty()) {
        const auto [enable, ratio] = difficulty->SetList.back();
        difficulty->SetList.clear();
        pEnv.DDAApi->SetDDADirectly(enable, ratio);
    }
}

}  // namespace Tolvar::Eliminate

#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Managers.h"

namespace Tolvar::Eliminate {

/// How hard the level makes it at the moment: what new pieces go by. It is part of the board, and changes only between
/// ticks. The four ratios are in ten-thousandths.
class DDAApi {
public:
    explicit DDAApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    /// Every level begins with it off.
    void InitDDAMgr() { mEnv.Context.Replace<DDAMgr>(); }

    /// The difficulty changes from the next tick on. Of several calls only the last one counts.
    void SetDDA(bool pEnable, const Vector4Int& pRatio) {
        if (auto* difficulty = mEnv.Context.TryGet<DDAMgr>()) {
            difficulty->SetList.emplace_back(pEnable, pRatio);
        }
    }
    /// Changes it at once. The record has that as long as the level is played.
    void SetDDADirectly(bool pEnable, const Vector4Int& pRatio);

    bool CheckDDAEnable() {
        const auto* difficulty = mEnv.Context.TryGet<DDAMgr>();
        return difficulty && difficulty->IsEnable;
    }
    Vector4Int GetDDARatio() {
        const auto* difficulty = mEnv.Context.TryGet<DDAMgr>();
        return difficulty ? difficulty->Ratio : Vector4Int();
    }

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate

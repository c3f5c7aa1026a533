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
        if (mEnv.Context.Has<DDAMgr>()) {
            mEnv.Context.Get<DDAMgr>().SetList.emplace_back(pEnable, pRatio);
        }
    }
    void SetDDADirectly(bool pEnable, const Vector4Int& pRatio, bool pNeedRecorder);

    bool CheckDDAEnable() { return mEnv.Context.Has<DDAMgr>() && mEnv.Context.Get<DDAMgr>().IsEnable; }
    Vector4Int GetDDARatio() { return mEnv.Context.Has<DDAMgr>() ? mEnv.Context.Get<DDAMgr>().Ratio : Vector4Int(); }

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate

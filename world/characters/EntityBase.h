#pragma once

#include "engine/core/Call.h"
#include "engine/scene/SceneObject.h"

#include <functional>

namespace Tolvar::Visitor {

/// Tells scripts of the life of its object.
class EntityBase : public Engine::Component {
public:
    using CallBack = std::function<void()>;
    CallBack mStartCallBack, mEnableCallBack, mDisableCallBack, mUpdateCallBack, mLateUpdateCallBack, mDestroyCallBack;
    bool IsNeedUpdate = false, IsNeedLateUpdate = false;  ///< whether frames are told

    void OnStart() override { Tell(mStartCallBack); }
    void OnEnable() override { Tell(mEnableCallBack); }
    void OnDisable() override { Tell(mDisableCallBack); }
    void OnUpdate() override { Tell(IsNeedUpdate ? mUpdateCallBack : nullptr); }
    void OnLateUpdate() override { Tell(IsNeedLateUpdate ? mLateUpdateCallBack : nullptr); }
    void OnDestroy() override { Tell(mDestroyCallBack); }

private:
    static void Tell(CallBack pCallBack) {  // a copy: it may replace itself
        Engine::Call(pCallBack);
    }
};

}  // namespace Tolvar::Visitor

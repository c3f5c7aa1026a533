#pragma once

#include "engine/scene/Templates.h"

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Tolvar::Build {

/// Shows an amount as a pile of bricks, layer upon layer, each laid a little carelessly. A marker lies on top. The pile
/// changes at once or grows and shrinks smoothly; what comes while a change may not be disturbed waits for its end.
class BrickStack : public Engine::Component {
public:
    std::string BrickTemplate = "template_buildpart_base_cash";
    int MaxStackHeight = 18;             ///< layers
    int GridCountX = 2, GridCountY = 2;  ///< bricks in a layer
    float BrickLength = 0.175f, BrickWidth = -0.275f, brickHeight = 0.045f;
    float RotationRange = 5, OffsetRange = 0.03f;

    void OnUpdateStack(int pCount);
    /// The last callback hears of every step: its number and how many there are.
    void OnSmoothUpdateStack(int pCount, float pDuration, bool pCanCancel, std::function<void()> pCallBack,
                             std::function<void(int, int)> pEveryUpdateCallBack);
    void OnAddStack() { UpdateStack(mCurrentBrickCount, false); }
    void OnResetStack() { OnUpdateStack(0); }
    int OnGetCurrentBrickCount() const { return mCurrentBrickCount; }
    /// How many there is room for; one less can be shown.
    int OnGetBrickCount() const { return mMaxBrickCount.value_or(Room()); }
    /// Makes OnGetBrickCount() answer for layers of another size; the pile itself stays as it is.
    void UpdateGridSize(int pNewGridCountX, int pNewGridCountY) {
        mMaxBrickCount = pNewGridCountX * pNewGridCountY * MaxStackHeight;
    }
    glm::vec3 OnTop() const;
    /// What holds the bricks, and the marker on top; null where the template has none.
    Engine::SceneObject* TransNode() const { return Part("BrickStackContent"); }
    Engine::SceneObject* TopNode() const { return Part("BrickStackTop"); }

    /// Where the brick of a number lies in its layer: rings, clockwise from the outside.
    static std::pair<int, int> SpiralPosition(int pNumber, int pWidth, int pHeight);

    OVERRIDE_FIELDS(BrickTemplate, MaxStackHeight, GridCountX, GridCountY, BrickLength, BrickWidth, brickHeight,
                    RotationRange, OffsetRange)
    void OnStart() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    struct Request {
        int Count;
        bool Smooth;
        float Duration;
        std::function<void()> CallBack;
    };
    Engine::SceneObject* Part(const char* pName) const;
    int Room() const { return GridCountX * GridCountY * MaxStackHeight; }
    bool IsLocked() const { return mSmoothUpdating && !mCanCancelSmooth; }
    void UpdateStack(int pCount, bool pRepeat);
    void StopSmooth();
    void ApplyStackCount(int pCount, bool pRepeat = false);
    Engine::Task<> Change(int pCount, float pDuration, std::function<void(int, int)> pEveryUpdate);
    void FinishSmooth();

    std::optional<int> mMaxBrickCount;
    int mCurrentBrickCount = 0;
    int mTempBrickCount = 0;  // wanted before there was a top
    int mSmoothRun = 0;       // a change goes on while it has this number
    int mSmoothTarget = 0;
    bool mSmoothUpdating = false;
    bool mCanCancelSmooth = true;
    std::function<void()> mSmoothCallback;
    std::deque<Request> mPendingStackQueue;
};

}  // namespace Tolvar::Build

#pragma once

#include "board/view/CellAnims.h"
#include "board/view/ThrowBev.h"
#include "engine/animation/Skeleton.h"

namespace ZelFramework::Scheme {
struct CellItem;
}

namespace Tolvar::Eliminate {

struct CellSounds;
class EffectViewBase;

/// The picture of a cell in one grid. This class alone shows every kind that has no further tricks: a sprite for each
/// number of hit points, what breaks off with every hit, the flight to the goal.
///
/// Its template has a node "skin1" or "skeletal1", and "shadow" for what can rise above the board.
class CellViewBase : public IEliminateView {
public:
    /// The cell, or what it gives away for a goal: that has a template of its own.
    enum class Shows { Cell, Gift };
    CellViewBase(EliminatePool& pPool, const EliPool& pKind, Shows pShows = Shows::Cell);

    void OnSpawn() override;
    void OnDespawn() override;
    void OnEngineUpdate(float pDeltaTime) override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;
    void SetHp(int pHp) override;

    void SetScreenLayer(int pLayer) override;
    void SetVisible(bool pVisible);

protected:
    /// What moves a cell, one thing at a time: the next one begins where it stands. Curves that are missing change
    /// nothing.
    struct Motion {
        float Duration = 0;
        float Delay = 0;
        const Curve* Move = nullptr;  ///< from Begin to End
        glm::vec3 Begin = glm::vec3(0);
        glm::vec3 End = glm::vec3(0);
        std::optional<glm::vec3> Ctrl = {};  ///< bends the way
        const Curve* Height = nullptr;       ///< in grids
        bool IsTowardsCamera = false;        ///< what rises does so, not up the screen
        const Curve* Scale = nullptr;
        const ScaleCurves* Scales = nullptr;
        const Curve* Alpha = nullptr;
        const Curve* SkinY = nullptr;
        const Curve* Growth = nullptr;  ///< to GrownSize
        float GrownSize = 1;
        const Curve* Turn = nullptr;  ///< by Angle
        float Angle = 0;
        bool IsHiddenBefore = false;  ///< while it waits for the delay
        std::function<void()> Completed = {};
    };
    void Start(Motion pMotion);
    /// Takes it off the board, in a bow to pEnd. Ends a frame after it has arrived.
    void FlyAway(const GoalFlight& pLook, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration, float pDelay,
                 std::function<void()> pArrived);

    /// Lets it fly over the board in an arc; it is hidden while it waits.
    void Throw(const ThrowBevConfig& pLook, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration,
               float pDelay, std::function<void()> pArrived);
    void Throw(const FlyBev1Config& pLook, const glm::vec3& pBegin, const glm::vec3& pCtrl, const glm::vec3& pEnd,
               float pDuration, float pDelay, std::function<void()> pArrived);
    /// Something of what it throws flies to TargetPos: a picture alone, the cell itself comes when that has arrived.
    virtual void OnThrow(const ViewCmd& pCmd);

    virtual void OnClick() { mAnims.Play(ECellAnimType::Click); }
    /// The cell has lost hit points and still stands.
    virtual void OnHit() { mAnims.Play(ECellAnimType::Hit); }
    /// The level has been restored, and it shows other hit points than its cell has.
    virtual void OnRecovered(const Entity& /*entity*/) {}

    // Steps of its flight to a goal: it leaves, will arrive shortly, has arrived. The last one counts it, and ends a
    // view that was made for the flight alone.
    virtual void OnCollectGoalBegin() {}
    virtual void OnReadyReach() { mAnims.Play(ECellAnimType::Click); }
    virtual void OnCollectGoalEnd();
    /// Adds what else moves the picture.
    virtual void AddTo(SkinPose& /*pose*/, float /*deltaTime*/) {}

    /// The view of the cell itself, if this one is its copy that flies to the goal; else null.
    template <class View>
    View* Original(const Entity& pEntity) const {
        return dynamic_cast<View*>(OriginalView(pEntity));
    }

    const ZelFramework::Scheme::CellItem& Scheme() const { return *mScheme; }
    /// The settings of its kind.
    template <class T>
    const T& Look() const {
        return static_cast<const T&>(*Cfg().Kinds.at(mType));
    }
    Engine::SceneObject* Skin() const { return mSkin; }
    /// Shows another node as the cell's picture.
    void UseSkin(Engine::SceneObject* pSkin);
    /// Shows another node, which is a skeleton, as the cell's picture. Null without that node.
    Engine::Skeleton* UseSkeleton(std::string_view pNode) {
        UseSkin(Find(pNode));
        return Find<Engine::Skeleton>(pNode);
    }
    /// Changes the picture of a skin that is a sprite.
    void SetSprite(std::string_view pName);
    virtual void PlayDestroyEffect(int pHp);
    /// Plays an effect in place of the last one that pHeld, a member, has had. It stays until End, or for the rest of
    /// this life; pHeld is null from then on.
    void Hold(EffectViewBase*& pHeld, int pEffect, const glm::vec3& pPlace, float pAngle = 0);
    static void End(EffectViewBase*& pHeld);
    void ShowShadow(bool pShown);
    /// What falls is seen on the board's tiles only: not above them, and not while it passes a hole.
    void SetInsideBoard(bool pInside);

    CellAnims mAnims;
    float mSkinScale = LightSimulator::CellSkinScale;
    const LightSimulatorConfig* mLight = nullptr;  // for heights; never null while spawned

    int OwnScreenLayer() const override;

private:
    IEliminateView* OriginalView(const Entity& pEntity) const;
    /// The motion from the command's SelfPos to its TargetPos, in its time.
    static Motion Way(const ViewCmd& pCmd, const Curve& pMove) {
        return {.Duration = pCmd.Duration, .Move = &pMove, .Begin = pCmd.SelfPos, .End = pCmd.TargetPos};
    }
    void StartSwap(const ViewCmd& pCmd, const SwapLook& pLook, int pTrail);
    void StartInsideBoard(Motion pMotion, const AppearLook& pLook);
    void StartCombine(const ViewCmd& pCmd, const CombineLook& pLook);
    /// Kinds without this sound have 0.
    void PlayOwnSound(int pId);

    void Apply(const SkinPose& pPose);
    void StepMotion(SkinPose& pPose, float pDeltaTime);
    void AddWave(const ViewCmd& pCmd);
    void StartCollectGoal(const ViewCmd& pCmd);
    void StepFlight(SkinPose& pPose, float pDeltaTime);
    void StartLevelSuccessFlight(const ViewCmd& pCmd);

    const ZelFramework::Scheme::CellItem* mScheme;  // of its hit points
    const CellType mType;
    const CellSounds& mSounds;
    Engine::Handle<Engine::SceneObject> mSkin;
    Engine::SpriteRenderer* mSprite = nullptr;
    Engine::SceneObject* mShadowRoot = nullptr;
    Engine::SpriteRenderer* mShadow = nullptr;  // on that or below it
    std::optional<SkinPose> mPose;              // that can be seen; none for a new skin

    Motion mMotion;
    ViewTimer mMotionTimer;
    ViewTimer mLanding;
    struct Wave {
        ViewTimer Timer;
        glm::vec3 Distance;
        const Curve* Course;
    };
    std::vector<EffectViewBase**> mHeld;
    static constexpr size_t WAVE_MAX_COUNT = 3;
    std::vector<Wave> mWaves;

    struct Flight {
        BezierCurve2 Way;
        ViewTimer Delay, Timer;
        const GoalFlight* Look = nullptr;  ///< while it goes on
        std::function<void()> Arrived;
        bool IsReady = false;  // to land
    };
    Flight mFlight;
    std::unique_ptr<ThrowBev> mThrow;  // made when it is needed
    int mGoal = 0;                     // it flies to; 0 for one on the board
};

}  // namespace Tolvar::Eliminate

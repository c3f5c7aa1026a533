#pragma once

#include "engine/physics/PhysicsWorld.h"
#include "minigames/pinball/PinBallBlock.h"
#include "minigames/pinball/PinBallConfig.h"

namespace PinBall {

/// Where a marble is after each physics step.
struct TrajectoryFrame {
    glm::vec3 Position, Velocity;
};

/// The way of a shot up to, and a little beyond, the first thing that it meets.
struct PinBallTrajectorySnapshot {
    std::vector<TrajectoryFrame> Frames;
    int FirstHitPointIndex = -1;  ///< the frame in which it meets something
    Engine::Handle<PinBallBlock> FirstHitBlock;
    bool FirstHitIsBlock = false;
    glm::vec3 FirstHitContactPoint = glm::vec3(0), FirstHitNormal = glm::vec3(0);

    bool HasFirstHit() const { return FirstHitPointIndex >= 0; }
};

/// Works out where a shot will go, by the rules that marbles follow, and draws that as dots.
class AimGuideController : public Engine::Component {
public:
    std::string dotTemplateName, hitDotTemplateName, spikeHitDotTemplateName;

    void SimulateTrajectory(const glm::vec3& pMuzzle, const glm::vec3& pDirection, float pSpeed);
    void ClearTrajectory();
    const PinBallTrajectorySnapshot& GetTrajectorySnapshot() const { return mWay; }

    /// The turret turns about a pivot; its muzzle and where that points are given as it stands at 0 degrees.
    struct Aim {
        glm::vec3 Pivot;
        glm::quat Base;
        glm::vec3 Muzzle, Direction;
        glm::vec3 Target;
        float Speed;
    };
    /// The angle whose flight passes the target most closely, if nothing is in its way; the preferred one of equals.
    std::optional<float> TryCalculateCorrectedAimAngle(const Aim& pAim, float pMin, float pMax, float pPreferred) const;

    /// Gives the dots back to their pools.
    void RecycleAllDots();

    OVERRIDE_FIELDS(dotTemplateName, hitDotTemplateName, spikeHitDotTemplateName)
    void OnDisable() override { RecycleAllDots(); }

private:
    enum DotKind { Dash, Hit, SpikeHit };
    struct Dots {
        std::vector<Engine::Handle<Engine::SceneObject>> mObjects;
        size_t mShown = 0;
        float mLength = 1;  // of the picture
    };
    struct Place {
        glm::vec3 mPosition, mTangent;
    };
    void AddPoint(const glm::vec3& pPoint, const glm::vec3& pVelocity);
    /// Notes what the marble meets, for the colours of the dots. True for a spike, which ends the flight.
    bool Meet(const PinBallBlock* pBlock);
    static float DistanceToTarget(const Aim& pAim, float pAngle, const PinBallConfig& pConfig);
    void DrawTrajectory(float pHeight);
    void DrawRange(size_t pStart, size_t pEnd, float pTotal, bool pAfterBounce, bool pWithStart, bool pWithEnd);
    void KeepClearOfHit(std::vector<float>& pSamples, size_t pStart, size_t pEnd);
    float LengthOf(size_t pStart, size_t pEnd) const;
    Place At(size_t pStart, size_t pEnd, float pDistance) const;
    void PlaceDot(DotKind pKind, const Place& pPlace, float pScale = 1, float pAlpha = 1);

    PinBallTrajectorySnapshot mWay;
    std::vector<glm::vec3> mPoints;  // what is drawn; as the frames, but for what the marble touches
    std::array<Dots, 3> mDots;
    std::optional<glm::vec4> mTint;  // of the first coloured block on the way
    bool mMeetsBlock = false, mMeetsSpike = false;
    int mSpikeHitPoint = -1;  // after the bounce
    float mHeight = 0;
};

}  // namespace PinBall

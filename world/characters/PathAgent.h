#pragma once

#include "engine/async/Task.h"
#include "engine/core/Signal.h"
#include "engine/scene/SceneObject.h"
#include "world/map/PathGrid.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace Tolvar::Visitor {

/// Finds ways over the land that is shown, and walks them: its object goes along at an even speed and turns to where it
/// goes. CharacterController makes it step aside or slow down for others.
class PathAgent : public Engine::Component {
public:
    using Path = std::vector<glm::vec3>;
    using PathFound = std::function<void(const Path& pPath)>;  ///< an empty one when there is no way

    float MaxSpeed = 1;  ///< units a second
    bool CanMove = true;
    bool IsStopped = false;
    bool IsSpecial = false;  ///< may walk where only special visitors can
    float Radius = 0.18f;
    bool EnableRotation = true;
    float RotationSpeed = 360;             ///< degrees a second
    bool SlowWhenNotFacingTarget = false;  ///< walks slower while it turns
    bool ConstrainInsideGraph = false;     ///< steps aside only to where it may walk
    bool KeepsApart = false;               ///< evades other agents that keep apart

    /// Searches from where its object is. A later search takes the place of this one, which then gets no answer.
    void Seek(const glm::vec3& pTarget, PathFound pFound);
    void CancelSeek();

    void SetPath(Path pPath);
    void Clear() { SetPath({}); }
    bool ReachedEnd() const { return mNext >= mPath.size(); }
    /// Along the way.
    float RemainingDistance() const;

    /// What other agents need to know of this one; vectors are in x and z.
    struct Walker {
        glm::vec2 Place, Velocity;
        glm::vec2 Wanted;  ///< the velocity it would have if it were alone; 0 while it stands
        float Radius;
    };
    Walker AsWalker() const;
    /// Sets the velocity with which the agent evades others, until the next call; none lets it walk as it wants.
    void Avoid(std::optional<glm::vec2> pVelocity) { mAvoiding = pVelocity; }

    /// Called at the end of a way.
    Engine::Signal<> ReachedTarget;

    OVERRIDE_FIELDS(MaxSpeed, CanMove, IsSpecial, Radius)
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnDestroy() override { CancelSeek(); }

private:
    Engine::Task<> Search(glm::vec3 pTarget, PathFound pFound, std::shared_ptr<std::atomic<bool>> pCancelled);
    bool Walks() const { return !ReachedEnd() && CanMove && !IsStopped; }
    std::pair<glm::vec2, glm::vec2> WantedVelocity() const;
    void StepAside(const glm::vec2& pStep, const glm::vec3& pOnWay);
    void TurnTo(const glm::vec2& pVelocity, float pSeconds);

    Path mPath;
    size_t mNext = 0;                 // index of the point it walks to
    glm::vec3 mAside = glm::vec3(0);  // offset from the way
    glm::vec2 mVelocity = glm::vec2(0);
    float mFacing = 1;  // 1 when it looks where it walks, -1 when it walks backwards
    std::optional<glm::vec2> mAvoiding;
    int mNumber = 0;  // the agent's number in CharacterController
    Engine::Routines mSearch;
    std::shared_ptr<std::atomic<bool>> mCancelled;  // of the last search
};

}  // namespace Tolvar::Visitor

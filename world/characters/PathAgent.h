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
/// goes. On its way it steps aside, or waits a little, as CharacterController tells it.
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
    bool SlowWhenNotFacingTarget = false;  ///< while it turns
    bool ConstrainInsideGraph = false;     ///< steps aside only where it may walk
    bool KeepsApart = false;               ///< from others who do

    /// Searches from where its object is. A later search takes the place of this one, which then gets no answer.
    void Seek(const glm::vec3& pTarget, PathFound pFound);
    void CancelSeek();

    void SetPath(Path pPath);
    void Clear() { SetPath({}); }
    bool ReachedEnd() const { return mNext >= mPath.size(); }
    /// Along the way.
    float RemainingDistance() const;

    /// One who walks, as others see it, in x and z.
    struct Walker {
        glm::vec2 Place, Velocity;
        glm::vec2 Wanted;  ///< its velocity if it were alone; 0 for one who stands
        float Radius;
    };
    Walker AsWalker() const;
    /// The velocity that it should have until it is told again; none for the one that it wants.
    void Avoid(std::optional<glm::vec2> pVelocity) { mAvoiding = pVelocity; }

    /// Called at the end of a way.
    Engine::Signal<> ReachedTarget;

    FIELDS(MaxSpeed, CanMove, IsSpecial, Radius)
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
    size_t mNext = 0;                 // point that it walks to
    glm::vec3 mAside = glm::vec3(0);  // from its way to where it is
    glm::vec2 mVelocity = glm::vec2(0);
    float mFacing = 1;  // where it goes; -1 is backwards
    std::optional<glm::vec2> mAvoiding;
    int mNumber = 0;  // for CharacterController
    Engine::Routines mSearch;
    std::shared_ptr<std::atomic<bool>> mCancelled;  // of the last search
};

}  // namespace Tolvar::Visitor

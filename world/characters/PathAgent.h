#pragma once

#include "engine/async/Task.h"
#include "engine/core/Signal.h"
#include "engine/scene/SceneObject.h"
#include "world/map/PathGrid.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace Tolvar::Visitor {

/// Finds ways over the land that is shown, and walks them: its object goes along at an even speed and turns to where it
/// goes.
class PathAgent : public Engine::Component {
public:
    using Path = std::vector<glm::vec3>;
    using PathFound = std::function<void(const Path& pPath)>;  ///< an empty one when there is no way

    float MaxSpeed = 1;  ///< units a second
    bool CanMove = true;
    bool IsStopped = false;
    bool IsSpecial = false;  ///< may walk where only special visitors can

    /// Searches from where its object is. A later search takes the place of this one, which then gets no answer.
    void Seek(const glm::vec3& pTarget, PathFound pFound);
    void CancelSeek();

    void SetPath(Path pPath);
    void Clear() { SetPath({}); }
    bool ReachedEnd() const { return mNext >= mPath.size(); }
    /// Along the way.
    float RemainingDistance() const;
    /// Walks so much beside its way, in x and z.
    void StepAside(const glm::vec2& pAside) { mWantedAside = {pAside.x, 0, pAside.y}; }
    /// The place on its way, as if it had not stepped aside.
    glm::vec3 OnItsWay() const { return Owner().Position() - mAside; }
    /// Called at the end of a way.
    Engine::Signal<> ReachedTarget;

    FIELDS(MaxSpeed, CanMove, IsSpecial)
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnDestroy() override { CancelSeek(); }

private:
    Engine::Task<> Search(glm::vec3 pTarget, PathFound pFound, std::shared_ptr<std::atomic<bool>> pCancelled);
    void TurnTo(const glm::vec3& pWay, float pSeconds);

    Path mPath;
    size_t mNext = 0;  // point that it walks to
    glm::vec3 mAside = glm::vec3(0), mWantedAside = glm::vec3(0);
    Engine::Routines mSearch;
    std::shared_ptr<std::atomic<bool>> mCancelled;  // of the last search
};

}  // namespace Tolvar::Visitor

#pragma once

#include <glm/vec4.hpp>

namespace Engine {

/// A component that takes part when its object comes from a pool and goes back to it. Whoever changes how it looks has
/// it remember that once, and put it back for the next user; positions are the next user's business.
class Poolable {
public:
    /// Once, when the pool has made the object: how it is now is how it shall be for every user.
    virtual void CaptureState() {}
    /// The object has gone back: everything as captured.
    virtual void ResetState() {}

    virtual void OnSpawned() {}
    /// Also when it is destroyed while somebody has it.
    virtual void OnRecycled() {}
    /// Destroyed while it waited for its next user.
    virtual void OnReleased() {}

protected:
    ~Poolable() = default;
};

/// The half of what is seen that its users tint and fade.
class Colored : public Poolable {
public:
    glm::vec4 Color = glm::vec4(1);

    void CaptureState() override { mNewColor = Color; }
    void ResetState() override { Color = mNewColor; }

protected:
    ~Colored() = default;

private:
    glm::vec4 mNewColor = Color;
};

}  // namespace Engine

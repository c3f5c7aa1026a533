/*
 * Keeps an object's local position, rotation and scale and derives its world pose from them.
 * Setters store a local value and mark the object and its descendants as moved; the world matrix
 * is rebuilt when it is next read, parent first. World setters translate their argument into the
 * parent's space and go on to the local setters.
 */
#include "engine/scene/SceneObject.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Vectors.h"

#include <glm/trigonometric.hpp>

#include <cmath>

namespace Engine {

namespace {

// The third column's y component is minus the sine of x, so x lies between -90 and 90 before
// wrapping: a turn of 100 about x reads back as 80, with y and z turned by 180.
glm::vec3 ToAngles(const glm::quat& pRotation) {
    glm::mat3 m = glm::mat3_cast(pRotation);
    float sine = -m[2][1];
    glm::vec3 radians;
    if (std::abs(sine) < 0.99999f) {
        radians = {std::asin(sine), std::atan2(m[2][0], m[2][2]), std::atan2(m[0][1], m[1][1])};
    } else {
        // Looking straight up or down, y and z turn about the same axis.
        radians = {std::copysign(glm::radians(90.0f), sine), std::atan2(-m[0][2], m[0][0]), 0};
    }
    glm::vec3 degrees = glm::degrees(radians);
    for (int axis = 0; axis < 3; ++axis) {
        // -90 becomes 270, while rounding noise such as -0.00001 becomes 0 instead of nearly 360.
        degrees[axis] = degrees[axis] < -1e-4f ? degrees[axis] + 360 : std::max(degrees[axis], 0.0f);
    }
    return degrees;
}

}  // namespace

glm::vec3 SceneObject::LocalAngles() const {
    return ToAngles(mRotation);
}
glm::vec3 SceneObject::Angles() const {
    return ToAngles(Rotation());
}
void SceneObject::SetLocalAngles(const glm::vec3& pDegrees) {
    SetLocalRotation(FromAngles(pDegrees));
}
void SceneObject::SetAngles(const glm::vec3& pDegrees) {
    SetRotation(FromAngles(pDegrees));
}

void SceneObject::SetLocalPosition(const glm::vec3& pPosition) {
    if (mRect) {
        mRect->Moved(pPosition);
    }
    PlaceLocally(pPosition);
}

void SceneObject::PlaceLocally(const glm::vec3& pPosition) {
    mPosition = pPosition;
    MarkMoved();
}

void SceneObject::SetLocalRotation(const glm::quat& pRotation) {
    // ToLocal uses the conjugate as the inverse, which holds only for unit length.
    mRotation = glm::normalize(pRotation);
    MarkMoved();
}

void SceneObject::SetLocalScale(const glm::vec3& pScale) {
    mScale = pScale;
    MarkMoved();
}

// Stopping at a marked object is right because its descendants are marked already: WorldMatrix
// clears a mark only together with those above.
void SceneObject::MarkMoved() {
    if (mMoved) {
        return;
    }
    mMoved = true;
    for (SceneObject* child : mChildren) {
        child->MarkMoved();
    }
}

const glm::mat4& SceneObject::WorldMatrix() const {
    if (mMoved) {
        mMoved = false;
        ++mPoseVersion;
        glm::mat3 turn = glm::mat3_cast(mRotation);
        glm::mat4 local(glm::vec4(turn[0] * mScale.x, 0), glm::vec4(turn[1] * mScale.y, 0),
                        glm::vec4(turn[2] * mScale.z, 0), glm::vec4(mPosition, 1));
        mWorld = mParent ? mParent->WorldMatrix() * local : local;
    }
    return mWorld;
}

glm::quat SceneObject::Rotation() const {
    return mParent ? mParent->Rotation() * mRotation : mRotation;
}

glm::vec3 SceneObject::Scale() const {
    // Turning the matrix back leaves the scale on the diagonal; skew beside it is dropped.
    glm::mat3 scale = glm::transpose(glm::mat3_cast(Rotation())) * glm::mat3(WorldMatrix());
    return {scale[0][0], scale[1][1], scale[2][2]};
}

void SceneObject::SetPosition(const glm::vec3& pPosition) {
    SetLocalPosition(mParent ? mParent->ToLocal(pPosition) : pPosition);
}

void SceneObject::SetRotation(const glm::quat& pRotation) {
    SetLocalRotation(mParent ? glm::inverse(mParent->Rotation()) * pRotation : pRotation);
}

glm::vec3 SceneObject::ToWorld(const glm::vec3& pLocalPoint) const {
    return glm::vec3(WorldMatrix() * glm::vec4(pLocalPoint, 1));
}

glm::vec3 SceneObject::ToLocal(const glm::vec3& pWorldPoint) const {
    // Node by node, not by the inverse matrix: flat objects (a scale of 0) are common and have none.
    glm::vec3 point = mParent ? mParent->ToLocal(pWorldPoint) : pWorldPoint;
    // Undoes shift, turn and scale in that order: with position 1 and scale 2 on x, unrotated, 5
    // becomes 4, then 2.
    point = glm::conjugate(mRotation) * (point - mPosition);
    for (int axis = 0; axis < 3; ++axis) {
        point[axis] = mScale[axis] == 0 ? 0 : point[axis] / mScale[axis];
    }
    return point;
}

RectTransform& SceneObject::AddRect() {
    if (!mRect) {
        mRect.reset(new RectTransform(*this));
        mRect->Moved(mPosition);
        mRect->Update();
    }
    return *mRect;
}

}  // namespace Engine

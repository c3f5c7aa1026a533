#include "engine/scene/RectTransform.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

#include <glm/common.hpp>

namespace Engine {

void RectTransform::Values::Describe(Fields& pFields) {
    pFields("anchorMin", mAnchorMin);
    pFields("anchorMax", mAnchorMax);
    pFields("pivot", mPivot);
    pFields("size", mSizeDelta);
    pFields("position", mPosition);
}

glm::vec3 RectTransform::AnchoredPosition3D() const {
    return {mValues.mPosition, mOwner.LocalPosition().z};
}

void RectTransform::SetAnchors(const glm::vec2& pMin, const glm::vec2& pMax) {
    mValues.mAnchorMin = pMin;
    mValues.mAnchorMax = pMax;
    Update();
}

void RectTransform::SetPivot(const glm::vec2& pPivot) {
    mValues.mPivot = pPivot;
    Update();
}

void RectTransform::SetSizeDelta(const glm::vec2& pSize) {
    mValues.mSizeDelta = pSize;
    Update();
}

void RectTransform::SetAnchoredPosition(const glm::vec2& pPosition) {
    mValues.mPosition = pPosition;
    Update();
}

void RectTransform::SetAnchoredPosition3D(const glm::vec3& pPosition) {
    mValues.mPosition = glm::vec2(pPosition);
    mOwner.PlaceLocally({0, 0, pPosition.z});
    Update();
}

glm::vec2 RectTransform::OffsetMin() const {
    return mValues.mPosition - mValues.mSizeDelta * mValues.mPivot;
}
glm::vec2 RectTransform::OffsetMax() const {
    return OffsetMin() + mValues.mSizeDelta;
}

void RectTransform::SetOffsets(const glm::vec2& pMin, const glm::vec2& pMax) {
    mValues.mSizeDelta = pMax - pMin;
    mValues.mPosition = pMin + mValues.mSizeDelta * mValues.mPivot;
    Update();
}

void RectTransform::SetSize(const glm::vec2& pSize) {
    SetSizeDelta(pSize - (mValues.mAnchorMax - mValues.mAnchorMin) * ParentRect().Size);
}

std::array<glm::vec3, 4> RectTransform::WorldCorners() const {
    glm::vec2 low = mRect.Min;
    glm::vec2 high = mRect.Max();
    return {mOwner.ToWorld({low, 0}), mOwner.ToWorld({low.x, high.y, 0}), mOwner.ToWorld({high, 0}),
            mOwner.ToWorld({high.x, low.y, 0})};
}

Rectangle RectTransform::ParentRect() const {
    const SceneObject* parent = mOwner.Parent();
    return parent && parent->Rect() ? parent->Rect()->mRect : Rectangle();
}

glm::vec2 RectTransform::Anchor(const Rectangle& pParent) const {
    return pParent.Min + glm::mix(mValues.mAnchorMin, mValues.mAnchorMax, mValues.mPivot) * pParent.Size;
}

void RectTransform::Moved(const glm::vec3& pPosition) {
    mValues.mPosition = glm::vec2(pPosition) - Anchor(ParentRect());
}

void RectTransform::Update() {
    Rectangle parent = ParentRect();
    glm::vec2 size = (mValues.mAnchorMax - mValues.mAnchorMin) * parent.Size + mValues.mSizeDelta;
    Rectangle rect = {-mValues.mPivot * size, size};
    mOwner.PlaceLocally({Anchor(parent) + mValues.mPosition, mOwner.LocalPosition().z});
    if (rect == mRect) {
        return;
    }
    mRect = rect;
    for (SceneObject* child : mOwner.Children()) {
        if (child->Rect()) {
            child->Rect()->Update();
        }
    }
    mOwner.Tell(&Component::OnRectChanged);
}

}  // namespace Engine

#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

#include <array>

namespace Engine {

class Fields;
class SceneObject;

struct Rectangle {
    glm::vec2 Min = glm::vec2(0);
    glm::vec2 Size = glm::vec2(0);

    glm::vec2 Max() const { return Min + Size; }
    glm::vec2 Center() const { return Min + Size * 0.5f; }
    bool Contains(const glm::vec2& pPoint) const {
        return pPoint.x >= Min.x && pPoint.y >= Min.y && pPoint.x < Min.x + Size.x && pPoint.y < Min.y + Size.y;
    }
    bool operator==(const Rectangle&) const = default;
};

/// The rectangle of an interface object within that of its parent. The anchors are parts of the parent's size: where
/// they lie apart, the rectangle grows with the parent. The object's position is that of the pivot; it and the
/// rectangle follow at once when a value changes here or above.
class RectTransform {
public:
    const glm::vec2& AnchorMin() const { return mValues.mAnchorMin; }
    const glm::vec2& AnchorMax() const { return mValues.mAnchorMax; }
    const glm::vec2& Pivot() const { return mValues.mPivot; }
    /// The size beyond what the anchors span.
    const glm::vec2& SizeDelta() const { return mValues.mSizeDelta; }
    /// The way from the anchors to the pivot.
    const glm::vec2& AnchoredPosition() const { return mValues.mPosition; }
    glm::vec3 AnchoredPosition3D() const;

    void SetAnchors(const glm::vec2& pMin, const glm::vec2& pMax);
    void SetPivot(const glm::vec2& pPivot);
    void SetSizeDelta(const glm::vec2& pSize);
    void SetAnchoredPosition(const glm::vec2& pPosition);
    void SetAnchoredPosition3D(const glm::vec3& pPosition);

    /// The ways from the lower left anchor to the lower left corner, and from the upper right one to its corner.
    glm::vec2 OffsetMin() const;
    glm::vec2 OffsetMax() const;
    void SetOffsets(const glm::vec2& pMin, const glm::vec2& pMax);

    /// The rectangle in the object's own space, where the pivot is the origin.
    const Rectangle& Rect() const { return mRect; }
    /// Gives the rectangle this size whatever the anchors are.
    void SetSize(const glm::vec2& pSize);

    /// Lower left, upper left, upper right, lower right.
    std::array<glm::vec3, 4> WorldCorners() const;

private:
    friend class SceneObject;
    friend class Templates;

    struct Values {
        glm::vec2 mAnchorMin = glm::vec2(0.5f);
        glm::vec2 mAnchorMax = glm::vec2(0.5f);
        glm::vec2 mPivot = glm::vec2(0.5f);
        glm::vec2 mSizeDelta = glm::vec2(100);
        glm::vec2 mPosition = glm::vec2(0);

        void Describe(Fields& pFields);
    };

    explicit RectTransform(SceneObject& pOwner) : mOwner(pOwner) {}
    Rectangle ParentRect() const;
    /// Where the anchored position starts from, in the parent's space.
    glm::vec2 Anchor(const Rectangle& pParent) const;
    void Update();
    /// The object was moved directly.
    void Moved(const glm::vec3& pPosition);

    SceneObject& mOwner;
    Values mValues;
    Rectangle mRect;
};

}  // namespace Engine

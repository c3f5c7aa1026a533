#pragma once

#include "engine/scene/Component.h"

#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

namespace Engine {

/// How much room something wants: at least, if there is enough, and as a share of what is left over.
struct LayoutSize {
    glm::vec2 Min = glm::vec2(0);
    glm::vec2 Preferred = glm::vec2(0);
    glm::vec2 Flexible = glm::vec2(0);

    /// The size that all components of an object ask for together, if it is to be that wide.
    static LayoutSize Of(const SceneObject& pObject, float pWidth);
};

class LayoutSized {
public:
    /// Heights are those that follow from a width, which may be infinite.
    virtual LayoutSize Measure(float pWidth) const = 0;

protected:
    ~LayoutSized() = default;
};

/// Says it over the object's other components, where a value is not below 0.
class LayoutElement : public Component {
public:
    bool Ignore = false;  ///< the group above leaves it where it is
    glm::vec2 Min = glm::vec2(-1);
    glm::vec2 Preferred = glm::vec2(-1);
    glm::vec2 Flexible = glm::vec2(-1);
    void Describe(Fields& pFields) override;
};

/// What arranges rectangles. All live ones do so before each picture: sizes from the innermost outwards, then places
/// from the outermost inwards.
class LayoutController : public Component {
public:
    virtual void FitSize() {}
    virtual void Arrange() {}

    /// Now, for what is below an object.
    static void Rebuild(SceneObject& pObject);

    void OnEnable() override;
    void OnDisable() override;

private:
    static void RebuildAll();
};

/// Puts its children side by side, one above the other, or in cells.
class LayoutGroup : public LayoutController, public LayoutSized {
public:
    enum class Direction { Horizontal, Vertical, Grid };
    Direction Way = Direction::Vertical;
    glm::vec4 Padding = glm::vec4(0);  ///< left, bottom, right, top
    glm::vec2 Spacing = glm::vec2(0);
    glm::vec2 Align = {0, 1};  ///< where the children lie in the room that they leave: left and top
    /// Children get the size that they want, and what is left is shared among the flexible ones; else they keep theirs.
    bool ControlSize = false;
    glm::vec2 CellSize = glm::vec2(100);  ///< in a grid
    int Columns = 0;                      ///< in a grid; 0 for as many as fit
    bool CenterRows = false;              ///< in a grid each row lies in the middle, the last one, too

    LayoutSize Measure(float pWidth) const override;
    void Arrange() override;
    void Describe(Fields& pFields) override;

private:
    struct Child {
        SceneObject* mObject;
        LayoutSize mWanted;
        glm::vec2 mSize;
    };
    /// All that it places, as wide as they are in that room; their heights follow from that, and are those they want.
    std::vector<Child> Children(float pRoom) const;
    void Share(std::vector<Child>& pChildren, int pAxis, float pRoom) const;
    int ColumnCount(size_t pChildren, float pRoom) const;
};

/// Gives its object the size that it wants.
class SizeFitter : public LayoutController {
public:
    bool Horizontal = true;
    bool Vertical = true;
    void FitSize() override;
    void Describe(Fields& pFields) override;
};

}  // namespace Engine

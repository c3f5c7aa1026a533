#pragma once

#include "engine/ui/DebugGui.h"
#include "framework/scene/DeveloperTool.h"

namespace Orvale::Component_1 {

/// Draws a shape where it stands, in the world that the main camera sees.
class GizmosTester : public Engine::DebugGui, public ZelFramework::DeveloperTool {
public:
    enum class GizmosShape { Sphere, Cube, Tetrahedron, Plane };

    bool showGizmos = true;
    GizmosShape shape = GizmosShape::Sphere;
    float size = 1;  ///< a sphere's radius, and the length of what has edges
    glm::vec4 gizmosColor = {1, 0.92156863f, 0.015686275f, 1};
    bool wireframeOnly = true;

    using Line = std::pair<glm::vec3, glm::vec3>;
    struct Drawing {
        std::vector<Line> Lines;
        std::vector<std::array<glm::vec3, 4>> Areas;
    };
    /// What it consists of, in the world.
    Drawing Draw() const;

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;

private:
    bool IsSeen() const override;
    void OnGui() override;
};

}  // namespace Orvale::Component_1

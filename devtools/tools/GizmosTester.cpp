/*
 * Builds a sphere, cube, tetrahedron or plane out of lines and four-cornered areas, and draws it
 * flat on the screen where the main camera sees it. Draw() picks the function for the shape and
 * returns the parts in world coordinates; OnGui() asks for them afresh at each call and maps them
 * to the screen. Operations() changes the public fields, so a change shows at the next draw
 * without further steps.
 */
#include "devtools/tools/GizmosTester.h"

#include "engine/render/Camera.h"
#include "engine/scene/Vectors.h"
#include "level/GameFacts.h"

#include <numbers>

namespace Orvale::Component_1 {
namespace {

using Drawing = GizmosTester::Drawing;
constexpr glm::vec3 Up(0, 1, 0), Forward(0, 0, 1), Right(1, 0, 0);
constexpr float Dot = 0.01f;  // how long a line is that stands for a point

void AddLoop(Drawing& pDrawing, const std::vector<glm::vec3>& pCorners) {
    for (size_t i = 0; i < pCorners.size(); ++i) {
        // The remainder leads from the last corner back to the first: of four, corner 3 is joined
        // to corner 0.
        pDrawing.Lines.emplace_back(pCorners[i], pCorners[(i + 1) % pCorners.size()]);
    }
}

/// Edges, and dots between them that point out of the triangle.
void AddTriangle(Drawing& pDrawing, const glm::vec3& pA, const glm::vec3& pB, const glm::vec3& pC) {
    AddLoop(pDrawing, {pA, pB, pC});
    // The order of the corners decides to which side the dots point; swapping two of them turns
    // the dots round.
    const glm::vec3 across = glm::cross(pB - pA, pC - pA);
    const float length = glm::length(across);
    // Corners in one line, or very close together, give a cross product near 0. Dividing by that
    // would spoil the points, so the dots then get no length; OnGui() still shows them as boxes.
    const glm::vec3 normal = length > 1e-5f ? across / length : glm::vec3(0);
    for (float u = 0; u < 1; u += 0.1f) {
        // Staying below 1 - u keeps the points inside the triangle: ten in the first row, nine in
        // the next, about 55 in all.
        for (float v = 0; v < 1 - u; v += 0.1f) {
            const glm::vec3 point = pA + u * (pB - pA) + v * (pC - pA);
            pDrawing.Lines.emplace_back(point, point + normal * Dot);
        }
    }
}

void AddSphere(Drawing& pDrawing, const glm::vec3& pMiddle, float pRadius, bool pIsWire) {
    constexpr int Steps = 24;
    // Of 24 parts, pUp 0 is the top, 6 the equator and 12 the bottom. Beyond 12 it climbs the
    // other side, which is how the wire circles below get round with a single pAround.
    const auto at = [&](int pAround, int pUp) {  // in parts of the whole round
        const float around = 2 * std::numbers::pi_v<float> * static_cast<float>(pAround) / Steps;
        const float up = 2 * std::numbers::pi_v<float> * static_cast<float>(pUp) / Steps;
        return pMiddle +
               pRadius * glm::vec3(std::cos(around) * std::sin(up), std::cos(up), std::sin(around) * std::sin(up));
    };
    if (pIsWire) {
        std::vector<glm::vec3> level, front, side;
        for (int i = 0; i < Steps; ++i) {
            level.push_back(at(i, Steps / 4));
            front.push_back(at(0, i));
            side.push_back(at(Steps / 4, i));
        }
        AddLoop(pDrawing, level);
        AddLoop(pDrawing, front);
        return AddLoop(pDrawing, side);
    }
    for (int around = 0; around < Steps; ++around) {
        // Half a round reaches from top to bottom, so 24 by 12 areas cover the sphere. Those at
        // the top and bottom have two corners in one place and look like triangles.
        for (int up = 0; up < Steps / 2; ++up) {
            pDrawing.Areas.push_back({at(around, up), at(around + 1, up), at(around + 1, up + 1), at(around, up + 1)});
        }
    }
}

void AddCube(Drawing& pDrawing, const glm::vec3& pMiddle, float pSize, bool pIsWire) {
    // Makes one face: pOut leads to its middle, the other two along its edges. With size 2 around
    // the origin, Up, Right and Forward give (-1, 1, -1) as the first corner.
    const auto side = [&](const glm::vec3& pOut, const glm::vec3& pAlong, const glm::vec3& pAside) {
        const auto corner = [&](float pOne, float pOther) {
            return pMiddle + (pOut + pOne * pAlong + pOther * pAside) * (pSize / 2);
        };
        // Neighbours differ in one sign only, so the outline goes round the face instead of
        // crossing it. As a wire, each edge of the cube is drawn twice, once for either face.
        const std::array<glm::vec3, 4> area = {corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)};
        pIsWire ? AddLoop(pDrawing, {area.begin(), area.end()}) : pDrawing.Areas.push_back(area);
    };
    for (const float way : {-1.0f, 1.0f}) {
        side(way * Up, Right, Forward);
        side(way * Right, Forward, Up);
        side(way * Forward, Right, Up);
    }
}

void AddTetrahedron(Drawing& pDrawing, const glm::vec3& pMiddle, float pSize, bool pIsWire) {
    // pMiddle lies in the base, not at the centre: with size 2 the top is 2 above it and the three
    // base corners are 1 away.
    const glm::vec3 top = pMiddle + Up * pSize, front = pMiddle + Forward * (pSize / 2),
                    right = pMiddle + Right * (pSize / 2), left = pMiddle - Right * (pSize / 2);
    if (pIsWire) {
        for (const glm::vec3& corner : {front, right, left}) {
            pDrawing.Lines.emplace_back(top, corner);
        }
        return AddLoop(pDrawing, {front, right, left});
    }
    // Filled means edges and dots here; no areas are added.
    AddTriangle(pDrawing, top, front, right);
    AddTriangle(pDrawing, top, right, left);
    AddTriangle(pDrawing, top, left, front);
    AddTriangle(pDrawing, front, right, left);
}

void AddPlane(Drawing& pDrawing, const glm::vec3& pMiddle, float pSize, bool pIsWire) {
    const float half = pSize / 2;
    if (pIsWire) {
        const auto corner = [&](float pX, float pZ) { return pMiddle + glm::vec3(pX, 0, pZ); };
        return AddLoop(pDrawing, {corner(-half, half), corner(half, half), corner(half, -half), corner(-half, -half)});
    }
    // With size 0 the step would be 0 and the loop would never end, hence the test. Size 1 goes
    // from -0.5 to 0.5 in steps of 0.1, up to 11 points a row.
    for (float x = -half; pSize > 0 && x <= half; x += pSize / 10) {
        for (float z = -half; z <= half; z += pSize / 10) {
            const glm::vec3 point = pMiddle + glm::vec3(x, 0, z);
            pDrawing.Lines.emplace_back(point, point + Up * Dot);
        }
    }
}

}  // namespace

Drawing GizmosTester::Draw() const {
    // In the order of GizmosShape, whose value is the index: Cube is 1 and picks AddCube(). A new
    // shape needs its place in both.
    constexpr void (*Shapes[])(Drawing&, const glm::vec3&, float, bool) = {&AddSphere, &AddCube, &AddTetrahedron,
                                                                           &AddPlane};
    Drawing drawing;
    Shapes[static_cast<size_t>(shape)](drawing, Owner().Position(), size, wireframeOnly);
    return drawing;
}

bool GizmosTester::IsSeen() const {
    // OnGui() uses the main camera without asking whether there is one, so it relies on this test.
    return showGizmos && Tolvar::GameFacts::Get().IsDevelopment && Engine::Camera::Main();
}

void GizmosTester::OnGui() {
    const auto toScreen = [height = ScreenSize().y](const glm::vec3& pPlace) {
        const glm::vec3 point = Engine::Camera::Main()->WorldToScreen(pPlace);
        // The camera counts y from the bottom, the window from the top: on a screen 1080 high,
        // 1000 becomes 80.
        return glm::vec2(point.x, height - point.y);
    };
    const Drawing drawing = Draw();
    for (const auto& [from, to] : drawing.Lines) {
        const glm::vec2 start = toScreen(from), end = toScreen(to);
        // A line under two pixels would hardly show, so it becomes a box of two by two around its
        // start. Seen from very near, the same dot is long enough to be a line.
        const bool isDot = glm::distance(start, end) < 2;
        isDot ? DrawBox({start - 1.0f, glm::vec2(2)}, gizmosColor) : DrawLine(start, end, gizmosColor, 2);
    }
    for (const auto& area : drawing.Areas) {
        DrawArea(std::array{toScreen(area[0]), toScreen(area[1]), toScreen(area[2]), toScreen(area[3])}, gizmosColor);
    }
}

void GizmosTester::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(showGizmos, size, gizmosColor, wireframeOnly, shape);
}

std::vector<ZelFramework::DeveloperTool::Operation> GizmosTester::Operations() {
    std::vector<Operation> operations = {{"Show", [this] { showGizmos ^= true; }},
                                         {"Fill", [this] { wireframeOnly ^= true; }}};
    for (const auto& [name, next] : {std::pair("Sphere", GizmosShape::Sphere),
                                     {"Cube", GizmosShape::Cube},
                                     {"Tetrahedron", GizmosShape::Tetrahedron},
                                     {"Plane", GizmosShape::Plane}}) {
        // Takes its own copy of the shape, since the operation is run after the loop is over.
        operations.emplace_back(name, [this, next = next] { shape = next; });
    }
    return operations;
}

}  // namespace Orvale::Component_1

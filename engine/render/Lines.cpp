/*
 * Turns a row of points into a flat band of triangles that faces the camera, and lets a moving
 * object grow such a row behind itself. On each late update the trail drops old points and, while
 * it emits, adds new ones at the front of the list that the line code measures and draws. A second
 * list holds the birth time of each trail point, so both have to change together.
 */
#include "engine/render/Lines.h"

#include "engine/core/Clock.h"
#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

namespace Engine {

Bounds LineRenderer::WorldBounds() const {
    Bounds bounds;
    for (const glm::vec3& point : Points) {
        bounds.Add({point - Width / 2, point + Width / 2});
    }
    return InWorld ? bounds : bounds.Transformed(Owner().WorldMatrix());
}

void LineRenderer::Draw(DrawList& pList) {
    if (Points.size() < 2) {
        return;
    }
    // A copy, so that the way to world space and the repeated first point leave the renderer's own
    // list alone.
    std::vector<glm::vec3> points = Points;
    if (!InWorld) {
        for (glm::vec3& point : points) {
            point = Owner().ToWorld(point);
        }
    }
    if (Closed) {
        points.push_back(points.front());
    }
    size_t last = points.size() - 1;
    std::vector<uint16_t> indices;
    // Point i has the corners i * 2 and i * 2 + 1, and each stretch takes two triangles: for i = 1
    // they are 2, 3, 5 and 2, 5, 4.
    for (size_t i = 0; i < last; ++i) {
        for (size_t corner : {0u, 1u, 3u, 0u, 3u, 2u}) {
            indices.push_back(static_cast<uint16_t>(i * 2 + corner));
        }
    }
    const Look look = LookOf(Texture.get());
    std::span<Vertex> corners = pList.AddTriangles(look, points.size() * 2, indices);
    glm::vec3 forward = glm::cross(pList.Through().Right, pList.Through().Up);
    glm::vec3 side(0);
    for (size_t i = 0; i <= last; ++i) {
        // The band takes the middle between both ways at a bend; a closed one bends at its seam, too.
        glm::vec3 before = i > 0 ? points[i - 1] : Closed ? points[last - 1] : points[0];
        glm::vec3 after = i < last ? points[i + 1] : Closed ? points[1] : points[last];
        glm::vec3 across = glm::cross(forward, after - before);
        // A stretch seen end on gives no direction across, so the last usable one stays. Until
        // there is one, the band has no width.
        side = glm::length(across) > 1e-6f ? glm::normalize(across) : side;
        float part = static_cast<float>(i) / static_cast<float>(last);
        glm::vec3 half = side * (Width * WidthCurve.Evaluate(part, 1) / 2);
        Color32 color = Colors.Evaluate(part);
        corners[i * 2] = {points[i] - half, {part, 0}, color};
        corners[i * 2 + 1] = {points[i] + half, {part, 1}, color};
    }
}

void LineRenderer::Describe(Fields& pFields) {
    Renderer::Describe(pFields);
    pFields("points", Points);
    pFields("inWorld", InWorld);
    pFields("closed", Closed);
    pFields("width", Width);
    pFields("widthCurve", WidthCurve);
    pFields("colors", Colors);
    pFields("texture", Texture);
}

void TrailRenderer::Clear() {
    Points.clear();
    mBirths.clear();
}

void TrailRenderer::OnDisable() {
    Renderer::OnDisable();
    // Kept points would join the old place to the new one when the object is enabled again
    // elsewhere.
    Clear();
}

void TrailRenderer::OnLateUpdate() {
    double now = Clock::Time();
    // The newest point stands first, so the oldest leave from the back. This comes before the test
    // of Emitting, so that a trail which no longer grows still runs out.
    while (!mBirths.empty() && now - mBirths.back() > Lifetime) {
        mBirths.pop_back();
        Points.pop_back();
    }
    if (!Emitting) {
        return;
    }
    // The first point stays with the object; once it is far enough from the second one, another begins.
    glm::vec3 place = Owner().Position();
    if (Points.size() < 2 || glm::distance(place, Points[1]) >= MinDistance) {
        // The former first point stays where the last update put it and becomes the second one.
        Points.insert(Points.begin(), place);
        mBirths.insert(mBirths.begin(), now);
    }
    Points.front() = place;
    mBirths.front() = now;
}

void TrailRenderer::Describe(Fields& pFields) {
    LineRenderer::Describe(pFields);
    pFields("lifetime", Lifetime);
    pFields("minDistance", MinDistance);
    pFields("emitting", Emitting);
}

}  // namespace Engine

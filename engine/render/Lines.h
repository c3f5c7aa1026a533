#pragma once

#include "engine/core/Curve.h"
#include "engine/render/Gradient.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

#include <vector>

namespace Engine {

/// A band along points, always turned to the camera. Width and colour go from its first point to its last.
class LineRenderer : public Renderer {
public:
    std::vector<glm::vec3> Points;
    bool InWorld = true;  ///< else the points move with the object
    bool Closed = false;
    float Width = 0.1f;
    Curve WidthCurve;  ///< multiplies Width; 0 is the first point, 1 the last
    Gradient Colors;
    std::shared_ptr<Engine::Texture> Texture;

    Bounds WorldBounds() const override;
    void Draw(DrawList& pList) override;
    void Describe(Fields& pFields) override;
};

/// The band that a moving object leaves behind; its first point is at the object.
class TrailRenderer : public LineRenderer {
public:
    float Lifetime = 0.5f;  ///< seconds until a point vanishes
    float MinDistance = 0.05f;
    bool Emitting = true;
    void Clear();

    void Describe(Fields& pFields) override;
    void OnDisable() override;
    void OnLateUpdate() override;

private:
    std::vector<double> mBirths;  // of the points
};

}  // namespace Engine

#pragma once

#include "engine/core/Signal.h"
#include "engine/render/DrawList.h"

#include <functional>
#include <limits>
#include <memory>
#include <span>

namespace Engine {

/// A bit for every object layer; data files list their names.
struct LayerMask {
    uint32_t Bits = ~0u;
    bool Has(int pLayer) const { return pLayer >= 0 && pLayer < 32 && (Bits >> pLayer & 1); }
};
void ReadValue(const DataNode& pNode, LayerMask& pValue);

struct Ray {
    glm::vec3 Origin;
    glm::vec3 Direction;
};

/// Looks along its object's forward axis, z, and draws the renderers that it sees into the screen or a texture.
class Camera : public Component {
public:
    bool Orthographic = true;
    /// Half the height of what is seen.
    float OrthographicSize = 5;
    /// The angle from bottom to top, in degrees, when it is not orthographic.
    float FieldOfView = 60;
    float Near = 0.3f;
    float Far = 1000;

    /// Cameras with a higher depth draw later.
    float Depth = 0;
    LayerMask CullingMask;
    /// The camera draws only renderers with an order from FromOrder on, and before ToOrder.
    int FromOrder = std::numeric_limits<int>::min(), ToOrder = std::numeric_limits<int>::max();
    ClearMode Clear = ClearMode::Color;
    glm::vec4 Background = {0, 0, 0, 1};
    /// Null for the screen.
    std::shared_ptr<Texture> Target;

    /// Told before it collects and after it has drawn.
    Signal<Camera&> BeforeCull;
    Signal<Camera&> AfterDraw;
    /// When set, gets what the camera has drawn and must bring it into the target itself.
    std::function<void(const Texture& pPicture, Texture& pTarget)> ImageEffect;

    /// The first live one whose object has the tag "MainCamera", or null.
    static Camera* Main();
    /// Live ones in the order in which they draw.
    static std::span<Camera* const> All();

    /// The size of the target, in pixels.
    glm::vec2 PixelSize() const;

    // Screen points are pixels from the lower left, viewport points parts of the screen; z is the distance from the
    // camera.
    glm::vec3 WorldToScreen(const glm::vec3& pPoint) const;
    glm::vec3 ScreenToWorld(const glm::vec3& pPoint) const;
    glm::vec3 WorldToViewport(const glm::vec3& pPoint) const;
    glm::vec3 ViewportToWorld(const glm::vec3& pPoint) const;
    Ray ScreenRay(const glm::vec2& pPoint) const;
    DrawList::View View() const;

    /// Draws now. Every frame does that for all live cameras.
    void Render();

    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    DrawList mList;
    std::shared_ptr<Texture> mPicture;  // for the image effect, kept from frame to frame
};

}  // namespace Engine

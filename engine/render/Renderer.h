#pragma once

#include "engine/render/Material.h"
#include "engine/scene/Component.h"

#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Engine {

class DrawList;
class Texture;
struct Look;
struct Opening;

/// A box along the axes. An empty one has nothing in it.
struct Bounds {
    glm::vec3 Min = glm::vec3(1e30f);
    glm::vec3 Max = glm::vec3(-1e30f);

    bool Empty() const { return Min.x > Max.x; }
    glm::vec3 Center() const { return (Min + Max) * 0.5f; }
    /// Half its size.
    glm::vec3 Extent() const { return Empty() ? glm::vec3(0) : (Max - Min) * 0.5f; }
    void Add(const glm::vec3& pPoint);
    void Add(const Bounds& pOther);
    Bounds Transformed(const glm::mat4& pMatrix) const;
};

/// Where sprite masks let a renderer be seen.
enum class MaskInteraction { None, Inside, Outside };

/// What cameras see. All kinds share one order: what has the higher Order is drawn later, of equal ones the farther one
/// first, and then the one that was made first.
class Renderer : public Component {
public:
    int Order = 0;
    /// The order at first, once somebody has noted it, for those who sort the renderer again and again.
    std::optional<int> FirstOrder;
    /// Hides it without stopping what it does; the component's own switch does both.
    bool Visible = true;
    MaskInteraction Masking = MaskInteraction::None;
    /// The renderer is seen only through this opening. Whoever sets it owns it, and may move it.
    const Opening* Window = nullptr;

    /// Shared with whoever else has it; null for the usual one of this kind.
    std::shared_ptr<Engine::Material> Material;
    /// Values for this renderer that go over the material's. "_Color" tints every kind of renderer.
    Properties Block;

    virtual Bounds WorldBounds() const = 0;
    /// Adds its geometry to what a camera is about to draw.
    virtual void Draw(DrawList& pList) = 0;

    void Describe(Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;

    /// All live ones.
    static std::span<Renderer* const> All();

protected:
    Look LookOf(const Texture* pTexture) const;

    /// Drawn before everything else, whatever its order is; masks need it.
    bool mDrawnFirst = false;

private:
    friend class Camera;
    void MoveTo(size_t pIndex);  ///< in All()
    size_t mIndex = 0;
};

/// Makes cameras and all renderers known to templates. Display::Open does it, too.
void RegisterRenderers();

}  // namespace Engine

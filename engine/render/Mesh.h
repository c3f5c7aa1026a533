#pragma once

#include "engine/assets/Assets.h"
#include "engine/render/Renderer.h"

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <array>
#include <cstdint>
#include <vector>

namespace Engine {

/// Triangles on the graphics device. Change the lists as you like, then call Changed(). All lists but Positions may be
/// empty.
class Mesh : public Asset {
public:
    Mesh() = default;
    Mesh(const Mesh& pOther);
    ~Mesh() override;
    /// Reads JSON with the lists "positions", "uvs", "colors", "normals" and "triangles".
    static std::shared_ptr<Mesh> Read(const std::string& pBytes, const std::string& pAddress);
    /// A square with sides of 1 around the origin.
    static std::shared_ptr<Mesh> Quad();
    static std::shared_ptr<Mesh> Cube();

    std::vector<glm::vec3> Positions;
    std::vector<glm::vec3> Normals;
    std::vector<glm::vec4> Colors;
    /// Texture coordinates, and whatever else a shader wants to know of a vertex ("inUv0" to "inUv3").
    std::array<std::vector<glm::vec4>, 4> Uvs;
    std::vector<uint32_t> Triangles;
    /// Where in Triangles the parts begin that have materials of their own; none for a mesh in one piece.
    std::vector<uint32_t> Parts;

    void Changed();
    const Bounds& LocalBounds() const;

private:
    friend struct Gl;
    mutable Bounds mBounds;
    mutable bool mChanged = true;
    mutable uint32_t mArray = 0;
    mutable uint32_t mBuffers[2] = {};
    mutable size_t mUploaded = 0;
};

/// Shows a mesh where its object is.
class MeshRenderer : public Renderer {
public:
    std::shared_ptr<Engine::Mesh> Mesh;
    std::shared_ptr<Engine::Texture> Texture;
    glm::vec4 Color = glm::vec4(1);
    /// The materials of the mesh's parts after the first, whose material is the renderer's own.
    std::vector<std::shared_ptr<Engine::Material>> FurtherMaterials;

    Bounds WorldBounds() const override;
    void Draw(DrawList& pList) override;
    void Describe(Fields& pFields) override;
};

}  // namespace Engine

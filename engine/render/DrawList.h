#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/RectTransform.h"

#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Engine {

class Mesh;

/// A colour as vertices have it, a byte a part.
struct Color32 {
    uint8_t R = 255, G = 255, B = 255, A = 255;

    Color32() = default;
    Color32(uint8_t pR, uint8_t pG, uint8_t pB, uint8_t pA) : R(pR), G(pG), B(pB), A(pA) {}
    Color32(const glm::vec4& pColor);
    bool operator==(const Color32&) const = default;
};

struct Vertex {
    glm::vec3 Position;
    glm::vec2 Uv;
    Color32 Color;
};

/// What happens to a target before something is drawn into it.
enum class ClearMode { Color, Depth, Nothing };

/// A rectangle of the world through which things are seen; outside of it they are hidden.
struct Opening : Rectangle {
    float Fade = 0;  ///< width of the soft edge, inside the rectangle
    Opening(const Rectangle& pPlace, float pFade = 0) : Rectangle(pPlace), Fade(pFade) {}
    bool operator==(const Opening&) const = default;
};

/// How geometry looks. Neighbours in a draw list that look the same are drawn in one call. What it points to must live
/// until the list has run.
struct Look {
    const Engine::Material* Material = nullptr;  ///< null for that of sprites
    const Engine::Texture* Texture = nullptr;    ///< "_MainTex"; null for white
    const Properties* Block = nullptr;
    MaskInteraction Masking = MaskInteraction::None;
    /// The geometry is seen only through this opening. Needs a camera that is not turned.
    std::optional<Opening> Clip = std::nullopt;

    bool operator==(const Look&) const = default;
};

/// Geometry in the order in which it is drawn. Cameras fill one with what their renderers add; anyone may fill one and
/// run it into a texture.
class DrawList {
public:
    /// Places of four vertices each, to be filled before the next call: lower left, upper left, upper right, lower
    /// right, in the world.
    std::span<Vertex> AddQuads(const Look& pLook, size_t pCount);
    /// Triangles by indices into the returned vertices.
    std::span<Vertex> AddTriangles(const Look& pLook, size_t pVertices, std::span<const uint16_t> pIndices);

    struct Instance {
        glm::mat4 World = glm::mat4(1);
        glm::vec4 Color = glm::vec4(1);
        glm::vec4 State = glm::vec4(0);  ///< whatever a shader wants to know of one of many: "inState"
    };
    /// The mesh, or one part of it, as often as there are instances, in one call.
    void AddMesh(const Look& pLook, const Mesh& pMesh, std::span<const Instance> pInstances, size_t pPart = 0);
    void AddMesh(const Look& pLook, const Mesh& pMesh, const glm::mat4& pWorld) {
        Instance instance{pWorld};
        AddMesh(pLook, pMesh, {&instance, 1});
    }

    /// What the list is seen through.
    struct View {
        glm::mat4 Projection = glm::mat4(1);
        /// The camera's right in the world.
        glm::vec3 Right = {1, 0, 0};
        glm::vec3 Up = {0, 1, 0};
        glm::vec3 Position = {0, 0, 0};
    };
    const View& Through() const { return mView; }

    /// Empties the list for a new picture.
    void Begin(const View& pView);
    /// Draws everything; the list stays and may run again.
    void Run(Texture& pTarget, ClearMode pClear = ClearMode::Nothing, const glm::vec4& pBackground = glm::vec4(0));

    /// Draws one texture over all of another, through a material if there is one.
    static void Copy(const Texture& pFrom, Texture& pTo, const Material* pMaterial = nullptr);

private:
    friend struct Gl;

    struct Command {
        Look mLook;
        const Mesh* mMesh;  // null for streamed triangles
        size_t mFirst;      // index or instance
        size_t mCount;
        size_t mPart;
    };
    Command& Streamed(const Look& pLook);

    View mView;
    std::vector<Vertex> mVertices;
    std::vector<uint32_t> mIndices;
    std::vector<Instance> mInstances;
    std::vector<Command> mCommands;
};

}  // namespace Engine

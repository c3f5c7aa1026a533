/*
 * Keeps triangle lists in memory, copies them to the graphics device when they are first drawn or
 * have changed, and draws them in instances. Changed() only marks the mesh; the next Gl::Draw
 * uploads it, and the next LocalBounds() measures it again. The renderer sends one entry for each
 * part of its mesh to the draw list, and Gl::Draw finds the indices of that part. Gl::Draw needs
 * the buffer with the instances bound before it is called.
 */
#include "engine/render/Mesh.h"

#include "engine/render/DrawList.h"
#include "engine/render/Gl.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

#include <cstddef>

namespace Engine {
namespace {

// One vertex as it lies in the buffer, with all its values side by side. Gl::Draw takes the stride
// and the offsets of the attributes from this struct, so a new member needs an attribute there.
struct MeshVertex {
    glm::vec3 mPosition;
    glm::vec3 mNormal;
    glm::vec4 mColor;
    glm::vec4 mUvs[4];
};

template <class T>
T At(const std::vector<T>& pList, size_t pIndex, const T& pDefault) {
    // A list that is empty or shorter than Positions is filled up with the default.
    return pIndex < pList.size() ? pList[pIndex] : pDefault;
}

// A side of a cube, that far from its middle.
void AddSquare(Mesh& pMesh, const glm::mat3& pTurn, float pDistance) {
    // The indices count from the vertices already there, so squares can be added one after
    // another: the second one starts at 4 and uses 4, 5, 6 and 4, 6, 7.
    auto first = static_cast<uint32_t>(pMesh.Positions.size());
    for (glm::vec2 corner : {glm::vec2(0, 0), glm::vec2(0, 1), glm::vec2(1, 1), glm::vec2(1, 0)}) {
        // Before the turn, the square lies at -pDistance on the z axis and looks along -z, as its
        // normal does.
        pMesh.Positions.push_back(pTurn * glm::vec3(corner - 0.5f, -pDistance));
        pMesh.Normals.push_back(pTurn * glm::vec3(0, 0, -1));
        pMesh.Uvs[0].emplace_back(corner, 0, 0);
    }
    for (uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) {
        pMesh.Triangles.push_back(first + index);
    }
}

}  // namespace

// The names on the device, the bounds and the upload state are left at their defaults. The copy
// thus makes buffers of its own, and no two meshes delete the same ones.
Mesh::Mesh(const Mesh& pOther)
    : Asset(pOther),
      Positions(pOther.Positions),
      Normals(pOther.Normals),
      Colors(pOther.Colors),
      Uvs(pOther.Uvs),
      Triangles(pOther.Triangles),
      Parts(pOther.Parts) {}

Mesh::~Mesh() {
    // A mesh that was never drawn has nothing on the device.
    if (Gl::sReady && mArray) {
        glDeleteVertexArrays(1, &mArray);
        glDeleteBuffers(2, mBuffers);
    }
}

std::shared_ptr<Mesh> Mesh::Read(const std::string& pBytes, const std::string& pAddress) {
    struct Lists {
        Mesh& mMesh;
        void Describe(Fields& pFields) {
            pFields("positions", mMesh.Positions);
            pFields("normals", mMesh.Normals);
            pFields("colors", mMesh.Colors);
            std::vector<glm::vec2> uvs;
            LIST_FIELDS(uvs);
            // The file has two numbers for each vertex, while the mesh keeps four; the other two
            // become 0.
            for (const glm::vec2& uv : uvs) {
                mMesh.Uvs[0].emplace_back(uv, 0, 0);
            }
            pFields("triangles", mMesh.Triangles);
            pFields("parts", mMesh.Parts);
            // This has to follow the reading of both lists. An index equal to the number of
            // positions is already one too many.
            pFields.Check(std::all_of(mMesh.Triangles.begin(), mMesh.Triangles.end(),
                                      [this](uint32_t pIndex) { return pIndex < mMesh.Positions.size(); }),
                          "has triangles with corners that are not there");
        }
    };
    DataFile file(pBytes, pAddress);
    auto mesh = std::make_shared<Mesh>();
    Lists lists{*mesh};
    Fields::Read(file.Root(), lists);
    return mesh;
}

std::shared_ptr<Mesh> Mesh::Quad() {
    auto mesh = std::make_shared<Mesh>();
    AddSquare(*mesh, glm::mat3(1), 0);
    return mesh;
}

std::shared_ptr<Mesh> Mesh::Cube() {
    auto mesh = std::make_shared<Mesh>();
    // Each pass adds three sides, and the second adds those opposite to them. The matrices are
    // pure turns without mirroring, so the order of the corners stays the same seen from outside.
    // Corners are not shared, as each side needs normals of its own: 24 vertices and 36 indices in
    // all.
    for (float side : {1.0f, -1.0f}) {
        AddSquare(*mesh, {{side, 0, 0}, {0, 1, 0}, {0, 0, side}}, 0.5f);
        AddSquare(*mesh, {{0, 0, -side}, {0, 1, 0}, {side, 0, 0}}, 0.5f);
        AddSquare(*mesh, {{1, 0, 0}, {0, 0, side}, {0, -side, 0}}, 0.5f);
    }
    return mesh;
}

// Without this call, a mesh that was already drawn keeps showing its old lists, and its old bounds
// stay in use.
void Mesh::Changed() {
    mChanged = true;
    mBounds = {};
}

const Bounds& Mesh::LocalBounds() const {
    // Empty bounds mean not measured yet. The result is kept until Changed().
    if (mBounds.Empty()) {
        for (const glm::vec3& position : Positions) {
            mBounds.Add(position);
        }
    }
    return mBounds;
}

void Gl::Draw(const Mesh& pMesh, size_t pPart, size_t pInstances, size_t pCount) {
    if (!pMesh.mArray) {
        glGenVertexArrays(1, &pMesh.mArray);
        glGenBuffers(2, pMesh.mBuffers);
    }
    // The vertex array remembers the attributes and the index buffer, so those of the mesh are set
    // only after a change.
    glBindVertexArray(pMesh.mArray);

    auto attribute = [](GLuint pWhere, GLint pParts, size_t pStride, size_t pOffset) {
        glEnableVertexAttribArray(pWhere);
        glVertexAttribPointer(pWhere, pParts, GL_FLOAT, GL_FALSE, static_cast<GLsizei>(pStride),
                              reinterpret_cast<void*>(pOffset));
    };
    // The buffer of the instances is the bound one.
    for (GLuint column = 0; column < 4; ++column) {
        // pInstances is an offset in bytes into the bound buffer and may differ with each draw, so
        // these are set every time. A matrix takes four attributes, one for each column, and the
        // divisor of 1 moves them on once per instance instead of once per vertex.
        attribute(AttributeWorld + column, 4, sizeof(DrawList::Instance), pInstances + column * sizeof(glm::vec4));
        glVertexAttribDivisor(AttributeWorld + column, 1);
    }
    attribute(AttributeTint, 4, sizeof(DrawList::Instance), pInstances + offsetof(DrawList::Instance, Color));
    glVertexAttribDivisor(AttributeTint, 1);
    attribute(AttributeState, 4, sizeof(DrawList::Instance), pInstances + offsetof(DrawList::Instance, State));
    glVertexAttribDivisor(AttributeState, 1);

    if (pMesh.mChanged) {
        GLint instances;
        // The upload binds another buffer to the same target, so the one with the instances is
        // noted here and bound again afterwards.
        glGetIntegerv(GL_ARRAY_BUFFER_BINDING, &instances);
        std::vector<MeshVertex> vertices(pMesh.Positions.size());
        for (size_t i = 0; i < vertices.size(); ++i) {
            vertices[i] = {pMesh.Positions[i], At(pMesh.Normals, i, {0, 0, -1}), At(pMesh.Colors, i, glm::vec4(1)), {}};
            for (size_t uv = 0; uv < 4; ++uv) {
                vertices[i].mUvs[uv] = At(pMesh.Uvs[uv], i, glm::vec4(0));
            }
        }
        glBindBuffer(GL_ARRAY_BUFFER, pMesh.mBuffers[0]);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(MeshVertex)), vertices.data(),
                     GL_DYNAMIC_DRAW);
        attribute(AttributePosition, 3, sizeof(MeshVertex), offsetof(MeshVertex, mPosition));
        attribute(AttributeNormal, 3, sizeof(MeshVertex), offsetof(MeshVertex, mNormal));
        attribute(AttributeColor, 4, sizeof(MeshVertex), offsetof(MeshVertex, mColor));
        attribute(AttributeUv, 4, sizeof(MeshVertex), offsetof(MeshVertex, mUvs));
        for (GLuint uv = 1; uv < 4; ++uv) {
            attribute(AttributeFurtherUvs + uv - 1, 4, sizeof(MeshVertex),
                      offsetof(MeshVertex, mUvs) + uv * sizeof(glm::vec4));
        }
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, pMesh.mBuffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(pMesh.Triangles.size() * sizeof(uint32_t)),
                     pMesh.Triangles.data(), GL_DYNAMIC_DRAW);
        glBindBuffer(GL_ARRAY_BUFFER, static_cast<GLuint>(instances));
        // Later draws go by the uploaded number, so a list changed without Changed() does not lead
        // past the end of the buffer.
        pMesh.mUploaded = pMesh.Triangles.size();
        pMesh.mChanged = false;
    }

    // With Parts of 6 and 12 and 18 indices, part 0 is 0 to 6, part 1 is 6 to 12 and part 2 is 12
    // to 18. A number above the last part draws the whole mesh.
    size_t begin = pPart == 0 || pPart > pMesh.Parts.size() ? 0 : pMesh.Parts[pPart - 1];
    size_t end = pPart < pMesh.Parts.size() ? pMesh.Parts[pPart] : pMesh.mUploaded;
    if (begin < end) {
        sCounted.Triangles += static_cast<int>((end - begin) / 3 * pCount);
        sCounted.Vertices += static_cast<int>(pMesh.Positions.size() * pCount);
        glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(end - begin), GL_UNSIGNED_INT,
                                reinterpret_cast<void*>(begin * sizeof(uint32_t)), static_cast<GLsizei>(pCount));
    }
}

Bounds MeshRenderer::WorldBounds() const {
    return Mesh ? Mesh->LocalBounds().Transformed(Owner().WorldMatrix()) : Bounds();
}

void MeshRenderer::Draw(DrawList& pList) {
    if (!Mesh) {
        return;
    }
    DrawList::Instance instance{Owner().WorldMatrix(), Color};
    Look look = LookOf(Texture.get());
    for (size_t part = 0; part <= Mesh->Parts.size(); ++part) {
        // When there are fewer materials than parts, the remaining parts keep the last one.
        if (part > 0 && part <= FurtherMaterials.size()) {
            look.Material = FurtherMaterials[part - 1].get();
        }
        pList.AddMesh(look, *Mesh, {&instance, 1}, part);
    }
}

void MeshRenderer::Describe(Fields& pFields) {
    Renderer::Describe(pFields);
    pFields("mesh", Mesh);
    pFields("texture", Texture);
    pFields("color", Color);
    pFields("furtherMaterials", FurtherMaterials);
}

}  // namespace Engine

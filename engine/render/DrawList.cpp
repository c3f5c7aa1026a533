/*
 * Gathers geometry into arrays in memory, together with commands that say which stretch of them is
 * drawn with which look, and later sends it all to the graphics device. Neighbours of the same
 * look grow one command, so the order of adding stays the order of drawing. Run uploads the arrays
 * once and goes through the commands; for each, Gl::Apply chooses the program and sets uniforms,
 * blending, depth, stencil and scissor. The helpers share sState, whose target size and current
 * program Run must set before the first Apply, since pixel positions and program switches are
 * worked out from them.
 */
#include "engine/render/DrawList.h"

#include "engine/core/Clock.h"
#include "engine/render/Gl.h"
#include "engine/render/Mesh.h"

#include <glm/gtc/type_ptr.hpp>
#include <glm/matrix.hpp>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numbers>

namespace Engine {
namespace {

const Property ViewProjection = "_ViewProjection";
const Property MainTexture = "_MainTex";
const Property Tint = "_Color";
const Property Time = "_Time";
const Property TargetSize = "_TargetSize";
const Property OpeningEdges = "_Opening";
const Property OpeningFade = "_Fade";
const Property Stencil = "_Stencil";
const Property StencilComp = "_StencilComp";
const Property StencilOp = "_StencilOp";

// Context values that hold for one run of a list.
struct {
    GLuint mArray = 0;
    GLuint mVertices = 0;
    GLuint mIndices = 0;
    GLuint mInstances = 0;
    const Program* mProgram = nullptr;
    glm::vec2 mTarget = glm::vec2(1);
} sState;

// The nearest source wins: the look's block, then the material, then the given defaults, then the
// global properties. Null when none of them has the name.
const PropertyValue* FindValue(Property pName, const Look& pLook, const Material* pMaterial,
                               const Properties& pDefaults) {
    const PropertyValue* value = pLook.Block ? pLook.Block->Find(pName) : nullptr;
    if (!value && pMaterial) {
        value = pMaterial->Find(pName);
    }
    if (!value) {
        value = pDefaults.Find(pName);
    }
    return value ? value : Properties::Global().Find(pName);
}

void CreateBuffers() {
    glGenVertexArrays(1, &sState.mArray);
    glGenBuffers(1, &sState.mVertices);
    glGenBuffers(1, &sState.mIndices);
    glGenBuffers(1, &sState.mInstances);
    glBindVertexArray(sState.mArray);
    // The vertex array records which buffer is bound here when an attribute is pointed at it, and
    // keeps the index buffer as part of itself. So both are bound after the array and before the
    // attributes.
    glBindBuffer(GL_ARRAY_BUFFER, sState.mVertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, sState.mIndices);
    auto attribute = [](GLuint pWhere, GLint pCount, GLenum pType, GLboolean pNormal, size_t pOffset) {
        glEnableVertexAttribArray(pWhere);
        glVertexAttribPointer(pWhere, pCount, pType, pNormal, sizeof(Vertex), reinterpret_cast<void*>(pOffset));
    };
    attribute(AttributePosition, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, Position));
    attribute(AttributeUv, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, Uv));
    // Normalized: a byte of 255 reaches the shader as 1.0.
    attribute(AttributeColor, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, Color));
}

// Replaces the whole storage instead of writing into it, so draws already issued keep the old
// contents.
template <class T>
void Fill(GLenum pBuffer, const std::vector<T>& pFrom) {
    glBufferData(pBuffer, static_cast<GLsizeiptr>(pFrom.size() * sizeof(T)), pFrom.data(), GL_STREAM_DRAW);
}

// Seconds as shaders have them. They begin anew where all waves do whose factor is a multiple of 0.01: after days, a
// float would have lost the time of a frame.
float WaveTime(double pSeconds) {
    // A factor of 0.03 has gone through 6 pi at the wrap, three full waves, so nothing jumps. The
    // remainder is taken in double, before precision is lost.
    return static_cast<float>(std::fmod(pSeconds, 200 * std::numbers::pi));
}

// The pixel of the target where a point of the world is seen.
glm::vec2 PixelOf(const glm::vec2& pPoint, const glm::mat4& pProjection) {
    // Clip space from -1 to 1 becomes 0 to the target's size: on a target 800 wide, 0.25 lands at
    // 1.25 * 0.5 * 800 = 500.
    glm::vec4 place = pProjection * glm::vec4(pPoint, 0, 1);
    return glm::round((glm::vec2(place) / place.w + 1.0f) * 0.5f * sState.mTarget);
}

// The scissor box is parallel to the target's sides, so two opposite corners are enough as long as
// the camera is not turned. Without a clip the test is switched off, because the look before may
// have left it on.
void SetClip(const std::optional<Opening>& pClip, const glm::mat4& pProjection) {
    if (!pClip) {
        glDisable(GL_SCISSOR_TEST);
        return;
    }
    glm::ivec2 from(PixelOf(pClip->Min, pProjection));
    // An opening turned inside out gets size 0 and shows nothing; glScissor refuses negative
    // sizes.
    glm::ivec2 size = glm::max(glm::ivec2(PixelOf(pClip->Max(), pProjection)) - from, glm::ivec2(0));
    glEnable(GL_SCISSOR_TEST);
    glScissor(from.x, from.y, size.x, size.y);
}

// Both may come from the material; a renderer's masking counts where it says nothing.
void SetStencil(const Look& pLook, const Material* pMaterial) {
    // Stands in for the shader's defaults, which therefore have no say in the stencil.
    static const Properties sNone;
    auto number = [&](Property pName, int pDefault) {
        const PropertyValue* value = FindValue(pName, pLook, pMaterial, sNone);
        const float* found = value ? std::get_if<float>(value) : nullptr;
        return found ? static_cast<int>(*found) : pDefault;
    };
    constexpr int Comparisons[] = {8, 4, 5};  // for the three kinds of MaskInteraction
    // These are indices into Functions. With the usual reference of 1, index 4 passes where the
    // buffer holds 1 or more, 5 where it holds 0, and 8 everywhere.
    int compare = number(StencilComp, Comparisons[static_cast<int>(pLook.Masking)]);
    int operation = number(StencilOp, 0);
    // Nothing is compared and nothing written, so the test can be off. A comparison that lets
    // everything pass still needs the test when there is an operation, or the mask would not be
    // written.
    if ((compare < 1 || compare > 7) && operation == 0) {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    constexpr GLenum Functions[] = {GL_ALWAYS,  GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                                    GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
    constexpr GLenum Operations[] = {GL_KEEP, GL_ZERO, GL_REPLACE};
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(Functions[std::clamp(compare, 0, 8)], number(Stencil, 1), 0xff);
    // The buffer changes only where both the stencil and the depth test pass; GL_REPLACE writes
    // the reference value.
    glStencilOp(GL_KEEP, GL_KEEP, Operations[std::clamp(operation, 0, 2)]);
}

}  // namespace

// Clamps first, since a float outside the range of a byte has no defined conversion, then rounds:
// 0.5 becomes 127.5 + 0.5 = 128.
Color32::Color32(const glm::vec4& pColor) {
    auto part = [](float pValue) { return static_cast<uint8_t>(std::clamp(pValue, 0.0f, 1.0f) * 255 + 0.5f); };
    R = part(pColor.r);
    G = part(pColor.g);
    B = part(pColor.b);
    A = part(pColor.a);
}

// Gives the command that new indices belong to. Only the last one is considered, as joining an
// earlier one would change the drawing order. Callers must ask before they add indices, because a
// new command takes the present number of indices as its beginning.
DrawList::Command& DrawList::Streamed(const Look& pLook) {
    if (mCommands.empty() || mCommands.back().mMesh || mCommands.back().mLook != pLook) {
        mCommands.push_back({pLook, nullptr, mIndices.size(), 0, 0});
    }
    return mCommands.back();
}

std::span<Vertex> DrawList::AddQuads(const Look& pLook, size_t pCount) {
    Streamed(pLook).mCount += pCount * 6;
    size_t first = mVertices.size();
    size_t index = mIndices.size();
    mVertices.resize(first + pCount * 4);
    mIndices.resize(index + pCount * 6);
    // Two triangles share the diagonal from corner 0 to corner 2. With 8 vertices already there,
    // the second new quad gets 12, 13, 14 and 12, 14, 15.
    for (size_t quad = 0; quad < pCount; ++quad) {
        for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) {
            mIndices[index++] = static_cast<uint32_t>(first + quad * 4) + corner;
        }
    }
    // Points into mVertices, which may move when more is added.
    return {mVertices.data() + first, pCount * 4};
}

// The given indices count from 0 within this call and are shifted by the vertices before them.
// They are stored with 32 bits, so a list may outgrow the 65536 vertices that 16 bits can reach.
std::span<Vertex> DrawList::AddTriangles(const Look& pLook, size_t pVertices, std::span<const uint16_t> pIndices) {
    Streamed(pLook).mCount += pIndices.size();
    size_t first = mVertices.size();
    mVertices.resize(first + pVertices);
    for (uint16_t index : pIndices) {
        mIndices.push_back(static_cast<uint32_t>(first) + index);
    }
    return {mVertices.data() + first, pVertices};
}

void DrawList::AddMesh(const Look& pLook, const Mesh& pMesh, std::span<const Instance> pInstances, size_t pPart) {
    const Command* last = mCommands.empty() ? nullptr : &mCommands.back();
    // Instances of the last command end where mInstances ends, so further ones of the same mesh,
    // part and look simply continue it. Meshes are compared by address.
    if (last && last->mMesh == &pMesh && last->mPart == pPart && last->mLook == pLook) {
        mCommands.back().mCount += pInstances.size();
    } else {
        mCommands.push_back({pLook, &pMesh, mInstances.size(), pInstances.size(), pPart});
    }
    mInstances.insert(mInstances.end(), pInstances.begin(), pInstances.end());
}

void DrawList::Begin(const View& pView) {
    mView = pView;
    mVertices.clear();
    mIndices.clear();
    mInstances.clear();
    mCommands.clear();
}

// Sets one uniform of the program in use, converting the value to the uniform's type. A missing
// value becomes a fallback: a texture for samplers, the unit matrix for matrices, zero for
// numbers.
void Gl::SetUniform(const Program::Uniform& pUniform, const PropertyValue* pValue, const Texture* pMain) {
    GLint where = pUniform.mLocation;
    if (pUniform.mType == GL_SAMPLER_2D || pUniform.mType == GL_SAMPLER_2D_ARRAY) {
        const auto* texture = pValue ? std::get_if<std::shared_ptr<Texture>>(pValue) : nullptr;
        // An empty texture pointer counts as no value; then comes the look's texture, then white.
        const Texture* shown = texture && *texture ? texture->get() : pMain ? pMain : &Texture::White();
        // First the unit: a new texture is bound while it gets its pixels, and must not take another one's place.
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(pUniform.mUnit));
        GLuint name = Name(*shown);
        glBindTexture(pUniform.mType == GL_SAMPLER_2D ? GL_TEXTURE_2D : GL_TEXTURE_2D_ARRAY, name);
        glActiveTexture(GL_TEXTURE0);
        return;
    }
    if (pUniform.mType == GL_FLOAT_MAT4) {
        const auto* matrix = pValue ? std::get_if<glm::mat4>(pValue) : nullptr;
        glUniformMatrix4fv(where, 1, GL_FALSE, glm::value_ptr(matrix ? *matrix : glm::mat4(1)));
        return;
    }
    if (const auto* list = pValue ? std::get_if<std::vector<glm::vec4>>(pValue) : nullptr) {
        if (pUniform.mType == GL_FLOAT_VEC4 && !list->empty()) {
            // Never more vectors than the uniform has: 10 given to an array of 8 sets 8.
            glUniform4fv(where, std::min(pUniform.mCount, static_cast<GLint>(list->size())), &list->front().x);
        }
        return;
    }
    glm::vec4 value(0);
    if (const auto* vector = pValue ? std::get_if<glm::vec4>(pValue) : nullptr) {
        value = *vector;
    } else if (const auto* number = pValue ? std::get_if<float>(pValue) : nullptr) {
        // A single number fills all parts, so 0.5 for a vec3 is (0.5, 0.5, 0.5).
        value = glm::vec4(*number);
    }
    switch (pUniform.mType) {
        case GL_FLOAT: return glUniform1f(where, value.x);
        case GL_FLOAT_VEC2: return glUniform2f(where, value.x, value.y);
        case GL_FLOAT_VEC3: return glUniform3f(where, value.x, value.y, value.z);
        case GL_FLOAT_VEC4: return glUniform4f(where, value.x, value.y, value.z, value.w);
        default: return glUniform1i(where, static_cast<GLint>(value.x));
    }
}

// Leaves the device untouched when the program does not compile; Run then skips the command.
// Device state outlasts a look, so each switch below is set both ways, on or off.
bool Gl::Apply(const Look& pLook, const glm::mat4& pProjection) {
    static const std::shared_ptr<Shader> sUsual = Shader::Find("Sprite");
    static const PropertyValue sWhite = glm::vec4(1);
    const Material* material = pLook.Material;
    Shader& shader = material && material->Shader ? *material->Shader : *sUsual;
    static const Shader::Keywords sNone;
    const Shader::Keywords* keywords = material ? &material->Keywords : &sNone;
    // A copy, so that the material's own keywords stay as they are. It is declared out here
    // because keywords may point to it until Compile has run.
    Shader::Keywords faded;
    if (pLook.Clip && pLook.Clip->Fade > 0) {
        faded = *keywords;
        faded.insert(sFaded);
        keywords = &faded;
    }
    const Program* program = Compile(shader, *keywords);
    if (!program) {
        return false;
    }
    // Uniforms go to the program in use, so this comes before the loop. They are set again even
    // for the same program, since the look may differ.
    if (program != sState.mProgram) {
        glUseProgram(program->mName);
        sState.mProgram = program;
        ++sCounted.MaterialChanges;
    }
    for (const Program::Uniform& uniform : program->mUniforms) {
        if (uniform.mName == ViewProjection) {
            glUniformMatrix4fv(uniform.mLocation, 1, GL_FALSE, glm::value_ptr(pProjection));
        } else if (uniform.mName == Time) {
            glUniform4f(uniform.mLocation, WaveTime(Clock::Time()), WaveTime(Clock::UnscaledTime()), Clock::DeltaTime(),
                        0);
        } else if (uniform.mName == TargetSize) {
            glUniform4f(uniform.mLocation, sState.mTarget.x, sState.mTarget.y, 1 / sState.mTarget.x,
                        1 / sState.mTarget.y);
        } else if (uniform.mName == OpeningEdges) {
            // Rounded by the same function as the scissor box, so the soft edge ends exactly where
            // the hard cut is.
            const glm::vec2 from = PixelOf(pLook.Clip->Min, pProjection), to = PixelOf(pLook.Clip->Max(), pProjection);
            glUniform4f(uniform.mLocation, from.x, from.y, to.x, to.y);
        } else if (uniform.mName == OpeningFade) {
            // From world units to pixels: where one unit spans 100 pixels, a fade of 0.2 is 20
            // pixels wide.
            glUniform1f(uniform.mLocation,
                        pLook.Clip->Fade * (PixelOf({1, 0}, pProjection) - PixelOf({0, 0}, pProjection)).x);
        } else {
            const PropertyValue* value = FindValue(uniform.mName, pLook, material, shader.mDefaults);
            // Without any tint SetUniform would send zeros and the geometry would vanish, hence
            // white. A texture found among the properties goes before the look's own.
            SetUniform(uniform, value || uniform.mName != Tint ? value : &sWhite,
                       uniform.mName == MainTexture ? pLook.Texture : nullptr);
        }
    }

    if (shader.mBlend == Shader::Blend::Off) {
        glDisable(GL_BLEND);
    } else {
        glEnable(GL_BLEND);
        // Colours are expected multiplied by their alpha: half transparent red, (0.5, 0, 0, 0.5),
        // over white gives (1, 0.5, 0.5). With Multiply, a source of all zeros leaves the target
        // unchanged.
        glBlendFunc(shader.mBlend == Shader::Blend::Multiply ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
    if (shader.mDepth) {
        glEnable(GL_DEPTH_TEST);
    } else {
        glDisable(GL_DEPTH_TEST);
    }
    SetStencil(pLook, material);
    SetClip(pLook.Clip, pProjection);
    return true;
}

void DrawList::Run(Texture& pTarget, ClearMode pClear, const glm::vec4& pBackground) {
    if (!Gl::sReady) {
        return;
    }
    Gl::Target(pTarget);
    sState.mTarget = {pTarget.Width(), pTarget.Height()};
    // Other code may have used another program since the last run, so the first command must set
    // its own.
    sState.mProgram = nullptr;
    // glClear obeys the scissor box; one left from an earlier look would keep part of the target
    // from being cleared.
    glDisable(GL_SCISSOR_TEST);
    if (pClear == ClearMode::Color) {
        // Multiplied by alpha like everything that is drawn: (1, 0.5, 0, 0.5) clears to (0.5,
        // 0.25, 0, 0.5).
        glClearColor(pBackground.r * pBackground.a, pBackground.g * pBackground.a, pBackground.b * pBackground.a,
                     pBackground.a);
    }
    // The stencil is cleared in every mode, so masks of one list do not reach into the next.
    glClear(GL_STENCIL_BUFFER_BIT | (pClear == ClearMode::Nothing ? 0u : GL_DEPTH_BUFFER_BIT) |
            (pClear == ClearMode::Color ? GL_COLOR_BUFFER_BIT : 0u));
    // Only after clearing: an empty list still gives a clean target.
    if (mCommands.empty()) {
        return;
    }

    if (!sState.mArray) {
        CreateBuffers();
    }
    // Must come before the indices are filled, because the index buffer is bound through the
    // vertex array.
    glBindVertexArray(sState.mArray);
    glBindBuffer(GL_ARRAY_BUFFER, sState.mVertices);
    Fill(GL_ARRAY_BUFFER, mVertices);
    Fill(GL_ELEMENT_ARRAY_BUFFER, mIndices);
    // Stays bound for Gl::Draw, which takes its instances from the bound buffer.
    glBindBuffer(GL_ARRAY_BUFFER, sState.mInstances);
    Fill(GL_ARRAY_BUFFER, mInstances);
    Gl::sCounted.Vertices += static_cast<int>(mVertices.size());

    for (const Command& command : mCommands) {
        if (!Gl::Apply(command.mLook, mView.Projection)) {
            continue;
        }
        ++Gl::sCounted.DrawCalls;
        if (command.mMesh) {
            // The offset is in bytes: an instance has 24 floats, 96 bytes, so the tenth after the
            // first begins at 960.
            Gl::Draw(*command.mMesh, command.mPart, command.mFirst * sizeof(Instance), command.mCount);
            continue;
        }
        Gl::sCounted.Triangles += static_cast<int>(command.mCount / 3);
        glBindVertexArray(sState.mArray);
        for (GLuint i = 0; i < 4; ++i) {
            // Streamed vertices are already in the world, so the four columns form the unit
            // matrix. CreateBuffers enables no arrays for these attributes, so the constants hold
            // for all vertices.
            glVertexAttrib4f(AttributeWorld + i, i == 0, i == 1, i == 2, i == 3);
        }
        glVertexAttrib4f(AttributeTint, 1, 1, 1, 1);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(command.mCount), GL_UNSIGNED_INT,
                       reinterpret_cast<void*>(command.mFirst * sizeof(uint32_t)));
    }
}

void DrawList::Copy(const Texture& pFrom, Texture& pTo, const Material* pMaterial) {
    DrawList list;
    std::span<Vertex> corners = list.AddQuads({.Material = pMaterial, .Texture = &pFrom}, 1);
    for (size_t i = 0; i < 4; ++i) {
        // Gives (0,0), (0,1), (1,1), (1,0), the corner order of AddQuads. Stretched to -1 to 1
        // they cover the target, as a new list's projection is the unit matrix.
        glm::vec2 uv(i >= 2, i == 1 || i == 2);
        corners[i] = {glm::vec3(uv * 2.0f - 1.0f, 0), uv, {}};
    }
    list.Run(pTo, ClearMode::Color);
}

}  // namespace Engine

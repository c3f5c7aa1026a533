#pragma once

// Only for the sources of this folder: what they share of the graphics device.

#include "engine/render/Display.h"
#include "engine/render/DrawList.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"

#include <GLES3/gl3.h>

#include <vector>

namespace Engine {

/// A compiled variant of a shader.
struct Program {
    struct Uniform {
        Property mName;
        GLint mLocation;
        GLenum mType;
        GLint mCount;
        GLint mUnit;  // of a texture
    };
    GLuint mName = 0;
    std::vector<Uniform> mUniforms;
    ~Program();
};

/// Where vertex shaders find what.
enum Attribute : GLuint {
    AttributePosition = 0,
    AttributeUv = 1,
    AttributeColor = 2,
    AttributeNormal = 3,
    AttributeFurtherUvs = 4,
    AttributeWorld = 7,  // four columns
    AttributeTint = 11,
    AttributeState = 12,
};

struct Gl {
    /// Whether there is a device. Without one nothing is drawn, and nothing must be deleted.
    static inline bool sReady = false;
    static inline Display::Statistics sCounted;

    /// The device's name for a texture, with all that has been written.
    static GLuint Name(const Texture& pTexture);
    /// Lets what follows draw into a texture.
    static void Target(const Texture& pTexture);
    static void Delete(const Texture& pTexture);

    /// The keyword of shader variants that fade out at an opening's soft edges.
    static inline const std::string sFaded = "FADED";
    /// Null when it does not compile.
    static const Program* Compile(Shader& pShader, const Shader::Keywords& pKeywords);
    /// Sets everything for a look; false when it cannot be drawn.
    static bool Apply(const Look& pLook, const glm::mat4& pProjection);
    static void SetUniform(const Program::Uniform& pUniform, const PropertyValue* pValue, const Texture* pMain);

    /// Draws a part once for each instance in the bound buffer, from this byte on.
    static void Draw(const Mesh& pMesh, size_t pPart, size_t pInstances, size_t pCount);
};

}  // namespace Engine

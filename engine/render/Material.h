#pragma once

#include "engine/assets/Assets.h"
#include "engine/render/Properties.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// A program of the graphics device. Its file holds the GLSL of the fragment stage, to which the engine adds the vertex
/// stage and the common declarations (see ShaderSources.h):
///
///     #pragma default _Amount 0.5        // of a uniform; up to four numbers
///     #pragma blend off                  // or normal (usual), multiply
///     #pragma depth on                   // tests and writes depth; usually off
///     uniform float _Amount;
///     void main() {
///         result = texture(_MainTex, uv) * color * _Amount;
///     }
///
/// A file with a vertex stage of its own has it between "#pragma vertex" and "#pragma fragment". Keywords are macros,
/// set by the materials.
class Shader : public Asset {
public:
    /// "Custom/Gray" is the asset "shaders/Custom/Gray.glsl"; "Sprite", "Text" and "Additive" are always there. Null,
    /// with the reason in the log, when there is none.
    static std::shared_ptr<Shader> Find(std::string_view pName);
    static std::shared_ptr<Shader> Read(const std::string& pBytes, const std::string& pAddress);
    ~Shader() override;

    using Keywords = std::set<std::string>;
    /// Compiles the variant for these keywords unless that is done. False, with the reason in the log, when it fails.
    bool WarmUp(const Keywords& pKeywords = {});
    bool IsWarm(const Keywords& pKeywords = {}) const;

private:
    friend struct Gl;
    Shader() = default;

    std::string mVertex;
    std::string mFragment;
    Properties mDefaults;
    enum class Blend { Off, Normal, Multiply } mBlend = Blend::Normal;
    bool mDepth = false;
    std::map<Keywords, std::unique_ptr<struct Program>> mPrograms;
};

/// A list of variants to compile before they are seen: {"Custom/Gray": [[], ["OUTLINE"]]}.
class ShaderVariants : public Asset {
public:
    static std::shared_ptr<ShaderVariants> Read(const std::string& pBytes, const std::string& pAddress);
    int Count() const { return static_cast<int>(mVariants.size()); }
    /// Compiles the next one; false when all are done.
    bool WarmUpNext();

private:
    std::vector<std::pair<std::shared_ptr<Shader>, Shader::Keywords>> mVariants;
    size_t mNext = 0;
};

/// A shader with values. Copy one to change it for a single user. As an asset it is a JSON file:
/// {"shader": "Text", "keywords": [], "_OutlineColor": "#402010", "_OutlineWidth": 0.1, "_Noise": "pictures/noise.png"}
///
/// Three values steer the stencil of all shaders: "_Stencil" (reference), "_StencilComp" (1 never, 2 less, 3 equal,
/// 4 less or equal, 5 greater, 6 not equal, 7 greater or equal, 8 always) and "_StencilOp" (0 keep, 1 zero, 2 replace).
class Material : public Asset, public Properties {
public:
    explicit Material(std::shared_ptr<Engine::Shader> pShader) : Shader(std::move(pShader)) {}
    static std::shared_ptr<Material> Read(const std::string& pBytes, const std::string& pAddress);
    /// Null when there is no such shader.
    static std::shared_ptr<Material> FromShader(std::string_view pShader);

    std::shared_ptr<Engine::Shader> Shader;
    Engine::Shader::Keywords Keywords;
    void SetKeyword(const std::string& pKeyword, bool pOn);
};

}  // namespace Engine

/*
 * Turns shader text into programs of the graphics device, one for each set of keywords, and reads
 * the materials that choose among them. The text is split into its stages once, when it is read,
 * but the device gets it only when a variant is first asked for. Gl::Compile keeps each result in
 * the shader's own map, a failed one as null, and warming up goes through the same map. Materials
 * and variant lists find their shaders by name while they are read.
 */
#include "engine/render/Material.h"

#include "engine/core/Log.h"
#include "engine/render/Gl.h"
#include "engine/render/ShaderSources.h"
#include "engine/scene/Vectors.h"

#include <sstream>
#include <stdexcept>

namespace Engine {
namespace {

// Reads one "#pragma" word by word.
glm::vec4 ReadNumbers(std::istream& pWords) {
    glm::vec4 numbers(0);
    // Reading ends at the first word that is no number, and the places after it stay 0: "0.5"
    // gives 0.5, 0, 0, 0.
    for (int i = 0; i < 4 && pWords >> numbers[i]; ++i) {
    }
    return numbers;
}

// Returns 0 after logging the reason when the text does not compile. The device gives no stage
// that name, so the caller can test for it.
GLuint CompileStage(GLenum pStage, const std::string& pSource, const std::string& pName) {
    GLuint stage = glCreateShader(pStage);
    const char* text = pSource.c_str();
    glShaderSource(stage, 1, &text, nullptr);
    glCompileShader(stage);
    GLint good = 0;
    glGetShaderiv(stage, GL_COMPILE_STATUS, &good);
    if (!good) {
        char why[2000] = "";
        glGetShaderInfoLog(stage, sizeof why, nullptr, why);
        Log::Error("Shader " + pName + " does not compile: " + why);
        glDeleteShader(stage);
        return 0;
    }
    return stage;
}

}  // namespace

Program::~Program() {
    // Built-in shaders stay in a static map until the process ends, which can be after the device
    // is gone. Its functions are called only while sReady is set.
    if (Gl::sReady) {
        glDeleteProgram(mName);
    }
}

// Deleting the programs in the map needs the whole type of Program, which the header only
// declares.
Shader::~Shader() = default;

std::shared_ptr<Shader> Shader::Find(std::string_view pName) {
    auto source = BuiltInShaders.find(pName);
    if (source == BuiltInShaders.end()) {
        return Assets::Load<Shader>("shaders/" + std::string(pName) + ".glsl");
    }
    // The key is the name inside BuiltInShaders, not pName, whose text may last no longer than the
    // call. As the map keeps the pointer, all users of a built-in shader share it along with its
    // compiled variants.
    static std::map<std::string_view, std::shared_ptr<Shader>> sBuiltIn;
    std::shared_ptr<Shader>& shader = sBuiltIn[source->first];
    if (!shader) {
        shader = Read(std::string(source->second), std::string(pName));
    }
    return shader;
}

std::shared_ptr<Shader> Shader::Read(const std::string& pBytes, const std::string& pAddress) {
    std::shared_ptr<Shader> shader(new Shader);
    std::string common;
    // Where the next lines go: first to the text for both stages, then to the stage named by the
    // latest mark.
    std::string* part = &common;
    std::istringstream lines(pBytes);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word, name;
        words >> word >> name;
        if (word == "#pragma") {
            if (name == "vertex") {
                part = &shader->mVertex;
            } else if (name == "fragment") {
                part = &shader->mFragment;
            } else if (name == "default") {
                words >> name;
                shader->mDefaults.Set(name, ReadNumbers(words));
            } else if (name == "blend") {
                words >> name;
                shader->mBlend = name == "off" ? Blend::Off : name == "multiply" ? Blend::Multiply : Blend::Normal;
            } else if (name == "depth") {
                words >> name;
                shader->mDepth = name == "on";
            } else {
                throw std::runtime_error(pAddress + ": there is no #pragma " + name);
            }
            line.clear();
        }
        *part += line + "\n";
    }
    // Without a fragment mark, the unmarked text is the fragment stage itself. It has to be
    // emptied here, as it is put in front of both stages below.
    if (shader->mFragment.empty()) {
        shader->mFragment = std::move(common);
        common.clear();
    }
    shader->mFragment = common + shader->mFragment;
    shader->mVertex = shader->mVertex.empty() ? std::string(UsualVertexMain) : common + shader->mVertex;
    return shader;
}

const Program* Gl::Compile(Shader& pShader, const Shader::Keywords& pKeywords) {
    auto known = pShader.mPrograms.find(pKeywords);
    // A variant that failed before is found as null and not tried again. While the device is not
    // ready nothing is stored, so a later call can still compile.
    if (known != pShader.mPrograms.end() || !sReady) {
        return known == pShader.mPrograms.end() ? nullptr : known->second.get();
    }
    // The entry is made before compiling, so that a failure leaves its null behind. A std::map
    // does not move its entries, so the reference stays valid.
    std::unique_ptr<Program>& program = pShader.mPrograms[pKeywords];
    // GLSL wants the version on the first line. The keywords come before all other text so that it
    // can test them: "OUTLINE" becomes "#define OUTLINE 1".
    std::string head = "#version 300 es\n";
    for (const std::string& keyword : pKeywords) {
        head += "#define " + keyword + " 1\n";
    }
    head += CommonSource;
    std::string vertexText = head + std::string(VertexSource) + pShader.mVertex;
    std::string fragmentText = head + std::string(FragmentSource);
    // The macro turns the shader's own main into Paint, so it has to stand right before that text,
    // with FadedMain after it.
    if (pKeywords.contains(sFaded)) {
        fragmentText.append("#define main Paint\n").append(pShader.mFragment).append(FadedMain);
    } else {
        fragmentText += pShader.mFragment;
    }
    GLuint vertex = CompileStage(GL_VERTEX_SHADER, vertexText, pShader.Address());
    GLuint fragment = CompileStage(GL_FRAGMENT_SHADER, fragmentText, pShader.Address());
    if (vertex && fragment) {
        GLuint name = glCreateProgram();
        glAttachShader(name, vertex);
        glAttachShader(name, fragment);
        glLinkProgram(name);
        GLint good = 0;
        glGetProgramiv(name, GL_LINK_STATUS, &good);
        if (good) {
            program = std::make_unique<Program>();
            program->mName = name;
        } else {
            char why[2000] = "";
            glGetProgramInfoLog(name, sizeof why, nullptr, why);
            Log::Error("Shader " + pShader.Address() + " does not link: " + why);
            glDeleteProgram(name);
        }
    }
    // The device ignores the name 0, and it keeps an attached stage until the program goes, so
    // this fits success and failure alike.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    if (!program) {
        return nullptr;
    }

    GLint count = 0;
    GLint unit = 0;
    glGetProgramiv(program->mName, GL_ACTIVE_UNIFORMS, &count);
    // glUniform1i writes to the program in use. Each sampler gets its texture unit here once, in
    // the order of the uniforms: a float and two samplers lead to the units 0 and 1, and the float
    // takes none.
    glUseProgram(program->mName);
    for (GLuint i = 0; i < static_cast<GLuint>(count); ++i) {
        char name[200];
        GLint size;
        GLenum type;
        glGetActiveUniform(program->mName, i, sizeof name, nullptr, &size, &type, name);
        GLint location = glGetUniformLocation(program->mName, name);
        std::string_view plain = name;
        // The device reports an array with "[0]" at its end, which is cut off. A name without a
        // bracket stays whole.
        plain = plain.substr(0, plain.find('['));
        bool texture = type == GL_SAMPLER_2D || type == GL_SAMPLER_2D_ARRAY;
        if (texture) {
            glUniform1i(location, unit);
        }
        program->mUniforms.push_back({plain, location, type, size, texture ? unit++ : 0});
    }
    return program.get();
}

bool Shader::WarmUp(const Keywords& pKeywords) {
    return Gl::Compile(*this, pKeywords) != nullptr;
}

// Also true for a variant that failed, as its null entry counts. WarmUpNext therefore passes over
// it.
bool Shader::IsWarm(const Keywords& pKeywords) const {
    return mPrograms.contains(pKeywords);
}

std::shared_ptr<ShaderVariants> ShaderVariants::Read(const std::string& pBytes, const std::string& pAddress) {
    DataFile file(pBytes, pAddress);
    DataNode root = file.Root();
    auto variants = std::make_shared<ShaderVariants>();
    for (const auto& [name, list] : root.Members()) {
        std::shared_ptr<Shader> shader = Shader::Find(name);
        if (!shader) {
            list.Fail("is no shader");
        }
        // The set sorts the keywords and drops repeated ones, so their order in the file makes no
        // difference. The lists [[], ["OUTLINE"]] become two entries.
        for (auto& keywords : list.As<std::vector<std::vector<std::string>>>()) {
            variants->mVariants.emplace_back(shader, Shader::Keywords(keywords.begin(), keywords.end()));
        }
    }
    return variants;
}

// Compiles one variant a call at most, so that a caller can spread the work over several frames.
// The call that compiles the last one still returns true, and the next returns false.
bool ShaderVariants::WarmUpNext() {
    while (mNext < mVariants.size() && mVariants[mNext].first->IsWarm(mVariants[mNext].second)) {
        ++mNext;
    }
    if (mNext == mVariants.size()) {
        return false;
    }
    mVariants[mNext].first->WarmUp(mVariants[mNext].second);
    ++mNext;
    return true;
}

std::shared_ptr<Material> Material::FromShader(std::string_view pShader) {
    std::shared_ptr<Engine::Shader> shader = Engine::Shader::Find(pShader);
    return shader ? std::make_shared<Material>(std::move(shader)) : nullptr;
}

std::shared_ptr<Material> Material::Read(const std::string& pBytes, const std::string& pAddress) {
    DataFile file(pBytes, pAddress);
    DataNode root = file.Root();
    std::optional<DataNode> shader = root.Find("shader");
    // A material that names no shader gets "Sprite".
    std::shared_ptr<Material> material = FromShader(shader ? shader->As<std::string>() : "Sprite");
    if (!material) {
        shader->Fail("is no shader");
    }
    for (const auto& [name, value] : root.Members()) {
        if (name == "keywords") {
            for (const std::string& keyword : value.As<std::vector<std::string>>()) {
                material->SetKeyword(keyword, true);
            }
        } else if (name.starts_with('_')) {
            // The form of the value decides its type: 0.1 is a float, "pictures/noise.png" a
            // texture, and "#402010" a vector of four.
            if (value.IsNumber()) {
                material->Set(name, value.As<float>());
            } else if (value.IsText() && !value.As<std::string>().starts_with('#')) {
                material->Set(name, value.As<std::shared_ptr<Texture>>());
            } else {
                material->Set(name, value.As<glm::vec4>());
            }
        } else if (name != "shader") {
            value.Fail("is no field of a material");
        }
    }
    return material;
}

void Material::SetKeyword(const std::string& pKeyword, bool pOn) {
    if (pOn) {
        Keywords.insert(pKeyword);
    } else {
        Keywords.erase(pKeyword);
    }
}

}  // namespace Engine

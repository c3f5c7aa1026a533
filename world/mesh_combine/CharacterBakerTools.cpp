/*
 * Checks character templates in three steps: collect them from folders, list the shaders of their
 * parts, and look up a baked figure for each. RefreshTemplatesFromDirectories fills Characters,
 * and the other two read it through GetCharacters, which leaves out BlackList, so they work on the
 * list as it stands at that moment. Operations offers the three steps by name.
 */
#include "world/mesh_combine/CharacterBakerTools.h"

#include "engine/animation/Animator.h"
#include "engine/render/Mesh.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"
#include "world/gpu_animation/BakedFigure.h"
#include "world/mesh_combine/CharacterCombine.h"

#include <algorithm>
#include <map>

using Engine::SceneObject;
using ZelFramework::HLog;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace MeshCombineLib {

// Takes its first list by value, so the caller's list stays as it is; the order and duplicates of
// the remaining names are kept.
static std::vector<std::string> Without(std::vector<std::string> pNames, const std::vector<std::string>& pOthers) {
    std::erase_if(pNames, [&](const std::string& pName) { return std::ranges::count(pOthers, pName) > 0; });
    return pNames;
}

void CharacterBakerControllerInEditor::RefreshTemplatesFromDirectories() {
    Characters.clear();
    for (const std::string& folder : Directories) {
        for (const std::string& name : IResService::NamesIn(folder)) {
            const auto character = ZelDriver::GlobalResSvc->LoadAsset<Engine::Template>(name);
            SceneObject* root = character ? character->Object().Find("Root") : nullptr;
            std::vector<Engine::Handle<SceneObject>> parts;
            // The vertex count serves as a condition: a root whose parts add up to 0 vertices is
            // left out, even with an animator.
            if (root && root->Get<Engine::Animator>() &&
                MeshCombineUtils::GetMeshSceneObjectsAndReturnVertexCount(*root, parts)) {
                HLog::Info(name);
                Characters.push_back(name);
            }
        }
    }
}

std::vector<std::string> CharacterBakerControllerInEditor::GetCharacters() const {
    return Without(Characters, BlackList);
}

void CharacterBakerControllerInEditor::DebugShaders() const {
    std::map<std::string, std::string> users;
    for (const std::string& name : GetCharacters()) {
        const auto character = ZelDriver::GlobalResSvc->LoadAsset<Engine::Template>(name);
        std::vector<Engine::Handle<SceneObject>> parts;
        if (character) {
            MeshCombineUtils::GetMeshSceneObjectsAndReturnVertexCount(character->Object(), parts);
        }
        for (const auto& part : parts) {
            // The renderer needs no null test here, because an object gets into parts by having
            // one with a non-empty mesh.
            const auto& material = part->Get<Engine::MeshRenderer>()->Material;
            users[material && material->Shader ? material->Shader->Name() : "none"] +=
                "\n" + name + " ==> " + part->Name;
        }
    }
    for (const auto& [shader, parts] : users) {
        HLog::Info("Shader:{0}{1}", shader, parts);
    }
}

int CharacterBakerControllerInEditor::BakeGPUAnimation() {
    const std::string name = Owner().Name + "_BakeGPUAnimation";
    // The old results go at once, so that two children with this name don't stand side by side.
    if (SceneObject* last = Owner().Find(name)) {
        last->DestroyNow();
    }
    SceneObject* results = SceneObject::Create(name, &Owner());
    for (const std::string& character : Without(GetCharacters(), BlackGPUAnimationList)) {
        if (GPUAnimationLib::BakedFigure::Of(character)) {
            SceneObject::Create(character, results);
        }
    }
    return static_cast<int>(results->Children().size());
}

std::vector<ZelFramework::DeveloperTool::Operation> CharacterBakerControllerInEditor::Operations() {
    return {{"RefreshTemplatesFromDirectories", [this](const std::string&) { RefreshTemplatesFromDirectories(); }},
            {"DebugShaders", [this](const std::string&) { DebugShaders(); }},
            {"BakeGPUAnimation", [this](const std::string&) {
                 // The second number still counts those in BlackGPUAnimationList: with 8
                 // characters, 3 of them listed there and the rest baked, the text says 5 of 8.
                 HLog::Info("{0} of {1} characters are baked", BakeGPUAnimation(), GetCharacters().size());
             }}};
}

}  // namespace MeshCombineLib

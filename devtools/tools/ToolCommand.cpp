/*
 * Puts the developers' tools behind one console command: a tool is a template in a folder, and
 * each name typed is looked up there. RegisterToolCommand adds the command in four lengths, three
 * of which end in Run. Run asks Find for the object, making it if there is none yet, then searches
 * the DeveloperTool components beneath it for the operation. Wrong names end as exceptions whose
 * text lists the right ones.
 */
#include "devtools/tools/ToolCommand.h"

#include "devtools/console/CommandRegistry.h"
#include "devtools/windows/DeveloperLayer.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Templates.h"
#include "framework/scene/DeveloperTool.h"
#include "level/GameFacts.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <stdexcept>

namespace Tolvar {
namespace {

std::string Names() {
    std::set<std::string> names;
    // With the error code, a folder that cannot be opened gives an empty list instead of an
    // exception. The set sorts the names.
    std::error_code none;
    for (const auto& file :
         std::filesystem::directory_iterator(Engine::Folders::Get().Data / "templates/tools", none)) {
        if (file.path().extension() == ".json") {
            names.insert(file.path().stem().string());
        }
    }
    std::string text = "Tools:";
    for (const std::string& name : names) {
        text += "\n" + name;
    }
    return text;
}

/// The tool's object, made at its first use. It outlives all scenes. What is a rectangle lies above the interface,
/// anything else above the board, in a level in the middle of the screen.
Engine::SceneObject& Find(const std::string& pName) {
    static std::map<std::string, Engine::Handle<Engine::SceneObject>> sTools;
    Engine::Handle<Engine::SceneObject>& tool = sTools[pName];
    // The name becomes part of a path, so a slash or a dot as in "../x" is refused and ends in the
    // exception below. The test for empty is needed because all_of is true for an empty text.
    const bool isName =
        !pName.empty() && std::ranges::all_of(pName, [](unsigned char pLetter) { return std::isalnum(pLetter); });
    if (!tool && isName) {
        const std::string address = "templates/tools/" + pName + ".json";
        const Engine::SceneObject* made = Engine::Templates::Load(address);
        if (made && made->Rect()) {
            tool = OpenInDeveloperLayer(address);
        } else if (made) {
            tool = Engine::Templates::Instantiate(address);
            tool->KeepAcrossScenes();
            LiftAboveBoard(*tool);
        }
        if (tool) {
            tool->Name = pName;
        }
    }
    if (!tool) {
        throw std::invalid_argument("There is no tool " + pName + ". " + Names());
    }
    // Done at each call, not just the first, so every operation brings the tool back to the
    // camera: with the camera at (3, 5, -10) it goes to (3, 5, 0).
    if (!tool->Rect() && GameFacts::Get().State == GameState::LevelGoing && Engine::Camera::Main()) {
        const glm::vec3 middle = Engine::Camera::Main()->Owner().Position();
        tool->SetPosition({middle.x, middle.y, 0});
    }
    return *tool;
}

void Run(const std::string& pName, const std::string& pOperation, const std::string& pArgument) {
    if (pOperation == "Close") {
        return Find(pName).Destroy();
    }
    // Names are gathered while searching, so by the time the loop ends without a match the text
    // holds all operations. The first match in the order of the components wins.
    std::string known = "\nClose";
    for (ZelFramework::DeveloperTool* tool : Find(pName).GetAllInChildren<ZelFramework::DeveloperTool>(true)) {
        for (const auto& [name, run] : tool->Operations()) {
            if (name == pOperation) {
                return run(pArgument);
            }
            known += std::string("\n") + name;
        }
    }
    if (!pOperation.empty()) {
        throw std::invalid_argument(pName + " has no " + pOperation + ", but:" + known);
    }
    Engine::Log::Info(pName + ":" + known);
}

}  // namespace

void LiftAboveBoard(const Engine::SceneObject& pObject) {
    for (Engine::Renderer* renderer : pObject.GetAllInChildren<Engine::Renderer>(true)) {
        // Adding keeps the order within the object: 1 and 3 become 10000 and 10002. A second call
        // would add again, so Find calls this just after making the tool.
        renderer->Order += 9999;
    }
}

void RegisterToolCommand(CommandRegistry& pCommands) {
    constexpr const char* Description = "runs a developers' tool";
    pCommands.Add({"Tool", "", "lists the developers' tools", [] { Engine::Log::Info(Names()); }});
    pCommands.Add({"Tool", "name", Description, [](const std::string& pName) { Run(pName, "", ""); }});
    pCommands.Add({"Tool", "name operation", Description,
                   [](const std::string& pName, const std::string& pOperation) { Run(pName, pOperation, ""); }});
    pCommands.Add({"Tool", "name operation argument", Description, &Run});
}

}  // namespace Tolvar

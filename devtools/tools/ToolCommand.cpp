#include "devtools/tools/ToolCommand.h"

#include "devtools/console/CommandRegistry.h"
#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "framework/scene/DeveloperTool.h"

#include <algorithm>
#include <stdexcept>

namespace Tolvar {
namespace {

/// The tool's object, made at its first use. It outlives all scenes.
Engine::SceneObject& Find(const std::string& pName) {
    static std::map<std::string, Engine::Handle<Engine::SceneObject>> sTools;
    Engine::Handle<Engine::SceneObject>& tool = sTools[pName];
    const bool isName = std::ranges::all_of(pName, [](unsigned char c) { return std::isalnum(c); });
    if (!tool && isName) {
        tool = Engine::Templates::Instantiate("templates/tools/" + pName + ".json");
        if (tool) {
            tool->Name = pName;
            tool->KeepAcrossScenes();
        }
    }
    if (!tool) {
        throw std::invalid_argument("There is no tool " + pName);
    }
    return *tool;
}

void Run(const std::string& pName, const std::string& pOperation, const std::string& pArgument) {
    std::string known;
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

void RegisterToolCommand(CommandRegistry& pCommands) {
    constexpr const char* Description = "runs a developers' tool";
    pCommands.Add({"Tool", "name", Description, [](const std::string& pName) { Run(pName, "", ""); }});
    pCommands.Add({"Tool", "name operation", Description,
                   [](const std::string& pName, const std::string& pOperation) { Run(pName, pOperation, ""); }});
    pCommands.Add({"Tool", "name operation argument", Description, &Run});
}

}  // namespace Tolvar

#pragma once

namespace Engine {
class SceneObject;
}

namespace Tolvar {

class CommandRegistry;

/// Adds the command "Tool [NAME [OPERATION [ARGUMENT]]]", see DeveloperTool. Without a NAME it lists all tools.
void RegisterToolCommand(CommandRegistry& pCommands);

/// Draws an object and its children above the board.
void LiftAboveBoard(const Engine::SceneObject& pObject);

}  // namespace Tolvar

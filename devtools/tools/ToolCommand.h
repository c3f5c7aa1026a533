#pragma once

namespace Engine {
class SceneObject;
}

namespace Tolvar {

class CommandRegistry;

/// Adds the command "Tool [NAME [OPERATION [ARGUMENT]]]", see DeveloperTool. What is left out is listed.
void RegisterToolCommand(CommandRegistry& pCommands);

/// Has what belongs to a tool drawn above the board.
void LiftAboveBoard(const Engine::SceneObject& pObject);

}  // namespace Tolvar

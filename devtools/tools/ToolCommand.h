#pragma once

namespace Tolvar {

class CommandRegistry;

/// Adds the command "Tool NAME [OPERATION [ARGUMENT]]", see DeveloperTool. Without an operation it tells which there are.
void RegisterToolCommand(CommandRegistry& pCommands);

}  // namespace Tolvar

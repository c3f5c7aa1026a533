#pragma once

#include "lua/LuaMgr.h"

namespace Tolvar {

class CommandRegistry;

/// Makes the console's commands known: in a release fewer, and those that help the player with a password.
void RegisterCommands(CommandRegistry& pCommands);

/// What commands do, as far as others use it, too.
namespace RunningGMConsoleCommonLogic {

/// A coloured entry in the engine's log, if the type of messages is switched on.
void Log(const std::string& pLogType, const std::string& pContent);
/// "01:02:05", after a day "1d 01:01:01"
std::string FormatGMLogElapsedTime(double pSeconds);

/// Throws when the text fails.
void ExecuteLuaCode(const std::string& pCode);
void ExecuteLuaFile(const std::string& pFilePathOrUrl);
void OpenTargetLog(const std::string& pLogType);

/// A function of the script GMHelper; empty where there is none.
Engine::ScriptRef GMHelper(std::string_view pFunction);

}  // namespace RunningGMConsoleCommonLogic

/// Scripts hand a developer's code on, split into words.
namespace GMHostExecuteUtil {
std::string ExecuteGMCode(const std::vector<std::string>& pCodes);
}

}  // namespace Tolvar

#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Tolvar {

struct RemoteDeviceCommandInfo {
    std::string Name, Description;
    bool operator==(const RemoteDeviceCommandInfo&) const = default;
};

/// What the device and a developer's tool, the editor, say to each other: lines of UTF-8, whose fields are separated by
/// single blanks. The first field tells the kind; free text is escaped. Each kind has a function that builds its line
/// and one that reads it, which gives nothing for any other line.
namespace RemoteDeviceProtocol {

std::string Escape(std::string_view pText);
std::string Unescape(std::string_view pText);
std::vector<std::string_view> SplitLine(std::string_view pLine);
std::string_view GetMessageType(std::string_view pLine);

// ---- Said by the editor

struct Hello {
    std::string EditorName;
    std::optional<std::string> Password;
};
std::string BuildHello(std::string_view pEditorName, std::string_view pPassword);
std::optional<Hello> TryParseHello(std::string_view pLine);

struct Exec {
    int Sequence;  ///< comes back with the result
    std::string Command;
};
std::string BuildExec(int pSequence, std::string_view pCommand);
std::optional<Exec> TryParseExec(std::string_view pLine);

std::string BuildPing();
std::string BuildClose(std::string_view pReason);

// ---- Said by the device

struct Welcome {
    std::string DeviceId, GameMode, DeviceName;
};
std::string BuildWelcome(std::string_view pDeviceId, std::string_view pGameMode, std::string_view pDeviceName);
std::optional<Welcome> TryParseWelcome(std::string_view pLine);

struct Result {
    int Sequence;
    std::string Code, Text;  ///< the first is "OK" or "ERR"
};
std::string BuildResult(int pSequence, std::string_view pCode, std::string_view pText);
std::optional<Result> TryParseResult(std::string_view pLine);

struct Log {
    std::string Level, Text;
};
std::string BuildLog(std::string_view pLevel, std::string_view pText);
std::optional<Log> TryParseLog(std::string_view pLine);

std::string BuildBye(std::string_view pReason);
struct Bye {
    std::optional<std::string> Reason;
};
std::optional<Bye> TryParseBye(std::string_view pLine);

/// Sent to everybody on the network, by UDP.
struct Announce {
    std::string DeviceId, GameMode, DeviceName;
    int ListenPort;
    std::string Service;
};
std::string BuildAnnounce(const Announce& pAnnounce);
std::optional<Announce> TryParseAnnounce(std::string_view pLine);

std::string BuildCommands(std::span<const RemoteDeviceCommandInfo> pCommands);
std::optional<std::vector<RemoteDeviceCommandInfo>> TryParseCommands(std::string_view pLine);

}  // namespace RemoteDeviceProtocol
}  // namespace Tolvar

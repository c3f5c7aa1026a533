#include "devtools/remote/RemoteDeviceProtocol.h"

#include "engine/core/ReadNumber.h"

namespace Tolvar::RemoteDeviceProtocol {
namespace {

constexpr std::pair<char, char> Escapes[] = {{'\t', 't'}, {'\n', 'n'}, {'\r', 'r'}, {' ', 's'}, {'\\', '\\'}};

using Parts = std::vector<std::string_view>;

template <class... Fields>
std::string Join(std::string_view pKind, const Fields&... pFields) {
    std::string line(pKind);
    (line.append(" ").append(pFields), ...);
    return line;
}

/// The fields of a line of this kind with at least so many; none for others.
Parts Read(std::string_view pLine, std::string_view pKind, size_t pLeast) {
    Parts fields = SplitLine(pLine);
    return fields.size() >= pLeast && fields.front() == pKind ? fields : Parts();
}

/// The last field takes the rest of the line: whoever did not escape its blanks is understood, too.
std::string Tail(std::string_view pLine, const Parts& pFields, size_t pFrom) {
    return Unescape(pLine.substr(static_cast<size_t>(pFields[pFrom].data() - pLine.data())));
}

}  // namespace

std::string Escape(std::string_view pText) {
    std::string escaped;
    for (const char letter : pText) {
        const auto* found = std::ranges::find(Escapes, letter, &std::pair<char, char>::first);
        if (found == std::end(Escapes)) {
            escaped += letter;
        } else {
            escaped.append({'\\', found->second});
        }
    }
    return escaped;
}

std::string Unescape(std::string_view pText) {
    std::string text;
    for (size_t i = 0; i < pText.size(); ++i) {
        const auto* found = pText[i] == '\\' && i + 1 < pText.size()
                                ? std::ranges::find(Escapes, pText[i + 1], &std::pair<char, char>::second)
                                : std::end(Escapes);
        if (found != std::end(Escapes)) {
            text += found->first;
            ++i;
        } else {
            text += pText[i];
        }
    }
    return text;
}

std::vector<std::string_view> SplitLine(std::string_view pLine) {
    std::vector<std::string_view> fields;
    for (size_t begin = 0, end = 0; end != std::string_view::npos; begin = end + 1) {
        end = pLine.find(' ', begin);
        fields.push_back(pLine.substr(begin, end - begin));
    }
    return fields;
}

std::string_view GetMessageType(std::string_view pLine) {
    return pLine.substr(0, pLine.find(' '));
}

// ---- The editor

std::string BuildHello(std::string_view pEditorName, std::string_view pPassword) {
    const std::string line = Join("HELLO", Escape(pEditorName));
    return pPassword.empty() ? line : Join(line, Escape(pPassword));
}
std::optional<Hello> TryParseHello(std::string_view pLine) {
    const Parts fields = Read(pLine, "HELLO", 2);
    if (fields.empty()) {
        return std::nullopt;
    }
    return Hello{Unescape(fields[1]), fields.size() > 2 ? std::optional(Unescape(fields[2])) : std::nullopt};
}

std::string BuildExec(int pSequence, std::string_view pCommand) {
    return Join("EXEC", std::to_string(pSequence), Escape(pCommand));
}
std::optional<Exec> TryParseExec(std::string_view pLine) {
    const Parts fields = Read(pLine, "EXEC", 3);
    const auto sequence = fields.empty() ? std::nullopt : Engine::ReadNumber<int>(fields[1]);
    return sequence ? std::optional(Exec{*sequence, Tail(pLine, fields, 2)}) : std::nullopt;
}

std::string BuildPing() {
    return "PING";
}
std::string BuildClose(std::string_view pReason) {
    return Join("CLOSE", Escape(pReason));
}

// ---- The device

std::string BuildWelcome(std::string_view pDeviceId, std::string_view pGameMode, std::string_view pDeviceName) {
    return Join("WELCOME", pDeviceId, pGameMode, Escape(pDeviceName));
}
std::optional<Welcome> TryParseWelcome(std::string_view pLine) {
    const Parts fields = Read(pLine, "WELCOME", 4);
    return fields.empty()
               ? std::nullopt
               : std::optional(Welcome{std::string(fields[1]), std::string(fields[2]), Tail(pLine, fields, 3)});
}

std::string BuildResult(int pSequence, std::string_view pCode, std::string_view pText) {
    return Join("RESULT", std::to_string(pSequence), pCode, Escape(pText));
}
std::optional<Result> TryParseResult(std::string_view pLine) {
    const Parts fields = Read(pLine, "RESULT", 4);
    const auto sequence = fields.empty() ? std::nullopt : Engine::ReadNumber<int>(fields[1]);
    return sequence ? std::optional(Result{*sequence, std::string(fields[2]), Tail(pLine, fields, 3)}) : std::nullopt;
}

std::string BuildLog(std::string_view pLevel, std::string_view pText) {
    return Join("LOG", pLevel, Escape(pText));
}
std::optional<Log> TryParseLog(std::string_view pLine) {
    const Parts fields = Read(pLine, "LOG", 3);
    return fields.empty() ? std::nullopt : std::optional(Log{std::string(fields[1]), Tail(pLine, fields, 2)});
}

std::string BuildBye(std::string_view pReason) {
    return Join("BYE", Escape(pReason));
}
std::optional<Bye> TryParseBye(std::string_view pLine) {
    const Parts fields = Read(pLine, "BYE", 1);
    if (fields.empty()) {
        return std::nullopt;
    }
    return Bye{fields.size() > 1 ? std::optional(Tail(pLine, fields, 1)) : std::nullopt};
}

std::string BuildAnnounce(const Announce& pAnnounce) {
    const std::string line = Join("ANNOUNCE", pAnnounce.DeviceId, pAnnounce.GameMode, Escape(pAnnounce.DeviceName),
                                  std::to_string(pAnnounce.ListenPort));
    return pAnnounce.Service.empty() ? line : Join(line, Escape(pAnnounce.Service));
}
std::optional<Announce> TryParseAnnounce(std::string_view pLine) {
    const Parts fields = Read(pLine, "ANNOUNCE", 5);
    const auto port = fields.empty() ? std::nullopt : Engine::ReadNumber<int>(fields[4]);
    if (!port) {
        return std::nullopt;
    }
    return Announce{std::string(fields[1]), std::string(fields[2]), Unescape(fields[3]), *port,
                    fields.size() > 5 ? Unescape(fields[5]) : ""};
}

std::string BuildCommands(std::span<const RemoteDeviceCommandInfo> pCommands) {
    std::string line = "CMDS";
    for (const RemoteDeviceCommandInfo& command : pCommands) {
        line = Join(line, Escape(command.Name), Escape(command.Description));
    }
    return line;
}
std::optional<std::vector<RemoteDeviceCommandInfo>> TryParseCommands(std::string_view pLine) {
    const Parts fields = Read(pLine, "CMDS", 1);
    if (fields.size() % 2 == 0) {  // also when it is none
        return std::nullopt;
    }
    std::vector<RemoteDeviceCommandInfo> commands;
    for (size_t i = 1; i < fields.size(); i += 2) {
        commands.push_back({Unescape(fields[i]), Unescape(fields[i + 1])});
    }
    return commands;
}

}  // namespace Tolvar::RemoteDeviceProtocol

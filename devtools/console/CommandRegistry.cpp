#include "devtools/console/CommandRegistry.h"

#include "engine/core/AtEnd.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"

#include <algorithm>
#include <thread>

namespace Tolvar {

void CommandHandler::Read(const std::string& pWord, int& pValue) {
    pValue = Engine::RequireNumber<int>(pWord);
}
void CommandHandler::Read(const std::string& pWord, int64_t& pValue) {
    pValue = Engine::RequireNumber<int64_t>(pWord);
}
void CommandHandler::Read(const std::string& pWord, float& pValue) {
    pValue = Engine::RequireNumber<float>(pWord);
}

CommandHandler CommandHandler::Guarded(bool (*pIsGood)(const std::string&)) const {
    CommandHandler guarded = *this;
    guarded.mTypes.push_back(NameOf<std::string>());
    guarded.mCall = [call = mCall, pIsGood](Words pWords) {
        if (!pIsGood(pWords.back())) {
            throw std::invalid_argument("This is not the password.");
        }
        call(pWords.first(pWords.size() - 1));
    };
    return guarded;
}

std::string CommandHandler::Describe(std::string_view pNames) const {
    std::string text;
    for (const char* type : mTypes) {
        const std::string_view name = pNames.substr(0, pNames.find(' '));
        pNames.remove_prefix(std::min(name.size() + 1, pNames.size()));
        text.append(text.empty() ? "" : ", ").append(type).append(" ").append(name);
    }
    return text;
}

std::string CommandRegistry::Command::Signature() const {
    const std::string parameters = Handler.Describe(Parameters);
    return Name + " " + (parameters.empty() ? "" : "(" + parameters + ") ") + Description;
}

CommandRegistry& CommandRegistry::Get() {
    static CommandRegistry sRegistry;
    return sRegistry;
}

void CommandRegistry::Add(Command pCommand) {
    const auto known = std::ranges::find_if(mCommands, [&](const Command& pOther) {
        return pOther.Name == pCommand.Name && pOther.Handler.Count() == pCommand.Handler.Count();
    });
    if (known != mCommands.end()) {
        *known = std::move(pCommand);
    } else {
        mCommands.push_back(std::move(pCommand));
    }
}

std::vector<std::string> CommandRegistry::Split(std::string_view pLine) {
    std::vector<std::string> words;
    for (size_t i = 0; (i = pLine.find_first_not_of(" \t", i)) != std::string_view::npos;) {
        std::string& word = words.emplace_back();
        if (pLine[i] != '"') {
            word = pLine.substr(i, pLine.find_first_of(" \t", i) - i);
            i += word.size();
            continue;
        }
        for (++i; i < pLine.size() && pLine[i] != '"'; ++i) {
            const bool isEscaped =
                pLine[i] == '\\' && i + 1 < pLine.size() && (pLine[i + 1] == '"' || pLine[i + 1] == '\\');
            word += pLine[isEscaped ? ++i : i];
        }
        ++i;
    }
    return words;
}

const CommandRegistry::Command* CommandRegistry::Find(const std::vector<std::string>& pWords) const {
    const auto found = std::ranges::find_if(mCommands, [&](const Command& pCommand) {
        return pCommand.Name == pWords.front() && pCommand.Handler.Count() == pWords.size() - 1;
    });
    return found == mCommands.end() ? nullptr : &*found;
}

std::string_view CommandRegistry::WithoutTrace(std::string_view pError) {
    return pError.substr(0, std::min(pError.find("\nStackTrace:"), pError.find("\nstack traceback:")));
}

void CommandRegistry::Call(const CommandHandler& pHandler, std::span<const std::string> pWords) {
    std::string error;
    const auto note = [&error, self = std::this_thread::get_id()](const Engine::LogEntry& pEntry) {
        if (std::this_thread::get_id() == self && pEntry.Level >= Engine::LogLevel::Error && error.empty()) {
            error = WithoutTrace(pEntry.Text);
        }
    };
    {
        const Engine::AtEnd leaving([id = Engine::Log::AddListener(note)] { Engine::Log::RemoveListener(id); });
        pHandler(pWords);
    }
    if (!error.empty()) {
        throw LoggedError(error);
    }
}

void CommandRegistry::Run(std::string_view pLine) const {
    const std::vector<std::string> words = Split(pLine);
    if (words.empty()) {
        return;
    }
    if (const Command* command = Find(words)) {
        const CommandHandler handler = command->Handler;  // it may add others
        return Call(handler, std::span(words).subspan(1));
    }
    std::string known;
    for (const Command& command : mCommands) {
        known += command.Name == words.front() ? "\n" + command.Signature() : "";
    }
    throw std::invalid_argument(known.empty() ? "There is no command " + words.front() +
                                                    ". Lines such as \"levelmax set 0\" belong into the panel."
                                              : words.front() + " takes other arguments:" + known);
}

bool CommandRegistry::IsSecret(std::string_view pLine) const {
    const std::vector<std::string> words = Split(pLine);
    return !words.empty() && std::ranges::any_of(mCommands, [&](const Command& pCommand) {
        return pCommand.Name == words.front() && pCommand.IsSecret;
    });
}

}  // namespace Tolvar

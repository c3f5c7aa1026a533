#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Tolvar {

/// Any function of whole numbers, numbers and texts, called with the words of a command line.
class CommandHandler {
public:
    template <class F>
    CommandHandler(F pFunction) : CommandHandler(std::function(std::move(pFunction))) {}
    template <class... Args>
    CommandHandler(std::function<void(Args...)> pFunction)
        : mTypes{NameOf<std::decay_t<Args>>()...}, mCall([call = std::move(pFunction)](Words pWords) {
              CallWith<std::decay_t<Args>...>(call, pWords, std::index_sequence_for<Args...>());
          }) {}

    /// This command with one more parameter at its end, the password. It throws unless that is good.
    CommandHandler Guarded(bool (*pIsGood)(const std::string&)) const;

    size_t Count() const { return mTypes.size(); }
    /// Throws std::invalid_argument when a word is not of its parameter's type.
    void operator()(std::span<const std::string> pWords) const { mCall(pWords); }
    /// "int id, text name"
    std::string Describe(std::string_view pNames) const;

private:
    using Words = std::span<const std::string>;

    template <class T>
    static constexpr const char* NameOf() {
        return std::is_same_v<T, int>       ? "int"
               : std::is_same_v<T, int64_t> ? "long"
               : std::is_same_v<T, float>   ? "float"
                                            : "text";
    }
    static void Read(const std::string& pWord, int& pValue);
    static void Read(const std::string& pWord, int64_t& pValue);
    static void Read(const std::string& pWord, float& pValue);
    static void Read(const std::string& pWord, std::string& pValue) { pValue = pWord; }

    template <class... Args, class Call, size_t... Places>
    static void CallWith(const Call& pCall, [[maybe_unused]] Words pWords, std::index_sequence<Places...>) {
        std::tuple<Args...> values;
        (Read(pWords[Places], std::get<Places>(values)), ...);
        pCall(std::get<Places>(values)...);
    }

    std::vector<const char*> mTypes;
    std::function<void(Words)> mCall;
};

/// What developers can have done by a line of text, in the log console or from their desks:
///
///     CommandRegistry::Get().Add({"AddItem", "id count", "gives an item", [](int id, int count) { … }});
///     CommandRegistry::Get().Run("AddItem 4 1000");
///
/// Words are separated by blanks. One that begins with a double quote goes on to the next one: "two words", in which \"
/// and \\ stand for themselves. Several commands may have one name; how many words follow decides.
class CommandRegistry {
public:
    struct Command {
        std::string Name;
        std::string Parameters;  ///< their names, with blanks between them
        std::string Description;
        CommandHandler Handler;
        bool IsSecret = false;  ///< its lines hold a password
        /// The command's name, then its parameters and description in one line.
        std::string Signature() const;
    };

    struct LoggedError : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    static CommandRegistry& Get();

    /// A new command replaces one with the same name and as many parameters.
    void Add(Command pCommand);
    const std::vector<Command>& All() const { return mCommands; }

    /// Throws what the command throws, std::invalid_argument with the known forms when none fits, and LoggedError with
    /// what the command logs as an error: most of the game tells of failures only there.
    void Run(std::string_view pLine) const;
    /// True for a line that must not be kept or shown, as it holds a password.
    bool IsSecret(std::string_view pLine) const;

    static std::vector<std::string> Split(std::string_view pLine);
    /// An error without the calls that led there, which HLog and scripts add.
    static std::string_view WithoutTrace(std::string_view pError);

private:
    const Command* Find(const std::vector<std::string>& pWords) const;
    static void Call(const CommandHandler& pHandler, std::span<const std::string> pWords);
    std::vector<Command> mCommands;
};

}  // namespace Tolvar

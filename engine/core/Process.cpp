/*
 * Starts a program with posix_spawn() and collects its exit with waitpid(). Once collected, the id
 * may go to another process, so mId becomes 0 and is not used again.
 */
#include "engine/core/Process.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <system_error>

namespace Engine {

Process::Process(const std::filesystem::path& pProgram, const std::vector<std::string>& pArguments) {
    std::string name = pProgram.string();
    // Copies, because the argument array wants pointers to writable text.
    std::vector<std::string> texts = pArguments;
    std::vector<char*> arguments = {name.data()};
    for (std::string& text : texts) {
        arguments.push_back(text.data());
    }
    arguments.push_back(nullptr);
    if (const int error = posix_spawn(&mId, name.c_str(), nullptr, nullptr, arguments.data(), environ)) {
        throw std::system_error(error, std::generic_category(), name);
    }
}

bool Process::HasExited() {
    // With WNOHANG, 0 means still running; the id or an error counts as ended.
    if (mId != 0 && waitpid(mId, nullptr, WNOHANG) != 0) {
        mId = 0;
    }
    return mId == 0;
}

void Process::Kill() {
    if (!HasExited()) {
        kill(mId, SIGKILL);
        // Without this wait the killed program would remain as a zombie.
        waitpid(mId, nullptr, 0);
        mId = 0;
    }
}

}  // namespace Engine

#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

/// Another program that runs beside this one. It is ended with its object.
class Process {
public:
    /// Throws std::system_error when it cannot be started. Arguments reach it as they are.
    explicit Process(const std::filesystem::path& pProgram, const std::vector<std::string>& pArguments = {});
    ~Process() { Kill(); }
    Process(const Process&) = delete;

    bool HasExited();
    void Kill();

private:
    int mId = 0;  // 0 once it has ended
};

}  // namespace Engine

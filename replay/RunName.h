#pragma once

#include <filesystem>
#include <string>

namespace Tolvar {

/// A name for what a run writes into a folder: the machine's time, written as strftime does, and a number behind it
/// where anything there has that in its name. No other process takes it while this lives; then its files are there. The
/// game's own clock begins anew in each headless run.
class RunName {
public:
    RunName(const std::filesystem::path& pFolder, const char* pForm);
    ~RunName();
    RunName(const RunName&) = delete;

    const std::string& Text() const { return mText; }

private:
    bool Reserve(const std::filesystem::path& pFolder);

    std::string mText;
    std::filesystem::path mReservation;  // an empty folder
};

}  // namespace Tolvar

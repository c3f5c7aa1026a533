/*
 * Sends each log line to the engine's log and, while one is open, to a text file that is replaced
 * by a new one when it grows too large. A mutex guards the file across threads, and a failing file
 * is closed and reported through the same log, which then reaches the engine alone.
 */
#include "replay/ATLog.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/util/TimeTickUtil.h"

#include <cstring>
#include <fstream>
#include <mutex>

using ZelFramework::Format;
using ZelFramework::LogConfig;

namespace Tolvar::AutoTestNew {

namespace {

// 20 * 1024 * 1024 = 20971520 bytes. It is tested after a line is written, so a file can end
// slightly above it.
constexpr std::streamoff MostBytes = 20 << 20;  // then another file begins

std::recursive_mutex sMutex;  // what goes wrong with the file is logged, too
std::ofstream sFile;

}  // namespace

std::atomic<bool> ATLog::sEnable = false;

void ATLog::Open() {
    const std::lock_guard lock(sMutex);
    // Set before the file is opened, since otherwise the error about a failed opening would be
    // dropped.
    sEnable = true;
    CreateLogWriter();
}

void ATLog::Close() {
    const std::lock_guard lock(sMutex);
    sFile.close();
    sEnable = false;
}

void ATLog::CreateLogWriter() {
    const std::filesystem::path folder = Engine::Folders::Get().Persistent / "ATLogs";
    std::error_code ignored;  // opening the file tells
    std::filesystem::create_directories(folder, ignored);
    // Append mode keeps the earlier lines if the log is reopened within the same second and so
    // gets the same name.
    sFile = std::ofstream(folder / ZelFramework::LocalTimeText("ATLogs_%Y%m%d_%H-%M-%S.txt"), std::ios::app);
    if (!sFile) {
        const std::string reason = std::strerror(errno);
        sFile.close();
        Error("ATLog Setup error!\nException:{0}", reason);
    }
}

void ATLog::Write(Level pLevel, std::string pText, const std::source_location& pWhere) {
    struct Way {
        std::string_view Prefix;
        Engine::LogLevel Engine;
    };
    // Indexed by Level, so the order must match that enum. Debug lines go to the engine as Info
    // and keep their own prefix in the file.
    static constexpr Way Ways[] = {{"[Error]  ", Engine::LogLevel::Error},
                                   {"[Warning]  ", Engine::LogLevel::Warning},
                                   {"[Info]  ", Engine::LogLevel::Info},
                                   {"[Debug]  ", Engine::LogLevel::Info}};
    const Way& way = Ways[static_cast<size_t>(pLevel)];
    const std::lock_guard lock(sMutex);
    if (pLevel == Level::Error || pLevel == Level::Warning) {
        pText += ZelFramework::TraceFrom(pWhere, "ATLog::");
    }
    Engine::Log::Write(way.Engine, pText);
    if (!sFile.is_open()) {
        return;
    }
    if (!(sFile << way.Prefix << pText << std::endl)) {
        const std::string reason = std::strerror(errno);
        // Closed before the error is logged: the nested Write then returns at the is_open test
        // instead of failing on the file again and recursing without end.
        sFile.close();
        Error("ATLog Write2File error! \nException:{0}", reason);
    } else if (sFile.tellp() > MostBytes) {
        CreateLogWriter();
    }
}

}  // namespace Tolvar::AutoTestNew

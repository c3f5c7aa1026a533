#include "engine/core/Log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine {
namespace {

struct Entry {
    int mId;
    Log::Listener mListener;
};
using Listeners = std::vector<Entry>;

std::mutex sMutex;
// Replaced whole at every change, so that a listener may log, listen and leave while it is being called.
std::shared_ptr<const Listeners> sListeners = std::make_shared<Listeners>();
int sLastId = 0;

std::shared_ptr<const Listeners> CurrentListeners() {
    std::lock_guard lock(sMutex);
    return sListeners;
}

}  // namespace

void Log::Write(LogLevel pLevel, std::string_view pText, int pContext) {
    static constexpr std::array Marks = {"", "warning: ", "error: ", "error: "};
    std::FILE* const console = pLevel == LogLevel::Info ? stdout : stderr;
    if (console == stderr) {
        std::fflush(stdout);  // or the lines of both change places in a file
    }
    std::fprintf(console, "%s%.*s\n", Marks[static_cast<size_t>(pLevel)], static_cast<int>(pText.size()), pText.data());
    auto listeners = CurrentListeners();
    if (listeners->empty()) {
        return;
    }
    std::string stack = pLevel >= LogLevel::Error ? StackTrace(1) : std::string();
    for (const Entry& entry : *listeners) {
        entry.mListener({pLevel, pText, stack, pContext});
    }
}

void Log::CurrentException(std::string_view pWhere, int pContext) {
    Write(LogLevel::Exception, std::string(pWhere) + ": " + CurrentExceptionText(), pContext);
}

int Log::AddListener(Listener pListener) {
    std::lock_guard lock(sMutex);
    auto changed = std::make_shared<Listeners>(*sListeners);
    changed->push_back({++sLastId, std::move(pListener)});
    sListeners = std::move(changed);
    return sLastId;
}

void Log::RemoveListener(int pId) {
    std::lock_guard lock(sMutex);
    auto changed = std::make_shared<Listeners>(*sListeners);
    std::erase_if(*changed, [pId](const Entry& pEntry) { return pEntry.mId == pId; });
    sListeners = std::move(changed);
}

std::string CurrentExceptionText() {
    try {
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown exception";
    }
}

std::string StackTrace(int pSkip) {
    std::array<void*, 32> frames;
    int count = backtrace(frames.data(), static_cast<int>(frames.size()));
    std::string text;
    for (int i = pSkip + 1; i < count; ++i) {
        Dl_info info = {};
        const char* name = dladdr(frames[static_cast<size_t>(i)], &info) ? info.dli_sname : nullptr;
        char* readable = name ? abi::__cxa_demangle(name, nullptr, nullptr, nullptr) : nullptr;
        text.append(readable ? readable : name ? name : "?").append("\n");
        std::free(readable);
    }
    return text;
}

}  // namespace Engine

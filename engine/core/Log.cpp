/*
 * Prints log lines and hands them to listeners, and puts exceptions and call stacks into words.
 * Write() prints first, then takes the current listener list under the mutex and calls the
 * listeners with the mutex released. Change() leaves a published list untouched: it alters a copy
 * and swaps the pointer. A listener that is removed while a Write() is under way may therefore
 * still get that entry.
 */
#include "engine/core/Log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <functional>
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

struct State {
    std::mutex Mutex;
    // Replaced whole at every change, so that a listener may log, listen and leave while it is being called.
    std::shared_ptr<const Listeners> Current = std::make_shared<Listeners>();
    int LastId = 0;
};
/// Never destroyed: static objects log, listen and leave before the program begins and after it has ended.
State& Kept() {
    static State& sState = *new State;
    return sState;
}

std::shared_ptr<const Listeners> CurrentListeners() {
    const std::lock_guard lock(Kept().Mutex);
    return Kept().Current;
}

// pChange runs with the mutex held, so it must neither log nor call Change(), which would lock it
// again.
void Change(const std::function<void(Listeners& pListeners)>& pChange) {
    State& state = Kept();
    const std::lock_guard lock(state.Mutex);
    auto changed = std::make_shared<Listeners>(*state.Current);
    pChange(*changed);
    state.Current = std::move(changed);
}

}  // namespace

void Log::Write(LogLevel pLevel, std::string_view pText, int pContext) {
    // Indexed by LogLevel, so order and number must match the enumeration.
    static constexpr std::array Marks = {"", "warning: ", "error: ", "error: "};
    std::FILE* const console = pLevel == LogLevel::Info ? stdout : stderr;
    if (console == stderr) {
        std::fflush(stdout);  // or the lines of both change places in a file
    }
    // A string_view need not end in a zero, hence the explicit length.
    std::fprintf(console, "%s%.*s\n", Marks[static_cast<size_t>(pLevel)], static_cast<int>(pText.size()), pText.data());
    auto listeners = CurrentListeners();
    // Leaves before the costly stack trace when nobody would get it.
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
    int id = 0;
    Change([&](Listeners& pListeners) {
        // Safe to count here because Change() holds the mutex. The first id is 1.
        id = ++Kept().LastId;
        pListeners.push_back({id, std::move(pListener)});
    });
    return id;
}

void Log::RemoveListener(int pId) {
    Change([pId](Listeners& pListeners) {
        std::erase_if(pListeners, [pId](const Entry& pEntry) { return pEntry.mId == pId; });
    });
}

std::string CurrentExceptionText() {
    try {
        // Throws the current exception again to learn its type. Outside of a catch block there is
        // none, and this would end the program.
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
    // The extra 1 leaves out StackTrace() itself; Write() passes 1 to leave out its own frame as
    // well.
    for (int i = pSkip + 1; i < count; ++i) {
        Dl_info info = {};
        const char* name = dladdr(frames[static_cast<size_t>(i)], &info) ? info.dli_sname : nullptr;
        // Gives null for names that are not mangled C++ ones, such as those of C functions; these
        // are written as they are.
        char* readable = name ? abi::__cxa_demangle(name, nullptr, nullptr, nullptr) : nullptr;
        text.append(readable ? readable : name ? name : "?").append("\n");
        std::free(readable);
    }
    return text;
}

}  // namespace Engine

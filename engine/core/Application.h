#pragma once

#include "engine/core/Signal.h"

#include <string>
#include <vector>

namespace Engine {

/// What the system tells the program as a whole, and the wish to end it. The main loop tells, anybody listens.
struct Application {
    Signal<bool> Focused;
    Signal<bool> Paused;
    Signal<> LowMemory;
    Signal<> Quitting;

    bool HasFocus = true;
    /// Shows a page of the web outside the game; set where there is a window.
    std::function<void(const std::string& pAddress)> OpenUrl = [](const std::string&) {};
    /// The loop ends after the frame in which this is set.
    bool QuitRequested = false;
    /// What the program was asked to do by itself has gone wrong; its exit code says so.
    bool HasFailed = false;
    /// The words of the command line, the program first.
    std::vector<std::string> Arguments;

    static Application& Get() {
        static Application sApplication;
        return sApplication;
    }
};

}  // namespace Engine

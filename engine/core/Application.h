#pragma once

#include "engine/core/Signal.h"

#include <string>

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

    static Application& Get() {
        static Application sApplication;
        return sApplication;
    }
};

}  // namespace Engine

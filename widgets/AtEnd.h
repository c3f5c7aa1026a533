#pragma once

#include <functional>

/// Calls once when its scope ends. In a routine, that is also when its owner cuts it off.
class AtEnd {
public:
    explicit AtEnd(std::function<void()> pCall) : mCall(std::move(pCall)) {}
    AtEnd(const AtEnd&) = delete;
    AtEnd& operator=(const AtEnd&) = delete;
    ~AtEnd() { mCall(); }

private:
    std::function<void()> mCall;
};

#pragma once

#include <utility>

namespace Engine {

/// Calls once when its scope ends. In a routine, that is also when its owner cuts it off.
///
///     const AtEnd free([&] { mBusy = false; });
template <class Call>
class [[nodiscard]] AtEnd {
public:
    explicit AtEnd(Call pCall) : mCall(std::move(pCall)) {}
    AtEnd(const AtEnd&) = delete;
    AtEnd& operator=(const AtEnd&) = delete;
    ~AtEnd() { mCall(); }

private:
    Call mCall;
};

}  // namespace Engine

#pragma once

#include <utility>

namespace Engine {

/// Calls a function that may be empty.
template <class Function, class... Args>
void Call(const Function& pFunction, Args&&... pArgs) {
    if (pFunction) {
        pFunction(std::forward<Args>(pArgs)...);
    }
}

}  // namespace Engine

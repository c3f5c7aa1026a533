#pragma once

#include <cstdint>

namespace Engine {

/// What this program takes of the machine's memory, in bytes.
struct MemoryUse {
    int64_t Resident = 0;
    int64_t Data = 0;  ///< all that is its own, whether it has touched it or not

    static MemoryUse Now();
};

}  // namespace Engine

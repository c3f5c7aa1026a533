#pragma once

#include <cstdint>

namespace Engine {

/// What this program takes of the machine's memory, in bytes.
struct MemoryUse {
    int64_t Resident = 0;
    int64_t Data = 0;  ///< all that is its own, whether it has touched it or not

    static MemoryUse Now();
};

/// Has the system take big blocks back as soon as they are freed. The heap would keep room for the biggest there were,
/// which are pictures and music on their way.
void ReturnBigBlocks();

}  // namespace Engine

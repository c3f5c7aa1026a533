/*
 * Reads this process's memory use from Linux's /proc and tunes glibc's heap.
 */
#include "engine/core/Memory.h"

#include <malloc.h>
#include <unistd.h>

#include <fstream>

namespace Engine {

MemoryUse MemoryUse::Now() {
    // Pages: all, resident, shared, code, libraries, data.
    std::ifstream pages("/proc/self/statm");
    int64_t all = 0, resident = 0, other = 0, data = 0;
    pages >> all >> resident >> other >> other >> other >> data;
    const int64_t page = sysconf(_SC_PAGESIZE);
    return {resident * page, data * page};
}

void ReturnBigBlocks() {
    // Blocks from 1 MiB up get their own mapping. Setting the threshold also stops glibc from
    // adjusting it.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
}

}  // namespace Engine

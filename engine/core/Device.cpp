/*
 * Fills in the processor and memory facts of the one shared Device from Linux's /proc files, and
 * measures storage through the file system. Processor and total memory are read once, when Get()
 * first constructs the object, while resident memory and storage are kept as functions that
 * measure anew at each call.
 */
#include "engine/core/Device.h"

#include "engine/core/Files.h"
#include "engine/core/Memory.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"

#include <fstream>
#include <thread>

namespace Engine {
namespace {

// The value behind the first line "key : value" of a system file.
std::string Fact(const char* pFile, std::string_view pKey) {
    std::ifstream file(pFile);
    for (std::string line; std::getline(file, line);) {
        size_t colon = line.find(':');
        if (line.starts_with(pKey) && colon != std::string::npos) {
            // A value of nothing but blanks gives npos here and so an empty string.
            size_t begin = line.find_first_not_of(" \t", colon + 1);
            return begin == std::string::npos ? "" : line.substr(begin);
        }
    }
    return "";
}

int Megabytes(const char* pFile, std::string_view pKey) {
    // 16316412 kB gives 15933 MB, rounded down; text that is no number gives -1.
    const auto kilobytes = ReadNumber<int64_t>(Split(Fact(pFile, pKey), ' ').front());  // "16316412 kB"
    return kilobytes ? static_cast<int>(*kilobytes / 1024) : -1;
}

long long Storage(std::uintmax_t std::filesystem::space_info::*pWhich) {
    std::error_code error;
    std::filesystem::path folder = Folders::Get().Persistent;
    // The folder may not have been made yet, but space() needs an existing path, so this climbs to
    // the nearest parent that exists. The root has no relative path, which ends the climb.
    while (!std::filesystem::exists(folder, error) && folder.has_relative_path()) {
        folder = folder.parent_path();
    }
    auto space = std::filesystem::space(folder, error);
    return error ? -1 : static_cast<long long>(space.*pWhich / 1024);
}

}  // namespace

Device::Device()
    : SystemMemoryMb(Megabytes("/proc/meminfo", "MemTotal")),
      ProcessorName(Fact("/proc/cpuinfo", "model name")),
      ProcessorCount(static_cast<int>(std::thread::hardware_concurrency())),
      ProcessorMhz(static_cast<int>(ReadNumber<float>(Fact("/proc/cpuinfo", "cpu MHz")).value_or(0))),
      ResidentMemoryMb([] { return static_cast<int>(MemoryUse::Now().Resident >> 20); }),
      FreeStorageKb([] { return Storage(&std::filesystem::space_info::available); }),
      TotalStorageKb([] { return Storage(&std::filesystem::space_info::capacity); }) {}

Device& Device::Get() {
    static Device sDevice;
    return sDevice;
}

}  // namespace Engine

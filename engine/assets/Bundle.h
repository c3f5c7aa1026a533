#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// Many assets in one file, each compressed on its own.
class Bundle {
public:
    /// Nothing when the file is no whole bundle.
    static std::optional<Bundle> Open(const std::filesystem::path& pFile);
    static bool Write(const std::filesystem::path& pFile, const std::map<std::string, std::string>& pAssets);

    std::optional<std::string> Read(std::string_view pAddress) const;

    const std::filesystem::path& File() const { return mFile; }

    struct Entry {
        uint64_t Begin;
        uint64_t PackedSize;
        uint64_t Size;
    };
    const std::map<std::string, Entry, std::less<>>& Entries() const { return mEntries; }

private:
    std::filesystem::path mFile;
    std::map<std::string, Entry, std::less<>> mEntries;
};

}  // namespace Engine

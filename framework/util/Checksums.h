#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace ZelFramework::Utility {

namespace CRC32 {

/// CRC-32/MPEG-2. It tells texts apart, it proves nothing about who wrote them.
uint32_t GetCrc32(std::string_view pText);

}  // namespace CRC32

/// MD5 digests of files in 32 small hexadecimal digits, kept beside them in files of their own.
namespace MD5Util {

/// Nothing, and a line in the log, for a file that cannot be read.
std::optional<std::string> BuildFileMd5(const std::string& pFilePath);
bool SaveMd5(const std::string& pFilePath);
/// What SaveMd5 has kept, or an empty text.
std::string GetMd5(const std::string& pFilePath);

}  // namespace MD5Util

}  // namespace ZelFramework::Utility

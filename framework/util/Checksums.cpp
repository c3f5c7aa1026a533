/*
 * Computes a CRC-32 of a text, and MD5 digests of whole files. SaveMd5 puts the digest behind a
 * byte order mark into a side file, and GetMd5 takes the mark off again. GetMd5 does not look at
 * the file itself, so its answer is as old as the last SaveMd5.
 */
#include "framework/util/Checksums.h"

#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <array>

namespace ZelFramework::Utility {

uint32_t CRC32::GetCrc32(std::string_view pText) {
    static constexpr auto Table = [] {
        std::array<uint32_t, 256> table{};
        for (uint32_t i = 0; i < table.size(); ++i) {
            uint32_t rest = i << 24;
            for (int bit = 0; bit < 8; ++bit) {
                // The shifted-out top bit is 1 or 0, so the product is the polynomial or nothing.
                rest = rest << 1 ^ (rest >> 31) * 0x04C11DB7;
            }
            table[i] = rest;
        }
        return table;
    }();
    uint32_t crc = 0xFFFFFFFF;
    for (const char letter : pText) {
        // The cast keeps letters above 127 from becoming negative, and the index below 256.
        crc = Table[crc >> 24 ^ static_cast<uint8_t>(letter)] ^ crc << 8;
    }
    return crc;
}

namespace MD5Util {
namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

std::string SideFile(const std::string& pFilePath) {
    return pFilePath + "_md5.dat";
}

}  // namespace

std::optional<std::string> BuildFileMd5(const std::string& pFilePath) {
    const std::optional<std::string> bytes = Engine::ReadFile(pFilePath);
    if (!bytes) {
        Engine::Log::Error("cannot read " + pFilePath);
        return std::nullopt;
    }
    return Engine::Md5(*bytes);
}

bool SaveMd5(const std::string& pFilePath) {
    const std::optional<std::string> digest = BuildFileMd5(pFilePath);
    // Written even without a digest: the mark alone replaces an older digest, and GetMd5 then
    // gives an empty text.
    return Engine::WriteFile(SideFile(pFilePath), std::string(ByteOrderMark) + digest.value_or("")) && digest;
}

std::string GetMd5(const std::string& pFilePath) {
    std::string text = Engine::ReadFile(SideFile(pFilePath)).value_or("");
    return text.starts_with(ByteOrderMark) ? text.substr(ByteOrderMark.size()) : text;
}

}  // namespace MD5Util

}  // namespace ZelFramework::Utility

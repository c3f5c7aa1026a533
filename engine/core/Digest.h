#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// Digests in lower-case hexadecimal digits. Md5 is only for services that ask for it: it proves nothing.
std::string Sha256(std::string_view pBytes);
std::string Md5(std::string_view pBytes);

// The bytes themselves, to go on with; and how to write them.
std::string Md5Bytes(std::string_view pBytes);
std::string HmacSha256(std::string_view pKey, std::string_view pBytes);
std::string ToHex(std::string_view pBytes);

/// The text of a JSON object with fields, with a checksum as the first of them: no damage to its file goes unnoticed.
std::string WithChecksum(std::string_view pObject);
/// The object again, or nothing when it is not as it was written. One without a checksum is taken as it is.
std::optional<std::string> WithoutChecksum(std::string_view pText);

}  // namespace Engine

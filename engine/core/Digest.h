#pragma once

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

}  // namespace Engine

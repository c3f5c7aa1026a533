/*
 * Computes SHA-256, MD5 and HMAC-SHA-256 with OpenSSL, and guards JSON objects with a checksum
 * field. Digest() and HmacSha256() give raw bytes, which ToHex() turns into text that needs no
 * escaping in JSON. WithChecksum() hashes the object as it was before the field went in, so
 * WithoutChecksum() must rebuild that very text before it can compare.
 */
#include "engine/core/Digest.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace Engine {
namespace {

/// The library would end before static objects that still hash, such as the settings with their last change.
[[maybe_unused]] const int sNeverEnds = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

std::string Digest(std::string_view pBytes, const EVP_MD* pKind) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(pBytes.data(), pBytes.size(), digest, &size, pKind, nullptr);
    // The size goes along because a digest may contain zero bytes.
    return {reinterpret_cast<const char*>(digest), size};
}

}  // namespace

std::string Sha256(std::string_view pBytes) {
    return ToHex(Digest(pBytes, EVP_sha256()));
}

std::string Md5(std::string_view pBytes) {
    return ToHex(Md5Bytes(pBytes));
}

std::string Md5Bytes(std::string_view pBytes) {
    return Digest(pBytes, EVP_md5());
}

std::string HmacSha256(std::string_view pKey, std::string_view pBytes) {
    std::string digest(32, '\0');
    HMAC(EVP_sha256(), pKey.data(), static_cast<int>(pKey.size()),
         reinterpret_cast<const unsigned char*>(pBytes.data()), pBytes.size(),
         reinterpret_cast<unsigned char*>(digest.data()), nullptr);
    return digest;
}

std::string ToHex(std::string_view pBytes) {
    std::string text;
    for (char byte : pBytes) {
        // Without the cast a negative char would shift to a negative index. Byte 0xaf gives "a",
        // then "f".
        text += "0123456789abcdef"[static_cast<unsigned char>(byte) >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string WithChecksum(std::string_view pObject) {
    // The object must begin with its brace, which substr(1) drops. The comma is only for fields
    // that follow: {"a":1} becomes {"checksum":"…","a":1}, but {} becomes {"checksum":"…"}.
    return "{\"checksum\":\"" + Sha256(pObject) + (pObject == "{}" ? "\"" : "\",") + std::string(pObject.substr(1));
}

std::optional<std::string> WithoutChecksum(std::string_view pText) {
    constexpr std::string_view Key = "\"checksum\":";
    const size_t key = pText.find('"');
    if (key == std::string_view::npos || !pText.substr(key).starts_with(Key)) {
        return std::string(pText);
    }
    const size_t begin = pText.find('"', key + Key.size()) + 1, end = pText.find('"', begin);
    const std::string_view fields = pText.substr(end + 1);
    // starts_with() counts as 1 or 0 here, so it skips the comma just when there is one.
    std::string object = "{" + std::string(fields.substr(fields.starts_with(',')));
    return Sha256(object) == pText.substr(begin, end - begin) ? std::optional(std::move(object)) : std::nullopt;
}

}  // namespace Engine

/*
 * Turns bytes into Base64 and back through OpenSSL, which works in whole blocks of three bytes and
 * four letters, so each way cuts the result to its true length.
 */
#include "framework/util/Base64.h"

#include "engine/core/Strings.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace ZelFramework {
namespace {

const uint8_t* Bytes(std::string_view pText) {
    return reinterpret_cast<const uint8_t*>(pText.data());
}

}  // namespace

std::string ToBase64(std::string_view pBytes) {
    // 4 bytes take (4 + 2) / 3 * 4 = 8 letters.
    std::string text((pBytes.size() + 2) / 3 * 4 + 1, '\0');  // and the zero that the library adds
    text.resize(static_cast<size_t>(
        EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), Bytes(pBytes), static_cast<int>(pBytes.size()))));
    return text;
}

std::string FromBase64(std::string_view pText) {
    pText = Engine::Trimmed(pText);  // the library passes over blanks, which would hide the padding
    std::string bytes(pText.size(), '\0');
    const int size =
        EVP_DecodeBlock(reinterpret_cast<uint8_t*>(bytes.data()), Bytes(pText), static_cast<int>(pText.size()));
    if (size < 0) {
        throw std::runtime_error("the text is no Base64");
    }
    // The library counts padding as zero bytes: "TQ==" gives 3 bytes, of which 1 is real.
    const size_t padding = pText.ends_with("==") ? 2 : pText.ends_with('=') ? 1 : 0;
    bytes.resize(static_cast<size_t>(size) - padding);
    return bytes;
}

}  // namespace ZelFramework

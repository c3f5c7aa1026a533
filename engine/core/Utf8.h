#pragma once

#include <cstddef>
#include <string>
#include <string_view>

/// Texts are UTF-8 everywhere: a character takes one to four bytes.
namespace Engine::Utf8 {

/// Stands for what is no character.
constexpr char32_t Unknown = U'\uFFFD';

/// Takes the first character off a text that has one. Where there is none, that is one byte and Unknown.
char32_t Take(std::string_view& pText);
void Append(std::string& pText, char32_t pCharacter);

/// Whether a byte goes on with a character that others have begun.
constexpr bool IsInside(char pByte) {
    return (pByte & 0xC0) == 0x80;
}
size_t Count(std::string_view pText);
/// The bytes of the first characters, at most all.
size_t SizeOf(std::string_view pText, size_t pCharacters);

}  // namespace Engine::Utf8

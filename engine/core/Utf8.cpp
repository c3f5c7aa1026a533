/*
 * Reads and writes single characters of UTF-8 and counts them by their first bytes, which are
 * those that IsInside denies.
 */
#include "engine/core/Utf8.h"

#include <algorithm>

namespace Engine {

char32_t Utf8::Take(std::string_view& pText) {
    const auto first = static_cast<unsigned char>(pText[0]);
    // The first byte tells the length; 0 means that no character can begin with it.
    const size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    bool isWhole = length > 0 && length <= pText.size();
    for (size_t i = 1; isWhole && i < length; ++i) {
        isWhole = IsInside(pText[i]);
        character = character << 6 | (pText[i] & 0x3F);
    }
    // Nor may there be a shorter way to write it, or half a pair of UTF-16.
    constexpr char32_t Least[] = {0, 0, 0x80, 0x800, 0x10000};
    // For example, C0 80 would give 0, which is less than the 0x80 that two bytes must reach, so
    // it is Unknown.
    isWhole = isWhole && character >= Least[length] && character <= 0x10FFFF && character >> 11 != 0xD800 >> 11;
    // Only one byte goes when it is broken, so that a whole character right after it is still
    // found.
    pText.remove_prefix(isWhole ? length : 1);
    return isWhole ? character : Unknown;
}

void Utf8::Append(std::string& pText, char32_t pCharacter) {
    if (pCharacter < 0x80) {
        pText += static_cast<char>(pCharacter);
        return;
    }
    const int more = pCharacter < 0x800 ? 1 : pCharacter < 0x10000 ? 2 : 3;
    // The cast keeps the low byte: U+20AC has more = 2, so 0xE0 | 2 gives E2, and the loop adds 82
    // and AC.
    pText += static_cast<char>(0xFF00 >> (more + 1) | pCharacter >> (6 * more));
    for (int i = more - 1; i >= 0; --i) {
        pText += static_cast<char>(0x80 | (pCharacter >> (6 * i) & 0x3F));
    }
}

size_t Utf8::Count(std::string_view pText) {
    return pText.size() - static_cast<size_t>(std::ranges::count_if(pText, IsInside));
}

size_t Utf8::SizeOf(std::string_view pText, size_t pCharacters) {
    size_t size = 0;
    // Bytes inside a character are asked first and use up no count, so the last character stays
    // whole.
    while (size < pText.size() && (IsInside(pText[size]) || pCharacters-- > 0)) {
        ++size;
    }
    return size;
}

}  // namespace Engine

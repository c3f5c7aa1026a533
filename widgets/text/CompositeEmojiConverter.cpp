/*
 * Puts one proxy character in the place of each known emoji that is made of several, in UTF-8
 * text. Init turns the mapping's hexadecimal sequences into pairs of byte strings in a static
 * table, which ConvertString searches at each non-ASCII byte. The first text that needs the table
 * fills it, unless Init has run before.
 */
#include "widgets/text/CompositeEmojiConverter.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Utf8.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

#include <algorithm>

using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

/// Joiners, variations, flags and tones of skin: what makes several characters one emoji.
bool IsMarker(uint32_t pCharacter) {
    return pCharacter == 0x200D || pCharacter == 0xFE0E || pCharacter == 0xFE0F ||
           (pCharacter >= 0x1F1E6 && pCharacter <= 0x1F1FF) || (pCharacter >= 0x1F3FB && pCharacter <= 0x1F3FF);
}

/// 0 for what is no character.
uint32_t FromHex(std::string_view pHex) {
    if (pHex.starts_with("0x") || pHex.starts_with("0X")) {
        pHex.remove_prefix(2);
    }
    const uint32_t value = Engine::ReadNumber<uint32_t>(pHex, 16).value_or(0);
    return value <= 0x10FFFF && (value < 0xD800 || value > 0xDFFF) ? value : 0;
}

std::string ToText(uint32_t pCharacter) {
    std::string text;
    Engine::Utf8::Append(text, pCharacter);
    return text;
}

}  // namespace

void CompositeEmojiConverter::Init(const CompositeEmojiMappingSO& pMapping) {
    // Set for an empty mapping too, so a missing asset is not asked for again with each text.
    sInitialized = true;
    sProxies.clear();
    for (const auto& [sequence, proxy] : pMapping.mappingEntries) {
        std::string emoji;
        bool isComposite = false;
        // "1F44D-1F3FD" gives the parts 0 to 5 and 6 to 11; begin is then 12, past the size of 11,
        // and the loop ends.
        for (size_t begin = 0; begin <= sequence.size();) {
            const size_t end = std::min(sequence.find('-', begin), sequence.size());
            const uint32_t character = FromHex(std::string_view(sequence).substr(begin, end - begin));
            isComposite |= IsMarker(character);
            emoji += ToText(character);
            begin = end + 1;
        }
        // A sequence without a marker, such as a lone 1F44D, gets no proxy.
        if (isComposite && FromHex(proxy) != 0) {
            sProxies.emplace_back(emoji, ToText(FromHex(proxy)));
        }
    }
    // A short emoji may be the beginning of a longer one; taken first, it would leave the rest in
    // the text.
    std::ranges::stable_sort(sProxies, std::greater(), [](const auto& pProxy) { return pProxy.first.size(); });
}

void CompositeEmojiConverter::EnsureInitialized() {
    if (!sInitialized) {
        const auto mapping = ZelDriver::GlobalResSvc->LoadAsset<CompositeEmojiMappingSO>("CompositeEmojiMappingSO");
        Init(mapping ? *mapping : CompositeEmojiMappingSO());
    }
}

std::string CompositeEmojiConverter::ConvertString(const std::string& pText) {
    const auto isPlain = [](char pByte) { return (pByte & 0x80) == 0; };
    if (std::ranges::all_of(pText, isPlain)) {
        return pText;
    }
    EnsureInitialized();
    std::string converted;
    for (size_t i = 0; i < pText.size();) {
        const auto proxy = isPlain(pText[i]) ? sProxies.end() : std::ranges::find_if(sProxies, [&](const auto& pProxy) {
            // Near the end compare sees fewer bytes than the emoji has and finds no match.
            // Continuation bytes match nothing, as no emoji begins with one.
            return pText.compare(i, pProxy.first.size(), pProxy.first) == 0;
        });
        if (proxy == sProxies.end()) {
            converted += pText[i++];
        } else {
            converted += proxy->second;
            i += proxy->first.size();
        }
    }
    return converted;
}

}  // namespace Tolvar

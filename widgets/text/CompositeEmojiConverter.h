#pragma once

#include "ui/ConfigAsset.h"

namespace Tolvar {

/// Which single character stands for an emoji that is made of several: "1F44D-1F3FD" in upper case hexadecimals.
struct CompositeEmojiMappingSO : ConfigAsset<CompositeEmojiMappingSO> {
    struct Entry {
        std::string compositeSequence;
        std::string proxyCodePoint;  ///< hexadecimal, with or without "0x"
        FIELDS(compositeSequence, proxyCodePoint)
    };
    std::vector<Entry> mappingEntries;
    FIELDS(mappingEntries)
};

/// Fonts have a picture for each character, but none for emoji made of several: one character takes their place.
class CompositeEmojiConverter {
public:
    /// Instead of the mapping that ships. The first of two entries for one emoji counts.
    static void Init(const CompositeEmojiMappingSO& pMapping);
    static std::string ConvertString(const std::string& pText);
    /// Takes the mapping that ships, unless there is one.
    static void EnsureInitialized();
    /// The next text takes the mapping that ships again.
    static void ResetCache() { sInitialized = false; }

private:
    static inline bool sInitialized = false;
    static inline std::vector<std::pair<std::string, std::string>> sProxies;  // the longest emoji first
};

}  // namespace Tolvar

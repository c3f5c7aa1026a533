#pragma once

#include "lua_ui/localization/LanguageSource.h"

#include <stdexcept>

namespace Tolvar {

/// Term packs: files with the texts of the interface, in all languages or in one and its fallback.
///
///     "QLTP", version, compression (byte), raw length, stored length, payload
///
/// Numbers are 32 bits, the lowest byte first. The reader also knows the older versions 1 and 2.
class QsLanguageTermPackSerializer {
public:
    using Terms = std::vector<TermData>;

    static std::string Serialize(const Terms& pTerms, bool pCompress = true);
    /// Only the texts of one language and, from 0 on, of another in their place. Throws std::out_of_range for a
    /// negative language.
    static std::string SerializeForLanguage(const Terms& pTerms, int pLanguageIndex, int pFallbackLanguageIndex = -1,
                                            bool pCompress = true);
    /// Throws InvalidData.
    static Terms Deserialize(std::string_view pBytes);

    struct InvalidData : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
};

}  // namespace Tolvar

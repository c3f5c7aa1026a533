#pragma once

#include "engine/assets/Assets.h"
#include "engine/core/Data.h"
#include "engine/core/Signal.h"
#include "framework/OrderedMap.h"

#include <optional>

namespace Tolvar {

/// One text of the interface in all languages, by the index that each has in its source.
struct TermData {
    std::string Term;
    int32_t TermType = 0;
    std::vector<std::optional<std::string>> Languages;
    std::vector<uint8_t> Flags;

    /// Makes both lists as long as the longer one.
    void Validate();
};

/// Languages and terms. Its file: {"Languages": [{"Name": "English", "Code": "en"}], "Terms": {"Play": ["Play"]}}
class LanguageSource : public Engine::Asset {
public:
    static std::shared_ptr<LanguageSource> Read(const std::string& pBytes, const std::string& pAddress);

    struct Language {
        std::string Name;
        std::string Code;
        FIELDS(Name, Code)
    };
    std::vector<Language> Languages;
    ZelFramework::OrderedMap<std::string, TermData> Terms;

    /// "Chinese" also finds "Chinese (Simplified)". -1 when there is none.
    int GetLanguageIndex(std::string_view pName) const;
};

/// The texts of the interface in the player's language. The first source is the main one.
class Localization {
public:
    /// The name of the main source; it is loaded when the sources are first needed.
    static inline std::string GlobalSource = "LocLanguages_Empty";
    static inline std::vector<std::shared_ptr<LanguageSource>> Sources;
    static inline std::string CurrentLanguage = "English";

    /// Null when it cannot be loaded.
    static std::shared_ptr<LanguageSource> MainSource();
    /// What no source knows stays as it is.
    static std::string Translate(const std::string& pTerm);

    /// Told when texts may read differently.
    static inline Engine::Signal<> Changed;
};

}  // namespace Tolvar

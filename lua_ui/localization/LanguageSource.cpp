/*
 * Reads language sources from data files and turns a term into text through the shared static list
 * Localization::Sources. A language is known by its position in a source's Languages, and each
 * term keeps its texts at the same positions. As that position can differ between sources,
 * Translate looks it up anew for each of them. MainSource fills the list when it is empty;
 * Translate works with whatever is in it by then.
 */
#include "lua_ui/localization/LanguageSource.h"

#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

#include <algorithm>

using ZelFramework::Core::ZelDriver;

namespace Tolvar {

// Three texts without flags become three texts and three flags of 0; texts that are added are
// missing, not empty.
void TermData::Validate() {
    const size_t count = std::max(Languages.size(), Flags.size());
    Languages.resize(count);
    Flags.resize(count);
}

std::shared_ptr<LanguageSource> LanguageSource::Read(const std::string& pBytes, const std::string& pAddress) {
    const Engine::DataFile file(pBytes, pAddress);
    auto source = std::make_shared<LanguageSource>();
    if (const auto languages = file.Root().Find("Languages")) {
        source->Languages = languages->As<std::vector<Language>>();
    }
    if (const auto terms = file.Root().Find("Terms")) {
        for (const auto& [name, texts] : terms->Members()) {
            TermData term{.Term = name};
            for (std::string& text : texts.As<std::vector<std::string>>()) {
                term.Languages.emplace_back(std::move(text));
            }
            term.Validate();
            source->Terms.Set(name, std::move(term));
        }
    }
    return source;
}

int LanguageSource::GetLanguageIndex(std::string_view pName) const {
    const auto withoutRegion = [](std::string_view pLanguage) { return pLanguage.substr(0, pLanguage.find(" (")); };
    // The exact name goes first, or "Chinese (Traditional)" could end at a "Chinese (Simplified)"
    // that stands before it.
    auto found = std::ranges::find(Languages, pName, &Language::Name);
    if (found == Languages.end()) {
        found = std::ranges::find_if(Languages, [&](const Language& pLanguage) {
            return withoutRegion(pLanguage.Name) == withoutRegion(pName);
        });
    }
    return found == Languages.end() ? -1 : static_cast<int>(found - Languages.begin());
}

std::shared_ptr<LanguageSource> Localization::MainSource() {
    if (Sources.empty()) {
        // A failed load leaves the list empty, so the next call tries again.
        if (auto source = ZelDriver::GlobalResSvc->LoadAsset<LanguageSource>(GlobalSource)) {
            Sources.push_back(std::move(source));
        }
    }
    return Sources.empty() ? nullptr : Sources.front();
}

std::string Localization::Translate(const std::string& pTerm) {
    for (const auto& source : Sources) {
        const TermData* term = source->Terms.Find(pTerm);
        // A source without the current language gives -1, which becomes 0: its first language
        // answers.
        const auto language = static_cast<size_t>(std::max(0, source->GetLanguageIndex(CurrentLanguage)));
        // A missing text passes the term on to the next source, while an empty one is returned as
        // it is.
        if (term && language < term->Languages.size() && term->Languages[language]) {
            return *term->Languages[language];
        }
    }
    return pTerm;
}

}  // namespace Tolvar

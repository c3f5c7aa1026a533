/*
 * Turns the translated texts of terms into binary packs: one that holds the languages together and
 * one for each language. The language list is read first, because its order decides where each
 * text stands in a term, and the packs for single languages are later picked by that same index.
 * Problems inside the work travel as exceptions to one handler, which prints them and returns 1.
 */
#include "engine/core/Files.h"
#include "lua_ui/localization/QsLanguageTermPackSerializer.h"

#include <cstdio>
#include <map>
#include <set>

using namespace Tolvar;
using Engine::DataFile;
namespace fs = std::filesystem;

/// terms2packs ASSETS OUTPUT: the term packs that the game loads, from ASSETS/Terms, where each term has its texts by
/// the codes of the languages: {"Play": {"en": "Play", "zh-CN": "开始"}}
int main(int pCount, char** pArguments) {
    if (pCount != 3) {
        std::fputs("terms2packs ASSETS OUTPUT\n", stderr);
        return 2;
    }
    const fs::path assets = pArguments[1];
    const fs::path output = fs::path(pArguments[2]) / "GameData/Config/Localization/TermPacks";
    const auto load = [](const fs::path& pFile) { return DataFile(Engine::ReadFile(pFile).value_or(""), pFile); };
    const auto write = [&](const std::string& pModule, const std::string& pBytes) {
        if (!Engine::WriteFile(output / ("LocTerms_" + pModule + ".bytes"), pBytes)) {
            throw std::runtime_error("cannot write to " + output.string());
        }
    };
    try {
        const auto languages = load(assets / "GameData/Config/Localization/LocLanguages_Empty.json")
                                   .Root()
                                   .Find("Languages")
                                   ->As<std::vector<LanguageSource::Language>>();
        std::vector<TermData> terms;
        // The set sorts the paths, so the order of terms doesn't hang on how the file system lists
        // them.
        const std::set<fs::path> files{fs::directory_iterator(assets / "Terms"), {}};
        for (const fs::path& file : files) {
            const DataFile texts = load(file);
            for (const auto& [name, term] : texts.Root().Members()) {
                const auto byCode = term.As<std::map<std::string, std::string>>();
                TermData& data = terms.emplace_back(TermData{.Term = name});
                for (const auto& language : languages) {
                    // Texts go in by the order of the languages, not of the file: with en, then
                    // zh-CN, index 1 is the Chinese text. A missing code stops the run, since a
                    // gap would shift the later texts.
                    const auto text = byCode.find(language.Code);
                    if (text == byCode.end()) {
                        term.Fail("has no text for " + language.Code);
                    }
                    data.Languages.emplace_back(text->second);
                }
                data.Validate();
            }
        }
        write("All", QsLanguageTermPackSerializer::Serialize(terms));
        for (size_t i = 0; i < languages.size(); ++i) {
            write("All_" + languages[i].Code,
                  QsLanguageTermPackSerializer::SerializeForLanguage(terms, static_cast<int>(i), 0));
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}

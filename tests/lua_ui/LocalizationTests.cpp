/*
 * Checks the binary packs that hold translated terms and the loader that brings them into
 * Localization. Packs are written by Serialize, then read back and flattened to one line by
 * Describe, or damaged at a known byte to see which error comes. The loader test puts such packs
 * in a data folder of its own and switches languages over them. The sources and the loaded packs
 * are static, so that test unloads and clears them at its end.
 */
#include "lua_ui/localization/QsLanguageSourceRuntimeLoader.h"
#include "lua_ui/localization/QsLanguageTermPackSerializer.h"
#include "tests/lua_ui/PassingData.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using Packs = QsLanguageTermPackSerializer;
using Loader = QsLanguageSourceRuntimeLoader;

namespace {

// Needs a flag for each language, as Deserialize gives; the Terms below have fewer flags and must
// be read back first.
std::string Describe(const Packs::Terms& pTerms) {
    std::string text;
    for (const TermData& term : pTerms) {
        text += term.Term + ":" + std::to_string(term.TermType);
        for (size_t i = 0; i < term.Languages.size(); ++i) {
            // A missing text shows as none and an empty one as nothing, so the two stay apart.
            text += "|" + term.Languages[i].value_or("none") + "," + std::to_string(term.Flags[i]);
        }
        text += " ";
    }
    return text;
}

// Covers a plain, an empty and a missing text, one longer than a single byte can count, and fewer
// flags than languages.
const Packs::Terms Terms = {{"Play", 2, {"Play", "", std::nullopt, std::string(300, 'x')}, {0, 0, 7}},
                            {"Quit", 0, {"Quit"}, {}}};

}  // namespace

TEST(TermPacks, KeepWhatIsWritten) {
    const std::string read = "Play:2|Play,0|,0|none,7|" + std::string(300, 'x') + ",0 Quit:0|Quit,0 ";
    EXPECT_EQ(Describe(Packs::Deserialize(Packs::Serialize(Terms, false))), read);
    EXPECT_EQ(Describe(Packs::Deserialize(Packs::Serialize(Terms))), read);
    // Slots 2 and 0 keep their text and flag, and the rest turn into none,0; Quit, written with
    // one language, comes back with four like Play.
    EXPECT_EQ(Describe(Packs::Deserialize(Packs::SerializeForLanguage(Terms, 2, 0))),
              "Play:2|Play,0|none,0|none,7|none,0 Quit:0|Quit,0|none,0|none,0|none,0 ");
    // The length of 31 is given because the zero bytes would otherwise end the text at the first
    // of them.
    EXPECT_EQ(Describe(Packs::Deserialize(std::string("QLTP\1\0\0\0"
                                                      "\1\0\0\0"
                                                      "\1\2Hi"
                                                      "\0\0\0\0"
                                                      "\2\0\0\0"
                                                      "\0\1\0"
                                                      "\0\0\0\0",
                                                      31))),
              "Hi:0|none,0|,0 ");
    EXPECT_TRUE(Packs::Deserialize("").empty());
}

TEST(TermPacks, RefuseWhatDoesNotFit) {
    const std::string good = Packs::Serialize(Terms, false);
    const auto with = [&](size_t pAt, std::string pBytes) {
        // Overwrites bytes in place, so the rest of the pack keeps its offsets.
        return std::string(good).replace(pAt, pBytes.size(), pBytes);
    };
    const std::pair<std::string, const char*> cases[] = {
        {with(0, "X"), "Invalid language term pack magic."},
        {with(4, "\4"), "Unsupported language term pack version: 4."},
        {with(8, "\2"), "Unsupported language term pack compression: 2."},
        {with(13, "\xff\xff\xff\x7f"), "Invalid language term pack payload length."},
        {with(17, "\5"), "Unsupported language term pack payload mode: 5."},
        {with(22, "\3"), "Invalid string state in language term pack: 3."},
        // Sparse, 2,147,483,647 languages and as many terms:
        {with(17, "\1\xff\xff\xff\x7f\xff\xff\xff\x7f"), "The language term pack has too many texts."},
        {with(18, "\xff\xff\xff\x7f"), "The language term pack ends early."},
    };
    for (const auto& [bytes, error] : cases) {
        try {
            Packs::Deserialize(bytes);
            // Reached only when the damaged pack was accepted.
            ADD_FAILURE() << error;
        } catch (const Packs::InvalidData& thrown) {
            EXPECT_STREQ(thrown.what(), error);
        }
    }
}

TEST(LanguagePackKey, KeepsLettersOfEveryScript) {
    EXPECT_EQ(Loader::SanitizeLanguagePackKey("Chinese (Simplified)"), "Chinese__Simplified_");
    // Each refused character becomes one underscore, with no merging; the hyphen stays.
    EXPECT_EQ(Loader::SanitizeLanguagePackKey("pt-BR 中文é!"), "pt-BR_中文é_");
}

TEST(LanguageLoader, SwitchesLanguagesAndKeepsWhatOtherPacksBring) {
    const Packs::Terms terms = {{"Yes", 0, {"Yes", "Oui", "Ja"}, {}}};
    const PassingData data({
        {"LocLanguages_Empty.json",
         R"({"Languages": [{"Name": "English", "Code": "en"}, {"Name": "French", "Code": "fr"},
                           {"Name": "German", "Code": "de"}]})"},
        {"GameData/Config/Localization/TermPacks/LocTerms_All.bytes", Packs::Serialize(terms)},
        {"GameData/Config/Localization/TermPacks/LocTerms_All_en.bytes", Packs::SerializeForLanguage(terms, 0)},
        {"GameData/Config/Localization/TermPacks/LocTerms_All_fr.bytes", Packs::SerializeForLanguage(terms, 1)},
        {"GameData/Config/Localization/TermPacks/LocTerms_Shop.bytes",
         Packs::Serialize({{"Yes", 0, {"No"}, {}}, {"Buy", 0, {"Buy", "Acheter"}, {}}})},
    });

    const auto show = [](const std::string& pLanguage) {
        Localization::CurrentLanguage = pLanguage;
        EXPECT_TRUE(Loader::LoadCurrentLanguageAllInOneTermPack());
        return Localization::Translate("Yes");
    };
    EXPECT_EQ(show("English"), "Yes");
    EXPECT_EQ(show("French"), "Oui");
    for (int i = 0; i < 2; ++i) {
        // The folder has no de pack; the second round shows that the switch can be repeated.
        EXPECT_EQ(show("German"), "Ja") << "the pack of all languages stands in";
        EXPECT_EQ(show("English"), "Yes");
    }

    EXPECT_TRUE(Loader::LoadTermPackModule("Shop"));
    // Shop also brings No for Yes, but the pack loaded first wins.
    EXPECT_EQ(Localization::Translate("Yes") + Localization::Translate("Buy"), "YesBuy");
    EXPECT_TRUE(Loader::UnloadTermPackModule("Shop"));
    EXPECT_EQ(Localization::Translate("Yes") + Localization::Translate("Buy"), "YesBuy");  // a term without its text
    // Switching away from French dropped its pack.
    EXPECT_FALSE(Loader::IsTermPackLoaded("All_fr"));
    EXPECT_FALSE(Loader::LoadTermPackModule("Nothing"));
    Loader::UnloadAllTermPackModules();
    Localization::Sources.clear();
}

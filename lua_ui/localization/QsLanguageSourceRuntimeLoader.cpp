/*
 * Puts term packs into the main source and further sources behind it, and keeps records of both so
 * that they can be taken out again. For a term pack the path goes from the current language to a
 * key, a module name, a file, the deserialized terms and at last the main source's Terms.
 * SetLocLanguage has to come before the pack of the current language is loaded, since the key is
 * made from CurrentLanguage. Loads and unloads that change the texts end with
 * Localization::Changed, after terms and records are in place, so that listeners read the new
 * state.
 */
#include "lua_ui/localization/QsLanguageSourceRuntimeLoader.h"

#include "engine/core/Utf8.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "lua_ui/localization/QsLanguageTermPackSerializer.h"
#include "resources/IResService.h"

#include <algorithm>
#include <cwctype>

using ZelFramework::HLog;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

constexpr std::string_view AllInOneLanguageTermPackModulePrefix = "All_";

struct LanguageMapItem {
    std::string SystemLanguage;
    std::string LocLanguageName = "English";
    FIELDS(SystemLanguage, LocLanguageName)
};

/// The terms that were added, by their names.
std::vector<std::string> InjectTerms(LanguageSource& pTarget, std::vector<TermData> pTerms, bool pReplace) {
    // Only names that really went in are returned. Unloading removes exactly these, so a term that
    // was there before the pack survives it.
    std::vector<std::string> names;
    // An empty pack replaces nothing; otherwise it would leave the source without texts.
    if (pReplace && !pTerms.empty()) {
        pTarget.Terms.Clear();
    }
    for (TermData& term : pTerms) {
        // Copied first, because the term is moved away in the next step.
        const std::string name = term.Term;
        if (!name.empty() && pTarget.Terms.TryAdd(name, std::move(term))) {
            names.push_back(name);
        }
    }
    return names;
}

// A copy of the keys, so that callers can remove entries from the map while they go through them.
template <class Map>
std::vector<std::string> KeysOf(const Map& pMap) {
    std::vector<std::string> keys;
    for (const auto& [key, value] : pMap) {
        keys.push_back(key);
    }
    return keys;
}

}  // namespace

// English is set first and stays when no entry matches. If several entries match, the last one
// wins.
void QsLanguageSourceRuntimeLoader::SetLocLanguage(const std::string& pSystemLanguage) {
    Localization::CurrentLanguage = "English";
    const std::string name = "SystemLanguage2LocMapConfig";
    // A missing map reads as an empty list, which leaves English.
    const Engine::DataFile file(IResService::LoadText(name).value_or("[]"), name);
    for (const auto& item : file.Root().As<std::vector<LanguageMapItem>>()) {
        if (item.SystemLanguage == pSystemLanguage) {
            Localization::CurrentLanguage = item.LocLanguageName;
        }
    }
}

// ---- Term packs

std::string QsLanguageSourceRuntimeLoader::GetDefaultTermPackPath(const std::string& pModule) {
    return ZelFramework::Format("Assets/GameData/Config/Localization/TermPacks/LocTerms_{0}.bytes", pModule);
}

bool QsLanguageSourceRuntimeLoader::LoadCurrentLanguageAllInOneTermPack(bool pFallbackToFullPack) {
    const auto source = Localization::MainSource();
    if (!source) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Main Loc language source is not available.");
        return false;
    }
    // With such a main source neither the language's pack nor the full one is tried.
    if (source->Name().empty() || source->Name() == "LocLanguages") {
        HLog::Error("[QsLanguageSourceRuntimeLoader] is full pack!");
        return false;
    }
    const std::string key = GetCurrentLanguagePackKey(*source);
    HLog::Info("[Language] Language Select: {0}", key);
    // The code "en" gives the module "All_en" and a path that ends in "LocTerms_All_en.bytes". A
    // missing file is not logged here, as the full pack may still follow.
    const std::string module = std::string(AllInOneLanguageTermPackModulePrefix) + key;
    const bool loaded = LoadTermPackModule(module, GetDefaultTermPackPath(module), false, true);
    // A stand-in has to bring this language's text of every term, also of those that are there in another one.
    return loaded || (pFallbackToFullPack && LoadTermPackModule("All", GetDefaultTermPackPath("All"), true, true));
}

bool QsLanguageSourceRuntimeLoader::LoadTermPackModule(const std::string& pModule) {
    if (pModule.empty()) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Term pack module name is empty.");
        return false;
    }
    return LoadTermPackModule(pModule, GetDefaultTermPackPath(pModule));
}

bool QsLanguageSourceRuntimeLoader::LoadTermPackModule(const std::string& pModule, const std::string& pAssetPath,
                                                       bool pLogMissingPack, bool pReplace) {
    if (pModule.empty() || pAssetPath.empty()) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Term pack module name or asset path is empty.");
        return false;
    }
    // This comes before pReplace is looked at: a module that is loaded already replaces nothing
    // and still answers true.
    if (IsTermPackLoaded(pModule)) {
        return true;
    }
    const auto source = Localization::MainSource();
    if (!source) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Main Loc language source is not available. module={0}", pModule);
        return false;
    }
    const auto bytes = IResService::LoadText(pAssetPath);
    if (!bytes) {
        if (pLogMissingPack) {
            HLog::Error("[QsLanguageSourceRuntimeLoader] Failed to load term pack. module={0}, path={1}", pModule,
                        pAssetPath);
        }
        return false;
    }
    // Reading and parsing are finished before the source or the records are touched, so a pack
    // that fails here leaves the present texts as they were.
    std::vector<TermData> terms;
    try {
        terms = QsLanguageTermPackSerializer::Deserialize(*bytes);
    } catch (const std::exception& error) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Failed to deserialize term pack. module={0}, path={1}, error={2}",
                    pModule, pAssetPath, error.what());
        return false;
    }
    // The condition is the same as in InjectTerms, so records go just when their terms do. If
    // "All" had brought "Play" and "All_en" then replaced it, a record of "All" left behind would
    // let its unloading remove the "Play" of "All_en".
    if (pReplace && !terms.empty()) {  // the terms of other packs go with the rest
        for (const std::string& other : KeysOf(LoadedTermPacks)) {
            if (LoadedTermPacks.At(other).TargetSource == source) {
                LoadedTermPacks.Remove(other);
            }
        }
    }
    // The record is kept even when no term was added; the module then counts as loaded.
    LoadedTermPacks.Set(pModule, {source, InjectTerms(*source, std::move(terms), pReplace)});
    Localization::Changed();
    return true;
}

bool QsLanguageSourceRuntimeLoader::LoadAllDefaultTermPackModules(bool pIgnoreMissingPacks) {
    bool all = true;
    for (const std::string& module : DefaultTermPackModules) {
        // The call is made whatever the result so far, so one failure does not stop the rest.
        // Ignoring missing packs only silences the log: the answer is still false. An empty list
        // gives true.
        all &= LoadTermPackModule(module, GetDefaultTermPackPath(module), !pIgnoreMissingPacks);
    }
    return all;
}

bool QsLanguageSourceRuntimeLoader::UnloadTermPackModule(const std::string& pModule) {
    const LoadedTermPack* pack = LoadedTermPacks.Find(pModule);
    if (!pack) {
        return false;
    }
    // Terms go by name from the source the pack was put into, which the record keeps alive. What
    // an earlier replacement cleared does not come back.
    for (const std::string& term : pack->InjectedTerms) {
        pack->TargetSource->Terms.Remove(term);
    }
    // Only now, because the loop above reads the record that this removes.
    LoadedTermPacks.Remove(pModule);
    Localization::Changed();
    return true;
}

void QsLanguageSourceRuntimeLoader::UnloadAllInOneLanguageTermPacks() {
    for (const std::string& module : KeysOf(LoadedTermPacks)) {
        // "All_en" matches, but the full pack "All" does not and stays.
        if (module.starts_with(AllInOneLanguageTermPackModulePrefix)) {
            UnloadTermPackModule(module);
        }
    }
}

void QsLanguageSourceRuntimeLoader::UnloadAllTermPackModules() {
    for (const std::string& module : KeysOf(LoadedTermPacks)) {
        UnloadTermPackModule(module);
    }
}

// The code is preferred, then the name, then CurrentLanguage itself. With {"Name": "English",
// "Code": "en"} the key is "en"; with an empty code it is "English". As sanitizing leaves
// something of any text that is not empty, "language0" is reached only when CurrentLanguage is
// empty.
std::string QsLanguageSourceRuntimeLoader::GetCurrentLanguagePackKey(const LanguageSource& pSource) {
    const int index = pSource.GetLanguageIndex(Localization::CurrentLanguage);
    HLog::Info("[Language] Current Language: {0}===>{1}", Localization::CurrentLanguage, index);
    std::string key;
    if (index >= 0) {
        const LanguageSource::Language& language = pSource.Languages[static_cast<size_t>(index)];
        key = SanitizeLanguagePackKey(language.Code.empty() ? language.Name : language.Code);
    }
    if (key.empty()) {
        key = SanitizeLanguagePackKey(Localization::CurrentLanguage);
    }
    return key.empty() ? "language0" : key;
}

std::string QsLanguageSourceRuntimeLoader::SanitizeLanguagePackKey(std::string_view pValue) {
    // Made once and kept. A fixed locale makes the same characters count as letters whatever
    // locale the process has set, so the file names stay the same.
    static const locale_t sUnicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string key;
    while (!pValue.empty()) {
        const char32_t character = Engine::Utf8::Take(pValue);
        // "Chinese (Simplified)" becomes "Chinese__Simplified_". An underscore is no letter
        // either, but is replaced by itself.
        const bool stays = character == '-' || iswalnum_l(static_cast<wint_t>(character), sUnicode);
        Engine::Utf8::Append(key, stays ? character : '_');
    }
    return key;
}

// ---- Further sources

bool QsLanguageSourceRuntimeLoader::LoadModule(const std::string& pModule) {
    if (pModule.empty()) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Module name is empty.");
        return false;
    }
    const char* path = "Assets/GameData/Config/Localization/Split/LocLanguages_{0}.json";
    return LoadModule(pModule, ZelFramework::Format(path, pModule));
}

bool QsLanguageSourceRuntimeLoader::LoadModule(const std::string& pModule, const std::string& pAssetPath) {
    if (pModule.empty() || pAssetPath.empty()) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Module name or asset path is empty.");
        return false;
    }
    if (IsLoaded(pModule)) {
        return true;
    }
    // MainSource loads only while the list is empty, so a module added before it would be taken
    // for the main source.
    Localization::MainSource();  // stays the first
    auto source = ZelDriver::GlobalResSvc->LoadAsset<LanguageSource>(pAssetPath);
    if (!source) {
        HLog::Error("[QsLanguageSourceRuntimeLoader] Failed to load language source. module={0}, path={1}", pModule,
                    pAssetPath);
        return false;
    }
    LoadedSources.Set(pModule, source);
    // A source that is in the list already is recorded for the module but not added again, and as
    // no text changes, nobody is told.
    if (std::ranges::find(Localization::Sources, source) == Localization::Sources.end()) {
        Localization::Sources.push_back(std::move(source));
        Localization::Changed();
    }
    return true;
}

bool QsLanguageSourceRuntimeLoader::UnloadModule(const std::string& pModule) {
    const auto* source = LoadedSources.Find(pModule);
    if (!source) {
        return false;
    }
    // The pointer leads into LoadedSources, so the list is cleared of the source before the record
    // goes.
    std::erase(Localization::Sources, *source);
    LoadedSources.Remove(pModule);
    Localization::Changed();
    return true;
}

void QsLanguageSourceRuntimeLoader::UnloadAllModules() {
    for (const std::string& module : KeysOf(LoadedSources)) {
        UnloadModule(module);
    }
}

}  // namespace Tolvar

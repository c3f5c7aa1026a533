#pragma once

#include "lua_ui/localization/LanguageSource.h"

namespace Tolvar {

/// Brings the texts of the interface into the main language source, and takes them out again, by modules: term packs,
/// of which the game needs the one of the player's language, and further sources. What goes wrong is logged and
/// answered with false; a module that is there already is not loaded again.
///
///     QsLanguageSourceRuntimeLoader::SetLocLanguage(Engine::Device::Get().Language);
///     QsLanguageSourceRuntimeLoader::LoadCurrentLanguageAllInOneTermPack();
class QsLanguageSourceRuntimeLoader {
public:
    /// The language that belongs to that of the device; English for an unknown one.
    static void SetLocLanguage(const std::string& pSystemLanguage);

    /// The pack of the current language alone, or else the one of all languages.
    static bool LoadCurrentLanguageAllInOneTermPack(bool pFallbackToFullPack = true);
    static bool LoadAllInOneTermPack() { return LoadTermPackModule("All"); }
    static bool LoadTermPackModule(const std::string& pModule);
    /// Adds terms. With pReplace all terms that the main source has go, and so do the modules that brought them.
    static bool LoadTermPackModule(const std::string& pModule, const std::string& pAssetPath,
                                   bool pLogMissingPack = true, bool pReplace = false);
    /// What a game may want besides the current language; none so far.
    static inline std::vector<std::string> DefaultTermPackModules;
    /// Tries all of them.
    static bool LoadAllDefaultTermPackModules(bool pIgnoreMissingPacks);
    static bool UnloadTermPackModule(const std::string& pModule);
    static bool UnloadAllInOneTermPack() { return UnloadTermPackModule("All"); }
    static void UnloadAllInOneLanguageTermPacks();
    static void UnloadAllTermPackModules();
    static bool IsTermPackLoaded(const std::string& pModule) { return LoadedTermPacks.Contains(pModule); }

    static bool LoadModule(const std::string& pModule);
    static bool LoadModule(const std::string& pModule, const std::string& pAssetPath);
    static bool UnloadModule(const std::string& pModule);
    static void UnloadAllModules();
    static bool IsLoaded(const std::string& pModule) { return LoadedSources.Contains(pModule); }

    /// The current language's code, or its name, as a part of a file name.
    static std::string GetCurrentLanguagePackKey(const LanguageSource& pSource);
    /// Letters and digits of every script stay, and so do "_" and "-".
    static std::string SanitizeLanguagePackKey(std::string_view pValue);
    static std::string GetDefaultTermPackPath(const std::string& pModule);

private:
    struct LoadedTermPack {
        std::shared_ptr<LanguageSource> TargetSource;
        std::vector<std::string> InjectedTerms;
    };
    static inline ZelFramework::OrderedMap<std::string, LoadedTermPack> LoadedTermPacks;
    static inline ZelFramework::OrderedMap<std::string, std::shared_ptr<LanguageSource>> LoadedSources;
};

}  // namespace Tolvar

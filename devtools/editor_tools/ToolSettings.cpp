/*
 * Answers what the tools ask of their settings: the contents of picked files, what a node's prefix
 * stands for, and the template folders. What cannot be found comes back empty rather than as an
 * exception. Prefixes are looked up with their "_", which both lookups add where needed.
 */
#include "devtools/editor_tools/ToolSettings.h"

#include "audio/AudioConfig.h"
#include "engine/core/Log.h"
#include "framework/util/Format.h"

using Engine::Log;

// ---- Sounds

std::string QsAudioManagerToolConfigSO::GetAudioConstFileContent() const {
    return Engine::LoadAsset(audioConstFileCfg.objAsset).value_or("");
}

std::optional<Tolvar::AudioConfig> QsAudioManagerToolConfigSO::GetAudioCfg() const {
    const auto text = Engine::LoadAsset(audioCfgFileCfg.objAsset);
    try {
        return text ? std::optional(Engine::DataFile(*text, audioCfgFileCfg.objAsset).Root().As<Tolvar::AudioConfig>())
                    : std::nullopt;
    } catch (const Engine::DataError&) {
        // A file with unfit contents gives the same result as a missing one.
        return std::nullopt;
    }
}

// ---- Names of nodes

const NodePrefixOptionSO& NodePrefixOptionSO::Instance() {
    // Loaded at the first call and kept, a failure included, so later changes to the asset are not
    // picked up.
    static const auto sOptions = Engine::Assets::Load<NodePrefixOptionSO>("GameData/Config/NodePrefixOptionSO.json");
    static const NodePrefixOptionSO sNone;
    return sOptions ? *sOptions : sNone;
}

std::string NodePrefixOptionSO::GetLuaClassStrByCompName(const std::string& pName) const {
    // "Btn_Ok_2" is cut at its first "_" and gives "Btn_". Without one, find returns npos and the
    // whole name is taken, so "Btn" gives "Btn_" too.
    const auto option = hostClassOptionMap.find(pName.substr(0, pName.find('_')) + "_");
    if (option == hostClassOptionMap.end() || option->second.luaClassStr.empty()) {
        Log::Error("未找到对应的类型前缀: " + pName + "，需要进行配置");
        return "";
    }
    return option->second.luaClassStr;
}

std::string NodePrefixOptionSO::GetCompTypeByKeyStr(std::string pPrefix) const {
    // Only the end is completed and nothing is cut, so "Btn_Ok" would be looked up as "Btn_Ok_".
    if (!pPrefix.ends_with('_')) {
        pPrefix += '_';
    }
    const auto option = hostClassOptionMap.find(pPrefix);
    return option == hostClassOptionMap.end() ? "" : option->second.tarCompType;
}

// ---- The interface

void UIManagerToolConfigSO::AddFolder() {
    uiTemplateFolders.push_back(
        {.lineLabel = ZelFramework::Format("UI预制体路径{0}", uiTemplateFolders.size() + 1), .isFolder = true});
}

UIManagerToolConfigSO::Names UIManagerToolConfigSO::GetUIFilePaths() const {
    Names paths;
    for (const auto& folder : uiTemplateFolders) {
        // A folder not yet picked gives an empty text, so the indexes match those of
        // uiTemplateFolders.
        paths.push_back(folder.GetPath());
    }
    return paths;
}

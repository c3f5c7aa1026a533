#pragma once

#include "devtools/editor_tools/InspectorModules.h"
#include "engine/core/NamedEnum.h"
#include "ui/ConfigAsset.h"

namespace Tolvar {
struct AudioConfig;
}

// ---- Without fields: tools look for such assets, and switch functions by their being there

namespace Orvale {
struct QsToolRootNodePoint : Tolvar::ConfigAsset<QsToolRootNodePoint> {
    void Describe(Engine::Fields&) {}
};
}  // namespace Orvale
namespace Orvale::Config::Define {
struct ToolBarFuncEnableOption : Tolvar::ConfigAsset<ToolBarFuncEnableOption> {
    void Describe(Engine::Fields&) {}
};
NAMED_ENUM(ToolBarFuncType, 网络状态, 三消工具箱快捷入口, GMConsole快速定位, 导表工具开启按钮, 执行GMCode, 打包窗口入口,
           城建编辑器入口, Assetpack刷新, 回主场景, OpenProject, 更新项目, 版本信息, 语言切换, 关卡范围,
           自动刷新Assetpack, SVN合并工具, 时间戳转换, LuaCodeServer);
}  // namespace Orvale::Config::Define

// ----

/// The files and folders that the tool for sounds works on.
struct QsAudioManagerToolConfigSO : Tolvar::ConfigAsset<QsAudioManagerToolConfigSO> {
    using Picked = Orvale::QsInspectorObjectFilePathConfigModule;
    Picked audioConstFileCfg{.lineLabel = "音效常量文件"};
    Picked audioCfgFileCfg{.lineLabel = "音效配置文件"};
    Picked gameDataFolderCfg{.lineLabel = "游戏资源文件夹", .isFolder = true};
    Picked bgmCfgFolderCfg{.lineLabel = "背景音乐配置文件夹", .isFolder = true};
    Picked soundCfgFolderCfg{.lineLabel = "音效配置文件夹", .isFolder = true};
    Picked mutiplySoundCfgFolderCfg{.lineLabel = "多样本音效配置文件夹", .isFolder = true};

    bool IsAudioConstFileExist() const { return !audioConstFileCfg.objAsset.empty(); }
    bool IsAudioCfgFileExist() const { return !audioCfgFileCfg.objAsset.empty(); }
    std::string GetAudioConstFileContent() const;
    /// The settings of sounds in that file; nothing when it holds something else.
    std::optional<Tolvar::AudioConfig> GetAudioCfg() const;

    FIELDS(audioConstFileCfg, audioCfgFileCfg, gameDataFolderCfg, bgmCfgFolderCfg, soundCfgFolderCfg,
           mutiplySoundCfgFolderCfg)
};

/// What nodes of the interface are by the first parts of their names: "Btn_Ok" is a button.
struct NodePrefixOptionSO : Tolvar::ConfigAsset<NodePrefixOptionSO> {
    struct OptionItem {
        std::string typePrefix;
        std::string luaClassStr;  ///< what scripts see of it
        std::string tarCompType;  ///< the component, as templates call it
        FIELDS(typePrefix, luaClassStr, tarCompType)
    };
    std::map<std::string, OptionItem> hostClassOptionMap;  ///< by prefixes with their "_"
    std::vector<std::string> commonComponentTypes;

    static const NodePrefixOptionSO& Instance();
    /// Empty, with a line in the log, for a prefix that is not known.
    std::string GetLuaClassStrByCompName(const std::string& pName) const;
    /// The component for a prefix, which may lack its "_"; empty for a prefix that is not known.
    std::string GetCompTypeByKeyStr(std::string pPrefix) const;

    FIELDS(hostClassOptionMap, commonComponentTypes)
};

/// The folders of the tool that manages the interface.
struct UIManagerToolConfigSO : Tolvar::ConfigAsset<UIManagerToolConfigSO> {
    using Names = std::vector<std::string>;
    static inline const Names DefaultMainResourceFolders = {"Animation", "Atlas",  "Effect",   "Font",   "Material",
                                                            "Model",     "Shader", "Skeletal", "Texture"},
                              DefaultAssetPacksSubFolders = {"Audio", "Config", "Sprite", "TextureDynamic"},
                              DefaultTemplateSubFolders = {"Component", "View", "Effect", "Skeletal"};

    Names gameFunctionModuleSuffix;
    Names MainResourceFolders = DefaultMainResourceFolders, AssetPacksSubFolders = DefaultAssetPacksSubFolders,
          TemplateSubFolders = DefaultTemplateSubFolders;
    std::string BuildConfigPath = "Config/Builds/ResBuild.asset";
    std::vector<Orvale::QsInspectorObjectFilePathConfigModule> uiTemplateFolders;

    void AddFolder();
    Names GetUIFilePaths() const;
    // An empty list stands for the usual one.
    const Names& GetMainResourceFolders() const { return Or(MainResourceFolders, DefaultMainResourceFolders); }
    const Names& GetAssetPacksSubFolders() const { return Or(AssetPacksSubFolders, DefaultAssetPacksSubFolders); }
    const Names& GetTemplateSubFolders() const { return Or(TemplateSubFolders, DefaultTemplateSubFolders); }

    FIELDS(gameFunctionModuleSuffix, MainResourceFolders, AssetPacksSubFolders, TemplateSubFolders, BuildConfigPath,
           uiTemplateFolders)

private:
    static const Names& Or(const Names& pNames, const Names& pUsual) { return pNames.empty() ? pUsual : pNames; }
};

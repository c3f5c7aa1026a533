#pragma once

#include "devtools/editor_tools/VisitorNames.h"
#include "engine/scene/Vectors.h"
#include "ui/ConfigAsset.h"

#include <filesystem>

/// How templates of visitors, and of what they carry, are made of models, materials and textures. Maps by enumerators
/// have those by their names.
class VisitorCreateToolConfigSO : public Tolvar::ConfigAsset<VisitorCreateToolConfigSO> {
public:
    using ModelType = Orvale::Enum::ModelType;
    using FormulaItemType = Orvale::Enum::CharacterFormulaItemType;
    using BodyPart = Orvale::Enum::CharacterBodyPartType;
    enum class VisitorPathType { Common, Build, Story };
    enum class FileType { Model, Material, Texture };

    /// A folder of the project, below "Assets".
    struct PathConfigEntry {
        std::string path;
        /// Where the folder lies in the data; empty without a path.
        std::string FullPath() const;
        bool DirectoryExists() const { return std::filesystem::is_directory(FullPath()); }
        FIELDS(path)
    };
    struct FileSrcPathConfigEntry : PathConfigEntry {
        ModelType modelType = ModelType::Body;
        void Describe(Engine::Fields& pFields);
    };
    /// How many parts between "_" the names of files have, and what is shown to whoever gets that wrong.
    struct FileNameInfoItem {
        ModelType modelType = ModelType::Body;
        int infoCount = 5;
        std::string infoTemplate;
        void Describe(Engine::Fields& pFields);
    };
    struct ComponentRequirement {
        std::string componentType;  ///< as templates call it
        bool isRequired = true;
        FIELDS(componentType, isRequired)
    };
    struct TransformProperty {
        glm::vec3 position = glm::vec3(0);
        glm::vec4 rotation = glm::vec4(0);
        glm::vec3 scale = glm::vec3(0);
        FIELDS(position, rotation, scale)
    };
    /// A node that visitors have besides those of their rigs.
    struct CharacterSpecialNodeConfigItem {
        std::string nodeName;
        BodyPart nodeParentBodyPart{};
        std::string pathInfo;  ///< where that part of the body may be, a line each
        void SetPathInfo(BodyPart pPart);
        void OnParentBodyPartChanged() { SetPathInfo(nodeParentBodyPart); }
        void Describe(Engine::Fields& pFields);
    };

    // ---- Names

    std::string buildVisitorPrefix = "template_buildCharacter_", storyVisitorPrefix = "template_storyCharacter_",
                commonVisitorPrefix = "template_character_", formulaItemPrefix = "template_item_";
    std::vector<FileNameInfoItem> matFileNameInfoConfig, modelFileNameInfoConfig;
    std::map<std::string, std::string> modelTypeKeyStrConfig;  ///< types of models by words in their files' names

    /// Ends with "_", unless it is empty.
    std::string FormulaItemPrefix() const;
    /// The first rule for the type; five parts without one.
    static FileNameInfoItem GetTargetFileNameInfo(const std::vector<FileNameInfoItem>& pRules, ModelType pType);
    ModelType GetModelTypeByKeyword(const std::string& pKeyword) const;

    // ---- Folders

    std::string quarnModuleParentPath, quarnModuleNameMatchRegex, defaultQuarnModuleName, visitorTemplateFilePath;
    /// The folders in which templates are saved, by the names of their modules.
    std::map<std::string, PathConfigEntry> commonVisitorSavePathConfig, buildVisitorSavePathConfig,
        storyVisitorSavePathConfig, formulaItemSavePathConfig;
    std::vector<FileSrcPathConfigEntry> modelFileLoadPathList, matFileLoadPathList, texFileLoadPathList;

    /// Throws for a module that is not known.
    static const std::string& GetSaveDirectory(const std::map<std::string, PathConfigEntry>& pConfig,
                                               const std::string& pModule) {
        return pConfig.at(pModule).path;
    }
    /// The first folder for the type; empty without one.
    std::string GetFileSrcPath(FileType pFile, ModelType pModel) const;

    // ---- What visitors carry

    std::map<std::string, std::string> formulaItemTypeConfig;  ///< what stands for each kind
    std::string formulaItemTypeEnumFilePath, formulaItemTypeEnumFileName = "CharacterFormulaItemType";
    std::map<std::string, std::vector<ComponentRequirement>> formulaItemComponentConfig;
    std::map<std::string, TransformProperty> formulaItemPositionConfig;

    std::string GetFormulaItemType(FormulaItemType pType) const;
    std::string GetFormulaItemTypeByValueStr(const std::string& pValue) const;
    std::vector<ComponentRequirement> GetRequiredComponents(FormulaItemType pType) const;
    TransformProperty GetTransformProperty(FormulaItemType pType) const;

    // ---- Visitors themselves

    std::map<std::string, CharacterSpecialNodeConfigItem> specialNodeConfig;
    std::string visitorTag = "Player", shadowTexName = "sprite_aircraft_shadow";
    int visitorLayer = 6;
    float visitorScale = 1.2f;
    bool commonVisitorColliderIsTrigger = false;
    glm::vec3 commonVisitorColliderCenter = {0, 0.48f, 0};
    float commonVisitorColliderRadius = 0.5f, commonVisitorColliderHeight = 1.2f;
    int commonVisitorColliderDirection = 1;  ///< its axis: 0 x, 1 y, 2 z

    FIELDS(buildVisitorPrefix, storyVisitorPrefix, commonVisitorPrefix, formulaItemPrefix, matFileNameInfoConfig,
           modelFileNameInfoConfig, modelTypeKeyStrConfig, quarnModuleParentPath, quarnModuleNameMatchRegex,
           defaultQuarnModuleName, visitorTemplateFilePath, commonVisitorSavePathConfig, buildVisitorSavePathConfig,
           storyVisitorSavePathConfig, formulaItemSavePathConfig, modelFileLoadPathList, matFileLoadPathList,
           texFileLoadPathList, formulaItemTypeConfig, formulaItemTypeEnumFilePath, formulaItemTypeEnumFileName,
           formulaItemComponentConfig, formulaItemPositionConfig, specialNodeConfig, visitorTag, shadowTexName,
           visitorLayer, visitorScale, commonVisitorColliderIsTrigger, commonVisitorColliderCenter,
           commonVisitorColliderRadius, commonVisitorColliderHeight, commonVisitorColliderDirection)
};

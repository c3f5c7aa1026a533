#include "devtools/editor_tools/VisitorCreateToolConfig.h"

#include "engine/core/Files.h"
#include "engine/core/NamedEnum.h"

#include <regex>

using Config = VisitorCreateToolConfigSO;
using Engine::NameOf;

namespace {

void DescribeType(Engine::Fields& pFields, Config::ModelType& pType) {
    pFields("modelType", pType);
}

/// What a map has, or something new.
template <class T>
T Find(const std::map<std::string, T>& pMap, const std::string& pKey) {
    const auto found = pMap.find(pKey);
    return found == pMap.end() ? T() : found->second;
}

}  // namespace

// ---- What it consists of

std::string Config::PathConfigEntry::FullPath() const {
    static const std::regex sAssets("^/?Assets/?", std::regex::icase);
    return path.empty() ? "" : (Engine::Folders::Get().Data / std::regex_replace(path, sAssets, "")).string();
}

void Config::FileSrcPathConfigEntry::Describe(Engine::Fields& pFields) {
    PathConfigEntry::Describe(pFields);
    DescribeType(pFields, modelType);
}

void Config::FileNameInfoItem::Describe(Engine::Fields& pFields) {
    DescribeType(pFields, modelType);
    LIST_FIELDS(infoCount, infoTemplate);
}

void Config::CharacterSpecialNodeConfigItem::SetPathInfo(BodyPart pPart) {
    pathInfo.clear();
    for (const std::string& path : Orvale::Enum::BodyPartNodePathList(pPart)) {
        pathInfo += path + "\n";
    }
}

void Config::CharacterSpecialNodeConfigItem::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(nodeName, pathInfo, nodeParentBodyPart);
}

// ---- Look-ups

std::string Config::FormulaItemPrefix() const {
    return formulaItemPrefix.empty() || formulaItemPrefix.ends_with('_') ? formulaItemPrefix : formulaItemPrefix + "_";
}

Config::FileNameInfoItem Config::GetTargetFileNameInfo(const std::vector<FileNameInfoItem>& pRules, ModelType pType) {
    const auto rule = std::ranges::find(pRules, pType, &FileNameInfoItem::modelType);
    return rule == pRules.end() ? FileNameInfoItem{.modelType = pType} : *rule;
}

Config::ModelType Config::GetModelTypeByKeyword(const std::string& pKeyword) const {
    return Engine::ParseEnum<ModelType>(Find(modelTypeKeyStrConfig, pKeyword)).value_or(ModelType::Other);
}

std::string Config::GetFileSrcPath(FileType pFile, ModelType pModel) const {
    const auto& folders = pFile == FileType::Model      ? modelFileLoadPathList
                          : pFile == FileType::Material ? matFileLoadPathList
                                                        : texFileLoadPathList;
    const auto folder = std::ranges::find(folders, pModel, &FileSrcPathConfigEntry::modelType);
    return folder == folders.end() ? "" : folder->path;
}

std::string Config::GetFormulaItemType(FormulaItemType pType) const {
    return Find(formulaItemTypeConfig, NameOf(pType));
}

std::string Config::GetFormulaItemTypeByValueStr(const std::string& pValue) const {
    const auto kind =
        std::ranges::find_if(formulaItemTypeConfig, [&](const auto& pKind) { return pKind.second == pValue; });
    return kind == formulaItemTypeConfig.end() ? "" : kind->first;
}

std::vector<Config::ComponentRequirement> Config::GetRequiredComponents(FormulaItemType pType) const {
    return Find(formulaItemComponentConfig, NameOf(pType));
}

Config::TransformProperty Config::GetTransformProperty(FormulaItemType pType) const {
    return Find(formulaItemPositionConfig, NameOf(pType));
}

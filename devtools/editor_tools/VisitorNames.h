#pragma once

#include "engine/core/NamedEnum.h"

#include <array>
#include <map>
#include <string>
#include <vector>

/// How the files of the home world's visitors are called, and what their names tell: the words that all tools for
/// visitors share.
namespace Orvale::Enum {

enum class ModelType { Body, Head, Tool, Item, Other, Special };
NAMED_ENUM(CharacterBodyPartType, 脚底, 肚子, 头, 左手, 右手, 左脚, 右脚, 胸口);
NAMED_ENUM(CharacterFormulaItemType, 堂食, 手持, 头戴, 气球);
enum class CharacterModelType { Common, Build, AnimMesh, FormulaItem, None };
/// 0 while it is not known.
NAMED_ENUM(CharacterTemplateType, 通用游客 = 1, 故事游客, 建筑游客 = 6);
enum class AssetObjectType { Fbx, Obj };
enum class AssetObjAnimationType { None, Legacy, Generic, Humanoid };

namespace AssetPrefixType {
inline constexpr const char *AnimMesh = "animesh", *Mesh = "mesh";
}
namespace VisitorAnimatorControllerPrefix {
inline constexpr const char *BuildVisitor = "animctrl_buildvisitor_", *CommonVisitor = "animctrl_characters_";
}

struct AboutVisitor {
    static inline const std::vector<std::string> EPartSubType = {"1"};
    static inline std::vector<std::string> EModelBodyType;  ///< all that have been met
    static constexpr const char* ShadowTemplateName = "template_characters_shadow 1";
    static constexpr const char *StoryVisitorTagPrefix = "storyCharacter", *BuildVisitorTagPrefix = "buildCharacter";
    static constexpr int CommonVisitorStartId = 1000, StoryVisitorStartId = 2000, BuildVisitorStartId = 6000;

    static void AddType2EModelBodyType(const std::string& pType);
};

/// "template_buildCharacter_cook_3_6001": a visitor of a building, the third, for building visitor 6001.
struct VisitorTemplateNameInfo {
    CharacterTemplateType VisitorType{};
    int Index = -1, TarBuildVisitorId = -1;
    int InfoLength = 0;  ///< parts between "_"
    bool ExistTarBuildVisitorId = false;

    explicit VisitorTemplateNameInfo(const std::string& pName);
    void SetVisitorType(std::string_view pType);
};

namespace ModelTypeHelper {
/// The type for the second part of a model's file name, such as "head"; capitals do not matter.
ModelType GetModelTypeByKeyStr(std::string pKey);
}  // namespace ModelTypeHelper

/// The paths at which a rig may have this part of the body; the first that exists counts.
const std::vector<std::string>& BodyPartNodePathList(CharacterBodyPartType pPart);

}  // namespace Orvale::Enum

#include "devtools/editor_tools/VisitorModels.h"

#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Orvale::Struct {

// ---- Files

void FileLoad::QsAssetObject::InitTypeWithFilePath() {
    const std::string extension = Engine::Lower(std::filesystem::path(filePath).extension().string());
    objectType = extension == ".fbx"   ? Enum::AssetObjectType::Fbx
                 : extension == ".obj" ? Enum::AssetObjectType::Obj
                                       : objectType;
}

void FileLoad::QsAssetObject::InitData(std::span<const Loaded> pLoaded) {
    const bool isAnimated = objectType == Enum::AssetObjectType::Fbx;
    for (const Loaded& loaded : pLoaded) {
        if (const auto* object = std::get_if<Engine::SceneObject*>(&loaded)) {
            fileGo = (*object)->Parent() ? fileGo : Engine::Handle<Engine::SceneObject>(*object);
        } else if (const auto* mesh = std::get_if<std::shared_ptr<Engine::Mesh>>(&loaded)) {
            mainMesh = mainMesh ? mainMesh : *mesh;
        } else if (!isAnimated) {
            continue;
        } else if (const auto* clip = std::get_if<AnimationClip>(&loaded)) {
            animList.push_back(*clip);
        } else if (const auto* avatar = std::get_if<Avatar>(&loaded)) {
            mainAvatar = mainAvatar ? mainAvatar : *avatar;
        } else if (const auto* animator = std::get_if<Engine::Animator*>(&loaded)) {
            _animator = _animator ? _animator : *animator;
        }
    }
}

void FileLoad::QsAssetObject::InitAnimationType() {
    using enum Enum::AssetObjAnimationType;
    if (!animList.empty()) {
        animType = animList[0].IsHumanMotion ? Humanoid : animList[0].IsLegacy ? Legacy : Generic;
    } else {
        animType = !_animator ? None : mainAvatar && mainAvatar->IsHuman ? Humanoid : Generic;
    }
}

// ---- Models

EditorShared::CharacterObjectItem::CharacterObjectItem(std::shared_ptr<const FileLoad::QsAssetObject> pFile,
                                                       const VisitorCreateToolConfigSO& pConfig)
    : data(std::move(pFile)) {
    if (data->fileName == Enum::AboutVisitor::ShadowTemplateName) {
        modelBodyType = modelName = "shadow";
        return;
    }
    const std::vector<std::string> parts = Engine::Split(data->fileName, '_');
    if (parts.size() < 2) {
        Refuse("信息数据少于2个元素", true);
        return;
    }
    const std::string& keyword = parts[1];
    modelType = pConfig.GetModelTypeByKeyword(keyword);
    const auto rule = VisitorCreateToolConfigSO::GetTargetFileNameInfo(pConfig.modelFileNameInfoConfig, modelType);
    const auto count = static_cast<int>(parts.size());
    if (count < std::max(rule.infoCount, 4)) {
        Refuse("信息数据数量不符合规范 " + rule.infoTemplate, false);
        return;
    }
    thirdInfo = modelBodyType = parts[2];
    fourthInfo = modelName = parts[3];
    fifthInfo = rule.infoCount > 4 ? parts[4] : "";
    using enum Enum::CharacterModelType;
    belongCharacterModelType = parts[0] == Enum::AssetPrefixType::AnimMesh ? AnimMesh
                               : keyword == "characters"                   ? Common
                               : keyword == "buildvisitor"                 ? Build
                               : keyword == "item"                         ? FormulaItem
                                                                           : None;
    Enum::AboutVisitor::AddType2EModelBodyType(modelBodyType);
    hasAnim = !data->animList.empty();
}

void EditorShared::CharacterObjectItem::Refuse(const std::string& pWhy, bool pIsError) {
    createSuccessTag = false;
    const std::string text = "文件名格式错误：" + data->fileName + "\n" + pWhy;
    pIsError ? Engine::Log::Error(text) : Engine::Log::Warning(text);
}

}  // namespace Orvale::Struct

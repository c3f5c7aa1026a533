#pragma once

#include "devtools/editor_tools/VisitorCreateToolConfig.h"
#include "engine/render/Mesh.h"

#include <span>
#include <variant>

namespace Engine {
class Animator;
}

/// Files of models as the tools for visitors load them, and what they make of them.
namespace Orvale::Struct {
namespace FileLoad {

/// What a model's file holds.
struct QsAssetObject {
    struct AnimationClip {
        std::string Name;
        bool IsHumanMotion = false, IsLegacy = false;
    };
    /// Tells how a rig moves.
    struct Avatar {
        std::string Name;
        bool IsHuman = false;
    };
    using Loaded = std::variant<std::monostate, Engine::SceneObject*, std::shared_ptr<Engine::Mesh>, AnimationClip,
                                Avatar, Engine::Animator*>;

    std::string fileName, filePath;
    Enum::AssetObjectType objectType{};
    Engine::Handle<Engine::SceneObject> fileGo;  ///< the last of those without a parent
    std::shared_ptr<Engine::Mesh> mainMesh;
    std::vector<AnimationClip> animList;
    std::optional<Avatar> mainAvatar;
    Enum::AssetObjAnimationType animType{};

    void InitTypeWithFilePath();
    /// Takes the first of each kind; of an .obj file only objects and meshes.
    void InitData(std::span<const Loaded> pLoaded);
    void InitAnimationType();

private:
    Engine::Animator* _animator = nullptr;
};

}  // namespace FileLoad

namespace EditorShared {

/// A visitor's model, and what its file is called: "animesh_characters_BODY_NAME_MORE".
struct CharacterObjectItem {
    Enum::CharacterModelType belongCharacterModelType = Enum::CharacterModelType::None;
    Enum::ModelType modelType = Enum::ModelType::Other;
    std::string modelBodyType, modelName;
    std::string thirdInfo, fourthInfo, fifthInfo;
    bool hasAnim = false;
    bool createSuccessTag = true;  ///< its name follows the rules; else the log tells why not
    std::shared_ptr<const FileLoad::QsAssetObject> data;

    CharacterObjectItem(std::shared_ptr<const FileLoad::QsAssetObject> pFile, const VisitorCreateToolConfigSO& pConfig);

private:
    void Refuse(const std::string& pWhy, bool pIsError);
};

struct CharacterMatItem {
    Enum::ModelType modelType{};
    std::string tarBodyType, name, tag;
    std::shared_ptr<Engine::Material> srcMat;
    bool isMountItems = false;  ///< for what is worn
    std::string thirdInfo, fourthInfo, fifthInfo;
};

/// A model that stands in a visitor now.
struct CharacterInstanceObjectItem {
    std::shared_ptr<const CharacterObjectItem> srcObj;
    std::shared_ptr<const CharacterMatItem> srcMat;
    Engine::Handle<Engine::SceneObject> modelNodeGo;
    Engine::Handle<Engine::Renderer> matRender;
    bool isShadow = false;
};

}  // namespace EditorShared
}  // namespace Orvale::Struct

#pragma once

#include "devtools/editor_tools/VisitorModels.h"
#include "engine/render/Camera.h"
#include "framework/scene/DeveloperTool.h"

namespace Tolvar {

/// Looks at a visitor's model, and at one that it carries, from all sides and with other materials. Each has a camera
/// of its own.
class QsVisitorManager : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    using InstanceItem = Orvale::Struct::EditorShared::CharacterInstanceObjectItem;
    using MatItem = Orvale::Struct::EditorShared::CharacterMatItem;
    /// A model's type, body type and name.
    using ModelKey = std::tuple<Orvale::Enum::ModelType, std::string, std::string>;
    using BodyPart = Orvale::Enum::CharacterBodyPartType;

    struct Preview {
        Engine::Handle<Engine::SceneObject> Node;              ///< is turned
        Engine::Handle<Engine::SceneObject> MakeTemplateNode;  ///< of which a template can be made
        Engine::Handle<Engine::SceneObject> Instance;          ///< the model; empty for none
        Engine::Handle<Engine::Renderer> MeshRender;
        Engine::Handle<Engine::Camera> Camera;  ///< draws into a texture

        void HorizontalRotate(int pAngle) const { Rotate(1, pAngle); }
        void VerticalRotate(int pAngle) const { Rotate(0, pAngle); }
        std::shared_ptr<Engine::Texture> GetRenderTexture() const { return Camera ? Camera->Target : nullptr; }
        void Clear();
        FIELDS(Node, MakeTemplateNode, Instance, MeshRender, Camera)

    private:
        void Rotate(int pAxis, int pAngle) const;
    };
    Preview Visitor, Formula;

    /// Removes the visitor's model and turns its node back.
    void Init();
    /// Removes both models.
    void Clear();

    // ---- The parts that stand in the preview

    void ReSetPreviewNode();
    void AddInstanceItem2ModelMap(const InstanceItem& pItem) {
        _previewModelMap[KeyOf(*pItem.srcObj)].push_back(pItem);
    }
    /// Materials that were recorded for a model.
    static std::vector<MatItem> GetModelCanUseMatList(const Orvale::Struct::EditorShared::CharacterObjectItem& pModel,
                                                      const std::map<ModelKey, std::vector<MatItem>>& pRecorded);

    /// Finds the parts of the body in the visitor's model; the log tells which it lacks.
    void InitBodyPartNodeMap();
    const std::map<BodyPart, Engine::Handle<Engine::SceneObject>>& GetCurBodyMap() const { return _bodyPartNodeMap; }

    std::vector<Operation> Operations() override;
    OVERRIDE_FIELDS(Visitor, Formula)

private:
    static ModelKey KeyOf(const Orvale::Struct::EditorShared::CharacterObjectItem& pModel) {
        return {pModel.modelType, pModel.modelBodyType, pModel.modelName};
    }

    Engine::Handle<Engine::SceneObject> previewObjRoot;
    std::map<ModelKey, std::vector<InstanceItem>> _previewModelMap;
    std::map<BodyPart, Engine::Handle<Engine::SceneObject>> _bodyPartNodeMap;
};

/// A place where visitors come by.
struct VisitorAIMgrView : Engine::Component {
    std::string curChooseID;
    int randomWeightLevel = 1, viewPointType = 1, endAction = 2, forward = 1;
    OVERRIDE_FIELDS(curChooseID, randomWeightLevel, viewPointType, endAction, forward)
};

/// Puts such places into the home world, as capsules that can be moved, and gives each building two of them.
class VisitorAIModel : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    /// A line each: "3#(1.5,0,-2)#17#1#1#2" are the direction, the place, the building, and the last three fields
    /// above. Fields may be left out at the end; a place may stand alone.
    std::string PosList;

    void InitVisitorNodes();
    void GenerateVisitorNodes(int pCount, bool pAnywhere);
    void ClearAllVisitorNodes();
    /// The first two places to the first building, and so on.
    void SetInteractionNodes() const;
    /// The object with the ways; null, with a line in the log, where there is none.
    static Engine::SceneObject* InitPathGraphPath();

    std::vector<Operation> Operations() override;
    OVERRIDE_FIELDS(PosList)

private:
    VisitorAIMgrView& AddNode(const std::string& pName, const glm::vec3& pPlace);
};

}  // namespace Tolvar

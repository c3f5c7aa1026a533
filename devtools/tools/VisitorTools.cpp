/*
 * Gives the tools for visitors their operations. QsVisitorManager keeps two previews that can be
 * turned, and finds the nodes of a visitor's body parts by lists of possible paths. VisitorAIModel
 * makes nodes as children of its own object, from a written list or by number, and copies their
 * places to the interaction points of the buildings in the scene. For that, nodes must exist
 * first, since SetInteractionNodes hands them out in the order of the children.
 */
#include "devtools/tools/VisitorTools.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Random.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "framework/util/Format.h"

using Engine::Log;
using Engine::ReadNumber;
using Engine::SceneObject;
using ZelFramework::Format;

namespace Tolvar {

// ---- QsVisitorManager

void QsVisitorManager::Preview::Rotate(int pAxis, int pAngle) const {
    // Sets the angle instead of adding to it, so 90 given twice still means 90. The other two axes
    // keep theirs.
    if (Node) {
        glm::vec3 angles = Node->LocalAngles();
        angles[pAxis] = static_cast<float>(pAngle);
        Node->SetLocalAngles(angles);
    }
}

void QsVisitorManager::Preview::Clear() {
    if (Instance) {
        Instance->Destroy();
    }
    // Forgetting the instance makes a second Clear harmless to it and lets InitBodyPartNodeMap see
    // that there is no visitor.
    Instance = nullptr;
    MeshRender = nullptr;
}

void QsVisitorManager::Init() {
    Visitor.Clear();
    if (Visitor.Node) {
        Visitor.Node->SetLocalAngles(glm::vec3(0));
    }
}

void QsVisitorManager::Clear() {
    // The nodes in this map were found inside the visitor's instance, so they are dropped together
    // with it.
    _bodyPartNodeMap.clear();
    Visitor.Clear();
    Formula.Clear();
}

void QsVisitorManager::ReSetPreviewNode() {
    if (previewObjRoot) {
        previewObjRoot->Destroy();
        // The recorded models go with the old root, so the map starts empty under the new one.
        _previewModelMap.clear();
    }
    previewObjRoot = SceneObject::Create("PreviewObjRoot", &Owner());
    previewObjRoot->SetActive(false);
}

std::vector<QsVisitorManager::MatItem> QsVisitorManager::GetModelCanUseMatList(
    const Orvale::Struct::EditorShared::CharacterObjectItem& pModel,
    const std::map<ModelKey, std::vector<MatItem>>& pRecorded) {
    // A model without a record gives an empty list, not an error.
    const auto found = pRecorded.find(KeyOf(pModel));
    return found == pRecorded.end() ? std::vector<MatItem>() : found->second;
}

void QsVisitorManager::InitBodyPartNodeMap() {
    if (!Visitor.Instance) {
        return;
    }
    _bodyPartNodeMap.clear();
    std::string missing;
    Engine::VisitEnumerators<BodyPart>([&](std::string_view pName, BodyPart pPart) {
        std::string tried;
        // The paths are alternatives in order of preference, and the first that exists is taken.
        // The return ends the search for this part alone; the visit then goes on to the next. A
        // part found nowhere has no entry in the map, and its tried paths join one common error.
        for (const std::string& path : Orvale::Enum::BodyPartNodePathList(pPart)) {
            if (SceneObject* node = Visitor.Instance->Find(path)) {
                _bodyPartNodeMap[pPart] = node;
                return;
            }
            tried += (tried.empty() ? "" : ", ") + path;
        }
        missing += Format("{0}<color=#FF0000>找不到节点 {1} 游戏体：{2}  路径：{3}</color>",
                          missing.empty() ? "" : "\n", pName, Visitor.Instance->Name, tried);
    });
    if (!missing.empty()) {
        Log::Error(missing);
    }
}

std::vector<ZelFramework::DeveloperTool::Operation> QsVisitorManager::Operations() {
    const auto turn = [](const Preview& pPreview, void (Preview::*pTurn)(int) const) {
        // The preview is held by reference, so a turn acts on the present node. The operations
        // must therefore not outlive this component.
        return [&pPreview, pTurn](const std::string& pAngle) { (pPreview.*pTurn)(Engine::RequireNumber<int>(pAngle)); };
    };
    return {{"ShowSelf", [this] { Owner().SetActive(true); }},
            {"HideSelf", [this] { Owner().SetActive(false); }},
            {"UpdateVisitorHorizontalRotate", turn(Visitor, &Preview::HorizontalRotate)},
            {"UpdateVisitorVerticalRotate", turn(Visitor, &Preview::VerticalRotate)},
            {"UpdateFormulaHorizontalRotate", turn(Formula, &Preview::HorizontalRotate)},
            {"UpdateFormulaVerticalRotate", turn(Formula, &Preview::VerticalRotate)},
            {"InitBodyPartNodeMap", [this] { InitBodyPartNodeMap(); }},
            {"Clear", [this] { Clear(); }}};
}

// ---- VisitorAIModel

namespace {

/// In a scene of the tools' own, or in the home world.
SceneObject* FindInLand(const char* pName) {
    SceneObject* found = Engine::Scene::Find(std::string("[BuildSceneRoot]/") + pName);
    return found ? found : Engine::Scene::Find(std::string("Root/") + pName);
}

glm::vec3 ReadPlace(const std::string& pText) {
    glm::vec3 place(0);
    const std::vector<std::string> numbers = Engine::Split(pText, ',');
    // Missing or unreadable numbers count as 0, and those after the third are ignored: "1, x, 3,
    // 9" gives (1, 0, 3).
    for (size_t i = 0; i < std::min<size_t>(numbers.size(), 3); ++i) {
        place[static_cast<glm::length_t>(i)] = ReadNumber<float>(Engine::Trimmed(numbers[i])).value_or(0);
    }
    return place;
}

}  // namespace

VisitorAIMgrView& VisitorAIModel::AddNode(const std::string& pName, const glm::vec3& pPlace) {
    SceneObject* node = Engine::Templates::Instantiate("templates/tools/parts/VisitorNode.json", &Owner());
    node->Name = pName;
    node->SetPosition(pPlace);
    // The template must carry a VisitorAIMgrView on its top object, because the result is
    // dereferenced unchecked.
    return *node->Get<VisitorAIMgrView>();
}

void VisitorAIModel::InitVisitorNodes() {
    Log::Info("初始化游客节点");
    // The loop reads the list of children anew each time, so a child has to leave it at once;
    // hence DestroyNow and not Destroy.
    while (!Owner().Children().empty()) {
        Owner().Children().front()->DestroyNow();
    }
    for (const std::string& text : Engine::Split(PosList, '\n')) {
        const std::string line(Engine::Trimmed(text));
        if (line.empty()) {
            continue;
        }
        Log::Info(line);
        std::vector<std::string> fields = Engine::Split(line, '#');
        // Fields are parted by "#". "1#(2,0,3)#5" gives a node named 1 at (2, 0, 3) with forward 1
        // and curChooseID "5", and the usual values for the rest. A line without "#" is a bare
        // place: "4,0,7" is read as "2#(4,0,7)".
        fields = fields.size() == 1 ? std::vector<std::string>{"2", "(" + line + ")"} : fields;
        const auto number = [&](size_t pField, int pUsual) {
            // A field that is absent takes the usual value, while one that is there but is no
            // whole number takes 0.
            return pField < fields.size() ? ReadNumber<int>(fields[pField]).value_or(0) : pUsual;
        };
        // Cuts off the first and last character, meant for the brackets, without looking at them.
        // A text too short for that gives the place (0, 0, 0).
        const std::string place = fields[1].size() < 2 ? "" : fields[1].substr(1, fields[1].size() - 2);
        VisitorAIMgrView& node = AddNode(fields[0], ReadPlace(place));
        node.forward = number(0, 1);
        node.curChooseID = fields.size() > 2 ? fields[2] : "0";
        node.randomWeightLevel = number(3, 1);
        node.viewPointType = number(4, 1);
        node.endAction = number(5, 2);
    }
}

void VisitorAIModel::GenerateVisitorNodes(int pCount, bool pAnywhere) {
    const SceneObject* buildings = FindInLand("BuildingRoot");
    const bool hasBuilding = buildings && !buildings->Children().empty();
    Log::Info(Format(pAnywhere ? "随机生成{0}个游客节点" : "生成{0}个游客节点", pCount));
    for (int i = 0; i < pCount; ++i) {
        // Without pAnywhere all nodes stand at the origin. Nodes already there are kept, so names
        // such as Visitor0 can occur twice after a second run.
        const auto draw = [=] { return pAnywhere ? static_cast<float>(Engine::Random::Range(-10, 10)) : 0.0f; };
        const float x = draw(), z = draw();
        AddNode("Visitor" + std::to_string(i), {x, 0, z}).curChooseID =
            hasBuilding ? buildings->Children()[0]->Name : "";
    }
}

void VisitorAIModel::ClearAllVisitorNodes() {
    for (SceneObject* node : Owner().Children()) {
        node->Destroy();
    }
}

void VisitorAIModel::SetInteractionNodes() const {
    const SceneObject* buildings = FindInLand("BuildingRoot");
    const auto nodes = Owner().Children();
    size_t next = 0;
    for (const SceneObject* building : buildings ? buildings->Children() : std::span<SceneObject* const>()) {
        // Each building takes two nodes. With five nodes, two buildings use four; at the third,
        // next is 4 and 5 >= 5 ends the work, reporting 2 done and 1 left. This comes before the
        // look at the building itself, so a building that would be skipped ends it too.
        if (next + 1 >= nodes.size()) {
            return Log::Warning(Format("节点数量不足：已处理 {0} 个建筑，剩余 {1} 个节点，需要更多节点才能继续。",
                                       next / 2, nodes.size() - next));
        }
        const SceneObject* root = building->Find("InteractionRoot");
        if (!root || root->Children().size() < 2) {
            Log::Warning("[" + building->Name + "] " +
                         (root ? "InteractionRoot 下子节点不足2个，跳过。" : "未找到 InteractionRoot，跳过。"));
            // A skipped building uses up no nodes; the next one gets the pair.
            continue;
        }
        for (SceneObject* place : root->Children().first(2)) {
            // The nodes' places are in the world, but the point is set relative to its parent, so
            // root converts them.
            place->SetLocalPosition(root->ToLocal(nodes[next++]->Position()));
        }
    }
}

SceneObject* VisitorAIModel::InitPathGraphPath() {
    static Engine::Handle<SceneObject> sPathGraph;
    // The object is looked for again whenever the handle is empty, so a failed search is not
    // remembered. Callers get null then, after the error.
    if (!sPathGraph) {
        sPathGraph = FindInLand("A*");
    }
    if (!sPathGraph) {
        Log::Error("A*路径节点未找到");
    }
    return sPathGraph;
}

std::vector<ZelFramework::DeveloperTool::Operation> VisitorAIModel::Operations() {
    // The three generating operations differ just in number and spread. InitPathGraphPath drops
    // its result here; what remains is the stored handle or the logged error.
    return {{"InitVisitorNodes", [this] { InitVisitorNodes(); }},
            {"RandomGenerateVisitorNodes", [this] { GenerateVisitorNodes(100, true); }},
            {"GenerateOneVisitorNode", [this] { GenerateVisitorNodes(1, false); }},
            {"GenerateTenVisitorNode", [this] { GenerateVisitorNodes(10, false); }},
            {"ClearAllVisitorNodes", [this] { ClearAllVisitorNodes(); }},
            {"SetInteractionNodes", [this] { SetInteractionNodes(); }},
            {"InitPathGraphPath", [] { InitPathGraphPath(); }}};
}

}  // namespace Tolvar

#include "devtools/editor_tools/VisitorNames.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"

#include <algorithm>

namespace Orvale::Enum {

void AboutVisitor::AddType2EModelBodyType(const std::string& pType) {
    if (std::ranges::count(EModelBodyType, pType) == 0) {
        EModelBodyType.push_back(pType);
    }
}

VisitorTemplateNameInfo::VisitorTemplateNameInfo(const std::string& pName) {
    const std::vector<std::string> parts = Engine::Split(pName, '_');
    InfoLength = static_cast<int>(parts.size());
    if (parts.size() < 4) {
        return;
    }
    SetVisitorType(parts[1]);
    Index = Engine::ReadNumber<int>(parts[3]).value_or(-1);
    const auto building = parts.size() > 4 ? Engine::ReadNumber<int>(parts[4]) : std::nullopt;
    ExistTarBuildVisitorId = building.has_value();
    TarBuildVisitorId = building.value_or(-1);
}

void VisitorTemplateNameInfo::SetVisitorType(std::string_view pType) {
    VisitorType = pType == AboutVisitor::StoryVisitorTagPrefix   ? CharacterTemplateType::故事游客
                  : pType == AboutVisitor::BuildVisitorTagPrefix ? CharacterTemplateType::建筑游客
                                                                 : CharacterTemplateType::通用游客;
}

ModelType ModelTypeHelper::GetModelTypeByKeyStr(std::string pKey) {
    static const std::map<std::string, ModelType> sTypes = {
        {"characters", ModelType::Body}, {"buildvisitor", ModelType::Body}, {"buildvistor", ModelType::Body},
        {"head", ModelType::Head},       {"tool", ModelType::Tool},         {"item", ModelType::Item},
        {"special", ModelType::Special}};
    const auto type = sTypes.find(Engine::Lower(pKey));
    return type == sTypes.end() ? ModelType::Other : type->second;
}

const std::vector<std::string>& BodyPartNodePathList(CharacterBodyPartType pPart) {
    // Some rigs have a node for the way between the root and the hip; the figures of tools/art/world have the last one.
    const auto paths = [](const std::string& pBelowHip, const std::string& pOwn) {
        return std::vector{"root/root.x" + pBelowHip, "root/c_traj/root.x" + pBelowHip, pOwn};
    };
    static const std::array<std::vector<std::string>, 8> sPaths = {{
        {"root", "Root"},
        paths("", "Root/Body"),
        paths("/spine_01.x/spine_02.x/neck.x/head.x", "Root/Body/Head"),
        paths("/spine_01.x/spine_02.x/shoulder.l/arm_stretch.l/forearm_stretch.l/hand.l", "Root/Body/ArmL"),
        paths("/spine_01.x/spine_02.x/shoulder.r/arm_stretch.r/forearm_stretch.r/hand.r", "Root/Body/ArmR"),
        paths("/thigh_stretch.l/leg_stretch.l/foot.l", "Root/LegL"),
        paths("/thigh_stretch.r/leg_stretch.r/foot.r", "Root/LegR"),
        paths("/spine_01.x/spine_02.x", "Root/Body"),
    }};
    return sPaths.at(static_cast<size_t>(pPart));
}

}  // namespace Orvale::Enum

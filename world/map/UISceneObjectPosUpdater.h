#pragma once

#include "engine/scene/Templates.h"
#include "ui/widgets/LifeComponents.h"
#include "world/map/ViewRecords.h"

#include <vector>

namespace Tolvar::Visitor {
class EntityView;
}

namespace Tolvar::Build {

class Building3DView;
class BuildCameraView;

/// A part of the interface that floats over something in the home world: it goes along when the land is moved, and
/// grows and shrinks with the zoom. Scripts say over what with one of the Init functions.
class UISceneObjectPosUpdater : public Engine::Component {
public:
    enum class ESceneObjectPosUpdaterType { Building, VisitorBubble, ObstacleItem, AreaItem, BuildingIntroduce };
    ESceneObjectPosUpdaterType sceneObjectPosUpdaterType = {};

    using Nodes = std::vector<Engine::Handle<Engine::SceneObject>>;
    void Init_BuildingType(int pBuildingId);
    void Init_BuildingIntroduceType(int pBuildingId, const glm::vec3& pDescOffsetPos);
    void Init_VisitorBubbleType(int pVisitorId, Nodes pNeedUpdateScaleNode);
    void Init_ObstacleItemType(int pObstacleGid, Nodes pNeedUpdateScaleNode);
    void Init_AreaItemType(const glm::vec2& pAreaCellPoint, Nodes pNeedUpdateScaleNode);

    void UpdatePosition();
    int GetVisibleChildNodeCount() const { return visibleChildNodeCount; }
    /// The building's picture, as the main camera sees it.
    glm::vec3 GetSprite3DPosition() const;

    Nodes needUpdateScaleNode;  ///< that follow the zoom
    Engine::Handle<Engine::SceneObject> visitorEmotionNode, spendingBoxUINode;
    std::vector<Engine::Handle<UIStateListener>>
        visitorChildNodeStateListeners;  ///< a bubble without visible parts rests
    glm::vec3 commonPosOffset = glm::vec3(0);
    bool staysInParent = false;  ///< an AreaItem waits at the edge of its parent while the cell lies elsewhere
    // Fits the marker to screens that are lower than the design, or with isCanMagnify to higher ones, too.
    bool enableHeightFit = false, isCanMagnify = false;
    float designHeight = 1920, heightFitAdjust = 0, minHeightFitScale = 0.1f;

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    /// Whether the marker has one of these types; if not, an error goes to the log.
    bool Begin(std::initializer_list<ESceneObjectPosUpdaterType> pTypes, const char* pWanted = nullptr);
    void Update();
    void CountVisible();
    void UpdateScale();
    glm::vec3 OnScreen(const glm::vec3& pPoint) const;
    void OnZoom(float pScale);

    int mId = 0;  // of the building, visitor or obstacle
    glm::vec2 mAreaCellPoint = glm::vec2(0);
    glm::vec3 mDescOffset = glm::vec3(0);
    glm::vec3 mBaseScale = glm::vec3(1), mEmotionPlace = glm::vec3(0);
    float mZoomScale = 1;
    bool mIsSpendingBoxPlaced = false;
    int visibleChildNodeCount = 0;
    Engine::Handle<BuildCameraView> mCamera;
    int mZoomListener = 0, mDragListener = 0;
    std::vector<int> mStateListeners;
};

}  // namespace Tolvar::Build

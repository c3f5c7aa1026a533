#include "world/Bindings.h"

#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua/LuaValues.h"
#include "world/buildings/Building3DView.h"
#include "world/camera/BuildCameraView.h"
#include "world/characters/EntityView.h"
#include "world/fog/CloudFogView.h"
#include "world/map/BankConfig.h"
#include "world/map/BoatsConfig.h"
#include "world/map/BrickStack.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/MovePath.h"
#include "world/map/NumberUtil.h"
#include "world/map/UISceneObjectPosUpdater.h"
#include "world/map/WorldLandView.h"

using namespace Engine;

namespace Tolvar {
namespace {

using namespace Build;
using CallBack = std::function<void()>;

/// Scripts call the methods on the table itself: BuildMapMgr.OnCellePointTo3D(3, 4).
template <class Result, class... Args>
auto OfMap(Result (BuildMapMgr::*pMethod)(Args...) const) {
    return [pMethod](Args... pArgs) -> std::decay_t<Result> {
        return (BuildMapMgr::Instance().*pMethod)(std::forward<Args>(pArgs)...);
    };
}
template <class Result, class... Args>
auto OfMap(Result (BuildMapMgr::*pMethod)(Args...)) {
    return [pMethod](Args... pArgs) -> std::decay_t<Result> {
        return (BuildMapMgr::Instance().*pMethod)(std::forward<Args>(pArgs)...);
    };
}

void BindMap(Script& pScript) {
    pScript.Class<CellPoint>("CellPoint")
        .Constructor<int, int>()
        .Method("OnKey", &CellPoint::OnKey)
        .Method("OnSet", &CellPoint::OnSet)
        .Method("OnIndex", &CellPoint::OnIndex)
        .Method("OnCompare", &CellPoint::OnCompare)
        .Field("x", &CellPoint::x)
        .Field("y", &CellPoint::y);
    BindEnum<EBrushType>(pScript, "EBrushType");
    BindEnum<EBuildingType>(pScript, "EBuildingType");
    BindEnum<BuildState>(pScript, "BuildState");
    pScript.Function("NumberUtil.OnIntParse", &NumberUtil::OnIntParse);
    pScript.Function("NumberUtil.AddThousandthPlace", &NumberUtil::AddThousandthPlace);
    pScript.Function("NumberUtil.IsPureNumber", &NumberUtil::IsPureNumber);
    pScript.Function("NumberUtil.IsThousandthPlaceNumber", &NumberUtil::IsThousandthPlaceNumber);

    const auto add = [&](const char* pName, auto pFunction) {
        std::string name = "BuildMapMgr.";
        name += pName;
        pScript.Function(name, std::move(pFunction));
    };
    using Map = BuildMapMgr;
    add("OnInitConfig", OfMap(&Map::OnInitConfig));
    add("OnSetBuildCamera", OfMap(&Map::OnSetBuildCamera));
    add("OnResetPointZero", OfMap(&Map::OnResetPointZero));
    add("CellCount", OfMap(&Map::CellCount));
    add("CellHeight", OfMap(&Map::CellHeight));
    add("CellWidth", OfMap(&Map::CellWidth));
    add("PointZero", OfMap(&Map::PointZero));
    add("DirectionX", OfMap(&Map::DirectionX));
    add("DirectionY", OfMap(&Map::DirectionY));
    add("Camera", [] { return Map::Instance().Camera(); });
    add("BuildCameraView", [] { return Map::Instance().GetBuildCameraView(); });
    add("SinCameraAngle", OfMap(&Map::SinCameraAngle));
    using Origin = std::optional<glm::vec2>;  // zero point of another lattice than the land's
    const auto from = [](const Origin& pPointZero) { return pPointZero.value_or(Map::Instance().PointZero()); };
    add("OnCellePointTo3D", [from](int pX, int pY, const Origin& pPointZero) {
        return Map::Instance().OnCellePointTo3D({pX, pY}, from(pPointZero));
    });
    add("OnCellePointTo3D", [from](const CellPoint& pPoint, const Origin& pPointZero) {
        return Map::Instance().OnCellePointTo3D(pPoint, from(pPointZero));
    });
    add("OnSelfCellePointTo3D", OfMap(&Map::OnSelfCellePointTo3D));
    add("OnRevised3DPos", OfMap(&Map::OnRevised3DPos));
    for (const char* name : {"On3DToCellPoint", "RhomChange3DToPoint"}) {
        add(name, [from](const glm::vec3& pPoint, const Origin& pPointZero) {
            return Map::Instance().On3DToCellPoint(pPoint, from(pPointZero));
        });
    }
    add("On3DToCellPoint", [](float pX, float pY, float pZ) { return Map::Instance().On3DToCellPoint({pX, pY, pZ}); });
    add("On2DTo3D", OfMap(&Map::On2DTo3D));
    add("On3DTo2D", OfMap(&Map::On3DTo2D));
    add("OnScreenPointTo2D", [](const glm::vec2& pPoint) { return Map::Instance().OnScreenPointTo2D(pPoint); });
    add("OnScreenPointTo2D",
        [](float pSize, const glm::vec2& pPoint) { return Map::Instance().OnScreenPointTo2D(pSize, pPoint); });
    pScript.Class<Ray>("Ray").Field("origin", &Ray::Origin).Field("direction", &Ray::Direction);
    add("OnScreenPointToRay", OfMap(&Map::OnScreenPointToRay));
    add("OnScreenToWorldPoint", OfMap(&Map::OnScreenToWorldPoint));
    add("OnCellPointToMaskPixel", [](int pX, int pY, float pWorldWidth, float pWorldHeight, int pWidth, int pHeight) {
        return glm::vec2(
            Map::Instance().OnCellPointToMaskPixel({pX, pY}, {pWorldWidth, pWorldHeight}, {pWidth, pHeight}));
    });
    add("OnGetCenterPos", [](const std::vector<CellPoint>& pCells) { return Map::Instance().OnGetCenterPos(pCells); });
    add("On2DPixelTo3D", OfMap(&Map::On2DPixelTo3D));
    add("On3DToUI", OfMap(&Map::On3DToUI));
    add("OnCellePointToUI", OfMap(&Map::OnCellePointToUI));
    add("OnMousePosToUI", OfMap(&Map::OnMousePosToUI));
    add("OnPosToMainUIPoint", OfMap(&Map::OnPosToMainUIPoint));
    add("OnCellPointToMainUIPoint", OfMap(&Map::OnCellPointToMainUIPoint));
    add("OnMainUICentreTo3D", OfMap(&Map::OnMainUICentreTo3D));
    add("OnMainUICentreToCellPoint", OfMap(&Map::OnMainUICentreToCellPoint));
    add("OnGetBuildingCells", [](int pScope, const CellDic& pCells, const std::optional<CellDic>& pInteractionCells) {
        return Map::OnGetBuildingCells(pScope, pCells, pInteractionCells.value_or(CellDic()));
    });
    add("OnGetLandCells", &Map::OnGetLandCells);
    add("OnGetLandCellDic", &Map::OnGetLandCellDic);
    add("OnGetCellDicByCells", &Map::OnGetCellDicByCells);
    add("OnSetPathCells", OfMap(&Map::OnSetPathCells));
    add("AsyncRefreshNodes", OfMap(&Map::AsyncRefreshNodes));
    add("OnBuildRewardAction",
        [](SceneObject& pCard, const glm::vec3& pControlPoint, const glm::vec3& pEndPoint, float pDuration,
           const Curve& pMoveCurve, float pScale, const Curve& pScaleXCurve, float pRotate, const Curve& pRotateCurve,
           float pAlpha, const Curve& pAlphaCurve, CallBack pCallBack) {
            Map::OnBuildRewardAction(pCard,
                                     {pControlPoint, pEndPoint, pDuration, pMoveCurve, pScale, pScaleXCurve, pRotate,
                                      pRotateCurve, pAlpha, pAlphaCurve},
                                     std::move(pCallBack));
        });
    add("ClearBuilding3DViewRecord", OfMap(&Map::ClearBuilding3DViewRecord));
    add("CheckUICanBeTouched", OfMap(&Map::CheckUICanBeTouched));
    add("OnGetBuilding3DViewById", [](int pId) { return Map::Instance().mBuilding3DViewIdDic.Find(pId); });
    add("OnGetObstacleGid3DViewById", [](int pId) { return Map::Instance().mObstacleGid3DViewDic.Find(pId); });
    add("OnGetEntityViewById", [](int pId) { return Map::Instance().mEntityViewIdDic.Find(pId); });
    add("GetEntityViewRecordCount", [] { return Map::Instance().mEntityViewIdDic.Count(); });
    add("OnGetBuilding3DViewByMeshColliderTransform", [](const SceneObject* pCollider) {
        return pCollider ? Map::Instance().mBuilding3DViewDic.Find(pCollider->InstanceId()) : nullptr;
    });
    add("Building3DView", [] { return Map::Instance().mBuilding3DView.Get(); });
    add("CloudFogView", [] { return Map::Instance().mCloudFogView.Get(); });
    add("PlayerRoot", [] { return Map::Instance().mPlayerRoot.Get(); });
    pScript.Class<MovePath>("MovePath").Method("Length", &MovePath::Length).Method("At", &MovePath::At);
    add("OnGetMovePath",
        [](const std::vector<glm::vec3>& pPoints, bool pSmooth) { return Map::OnGetMovePath(pPoints, pSmooth); });
    add("CatmullRomInterpolate", &Map::CatmullRomInterpolate);
    add("GenerateCatmullRomCurve", [](const std::vector<glm::vec3>& pPoints, int pSegmentCount) {
        return Map::GenerateCatmullRomCurve(pPoints, pSegmentCount);
    });
    using Editor = Map::EditorSettings;
    pScript.Class<Editor>("BuildMapMgr.EditorSettings")
        .Field("ShowBuilding", &Editor::ShowBuilding)
        .Field("ShowTerrain", &Editor::ShowTerrain)
        .Field("ShowBuildingCell", &Editor::ShowBuildingCell)
        .Field("IsBuildingBrushCell", &Editor::IsBuildingBrushCell)
        .Field("IsWorldBrushCell", &Editor::IsWorldBrushCell)
        .Field("IsEditorPlayer", &Editor::IsEditorPlayer)
        .Field("IsBuildingID", &Editor::IsBuildingID)
        .Field("BrushScope", &Editor::BrushScope);
    add("Editor", [] { return &Map::Instance().Editor; });
    add("SetCameraMoveAndZoomEnable", [](bool pOn) { Map::Instance().mCameraMoveAndZoomEnable = pOn; });
    add("OnSetDragMoveEnable", [](bool pOn) { Map::Instance().mBuildDragMoveEnable = pOn; });
    add("OnSetCameraDragMoveEnable", [](bool pOn) { Map::Instance().mCameraDragMoveEnable = pOn; });
    add("OnSetSceneClickEnable", [](bool pOn) { Map::Instance().mSceneClickEnable = pOn; });
    add("OnSetIsCameraPos", [](bool pOn) { Map::Instance().mIsSetCameraPos = pOn; });
    add("CameraMoveAndZoomEnable", [] { return Map::Instance().mCameraMoveAndZoomEnable; });
    add("BuildDragMoveEnable", [] { return Map::Instance().mBuildDragMoveEnable; });
    add("CameraDragMoveEnable", [] { return Map::Instance().mCameraDragMoveEnable; });
    add("SceneClickEnable", [] { return Map::Instance().mSceneClickEnable; });
    add("OnGetIsCameraPos", [] { return Map::Instance().mIsSetCameraPos; });
}

void BindPiles(Script& pScript) {
    pScript.Class<BrickStack, Component>("BrickStack")
        .Method("OnUpdateStack", &BrickStack::OnUpdateStack)
        .Method("OnSmoothUpdateStack", &BrickStack::OnSmoothUpdateStack)
        .Method("OnAddStack", &BrickStack::OnAddStack)
        .Method("OnResetStack", &BrickStack::OnResetStack)
        .Method("OnGetCurrentBrickCount", &BrickStack::OnGetCurrentBrickCount)
        .Method("OnGetBrickCount", &BrickStack::OnGetBrickCount)
        .Method("OnTop", &BrickStack::OnTop)
        .Method("UpdateGridSize", &BrickStack::UpdateGridSize)
        .Property("TransNode", &BrickStack::TransNode)
        .Property("TopNode", &BrickStack::TopNode)
        .Fields();
}

void BindMarkers(Script& pScript) {
    using Marker = UISceneObjectPosUpdater;
    const auto nodes = [](const std::vector<SceneObject*>& pNodes) {
        return Marker::Nodes(pNodes.begin(), pNodes.end());
    };
    using List = const std::vector<SceneObject*>&;
    pScript.Class<Marker, Component>("UISceneObjectPosUpdater")
        .Method("Init_BuildingType",
                [](Marker& pMarker, int pId, std::optional<bool>) { pMarker.Init_BuildingType(pId); })
        .Method("Init_BuildingIntroduceType", &Marker::Init_BuildingIntroduceType)
        .Method("Init_VisitorBubbleType",
                [nodes](Marker& pMarker, int pId, List pNodes) { pMarker.Init_VisitorBubbleType(pId, nodes(pNodes)); })
        .Method("Init_ObstacleItemType",
                [nodes](Marker& pMarker, int pId, List pNodes) { pMarker.Init_ObstacleItemType(pId, nodes(pNodes)); })
        .Method("Init_AreaItemType", [nodes](Marker& pMarker, const glm::vec2& pCell,
                                             List pNodes) { pMarker.Init_AreaItemType(pCell, nodes(pNodes)); })
        .Method("UpdatePosition", &Marker::UpdatePosition)
        .Method("GetVisibleChildNodeCount", &Marker::GetVisibleChildNodeCount)
        .Method("GetSprite3DPosition", &Marker::GetSprite3DPosition)
        .Fields();
}

void BindIslands(Script& pScript) {
    using View = Wrold::WorldLandView;
    pScript.Class<View, Component>("WorldLandView")
        .Method("OnLoadSprite", &View::OnLoadSprite)
        .Method("OnSetCellPoint", &View::OnSetCellPoint)
        .Method("OnGetCellPoint", &View::OnGetCellPoint)
        .Method("OnSetScale", &View::OnSetScale)
        .Method("OnSetTextureAxis", [](View& pView, const std::string& pPoint) { pView.OnSetTextureAxis(pPoint); })
        .Method("OnSetTextureAxis", [](View& pView, const glm::vec3& pPoint) { pView.OnSetTextureAxis(pPoint); })
        .Method("OnGetTextureAxis", &View::OnGetTextureAxis)
        .Method("OnLoadEffect", &View::OnLoadEffect)
        .Fields();
}

void BindSettings(Script& pScript) {
    pScript.Function("BankConfig.GetAudioPath", &BankConfig::GetAudioPath);
    pScript.Function("BoatsConfig.OnGetRouteCurveByInt", &BoatsConfig::OnGetRouteCurve);
}

}  // namespace

void RegisterMap() {
    RegisterComponent<BrickStack>("BrickStack");
    RegisterComponent<UISceneObjectPosUpdater>("UISceneObjectPosUpdater");
    RegisterComponent<Wrold::WorldLandView>("WorldLandView");
    for (const auto bind : {&BindMap, &BindPiles, &BindMarkers, &BindIslands, &BindSettings}) {
        LuaMgr::Offer(bind);
    }
}

}  // namespace Tolvar

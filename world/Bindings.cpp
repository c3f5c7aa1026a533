#include "world/Bindings.h"

#include "audio/FMODEmitterExpend.h"
#include "engine/ui/Pointer.h"
#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua/LuaValues.h"
#include "ui/events/NonModelClickCheckHandler.h"
#include "world/animator_override/AnimatorOverride.h"
#include "world/buildings/BuildPartView.h"
#include "world/buildings/BuildSceneView.h"
#include "world/buildings/Building3DView.h"
#include "world/buildings/BuildingView.h"
#include "world/buildings/FocusFieldController.h"
#include "world/buildings/LightSystemSetting.h"
#include "world/camera/BuildCameraView.h"
#include "world/camera/GCMgr.h"
#include "world/camera/RenderScale.h"
#include "world/camera/SceneComponents.h"
#include "world/characters/CharacterAnimators.h"
#include "world/characters/CharacterController.h"
#include "world/characters/EntityBase.h"
#include "world/characters/EntityView.h"
#include "world/characters/OtherView.h"
#include "world/characters/QueryTest.h"
#include "world/fog/CloudFogView.h"
#include "world/gpu_animation/GPUAnimationManager.h"
#include "world/map/BankConfig.h"
#include "world/map/BoatsConfig.h"
#include "world/map/BrickStack.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/NumberUtil.h"
#include "world/map/TextAnimation.h"
#include "world/map/TextAroundImage.h"
#include "world/map/UISceneObjectPosUpdater.h"
#include "world/map/WorldLandView.h"
#include "world/mesh_combine/CharacterBakerTools.h"
#include "world/mesh_combine/CharacterMeshBakeController.h"
#include "world/texture_array/TextureArrayAtlas.h"

using namespace Engine;

namespace Tolvar {
namespace {

using namespace Build;
using Visitor::EntityView;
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
        pScript.Function(std::string("BuildMapMgr.") + pName, std::move(pFunction));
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
            Map::OnBuildRewardAction(pCard, {pControlPoint, pEndPoint, pDuration, pMoveCurve, pScale, pScaleXCurve, pRotate,
                                             pRotateCurve, pAlpha, pAlphaCurve},
                                     std::move(pCallBack));
        });
    add("ClearBuilding3DViewRecord", OfMap(&Map::ClearBuilding3DViewRecord));
    add("CheckUICanBeTouched", OfMap(&Map::CheckUICanBeTouched));
    add("OnGetBuilding3DViewById", [](int pId) { return Map::Instance().mBuilding3DViewIdDic.Find(pId); });
    add("OnGetObstacleGid3DViewById", [](int pId) { return Map::Instance().mObstacleGid3DViewDic.Find(pId); });
    add("OnGetEntityViewById", [](int pId) { return Map::Instance().mEntityViewIdDic.Find(pId); });
    add("GetEntityViewRecordCount", [] { return Map::Instance().mEntityViewIdDic.Count(); });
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
    add("OnGetIsCameraPos", [] { return Map::Instance().mIsSetCameraPos; });
}

/// Gives scripts the nodes of a template as a new list; those that are gone are missing there.
template <class T>
auto Listed(std::vector<Handle<SceneObject>> T::*pNodes) {
    return [pNodes](T& pOwner) { return std::vector<SceneObject*>((pOwner.*pNodes).begin(), (pOwner.*pNodes).end()); };
}

void BindBuildings(Script& pScript) {
    using View = Building3DView;
    pScript.Class<View, Component>("Building3DView")
        .Method("OnSetCellConfig", &View::OnSetCellConfig)
        .Method("OnOverturn", &View::OnOverturn)
        .Method("OnSetPos", &View::OnSetPos)
        .Method("OnUpdatePos", &View::OnUpdatePos)
        .Method("OnGetPos", [](View& pView) { return pView.Owner().Position(); })
        .Method("OnGetCellOffset", &View::OnGetCellOffset)
        .Method("GetCellPoint", [](View& pView) { return CellPoint(pView.GetCellPoint()); })
        .Method("GetWorldCells", [](View& pView) { return std::vector(pView.GetWorldCells()); })
        .Method("DragMove", &View::DragMove)
        .Method("ChangePosByClickDirection", &View::ChangePosByClickDirection)
        .Method("OnSetDrag", &View::OnSetDrag)
        .Method("OnCellShow", &View::OnCellShow)
        .Method("OnSetDirection", &View::OnSetDirection)
        .Method("OnCanBuild", [](View& pView, const std::vector<int>& pCan,
                                 const std::vector<int>& pCannot) { pView.OnCanBuild(pCan, pCannot); })
        .Method("OnShowTips", &View::OnShowTips)
        .Method("CancelBuildStateByCameraMove", &View::CancelBuildStateByCameraMove)
        .Method("OnSetBuildType", [](View& pView, EBuildingType pType) { pView.mBuildType = pType; })
        .Method("OnSetSprite",
                [](View& pView, EBuildingType, const std::string& pPath, float pX, float pY, float pZ) {
                    pView.OnSetSprite(pPath, {pX, pY, pZ});
                })
        .Method("OnGetSpritePos", &View::OnGetSpritePos)
        .Method("OnSpriteWidth", [](View& pView) { return pView.OnGetSpriteSize().x; })
        .Method("OnSpriteHeight", [](View& pView) { return pView.OnGetSpriteSize().y; })
        .Method("OnGetSpriteRenderer", [](View& pView) { return pView.mSpriteRenderer.Get(); })
        .Method("OnSetIs3D", &View::OnSetIs3D)
        .Method("OnSetBoxCollider", &View::OnSetBoxCollider)
        .Method("OnSetEffect", &View::OnSetEffect)
        .Method("OnPlayAnimation", &View::OnPlayAnimation)
        .Method("OnSetBuildingId", &View::OnSetBuildingId)
        .Method("OnGetBuildingId", &View::OnGetBuildingId)
        .Method("OnSetObstacleGid", &View::OnSetObstacleGid)
        .Method("OnSetConfigData",
                [](View& pView, const glm::vec2& pIcon, SceneObject* pBox, int pFocusCellX, int pFocusCellY) {
                    pView.OnSetConfigData(pIcon, pBox, {pFocusCellX, pFocusCellY});
                })
        .Method("OnGetIconPoint", [](View& pView) { return glm::vec2(pView.OnGetIconPoint()); })
        .Method("OnGetFocusCellPos", &View::OnGetFocusCellPos)
        .Method("OnGetPartRoot", [](View& pView) { return pView.mPartRoot.Get(); })
        .Method("OnGetSkeletalEffectRoot", [](View& pView) { return pView.mSkeletalEffectRoot.Get(); })
        .Method("OnGetSpendingBoxNode", &View::OnGetSpendingBoxNode)
        .Method("OnGetBuildVisitorPosList", Listed(&View::mBuildVisitorPosList))
        .Method("OnGetInteractionList", Listed(&View::mInteractionList))
        .Method("OnGetInteractionPosList", Listed(&View::mInteractionPosList))
        .Property("SetConfigDataed", &View::SetConfigDataed)
        .Property("TheBuildType", [](View& pView) { return pView.mBuildType; })
        .Method("TriggerClickCallBack", &View::TriggerClickCallBack)
        .Method("TriggerDoubleClickCallBack", &View::TriggerDoubleClickCallBack)
        .Method("TriggerLongPressTipsCallBack", &View::TriggerLongPressTipsCallBack)
        .Method("TriggerLongPressedCallBack", &View::TriggerLongPressedCallBack)
        .Method("TriggerDragCallBack", &View::TriggerDragCallBack)
        .Method("TriggerDragEndCallBack", &View::TriggerDragEndCallBack)
        .Method("OnSetCallBack",
                [](View& pView, CallBack pClick, CallBack pDoubleClick) {
                    pView.mCallBacks.Click = std::move(pClick);
                    pView.mCallBacks.DoubleClick = std::move(pDoubleClick);
                })
        .Method(
            "OnSetGlobalDecorationCallBack",
            [](View& pView, std::function<void(bool, bool)> pTips, CallBack pDrag, CallBack pDragEnd,
               CallBack pLongPressed, CallBack, std::function<void(const std::vector<CellPoint>&, int, int)> pMove) {
                pView.mCallBacks.LongPressTips = std::move(pTips);
                pView.mCallBacks.Drag = std::move(pDrag);
                pView.mCallBacks.DragEnd = std::move(pDragEnd);
                pView.mCallBacks.LongPressed = std::move(pLongPressed);
                pView.mCallBacks.Move = std::move(pMove);
            })
        .Method("OnClear", &View::OnClear);
}

void BindParts(Script& pScript) {
    using Part = BuildPartView;
    auto part = pScript.Class<Part, Component>("BuildPartView");
    const auto list = [&](const char* pName, Part::Nodes Part::*pNodes) { part.Method(pName, Listed(pNodes)); };
    list("GetFormulaStartNodes", &Part::mFormulaStartNodes);
    list("GetFormulaEndNodes", &Part::mFormulaEndNodes);
    list("GetDineInNodes", &Part::mDineInNodes);
    list("GetDineInQueueUpNodes", &Part::mDineInQueueUpNodes);
    list("GetWaitingToDineNodes", &Part::mWaitingToDineNodes);
    list("GetSitNodes", &Part::mSitNodes);
    list("GetSitStandNodes", &Part::mSitStandNodes);
    list("GetBuildVisitorNodes", &Part::mBuildVisitorNodes);
    list("GetBuildingPlayNodes", &Part::mBuildingPlayNodes);
    part.Method("GetTakeoutNodes",
                [](Part& pPart) {
                    const Part::Nodes nodes = pPart.mTakeoutNodes.empty() ? Part::Nodes() : pPart.mTakeoutNodes.front();
                    return std::vector<SceneObject*>(nodes.begin(), nodes.end());
                })
        .Method("GetEmotionNodes",
                [](Part& pPart) {
                    const SceneObject* root = pPart.mEmotionRoot.Get();
                    return root ? std::vector<SceneObject*>(root->Children().begin(), root->Children().end())
                                : std::vector<SceneObject*>();
                });
    part.Method("GetTakeoutNodeSets",
                [](Part& pPart) {
                    std::vector<std::vector<SceneObject*>> sets;
                    for (const auto& nodes : pPart.mTakeoutNodes) {
                        sets.emplace_back(nodes.begin(), nodes.end());
                    }
                    return sets;
                })
        .Method("GetUpDownVisitorPoints",
                [](Part& pPart) {
                    std::vector<std::map<int, SceneObject*>> points;
                    for (const auto& [up, down] : pPart.mUpVisitorPoints) {
                        points.push_back({{1, up}, {2, down}});
                    }
                    return points;
                })
        .Method("GetSpendingBoxNode",
                [](Part& pPart) { return std::map<int, SceneObject*>{{1, pPart.mSpendingBoxNode.Get()}}; })
        .Method("GetBuildEffectNode", [](Part& pPart) { return pPart.mBuildEffectNode.Get(); })
        .Method("GetAnimator", [](Part& pPart) { return pPart.modelAnimator.Get(); })
        .Method("PlayAni", &Part::PlayAni)
        .Method("WaitAniEndAfterTrigger", &Part::WaitAniEndAfterTrigger);
    pScript.Class<BrickStack, Component>("BrickStack")
        .Method("OnUpdateStack", &BrickStack::OnUpdateStack)
        .Method("OnSmoothUpdateStack", &BrickStack::OnSmoothUpdateStack)
        .Method("OnAddStack", &BrickStack::OnAddStack)
        .Method("OnResetStack", &BrickStack::OnResetStack)
        .Method("OnGetCurrentBrickCount", &BrickStack::OnGetCurrentBrickCount)
        .Method("OnGetBrickCount", &BrickStack::OnGetBrickCount)
        .Method("OnTop", &BrickStack::OnTop)
        .Method("UpdateGridSize", &BrickStack::UpdateGridSize)
        .Field("BrickTemplate", &BrickStack::BrickTemplate)
        .Field("MaxStackHeight", &BrickStack::MaxStackHeight)
        .Field("GridCountX", &BrickStack::GridCountX)
        .Field("GridCountY", &BrickStack::GridCountY)
        .Field("BrickLength", &BrickStack::BrickLength)
        .Field("BrickWidth", &BrickStack::BrickWidth)
        .Field("brickHeight", &BrickStack::brickHeight)
        .Field("RotationRange", &BrickStack::RotationRange)
        .Field("OffsetRange", &BrickStack::OffsetRange)
        .Property("TransNode", &BrickStack::TransNode)
        .Property("TopNode", &BrickStack::TopNode);
    using Marker = UISceneObjectPosUpdater;
    const auto nodes = [](const std::vector<SceneObject*>& pNodes) { return Marker::Nodes(pNodes.begin(), pNodes.end()); };
    using List = const std::vector<SceneObject*>&;
    pScript.Class<Marker, Component>("UISceneObjectPosUpdater")
        .Method("Init_BuildingType", [](Marker& pMarker, int pId, std::optional<bool>) { pMarker.Init_BuildingType(pId); })
        .Method("Init_BuildingIntroduceType", &Marker::Init_BuildingIntroduceType)
        .Method("Init_VisitorBubbleType",
                [nodes](Marker& pMarker, int pId, List pNodes) { pMarker.Init_VisitorBubbleType(pId, nodes(pNodes)); })
        .Method("Init_ObstacleItemType",
                [nodes](Marker& pMarker, int pId, List pNodes) { pMarker.Init_ObstacleItemType(pId, nodes(pNodes)); })
        .Method("Init_AreaItemType",
                [nodes](Marker& pMarker, const glm::vec2& pCell, List pNodes) { pMarker.Init_AreaItemType(pCell, nodes(pNodes)); })
        .Method("UpdatePosition", &Marker::UpdatePosition)
        .Method("GetVisibleChildNodeCount", &Marker::GetVisibleChildNodeCount)
        .Method("GetSprite3DPosition", &Marker::GetSprite3DPosition)
        .Field("commonPosOffset", &Marker::commonPosOffset)
        .Field("enableHeightFit", &Marker::enableHeightFit)
        .Field("isCanMagnify", &Marker::isCanMagnify);
    using GameHall::GCMgr;
    for (const auto& [name, method] : {std::pair("OnForceGC", &GCMgr::OnForceGC), {"OnForceHardGC", &GCMgr::OnForceHardGC},
                                       {"OnEnableGC", &GCMgr::OnEnableGC}, {"OnDisableGC", &GCMgr::OnDisableGC},
                                       {"OnSwtichEnabled", &GCMgr::OnSwtichEnabled}, {"OnDispose", &GCMgr::OnDispose},
                                       {"StartIncrementalGCTime", &GCMgr::StartIncrementalGCTime}}) {
        pScript.Function(std::string("GCMgr.") + name, [method = method] { (GCMgr::Instance().*method)(); });
    }
    pScript.Function("GCMgr.OnIsGCEnabled", [] { return GCMgr::Instance().OnIsGCEnabled(); });
}

void BindFog(Script& pScript) {
    using View = CloudFog::CloudFogView;
    pScript.Class<View, Component>("CloudFogView")
        .Method("SetLandInfo",
                [](View& pView, const std::map<int, std::vector<std::string>>& pCells, int pScope, int pLand,
                   const std::vector<int>& pUnlocked) { pView.SetLandInfo(pCells, pScope, pLand, pUnlocked); })
        .Method("UnLoackAreaBtn", &View::UnLoackAreaBtn)
        .Method("UnlockAreasImmediately", &View::UnlockAreasImmediately)
        .Method("SetAreaUnlockStatus", &View::SetAreaUnlockStatus)
        .Method("SetUnlockedAreas", &View::SetUnlockedAreas)
        .Method("SetAllZero", &View::SetAllZero)
        .Method("SetAllOne", &View::SetAllOne)
        .Method("SetEdgeVal", &View::SetEdgeVal)
        .Method("ApplyGaussianBlurTest", &View::ApplyGaussianBlurTest)
        .ReadOnly("maskWidth", &View::maskWidth)
        .ReadOnly("maskHeight", &View::maskHeight)
        .Field("edgePixelRange", &View::edgePixelRange)
        .Field("gaussianBlurRange", &View::gaussianBlurRange)
        .Field("gaussianKernelSize", &View::gaussianKernelSize)
        .Field("dissolveSpeed", &View::dissolveSpeed);
    pScript.Class<BuildSceneView, Component>("BuildSceneView")
        .Method("OnSetDoubleClickCallBack", &BuildSceneView::OnSetDoubleClickCallBack)
        .Method("OnClickCallBack", &BuildSceneView::OnClickCallBack)
        .Method("OnSetDialogueName", &BuildSceneView::OnSetDialogueName);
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
        .Field("Id", &View::Id)
        .Field("LandId", &View::LandId)
        .Field("RewardId", &View::RewardId);
}

void BindCamera(Script& pScript) {
    using View = BuildCameraView;
    pScript.Class<View, Component>("BuildCameraView")
        .Method("OnSetCameraConfig",
                [](View& pView, float pAddZoomSpeed, float pReduceZoomSpeed, float pMinZoom, float pInitZoom,
                   float pMaxZoom, float pDragSpeed, float pZoomLimit, float pZoomLimitRestTime,
                   float pBoundaryMoveSpeed, float pBoundaryArea, float pDragThreshold, float pDragThresholdSpeed,
                   float pDragThresholdResistance, float pDragTriggerDistance, bool pCheckUI) {
                    pView.OnSetCameraConfig({pAddZoomSpeed, pReduceZoomSpeed, pMinZoom, pInitZoom, pMaxZoom, pDragSpeed,
                                             pZoomLimit, pZoomLimitRestTime, pBoundaryMoveSpeed, pBoundaryArea,
                                             pDragThreshold, pDragThresholdSpeed, pDragThresholdResistance,
                                             pDragTriggerDistance, pCheckUI});
                })
        .Method("OnSetBoundaryConfig",
                [](View& pView, float pSpeed, float pArea) {
                    View::Config config = pView.GetConfig();
                    config.BoundaryMoveSpeed = pSpeed;
                    config.BoundaryArea = pArea;
                    pView.OnSetCameraConfig(config);
                })
        .Method("OnTestConfig",
                [](View& pView, float pDragThresholdResistance, float pDragTriggerDistance, float pDragThresholdTrigger,
                   float pBoundaryMoveSpeed, float pBoundaryArea, float pDragThresholdSpeed, float pAddZoomSpeed,
                   float pReduceZoomSpeed) {
                    View::Config config = pView.GetConfig();
                    config.DragThresholdResistance = pDragThresholdResistance;
                    config.DragTriggerDistance = pDragTriggerDistance;
                    config.DragThresholdTrigger = pDragThresholdTrigger;
                    config.BoundaryMoveSpeed = pBoundaryMoveSpeed;
                    config.BoundaryArea = pBoundaryArea;
                    config.DragThresholdSpeed = pDragThresholdSpeed;
                    config.AddZoomSpeed = pAddZoomSpeed;
                    config.ReduceZoomSpeed = pReduceZoomSpeed;
                    pView.OnSetCameraConfig(config);
                })
        .Property("Camera", &View::Camera)
        .Property("MinZoom", [](View& pView) { return pView.GetConfig().MinZoom; })
        .Property("MaxZoom", [](View& pView) { return pView.GetConfig().MaxZoom; })
        .Property("UIRate", [](View&) { return View::mUIRate; })
        .Method("OnSetMoveScope", &View::OnSetMoveScope)
        .Method("OnSetMoveEnable", &View::OnSetMoveEnable)
        .Method("OnCameraEnabled", &View::OnCameraEnabled)
        .Method("OnSetCameraPosition",
                [](View& pView, int pCellX, std::optional<Curve> pMoveXCurve, int pCellY,
                   std::optional<Curve> pMoveYCurve, float pOrthoSize, std::optional<Curve> pOrthoSizeCurve,
                   float pDuration, CallBack pMoveCallBack, std::optional<glm::vec3> pOffset) {
                    const auto curve = [](const std::optional<Curve>& pCurve) { return pCurve.value_or(Curve()); };
                    pView.OnSetCameraPosition({.Cell = {pCellX, pCellY},
                                               .MoveXCurve = curve(pMoveXCurve),
                                               .MoveYCurve = curve(pMoveYCurve),
                                               .OrthoSize = pOrthoSize,
                                               .OrthoSizeCurve = curve(pOrthoSizeCurve),
                                               .Duration = pDuration,
                                               .Offset = pOffset.value_or(glm::vec3(0))},
                                              std::move(pMoveCallBack));
                })
        .Method("OnCalculateFocusDuration",
                [](View& pView, int pCellX, int pCellY, const glm::vec3& pOffset, float pMaxSpeed, float pDuration) {
                    return pView.OnCalculateFocusDuration({pCellX, pCellY}, pOffset, pMaxSpeed, pDuration);
                })
        .Method("OnSetCameraOrthoSize",
                [](View& pView, float pOrthoSize, std::optional<Curve> pCurve, float pDuration, CallBack pCallBack) {
                    pView.OnSetCameraOrthoSize(pOrthoSize, pCurve.value_or(Curve()), pDuration, std::move(pCallBack));
                })
        .Method("GetCameraOrthSize", &View::GetCameraOrthSize)
        .Method("OnGetCameraCellPoint", &View::OnGetCameraCellPoint)
        .Method("OnSetCallBack",
                [](View& pView, CallBack pDragDown, CallBack pDragUp, std::function<void(float, float, float)>,
                   std::function<void(float)> pZoom, std::function<void(int64_t)> pPlayerClick,
                   std::function<void(int64_t)> pBoxClick, std::function<void(int64_t)> pArticleClick) {
                    pView.mDragDownCallBack = std::move(pDragDown);
                    pView.mDragUpCallBack = std::move(pDragUp);
                    pView.mZoomCallBack.RemoveAll();
                    if (pZoom) {
                        pView.mZoomCallBack.Add(std::move(pZoom));
                    }
                    pView.mPlayerClickCallBack = std::move(pPlayerClick);
                    pView.mBuildBoxClickCallBack = std::move(pBoxClick);
                    pView.mBuildFreeArticleClickCallBack = std::move(pArticleClick);
                })
        .Method("AddZoomSacleChangeCallBack",
                [](View& pView, std::function<void(float)> pListener) {
                    return pView.mZoomCallBack.Add(std::move(pListener));
                })
        .Method("RemoveZoomSacleChangeCallBack",
                [](View& pView, int pListener) { pView.mZoomCallBack.Remove(pListener); })
        .Method("AddCameraDragingCallBack",
                [](View& pView, std::function<void(float, float, float)> pListener) {
                    return pView.mDragingCallBack.Add(
                        [listener = std::move(pListener)](const glm::vec3& pWhere) { listener(pWhere.x, pWhere.y, pWhere.z); });
                })
        .Method("RemoveCameraDragingCallBack",
                [](View& pView, int pListener) { pView.mDragingCallBack.Remove(pListener); })
        .Method("OnSetIsDragingStationaryTips", &View::OnSetIsDragingStationaryTips)
        .Method("OnSetFollow", &View::OnSetFollow)
        .Method("CameraMoveDragUp", &View::CameraMoveDragUp)
        .Method("UpdateBoundaryMove", &View::UpdateBoundaryMove)
        .Method("GetClick", &View::GetClick)
        .Method("ZoomScale", &View::ZoomScale)
        .Property("CameraDragMoveEnable", &View::CameraDragMoveEnable)
        .Field("isBuildingEdit", &View::isBuildingEdit)
        .Field("isDrag", &View::mIsDrag);
    pScript.Class<BuildingFreeArticleComponent, Component>("BuildingFreeArticleComponent")
        .Method("GetRootNode", &BuildingFreeArticleComponent::GetRootNode);
}

void BindWater(Script& pScript) {
    using Water = StaticWaterEffect;
    pScript.Class<Water, Component>("StaticWaterEffect")
        .Method("SetCamera", &Water::SetCamera)
        .Method("EnableBloomEffect", &Water::EnableBloomEffect)
        .Method("EnableCausticsEffect", &Water::EnableCausticsEffect)
        .Method("EnableCubeMapReflection", &Water::EnableCubeMapReflection)
        .Method("EnableEnableFoamEffect", &Water::EnableEnableFoamEffect)
        .Method("EnableEnableSparklesEffect", &Water::EnableEnableSparklesEffect)
        .Field("SpeculateRadius", &Water::SpeculateRadius)
        .Field("BloomThreshold", &Water::BloomThreshold);
    using Field = FocusFieldController;
    pScript.Function("FocusFieldController.SetWater", [](int pId) { Field::Instance().SetWater(pId); });
    pScript.Function("FocusFieldController.EnableBloomEffect",
                     [](bool pEnable, int pLevel) { Field::Instance().EnableBloomEffect(pEnable, pLevel); });
    for (const auto& [name, method] : {std::pair("EnableCausticsEffect", &Field::EnableCausticsEffect),
                                       {"EnableCubeMapReflection", &Field::EnableCubeMapReflection},
                                       {"EnableEnableFoamEffect", &Field::EnableEnableFoamEffect},
                                       {"EnableEnableSparklesEffect", &Field::EnableEnableSparklesEffect}}) {
        pScript.Function(std::string("FocusFieldController.") + name,
                         [method = method](bool pEnable) { (Field::Instance().*method)(pEnable); });
    }
    pScript.Function("DynamicResolution.SetEnable",
                     [](bool pEnable) { DynamicResolution::Instance().SetEnable(pEnable); });
    pScript.Function("DynamicResolution.SetTargetResolution",
                     [](float pRatio) { DynamicResolution::Instance().SetTargetResolution(pRatio); });
}

void BindVisitors(Script& pScript) {
    using Base = Visitor::EntityBase;
    auto base = pScript.Class<Base, Component>("EntityBase");
    for (const auto& [name, place] :
         {std::pair("OnSetStartCallBack", &Base::mStartCallBack), {"OnSetEnableCallBack", &Base::mEnableCallBack},
          {"OnSetDisableCallBack", &Base::mDisableCallBack}, {"OnSetUpdateCallBack", &Base::mUpdateCallBack},
          {"OnSetLateUpdateCallBack", &Base::mLateUpdateCallBack}, {"OnSetDestroyCallBack", &Base::mDestroyCallBack}}) {
        base.Method(name, [place = place](Base& pBase, CallBack pCallBack) { pBase.*place = std::move(pCallBack); });
    }
    base.Field("IsNeedUpdate", &Base::IsNeedUpdate).Field("IsNeedLateUpdate", &Base::IsNeedLateUpdate);
    pScript.Class<TextAnimation, Component>("TextAnimation")
        .Method("OnPlay", &TextAnimation::OnPlay)
        .Field("mStartDelay", &TextAnimation::mStartDelay)
        .Field("mDelay", &TextAnimation::mDelay);
    pScript.Class<TextAroundImage, Component>("TextAroundImage")
        .Method("SetText", &TextAroundImage::SetText)
        .Method("RecalculateLayout", &TextAroundImage::RecalculateLayout);
    using View = EntityView;
    using Told = std::function<void(bool)>;
    BindEnum<Visitor::VisitorEntityType>(pScript, "VisitorEntityType");
    BindEnum<Visitor::PathState>(pScript, "PathState");
    auto view = pScript.Class<View, Component>("EntityView");
    for (const char* name : {"OnPlayer", "Player"}) {
        view.Method(name, [](View& pView, const std::string& pName, float pCross, CallBack pCallBack,
                             std::optional<float> pSpeed) {
            pView.OnPlayer(pName, pCross, std::move(pCallBack), pSpeed.value_or(1));
        });
    }
    view.Property("mSkeletonList", Listed(&View::mSkeletonList))
        .Property("Root", [](View& pView) { return pView.Owner().Find("Root"); })
        .Method("HideByAnimator", &View::HideByAnimator)
        .Method("FadeInOutByAnimator", &View::FadeInOutByAnimator)
        .Method("OnGetSkeletonByAnimator", &View::OnGetSkeletonByAnimator)
        .Method("OnHide",
                [](View& pView, bool pHide, CallBack pCallBack, std::optional<float> pDuration) {
                    pView.OnHide(pHide, std::move(pCallBack), pDuration.value_or(0));
                })
        .Method("OnLookAt", &View::OnLookAt)
        .Method("OnSetColor", &View::OnSetColor)
        .Method("OnEmployeeEffect", &View::OnEmployeeEffect)
        .Method("OnGetSkeleton", &View::OnGetSkeleton)
        .Method("AddBalloonController", &View::AddBalloonController)
        .Method("AddAttachment", &View::AddAttachment)
        .Method("RemoveAttachment", &View::RemoveAttachment)
        .Method("OnPathfinding",
                [](View& pView, const glm::vec3& pTarget, Told pFound, Told pArrived) {
                    pView.OnPathfinding(pTarget, std::move(pFound), std::move(pArrived));
                })
        .Method("OnPathfinding",
                [](View& pView, int pCellX, int pCellY, Told pFound, Told pArrived) {
                    pView.OnPathfinding(BuildMapMgr::Instance().OnCellePointTo3D(pCellX, pCellY), std::move(pFound),
                                        std::move(pArrived));
                })
        .Method("OnRefreshPathfinding", &View::OnRefreshPathfinding)
        .Method("OnCanMove", &View::OnCanMove)
        .Method("OnSpeed", &View::OnSpeed)
        .Method("OnSetStopPathfinding", &View::OnSetStopPathfinding)
        .Method("OnCancelPathfinding", &View::OnCancelPathfinding)
        .Method("CancelCurrentPathRequest", &View::CancelCurrentPathRequest)
        .Method("OnRefreshCurrentPos", &View::OnRefreshCurrentPos)
        .Method("OnSetPos", &View::OnSetPos)
        .Method("OnSetOffset",
                [](View& pView, float pX, float pY, float pZ) {
                    pView.Owner().SetPosition(pView.Owner().Position() + glm::vec3(pX, pY, pZ));
                })
        .Method("OnGetRealCell", &View::OnGetRealCell)
        .Method("OnGetDistance", &View::OnGetDistance)
        .Method("OnGetTargetDistance", &View::OnGetTargetDistance)
        .Method("OnCheckReachTarget", &View::OnCheckReachTarget)
        .Method("BoatsMove",
                [](View& pView, const std::vector<glm::vec3>& pPoints, bool pIsBoatsRoute, float pDuration,
                   bool pLookAt, std::optional<Curve> pCurve, CallBack pCallBack) {
                    pView.BoatsMove(pPoints, pIsBoatsRoute, pDuration, pLookAt, pCurve.value_or(Curve()),
                                    std::move(pCallBack));
                })
        .Method("RefreshEntityID", &View::RefreshEntityID)
        .Method("ResetState", &View::ResetState)
        .Property("AIStepState", &View::AIStepState, &View::SetAIStepState)
        .Property(
            "ActionName", [](View& pView) { return std::string(pView.ActionName()); }, &View::SetActionName)
        .Property("Target", [](View& pView) { return glm::vec3(pView.Target()); })
        .Property("isLookAting", &View::isLookAting)
        .Property("rotateCoroExist", &View::isLookAting)
        .Property("mPathState", &View::GetPathState)
        .Field("EntityType", &View::EntityType)
        .Field("AIStep", &View::AIStep)
        .Field("AnimationName", &View::AnimationName)
        .Field("NotExecutedAnimationName", &View::NotExecutedAnimationName)
        .Field("InteractionTargetIndex", &View::InteractionTargetIndex)
        .Field("InteractionTarget", &View::InteractionTarget)
        .Field("mleaveDate", &View::mleaveDate)
        .Field("mServerDate", &View::mServerDate)
        .Field("mLeaveTime", &View::mLeaveTime)
        .Field("mIsWish", &View::mIsWish)
        .Field("mIsDialogue", &View::mIsDialogue)
        .Field("mIsCelebrate", &View::mIsCelebrate)
        .Field("mIsInteractionAction", &View::mIsInteractionAction)
        .Field("mIsPendant", &View::mIsPendant)
        .Field("mIsIdleHide", &View::mIsIdleHide);
    namespace Atlases = TextureArrayBuilder::TextureArrayStore;
    pScript.Function("TextureArrayStore.TrySetQuad", [](SceneObject* pObject, const std::string& pAtlas,
                                                        const std::string& pEntry, std::optional<bool> pIgnoreScale) {
        return pObject && Atlases::TrySetQuad(*pObject, pAtlas, pEntry, pIgnoreScale.value_or(false));
    });
    pScript.Function("TextureArrayStore.TrySetSprite", [](SceneObject* pObject, const std::string& pAtlas,
                                                          const std::string& pEntry, std::optional<bool> pIgnoreScale) {
        auto* sprite = pObject ? pObject->Get<SpriteRenderer>() : nullptr;
        return sprite && Atlases::TrySetSprite(*sprite, pAtlas, pEntry, pIgnoreScale.value_or(false));
    });
    pScript.Function("BankConfig.GetAudioPath", &BankConfig::GetAudioPath);
    pScript.Function("BoatsConfig.OnGetRouteCurveByInt", &BoatsConfig::OnGetRouteCurve);
    pScript.Class<LightSystemSetting, Component>("LightSystemSetting")
        .Method("SetLightSystem", &LightSystemSetting::SetLightSystem);
    namespace Characters = Visitor::CharacterAnimationController;
    pScript.Function("CharacterAnimationController.InstantiateSync",
                     [](const std::string& pAddress, SceneObject* pParent, std::optional<bool> pIsInWorldSpace) {
                         return Characters::InstantiateSync(pAddress, {pParent, pIsInWorldSpace.value_or(false)});
                     });
    pScript.Function("CharacterAnimationController.InstantiateAsync",
                     [](const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace,
                        std::function<void(SceneObject*)> pCallback, std::optional<int> pPriority) {
                         Characters::InstantiateAsync(pAddress,
                                                      {.Parent = pParent,
                                                       .KeepWorldPose = pIsInWorldSpace,
                                                       .Priority = pPriority.value_or(Assets::HighestPriority)},
                                                      std::move(pCallback));
                     });
    pScript.Function("CharacterAnimationController.ReleaseInstance", &Characters::ReleaseInstance);
    using Combined = MeshCombineLib::CharacterMeshBakeController;
    pScript.Function("LuaHelper.BakeSingleInstance",
                     [](SceneObject& pInstance) { Combined::Instance().BakeSingleInstance(pInstance); });
    pScript.Function("LuaHelper.BakeMultiInstance", [](SceneObject& pInstance, const std::string& pCombinedKey) {
        Combined::Instance().BakeMultiInstance(pInstance, pCombinedKey);
    });
}

/// The building below the pointer, or pNone.
int BuildingBelowPointer(int pNone) {
    const BuildCameraView* camera = BuildMapMgr::Instance().GetBuildCameraView();
    const Building3DView* building = camera ? camera->GetClick() : nullptr;
    return building ? building->OnGetBuildingId() : pNone;
}

void Bind(Script& pScript) {
    pScript.Function("LuaHelper.CheckClickBuilding", [](Engine::PointerEvent) { return BuildingBelowPointer(0); });
    BindMap(pScript);
    BindBuildings(pScript);
    BindParts(pScript);
    BindFog(pScript);
    BindIslands(pScript);
    BindCamera(pScript);
    BindWater(pScript);
    BindVisitors(pScript);
}

}  // namespace

void RegisterWorld() {
    RegisterPhysics();
    RegisterComponent<AnimatorOverrideTool::AnimatorOverrideBehaviour>("AnimatorOverrideBehaviour");
    RegisterComponent<Bloom>("Bloom");
    RegisterComponent<BuildCameraView>("BuildCameraView");
    RegisterComponent<CharacterController>("CharacterController");
    RegisterComponent<DynamicResolution>("DynamicResolution");
    RegisterComponent<FocusFieldController>("FocusFieldController");
    RegisterComponent<PostProcessingEffect>("PostProcessingEffect");
    RegisterComponent<ResolutionConverter>("ResolutionConverter");
    RegisterComponent<StaticWaterEffect>("StaticWaterEffect");
    RegisterComponent<TextureArrayBuilder::TextureArrayQuadRendererBinder>("TextureArrayQuadRendererBinder");
    RegisterComponent<BrickStack>("BrickStack");
    RegisterComponent<BuildPartView>("BuildPartView");
    RegisterComponent<BuildSceneView>("BuildSceneView");
    RegisterComponent<Building3DView>("Building3DView");
    RegisterComponent<BuildingView>("BuildingView");
    RegisterComponent<CloudFog::CloudFogView>("CloudFogView");
    RegisterComponent<CellPointTest>("CellPointTest");
    RegisterComponent<BuildingFreeArticleComponent>("BuildingFreeArticleComponent");
    RegisterComponent<QuarnFMODListenerFollowCamera>("QuarnFMODListenerFollowCamera");
    RegisterComponent<ReferenceCollector>("ReferenceCollector");
    RegisterComponent<Visitor::EntityBase>("EntityBase");
    RegisterComponent<EntityView>("EntityView");
    RegisterComponent<LightSystemSetting>("LightSystemSetting");
    RegisterComponent<GPUAnimationLib::GPUAnimationComponent>("GPUAnimationComponent");
    RegisterComponent<GPUAnimationLib::GPUAnimationManager>("GPUAnimationManager");
    RegisterComponent<MeshCombineLib::CharacterBakerControllerInEditor>("CharacterBakerControllerInEditor");
    RegisterComponent<MeshCombineLib::CharacterMeshBakeController>("CharacterMeshBakeController");
    RegisterComponent<MeshCombineLib::CharacterMultiMeshCombined>("CharacterMultiMeshCombined");
    RegisterComponent<MeshCombineLib::CharacterSingleMeshCombined>("CharacterSingleMeshCombined");
    RegisterComponent<MeshCombineLib::MeshCombiner>("MeshCombiner");
    RegisterComponent<Visitor::OtherView>("OtherView");
    RegisterComponent<QueryTest>("QueryTest");
    RegisterComponent<TextAnimation>("TextAnimation");
    RegisterComponent<TextureMoveView>("TextureMoveView");
    RegisterComponent<TextAroundImage>("TextAroundImage");
    RegisterComponent<Visitor::PathAgent>("PathAgent");
    RegisterComponent<UISceneObjectPosUpdater>("UISceneObjectPosUpdater");
    RegisterComponent<Wrold::WorldLandView>("WorldLandView");
    LuaMgr::Offer(&Bind);
    NonModelClickCheckHandler::BuildingAtPointer = [] { return BuildingBelowPointer(-1); };
    using Emitter = Extension::Component::FMODEmitterExpend;
    Emitter::BuildCamera = []() -> std::optional<Emitter::CameraZoom> {
        const BuildCameraView* view = BuildMapMgr::Instance().GetBuildCameraView();
        return view ? std::optional<Emitter::CameraZoom>(
                          {view->GetCameraOrthSize(), view->GetConfig().MinZoom, view->GetConfig().MaxZoom})
                    : std::nullopt;
    };
}

}  // namespace Tolvar

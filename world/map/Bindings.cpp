/*
 * Offers the map, brick piles, markers, islands and two configurations to Lua scripts.
 * RegisterMap() registers three component types by name and hands five functions to LuaMgr, each
 * of which declares its share of classes and functions on a Script. Where a C++ signature does not
 * suit a script, a lambda stands between: it fills in what was left out, packs loose numbers into
 * structures or picks one of several methods. Nothing is computed or stored here beyond that.
 */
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

// The names in quotes are what scripts call, odd spellings included. A C++ member can be renamed
// freely, but a changed string breaks the scripts that use it.
void BindMap(Script& pScript) {
    // Scripts can make cells of their own, from two integers, and pass them to the functions below
    // that take a CellPoint.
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

    // The functions in this table need no map object from the script. Where a lambda is used, it
    // asks for the instance itself.
    const ScriptTable map = pScript.Table("BuildMapMgr");
    using Map = BuildMapMgr;
    map.Function("OnInitConfig", &Map::OnInitConfig);
    map.Function("OnSetBuildCamera", &Map::OnSetBuildCamera);
    map.Function("OnResetPointZero", &Map::OnResetPointZero);
    map.Function("CellCount", &Map::CellCount);
    map.Function("CellHeight", &Map::CellHeight);
    map.Function("CellWidth", &Map::CellWidth);
    map.Function("PointZero", &Map::PointZero);
    map.Function("DirectionX", &Map::DirectionX);
    map.Function("DirectionY", &Map::DirectionY);
    // The instance is fetched inside the lambda, at each call, and not while binding. The bindings
    // therefore hold no pointer to a map, and they see the camera that it has at that moment,
    // which may be null.
    map.Function("Camera", [] { return Map::Instance().Camera(); });
    map.Function("BuildCameraView", [] { return Map::Instance().GetBuildCameraView(); });
    map.Function("SinCameraAngle", &Map::SinCameraAngle);
    using Origin = std::optional<glm::vec2>;  // zero point of another lattice than the land's
    // An origin that the script leaves out becomes the zero point that the land has at the time of
    // the call. The lambdas below capture this helper by value, because they are called long after
    // BindMap() has returned; a reference to the local would dangle.
    const auto from = [](const Origin& pPointZero) { return pPointZero.value_or(Map::Instance().PointZero()); };
    // Two entries share this name and differ in their arguments: loose x and y here, a CellPoint
    // in the next one. Both end in the same method, so they give the same place for the same cell
    // and origin.
    map.Function("OnCellePointTo3D", [from](int pX, int pY, const Origin& pPointZero) {
        return Map::Instance().OnCellePointTo3D({pX, pY}, from(pPointZero));
    });
    map.Function("OnCellePointTo3D", [from](const CellPoint& pPoint, const Origin& pPointZero) {
        return Map::Instance().OnCellePointTo3D(pPoint, from(pPointZero));
    });
    map.Function("OnSelfCellePointTo3D", &Map::OnSelfCellePointTo3D);
    map.Function("OnRevised3DPos", &Map::OnRevised3DPos);
    // Both names lead to one conversion, so scripts may use either and get the same cell.
    for (const char* name : {"On3DToCellPoint", "RhomChange3DToPoint"}) {
        map.Function(name, [from](const glm::vec3& pPoint, const Origin& pPointZero) {
            return Map::Instance().On3DToCellPoint(pPoint, from(pPointZero));
        });
    }
    // The form for three loose coordinates takes no origin from the script and passes none on.
    map.Function("On3DToCellPoint", [](float pX, float pY, float pZ) {
        return Map::Instance().On3DToCellPoint({pX, pY, pZ});
    });
    map.Function("On2DTo3D", &Map::On2DTo3D);
    map.Function("On3DTo2D", &Map::On3DTo2D);
    // The method is overloaded, and its bare address would be ambiguous. This lambda and the next
    // each pick one form by their arguments: a point alone, or a size and a point.
    map.Function("OnScreenPointTo2D",
                 [](const glm::vec2& pPoint) { return Map::Instance().OnScreenPointTo2D(pPoint); });
    map.Function("OnScreenPointTo2D",
                 [](float pSize, const glm::vec2& pPoint) { return Map::Instance().OnScreenPointTo2D(pSize, pPoint); });
    // Declared beside OnScreenPointToRay, so that scripts can read where a ray starts and where it
    // goes.
    pScript.Class<Ray>("Ray").Field("origin", &Ray::Origin).Field("direction", &Ray::Direction);
    map.Function("OnScreenPointToRay", &Map::OnScreenPointToRay);
    map.Function("OnScreenToWorldPoint", &Map::OnScreenToWorldPoint);
    // Packs four loose numbers into two pairs, first the size in the world, then the size of the
    // mask: 40, 30, 80, 60 become {40, 30} and {80, 60}. The order matters, as a swap of width and
    // height would still compile. The result is handed over as a vector of floats.
    const auto maskPixel = [](const CellPoint& pCell, float pWorldWidth, float pWorldHeight, int pWidth, int pHeight) {
        return glm::vec2(Map::Instance().OnCellPointToMaskPixel(pCell, {pWorldWidth, pWorldHeight}, {pWidth, pHeight}));
    };
    // Takes a cell in spite of its name, not a point in space. It is the same conversion as
    // OnCellPointToMaskPixel, which differs only in taking the cell as loose x and y.
    map.Function("On3DPointToMaskPixel", maskPixel);
    map.Function("OnCellPointToMaskPixel",
                 [maskPixel](int pX, int pY, float pWorldWidth, float pWorldHeight, int pWidth, int pHeight) {
                     return maskPixel({pX, pY}, pWorldWidth, pWorldHeight, pWidth, pHeight);
                 });
    map.Function("OnGetCenterPos",
                 [](const std::vector<CellPoint>& pCells) { return Map::Instance().OnGetCenterPos(pCells); });
    map.Function("On2DPixelTo3D", &Map::On2DPixelTo3D);
    map.Function("On3DToUI", &Map::On3DToUI);
    map.Function("OnCellePointToUI", &Map::OnCellePointToUI);
    map.Function("OnMousePosToUI", &Map::OnMousePosToUI);
    map.Function("OnPosToMainUIPoint", &Map::OnPosToMainUIPoint);
    map.Function("OnCellPointToMainUIPoint", &Map::OnCellPointToMainUIPoint);
    map.Function("OnMainUICentreTo3D", &Map::OnMainUICentreTo3D);
    map.Function("OnMainUICentreToCellPoint", &Map::OnMainUICentreToCellPoint);
    // Scripts may leave out the interaction cells; the method then gets an empty dictionary, so
    // that it need not know about missing values.
    map.Function("OnGetBuildingCells",
                 [](int pScope, const CellDic& pCells, const std::optional<CellDic>& pInteractionCells) {
                     return Map::OnGetBuildingCells(pScope, pCells, pInteractionCells.value_or(CellDic()));
                 });
    map.Function("OnGetLandCells", &Map::OnGetLandCells);
    map.Function("OnGetLandCellDic", &Map::OnGetLandCellDic);
    map.Function("OnGetCellDicByCells", &Map::OnGetCellDicByCells);
    map.Function("OnSetPathCells", &Map::OnSetPathCells);
    map.Function("AsyncRefreshNodes", &Map::AsyncRefreshNodes);
    // Scripts pass twelve loose arguments, and ten of them are folded into one structure between
    // the card and the callback. They are matched by position, so their order must be that of the
    // structure's fields. The compiler would not notice a swap of pScale, pRotate and pAlpha,
    // which are all floats, or of two curves.
    map.Function("OnBuildRewardAction",
                 [](SceneObject& pCard, const glm::vec3& pControlPoint, const glm::vec3& pEndPoint, float pDuration,
                    const Curve& pMoveCurve, float pScale, const Curve& pScaleXCurve, float pRotate,
                    const Curve& pRotateCurve, float pAlpha, const Curve& pAlphaCurve, CallBack pCallBack) {
                     Map::OnBuildRewardAction(pCard,
                                              {pControlPoint, pEndPoint, pDuration, pMoveCurve, pScale, pScaleXCurve,
                                               pRotate, pRotateCurve, pAlpha, pAlphaCurve},
                                              std::move(pCallBack));
                 });
    map.Function("ClearBuilding3DViewRecord", &Map::ClearBuilding3DViewRecord);
    map.Function("CheckUICanBeTouched", &Map::CheckUICanBeTouched);
    // This lookup and the two after it go by the id that the script knows, each in a dictionary of
    // its own, so one number can mean a building, an obstacle and an entity.
    map.Function("OnGetBuilding3DViewById", [](int pId) { return Map::Instance().mBuilding3DViewIdDic.Find(pId); });
    map.Function("OnGetObstacleGid3DViewById", [](int pId) { return Map::Instance().mObstacleGid3DViewDic.Find(pId); });
    map.Function("OnGetEntityViewById", [](int pId) { return Map::Instance().mEntityViewIdDic.Find(pId); });
    map.Function("GetEntityViewRecordCount", [] { return Map::Instance().mEntityViewIdDic.Count(); });
    // Goes from a collider's object to its building, as after a hit in the scene. This dictionary
    // has the object's InstanceId as its key, not the building's id. A missing collider gives null
    // and is not dereferenced.
    map.Function("OnGetBuilding3DViewByMeshColliderTransform", [](const SceneObject* pCollider) {
        return pCollider ? Map::Instance().mBuilding3DViewDic.Find(pCollider->InstanceId()) : nullptr;
    });
    // This view and the two objects below are read from the map at each call, so one that is set
    // or replaced after binding is found too.
    map.Function("Building3DView", [] { return Map::Instance().mBuilding3DView.Get(); });
    map.Function("CloudFogView", [] { return Map::Instance().mCloudFogView.Get(); });
    map.Function("PlayerRoot", [] { return Map::Instance().mPlayerRoot.Get(); });
    pScript.Class<MovePath>("MovePath").Method("Length", &MovePath::Length).Method("At", &MovePath::At);
    map.Function("OnGetMovePath", [](const std::vector<glm::vec3>& pPoints, bool pSmooth) {
        return Map::OnGetMovePath(pPoints, pSmooth);
    });
    map.Function("CatmullRomInterpolate", &Map::CatmullRomInterpolate);
    map.Function("GenerateCatmullRomCurve", [](const std::vector<glm::vec3>& pPoints, int pSegmentCount) {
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
    // Hands out the address and not a copy, so that a field set by a script changes the map's own
    // settings.
    map.Function("Editor", [] { return &Map::Instance().Editor; });
    // Each row holds the name of a setter, the name of its getter and the member that both use, so
    // the two cannot drift apart. The names follow no single pattern and are therefore written
    // out. After OnSetDragMoveEnable(false), for example, BuildDragMoveEnable() gives false, since
    // both go to mBuildDragMoveEnable. A further switch of this kind needs one more row.
    for (const auto& [set, get, flag] :
         {std::tuple("SetCameraMoveAndZoomEnable", "CameraMoveAndZoomEnable", &Map::mCameraMoveAndZoomEnable),
          {"OnSetDragMoveEnable", "BuildDragMoveEnable", &Map::mBuildDragMoveEnable},
          {"OnSetCameraDragMoveEnable", "CameraDragMoveEnable", &Map::mCameraDragMoveEnable},
          {"OnSetSceneClickEnable", "SceneClickEnable", &Map::mSceneClickEnable},
          {"OnSetIsCameraPos", "OnGetIsCameraPos", &Map::mIsSetCameraPos}}) {
        // The member pointer is copied into each lambda, as the loop's own variables are gone when
        // a script calls it. It names a member but no object, so the instance is looked up at each
        // call.
        map.Function(set, [flag = flag](bool pOn) { Map::Instance().*flag = pOn; });
        map.Function(get, [flag = flag] { return Map::Instance().*flag; });
    }
}

// The methods of a pile are passed on without lambdas, so a change to a signature in BrickStack
// also changes what scripts have to pass.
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

// A marker has one Init method for each kind of thing that it can belong to. Those that take nodes
// go through a lambda, because a script's list has to be converted first.
void BindMarkers(Script& pScript) {
    using Marker = UISceneObjectPosUpdater;
    // Builds the marker's own kind of list from the plain pointers that a script passes; an empty
    // list stays empty. The lambdas below hold a copy of this helper, since they outlive this
    // function.
    const auto nodes = [](const std::vector<SceneObject*>& pNodes) {
        return Marker::Nodes(pNodes.begin(), pNodes.end());
    };
    using List = const std::vector<SceneObject*>&;
    // Init_BuildingType accepts a second, optional argument and ignores it: scripts may pass true,
    // false or nothing, with the same result.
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
    // OnSetTextureAxis is offered twice, for a point given as text and for one given as a vector.
    // Each lambda fixes one argument type and with it the form of the method that is called.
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

// Both functions work without an object. A script that asks for an unknown sound gets an empty
// text and no error, so it has to check for that itself.
void BindSettings(Script& pScript) {
    pScript.Function("BankConfig.GetAudioPath", &BankConfig::GetAudioPath);
    // The script's name has an ending that the C++ method lacks; a search for the one does not
    // find the other.
    pScript.Function("BoatsConfig.OnGetRouteCurveByInt", &BoatsConfig::OnGetRouteCurve);
}

}  // namespace

// Has to be called for scripts to get anything from this code, as the functions above are local to
// it and are not called elsewhere here.
void RegisterMap() {
    // These three are the component classes that are bound above, and each is registered under the
    // same name that its binding uses. Keep the two strings equal when one of them changes.
    RegisterComponent<BrickStack>("BrickStack");
    RegisterComponent<UISceneObjectPosUpdater>("UISceneObjectPosUpdater");
    RegisterComponent<Wrold::WorldLandView>("WorldLandView");
    // A new Bind function must be added to this list, or its classes never reach a script. All
    // entries need the same signature, since the list has a single element type.
    for (const auto bind : {&BindMap, &BindPiles, &BindMarkers, &BindIslands, &BindSettings}) {
        // Only the function's address is handed over; the Script that it fills comes from whoever
        // calls it.
        LuaMgr::Offer(bind);
    }
}

}  // namespace Tolvar

/*
 * Makes the building camera and its helpers usable from Lua and by name. RegisterCamera registers
 * the component types, hands the two binding functions to LuaMgr, and gives the sound emitter a
 * way to ask for the current zoom. The bindings are mostly thin lambdas that turn flat script
 * arguments into the structures and callbacks that BuildCameraView takes, and fill in defaults for
 * what the script left out.
 */
#include "world/Bindings.h"

#include "audio/FMODEmitterExpend.h"
#include "lua/LuaMgr.h"
#include "lua/LuaValues.h"
#include "world/buildings/Building3DView.h"
#include "world/camera/BuildCameraView.h"
#include "world/camera/RenderScale.h"
#include "world/camera/SceneComponents.h"
#include "world/map/BuildMapMgr.h"

using namespace Engine;

namespace Tolvar {
namespace {

using namespace Build;
using CallBack = std::function<void()>;

// Two of the properties do not come from the view it is called on: UIRate belongs to the class,
// and CameraDragMoveEnable is read from the map, where other code can see and change it too.
void BindCamera(Script& pScript) {
    using View = BuildCameraView;
    pScript.Class<View, Component>("BuildCameraView")
        .Method("OnSetCameraConfig",
                [](View& pView, float pAddZoomSpeed, float pReduceZoomSpeed, float pMinZoom, float pInitZoom,
                   float pMaxZoom, float pDragSpeed, float pZoomLimit, float pZoomLimitRestTime,
                   float pBoundaryMoveSpeed, float pBoundaryArea, float pDragThreshold, float pDragThresholdSpeed,
                   float pDragThresholdResistance, float pDragTriggerDistance, bool pCheckUI) {
                    // The values are matched to the fields of Config by position alone. A field
                    // moved or inserted there shifts the numbers without an error as long as the
                    // types still convert, so both orders must be changed together.
                    pView.OnSetCameraConfig({pAddZoomSpeed, pReduceZoomSpeed, pMinZoom, pInitZoom, pMaxZoom, pDragSpeed,
                                             pZoomLimit, pZoomLimitRestTime, pBoundaryMoveSpeed, pBoundaryArea,
                                             pDragThreshold, pDragThresholdSpeed, pDragThresholdResistance,
                                             pDragTriggerDistance, pCheckUI});
                })
        .Method("OnSetBoundaryConfig",
                [](View& pView, float pSpeed, float pArea) {
                    // Starts from a copy of the current settings so that the other values survive,
                    // and hands the whole back through OnSetCameraConfig, which also works out the
                    // drag rate anew and publishes the zoom range.
                    View::Config config = pView.GetConfig();
                    config.BoundaryMoveSpeed = pSpeed;
                    config.BoundaryArea = pArea;
                    pView.OnSetCameraConfig(config);
                })
        .Method("OnTestConfig",
                [](View& pView, float pDragThresholdResistance, float pDragTriggerDistance, float pDragThresholdTrigger,
                   float pBoundaryMoveSpeed, float pBoundaryArea, float pDragThresholdSpeed, float pAddZoomSpeed,
                   float pReduceZoomSpeed) {
                    // The arguments come in another order than in OnSetCameraConfig, so they are
                    // assigned by name. MinZoom, MaxZoom and InitZoom keep their values, yet the
                    // event about the zoom range is published again.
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
        .Method("OnSetMoveScope",
                [](View& pView, float pWidth, float pHeight) {
                    // Lets a script give width and height as two plain numbers; the binding of the
                    // same name above takes them as one vector.
                    pView.OnSetMoveScope({pWidth, pHeight});
                })
        .Method("OnSetMoveEnable", &View::OnSetMoveEnable)
        .Method("OnCameraEnabled", &View::OnCameraEnabled)
        .Method("OnSetCameraPosition",
                [](View& pView, int pCellX, std::optional<Curve> pMoveXCurve, int pCellY,
                   std::optional<Curve> pMoveYCurve, float pOrthoSize, std::optional<Curve> pOrthoSizeCurve,
                   float pDuration, CallBack pMoveCallBack, std::optional<glm::vec3> pOffset) {
                    // A curve that the script leaves out becomes a default Curve, and a missing
                    // offset further down becomes zero, so Focus is always filled completely.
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
                    // Only computes: a script can ask for the duration first and pass the result
                    // to OnSetCameraPosition.
                    return pView.OnCalculateFocusDuration({pCellX, pCellY}, pOffset, pMaxSpeed, pDuration);
                })
        .Method("OnSetCameraOrthoSize",
                [](View& pView, float pOrthoSize, std::optional<Curve> pCurve, float pDuration, CallBack pCallBack) {
                    // The callback is moved along, since this lambda has no further use for its
                    // copy; it may be empty, which OnSetCameraOrthoSize checks before it calls.
                    pView.OnSetCameraOrthoSize(pOrthoSize, pCurve.value_or(Curve()), pDuration, std::move(pCallBack));
                })
        .Method("GetCameraOrthSize", &View::GetCameraOrthSize)
        .Method("OnGetCameraCellPoint", &View::OnGetCameraCellPoint)
        .Method("OnSetCallBack",
                [](View& pView, CallBack pDragDown, CallBack pDragUp, std::function<void(float, float, float)>,
                   std::function<void(float)> pZoom, std::function<void(int64_t)> pPlayerClick,
                   std::function<void(int64_t)> pBoxClick, std::function<void(int64_t)> pArticleClick) {
                    // Each call replaces the earlier callbacks, so a script that leaves one out
                    // also takes the old one away.
                    pView.mDragDownCallBack = std::move(pDragDown);
                    pView.mDragUpCallBack = std::move(pDragUp);
                    // This clears the whole list, including listeners that came through
                    // AddZoomSacleChangeCallBack. Whoever needs both must call OnSetCallBack first
                    // and add the others afterwards.
                    pView.mZoomCallBack.RemoveAll();
                    // An empty function is not added, so a script without a zoom callback leaves
                    // the list empty.
                    if (pZoom) {
                        pView.mZoomCallBack.Add(std::move(pZoom));
                    }
                    pView.mPlayerClickCallBack = std::move(pPlayerClick);
                    pView.mBuildBoxClickCallBack = std::move(pBoxClick);
                    pView.mBuildFreeArticleClickCallBack = std::move(pArticleClick);
                })
        .Method("AddZoomSacleChangeCallBack",
                [](View& pView, std::function<void(float)> pListener) {
                    // The script must keep the returned number: RemoveZoomSacleChangeCallBack
                    // needs it to find this listener again.
                    return pView.mZoomCallBack.Add(std::move(pListener));
                })
        .Method("RemoveZoomSacleChangeCallBack",
                [](View& pView, int pListener) { pView.mZoomCallBack.Remove(pListener); })
        .Method("AddCameraDragingCallBack",
                [](View& pView, std::function<void(float, float, float)> pListener) {
                    // Listeners in the view take one vector, while the script's function expects
                    // three numbers, so the wrapper splits it. As above, the returned number is
                    // the key for removing it.
                    return pView.mDragingCallBack.Add([listener = std::move(pListener)](const glm::vec3& pWhere) {
                        listener(pWhere.x, pWhere.y, pWhere.z);
                    });
                })
        .Method("RemoveCameraDragingCallBack",
                [](View& pView, int pListener) { pView.mDragingCallBack.Remove(pListener); })
        .Method("OnSetIsDragingStationaryTips", &View::OnSetIsDragingStationaryTips)
        .Method("OnSetFollow", &View::OnSetFollow)
        .Method("CameraMoveDragUp", &View::CameraMoveDragUp)
        .Method("UpdateBoundaryMove", &View::UpdateBoundaryMove)
        .Method("GetClick", &View::GetClick)
        .Method("ZoomScale", &View::ZoomScale)
        .Property("CameraDragMoveEnable", [](View&) { return Map().mCameraDragMoveEnable; })
        .Fields();
    using Article = BuildingFreeArticleComponent;
    pScript.Class<ReferenceCollector, Component>("ReferenceCollector")
        .Method("GetObject", &ReferenceCollector::GetObject);
    // The second function of m_ReferenceCollector makes the property writable, so a script can put
    // another collector in place; the first one hands out what the handle points to at that
    // moment.
    pScript.Class<Article, Component>("BuildingFreeArticleComponent")
        .Method("GetRootNode", &Article::GetRootNode)
        .Property(
            "m_ReferenceCollector", [](const Article& pArticle) { return pArticle.m_ReferenceCollector.Get(); },
            [](Article& pArticle, ReferenceCollector* pParts) { pArticle.m_ReferenceCollector = pParts; });
}

// These are functions of a plain table, called without an object, because the resolution is set
// for the program and not for one component.
void BindResolution(Script& pScript) {
    pScript.Table("DynamicResolution")
        .Function("SetEnable", &DynamicResolution::SetEnable)
        .Function("SetTargetResolution", &DynamicResolution::SetTargetResolution);
}

}  // namespace

// Belongs to start-up, before scenes or scripts ask for these names. The strings are the keys by
// which the types are found, so renaming one breaks whatever refers to it.
void RegisterCamera() {
    RegisterComponent<BuildCameraView>("BuildCameraView");
    RegisterComponent<DynamicResolution>("DynamicResolution");
    RegisterComponent<PostProcessingEffect>("PostProcessingEffect");
    RegisterComponent<ResolutionConverter>("ResolutionConverter");
    RegisterComponent<CellPointTest>("CellPointTest");
    RegisterComponent<BuildingFreeArticleComponent>("BuildingFreeArticleComponent");
    RegisterComponent<QuarnFMODListenerFollowCamera>("QuarnFMODListenerFollowCamera");
    RegisterComponent<ReferenceCollector>("ReferenceCollector");
    RegisterComponent<TextureMoveView>("TextureMoveView");
    // Passes the functions themselves and not their results; each needs a Script to fill.
    LuaMgr::Offer(&BindCamera);
    LuaMgr::Offer(&BindResolution);
    using Emitter = Extension::Component::FMODEmitterExpend;
    // The map is asked anew on each call, so the emitter keeps no pointer to a view that may be
    // replaced. Without a view the result is empty, which differs from a zoom of 0.
    Emitter::BuildCamera = []() -> std::optional<Emitter::CameraZoom> {
        const BuildCameraView* view = BuildMapMgr::Instance().GetBuildCameraView();
        return view ? std::optional<Emitter::CameraZoom>(
                          {view->GetCameraOrthSize(), view->GetConfig().MinZoom, view->GetConfig().MaxZoom})
                    : std::nullopt;
    };
}

}  // namespace Tolvar

/*
 * Connects the building views to Lua scripts. One binder each covers the building itself, its
 * parts and the scene; where a member's signature does not suit scripts, a lambda adapts it, for
 * instance by packing loose numbers into a vector or by copying handles into plain pointers.
 * RegisterBuildings ties this together: it registers the component types by name, offers the
 * binders to LuaMgr and installs the lookup of the building below the pointer. That lookup and the
 * one for scripts share BuildingBelowPointer and differ only in the number that stands for no
 * building.
 */
#include "world/Bindings.h"

#include "engine/ui/Pointer.h"
#include "lua/LuaMgr.h"
#include "lua/LuaValues.h"
#include "ui/events/NonModelClickCheckHandler.h"
#include "world/buildings/BuildPartView.h"
#include "world/buildings/BuildSceneView.h"
#include "world/buildings/Building3DView.h"
#include "world/buildings/BuildingView.h"
#include "world/buildings/LightSystemSetting.h"
#include "world/camera/BuildCameraView.h"
#include "world/map/BuildMapMgr.h"

using namespace Engine;

namespace Tolvar {
namespace {

using namespace Build;
using CallBack = std::function<void()>;

void BindBuildings(Script& pScript) {
    using View = Building3DView;
    // The strings are the names that scripts use. A C++ member can be renamed freely as long as
    // its string stays, while a changed string breaks the scripts that call it.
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
                    // Scripts pass a building type first, which is ignored here; TheBuildType
                    // changes only through OnSetBuildType. The three numbers become one position.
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
                    // The focus cell comes as two numbers. Cell (0, 0) counts as not set, since
                    // OnGetFocusCellPos then answers with the building's own position.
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
        .Property("ClickMeshCollider", [](View& pView) -> Component* { return pView.ClickMeshCollider(); })
        .Property("TheBuildType", [](View& pView) { return pView.mBuildType; })
        .Method("TriggerClickCallBack", &View::TriggerClickCallBack)
        .Method("TriggerDoubleClickCallBack", &View::TriggerDoubleClickCallBack)
        .Method("TriggerLongPressTipsCallBack", &View::TriggerLongPressTipsCallBack)
        .Method("TriggerLongPressedCallBack", &View::TriggerLongPressedCallBack)
        .Method("TriggerDragCallBack", &View::TriggerDragCallBack)
        .Method("TriggerDragEndCallBack", &View::TriggerDragEndCallBack)
        .Method("OnSetCallBack",
                [](View& pView, CallBack pClick, CallBack pDoubleClick) {
                    // Both are replaced together, so a script that wants to change one of them has
                    // to pass the other one again.
                    pView.mCallBacks.Click = std::move(pClick);
                    pView.mCallBacks.DoubleClick = std::move(pDoubleClick);
                })
        .Method(
            "OnSetGlobalDecorationCallBack",
            [](View& pView, std::function<void(bool, bool)> pTips, CallBack pDrag, CallBack pDragEnd,
               CallBack pLongPressed, CallBack, std::function<void(const std::vector<CellPoint>&, int, int)> pMove) {
                // The fifth argument is accepted but ignored, so the callback for moves has to
                // stay the sixth. Click and DoubleClick are not touched here. OnClear drops these
                // five as well as those two, so they have to be set again after it.
                pView.mCallBacks.LongPressTips = std::move(pTips);
                pView.mCallBacks.Drag = std::move(pDrag);
                pView.mCallBacks.DragEnd = std::move(pDragEnd);
                pView.mCallBacks.LongPressed = std::move(pLongPressed);
                pView.mCallBacks.Move = std::move(pMove);
            })
        .Method("OnClear", &View::OnClear)
        .Fields();
}

// Gives scripts the nodes that AutoBindPartNodes has found, so the results are those of its last
// run. The lists of handles become lists of plain objects, which scripts should fetch again after
// a new binding.
void BindParts(Script& pScript) {
    using Part = BuildPartView;
    auto part = pScript.Class<Part, Component>("BuildPartView");
    // Binds one getter for each plain list of nodes. The pointer to the member is passed on, not
    // the list itself, so that the getter works for whichever view it is called on.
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
                    // Only the first set of counters; GetTakeoutNodeSets gives all of them.
                    // AutoBindPartNodes leaves at least one set, so the check for none matters for
                    // a view that has not been bound yet, where front() would be undefined.
                    const Part::Nodes nodes = pPart.mTakeoutNodes.empty() ? Part::Nodes() : pPart.mTakeoutNodes.front();
                    return std::vector<SceneObject*>(nodes.begin(), nodes.end());
                })
        .Method("GetEmotionNodes", [](Part& pPart) {
            // The children are read at the time of the call, not when the nodes are bound, so
            // those added to the root later are included. Without a root the list is empty.
            const SceneObject* root = pPart.mEmotionRoot.Get();
            return root ? std::vector<SceneObject*>(root->Children().begin(), root->Children().end())
                        : std::vector<SceneObject*>();
        });
    part.Method("GetTakeoutNodeSets",
                [](Part& pPart) {
                    // The order is that of mTakeoutNodes, and BindTakeout makes one pair of
                    // visitor points for each set. So a position in this list fits the same
                    // position in that of GetUpDownVisitorPoints.
                    std::vector<std::vector<SceneObject*>> sets;
                    for (const auto& nodes : pPart.mTakeoutNodes) {
                        sets.emplace_back(nodes.begin(), nodes.end());
                    }
                    return sets;
                })
        .Method("GetUpDownVisitorPoints",
                [](Part& pPart) {
                    // Each pair becomes a map with the up point at 1 and the down point at 2. The
                    // keys are written out, so the down point keeps its 2 even when there is no up
                    // point.
                    std::vector<std::map<int, SceneObject*>> points;
                    for (const auto& [up, down] : pPart.mUpVisitorPoints) {
                        points.push_back({{1, up}, {2, down}});
                    }
                    return points;
                })
        .Method("GetSpendingBoxNode",
                [](Part& pPart) {
                    // A map with the single key 1, whose value is null when the template has no
                    // box.
                    return std::map<int, SceneObject*>{{1, pPart.mSpendingBoxNode.Get()}};
                })
        .Method("GetBuildEffectNode", [](Part& pPart) { return pPart.mBuildEffectNode.Get(); })
        .Method("GetAnimator", [](Part& pPart) { return pPart.modelAnimator.Get(); })
        .Method("PlayAni", &Part::PlayAni)
        .Method("WaitAniEndAfterTrigger", &Part::WaitAniEndAfterTrigger);
}

/// The building below the pointer, or pNone.
int BuildingBelowPointer(int pNone) {
    // Two things may be absent: the camera's view, and a building that it reports as clicked. Both
    // lead to pNone, which each caller chooses for itself.
    const BuildCameraView* camera = BuildMapMgr::Instance().GetBuildCameraView();
    const Building3DView* building = camera ? camera->GetClick() : nullptr;
    return building ? building->OnGetBuildingId() : pNone;
}

void BindScenes(Script& pScript) {
    pScript.Class<BuildSceneView, Component>("BuildSceneView")
        .Method("OnSetDoubleClickCallBack", &BuildSceneView::OnSetDoubleClickCallBack)
        .Method("OnClickCallBack", &BuildSceneView::OnClickCallBack)
        .Method("OnSetDialogueName", &BuildSceneView::OnSetDialogueName)
        .Fields();
    // Scripts get a constructor for this one because it is plain data that they may make
    // themselves. The components here are bound without one.
    pScript.Class<LightSystemSetting::XPointData>("XPointData").Constructor<>().Fields();
    pScript.Class<LightSystemSetting, Component>("LightSystemSetting")
        .Method("SetLightSystem", &LightSystemSetting::SetLightSystem)
        .Fields();
    // The event is ignored, as the answer comes from the camera's view. Scripts get 0 for no
    // building, which is also the id that a view has after OnClear.
    pScript.Function("LuaHelper.CheckClickBuilding", [](PointerEvent) { return BuildingBelowPointer(0); });
}

}  // namespace

// Has to run before scripts or templates use these types by name.
void RegisterBuildings() {
    RegisterComponent<BuildPartView>("BuildPartView");
    RegisterComponent<BuildSceneView>("BuildSceneView");
    RegisterComponent<Building3DView>("Building3DView");
    RegisterComponent<BuildingView>("BuildingView");
    RegisterComponent<LightSystemSetting>("LightSystemSetting");
    // The binders share one signature, so a loop over their addresses will do. They are handed
    // over and not called, since there is no Script at hand here. A new binder has to be added to
    // this list to take effect.
    for (const auto bind : {&BindBuildings, &BindParts, &BindScenes}) {
        LuaMgr::Offer(bind);
    }
    // Here no building is -1 and not 0 as for scripts, so a view whose id is 0 can still be told
    // from empty ground.
    NonModelClickCheckHandler::BuildingAtPointer = [] { return BuildingBelowPointer(-1); };
}

}  // namespace Tolvar

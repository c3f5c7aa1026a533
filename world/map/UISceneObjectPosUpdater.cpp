/*
 * Keeps a marker of the interface over a building, visitor, obstacle or area while the building
 * camera moves and zooms. An Init_ method stores what to follow, once Begin has found that the
 * component's type fits. Camera callbacks, added in OnEnable and removed in OnDisable, then drive
 * UpdatePosition and UpdateScale, while visitor bubbles get their place in OnUpdate. Views are
 * looked up by number at each update, so the marker holds no reference to one that may leave.
 */
#include "world/map/UISceneObjectPosUpdater.h"

#include "engine/core/NamedEnum.h"
#include "framework/logging/QsDebug.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "world/buildings/Building3DView.h"
#include "world/camera/BuildCameraView.h"
#include "world/characters/EntityView.h"
#include "world/map/BuildMapMgr.h"

#include <algorithm>
#include <cmath>

using Engine::SceneObject;

namespace Tolvar::Build {
namespace {

using Kind = UISceneObjectPosUpdater::ESceneObjectPosUpdaterType;

// Limits for the zoom in UpdateScale. The table below is indexed by the type's numeric value, so
// its rows must keep the order of ESceneObjectPosUpdaterType.
struct Range {
    float Min, Max;
};
/// The range of the scale that each type follows.
constexpr Range Scales[] = {{0.5f, 1e9f}, {0.2f, 1}, {0.3f, 1}, {0.5f, 1}, {0.5f, 1.3f}};

}  // namespace

void UISceneObjectPosUpdater::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(sceneObjectPosUpdaterType, needUpdateScaleNode, visitorEmotionNode, spendingBoxUINode,
                visitorChildNodeStateListeners, commonPosOffset, staysInParent, enableHeightFit, isCanMagnify,
                designHeight, heightFitAdjust, minHeightFitScale);
    pFields.MayBeEmpty(visitorEmotionNode, spendingBoxUINode);
}

// ---- Over what

bool UISceneObjectPosUpdater::Begin(std::initializer_list<Kind> pTypes, const char* pWanted) {
    // A type that does not fit is logged, and the Init_ method then leaves everything as it was.
    const bool fits = std::ranges::find(pTypes, sceneObjectPosUpdaterType) != pTypes.end();
    if (!fits) {
        const std::string wanted = pWanted ? std::string("： ") + pWanted + "\n 组件化类型" : "";
        ZelFramework::QsDebug::LogError(
            "初始化类型和组件类型不一致\n初始化类型" + wanted + ": " + Engine::NameOf(sceneObjectPosUpdaterType),
            "Build", Owner().InstanceId());
    }
    return fits;
}

void UISceneObjectPosUpdater::Init_BuildingType(int pBuildingId) {
    if (Begin({Kind::Building, Kind::BuildingIntroduce})) {
        mId = pBuildingId;
        // Before OnEnable there is no camera and no place is set yet; the Update() in OnEnable
        // makes up for it with the number stored here.
        Update();
    }
}

void UISceneObjectPosUpdater::Init_BuildingIntroduceType(int pBuildingId, const glm::vec3& pDescOffsetPos) {
    if (Begin({Kind::Building, Kind::BuildingIntroduce})) {
        mId = pBuildingId;
        // Used only for the type BuildingIntroduce; for Building it has no effect.
        mDescOffset = pDescOffsetPos;
        Update();
    }
}

void UISceneObjectPosUpdater::Init_VisitorBubbleType(int pVisitorId, Nodes pNeedUpdateScaleNode) {
    if (Begin({Kind::VisitorBubble})) {
        mId = pVisitorId;
        needUpdateScaleNode = std::move(pNeedUpdateScaleNode);
        Update();
    }
}

void UISceneObjectPosUpdater::Init_ObstacleItemType(int pObstacleGid, Nodes pNeedUpdateScaleNode) {
    if (Begin({Kind::ObstacleItem}, "ObstacleItemType")) {
        mId = pObstacleGid;
        needUpdateScaleNode = std::move(pNeedUpdateScaleNode);
        Update();
    }
}

void UISceneObjectPosUpdater::Init_AreaItemType(const glm::vec2& pAreaCellPoint, Nodes pNeedUpdateScaleNode) {
    if (Begin({Kind::AreaItem}, "AreaItemType")) {
        mAreaCellPoint = pAreaCellPoint;
        needUpdateScaleNode = std::move(pNeedUpdateScaleNode);
        Update();
    }
}

// ---- Its life

void UISceneObjectPosUpdater::OnWake() {
    // Kept from before any height fit: UpdateScale multiplies this value and not the current
    // scale, so repeated calls do not add up.
    mBaseScale = Owner().LocalScale();
    mEmotionPlace = visitorEmotionNode ? visitorEmotionNode->LocalPosition() : glm::vec3(0);
}

void UISceneObjectPosUpdater::OnEnable() {
    mCamera = Map().GetBuildCameraView();
    if (mCamera) {
        // The callback tells only of later changes, so the present zoom has to be fetched once.
        mZoomScale = mCamera->ZoomScale();
        mZoomListener = mCamera->mZoomCallBack.Add([this](float pScale) { OnZoom(pScale); });
        mDragListener = mCamera->mDragingCallBack.Add([this](const glm::vec3&) {
            // Bubbles are left out because OnUpdate places them in each frame anyway.
            if (sceneObjectPosUpdaterType != Kind::VisitorBubble) {
                UpdatePosition();
            }
        });
    }
    for (const auto& listener : visitorChildNodeStateListeners) {
        // An empty entry gets a 0, so that both lists keep the same indices and OnDisable can pair
        // them.
        mStateListeners.push_back(listener ? listener->onActiveStateChanged.Add([this](bool) { CountVisible(); }) : 0);
    }
    CountVisible();
    Update();
}

void UISceneObjectPosUpdater::CountVisible() {
    // Counted anew each time: what appears together with the marker tells of it once more.
    visibleChildNodeCount = static_cast<int>(std::ranges::count_if(
        visitorChildNodeStateListeners, [](const auto& pPart) { return pPart && pPart->Owner().Active(); }));
}

void UISceneObjectPosUpdater::OnDisable() {
    if (mCamera) {
        mCamera->mZoomCallBack.Remove(mZoomListener);
        mCamera->mDragingCallBack.Remove(mDragListener);
    }
    // Runs over what was registered, so nothing is removed when OnEnable has not added it.
    for (size_t i = 0; i < mStateListeners.size(); ++i) {
        if (visitorChildNodeStateListeners[i]) {
            visitorChildNodeStateListeners[i]->onActiveStateChanged.Remove(mStateListeners[i]);
        }
    }
    mStateListeners.clear();
    if (mBaseScale != glm::vec3(0)) {  // one that grows from nothing keeps what it has reached
        Owner().SetLocalScale(mBaseScale);
    }
}

void UISceneObjectPosUpdater::OnUpdate() {
    // A bubble with none of its parts showing is not moved until one appears.
    if (sceneObjectPosUpdaterType == Kind::VisitorBubble && visibleChildNodeCount > 0) {
        Update();
    }
}

// A bubble only changes its size here, since OnUpdate moves it. BuildingIntroduce merely remembers
// the zoom, which its place does not depend on. The others are placed and scaled anew.
void UISceneObjectPosUpdater::OnZoom(float pScale) {
    mZoomScale = pScale;
    if (sceneObjectPosUpdaterType == Kind::VisitorBubble) {
        UpdateScale();
    } else if (sceneObjectPosUpdaterType != Kind::BuildingIntroduce) {
        // Lets the next UpdatePosition place the spending box again, which it otherwise does just
        // once.
        mIsSpendingBoxPlaced = false;
        Update();
    }
}

void UISceneObjectPosUpdater::Update() {
    if (Live()) {
        UpdatePosition();
        UpdateScale();
    }
}

// ---- Where and how large

glm::vec3 UISceneObjectPosUpdater::OnScreen(const glm::vec3& pPoint) const {
    // Relative to the parent's rectangle, because the result goes into a local position.
    return Map().On3DToUI(Owner().Parent(), pPoint);
}

glm::vec3 UISceneObjectPosUpdater::GetSprite3DPosition() const {
    const Building3DView* building = Map().mBuilding3DViewIdDic.Find(mId);
    return building ? Map().OnPosToMainUIPoint(building->OnGetSpritePos()) : glm::vec3(0);
}

void UISceneObjectPosUpdater::UpdatePosition() {
    if (!Live() || !mCamera) {
        return;
    }
    const float zoom = mZoomScale;
    const auto put = [this](const glm::vec3& pPlace) { Owner().SetLocalPosition(pPlace + commonPosOffset); };
    // Obstacles have numbers of their own, hence the separate record. Bubbles and areas do not use
    // the result.
    const Building3DView* building = sceneObjectPosUpdaterType == Kind::ObstacleItem
                                         ? Map().mObstacleGid3DViewDic.Find(mId)
                                         : Map().mBuilding3DViewIdDic.Find(mId);
    switch (sceneObjectPosUpdaterType) {
        case Kind::Building: {
            if (!building) {
                // A number without a view sends the marker to its parent's origin; with number 0
                // it stays where it is.
                if (mId != 0) {
                    Owner().SetLocalPosition(glm::vec3(0));
                }
                return;
            }
            const glm::vec2 icon = building->OnGetIconPoint();
            // The marker's own scale counts, so a larger one stands higher: icon.y = 40 at scale 1
            // gives 220.
            const float height = icon.y + Owner().LocalScale().x * 180;
            // Zoom 0 gives the offset (-12, -98), zoom 1 gives (icon.x, height). With icon.x = 20
            // and height = 220, zoom 0.5 lies halfway at (4, 61). std::lerp does not clamp, so a
            // zoom above 1 carries on along the same line.
            put(OnScreen(building->OnGetFocusCellPos()) +
                glm::vec3(std::lerp(-12.0f, icon.x, zoom), std::lerp(-98.0f, height, zoom), 0));
            // The exchange stands last, so the flag is set only when both boxes exist. Drags then
            // leave the box alone until OnZoom clears the flag.
            if (SceneObject* box = building->OnGetSpendingBoxNode();
                box && spendingBoxUINode && !std::exchange(mIsSpendingBoxPlaced, true)) {
                spendingBoxUINode->SetLocalPosition(Map().On3DToUI(spendingBoxUINode->Parent(), box->Position()));
            }
            return;
        }
        case Kind::VisitorBubble: {
            const Visitor::EntityView* visitor = Map().mEntityViewIdDic.Find(mId);
            if (!visitor) {
                if (visitorEmotionNode) {
                    visitorEmotionNode->SetLocalPosition(glm::vec3(0));
                }
                return Owner().SetLocalPosition(glm::vec3(0));
            }
            // At zoom 0.5 the bubble stands 105 above the visitor and not aside; at zoom 1 it is
            // 155 above and 5 to the right.
            const float rise = 100 * zoom + 55;
            put(OnScreen(visitor->Owner().Position()) + glm::vec3(10 * zoom - 5, rise, 0));
            if (visitorEmotionNode) {
                // Lowers the node by a quarter of the rise, 26.25 at zoom 0.5, always from the
                // place kept in OnWake, so that frames do not add up.
                visitorEmotionNode->SetLocalPosition(mEmotionPlace + glm::vec3(0, rise * -0.25f, 0));
            }
            return;
        }
        case Kind::ObstacleItem:
            return building ? put(OnScreen(building->OnGetSpritePos()) + glm::vec3(0, 50 * zoom, 0))
                            : Owner().SetLocalPosition(glm::vec3(0));
        case Kind::AreaItem: {
            glm::vec3 place = Map().OnCellePointToUI(Owner().Parent(), static_cast<int>(mAreaCellPoint.x),
                                                     static_cast<int>(mAreaCellPoint.y));
            if (staysInParent) {
                const Engine::Rectangle room = Owner().Parent()->Rect()->Rect();
                // What is cut off sideways is added to the height: x = 700 in a room that ends at
                // 500 becomes 500, and y grows by 200 before it is clamped as well. This needs a
                // parent with a rectangle.
                const float x = std::clamp(place.x, room.Min.x, room.Max().x);
                place.y += std::abs(place.x - x);  // above what the camera looks at
                place = {x, std::clamp(place.y, room.Min.y, room.Max().y), 0};
            }
            return put(place);
        }
        case Kind::BuildingIntroduce: {
            if (!building) {
                return Owner().SetLocalPosition(glm::vec3(0));
            }
            // Half the sprite's height in world units, by which the text hangs below the sprite's
            // position.
            const float half = Map().On2DPixelTo3D(building->OnGetSpriteSize().y, true) * 0.5f;
            return put(OnScreen(building->OnGetSpritePos() - glm::vec3(0, half, 0)) + mDescOffset);
        }
    }
}

void UISceneObjectPosUpdater::UpdateScale() {
    const auto type = static_cast<size_t>(sceneObjectPosUpdaterType);
    const bool onlyVisible =
        sceneObjectPosUpdaterType == Kind::ObstacleItem || sceneObjectPosUpdaterType == Kind::AreaItem;
    for (const auto& node : needUpdateScaleNode) {
        // Obstacles and areas skip hidden nodes, which keep their old scale until an update finds
        // them active.
        if (node && (!onlyVisible || node->Active())) {
            node->SetLocalScale(std::clamp(mZoomScale, Scales[type].Min, Scales[type].Max));
        }
    }
    if (enableHeightFit) {
        const auto* windows = ZelFramework::Core::LuaUIMgr::Instance();
        const float height = ZelFramework::Core::SafeAreaAdapter::ScreenSize().y *
                             (windows && windows->Canvas ? windows->Canvas->ScaleFactor : 1);
        // A height of 2400 for a design of 1920 gives 1.25, plus the adjustment. Without a usable
        // height on either side the fit is 1, which also avoids dividing by zero.
        float fit = height > 0 && designHeight > 0 ? height / designHeight + heightFitAdjust : 1;
        // Unless magnifying is allowed, the fit is capped at 1. The minimum is applied last and
        // therefore wins over that cap.
        fit = std::max(isCanMagnify ? fit : std::min(fit, 1.0f), minHeightFitScale);
        Owner().SetLocalScale(mBaseScale * fit);
    }
}

}  // namespace Tolvar::Build

/*
 * Runs one building in the scene: its footprint on the grid, its placing by drag or arrows, and
 * its picture, click box and effects. A text of digits gives the local cells; each change of
 * position snaps to the grid, turns them into cells of the land and tells the Move callback.
 * Markers, each covering a block of two by two cells, show where it can stand. The map's
 * dictionaries find the view by id, obstacle number or collider, so identity and box have to be
 * taken back there too, which OnClear does along with releasing the effects.
 */
#include "world/buildings/Building3DView.h"

#include "engine/animation/Tween.h"
#include "engine/render/Camera.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "framework/timers/TimerService.h"
#include "resources/IResService.h"
#include "ui/anim/AnimatorExtension.h"
#include "ui/widgets/EffectScale.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/NumberUtil.h"

#include <algorithm>
#include <utility>

using Engine::SceneObject;
using Engine::SpriteRenderer;
using Engine::Tweens;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Build {
namespace {

// Orders while it is being placed.
constexpr int TopLayer = 300, MiddleLayer = 200, BelowLayer = 100;
constexpr const char* TipsEffect = "template_build_enteredit";
constexpr float DoingEffectWidth = 616;  // of the picture that effects are made for

// Takes the handle by reference and empties it, so a second call does nothing and the object is
// not given back twice.
void Release(Engine::Handle<SceneObject>& pObject) {
    if (pObject) {
        ZelDriver::GlobalResSvc->ReleaseInstance(pObject);
    }
    pObject = nullptr;
}

void ReleaseAll(std::vector<Engine::Handle<SceneObject>>& pObjects) {
    for (auto& object : pObjects) {
        Release(object);
    }
    pObjects.clear();
}

// Starts from the present alpha, so a fade that is cut short goes on without a jump. The owner is
// set as the target because Kill finds running fades by it; without that, two fades could write
// the same colour.
void Fade(SpriteRenderer& pMarker, float pAlpha, float pSeconds, std::function<void()> pDone = {}) {
    Tweens::Kill(pMarker.Owner());
    Tweens::Value<float>(pMarker.Color.a, pAlpha, pSeconds,
                         [&pMarker](const float& pValue) { pMarker.Color.a = pValue; })
        .SetTarget(&pMarker.Owner())
        .OnComplete(std::move(pDone));
}

}  // namespace

void Building3DView::OnWake() {
    // The map keeps one such view, so the last one to wake replaces the one before.
    Map().mBuilding3DView = this;
    if (!mContent) {
        HLog::Error("======> 请检查 建筑template 结构{0}", Owner().Name);
        return;
    }
    if (mDirectionPos) {
        mDirectionPos->SetLayerOfTree(BuildMapMgr::Layer_Build);
    }
    OnShowTips(false);
}

// ---- Footprint

int Building3DView::BlockOf(const CellPoint& pLocal) const {
    // Gives the marker for a local cell, or -1 when the cell lies outside the blocks. With mScope
    // 6 there are 3 blocks a side: cell (4, 2) is in block (2, 1), which is marker 1 * 3 + 2 = 5.
    // Overturned, the same square of the config is cell (2, 4) in block (1, 2), and the swapped
    // formula gives 5 again, so a marker keeps its square. With an odd mScope the last row and
    // column have no marker.
    const int side = mScope / 2;
    const int x = pLocal.x / 2, y = pLocal.y / 2;
    return x >= side || y >= side ? -1 : mIsOverturn ? x * side + y : y * side + x;
}

void Building3DView::ReadCells(std::string_view pCells) {
    // pCells holds one digit per cell, row by row, and a 1 means that the building covers the
    // cell. OnCanBuild gets positions in the list made here, so its order matters to callers.
    mLocalCellPointList.clear();
    mBlocks.clear();
    for (int row = 0; row < mScope; ++row) {
        for (int column = 0; column < mScope; ++column) {
            const auto index = static_cast<size_t>(column + row * mScope);
            // The length is checked first; a text that is too short leaves the remaining cells
            // uncovered.
            if (index >= pCells.size() || NumberUtil::OnIntParse(pCells.substr(index, 1)) != 1) {
                continue;
            }
            const CellPoint cell = mIsOverturn ? CellPoint{row, column} : CellPoint{column, row};
            mLocalCellPointList.push_back(cell);
            // A -1 turns into a huge number here and so fails the check below without a test of
            // its own.
            const auto block = static_cast<size_t>(BlockOf(cell));
            // Up to four cells share a block, hence the check for repeats. The smaller of the two
            // lists is the limit, because OnCellShow uses these numbers on both lists without
            // checking them again.
            if (block < std::min(mCellList.size(), mBlackCellList.size()) && std::ranges::count(mBlocks, block) == 0) {
                mBlocks.push_back(block);
            }
        }
    }
    // An overturned building is its mirror image, so these roots are flipped along x to match the
    // swapped cells.
    for (SceneObject* root : {mSpriteRoot.Get(), mDirectionRoot.Get(), mSkeletalEffectRoot.Get(), mEffectRoot.Get()}) {
        if (root) {
            root->SetLocalScale({mIsOverturn ? -1.0f : 1.0f, 1, 1});
        }
    }
}

void Building3DView::OnSetCellConfig(int pScope, std::string_view pCells, bool pIsOverturn) {
    mScope = pScope;
    mIsOverturn = pIsOverturn;
    ReadCells(pCells);
    // The cells of the land stay empty until the position is next updated or the building is
    // overturned, as both call RefreshWorldCells.
    mWolrdCellPointList.clear();
    mCellOffset = {};
    if (mScope >= 2) {
        // The offset leads from the last covered cell to the middle. With mScope 4 and all cells
        // covered, the last is (3, 3) and the middle is 3 / 2 = 1, which gives (-2, -2). With no
        // covered cell, (0, 0) is taken as the last.
        const auto place = [&](const CellPoint& pCell) { return pCell.OnIndex(mScope); };
        const auto last = std::ranges::max_element(mLocalCellPointList, {}, place);
        const CellPoint cell = last == mLocalCellPointList.end() ? CellPoint() : *last;
        const int center = (mScope - 1) / 2;
        mCellOffset = {center - cell.x, center - cell.y};
    }
}

void Building3DView::OnOverturn(bool pIsOverturn, std::string_view pCells) {
    mIsOverturn = pIsOverturn;
    ReadCells(pCells);
    RefreshWorldCells();
    // Told even though the building stays at its cell, because the cells that it covers have
    // changed.
    Tell(mCallBacks.Move, mWolrdCellPointList, mCellPoint.x, mCellPoint.y);
}

// ---- Place

void Building3DView::OnSetPos(int pCellX, int pCellY) {
    Owner().SetPosition(Map().OnCellePointTo3D(pCellX, pCellY));
    OnUpdatePos();
}

void Building3DView::OnUpdatePos() {
    // The position is turned into a cell, evened and turned back, so a free position such as that
    // of a drag snaps to the grid.
    const CellPoint cell = Map().On3DToCellPoint(Owner().Position()).Even();
    Owner().SetPosition(Map().OnCellePointTo3D(cell));
    if (mScope > 0) {
        const glm::vec2 place = Map().On3DTo2D(Owner().Position());
        // The origin of the local cells on the flat map. It lies mScope + 1 cell heights below the
        // building's place, so 5 heights for a scope of 4.
        mPointZero = {place.x, place.y - Map().CellHeight() * static_cast<float>(mScope + 1)};
        RefreshWorldCells();
    }
    // Told only when the cell changes, so a drag within one cell stays quiet. The cells of the
    // land are refreshed before this, since the callback receives them.
    if (cell != mCellPoint) {
        mCellPoint = cell;
        Tell(mCallBacks.Move, mWolrdCellPointList, cell.x, cell.y);
    }
}

void Building3DView::RefreshWorldCells() {
    mWolrdCellPointList.clear();
    for (const CellPoint& cell : mLocalCellPointList) {
        const auto block = static_cast<size_t>(BlockOf(cell));
        if (block < std::min(mCellList.size(), mBlackCellList.size())) {
            // Each cell of a block moves the shared marker, so the last one in the list decides
            // where it stands. The coloured marker lies 0.2 above the dark one, which keeps the
            // two from coinciding.
            const glm::vec3 place = Map().OnCellePointTo3D(cell, {mPointZero.x, mPointZero.y - Map().CellHeight()});
            mCellList[block]->Owner().SetPosition(place + glm::vec3(0, 0.2f, 0));
            mBlackCellList[block]->Owner().SetPosition(place);
        }
        mWolrdCellPointList.push_back(Map().On3DToCellPoint(Map().OnCellePointTo3D(cell, mPointZero)));
    }
}

static glm::vec3 OnGround(const Engine::Ray& pRay) {
    // Follows the ray to height 0. From height 10 with a direction of -0.5 in y, the quotient is
    // -20, so the point is 20 directions along the ray. The ray must not be level, as that would
    // divide by zero.
    return pRay.Origin - pRay.Direction * (pRay.Origin.y / pRay.Direction.y);
}

void Building3DView::DragMove() {
    Engine::Camera& camera = *Map().Camera();
    const glm::vec3 ground = OnGround(Map().OnScreenPointToRay());
    // The first call of a drag keeps the distance from the ground below the pointer to the
    // building, so that the building does not jump to the finger. TriggerDragEndCallBack forgets
    // it.
    if (!mGrabbed) {
        mGrabbed = Owner().Position() - ground;
    }
    // The building's position stays on the screen, even when a finger that holds its edge drags it further.
    const glm::vec2 place(camera.WorldToScreen(ground + *mGrabbed));
    Owner().SetPosition(OnGround(camera.ScreenRay(glm::clamp(place, glm::vec2(0), camera.PixelSize()))));
    // Snaps the position just set. The next step starts from the pointer again and not from the
    // snapped place, so rounding does not add up over a drag.
    OnUpdatePos();
}

void Building3DView::ChangePosByClickDirection(int pDirection) {
    // Directions 1 to 4 move by two cells, which is one block, in the order of the arrows in
    // OnSetDirection. Other numbers give no step. Overturned, x and y change places: direction 1
    // moves by (0, -2) instead of (-2, 0).
    constexpr CellPoint Steps[] = {{}, {-2, 0}, {2, 0}, {0, 2}, {0, -2}};
    const CellPoint step = pDirection > 0 && pDirection < 5 ? Steps[pDirection] : CellPoint();
    OnSetPos(mCellPoint.x + (mIsOverturn ? step.y : step.x), mCellPoint.y + (mIsOverturn ? step.x : step.y));
    Map().mSceneClickEnable = false;  // the release of this press is no tap on the land
    // The callback asks for the map anew and does not hold this view, so clicks return even if the
    // view is gone by then.
    ZelDriver::GlobalTimerSvc->AddFrame(1, [](int) { Map().mSceneClickEnable = true; });
}

// ---- While it is being placed

void Building3DView::ShowDirections(bool pEnable) {
    for (const auto& arrow : mDirectionList) {
        arrow->Owner().SetActive(pEnable);
    }
    if (mDirectionPos) {
        mDirectionPos->SetActive(pEnable);
    }
}

void Building3DView::OnSetDirection(int pCellX, int pCellY) {
    const glm::vec3 center = Map().OnGetCenterPos(mWolrdCellPointList);
    // The arrows stand one block beyond half the size: for 4 cells that is 4 / 2 + 1 = 3 steps
    // from the centre.
    const int x = pCellX / 2 + 1, y = pCellY / 2 + 1;
    const CellPoint places[] = {{-x, 0}, {x, 0}, {0, y}, {0, -y}};
    const glm::vec3 origin = Map().OnSelfCellePointTo3D(0, 0);
    for (size_t i = 0; i < std::min(mDirectionList.size(), std::size(places)); ++i) {
        const CellPoint place = mIsOverturn ? CellPoint{places[i].y, places[i].x} : places[i];
        // The conversion gives a point and not a distance, so the point of (0, 0) is subtracted to
        // get the offset from the centre.
        const glm::vec3 position = center + Map().OnSelfCellePointTo3D(place.x, place.y) - origin;
        mDirectionList[i]->Owner().SetPosition(position);
        // The children named "1" to "4" follow their arrows, so that the place to touch is where
        // the arrow is seen.
        if (SceneObject* touched = mDirectionPos ? mDirectionPos->Find(std::to_string(i + 1)) : nullptr) {
            touched->SetPosition(position);
        }
    }
}

void Building3DView::OnCanBuild(std::span<const int> pCansCell, std::span<const int> pCanNotCell) {
    constexpr float Alpha = 0.5f, FadeTime = 0.5f;
    constexpr glm::vec3 Green = {0, 1, 0}, Red = {1, 0, 0};
    // Marks from the last call are kept, so only markers whose state differs are changed below.
    // OnCellShow clears them, which starts a new round.
    mMarks.resize(mCellList.size());
    const auto mark = [&](int pIndex, Mark pMark) {
        if (pIndex < 0 || static_cast<size_t>(pIndex) >= mLocalCellPointList.size()) {
            return;
        }
        const auto block = static_cast<size_t>(BlockOf(mLocalCellPointList[static_cast<size_t>(pIndex)]));
        // Leaving an unchanged marker alone also lets its running fade go on; restarting it at
        // each call would keep it from finishing.
        if (block >= mCellList.size() || mMarks[block] == pMark) {
            return;
        }
        SpriteRenderer& marker = *mCellList[block];
        // Only a marker that had no mark and becomes free fades in. In all other cases the new
        // colour shows at once with the full alpha of 0.5.
        const bool appears = std::exchange(mMarks[block], pMark) == Mark::None && pMark == Mark::Free;
        Tweens::Kill(marker.Owner());
        marker.Color = glm::vec4(pMark == Mark::Free ? Green : Red, appears ? 0 : Alpha);
        if (appears) {
            Fade(marker, Alpha, FadeTime);
        }
    };
    for (const int index : pCansCell) {
        mark(index, Mark::Free);
    }
    // Taken cells come after the free ones, so a block with cells of both kinds ends up red.
    for (const int index : pCanNotCell) {
        mark(index, Mark::Taken);
    }
    if (mSpriteRenderer) {
        // With a taken cell the picture gets 150, above the dark markers at 100 but below the
        // coloured ones at 200, so that the red can be seen. Otherwise it covers both with 300.
        mSpriteRenderer->Order = pCanNotCell.empty() ? TopLayer : BelowLayer + 50;
    }
}

void Building3DView::OnCellShow(bool pEnable) {
    mMarks.clear();
    for (const size_t block : mBlocks) {
        for (SpriteRenderer* marker : {mCellList[block].Get(), mBlackCellList[block].Get()}) {
            SceneObject& object = marker->Owner();
            // Needed for hiding as well, since the marker has to be active to be seen fading; it
            // is switched off when the fade is done. Any earlier fade is stopped first, so that a
            // hide in progress does not work against a new show.
            object.SetActive(true);
            Tweens::Kill(object);
            if (!pEnable) {
                Fade(*marker, 0, 0.2f, [&object] { object.SetActive(false); });
            } else {
                // Both markers start invisible. The dark one fades in below, while the coloured
                // one waits for OnCanBuild to give it a colour.
                marker->Color.a = 0;
            }
        }
        if (pEnable) {
            Fade(*mBlackCellList[block], 0.42f, 0.3f);
        }
    }
    if (mMeshTemplate) {
        mMeshTemplate->SetLocalScale(pEnable ? 2.0f : 1.0f);  // easier to hit
        // While placing, the box leaves the layer that BuildSceneView casts its ray at, so that
        // ray does not meet it.
        mMeshTemplate->SetLayerOfTree(pEnable ? BuildMapMgr::Layer_BuildBox : BuildMapMgr::Layer_3D);
    }
    ShowDirections(pEnable);
}

void Building3DView::SetOrders(int pPicture, int pFilling, int pEdge) {
    if (mSpriteRenderer) {
        mSpriteRenderer->Order = pPicture;
    }
    for (const auto& marker : mCellList) {
        marker->Order = pFilling;
    }
    for (const auto& marker : mBlackCellList) {
        marker->Order = pEdge;
    }
}

void Building3DView::OnSetDrag(bool pEnable) {
    if (pEnable) {
        // The tips belong to the time before the drag and go first. Without a drag all orders
        // return to 0, whatever OnSetIs3D had set.
        OnShowTips(false);
        SetOrders(TopLayer, MiddleLayer, BelowLayer);
    } else {
        SetOrders(0, 0, 0);
    }
    OnCellShow(pEnable);
}

void Building3DView::OnShowTips(bool pEnable) {
    // The old effect is released in either case, so there is never more than one, and false needs
    // no branch of its own.
    Release(mEnterEditEffect);
    if (pEnable && mEffectRoot) {
        mEnterEditEffect = ZelDriver::GlobalResSvc->Instantiate(TipsEffect, {mEffectRoot});
        if (mEnterEditEffect) {
            // Raised by the height of the picture, which is 0 when there is none.
            mEnterEditEffect->SetLocalPosition({0, Map().On2DPixelTo3D(OnGetSpriteSize().y, false), 0});
        }
    }
}

void Building3DView::CancelBuildStateByCameraMove() {
    // The effect doubles as the sign that the tips are showing; without it, a camera move leaves
    // the animation alone.
    if (mEnterEditEffect) {
        OnPlayAnimation("Idle", {});
        OnShowTips(false);
    }
}

void Building3DView::TriggerDragEndCallBack() {
    // The state of the drag is cleared before the callback, so the callback already finds it
    // ended.
    mGrabbed.reset();
    Map().mBuildDragMoveEnable = false;
    Tell(mCallBacks.DragEnd);
}

// ---- Look

void Building3DView::OnSetSprite(const std::string& pSpritePath, const glm::vec3& pPosition) {
    if (!mSpriteRenderer) {
        return;
    }
    mSpriteRenderer->Owner().SetActive(true);
    mSpriteRenderer->Sprite = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pSpritePath);
    // An empty path changes the picture but leaves its position as it was.
    if (!pSpritePath.empty()) {
        mSpriteRenderer->Owner().SetLocalPosition(pPosition);
    }
}

glm::vec3 Building3DView::OnGetSpritePos() const {
    if (!mSpriteRenderer) {
        HLog::Error("======> mSpriteRenderer is null");
        return glm::vec3(0);
    }
    return mSpriteRenderer->Owner().Position();
}

glm::vec2 Building3DView::OnGetSpriteSize() const {
    return mSpriteRenderer && mSpriteRenderer->Sprite ? mSpriteRenderer->Sprite->Pixels : glm::vec2(0);
}

void StandPicture(SceneObject& pPicture, int pIs3d, float pAngleRaised) {
    // pIs3d picks the tilt: 0 gives 90 degrees, 1 gives 45, 2 gives pAngleRaised and 3 gives 0.
    // Other numbers change nothing.
    const float angles[] = {90, 45, pAngleRaised, 0};
    if (pIs3d < 0 || pIs3d >= static_cast<int>(std::size(angles))) {
        return;
    }
    // It is the parent that is moved, so the picture must have one. Only kind 2 is raised; the
    // others return it to the origin, which undoes an earlier raise.
    pPicture.Parent()->SetLocalPosition(pIs3d == 2 ? glm::vec3(0, 2, -2) : glm::vec3(0));
    pPicture.SetLocalAngles({angles[pIs3d], 0, 0});
    // Stretched in height to make up for the slanted camera: a sine of 0.5 would double it. Kind 1
    // is left unstretched.
    pPicture.SetLocalScale({1, pIs3d == 1 ? 1 : 1 / Map().SinCameraAngle(), 1});
}

void Building3DView::OnSetIs3D(int pIs3d, const std::string& pBoxName) {
    if (!mSpriteRenderer) {
        return;
    }
    // With a raised angle of 0, kinds 2 and 3 are tilted alike here and differ only in the place
    // of the parent.
    StandPicture(mSpriteRenderer->Owner(), pIs3d, 0);
    if (pIs3d == 0) {
        mSpriteRenderer->Order = -1;
    }
    SetBoxTemplate(pBoxName);
}

void Building3DView::ReleaseBox() {
    // The entry goes before the box is released, because its key is read from the collider's
    // object.
    if (mMeshCollider) {
        Map().mBuilding3DViewDic.Remove(mMeshCollider->Owner().InstanceId(), *this);
    }
    mMeshCollider = nullptr;
    Release(mMeshTemplate);
}

void Building3DView::SetBoxTemplate(const std::string& pName) {
    // An empty name keeps the present box. The caller has checked mSpriteRenderer, whose object
    // becomes the parent below.
    if (pName.empty()) {
        return;
    }
    ReleaseBox();
    mMeshTemplate = ZelDriver::GlobalResSvc->Instantiate(pName, {&mSpriteRenderer->Owner()});
    if (!mMeshTemplate) {
        return;
    }
    mMeshTemplate->SetLocalScale(1);
    mMeshCollider = mMeshTemplate->Find<Engine::Collider>("mesh");
    if (mMeshCollider) {
        // Lets the map get from a collider to its building. The key is the id of the collider's
        // object, so ReleaseBox has to run before another box takes its place.
        Map().mBuilding3DViewDic.Add(mMeshCollider->Owner().InstanceId(), *this);
    }
}

void Building3DView::OnSetBoxCollider(bool pEnable) {
    if (mMeshCollider) {
        mMeshCollider->SetEnabled(pEnable);
    }
}

SceneObject* Building3DView::MakeEffect(const std::string& pName, const glm::vec3& pPosition) {
    SceneObject* effect = pName.empty() ? nullptr : ZelDriver::GlobalResSvc->Instantiate(pName, {mEffectRoot});
    if (effect) {
        effect->SetLocalRotation(glm::quat(1, 0, 0, 0));
        effect->SetLocalScale(1);
        // A position of almost zero means that none was given, and the effect stays at its root.
        // The limit is for the squared length, so it stands for a length of 0.00001. Other
        // positions are in the world, not relative to the root.
        if (glm::dot(pPosition, pPosition) < 1e-10f) {
            effect->SetLocalPosition(glm::vec3(0));
        } else {
            effect->SetPosition(pPosition);
        }
    }
    return effect;
}

void Building3DView::OnSetEffect(bool pResident, std::string_view pEffects, EBuildingType pType, BuildState pState,
                                 bool pIsPlace, const glm::vec3& pPosition) {
    // Only the passing effects are cleared. Resident ones stay and add up over calls until
    // ClearResidentEffect.
    ClearEffect();
    if (pEffects.empty() || !mEffectRoot) {
        return;
    }
    mEffectRoot->SetActive(true);
    const bool isDecoration = pType == EBuildingType::GlobalDecoration;
    if (!isDecoration && pType != EBuildingType::Building && pType != EBuildingType::Obstacles) {
        return;
    }
    // Splits at commas and semicolons. For "a,b;c", begin is 0, 2 and 4 and then 6, which is past
    // the size of 5 and ends the loop. An empty name makes no effect but still counts in index.
    for (size_t begin = 0, index = 0; begin <= pEffects.size(); ++index) {
        const size_t end = std::min(pEffects.find_first_of(",;", begin), pEffects.size());
        const std::string name(pEffects.substr(begin, end - begin));
        begin = end + 1;
        const bool isPlacing = isDecoration && index == 0;  // seen once, when it is put down
        SceneObject* effect =
            isPlacing && !pIsPlace ? nullptr : MakeEffect(name, isDecoration ? glm::vec3(0) : pPosition);
        if (!effect) {
            continue;
        }
        (pResident ? mResidentEffectList : mEffectList).emplace_back(effect);
        // The effect of placing is centred on the covered cells. Before there are any, it stays at
        // the effect root.
        if (isPlacing && !mWolrdCellPointList.empty()) {
            effect->SetPosition(Map().OnGetCenterPos(mWolrdCellPointList));
        }
        if (isDecoration || pState != BuildState::Doing) {
            continue;
        }
        if (auto* scale = effect->Get<Effect::EffectScale>(); !scale) {
            HLog::Error("======> 这个特效没挂EffectScale脚本  {0}", effect->Name);
        } else if (mSpriteRenderer && mSpriteRenderer->Sprite) {
            // Fits the effect to the width of the picture: at 308 pixels it is scaled by 308 / 616
            // = 0.5.
            scale->OnSetScale(OnGetSpriteSize().x / DoingEffectWidth);
        }
    }
}

void Building3DView::ClearEffect() {
    ReleaseAll(mEffectList);
}

void Building3DView::ClearResidentEffect() {
    ReleaseAll(mResidentEffectList);
}

void Building3DView::OnPlayAnimation(const std::string& pName, std::function<void()> pCallBack) {
    auto* animation = Owner().Get<Engine::Skeleton>();
    // pCallBack is only handed on when something plays. Without a skeleton, or while the building
    // is inactive, it is not called.
    if (animation && Owner().Active()) {
        SkeletalUtil::PlayAnim(*animation, pName, {.complete = std::move(pCallBack)});
    }
}

// ---- What it is

void Building3DView::OnSetObstacleGid(int pGid) {
    Map().mObstacleGid3DViewDic.Move(mObstacleGid, pGid, *this);
}

void Building3DView::OnSetBuildingId(int pId) {
    // Giving an id drops the obstacle number, so an obstacle that needs both has to get its number
    // after its id.
    OnSetObstacleGid(0);
    Map().mBuilding3DViewIdDic.Move(mBuildingId, pId, *this);
}

void Building3DView::OnSetConfigData(const glm::vec2& pIconPoint, SceneObject* pSpendingBoxNode,
                                     const CellPoint& pFocusCell) {
    mIconPoint = pIconPoint;
    mSpendingBoxNode = pSpendingBoxNode;
    mFocusCell = pFocusCell;
    // Scripts read this to learn whether the icon, box and focus cell have been set;
    // ForgetIdentity takes it back.
    mSetConfigDataed = true;
}

glm::vec3 Building3DView::OnGetFocusCellPos() const {
    // Cell (0, 0) stands for no focus cell, so it cannot be chosen as one.
    return mFocusCell == CellPoint() ? Owner().Position() : Map().OnCellePointTo3D(mFocusCell);
}

void Building3DView::ForgetIdentity() {
    OnSetBuildingId(0);
    // After ReleaseBox, as in OnClear, there is no collider left and this is skipped. It matters
    // when identity is dropped while the box stays.
    if (mMeshCollider) {
        Map().mBuilding3DViewDic.Remove(mMeshCollider->Owner().InstanceId(), *this);
    }
    mCallBacks = {};
    mSetConfigDataed = false;
    mSpendingBoxNode = nullptr;
    mIconPoint = glm::vec2(0);
    mFocusCell = {};
    // With the cell back at (0, 0), the next update of the position tells Move for any other cell,
    // even the one where the building last stood.
    mCellPoint = {};
}

void Building3DView::OnClear() {
    // The box takes its own entry out of the map, so ForgetIdentity, which comes last, is left
    // with the ids, the callbacks and the config.
    ReleaseBox();
    OnShowTips(false);
    ClearEffect();
    ClearResidentEffect();
    ForgetIdentity();
}

}  // namespace Tolvar::Build

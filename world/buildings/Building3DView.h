#pragma once

#include "engine/animation/Skeleton.h"
#include "engine/core/Call.h"
#include "engine/physics/Collider.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Poolable.h"
#include "engine/scene/Templates.h"
#include "world/map/CellPoint.h"

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Tolvar::Build {

enum class EBuildingType { Node, Building, GlobalDecoration, Terrain, MetaAsset, Obstacles };
enum class BuildState { Node, Todo, Doing, Done };

/// A building, decoration, obstacle or piece of terrain in the home world. Scripts make it from the template, give it a
/// footprint on the cells, a picture and ids, and put it somewhere; while it is being placed, markers below it show where
/// it may stand. The footprint is a square of cells, in which each block of 2 by 2 shares its two markers.
///
///     view.OnSetCellConfig(4, "1111111111111111", false);
///     view.OnSetPos(12, 30);
class Building3DView : public Engine::Component, public Engine::Poolable {
public:
    // ---- Footprint and place

    /// pCells has a digit for each cell of the footprint, row by row, 1 where the building stands. Overturned, its rows
    /// become columns, and the picture is mirrored.
    void OnSetCellConfig(int pScope, std::string_view pCells, bool pIsOverturn);
    void OnOverturn(bool pIsOverturn, std::string_view pCells);
    /// Puts it on the cell, or the next one with even numbers.
    void OnSetPos(int pCellX, int pCellY);
    /// Puts the building on the cell that its object is on, or the next one with even numbers.
    void OnUpdatePos();
    /// Along with the pointer, until TriggerDragEndCallBack().
    void DragMove();
    /// A step towards an arrow, 1 to 4.
    void ChangePosByClickDirection(int pDirection);
    /// The way from the last occupied cell to the middle of the footprint.
    CellPoint OnGetCellOffset() const { return mCellOffset; }
    const CellPoint& GetCellPoint() const { return mCellPoint; }
    /// The occupied cells where it stands now.
    const std::vector<CellPoint>& GetWorldCells() const { return mWolrdCellPointList; }

    // ---- While it is being placed

    /// The building is drawn over everything else, with its markers and arrows.
    void OnSetDrag(bool pEnable);
    void OnCellShow(bool pEnable);
    /// Puts the arrows around a footprint of this size.
    void OnSetDirection(int pCellX, int pCellY);
    /// Green and red cells, by their places among the occupied ones.
    void OnCanBuild(std::span<const int> pCansCell, std::span<const int> pCanNotCell);
    /// What says that a longer press lifts it.
    void OnShowTips(bool pEnable);
    /// The player moves the land instead.
    void CancelBuildStateByCameraMove();

    // ---- Look

    /// An empty path is no picture. The place is that within the object.
    void OnSetSprite(const std::string& pSpritePath, const glm::vec3& pPosition);
    glm::vec3 OnGetSpritePos() const;
    /// The size of the picture, in pixels.
    glm::vec2 OnGetSpriteSize() const;
    /// How the picture stands, see StandPicture. pBoxName is the template of what can be touched of it.
    void OnSetIs3D(int pIs3d, const std::string& pBoxName);
    void OnSetBoxCollider(bool pEnable);
    /// Effects by their templates, with ',' or ';' between them. They take the place of the last ones; resident ones stay
    /// until OnClear.
    void OnSetEffect(bool pResident, std::string_view pEffects, EBuildingType pType, BuildState pState, bool pIsPlace,
                     const glm::vec3& pPosition);
    void ClearEffect();
    void ClearResidentEffect();
    /// Plays an animation. Nothing plays on an inactive object, and nothing is called back.
    void OnPlayAnimation(const std::string& pName, std::function<void()> pCallBack);

    // ---- What it is

    EBuildingType mBuildType = EBuildingType::Node;
    void OnSetBuildingId(int pId);
    int OnGetBuildingId() const { return mBuildingId; }
    void OnSetObstacleGid(int pGid);
    /// Where interface parts and the camera look for it; the cell (0, 0) is its own place.
    void OnSetConfigData(const glm::vec2& pIconPoint, Engine::SceneObject* pSpendingBoxNode,
                         const CellPoint& pFocusCell);
    bool SetConfigDataed() const { return mSetConfigDataed; }
    Engine::Collider* ClickMeshCollider() const { return mMeshCollider; }
    const glm::vec2& OnGetIconPoint() const { return mIconPoint; }
    Engine::SceneObject* OnGetSpendingBoxNode() const { return mSpendingBoxNode; }
    glm::vec3 OnGetFocusCellPos() const;

    /// Whoever places it, or waits for taps on it. Each may be missing.
    struct CallBacks {
        std::function<void()> Click, DoubleClick, Drag, DragEnd, LongPressed;
        std::function<void(bool pIsPressing, bool pIsPressingTips)> LongPressTips;
        /// Told after each change of place: the building's cells, and the one by which it is placed.
        std::function<void(const std::vector<CellPoint>& pCells, int pCellX, int pCellY)> Move;
    } mCallBacks;
    void TriggerClickCallBack() const { Tell(mCallBacks.Click); }
    void TriggerDoubleClickCallBack() const { Tell(mCallBacks.DoubleClick); }
    void TriggerLongPressedCallBack() const { Tell(mCallBacks.LongPressed); }
    void TriggerLongPressTipsCallBack(bool pIsPressing, bool pIsPressingTips) const {
        Tell(mCallBacks.LongPressTips, pIsPressing, pIsPressingTips);
    }
    void TriggerDragCallBack() const { Tell(mCallBacks.Drag); }
    void TriggerDragEndCallBack();

    /// Gives back everything it has and forgets what it is.
    void OnClear();

    // ---- Parts of the template

    Engine::Handle<Engine::SceneObject> mContent, mSkeletalEffectRoot, mEffectRoot, mSpriteRoot, mDirectionRoot,
        mPartRoot;
    Engine::Handle<Engine::SceneObject> mDirectionPos;  ///< parent of what can be touched of the arrows, named 1 to 4
    Engine::Handle<Engine::SpriteRenderer> mSpriteRenderer;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> mDirectionList;             ///< the arrows
    std::vector<Engine::Handle<Engine::SpriteRenderer>> mCellList, mBlackCellList;  ///< a filling and an edge per block
    std::vector<Engine::Handle<Engine::SceneObject>> mBuildVisitorPosList, mInteractionList, mInteractionPosList;

    OVERRIDE_FIELDS(mContent, mSkeletalEffectRoot, mEffectRoot, mSpriteRoot, mDirectionRoot, mPartRoot, mDirectionPos,
                    mSpriteRenderer, mDirectionList, mCellList, mBlackCellList, mBuildVisitorPosList, mInteractionList,
                    mInteractionPosList)
    void OnWake() override;
    void OnRecycled() override { ForgetIdentity(); }
    void OnReleased() override { ForgetIdentity(); }

private:
    template <class Function, class... Args>
    static void Tell(Function pCallBack, const Args&... pArgs) {  // a copy: it may replace itself
        Engine::Call(pCallBack, pArgs...);
    }

    void ReadCells(std::string_view pCells);
    int BlockOf(const CellPoint& pLocal) const;
    void RefreshWorldCells();
    void ShowDirections(bool pEnable);
    void SetOrders(int pPicture, int pFilling, int pEdge);
    void SetBoxTemplate(const std::string& pName);
    void ReleaseBox();
    void ForgetIdentity();
    Engine::SceneObject* MakeEffect(const std::string& pName, const glm::vec3& pPosition);

    int mScope = 0;
    bool mIsOverturn = false;
    std::vector<CellPoint> mLocalCellPointList;  // occupied cells within the footprint
    std::vector<CellPoint> mWolrdCellPointList;  // … and on the land
    std::vector<size_t> mBlocks;                 // that have occupied cells
    enum class Mark { None, Free, Taken };
    std::vector<Mark> mMarks;  // of each block, while the building is being placed
    CellPoint mCellPoint;
    std::optional<glm::vec3> mGrabbed;  // from where the pointer holds it
    CellPoint mCellOffset;
    glm::vec2 mPointZero = glm::vec2(0);

    Engine::Handle<Engine::SceneObject> mMeshTemplate;  // what can be touched
    Engine::Handle<Engine::Collider> mMeshCollider;
    Engine::Handle<Engine::SceneObject> mEnterEditEffect;
    std::vector<Engine::Handle<Engine::SceneObject>> mEffectList, mResidentEffectList;

    int mBuildingId = 0;
    int mObstacleGid = 0;
    bool mSetConfigDataed = false;
    glm::vec2 mIconPoint = glm::vec2(0);
    Engine::Handle<Engine::SceneObject> mSpendingBoxNode;
    CellPoint mFocusCell;
};

/// Turns a picture as the column "Is3D" says: 0 flat on the ground, 1 facing the camera, 2 raised, 3 upright. All but the
/// second are stretched, so that they look as high as they are.
void StandPicture(Engine::SceneObject& pPicture, int pIs3d, float pAngleRaised);

}  // namespace Tolvar::Build

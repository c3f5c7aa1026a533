#pragma once

#include "engine/core/Curve.h"
#include "engine/physics/PhysicsWorld.h"
#include "framework/core/Singleton.h"
#include "world/map/CellPoint.h"
#include "world/map/MovePath.h"
#include "world/map/PathGrid.h"
#include "world/map/ViewRecords.h"

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

#include <functional>
#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

namespace Tolvar::Visitor {
class EntityView;
}

namespace Tolvar::Build {

namespace CloudFog {
class CloudFogView;
}
class Building3DView;
class BuildCameraView;

/// What a land's text says of a cell; see BuildMapMgr::OnGetLandCellDic.
enum class EBrushType { Node, Visitor, Area, Building, GlobalDecoration, SpecialVisitor, FixTimeObstacles };

/// How a card flies: each part of it changes along a curve of its own.
struct CardFlight {
    glm::vec3 ControlPoint, EndPoint;
    float Duration;
    Engine::Curve MoveCurve;
    float Scale;
    Engine::Curve ScaleXCurve;
    float Rotate;
    Engine::Curve RotateCurve;
    float Alpha;
    Engine::Curve AlphaCurve;
};

/// The land of the home world that is shown: a square grid of rhombic cells on the ground, seen by a camera tilted by 45
/// degrees. Whoever places something there converts with it. There are five kinds of places:
///
///     cell     (x, y), from 0 to the land's scope
///     map      pixels in a plane, 100 to a unit of the world, with a cell as wide and high as it looks
///     world    the ground at y = 0; its z grows against the map's y
///     screen   pixels of the building camera
///     UI       of a rectangle of the interface, or of what the main camera sees
///
///     BuildMapMgr& map = BuildMapMgr::Instance();
///     map.OnInitConfig(25.6f, 80);
///     house.SetPosition(map.OnCellePointTo3D(12, 30));
class BuildMapMgr : public ZelFramework::Utility::Singleton<BuildMapMgr> {
public:
    // Tags and layers of what stands there.
    static constexpr const char* PlayerTag = "Player";
    static constexpr const char* BuildBoxTag = "BuildBox";
    static constexpr const char* BuildBoxColliderTag = "BuildBoxCollider";
    static constexpr const char* BuildFreeArticleTag = "BuildFreeArticle";
    static constexpr int Layer_UI = 5, Layer_3D = 6, Layer_Build = 7, Layer_BuildBox = 8;
    static constexpr float CAMERA_ANGLE = 45;

    /// Half the height of a cell on the map, and how many cells a side of the land has.
    void OnInitConfig(float pCellHeight, int pScope);
    void OnResetPointZero(int pScope) { OnInitConfig(mCellHeight, pScope); }
    void OnSetBuildCamera(BuildCameraView* pView);

    float SinCameraAngle() const { return mSinCameraAngle; }
    float CellHeight() const { return mCellHeight; }
    float CellWidth() const { return mCellWidth; }
    int CellCount() const { return mCellCount; }
    /// The lower corner of cell (0, 0) on the map, and the ways from there to the next cells.
    glm::vec2 PointZero() const { return mPointZero; }
    glm::vec2 DirectionX() const { return mDirectionX; }
    glm::vec2 DirectionY() const { return mDirectionY; }
    Engine::Camera* Camera() const { return mCamera; }
    BuildCameraView* GetBuildCameraView() const;

    /// How much of the world the camera sees at size 1 of the screen's reference.
    static constexpr float mViewportCameraSize = 9.6f;

    // ---- Map and world. With pAngle a length counts as seen under the camera's angle.

    glm::vec3 On2DTo3D(const glm::vec2& pPosition, bool pAngle) const;
    float On2DPixelTo3D(float pLength, bool pAngle) const;
    glm::vec2 On3DTo2D(const glm::vec3& pPosition) const;

    // ---- Cells and world. Also for places outside the land. A lattice may begin at another point of the map.

    CellPoint On3DToCellPoint(const glm::vec3& pPosition) const { return On3DToCellPoint(pPosition, mPointZero); }
    CellPoint On3DToCellPoint(const glm::vec3& pPosition, const glm::vec2& pPointZero) const;
    glm::vec3 OnCellePointTo3D(int pCellX, int pCellY) const { return OnCellePointTo3D({pCellX, pCellY}, mPointZero); }
    glm::vec3 OnCellePointTo3D(const CellPoint& pPoint) const { return OnCellePointTo3D(pPoint, mPointZero); }
    glm::vec3 OnCellePointTo3D(const CellPoint& pPoint, const glm::vec2& pPointZero) const;
    /// The place of a building whose own origin is a corner of cell (0, 0).
    glm::vec3 OnSelfCellePointTo3D(int pCellX, int pCellY) const { return OnCellePointTo3D({pCellX, pCellY}, {0, 0}); }
    /// The centre of the cell that a point lies in.
    glm::vec3 OnRevised3DPos(const glm::vec3& pPosition) const { return OnCellePointTo3D(On3DToCellPoint(pPosition)); }
    /// The middle of all cells together; the world's origin when there are none.
    glm::vec3 OnGetCenterPos(std::span<const CellPoint> pCells) const;

    // ---- Screen. What needs the building camera throws when there is none.

    glm::vec2 OnScreenPointTo2D(float pCameraSize, const glm::vec2& pPosition) const;
    glm::vec2 OnScreenPointTo2D(const glm::vec2& pPosition) const;
    glm::vec3 OnScreenToWorldPoint(const glm::vec3& pPosition) const { return Eye().ScreenToWorld(pPosition); }
    /// The ray through the pointer.
    Engine::Ray OnScreenPointToRay() const;
    /// What the pointer is on; only on some layers, if any are given.
    std::optional<Engine::RayHit> OnRayCast(std::initializer_list<int> pLayers = {}) const;

    // ---- Interface

    /// Where a point of the world lies in a rectangle; without one, in what the main camera sees.
    glm::vec3 On3DToUI(const Engine::SceneObject* pRectangle, const glm::vec3& pPosition) const;
    glm::vec3 OnCellePointToUI(const Engine::SceneObject* pRectangle, int pCellX, int pCellY) const {
        return On3DToUI(pRectangle, OnCellePointTo3D(pCellX, pCellY));
    }
    /// The pointer in the global canvas.
    glm::vec3 OnMousePosToUI() const;
    /// Where the main camera sees what the building camera sees there.
    glm::vec3 OnPosToMainUIPoint(const glm::vec3& pPosition) const;
    glm::vec3 OnCellPointToMainUIPoint(int pCellX, int pCellY) const {
        return OnPosToMainUIPoint(OnCellePointTo3D(pCellX, pCellY));
    }
    /// The ground, and the cell, in the middle of the screen.
    glm::vec3 OnMainUICentreTo3D() const;
    CellPoint OnMainUICentreToCellPoint() const { return On3DToCellPoint(OnMainUICentreTo3D()); }

    // ---- The mask of the fog, a picture over the land whose sides follow its cells

    glm::ivec2 OnCellPointToMaskPixel(const CellPoint& pPoint, const glm::vec2& pWorldMax,
                                      const glm::ivec2& pMaskPixels) const;

    // ---- The texts of lands: a digit for each cell, row by row

    /// 1 for cells of a building, 2 for those from which it is used, 0 for others.
    static std::string OnGetBuildingCells(int pScope, const CellDic& pCells, const CellDic& pInteractionCells = {});
    /// 1 for visitors, 2 for decorations, 3 for both, 4 for special visitors, 5 for what grows there for a time, 6 for
    /// that and visitors, 0 for others.
    static std::string OnGetLandCells(int pScope, const CellDic& pVisitorCells, const CellDic& pGlobalDecorationCells,
                                      const CellDic& pSpecialVisitorCells, const CellDic& pFixTimeObstaclesCells);
    /// The cells of a kind in such a text.
    static CellDic OnGetLandCellDic(int pScope, std::string_view pCells, EBrushType pBrushType);
    /// The cells that have the digit pState in a land's text.
    static CellDic OnGetCellDicByCells(int pScope, std::string_view pCells, int pState);

    // ---- Who is there. Views enter and leave by themselves.

    ViewRecords<Building3DView> mBuilding3DViewDic;     ///< by what is touched of them
    ViewRecords<Building3DView> mBuilding3DViewIdDic;   ///< by their buildings
    ViewRecords<Building3DView> mObstacleGid3DViewDic;  ///< by their obstacles
    ViewRecords<Visitor::EntityView> mEntityViewIdDic;  ///< by the visitors' numbers
    void ClearBuilding3DViewRecord();
    Engine::Handle<Building3DView> mBuilding3DView;  ///< the last one that woke
    Engine::Handle<CloudFog::CloudFogView> mCloudFogView;
    Engine::Handle<Engine::SceneObject> mPlayerRoot;  ///< below which visitors stand

    // ---- What touches may do

    bool mCameraMoveAndZoomEnable = true;
    bool mBuildDragMoveEnable = false;   ///< a building is being moved
    bool mCameraDragMoveEnable = false;  ///< the land is being moved
    bool mSceneClickEnable = true;
    bool mIsSetCameraPos = false;  ///< the camera is on a way that it was sent
    /// Parts of the interface with this tag let the land below them be moved.
    static constexpr const char* mCanBeDraggedTag = "AllowCameraDragUI";
    /// Whether the touches of this frame are meant for the land.
    bool CheckUICanBeTouched();

    /// What those who design lands want to see, and which building they paint; see BuildingView.
    struct EditorSettings {
        bool ShowBuilding = true, ShowTerrain = true, ShowBuildingCell = true;
        bool IsBuildingBrushCell = false, IsWorldBrushCell = false;
        bool IsEditorPlayer = false;  ///< the middle mouse button drags the land, too; a drag has no momentum
        int IsBuildingID = 0;
        int BrushScope = 1;  ///< cells from its middle to its edge
    };
    EditorSettings Editor;

    // ---- Ways

    /// A curve through points; smooth ones are finer.
    static MovePath OnGetMovePath(std::span<const glm::vec3> pPoints, bool pSmooth);
    /// Between the two points in the middle.
    static glm::vec3 CatmullRomInterpolate(const glm::vec3& p0, const glm::vec3& p1, const glm::vec3& p2,
                                           const glm::vec3& p3, float pT);
    static std::vector<glm::vec3> GenerateCatmullRomCurve(std::span<const glm::vec3> pPoints, int pSegmentCount);
    /// A card of the interface flies from where it is.
    static void OnBuildRewardAction(Engine::SceneObject& pCard, const CardFlight& pFlight,
                                    std::function<void()> pCallBack);

    /// Where visitors may walk, from a land's text.
    void OnSetPathCells(int pScope, std::string pCells);
    /// Has them find their ways by it; takes a moment, in which they go on by the old one.
    void AsyncRefreshNodes();
    /// Null before the first land.
    std::shared_ptr<const PathGrid> Paths() const { return mPaths; }

private:
    Engine::Camera& Eye() const;
    bool AreTouchesMeantForLand();
    Engine::Task<> StartRefreshingNodes();

    static constexpr float mScaleOn = 100;
    static constexpr float mSinCameraAngle = 0.70710677f;
    float mCellHeight = 25.6f;
    float mCellWidth = 0;
    glm::vec2 mPointZero = glm::vec2(0);
    glm::vec2 mDirectionX = glm::vec2(0);
    glm::vec2 mDirectionY = glm::vec2(0);
    int mCellCount = 0;
    Engine::Handle<Engine::Camera> mCamera;
    Engine::Handle<BuildCameraView> mBuildCameraView;

    bool needCheck = false;  // a touch was seen, and what it ends on counts
    int64_t mCheckedFrame = -1;
    bool mCanBeTouched = true;

    int mPathScope = 0;
    std::string mPathCells;
    std::shared_ptr<const PathGrid> mPaths;
    Engine::Routines mRefresh;
};

inline BuildMapMgr& Map() {
    return BuildMapMgr::Instance();
}

}  // namespace Tolvar::Build

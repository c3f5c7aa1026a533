#pragma once

#include "engine/render/Camera.h"
#include "framework/core/Singleton.h"
#include "world/map/CellPoint.h"

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

#include <span>

namespace Tolvar::Build {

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
    void OnSetBuildCamera(Engine::Camera* pCamera) { mCamera = pCamera; }

    float SinCameraAngle() const { return mSinCameraAngle; }
    float CellHeight() const { return mCellHeight; }
    float CellWidth() const { return mCellWidth; }
    int CellCount() const { return mCellCount; }
    /// The lower corner of cell (0, 0) on the map, and the ways from there to the next cells.
    glm::vec2 PointZero() const { return mPointZero; }
    glm::vec2 DirectionX() const { return mDirectionX; }
    glm::vec2 DirectionY() const { return mDirectionY; }
    Engine::Camera* Camera() const { return mCamera; }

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
    /// Of a building whose own origin is a corner of cell (0, 0).
    glm::vec3 OnSelfCellePointTo3D(int pCellX, int pCellY) const { return OnCellePointTo3D({pCellX, pCellY}, {0, 0}); }
    /// The centre of the cell that a point lies in.
    glm::vec3 OnRevised3DPos(const glm::vec3& pPosition) const { return OnCellePointTo3D(On3DToCellPoint(pPosition)); }
    /// Of all cells together; the world's origin when there are none.
    glm::vec3 OnGetCenterPos(std::span<const CellPoint> pCells) const;

    // ---- Screen. What needs the building camera throws when there is none.

    glm::vec2 OnScreenPointTo2D(float pCameraSize, const glm::vec2& pPosition) const;
    glm::vec2 OnScreenPointTo2D(const glm::vec2& pPosition) const;
    glm::vec3 OnScreenToWorldPoint(const glm::vec3& pPosition) const { return Eye().ScreenToWorld(pPosition); }
    /// Through the pointer.
    Engine::Ray OnScreenPointToRay() const;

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

private:
    Engine::Camera& Eye() const;

    static constexpr float mScaleOn = 100;
    static constexpr float mSinCameraAngle = 0.70710677f;
    float mCellHeight = 25.6f;
    float mCellWidth = 0;
    glm::vec2 mPointZero = glm::vec2(0);
    glm::vec2 mDirectionX = glm::vec2(0);
    glm::vec2 mDirectionY = glm::vec2(0);
    int mCellCount = 0;
    Engine::Handle<Engine::Camera> mCamera;
};

}  // namespace Tolvar::Build

/*
 * Converts places between the flat map, the world, cells, the screen, the interface and the fog's
 * mask. OnInitConfig sets the cell directions that the cell conversions work with, so it has to
 * come before them. OnSetBuildCamera sets the camera; without one, whatever goes through Eye()
 * throws. On the map a cell is a diamond spanned by mDirectionX and mDirectionY, and the sine of
 * the camera's angle accounts for the tilt between map and ground.
 */
#include "world/map/BuildMapMgr.h"

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "framework/logging/HLog.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "world/camera/BuildCameraView.h"

#include <cmath>
#include <limits>
#include <stdexcept>

using Engine::SceneObject;
using ZelFramework::HLog;
using ZelFramework::Core::LuaUIMgr;

namespace Tolvar::Build {
namespace {

/// Towards 0. What is no number is 0, and what is too large as near as possible, but for plus infinity.
int Truncate(float pValue) {
    using Limits = std::numeric_limits<int>;
    // Must come first: a comparison with NaN is false, so it would fall through to the cast, which
    // is undefined for it.
    if (std::isnan(pValue)) {
        return 0;
    }
    // The limit is 2 to the power of 31, because the largest int has no exact float.
    if (pValue >= 2147483648.0f) {
        return std::isinf(pValue) ? Limits::min() : Limits::max();
    }
    return pValue <= -2147483648.0f ? Limits::min() : static_cast<int>(pValue);
}

}  // namespace

// The zero point lies pScope cell heights below the origin, which puts the middle of the grid on
// it: with scope 10, five steps along each direction add up to 10 heights.
void BuildMapMgr::OnInitConfig(float pCellHeight, int pScope) {
    mCellHeight = pCellHeight;
    mCellWidth = pCellHeight / mSinCameraAngle;
    mPointZero = {0, static_cast<float>(-pScope) * pCellHeight};
    mDirectionX = {mCellWidth, pCellHeight};
    mDirectionY = {-mCellWidth, pCellHeight};
    mCellCount = pScope;
}

// Null is allowed and takes the camera away.
void BuildMapMgr::OnSetBuildCamera(BuildCameraView* pView) {
    mBuildCameraView = pView;
    mCamera = pView ? pView->Camera() : nullptr;
    if (pView) {
        pView->Owner().KeepAcrossScenes();
    }
    mBuildDragMoveEnable = mCameraDragMoveEnable = mIsSetCameraPos = false;  // what the last one has left
}

BuildCameraView* BuildMapMgr::GetBuildCameraView() const {
    return mBuildCameraView;
}

// ---- Map and world

glm::vec3 BuildMapMgr::On2DTo3D(const glm::vec2& pPosition, bool pAngle) const {
    const float z = pAngle ? -pPosition.y / mSinCameraAngle : -pPosition.y;
    return {pPosition.x / mScaleOn, 0, z / mScaleOn};
}

float BuildMapMgr::On2DPixelTo3D(float pLength, bool pAngle) const {
    return (pAngle ? pLength / mSinCameraAngle : pLength) / mScaleOn;
}

// The height above the ground is dropped.
glm::vec2 BuildMapMgr::On3DTo2D(const glm::vec3& pPosition) const {
    return {pPosition.x * mScaleOn, mScaleOn * (mSinCameraAngle * -pPosition.z)};
}

// ---- Cells and world

CellPoint BuildMapMgr::On3DToCellPoint(const glm::vec3& pPosition, const glm::vec2& pPointZero) const {
    const glm::vec2 way = On3DTo2D(pPosition) - pPointZero;
    const glm::vec2 &x = mDirectionX, &y = mDirectionY;
    const float area = y.x * x.y - y.y * x.x;
    return {Truncate((y.x * way.y - way.x * y.y) / area), Truncate((way.x * x.y - way.y * x.x) / area)};
}

glm::vec3 BuildMapMgr::OnCellePointTo3D(const CellPoint& pPoint, const glm::vec2& pPointZero) const {
    const glm::vec2 way = mDirectionX * static_cast<float>(pPoint.x) + mDirectionY * static_cast<float>(pPoint.y);
    // One cell height up is half a step along both directions, so the result is the middle of the
    // cell, well away from the edges where rounding could pick a neighbour.
    return On2DTo3D(way + pPointZero + glm::vec2(0, mCellHeight), true);
}

// The mean of the cell middles; without cells it is the origin.
glm::vec3 BuildMapMgr::OnGetCenterPos(std::span<const CellPoint> pCells) const {
    glm::vec3 sum(0);
    for (const CellPoint& cell : pCells) {
        sum += OnCellePointTo3D(cell);
    }
    return pCells.empty() ? sum : sum / static_cast<float>(pCells.size());
}

// ---- Screen

Engine::Camera& BuildMapMgr::Eye() const {
    if (!mCamera) {
        HLog::Error("======> 城建镜头没有设置 !!!!");
        throw std::logic_error("the home world has no camera");
    }
    return *mCamera;
}

// The wider the camera sees, the more a pixel counts: at twice mViewportCameraSize, 10 becomes 20.
glm::vec2 BuildMapMgr::OnScreenPointTo2D(float pCameraSize, const glm::vec2& pPosition) const {
    return pPosition * (pCameraSize / mViewportCameraSize);
}

glm::vec2 BuildMapMgr::OnScreenPointTo2D(const glm::vec2& pPosition) const {
    return OnScreenPointTo2D(Eye().OrthographicSize, pPosition);
}

Engine::Ray BuildMapMgr::OnScreenPointToRay() const {
    return Eye().ScreenRay(Engine::Input::Pointer());
}

// Without layers the default mask applies. Each layer must lie from 0 to 31, as it is a shift of
// 32 bits: layers 3 and 5 give 8 + 32 = 40. No physics world above the camera means no hit.
std::optional<Engine::RayHit> BuildMapMgr::OnRayCast(std::initializer_list<int> pLayers) const {
    constexpr float Far = 1000;
    auto* world = Eye().Owner().GetInParents<Engine::PhysicsWorld>();
    Engine::LayerMask layers;
    if (pLayers.size() > 0) {
        layers.Bits = 0;
        for (const int layer : pLayers) {
            layers.Bits |= 1u << layer;
        }
    }
    return world ? world->RayCast(OnScreenPointToRay(), Far, layers) : std::nullopt;
}

// ---- Interface

glm::vec3 BuildMapMgr::On3DToUI(const SceneObject* pRectangle, const glm::vec3& pPosition) const {
    const LuaUIMgr* windows = LuaUIMgr::Instance();
    const Engine::Camera* camera = pRectangle ? (windows ? windows->UICamera.Get() : nullptr) : Engine::Camera::Main();
    if (!camera) {
        return glm::vec3(0);
    }
    const glm::vec3 place = camera->ScreenToWorld(Eye().WorldToScreen(pPosition));
    return {glm::vec2(pRectangle ? pRectangle->ToLocal(place) : place), 0};
}

glm::vec3 BuildMapMgr::OnMousePosToUI() const {
    const LuaUIMgr* windows = LuaUIMgr::Instance();
    const Engine::Camera* main = Engine::Camera::Main();
    if (!windows || !main) {
        return glm::vec3(0);
    }
    const glm::vec3 place = main->ScreenToWorld(glm::vec3(Engine::Input::Pointer(), 0));
    return {glm::vec2(windows->Canvas->Owner().ToLocal(place)), 0};
}

// Unlike On3DToUI without a rectangle, this keeps the depth.
glm::vec3 BuildMapMgr::OnPosToMainUIPoint(const glm::vec3& pPosition) const {
    const Engine::Camera* main = Engine::Camera::Main();
    if (!main) {
        HLog::Error("Camera.main is null");
        return glm::vec3(0);
    }
    return main->ScreenToWorld(Eye().WorldToScreen(pPosition));
}

// No ray is cast: the point on the near plane is set to the ground and moved along z by a fixed
// length, which therefore has to fit the camera's height and tilt.
glm::vec3 BuildMapMgr::OnMainUICentreTo3D() const {
    constexpr float CameraHeight = 48.82f;
    const glm::vec2 middle = ZelFramework::Core::SafeAreaAdapter::ScreenSize() * 0.5f;
    const glm::vec3 place = Eye().ScreenToWorld(glm::vec3(middle, Eye().Near));
    return {place.x, 0, place.z + CameraHeight};
}

// ---- The fog's mask

glm::ivec2 BuildMapMgr::OnCellPointToMaskPixel(const CellPoint& pPoint, const glm::vec2& pWorldMax,
                                               const glm::ivec2& pMaskPixels) const {
    // An eighth of a full turn brings the diamond grid in line with the mask: a step in cell x
    // then changes only pixel y, and a step in cell y only pixel x.
    constexpr float Turn = 0.7853982f;
    const glm::vec3 center = OnCellePointTo3D(pPoint);
    const glm::vec2 turned = {center.x * std::cos(Turn) + center.z * std::sin(Turn),
                              -center.x * std::sin(Turn) + center.z * std::cos(Turn)};
    const glm::vec2 size(pMaskPixels);
    // The world's origin is the middle of the mask. With 256 pixels for a pWorldMax of 64, a
    // turned place of (8, -8) gives 128 + 32 and 128 - 32, so (160, 96). Nothing is clamped: cells
    // beyond the mask give pixels outside it.
    const glm::vec2 pixel = size * 0.5f + size / pWorldMax * turned;
    return {static_cast<int>(std::nearbyint(pixel.x)), static_cast<int>(std::nearbyint(pixel.y))};
}

}  // namespace Tolvar::Build

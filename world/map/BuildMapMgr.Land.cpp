/*
 * Turns sets of cells into texts of digits and back, decides whether touches are meant for the
 * land, bends points into curves for ways and card flights, and rebuilds the grid for paths. The
 * texts are written and read through the two templates at the top, and the brushes of
 * OnGetLandCellDic must agree with the digits of OnGetLandCells. The answer about touches holds
 * for one frame. The path grid is built on a worker and replaced as a whole once it is ready.
 */
#include "world/map/BuildMapMgr.h"
#include "engine/animation/Tween.h"
#include "engine/async/Jobs.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"
#include "world/buildings/Building3DView.h"
#include "world/characters/EntityView.h"
#include "world/map/NumberUtil.h"

#include <algorithm>
#include <cmath>

using Engine::SceneObject;

namespace Tolvar::Build {
namespace {

// Writes one character for each cell, row by row with x running fastest. With a scope of 3 the
// text has 9 characters, and the fourth belongs to x 0, y 1.
template <class Digit>
std::string WriteCells(int pScope, Digit pDigit) {
    std::string text;
    for (CellPoint cell; cell.y < pScope; ++cell.y) {
        for (cell.x = 0; cell.x < pScope; ++cell.x) {
            text += pDigit(cell.OnKey());
        }
    }
    return text;
}

template <class Chosen>
CellDic ReadCells(int pScope, std::string_view pCells, Chosen pChosen) {
    CellDic cells;
    for (CellPoint cell; cell.y < pScope; ++cell.y) {
        for (cell.x = 0; cell.x < pScope; ++cell.x) {
            // A text that is too short is no error: cells past its end are left out. A negative
            // index becomes huge as size_t and fails the same test.
            const auto index = static_cast<size_t>(cell.OnIndex(pScope));
            if (index < pCells.size() && pChosen(NumberUtil::OnIntParse(pCells.substr(index, 1)))) {
                cells.emplace(cell.OnKey(), cell);
            }
        }
    }
    return cells;
}

}  // namespace

// ---- The texts of lands

std::string BuildMapMgr::OnGetBuildingCells(int pScope, const CellDic& pCells, const CellDic& pInteractionCells) {
    // A cell in both sets is written as 1, so the building wins over the interaction.
    return WriteCells(pScope, [&](const std::string& pKey) {
        return pCells.contains(pKey) ? '1' : pInteractionCells.contains(pKey) ? '2' : '0';
    });
}

// One digit has to stand for several sets, so the order of the tests matters. An obstacle hides
// decoration and special visitor but keeps the visitor, as 6 instead of 5. A special visitor hides
// both visitor and decoration.
std::string BuildMapMgr::OnGetLandCells(int pScope, const CellDic& pVisitorCells, const CellDic& pGlobalDecorationCells,
                                        const CellDic& pSpecialVisitorCells, const CellDic& pFixTimeObstaclesCells) {
    return WriteCells(pScope, [&](const std::string& pKey) {
        const bool visitor = pVisitorCells.contains(pKey);
        if (pFixTimeObstaclesCells.contains(pKey)) {
            return visitor ? '6' : '5';
        }
        if (pSpecialVisitorCells.contains(pKey)) {
            return '4';
        }
        // Visitor counts 1 and decoration 2, so a cell with both gets 3.
        return "0123"[(visitor ? 1 : 0) + (pGlobalDecorationCells.contains(pKey) ? 2 : 0)];
    });
}

CellDic BuildMapMgr::OnGetLandCellDic(int pScope, std::string_view pCells, EBrushType pBrushType) {
    // Every digit whose cell contains the brush is listed, so a visitor is found in 1, 3 and 6. A
    // brush without digits gives no cells. A new digit in OnGetLandCells has to be added here too.
    const std::string_view digits = pBrushType == EBrushType::Visitor            ? "136"
                                    : pBrushType == EBrushType::GlobalDecoration ? "23"
                                    : pBrushType == EBrushType::SpecialVisitor   ? "4"
                                    : pBrushType == EBrushType::FixTimeObstacles ? "56"
                                                                                 : "";
    return ReadCells(pScope, pCells, [&](int pDigit) {
        return digits.find(static_cast<char>('0' + pDigit)) != std::string_view::npos;
    });
}

// Takes a single digit exactly: state 2 on a text from OnGetBuildingCells gives the interaction
// cells that are not building cells as well.
CellDic BuildMapMgr::OnGetCellDicByCells(int pScope, std::string_view pCells, int pState) {
    return ReadCells(pScope, pCells, [&](int pDigit) { return pDigit == pState; });
}

void BuildMapMgr::ClearBuilding3DViewRecord() {
    mBuilding3DViewDic.Clear();
    mBuilding3DViewIdDic.Clear();
    mObstacleGid3DViewDic.Clear();
    mEntityViewIdDic.Clear();
}

// ---- Touches

bool BuildMapMgr::CheckUICanBeTouched() {
    if (mCheckedFrame != Engine::Clock::Frame()) {  // several ask, and the answer is used up
        mCheckedFrame = Engine::Clock::Frame();
        mCanBeTouched = AreTouchesMeantForLand();
    }
    return mCanBeTouched;
}

// While fingers are down, the first two decide: neither may be over the interface, unless the
// selected object has the tag for dragging. In the first check after they are lifted, the place of
// the pointer decides once more.
bool BuildMapMgr::AreTouchesMeantForLand() {
    if (Engine::Input::IsTouchCanceled()) {
        return false;
    }
    std::vector<Engine::Touch> down;
    std::ranges::copy_if(Engine::Input::Touches(), std::back_inserter(down), [](const Engine::Touch& pTouch) {
        return pTouch.Phase != Engine::TouchPhase::Ended && pTouch.Phase != Engine::TouchPhase::Canceled;
    });
    if (!down.empty()) {
        needCheck = true;
        const size_t counted = std::min<size_t>(down.size(), 2);
        const bool isOverUi = std::any_of(down.begin(), down.begin() + static_cast<ptrdiff_t>(counted),
                                          [](auto& pTouch) { return Engine::EventSystem::IsOverUi(pTouch.Position); });
        const SceneObject* selected = Engine::EventSystem::Selected();
        return !isOverUi || (selected && selected->Tag == mCanBeDraggedTag);
    }
    // The exchange makes the check after lifting happen once; later calls without a touch answer
    // true straight away.
    if (!std::exchange(needCheck, false)) {
        return true;
    }
    const auto hits = Engine::EventSystem::Raycast(Engine::Input::Pointer());
    return hits.empty() || hits.front().Graphic->Owner().Tag == mCanBeDraggedTag;
}

// ---- Ways

glm::vec3 BuildMapMgr::CatmullRomInterpolate(const glm::vec3& p0, const glm::vec3& p1, const glm::vec3& p2,
                                             const glm::vec3& p3, float pT) {
    return 0.5f * (2.0f * p1 + (p2 - p0) * pT + (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3) * (pT * pT) +
                   (-p0 + 3.0f * p1 - 3.0f * p2 + p3) * (pT * pT * pT));
}

// The first and last points stand in for their missing neighbours. Each stretch adds both its
// ends, so inner points appear twice: 3 points with 20 segments give 2 * 21 = 42. Fewer than two
// points give an empty curve. pSegmentCount must be at least 1, or the share would be 0 / 0.
std::vector<glm::vec3> BuildMapMgr::GenerateCatmullRomCurve(std::span<const glm::vec3> pPoints, int pSegmentCount) {
    std::vector<glm::vec3> curve;
    // Written as i + 1 because size() - 1 would wrap around for an empty span.
    for (size_t i = 0; i + 1 < pPoints.size(); ++i) {
        const glm::vec3 &p0 = pPoints[i > 0 ? i - 1 : 0], &p1 = pPoints[i], &p2 = pPoints[i + 1];
        const glm::vec3& p3 = pPoints[std::min(i + 2, pPoints.size() - 1)];
        for (int j = 0; j <= pSegmentCount; ++j) {
            const float part = static_cast<float>(j) / static_cast<float>(pSegmentCount);
            curve.push_back(CatmullRomInterpolate(p0, p1, p2, p3, part));
        }
    }
    return curve;
}

// The ways are curved in both cases; pSmooth only makes them finer. Four points give 12 segments a
// stretch with it and 4 without.
MovePath BuildMapMgr::OnGetMovePath(std::span<const glm::vec3> pPoints, bool pSmooth) {
    return MovePath(GenerateCatmullRomCurve(pPoints, static_cast<int>(pPoints.size()) * (pSmooth ? 3 : 1)));
}

// Flight, scale, turn and fade run side by side for the same time, each with its own curve. The
// callback hangs on the flight alone. The tween holds pCard by reference, so the card must outlive
// the flight.
void BuildMapMgr::OnBuildRewardAction(SceneObject& pCard, const CardFlight& pFlight, std::function<void()> pCallBack) {
    using Engine::Tweens;
    const float time = pFlight.Duration;
    const glm::vec3 points[] = {pCard.Position(), pFlight.ControlPoint, pFlight.EndPoint};
    const auto fly = [&pCard, path = MovePath(GenerateCatmullRomCurve(points, 20))](float pShare) {
        pCard.SetPosition(path.At(pShare));
    };
    Tweens::Run(time, fly).SetEase(pFlight.MoveCurve).SetTarget(&pCard).OnComplete(std::move(pCallBack));
    Tweens::Scale(pCard, {pFlight.Scale, pCard.LocalScale().y, pCard.LocalScale().z}, time)
        .SetEase(pFlight.ScaleXCurve);
    const float angle = pCard.LocalAngles().z;
    // From 350 to 10 degrees the difference is -340, which becomes 20, so the card turns on to 370
    // instead of nearly all the way back.
    const float turn = std::remainder(pFlight.Rotate - angle, 360.0f);  // the short way
    Tweens::Rotate(pCard, {0, 0, angle + turn}, time).SetEase(pFlight.RotateCurve);
    for (Engine::Graphic* graphic : pCard.GetAllInChildren<Engine::Graphic>(true)) {
        const auto fade = [graphic](const float& pAlpha) { graphic->Color.a = pAlpha; };
        Tweens::Value<float>(graphic->Color.a, pFlight.Alpha, time, fade)
            .SetEase(pFlight.AlphaCurve)
            .SetTarget(&graphic->Owner());
    }
}

// ---- Where visitors walk

void BuildMapMgr::OnSetPathCells(int pScope, std::string pCells) {
    mPathScope = pScope;
    mPathCells = std::move(pCells);
    AsyncRefreshNodes();
}

// The older refresh is stopped first, so that its result cannot replace a newer one.
void BuildMapMgr::AsyncRefreshNodes() {
    mRefresh.StopAll();
    mRefresh.Start(StartRefreshingNodes());
}

Engine::Task<> BuildMapMgr::StartRefreshingNodes() {
    // The worker gets its own copies, because the members may be set anew while it builds. Until
    // it is done mPaths keeps the former grid.
    const auto make = [scope = mPathScope, cells = mPathCells] {
        return std::make_shared<const PathGrid>(scope, cells);
    };
    mPaths = co_await Engine::OnWorker(make);
}

}  // namespace Tolvar::Build

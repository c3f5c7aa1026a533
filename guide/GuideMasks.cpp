/*
 * Draws the dark masks of the guide and takes touches on the dark while leaving the holes open.
 * Show and Hide set only the direction and speed of the fade; OnUpdate moves mShown between 0 and
 * 1 and switches the object off at the end. HollowedMask has one hole, which a shader cuts and
 * which closes in as the mask appears. BoardHollowedMask opens cells of the board: ShowGrids
 * converts them to places in the mask, FindDarkParts splits the rest into rectangles, and Draw
 * adds the borders.
 */
#include "guide/GuideMasks.h"

#include "board/rules/LogicApi.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BoardView.h"
#include "engine/core/Clock.h"
#include "engine/render/Material.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"
#include "ui/widgets/GuideMasker.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>

using Engine::Rectangle;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Guide {

// ---- What all have in common

void GuideMask::Show(bool pIsAnimated) {
    // A mask that is still fading out keeps its share, so showing it again at 0.4 goes on from 0.4
    // without a jump.
    if (!Owner().ActiveSelf()) {
        mShown = 0;
    }
    Owner().SetActive(true);
    mIsAnimated = pIsAnimated;
    // Share per second: a ShowTime of 0.5 gives a speed of 2.
    mSpeed = 1 / ShowTime;
    if (!pIsAnimated) {
        mShown = 1;
    }
    // Called here because OnUpdate reports only changes, and without animation mShown is already
    // 1.
    OnShowing(mShown);
}

void GuideMask::Hide() {
    mSpeed = -1 / HideTime;
    // An animated mask stays active until OnUpdate has brought it to 0.
    if (!mIsAnimated) {
        Owner().SetActive(false);
    }
}

void GuideMask::OnUpdate() {
    const float shown = glm::clamp(mShown + mSpeed * Engine::Clock::DeltaTime(), 0.0f, 1.0f);
    // Reported only while the mask appears, so a hole keeps its size during the fade out.
    if (mSpeed > 0 && shown != mShown) {
        OnShowing(shown);
    }
    mShown = shown;
    // The speed is tested too, because a mask that has just begun to appear may also stand at 0.
    if (mShown == 0 && mSpeed < 0) {
        Owner().SetActive(false);
    }
}

void GuideMask::Draw(Engine::DrawList& pList, const Engine::UiState& pState) {
    // Works on a copy, as the caller's state is const. An alpha of 0.8 at half the fade draws with
    // 0.4.
    Engine::UiState faded = pState;
    faded.Alpha *= mShown;
    Picture::Draw(pList, faded);
}

void GuideMask::Describe(Engine::Fields& pFields) {
    Picture::Describe(pFields);
    LIST_FIELDS(ShowTime, HideTime);
}

// ---- One hole

void HollowedMask::ShowHole(const Rectangle& pHole, bool pIsRound, bool pIsAnimated, bool pIsSmooth) {
    constexpr float SoftEdge = 40;
    mHole = pHole;
    mIsRound = pIsRound;
    // Made on first use and then kept. It has to exist before Show, which calls OnShowing and so
    // writes to it.
    if (!Material) {
        Material = Engine::Material::FromShader("Custom/GuideMaskShader");
    }
    Material->Set("_SoftEdge", pIsSmooth ? SoftEdge : 0.0f);
    Show(pIsAnimated);
}

void HollowedMask::OnShowing(float pShare) {
    const Rectangle& place = Rect();
    // Half the size of the hole at this moment. It starts at the mask's whole size, so all is open
    // at first, and ends at half of mHole: for widths of 1000 and 200 it goes from 1000 over 550
    // to 100.
    const glm::vec2 half = glm::mix(place.Size, mHole.Size * 0.5f, pShare);
    Material->Set("_Rect", glm::vec4(place.Min, place.Size));
    SetHole(*Material, {mHole.Center() - half, half * 2.0f}, mIsRound);
}

bool HollowedMask::Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const {
    // The distance from the hole's middle in the mask's own space. It is tested against the final
    // hole, even while the drawn one is still closing in.
    const glm::vec2 way =
        glm::vec2(Owner().ToLocal(pCamera.ScreenToWorld(glm::vec3(pScreenPoint, 0)))) - mHole.Center();
    const glm::vec2 half = mHole.Size * 0.5f;
    // A round hole takes half its width as radius and ignores its height. A point exactly on the
    // edge is open in a round hole and dark in a rectangular one.
    return mIsRound ? glm::length(way) > half.x : std::abs(way.x) >= half.x || std::abs(way.y) >= half.y;
}

bool HollowedMask::OnPointerDown(Engine::PointerEvent&) {
    Clicked();
    return true;
}

// ---- Grids

void BoardHollowedMask::OnWake() {
    for (size_t family = 0; family < mBorder.size(); ++family) {
        for (size_t i = 0; i < mBorder[family].size(); ++i) {
            // Sprites are numbered from 0 within each family, in the order that BorderPlaces uses
            // in Draw.
            const std::string name = "sprite_elienv_maskgrid_" + std::string(Eliminate::BorderFamilies[family]);
            mBorder[family][i] = ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(name + std::to_string(i));
        }
    }
}

void BoardHollowedMask::ShowGrids(Eliminate::BoardView& pBoard, const std::vector<Eliminate::GridPosition>& pOpen,
                                  bool pTakesTouches) {
    mTakesTouches = pTakesTouches;
    const Eliminate::EcsEnv& env = pBoard.GetPool().Env;
    const float size = env.RuntimeEliLogicCfg->EliSize.RawFloat();
    // The holes are placed once through the camera, so with a displaced one they would lie beside
    // their cells.
    pBoard.GetCameraController().ResetCameraPosition();  // it may be shaking
    mHoles.clear();
    for (Eliminate::GridPosition grid : pOpen) {
        const glm::vec3 middle = env.LogicApi->TransformGPos2HVec3(grid).ConvertViewVector3();
        // Tells BorderOf whether the cell a step away is open as well, so the border can depend on
        // the neighbours.
        const auto isOpen = [&](Eliminate::GridPosition pStep) { return std::ranges::count(pOpen, grid + pStep) > 0; };
        MaskgridView hole = {.Border = Eliminate::BorderOf(isOpen, true)};
        for (size_t i = 0; i < hole.Steps.size(); ++i) {
            // Steps are half a cell apart: i = 0, 1, 2, 3 gives -1, -0.5, 0 and 0.5 cells from the
            // middle. Steps 1 and 3 are therefore the cell's own edges.
            const float side = (static_cast<float>(i) / 2 - 1) * size;
            const glm::vec2 place = pBoard.TransformWorldPos2UIPos(middle + glm::vec3(side, side, 0), Owner());
            // If two neighbours get 99.8 and 100.2 for their common edge, both end at 100.
            hole.Steps[i] = glm::floor(place + 0.49f);  // on whole numbers, so that neighbours meet
        }
        hole.Place = {hole.Steps[1], hole.Steps[3] - hole.Steps[1]};
        mHoles.push_back(hole);
    }
    FindDarkParts();
    Show();
}

void BoardHollowedMask::ShowByGPosArea(Eliminate::BoardView& pBoard,
                                       const std::vector<Eliminate::GridPosition>& pGrids) {
    std::vector<Eliminate::GridPosition> open;
    // There is no smallest or largest of nothing, so the test has to come first. Without grids no
    // hole is opened.
    if (!pGrids.empty()) {
        const auto [bottom, top] = std::ranges::minmax(pGrids | std::views::transform(&Eliminate::GridPosition::Row));
        const auto [left, right] =
            std::ranges::minmax(pGrids | std::views::transform(&Eliminate::GridPosition::Column));
        // Opens the whole rectangle around the grids: from row 2, column 3 and row 4, column 1
        // come rows 2 to 4 and columns 1 to 3, nine cells.
        for (int row = bottom; row <= top; ++row) {
            for (int column = left; column <= right; ++column) {
                open.emplace_back(row, column);
            }
        }
    }
    ShowGrids(pBoard, open);
}

/// Rows of rectangles between the edges of the holes; neighbours share their corners, so that no line shows.
void BoardHollowedMask::FindDarkParts() {
    // The edges of the mask and of the holes form a lattice. An edge that several holes share
    // appears repeatedly, which gives strips of no width that the loops skip.
    std::vector<float> columns = {Rect().Min.x, Rect().Max().x}, rows = {Rect().Min.y, Rect().Max().y};
    for (const MaskgridView& hole : mHoles) {
        columns.insert(columns.end(), {hole.Place.Min.x, hole.Place.Max().x});
        rows.insert(rows.end(), {hole.Place.Min.y, hole.Place.Max().y});
    }
    std::ranges::sort(columns);
    std::ranges::sort(rows);
    const auto isOpen = [this](const glm::vec2& pPoint) {
        return std::ranges::any_of(mHoles, [&](const MaskgridView& pHole) { return pHole.Place.Contains(pPoint); });
    };
    mDark.clear();
    for (size_t row = 0; row + 1 < rows.size(); ++row) {
        const float bottom = rows[row], top = rows[row + 1];
        // Starts anew in each row, otherwise the last rectangle of the row below would be widened.
        bool goesOn = false;
        for (size_t column = 0; column + 1 < columns.size() && bottom < top; ++column) {
            const float left = columns[column], right = columns[column + 1];
            if (left == right) {
                continue;
            }
            // No hole's edge runs through a field of the lattice, so its middle speaks for all of
            // it.
            if (isOpen({(left + right) / 2, (bottom + top) / 2})) {
                goesOn = false;
            } else if (goesOn) {
                // Joins dark fields side by side. With a mask from 0 to 500 and a hole from 200 to
                // 300, a row through the hole gives 0 to 200 and 300 to 500, and a row beside it
                // one piece from 0 to 500.
                mDark.back().Size.x = right - mDark.back().Min.x;
            } else {
                mDark.push_back({{left, bottom}, {right - left, top - bottom}});
                goesOn = true;
            }
        }
    }
}

void BoardHollowedMask::Draw(Engine::DrawList& pList, const Engine::UiState& pState) {
    const auto add = [&](const Rectangle& pPlace, const Engine::Sprite* pSprite, const glm::vec4& pColor) {
        constexpr glm::vec2 Corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        // Without a sprite the quad has no texture and shows just its colour.
        const std::span<Engine::Vertex> quad =
            pList.AddQuads(LookOf(pSprite ? pSprite->Texture.get() : nullptr, pState), 1);
        for (size_t i = 0; i < quad.size(); ++i) {
            const glm::vec2 uv = pSprite ? pSprite->Uv.Min + pSprite->Uv.Size * Corners[i] : glm::vec2(0);
            quad[i] = {Owner().ToWorld(glm::vec3(pPlace.Min + pPlace.Size * Corners[i], 0)), uv, pColor};
        }
    };
    // This Draw does not go through GuideMask::Draw, so the fade has to be multiplied in here.
    const float alpha = pState.Alpha * Shown();
    for (const Rectangle& part : mDark) {
        add(part, nullptr, Color * glm::vec4(1, 1, 1, alpha));
    }
    for (const MaskgridView& hole : mHoles) {
        for (size_t family = 0; family < mBorder.size(); ++family) {
            for (size_t i = 0; i < mBorder[family].size(); ++i) {
                // A border whose sprite is not there is left out.
                if (hole.Border[family][i] && mBorder[family][i]) {
                    const glm::vec2 move = Eliminate::BorderPlaces[family][i];
                    // A border is as large as a cell and is moved by half cells: a move of 0
                    // covers steps 1 to 3, the cell itself, and -1 covers steps 0 to 2. Moves
                    // below -1 would leave the array.
                    const auto x = static_cast<size_t>(1 + move.x), y = static_cast<size_t>(1 + move.y);
                    const glm::vec2 low = {hole.Steps[x].x, hole.Steps[y].y};
                    const glm::vec2 high = {hole.Steps[x + 2].x, hole.Steps[y + 2].y};
                    add({low, high - low}, mBorder[family][i].get(), {1, 1, 1, alpha});
                }
            }
        }
    }
}

bool BoardHollowedMask::Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const {
    const auto point = glm::vec2(Owner().ToLocal(pCamera.ScreenToWorld(glm::vec3(pScreenPoint, 0))));
    // With mTakesTouches off no point is accepted, so touches pass even where the mask is dark.
    return mTakesTouches &&
           std::ranges::none_of(mHoles, [&](const MaskgridView& pHole) { return pHole.Place.Contains(point); });
}

bool BoardHollowedMask::OnPointerDown(Engine::PointerEvent&) {
    Clicked();
    return true;
}

}  // namespace Tolvar::Guide

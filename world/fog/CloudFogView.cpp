#include "world/fog/CloudFogView.h"

#include "engine/scene/SceneObject.h"
#include "framework/logging/QsDebug.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/NumberUtil.h"

#include <glm/common.hpp>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>
#include <stdexcept>
#include <utility>

using ZelFramework::QsDebug;

namespace Tolvar::Build::CloudFog {
namespace {

constexpr float MeshSize = 10;
constexpr float CloudSizeRatio = 0.05125f;  // of the mesh, for each cell
constexpr float DissolveUpdateInterval = 0.02f;
constexpr uint8_t Half = 128;

uint8_t ToByte(float pValue) {
    return static_cast<uint8_t>(std::clamp(pValue, 0.0f, 1.0f) * 255 + 0.5f);
}

// ---- Puffs: round pieces of cloud. Their places are in cells, seen from the mask's furthest corner: x to the right, y
// down the screen.

constexpr int Side = 20;  // cells from that corner to the left and to the right

/// From 0 to 1 in both directions.
glm::vec2 OnMask(const glm::vec2& pPlace) {
    const glm::vec2 at = pPlace * glm::vec2(0.5f, std::numbers::sqrt2_v<float> / 2) / float{Side};
    return {at.y - at.x, at.y + at.x};
}

/// Two numbers from 0 to 1 that a cell has every time.
glm::vec2 ChanceOf(const glm::vec2& pCell) {
    const glm::vec2 seed = 50.0f * glm::fract(pCell * 0.3183f + glm::vec2(0.71f, 0.113f));
    return glm::fract(seed.x * seed.y * (seed.x + seed.y) * glm::vec2(1, 1.73f));
}

/// An outline lies a little lower than its puff, and is wider.
void AddPuff(Engine::Mesh& pMesh, const glm::vec2& pMiddle, float pRadius, bool pIsOutline) {
    constexpr uint32_t Corners = 12;
    constexpr float Reach = 1.036f;  // of a corner, so that the whole circle lies inside
    constexpr float Width = 0.05f;
    constexpr glm::vec2 Lower = {0.025f, 0.045f};
    const glm::vec2 middle = pIsOutline ? pMiddle + Lower : pMiddle;
    const float radius = pIsOutline ? pRadius : pRadius - Width;
    const auto first = static_cast<uint32_t>(pMesh.Positions.size());
    for (uint32_t corner = 0; corner < Corners; ++corner) {
        const float angle = (static_cast<float>(corner) + 0.5f) * 2 * std::numbers::pi_v<float> / Corners;
        const glm::vec2 away = Reach * glm::vec2(std::cos(angle), std::sin(angle));
        const glm::vec2 at = MeshSize * (OnMask(middle + radius * away) - 0.5f);
        pMesh.Positions.emplace_back(at.y, 0, -at.x);
        pMesh.Uvs[0].emplace_back(away, pIsOutline, 0);
        if (corner > 1) {
            pMesh.Triangles.insert(pMesh.Triangles.end(), {first, first + corner - 1, first + corner});
        }
    }
}

}  // namespace

void CloudFogView::OnWake() {
    mPixels.assign(static_cast<size_t>(maskWidth) * static_cast<size_t>(maskHeight), DefaultColor);
    mPuffs = std::make_shared<Engine::Mesh>();
    if (auto* renderer = Owner().Get<Engine::MeshRenderer>()) {
        renderer->Mesh = mPuffs;
    }
    if (auto& land = BuildMapMgr::Instance().mCloudFogView; !land) {
        land = this;
    }
    if (mLand) {  // it was told of the land before it woke
        Paint(mUnlockedAreaIds);
        RefreshMeshRendererState();
    }
}

/// A dissolve that was cut off, by a level that began then, is over.
void CloudFogView::OnEnable() {
    if (std::exchange(mRoutine, 0)) {
        Paint(mUnlockedAreaIds);
        RefreshMeshRendererState();
    }
}

/// How much cloud there is at a place of the mask, from 0 to 1 in both directions.
float CloudFogView::CoverNear(const glm::vec2& pPlace) const {
    const glm::vec2 at = pPlace * glm::vec2(maskWidth, maskHeight) - 0.5f, part = glm::fract(at);
    const glm::ivec2 first(glm::floor(at)), last(maskWidth - 1, maskHeight - 1);
    const auto cover = [&](int pX, int pY) {
        const glm::ivec2 pixel = glm::clamp(first + glm::ivec2(pX, pY), glm::ivec2(0), last);
        return CoverAt(pixel.x, pixel.y);
    };
    return std::lerp(std::lerp(cover(0, 0), cover(1, 0), part.x), std::lerp(cover(0, 1), cover(1, 1), part.x), part.y);
}

/// Sets puffs wherever the mask has clouds, in rows as the screen shows them: each is in front of the last. Below them
/// all lie the outlines of those at the edges, so that only the bank as a whole has one.
void CloudFogView::SetPuffs() {
    if (!mPuffs) {
        return;
    }
    mPuffs->Positions.clear();
    mPuffs->Uvs[0].clear();
    mPuffs->Triangles.clear();
    /// From 0, where there is hardly any cloud, to 1.
    const auto sizeAt = [&](const glm::vec2& pPlace) {
        const glm::vec2 at = OnMask(pPlace);
        return at == glm::clamp(at, 0.0f, 1.0f) ? glm::smoothstep(0.3f, 0.62f, CoverNear(at)) : 0;
    };
    const auto isInside = [&](const glm::vec2& pCell) {  // with clouds all around
        constexpr float Large = 0.6f;
        return std::ranges::all_of(std::views::iota(0, 9), [&](int pNeighbour) {
            return sizeAt(pCell + 0.5f + glm::vec2(pNeighbour % 3 - 1, pNeighbour / 3 - 1)) > Large;
        });
    };
    for (const bool isOutline : {true, false}) {
        for (int i = 0; i < 3 * Side * Side; ++i) {
            const int row = i / Side;  // has every second cell; the next one has those between, half a cell lower
            const glm::vec2 cell(2 * (i % Side) + row % 2 - Side, 0.5f * static_cast<float>(row));
            const glm::vec2 chance = ChanceOf(cell), middle = cell + 0.4f + 0.2f * chance;
            constexpr float Least = 0.3f, Usual = 0.76f, Larger = 0.37f;  // some are larger by up to that
            const float radius = (Usual + Larger * chance.x * chance.x) * sizeAt(middle);
            if (radius >= Least && !(isOutline && isInside(cell))) {
                AddPuff(*mPuffs, middle, radius, isOutline);
            }
        }
    }
    mPuffs->Changed();
}

void CloudFogView::Fill(const Pixel& pColor) {
    std::ranges::fill(mPixels, pColor);
    SetPuffs();
}

/// All pixels of the square around one that lie in the mask; it is asked before whether some do not.
template <class Visit>
void CloudFogView::Around(size_t pPixel, int pReach, Visit pVisit) const {
    const int x = static_cast<int>(pPixel) % maskWidth, y = static_cast<int>(pPixel) / maskWidth;
    for (int row = std::max(y - pReach, 0); row <= std::min(y + pReach, maskHeight - 1); ++row) {
        for (int column = std::max(x - pReach, 0); column <= std::min(x + pReach, maskWidth - 1); ++column) {
            pVisit(IndexOf({column, row}));
        }
    }
}

CloudFogView::Places CloudFogView::Grown(const Places& pEdge) const {
    std::vector<bool> isIn(static_cast<size_t>(maskWidth) * static_cast<size_t>(maskHeight));
    Places grown;
    for (const size_t edge : pEdge) {
        Around(edge, gaussianBlurRange, [&](size_t pPixel) {
            if (!isIn[pPixel]) {
                isIn[pPixel] = true;
                grown.push_back(pPixel);
            }
        });
    }
    return grown;
}

// ---- What is covered

CloudFogView::LandCloudPosInfo CloudFogView::Measure(const AreaCells& pAreaCells) const {
    const glm::vec2 ratio = glm::vec2(maskHeight, maskWidth) / glm::vec2(mLandCellSize.y, mLandCellSize.x);
    LandCloudPosInfo land;
    for (const auto& [area, cells] : pAreaCells) {
        std::vector<bool> isIn(static_cast<size_t>(maskWidth) * static_cast<size_t>(maskHeight));
        Places& pixels = land.areaCPosList[area];
        for (const glm::ivec2& cell : cells) {  // the mask's x follows the cells' y
            const glm::ivec2 pixel = {static_cast<int>(std::nearbyint(ratio.x * static_cast<float>(cell.y))),
                                      static_cast<int>(std::nearbyint(ratio.y * static_cast<float>(cell.x)))};
            if (pixel.x >= 0 && pixel.y >= 0 && pixel.x < maskWidth && pixel.y < maskHeight && !isIn[IndexOf(pixel)]) {
                isIn[IndexOf(pixel)] = true;
                pixels.push_back(IndexOf(pixel));
            }
        }
        Places edge;
        std::ranges::copy_if(pixels, std::back_inserter(edge), [&](size_t pPixel) {
            int neighbours = 0;
            Around(pPixel, 1, [&](size_t pOther) { neighbours += isIn[pOther]; });
            return neighbours < 9;
        });
        land.areaGaussianBlurCPosList[area] = Grown(edge);
    }
    return land;
}

void CloudFogView::Cover(Mask& pMask, const std::set<int>& pUnlocked) const {
    std::ranges::fill(pMask, DefaultColor);
    const auto set = [&](bool pOpen, const Pixel& pColor) {
        for (const auto& [area, pixels] : mLand->areaCPosList) {
            if (pUnlocked.contains(area) == pOpen) {
                for (const size_t pixel : pixels) {
                    pMask[pixel] = pColor;
                }
            }
        }
    };
    set(false, LandAreaColor);
    set(true, DefaultColor);  // a pixel that an open and a covered area share is open
    Blur(pMask);
}

void CloudFogView::Blur(Mask& pMask) const {
    Places edge;
    for (size_t pixel = 0; pixel < pMask.size(); ++pixel) {
        int covered = 0;
        if (pMask[pixel].Cover >= Half) {
            Around(pixel, 1, [&](size_t pOther) { covered += pMask[pOther].Cover >= Half; });
            if (covered < 9) {
                edge.push_back(pixel);
            }
        }
    }
    const int reach = gaussianKernelSize / 2;
    const float sigma = static_cast<float>(2 * reach + 1) / 3;
    std::vector<float> weights;  // of a line: those of the square are their products
    float sum = 0;
    for (int i = -reach; i <= reach; ++i) {
        weights.push_back(std::exp(-static_cast<float>(i * i) / (2 * sigma * sigma)));
        sum += weights.back();
    }
    const Mask source = pMask;
    for (const size_t pixel : Grown(edge)) {
        const int x = static_cast<int>(pixel) % maskWidth, y = static_cast<int>(pixel) / maskWidth;
        float cover = 0;
        for (int row = -reach; row <= reach; ++row) {
            for (int column = -reach; column <= reach; ++column) {
                const glm::ivec2 at = {std::clamp(x + column, 0, maskWidth - 1),
                                       std::clamp(y + row, 0, maskHeight - 1)};
                cover += static_cast<float>(source[IndexOf(at)].Cover) / 255 *
                         weights[static_cast<size_t>(row + reach)] * weights[static_cast<size_t>(column + reach)];
            }
        }
        pMask[pixel].Cover = ToByte(cover / (sum * sum));
    }
}

void CloudFogView::Paint(const std::set<int>& pUnlocked) {
    if (!mLand) {
        QsDebug::LogError("landInfo is null", "Build");
        return;
    }
    Cover(mPixels, pUnlocked);
    Frame(edgePixelRange, EdgeColor);
}

void CloudFogView::Frame(int pRange, const Pixel& pColor) {
    for (int y = 0; y < maskHeight && mPuffs; ++y) {
        for (int x = 0; x < maskWidth; ++x) {
            if (std::min({x, y, maskWidth - 1 - x, maskHeight - 1 - y}) < pRange) {
                mPixels[IndexOf({x, y})] = pColor;
            }
        }
    }
    SetPuffs();
}

void CloudFogView::SetEdgeVal(int pRange, float pCover) {
    Frame(pRange < 1 ? edgePixelRange : pRange, {ToByte(pCover), 255, 255});
}

void CloudFogView::ApplyGaussianBlurTest() {
    Blur(mPixels);
    SetPuffs();
}

// ---- Lands and areas

void CloudFogView::SetLandInfo(const std::map<int, std::vector<std::string>>& pAreaCells, int pLandScope, int pLandId,
                               const std::vector<int>& pUnlockedAreas) {
    AreaCells cells;
    for (const auto& [area, texts] : pAreaCells) {
        std::vector<glm::ivec2>& list = cells[area];
        for (const std::string& text : texts) {
            const size_t comma = std::min(text.find(','), text.size());
            const int x = NumberUtil::Parse(text.substr(0, comma), -1);
            const int y = NumberUtil::Parse(text.substr(std::min(comma + 1, text.size())), -1);
            if (x < 0 || y < 0) {
                throw std::invalid_argument("A cell is written as \"3,12\", not as \"" + text + "\".");
            }
            list.emplace_back(x, y);
        }
    }
    SetLandInfo(cells, glm::ivec2(pLandScope), pLandId, pUnlockedAreas);
}

void CloudFogView::SetLandInfo(const AreaCells& pAreaCells, const glm::ivec2& pLandCellSize, int pLandId,
                               const std::vector<int>& pUnlockedAreas) {
    if (pLandId != mLandId) {
        StopRoutine(std::exchange(mRoutine, 0));  // it would write the last land's pixels
    }
    mLandCellSize = pLandCellSize;
    mLandId = pLandId;
    const auto [land, isNew] = mLandCloudPosInfoDic.try_emplace(pLandId);
    if (isNew) {
        land->second = Measure(pAreaCells);
    }
    mLand = &land->second;
    SetUnlockedAreas(pUnlockedAreas);
    Owner().SetLocalScale({static_cast<float>(pLandCellSize.x) * CloudSizeRatio, 1,
                           static_cast<float>(pLandCellSize.y) * CloudSizeRatio});
    if (mPuffs) {
        Paint(mUnlockedAreaIds);
        RefreshMeshRendererState();
    }
}

void CloudFogView::SetAreaUnlockStatus(int pArea, bool pUnlocked) {
    if (pUnlocked) {
        mUnlockedAreaIds.insert(pArea);
    } else {
        mUnlockedAreaIds.erase(pArea);
    }
}

void CloudFogView::SetUnlockedAreas(const std::vector<int>& pAreas) {
    mUnlockedAreaIds = {pAreas.begin(), pAreas.end()};
}

void CloudFogView::UnlockAreasImmediately(const std::vector<int>& pAreas) {
    if (pAreas.empty()) {
        QsDebug::LogWarning("UnlockAreasImmediately: areaIdList为空", "Build");
        return;
    }
    Paint({pAreas.begin(), pAreas.end()});
}

/// The renderer is on as long as an area is covered.
void CloudFogView::RefreshMeshRendererState() {
    if (auto* renderer = Owner().Get<Engine::MeshRenderer>()) {
        renderer->SetEnabled(mLand && std::ranges::any_of(mLand->areaCPosList, [this](const auto& pArea) {
                                 return !mUnlockedAreaIds.contains(pArea.first);
                             }));
    }
}

void CloudFogView::UnLoackAreaBtn(int pArea) {
    if (!mLand || !mLand->areaCPosList.contains(pArea)) {
        QsDebug::LogError(mLand ? "areaIndex is out of range" : "landInfo is null", "Build");
        return;
    }
    StopRoutine(std::exchange(mRoutine, 0));
    mUnlockedAreaIds.insert(pArea);
    if (!Live()) {
        Paint(mUnlockedAreaIds);
        RefreshMeshRendererState();
        return;
    }
    Owner().Get<Engine::MeshRenderer>()->SetEnabled(true);
    mRoutine = StartRoutine(Dissolve(pArea));
}

/// Dissolves from how the mask is to how it will be without the area; its own pixels tell how far they are.
Engine::Task<> CloudFogView::Dissolve(int pArea) {
    const Mask from = mPixels;
    Mask to = mPixels;
    Cover(to, mUnlockedAreaIds);
    std::vector<bool> isDissolving(mPixels.size());
    for (const size_t pixel : mLand->areaCPosList.at(pArea)) {
        isDissolving[pixel] = from[pixel].Cover >= Half && to[pixel].Cover < Half;
    }
    for (const auto& [area, edge] : mLand->areaGaussianBlurCPosList) {
        for (const size_t pixel : mUnlockedAreaIds.contains(area) ? Places() : edge) {
            isDissolving[pixel] = false;  // the soft edge of what stays covered
        }
    }
    for (float rest = 1;; rest = std::max(rest - dissolveSpeed * DissolveUpdateInterval, 0.0f)) {
        for (size_t pixel = 0; pixel < mPixels.size(); ++pixel) {
            if (from[pixel].Inside == 0 || from[pixel].Cover == to[pixel].Cover) {
                continue;
            }
            const float cover =
                std::lerp(static_cast<float>(to[pixel].Cover), static_cast<float>(from[pixel].Cover), rest);
            mPixels[pixel].Cover = ToByte(cover / 255);
            if (isDissolving[pixel]) {
                mPixels[pixel].Dissolve = ToByte(rest);
            }
        }
        SetPuffs();
        if (rest <= 0 || dissolveSpeed <= 0) {
            break;
        }
        co_await Engine::Seconds(DissolveUpdateInterval);
    }
    mRoutine = 0;
    RefreshMeshRendererState();
}

}  // namespace Tolvar::Build::CloudFog

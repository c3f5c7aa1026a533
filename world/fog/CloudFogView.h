#pragma once

#include "engine/render/Mesh.h"

#include <glm/vec2.hpp>

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Tolvar::Build::CloudFog {

/// Clouds over the areas of the land that the player has not unlocked. They are one flat mesh of round puffs with one
/// outline around all, as large as a small mask says: it has a pixel or so for each cell, with soft edges. An unlocked
/// area dissolves within a second.
class CloudFogView : public Engine::Component {
public:
    int maskWidth = 80, maskHeight = 80;
    int edgePixelRange = 2;      ///< of the mask's frame, which is never covered
    float dissolveSpeed = 1;     ///< areas a second
    int gaussianBlurRange = 3;   ///< pixels around an edge that become softer
    int gaussianKernelSize = 5;  ///< pixels that count for each

    using AreaCells = std::map<int, std::vector<glm::ivec2>>;
    /// The cells of each area, and the areas that are open. A land keeps the cells that it was given first.
    void SetLandInfo(const AreaCells& pAreaCells, const glm::ivec2& pLandCellSize, int pLandId,
                     const std::vector<int>& pUnlockedAreas);
    /// Takes the cells as "x,y"; throws for other texts.
    void SetLandInfo(const std::map<int, std::vector<std::string>>& pAreaCells, int pLandScope, int pLandId,
                     const std::vector<int>& pUnlockedAreas);
    /// Uncovers an area with its dissolve.
    void UnLoackAreaBtn(int pArea);
    /// Shows at once what it looks like with these areas open; the next one that dissolves goes by the true ones again.
    void UnlockAreasImmediately(const std::vector<int>& pAreas);
    void SetAreaUnlockStatus(int pArea, bool pUnlocked);
    void SetUnlockedAreas(const std::vector<int>& pAreas);
    void SetAllZero() { Fill(DefaultColor); }
    void SetAllOne() { Fill(LandAreaColor); }
    /// Fills the mask's border, pRange pixels wide (edgePixelRange if below 1), with this much cloud, 0 to 1.
    void SetEdgeVal(int pRange, float pCover);
    void ApplyGaussianBlurTest();

    /// How much cloud there is, 0 to 1.
    float CoverAt(int pX, int pY) const {
        const Pixel& pixel = mPixels[IndexOf({pX, pY})];
        return static_cast<float>(std::max(pixel.Cover + pixel.Dissolve - 255, 0)) / 255;
    }

    OVERRIDE_FIELDS(maskWidth, maskHeight, edgePixelRange, dissolveSpeed, gaussianBlurRange, gaussianKernelSize)
    void OnWake() override;
    void OnEnable() override;

private:
    struct Pixel {
        uint8_t Cover, Inside, Dissolve;  ///< Inside is 0 on the frame
    };
    static constexpr Pixel DefaultColor = {0, 255, 255}, LandAreaColor = {255, 255, 255}, EdgeColor = {0, 0, 255};
    using Mask = std::vector<Pixel>;
    using Places = std::vector<size_t>;

    struct LandCloudPosInfo {
        std::map<int, Places> areaCPosList;              // the pixels of each area
        std::map<int, Places> areaGaussianBlurCPosList;  // … and those that its soft edge reaches
    };

    size_t IndexOf(const glm::ivec2& pPixel) const { return static_cast<size_t>(pPixel.x + pPixel.y * maskWidth); }
    template <class Visit>
    void Around(size_t pPixel, int pReach, Visit pVisit) const;
    Places Grown(const Places& pEdge) const;
    LandCloudPosInfo Measure(const AreaCells& pAreaCells) const;
    void Cover(Mask& pMask, const std::set<int>& pUnlocked) const;
    void Blur(Mask& pMask) const;
    void Paint(const std::set<int>& pUnlocked);
    void Frame(int pRange, const Pixel& pColor);
    void Fill(const Pixel& pColor);
    float CoverNear(const glm::vec2& pPlace) const;
    void SetPuffs();
    void RefreshMeshRendererState();
    Engine::Task<> Dissolve(int pArea);

    int mLandId = 0;
    glm::ivec2 mLandCellSize = glm::ivec2(0);
    std::map<int, LandCloudPosInfo> mLandCloudPosInfoDic;
    const LandCloudPosInfo* mLand = nullptr;  // that is shown
    std::set<int> mUnlockedAreaIds;
    Mask mPixels;
    std::shared_ptr<Engine::Mesh> mPuffs;
    int mRoutine = 0;
};

}  // namespace Tolvar::Build::CloudFog

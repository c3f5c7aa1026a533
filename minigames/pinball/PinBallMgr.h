#pragma once

#include "framework/core/Singleton.h"
#include "minigames/pinball/LevelData.h"

#include <functional>

namespace PinBall {

/// Keeps the levels that have been read, and gets ready what a level needs before it begins.
class PinBallMgr : public ZelFramework::Utility::Singleton<PinBallMgr> {
public:
    /// Null when there is none that can be read. Guide lines have two variants, 3 and 4, with levels of their own; a
    /// manifest other than the variant's may be given.
    std::shared_ptr<const PinBallLevelData> LevelOf(int pLevel, int pGuideLineValue,
                                                    const PinBallLevelManifest* pManifest = nullptr);
    /// The level that is known already, or else that of the text, from then on. Throws DataError when it is none.
    std::shared_ptr<const PinBallLevelData> OnLoadBoardItemConfigInfo(int pLevel, int pGuideLineValue,
                                                                      const std::string& pJson);
    std::shared_ptr<const PinBallLevelData> OnGetBoardItemConfigInfo(int pLevel, int pGuideLineValue) const;

    /// Fills the pools with the blocks of the level and the effects that they have.
    void OnPreload(int pLevel, int pGuideLineValue, std::function<void()> pOnComplete);

    // How much the device can do: 0 for the fastest, 3 for old ones, below 0 when nobody knows.
    static inline std::function<int()> GetDeviceLv = [] { return -1; };
    static int GetPreloadCountPerFrame();
    static int OnGetPinBallSparkMaxActiveCount();
    static int OnGetColorBlockDestroyMaxActiveCount();
    static bool OnCanRecalculateBlockShadowOnDestroyed();

private:
    std::map<std::pair<int, int>, std::shared_ptr<const PinBallLevelData>> mLevels;  // by variant and number
};

}  // namespace PinBall

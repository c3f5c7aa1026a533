#pragma once

#include "engine/async/Task.h"
#include "engine/core/Signal.h"
#include "engine/render/Sprite.h"
#include "framework/core/Singleton.h"
#include "presentation/rewards/RewardAnimsConfig.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {
class Picture;
}

namespace Tolvar {

/// Pictures that follow one another, round and round.
struct FrameLoop {
    using Frames = std::vector<std::shared_ptr<Engine::Sprite>>;
    static Frames Load(const std::vector<std::string>& pNames);

    Frames Sprites;
    float IntervalTime = 0;  ///< seconds a picture; 0 stands still
    float Time = 0;          ///< of the one that is shown
    size_t Index = 0;

    /// Puts the picture there that is due now.
    void OnEngineUpdate(float pDeltaTime, std::shared_ptr<Engine::Sprite>& pShown);
};

namespace Eliminate {

/// Shows pictures once, one after the other; each is loaded when its time has come.
class FrameAnim {
public:
    FrameAnim(Engine::Picture& pSkin, std::vector<std::string> pAddressList, int pFrameCount);

    Engine::Signal<FrameAnim&> OnCompletedEvent;  ///< told once

    void Play();
    void PlayLastFrame();
    void Stop() { mIsPlaying = false; }
    void OnEngineUpdate();

private:
    bool CheckFrames(const char* pFunction);
    void Show(size_t pIndex);
    void Complete();

    Engine::Handle<Engine::Picture> mSkin;
    const std::vector<std::string> mAddressList;
    const float mFrameInterval;
    bool mIsPlaying = false;
    size_t mCurIndex = 0;
    float mAcceleratorTime = 0;
};

/// A whole sequence of pictures, loaded ahead of its use.
class FrameAnimAtlas {
public:
    FrameAnimAtlas(const std::vector<std::string>& pAddresses, bool pIsSyncLoad);

    Engine::Signal<FrameAnimAtlas&> OnCreateAfterEvent;
    int FrameCount() const { return static_cast<int>(mSprites.size()); }
    bool IsValid() const { return FrameCount() > 0 && mPending == 0; }
    /// Beyond the last one they begin anew. Null, with a warning, until all are there.
    std::shared_ptr<Engine::Sprite> GetSprite(int pIndex) const;
    const FrameLoop::Frames& Sprites() const { return mSprites; }

private:
    Engine::Task<> Load(size_t pFrame, std::string pAddress);
    void Set(size_t pFrame, std::shared_ptr<Engine::Sprite> pSprite);

    FrameLoop::Frames mSprites;
    int mPending;
    Engine::Routines mLoads;  // end with it
};

/// One atlas for each type, for all who show it.
class FrameAnimAtlasController : public ZelFramework::Utility::Singleton<FrameAnimAtlasController> {
public:
    using Atlas = std::shared_ptr<FrameAnimAtlas>;
    /// The one that is there, also when it still loads, or a new one. Null when there is none and no addresses are
    /// given.
    Atlas GetFrameAnimAtlas(FrameAnimType pType, const std::vector<std::string>& pAddresses, bool pIsSyncLoad);
    /// Loads an atlas in place of the one that is there.
    Atlas LoadFrameAnimAtlas(FrameAnimType pType, const std::vector<std::string>& pAddresses, bool pIsSyncLoad);

private:
    std::map<FrameAnimType, Atlas> mCache;
};

/// Atlases of which one is drawn for each thing that flies.
class FrameAnimAtlasPackage {
public:
    FrameAnimAtlasPackage(const std::vector<RewardFrameAtlasConfig>& pConfigs, bool pIsSyncLoad);
    /// The first one, or any of them. Null, with a line in the log, when there is none.
    FrameAnimAtlasController::Atlas GetAtlas(bool pIsRandom) const;
    /// The one at this place of the whole, 0 to 1.
    FrameAnimAtlasController::Atlas At(float pShare) const;

private:
    struct Entry {
        FrameAnimAtlasController::Atlas Atlas;
        float Upto;  ///< its weight and all before it, in parts of the whole
    };
    std::vector<Entry> mAtlases;
};

}  // namespace Eliminate
}  // namespace Tolvar

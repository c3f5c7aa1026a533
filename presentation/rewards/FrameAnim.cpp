/*
 * Plays sequences of pictures and shares loaded sets of them. FrameLoop runs round without end,
 * while FrameAnim runs once, loads a picture when it is due and then raises its event.
 * FrameAnimAtlas holds a whole sequence and counts down mPending until it is valid. The controller
 * caches one atlas per type, and a package draws among several of these by weight.
 */
#include "presentation/rewards/FrameAnim.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "presentation/rewards/Parts.h"
#include "resources/IResService.h"

#include <algorithm>

using Engine::Sprite;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
FrameLoop::Frames FrameLoop::Load(const std::vector<std::string>& pNames) {
    Frames frames;
    std::ranges::transform(pNames, std::back_inserter(frames), &LoadSprite);
    return frames;
}

void FrameLoop::OnEngineUpdate(float pDeltaTime, std::shared_ptr<Sprite>& pShown) {
    if (Sprites.empty() || IntervalTime <= 0) {
        return;
    }
    // Time left over is carried on: at an interval of 0.1, a Time of 0.25 moves two pictures ahead
    // and keeps 0.05. A long frame thus skips pictures and does not slow the loop.
    for (Time += pDeltaTime; Time > IntervalTime; Time -= IntervalTime) {
        Index = (Index + 1) % Sprites.size();
    }
    pShown = Sprites[Index];
}

namespace Eliminate {

// ---- FrameAnim

FrameAnim::FrameAnim(Engine::Picture& pSkin, std::vector<std::string> pAddressList, int pFrameCount)
    : mSkin(&pSkin),
      mAddressList(std::move(pAddressList)),
      mFrameInterval(1 / static_cast<float>(std::max(pFrameCount, 1))) {}

bool FrameAnim::CheckFrames(const char* pFunction) {
    if (mAddressList.empty()) {
        HLog::Error("FrameAnim {0} error! 序列帧图片配置为空!", pFunction);
    }
    return !mAddressList.empty();
}

// Shows nothing itself: the first picture set is index 1, after one interval, so the caller puts
// up index 0. Without addresses it logs an error and stays stopped.
void FrameAnim::Play() {
    mIsPlaying = CheckFrames("Play");
    mCurIndex = 0;
    mAcceleratorTime = 0;
}

void FrameAnim::PlayLastFrame() {
    mIsPlaying = false;
    if (CheckFrames("PlayLastFrame")) {
        Complete();
    }
}

void FrameAnim::OnEngineUpdate() {
    if (!mIsPlaying) {
        return;
    }
    mAcceleratorTime += Engine::Clock::DeltaTime();
    if (mAcceleratorTime < mFrameInterval) {
        return;
    }
    // Counts all intervals that have passed before showing anything, so skipped pictures are not
    // loaded.
    for (; mAcceleratorTime >= mFrameInterval; mAcceleratorTime -= mFrameInterval) {
        ++mCurIndex;
    }
    // The last index goes through Complete: of 5 pictures, 1 to 3 are shown here and 4 there.
    if (mCurIndex + 1 < mAddressList.size()) {
        Show(mCurIndex);
    } else {
        Complete();
    }
}

void FrameAnim::Show(size_t pIndex) {
    if (mSkin) {
        mSkin->Sprite = LoadSprite(mAddressList[pIndex]);
    }
}

void FrameAnim::Complete() {
    mIsPlaying = false;
    // Needs a list that is not empty, or the index would wrap around; both ways here pass
    // CheckFrames first.
    Show(mCurIndex = mAddressList.size() - 1);
    // The listeners are moved out before the call, so they hear of it once, and those they add are
    // kept for the next run.
    auto completed = std::exchange(OnCompletedEvent, {});
    completed(*this);
}

// ---- Atlases

FrameAnimAtlas::FrameAnimAtlas(const std::vector<std::string>& pAddresses, bool pIsSyncLoad)
    : mSprites(pAddresses.size()), mPending(FrameCount()) {
    for (size_t i = 0; i < pAddresses.size(); ++i) {
        if (pIsSyncLoad) {
            // Loading at once fills the atlas inside the constructor, before a listener can be
            // added, so such callers go by IsValid.
            Set(i, LoadSprite(pAddresses[i]));
        } else {
            mLoads.Start(Load(i, pAddresses[i]));
        }
    }
}

// Takes the address by value because the coroutine can outlast the caller's list.
Engine::Task<> FrameAnimAtlas::Load(size_t pFrame, std::string pAddress) {
    Set(pFrame, co_await ZelDriver::GlobalResSvc->LoadAssetAsync<Sprite>(std::move(pAddress)));
}

/// What cannot be loaded is missing for good.
void FrameAnimAtlas::Set(size_t pFrame, std::shared_ptr<Sprite> pSprite) {
    // A null picture does not lower mPending, so the atlas then stays invalid and its event is not
    // raised.
    if (pSprite) {
        mSprites[pFrame] = std::move(pSprite);
        if (--mPending == 0) {
            OnCreateAfterEvent(*this);
        }
    }
}

std::shared_ptr<Sprite> FrameAnimAtlas::GetSprite(int pIndex) const {
    if (!IsValid()) {
        HLog::Warning("FrameAnimAtlas GetSprite error! index : {0}", pIndex);
        return nullptr;
    }
    // With 8 pictures, index 10 gives picture 2. IsValid has ruled out a count of 0.
    return mSprites[static_cast<size_t>(pIndex % FrameCount())];
}

FrameAnimAtlasController::Atlas FrameAnimAtlasController::GetFrameAnimAtlas(FrameAnimType pType,
                                                                            const std::vector<std::string>& pAddresses,
                                                                            bool pIsSyncLoad) {
    const auto cached = mCache.find(pType);
    // The type alone is the key; the addresses are not compared. An atlas still loading will do
    // unless the caller wants it at once: then a new one takes its place in the cache, and earlier
    // holders keep theirs.
    if (cached != mCache.end() && cached->second->FrameCount() > 0 && (cached->second->IsValid() || !pIsSyncLoad)) {
        return cached->second;
    }
    return pAddresses.empty() ? nullptr : LoadFrameAnimAtlas(pType, pAddresses, pIsSyncLoad);
}

FrameAnimAtlasController::Atlas FrameAnimAtlasController::LoadFrameAnimAtlas(FrameAnimType pType,
                                                                             const std::vector<std::string>& pAddresses,
                                                                             bool pIsSyncLoad) {
    return mCache[pType] = std::make_shared<FrameAnimAtlas>(pAddresses, pIsSyncLoad);
}

FrameAnimAtlasPackage::FrameAnimAtlasPackage(const std::vector<RewardFrameAtlasConfig>& pConfigs, bool pIsSyncLoad) {
    float total = 0;
    for (const RewardFrameAtlasConfig& config : pConfigs) {
        total += config.Weight;
    }
    float sum = 0;
    for (const RewardFrameAtlasConfig& config : pConfigs) {
        // Running sums of the shares: weights 1 and 3 give 0.25 and 1, so a draw of 0.6 falls to
        // the second.
        sum += total > 0 ? config.Weight / total : 0;
        mAtlases.push_back({FrameAnimAtlasController::Instance().GetFrameAnimAtlas(
                                config.FrameAnimType, config.FrameSpritesAddress, pIsSyncLoad),
                            sum});
    }
}

FrameAnimAtlasController::Atlas FrameAnimAtlasPackage::GetAtlas(bool pIsRandom) const {
    if (mAtlases.empty()) {
        HLog::Error("FrameAnimAtlasPackage GetAtlas error! mAtlasLst is null.");
        return nullptr;
    }
    return pIsRandom ? At(Engine::Random::Range(0.0f, 1.0f)) : mAtlases.front().Atlas;
}

FrameAnimAtlasController::Atlas FrameAnimAtlasPackage::At(float pShare) const {
    const auto drawn = std::ranges::find_if(mAtlases, [&](const Entry& pEntry) { return pEntry.Upto >= pShare; });
    // Rounding can leave the last sum just below 1; a draw above it gets the last atlas.
    return (drawn == mAtlases.end() ? mAtlases.back() : *drawn).Atlas;
}

}  // namespace Eliminate
}  // namespace Tolvar

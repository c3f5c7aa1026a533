#pragma once

#include "framework/core/Singleton.h"
#include "ids/Layers.h"
#include "presentation/rewards/RewardFlyAnim.h"

namespace Engine {
class Label;
}

namespace Tolvar::Eliminate {

/// A reward that is counted where it arrives.
struct RewardCollectAnimParams {
    RewardFlyAnimType AnimType;
    int RewardCountFrom = 0, RewardCountTo = 0;
    Engine::Handle<Engine::Label> Txt;  ///< counts up with each thing that arrives
    glm::vec3 BeginPos = glm::vec3(0);
    Engine::Handle<Engine::SceneObject> EndTrans;  ///< swells with each
    glm::vec3 EndPos = glm::vec3(0);               ///< zero for where that is
};

/// Who wants to know how such a reward goes on.
struct RewardCollectListeners {
    std::function<void()> Begin;
    std::function<void(const glm::vec3&)> ItemBegin, ItemArrived, FirstItemArrived;
    /// Gives what the text shows in the end, in place of RewardCountTo. Called once, also when the flight is destroyed.
    std::function<int()> GetEndCount;
    std::function<void()> End;  ///< like that
};

/// Runs all that flies and tells by that what the player gets.
class RewardAnimController : public ZelFramework::Utility::Singleton<RewardAnimController> {
public:
    ~RewardAnimController() { DestroyAll(); }
    /// Once in every frame.
    void OnEngineUpdate();

    /// Null, with a line in the log, for a type without settings.
    template <class Flight>
    std::shared_ptr<Flight> Create(RewardFlyAnimType pType, const std::string& pCustomSprite = "") {
        RewardFlyAnimConfig* config = RewardAnimsConfig::Get().TryGetRewardFlyAnimCfg(pType);
        return config ? Add(std::make_shared<Flight>(*config, pCustomSprite)) : nullptr;
    }
    std::shared_ptr<RewardFlyAnim> CreateRewardFlyAnim(RewardFlyAnimType pType, const std::string& pCustomSprite = "") {
        return Create<RewardFlyAnim>(pType, pCustomSprite);
    }
    std::shared_ptr<RewardFloatingTextAnim> CreateRewardFloatingTextAnim(RewardFloatingTextAnimType pType) {
        return Add(std::make_shared<RewardFloatingTextAnim>(pType));
    }
    /// Disposes it; false when it was not running here.
    bool Destroy(IRewardAnim& pAnim);
    void DestroyAll();
    size_t Count() const { return mCache.size(); }

    /// Flies what is between the two counts, and counts the text up. Flights to one text share its count.
    std::shared_ptr<RewardFlyAnim> PlayRewardCollectAnim(const RewardCollectAnimParams& pParams,
                                                         const RewardCollectListeners& pListeners,
                                                         int pBottomLayer = ZelFramework::HConst::SortingLayer::UI);
    /// The next such flight counts anew, whatever still flies.
    bool clearTxtCountCache = false;

    /// What flashes where a flight of this type arrives.
    static void AddArriveEffect(const glm::vec3& pPosition, RewardFlyAnimType pType, int pBottomLayer);

private:
    struct TxtCountCache {
        double curCount = 0;
        int endCount = 0;
        double interval = 0;  ///< for each thing that arrives
        int viewCount = 0;    ///< things that are still expected
        std::vector<std::weak_ptr<RewardFlyAnim>> Flights;
        bool IsRunning() const;
        void Expect(int pCount, double pRest);
    };
    template <class Anim>
    std::shared_ptr<Anim> Add(std::shared_ptr<Anim> pAnim) {
        mCache.push_back(pAnim);
        return pAnim;
    }
    void ExpectMore(const RewardCollectAnimParams& pParams, const std::shared_ptr<RewardFlyAnim>& pFlight);
    TxtCountCache* Find(const Engine::Handle<Engine::Label>& pText);

    std::vector<std::shared_ptr<IRewardAnim>> mCache;
    std::vector<std::shared_ptr<IRewardAnim>> mDestroyed;  // may still be at work in this frame
    std::map<int, TxtCountCache> txtCountCache;            // by the text's number
};

}  // namespace Tolvar::Eliminate

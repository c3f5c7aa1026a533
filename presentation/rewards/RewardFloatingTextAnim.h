#pragma once

#include "ids/Layers.h"
#include "presentation/rewards/RewardItemViews.h"

namespace Tolvar::Eliminate {

/// What the RewardAnimController runs.
class IRewardAnim {
public:
    virtual ~IRewardAnim() = default;
    virtual void OnEngineUpdate() = 0;
    /// Ends it, wherever it is; it does nothing more then. Twice is once.
    virtual void Dispose() = 0;
};

/// A short text that rises from a point and fades, such as how much somebody gets; one at a time.
///
///     auto text = RewardAnimController::Instance().CreateRewardFloatingTextAnim(RewardFloatingTextAnimType::Cash);
///     text->SetAutoDestroy();
///     text->ProcessAnim("+ 50", chest, 4950);
class RewardFloatingTextAnim : public IRewardAnim {
public:
    explicit RewardFloatingTextAnim(RewardFloatingTextAnimType pType);

    // Settings for texts that begin later.
    int BottomLayer = ZelFramework::HConst::SortingLayer::UI;
    std::string TextMat;
    float FontSize = 0;  ///< 0 for that of the template
    bool UseUIText = false;
    Engine::Handle<Engine::SceneObject> Parent;
    /// The animation goes when its text has gone.
    void SetAutoDestroy() { mIsAutoDestroy = true; }

    using Completed = std::function<void(const glm::vec3& pEnd)>;
    /// Shows the text. With pIsDelay it stands there until PlayRewardTextAnim().
    void ProcessAnim(const std::string& pContent, const glm::vec3& pBegin, int pOrderInLayer, Completed pCompleted = {},
                     bool pIsDelay = false);
    void PlayRewardTextAnim(Completed pCompleted);

    // The text that is shown now.
    void SetTextMaterial(const std::string& pMatAddress) const;
    void SetText(const std::string& pContent) const;
    float GetAnimTime() const { return mCfg ? mCfg->AnimTime : 0; }

    void OnEngineUpdate() override;
    void Dispose() override;

private:
    Engine::Task<> Float(Completed pCompleted);
    void End(const Completed& pCompleted, const glm::vec3& pPosition);

    const RewardFloatingTextAnimConfig* const mCfg;
    std::unique_ptr<RewardItemView_FloatingText> mRewardItemView;
    glm::vec3 mBeginPos = glm::vec3(0);
    bool mIsAutoDestroy = false;
    bool mHasDispose = false;
    Engine::Routines mRoutines;
};

}  // namespace Tolvar::Eliminate

#pragma once

#include "board/view/CellViewBase.h"

namespace Engine {
class Skeleton;
}

namespace Tolvar::Eliminate {

class EffectViewBase;

/// What coloured and special pieces have in common: they are hinted at, and rainbows lift them.
class PieceView : public CellViewBase {
public:
    using CellViewBase::CellViewBase;
    void OnSpawn() override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

protected:
    void AddTo(SkinPose& pPose, float pDeltaTime) override;
    /// The node that glows while a rainbow holds the piece.
    void SetGlow(Engine::SceneObject* pGlow, int pLayer);
    void LiftByRainbow(const RainbowTargetLook& pLook, bool pHasChain);
    void LetGo();
    /// The node whose particles it leaves behind while it flies onto the board, from StartTail on.
    void SetTail(Engine::SceneObject* pTail);
    void StartTail();

private:
    struct {
        ViewTimer Timer;
        glm::vec3 Way;  // in the world
        bool IsProp = false;
    } mHint;
    struct {
        const RainbowTargetLook* Look = nullptr;
        ViewTimer Timer;
        float ShakeTime = 0;
        float ShakeSign = 1;
        bool IsFixed = false;
    } mLift;
    Engine::Handle<Engine::SceneObject> mGlow, mTail;
};

/// A piece of a colour: a sprite that darkens while it is touched. The one of all colours also flies in from the charge
/// bar.
class NormalView final : public PieceView {
public:
    NormalView(EliminatePool& pPool, const EliPool& pKind);
    void OnSpawn() override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

private:
    void AddTo(SkinPose& pPose, float pDeltaTime) override;
    void FlyAsCharge(const ViewCmd& pCmd);

    bool mIsPressed = false;
    float mTint = 0;                   // how much of the target colour there is
    EffectViewBase* mTrail = nullptr;  // that it draws behind it into a colourful match
};

/// A special piece: a skeleton whose clips replace most of what other cells do, and the blasts that it sets off. It
/// also flies in as a reward.
class PropView final : public PieceView {
public:
    PropView(EliminatePool& pPool, const EliPool& pKind);

    /// Rainbows have two looks; to be chosen before or after they appear.
    void SetIsSuper(bool pIsSuper);
    void OnSpawn() override;
    void OnInitCompleted(const Entity& pEntity) override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

private:
    struct Look;
    static const Look Looks[];

    /// Then it idles, unless something else follows.
    void Play(const char* pClip, float pSpeed = 1, bool pReset = false, std::function<void()> pCompleted = {});
    /// Clips in place of what other cells do. True when nothing more is to be shown.
    bool PlayOwnClip(const ViewCmd& pCmd);
    /// The piece goes off, alone or with another one. False for all other commands.
    bool Blast(const ViewCmd& pCmd);
    void Trigger(float pDelay, std::function<void()> pBlast);
    void FireWithBomb(const ViewCmd& pCmd, const char* pDelays, bool pRowsFirst);
    void PlayCombineEffect(const ViewCmd& pCmd);
    void FlyAsReward(const ViewCmd& pCmd);
    float DelayOf(const char* pTrigger, size_t pIndex = 0) const;

    const Look& mLook;
    Engine::Skeleton* mSkeleton = nullptr;
    bool mIsTriggered = false;
};

}  // namespace Tolvar::Eliminate

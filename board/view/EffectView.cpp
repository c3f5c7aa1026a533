/*
 * Runs one effect from spawn to return: it loads the template, plays particles, force field and
 * sounds, and counts down to its own end. The constructor does the costly lookups once, and
 * OnSpawn and OnDespawn then start and clean up each use of the same object. An effect ends
 * through the mDestroy timer, through the end of a combine clip, or when someone else despawns it.
 * All these ways pass OnDespawn, which silences the sounds and calls OnDespawnEvent.
 */
#include "board/view/EffectView.h"

#include "board/rules/EliminateConfigs.h"
#include "board/view/EliminatePool.h"
#include "board/view/ParticleComps.h"
#include "config/tables/Board.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Renderer.h"

using Engine::SceneObject;

namespace Tolvar::Eliminate {

EffectViewBase::EffectViewBase(EliminatePool& pPool, const EliPool& pKind) : IEliminateView(pPool, pKind) {
    const auto& times = Cfg().EffectTimes;
    const auto time = times.find(std::string(pKind.Name));
    // A kind without a time of its own takes the fallback entry, which must exist, since at()
    // throws otherwise.
    mLifetime = time != times.end() ? time->second : times.at("");

    const EliminateConfigs& cells = *Env().Config;
    const bool isOfRow = pKind.Source.empty() || pKind.Source.front() == '_';
    // A source such as "_2" is a suffix to the cell's DestroyEffectName; one that begins otherwise
    // is the whole name.
    Load((isOfRow ? std::string(cells.GetCell(pKind.CellId).DestroyEffectName) : "") + std::string(pKind.Source));
    if (Go()) {
        for (const char* piece : {"skeletal1", "skeletal2", "superskeletal"}) {
            if (SceneObject* node = Find(piece)) {  // as large as it was on the board
                node->SetLocalScale(LightSimulator::CellSkinScale);
            }
        }
        mParticleComps = Go()->GetAllInChildren<ParticleComp>(true);
        mForceField = Go()->GetInChildren<ParticleForceFieldComp>(true);
        mOwnLayer = (pKind.CellId ? cells.GetCell(pKind.CellId).ScreenLayer : 0) + pKind.AddLayer;
        UseParts(Go());
        ResetScreenLayer();
        for (ParticleComp* particles : mParticleComps) {
            particles->Init();
        }
    }
}

void EffectViewBase::OnSpawn() {
    // A countdown left from the last use would otherwise end this one early.
    mDestroy.Stop();
    IEliminateView::OnSpawn();
    ResetScreenLayer();
    PlayParticles(true);
}

void EffectViewBase::PlayParticles(bool pOn) {
    if (mForceField) {
        pOn ? mForceField->Play() : mForceField->Stop();
    }
    for (ParticleComp* particles : mParticleComps) {
        pOn ? particles->Play() : particles->Stop();
    }
}

void EffectViewBase::PlaceForceField(const glm::vec3& pLocal) {
    if (mForceField) {
        mForceField->Owner().SetLocalPosition(pLocal);
    }
}

void EffectViewBase::PlaySound(int pId) {
    // mSounds keeps one handle per number. Without this the older handle would be overwritten and
    // could no longer be stopped.
    StopSound(pId);
    mSounds[pId] = Env().AudioApi->PlaySound(pId);
}

void EffectViewBase::StopSound(int pId) {
    if (const auto sound = mSounds.find(pId); sound != mSounds.end()) {
        Env().AudioApi->StopSound(sound->second);
        mSounds.erase(sound);
    }
}

void EffectViewBase::OnDespawn() {
    IEliminateView::OnDespawn();
    // StopSound erases the entry, so the loop takes the first one anew each time instead of
    // iterating.
    while (!mSounds.empty()) {
        StopSound(mSounds.begin()->first);
    }
    if (OnDespawnEvent) {
        // The member is emptied before the call, so the next use of this view does not inherit the
        // callback.
        std::exchange(OnDespawnEvent, {})();
    }
}

void EffectViewBase::DelayDestroy(float pSeconds) {
    // Up to a thousandth of a second, the view goes back within this call.
    if (pSeconds > 0.001f) {
        mDestroy.Start(pSeconds);
    } else {
        DespawnSelf();
    }
}

void EffectViewBase::OnEngineUpdate(float pDeltaTime) {
    for (ParticleComp* particles : mParticleComps) {
        particles->OnEngineUpdate();
    }
    if (mForceField) {
        mForceField->OnEngineUpdate();
    }
    if (mDestroy.IsOver(pDeltaTime)) {
        DespawnSelf();
    }
}

void EffectViewBase::PlayCombine(SwapDirection pDirection, CellType pFrom, CellType pTo) {
    // Right to left, upwards, left to right, downwards.
    static constexpr const char* BombWays[] = {"lr2", "ud1", "lr1", "ud2"};
    static constexpr const char* LineWays[] = {"lr1", "ud2", "lr2", "ud1"};
    static constexpr const char* TwoBombs[] = {"left_right2", "up_down1", "left_right1", "up_down2"};

    std::string clip;
    if (pDirection != SwapDirection::None) {
        const auto way = static_cast<size_t>(pDirection) - 1;
        const auto line = [](CellType pType) { return pType == CellType::Row ? "rocketH" : "rocketS"; };
        if (pFrom == CellType::Bomb && pTo == CellType::Bomb) {
            clip = TwoBombs[way];
        } else {
            // With the first direction, a bomb moved onto a row piece gives "rocketHbomb_lr2", and
            // a row piece moved onto a bomb "bombrocketH_lr2". Two row pieces give
            // "rocketH_rocketH_lr1": the underscore between them and the other table apply when no
            // bomb is involved.
            const bool hasBomb = pFrom == CellType::Bomb || pTo == CellType::Bomb;
            clip = pTo == CellType::Bomb ? "bomb" : line(pTo);
            clip += hasBomb ? "" : "_";
            clip += pFrom == CellType::Bomb ? "bomb" : line(pFrom);
            clip += '_';
            clip += hasBomb ? BombWays[way] : LineWays[way];
        }
    }
    const bool isHorizontal = pDirection == SwapDirection::Left || pDirection == SwapDirection::Right;
    for (SceneObject* child : Go()->Children()) {
        if (child->Name.ends_with("_lr") || child->Name.ends_with("_ud")) {
            // Without a direction the "_ud" children are shown. Children with other endings stay
            // as they are.
            child->SetActive(child->Name.ends_with(isHorizontal ? "_lr" : "_ud"));
        }
    }
    Engine::Skeleton* skeleton = Find<Engine::Skeleton>("skeletal1");
    if (skeleton) {
        skeleton->Play(clip, {.ResetPose = true, .OnComplete = InThisLife([this] { DespawnSelf(); })});
    }
}

}  // namespace Tolvar::Eliminate

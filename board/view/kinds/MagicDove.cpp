/*
 * Shows a hat that opens and closes, and the cards that fly from it to the goal. Both are views of
 * one kind and share MagicDoveLook; CreateMagicDove tells them apart by the id of the pool. On
 * CollectGoal the hat spawns a card and hands it the command with its own position as the start,
 * after which the card moves without the hat. Hit points say whether the hat is open, and ToClose
 * puts it into its final state until the next OnSpawn().
 */
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/GiftView.h"
#include "board/view/kinds/IdlingView.h"
#include "engine/core/Random.h"
#include "framework/scene/ParticleComp.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct MagicDoveLook : IdlingLook {
    std::vector<std::string> PokerSkinNames;
    std::vector<int> PokerWeight;            ///< how often each of them comes
    float DelayPlaySoundMagicDovePoker = 0;  ///< after the card has left
    float PokerDistance = 0;                 ///< in grids; so far it comes out before it flies
    Curve PokerOutCurve;

    void Describe(Engine::Fields& pFields) override {
        IdlingLook::Describe(pFields);
        LIST_FIELDS(PokerSkinNames, PokerWeight, DelayPlaySoundMagicDovePoker, PokerDistance, PokerOutCurve);
        // Leave() uses an index drawn from the weights to pick a name, so both lists must have the
        // same length.
        pFields.Check(!PokerSkinNames.empty() && PokerSkinNames.size() == PokerWeight.size(),
                      "needs one PokerWeight for each of PokerSkinNames");
    }
};

/// A card that comes out of the hat, turns round and flies to the goal.
class PokerView final : public GiftView {
public:
    PokerView(EliminatePool& pPool, const EliPool& pKind)
        : GiftView(pPool, pKind, "skeletal"), mSkeleton(Find<Engine::Skeleton>("skeletal")) {
        if (Engine::SceneObject* trail = Find("skeletal/template_effecteli_pokertrail")) {
            mTrail = trail->Get<ParticleShadow2D::Core::ParticleComp>();
        }
    }

    void Leave(const ViewCmd& pFlight) {
        const MagicDoveLook& look = Look<MagicDoveLook>();
        if (mSkeleton) {
            mSkeleton->SetSkin(look.PokerSkinNames[Engine::Random::Weighted(look.PokerWeight)]);
            mSkeleton->Play("generate", {.ResetPose = true});
        }
        if (mTrail) {
            mTrail->Init();
            mTrail->Play();
        }
        // Coming out lasts as long as the "generate" clip, or no time without a skeleton. A
        // PokerDistance of 0.5 ends it half a grid above the start, and the goal command goes
        // along for the flight after it.
        ComeOut({.Duration = mSkeleton ? mSkeleton->Length("generate") : 0,
                 .Move = &look.PokerOutCurve,
                 .Begin = pFlight.SelfPos,
                 .End = pFlight.SelfPos + glm::vec3(0, look.PokerDistance * EliSize(), 0)},
                pFlight);
    }

private:
    Engine::Skeleton* const mSkeleton;
    ParticleShadow2D::Core::ParticleComp* mTrail = nullptr;
};

/// Sits in a hat and hides every other move. While it is seen each hit gives a card.
class MagicDoveView final : public IdlingView {
public:
    MagicDoveView(EliminatePool& pPool, const EliPool& pKind) : IdlingView(pPool, pKind, "skeletal") {}

    void OnSpawn() override {
        IdlingView::OnSpawn();
        mIsComplete = false;
    }

    void OnInitCompleted(const Entity&) override { Idle(true); }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            GiveCard(pCmd);
        } else if (pCmd.Cmd == ViewCmdType::ToClose) {
            // From here on hits and cards start no more clips, which would replace the finishing
            // ones. Which of those plays depends on whether the hat is open right now.
            mIsComplete = true;
            PlaySound(Sound::MagichatHide);
            PlayInTurn(mSkeleton, {IsOpen() ? "finish1" : "finish2", "finish_idle"});
        } else if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            // Has to come before IsOpen(), which goes by the current hit points: 1 is open,
            // anything else closed.
            SetHp(pCmd.CurHp);
            if (!mIsComplete) {
                PlaySound(IsOpen() ? Sound::MagicDoveAppear : Sound::MagicDoveHide);
                Do(IsOpen() ? "lv2_open" : "lv2_close");
            }
        } else {
            IdlingView::ProcessViewCmd(pCmd);
        }
    }

protected:
    const char* ChooseIdle(bool) override {
        static constexpr std::array IdleClips = {"lv1_idle1", "lv1_idle2", "lv1_idle3", "lv1_idle4", "lv1_idle5"};
        const size_t choice = Engine::Random::Weighted(Look<MagicDoveLook>().AnimWeight_Idle);
        // More weights than clips do no harm: a choice of 6 is cut to index 4, the last clip. A
        // closed hat has a single idle, whatever was drawn.
        return IsOpen() ? IdleClips[std::min(choice, IdleClips.size() - 1)] : "lv2_closeidle";
    }

    void OnClick() override {
        PlaySound(IsOpen() ? Sound::MagicDoveAppearClick : Sound::MagicDoveHideClick);
        IdlingView::OnClick();
    }

private:
    bool IsOpen() const { return Scheme().Hp == 1; }

    void GiveCard(const ViewCmd& pCmd) {
        ViewCmd flight = pCmd;
        // The card has to start at the hat, whatever position the command brought.
        flight.SelfPos = GetPos();
        mPool.Spawn<PokerView>(EliPoolEnum::PokerView).Leave(flight);
        mPool.After(Look<MagicDoveLook>().DelayPlaySoundMagicDovePoker,
                    InThisLife([this] { PlaySound(Sound::MagicDovePoker); }));
        PlaySound(Sound::MagicDoveHit);
        mPool.PlayEffect(EliPoolEnum::MagicDovePigeonDestroyEffectView, GetPos());
        // A card may still be due after ToClose. It is given as usual, but the hat keeps its
        // finishing clip.
        if (!mIsComplete) {
            Do("lv2_hit");
        }
    }

    bool mIsComplete = false;  // no more cards are wanted
};

std::unique_ptr<CellViewBase> CreateMagicDove(EliminatePool& pPool, const EliPool& pKind) {
    return pKind.Id == EliPoolEnum::PokerView ? Make<PokerView>(pPool, pKind) : Make<MagicDoveView>(pPool, pKind);
}

}  // namespace

// No click sound stands here because OnClick() chooses one by whether the hat is open.
const KindView MagicDoveKindView = {
    .IsCollected = Collected::ByView, .Create = CreateMagicDove, .Look = Make<MagicDoveLook>};

}  // namespace Tolvar::Eliminate

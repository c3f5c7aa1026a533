/*
 * Shows a box whose back, front and bulbs are separate skeletons. The constructor ties each colour
 * of LIGHT_COLORS to a numbered child node, and from then on the commands drive the view:
 * DestroyColor breaks one bulb, CellDestroy runs the final explosion, and CollectGoal just counts.
 * A bulb goes back to its idle clip by itself when another clip ends, and its IsBroken flag at
 * that moment decides which idle it is. The back skeleton sets the pace of the explosion, while
 * the front plays clips of the same names beside it.
 */
#include "board/model/components/Obstacles.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

/// Light bulbs in a box, of which each hit breaks one in its colour. The last one blows it up.
class LightBoxView final : public BigCellViewBase {
public:
    LightBoxView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind),
          mBack(Find<Engine::Skeleton>("root/back")),
          mFront(Find<Engine::Skeleton>("root/front")) {
        mSkinScale = 1;
        // Nodes are numbered from 1, so light 0 is "root/1" and bursts at "root/1/effect". The
        // first half of the lights, rounded down, takes the "short" clips. Without Go() the bulbs
        // stay null, and the methods of Light then do nothing.
        for (size_t i = 0; Go() && i < mLights.size(); ++i) {
            const std::string node = "root/" + std::to_string(i + 1);
            mLights[i] = {LightBoxData::LIGHT_COLORS[i], i < mLights.size() / 2 ? "short" : "long",
                          Find<Engine::Skeleton>(node), Find(node + "/effect")};
        }
        UseSkin(Find("root"));
    }

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        for (Light& light : mLights) {
            // Must be cleared before Idle(), which picks skin and clip by it.
            light.IsBroken = false;
            light.Idle();
        }
        PlayInTurn(mBack, {"idle"});
        PlayInTurn(mFront, {"idle"});
    }

    void OnInitCompleted(const Entity&) override {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        switch (pCmd.Cmd) {
            case ViewCmdType::OnHpChanged: break;  // DestroyColor says more
            case ViewCmdType::DestroyColor:
                Hit(pCmd.TargetColor);
                PlayInTurn(mBack, {"shake", "idle"});
                PlayInTurn(mFront, {"shake", "idle"});
                mAnims.Play(ECellAnimType::Hit);
                break;
            case ViewCmdType::CellDestroy: BlowUp(); break;
            // Nothing flies from here. The kind is collected ByView, so the view has to take one
            // off the goal itself.
            case ViewCmdType::CollectGoal: Env().ViewApi->RefreshGoal(pCmd.GoalId, -1); break;
            default: BigCellViewBase::ProcessViewCmd(pCmd);
        }
    }

private:
    // Its callbacks hold its address, so a Light must not move; mLights is an array of fixed size
    // for that reason.
    struct Light {
        ColorType Color = ColorType::None;
        std::string Length;  // its clips begin with that
        Engine::Skeleton* Bulb = nullptr;
        Engine::SceneObject* Effect = nullptr;  // where it bursts
        bool IsBroken = false;

        void Idle() const {
            static const std::array<const char*, 5> sSkins = {"default", "red", "yellow", "blue", "green"};
            if (Bulb) {
                // The number of the colour is the index, so 2 gives "yellow", and it must not be
                // above 4. Index 0 is the skin of a broken bulb.
                Bulb->SetSkin(sSkins[IsBroken ? 0 : static_cast<size_t>(Color)]);
                Bulb->Play(Length + (IsBroken ? "_broken_idle" : "_idle"), true);
            }
        }
        void Play(const char* pClip) const {
            if (Bulb) {
                // Idle() reads IsBroken when the clip ends, not when it starts, so a bulb that
                // broke meanwhile does not light up again.
                Bulb->Play(Length + pClip, {.OnComplete = [this] { Idle(); }});
            }
        }
    };

    void Break(Light& pLight) {
        pLight.IsBroken = true;
        pLight.Play("_broken");
        if (pLight.Effect) {
            // The effects must have consecutive ids in the order of ColorType, beginning with the
            // one for 0.
            mPool.PlayEffect(EliPoolEnum::LightBox0DestroyEffectView + static_cast<int>(pLight.Color),
                             pLight.Effect->Position());
        }
    }

    /// The first light of that colour breaks, the others shake.
    void Hit(ColorType pColor) {
        // Limits a hit to one bulb even if several have the colour. It stays false when no whole
        // bulb of that colour is left, and then they all shake.
        bool isFound = false;
        for (Light& light : mLights) {
            if (!isFound && !light.IsBroken && light.Color == pColor) {
                isFound = true;
                Break(light);
            } else {
                light.Play("_shake");
            }
        }
        PlaySound(Sound::LightBoxHit);
    }

    void BlowUp() {
        for (Light& light : mLights) {
            light.IsBroken ? light.Play("_shake") : Break(light);
        }
        mPool.PlayEffect(EliPoolEnum::LightBoxBombEffectView, GetPos());
        PlaySound(Sound::LightBoxHit);
        // Without both skeletons there is nothing to time the end by, so it is left at the burst
        // and the first sound.
        if (!mBack || !mFront) {
            return;
        }
        // The view has to outlast both clips, whose callbacks use it. Clips of 0.5 and 1 seconds
        // make it stay for 1.6.
        StayFor(mBack->Length("shake") + mBack->Length("boom") + 0.1f);
        PlayInTurn(mFront, {"shake", "boom"});
        mBack->Play("shake", {.OnComplete = [this] {
                        PlaySound(Sound::LightBoxDestroy);
                        mBack->Play("boom", {.OnComplete = [this] {
                                        SetVisible(false);
                                        mPool.PlayEffect(EliPoolEnum::LightBox0DestroyEffectView, GetPos());
                                    }});
                    }});
    }

    Engine::Skeleton* const mBack;
    Engine::Skeleton* const mFront;
    std::array<Light, LightBoxData::LIGHT_COLORS.size()> mLights;
};

}  // namespace

const KindView LightBoxKindView = {
    .Sounds = {.Click = Sound::LightBoxClick}, .IsCollected = Collected::ByView, .Create = Make<LightBoxView>};

}  // namespace Tolvar::Eliminate

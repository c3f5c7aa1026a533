/*
 * Draws stamps, the album places they fly to, and the way a full album leaves. A stamp that gets a
 * fly command plays its collect clip, flies after a configured wait, and is then put back on the
 * board just above the album's layer. Stamps and album places share the OfAlbum layer, which
 * answers the album's destruction with the same delay, curves and duration for each of them, so
 * that separate views move as one picture. The album places add the sound and the sparkles along
 * the outline.
 */
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/rules/Settings.h"
#include "board/view/EliminatePool.h"
#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"
#include "board/view/kinds/LeveledView.h"
#include "engine/core/Random.h"
#include "framework/scene/ParticleComp.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

using ParticleShadow2D::Core::ParticleComp;

struct StampLook : KindLook {
    bool IsUseFlyFrameAnim = true;  ///< it turns to the side where it flies
    OVERRIDE_FIELDS_AND(KindLook, IsUseFlyFrameAnim)
};

/// How a full album leaves.
struct StampAlbumLook : KindLook {
    Curve ScaleCurve, MoveCurve, SkinAlphaCurve;
    float MoveYDistance = 0;  ///< in grids
    // Seconds between the moment the album starts to leave and its sparkles.
    float DelayPlayEffectTime = 0;
    OVERRIDE_FIELDS_AND(KindLook, ScaleCurve, MoveCurve, SkinAlphaCurve, MoveYDistance, DelayPlayEffectTime)
};

float Seconds(int pMilliseconds) {
    // The cast comes before the division to keep the fraction: 1500 gives 1.5, where whole numbers
    // would give 1.
    return static_cast<float>(pMilliseconds) / 1000;
}

/// A full album rises, shrinks and fades. Each part of it and each stamp in it moves so that they stay one thing.
template <class View>
class OfAlbum : public View {
public:
    using View::View;

    void OnSpawn() override {
        View::OnSpawn();
        // With a zero offset AddTo changes nothing, whatever the scale, until Leave sets a new
        // one.
        mFromMiddle = glm::vec3(0);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::CellDestroy_StampAlbum) {
            // The middle is copied into the callback, as the command may be gone when the delay
            // ends. The command is not passed on to View, so the album's way of leaving replaces
            // what View would do with it.
            this->mPool.After(Seconds(Rules().StampAlbumDelayDestroyTime),
                              this->InThisLife([this, middle = pCmd.TargetPos] { Leave(middle); }));
        } else {
            View::ProcessViewCmd(pCmd);
        }
    }

protected:
    const StampAlbumLook& AlbumLook() const {
        // Stamps read the album's look here as well, so both follow the same curves. The cast
        // relies on the StampAlbum entry holding a StampAlbumLook, which its KindView creates;
        // at() throws if there is no entry.
        return static_cast<const StampAlbumLook&>(*this->Cfg().Kinds.at(CellType::StampAlbum));
    }

    // Scaling a view about its own centre would open gaps between the parts, so this also draws it
    // towards the album's middle. A part 2 units to the right of the middle at scale 0.5 gets an
    // offset of 2 * (0.5 - 1) = -1 and is seen 1 unit from it. Just x is used, so the scale has to
    // be uniform.
    void AddTo(SkinPose& pPose, float) override { pPose.Offset += mFromMiddle * (pPose.Scale.x - 1); }

private:
    const StampAlbumConfig& Rules() const { return this->Env().Settings->Cells.StampAlbumCfg; }

    void Leave(const glm::vec3& pMiddle) {
        const StampAlbumLook& look = AlbumLook();
        const glm::vec3 place = this->GetPos();
        // Taken before the motion starts, while the place is still the one on the board.
        mFromMiddle = place - pMiddle;
        this->FlyAboveUi();
        this->Start({.Duration = Seconds(Rules().DestroyAnimTime),
                     .Move = &look.MoveCurve,
                     .Begin = place,
                     .End = place + glm::vec3(0, look.MoveYDistance * this->EliSize(), 0),
                     .Scale = &look.ScaleCurve,
                     .Alpha = &look.SkinAlphaCurve});
    }

    glm::vec3 mFromMiddle = glm::vec3(0);
};

/// A stamp lies in an envelope at first. Without it the next hit lets it fly into an album, where it stays.
class StampView final : public OfAlbum<LeveledView> {
public:
    StampView(EliminatePool& pPool, const EliPool& pKind)
        : OfAlbum(pPool, pKind, "skeletal1"), mShadowSkeleton(Find<Engine::Skeleton>("shadow")) {
        if (Engine::SceneObject* trail = Find("skeletal1/template_effecteli_stapmtrail")) {
            mTrail = trail->Get<ParticleComp>();
            mTrail->Init();
        }
    }

    void OnSpawn() override {
        OfAlbum::OnSpawn();
        if (mSkeleton) {
            mSkeleton->SetSkin("stamp" + std::to_string(Engine::Random::Range(1, 7)));
        }
        if (mTrail) {
            // A stamp from the pool may come back with its trail still running.
            mTrail->Stop();
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::FlyTo) {
            PlaySound(Sound::StampDestroy_01);
            PlayInTurn(mSkeleton, {"collect"});
            // The flight waits until the collect clip has had its time; the command is copied
            // because Fly needs its target and duration then.
            mPool.After(Seconds(Env().Settings->Cells.StampCfg.StampCollectTime),
                        InThisLife([this, cmd = pCmd] { Fly(cmd); }));
        } else {
            OfAlbum::ProcessViewCmd(pCmd);
        }
    }

private:
    void Fly(const ViewCmd& pCmd) {
        const bool turns = Look<StampLook>().IsUseFlyFrameAnim;
        // "1" for a target to the right, "2" for one to the left or straight above or below. From
        // x = 2 to x = 5 the clips are flyrotation1 and, on landing, paste1.
        const std::string side = GetPos().x < pCmd.TargetPos.x ? "1" : "2";
        const std::string clip = turns ? "flyrotation" + side : "fly";
        PlayInTurn(mSkeleton, {clip});
        PlayInTurn(mShadowSkeleton, {clip});
        PlaySound(Sound::StampFly_01);
        mPool.PlayEffect(EliPoolEnum::Stamp1DestroyEffectView, GetPos());
        if (mTrail) {
            mTrail->Play();
        }
        // The paste clips are chosen before take-off, since on arrival the position no longer
        // tells from which side the stamp came.
        Throw(Cfg().GetThrow(CellType::Stamp), GetPos(), pCmd.Vec3Arg, pCmd.TargetPos, pCmd.Duration, 0,
              [this, paste = turns ? std::vector{"paste" + side, std::string("paste_idle")}
                                   : std::vector{std::string("paste_idle")}] { Paste(paste); });
    }

    void Paste(const std::vector<std::string>& pClips) {
        constexpr int AboveAlbum = 10;
        const int album = CellIdOf(CellType::StampAlbum, ColorType::None, 0);
        // Taken from the album's configured layer, so a stamp stays drawn above its album even if
        // that layer is changed in the config.
        SetScreenLayer(Env().Config->GetCell(album).ScreenLayer + AboveAlbum);
        ReturnToBoard();
        PlayInTurn(mSkeleton, pClips);
        PlaySound(Sound::StampCollect_01);
        mPool.PlayEffect(EliPoolEnum::StampPostEffectView, GetPos());
        if (mTrail) {
            constexpr float GlittersFor = 2;
            // The trail goes on for a while after landing. The callback is made only when there is
            // a trail, so it needs no test of its own.
            mPool.After(GlittersFor, InThisLife([this] { mTrail->Stop(); }));
        }
    }

    Engine::Skeleton* const mShadowSkeleton;
    ParticleComp* mTrail = nullptr;
};

/// A place for a stamp.
class StampAlbumView final : public OfAlbum<OutlinedView> {
public:
    StampAlbumView(EliminatePool& pPool, const EliPool& pKind) : OfAlbum(pPool, pKind, "root", Tiles::InGrids) {
        mSkinScale = 1;
        UseSkin(Find("root"));
        for (ParticleComp* sparkle : Go() ? Go()->GetAllInChildren<ParticleComp>(true) : std::vector<ParticleComp*>()) {
            sparkle->Init();
            // This adds to the order the particles already have, so it belongs in the constructor:
            // done at each spawn, it would grow with every reuse.
            sparkle->AddSortingOrder(OwnScreenLayer() + EliminateConst::MinPropFlyingLayer);
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        // The base call schedules the leaving; the sound below uses the same delay, so both begin
        // together.
        OfAlbum::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CellDestroy_StampAlbum) {
            const float delay = Seconds(Env().Settings->Cells.StampAlbumCfg.StampAlbumDelayDestroyTime);
            // An album has several places, and the sound is left to those whose command carries
            // the flag.
            if (pCmd.BoolArg) {
                mPool.After(delay, InThisLife([this] { PlaySound(Sound::StampAlbumDestroy_01); }));
            }
            mPool.After(delay + AlbumLook().DelayPlayEffectTime, InThisLife([this] { Sparkle(); }));
        }
    }

private:
    /// Along its edge.
    void Sparkle() {
        const auto play = [this](const std::string& pName) {
            if (Engine::SceneObject* node = Find(pName)) {
                node->Get<ParticleComp>()->Play();
            }
        };
        play("template_effecteli_stampmid");
        play("template_effecteli_particledissipation");
        const BorderParts<bool> border = mOutline ? mOutline->Border() : BorderParts<bool>();
        // The node names are built from the border family and the index within it. Names that are
        // not found are skipped by play.
        for (size_t family = 0; family < border.size(); ++family) {
            for (size_t i = 0; i < border[family].size(); ++i) {
                if (border[family][i]) {
                    play(std::string("template_effecteli_stamp") + BorderFamilies[family] + std::to_string(i));
                }
            }
        }
    }
};

}  // namespace

const KindView StampKindView = {.Sounds = {.Click = Sound::StampClick, .Hit = Sound::StampHit_01},
                                .Create = Make<StampView>,
                                .Look = Make<StampLook>};
const KindView StampAlbumKindView = {
    .IsCollected = Collected::Unseen, .Create = Make<StampAlbumView>, .Look = Make<StampAlbumLook>};

}  // namespace Tolvar::Eliminate

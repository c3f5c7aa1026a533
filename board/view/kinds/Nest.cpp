/*
 * Shows four birds in a house that loses a layer with each level of hit points, and then sends the
 * birds out. A bird is drawn twice: as a skeleton on its seat and as a FlyingPart that takes over
 * when it is thrown. CellDestroy clears away the house, but the view has to live on for the
 * throws, and OnThrow() therefore prolongs its stay. mLeft counts the seated birds down from the
 * end of mBirds.
 */
#include "board/model/components/Cells.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/FlyingPart.h"
#include "board/view/kinds/IdlingView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct NestLook : KindLook {
    glm::vec2 Bird_HitAnimDelay = {0, 0.2f};  ///< seconds from, to; drawn for each bird
    OVERRIDE_FIELDS_AND(KindLook, Bird_HitAnimDelay)
};

/// Birds in a house of ice, of which every hit leaves less. Then they fly onto the board.
class NestView final : public BigCellViewBase {
public:
    NestView(EliminatePool& pPool, const EliPool& pKind) : BigCellViewBase(pPool, pKind) {
        mSkinScale = 1;
        UseSkin(Find("root"));
        // The prefab must have all four seats and flights, as they are used without a check. The
        // list is filled here once; later callbacks keep references into it, so it must not grow
        // afterwards.
        for (int i = 0; Go() && i < 4; ++i) {
            const std::string name = "birdRoot" + std::to_string(i);
            const auto* seat = Find("root/birdRoot/" + name);
            mBirds.push_back({.Seated = seat->Get<Engine::Skeleton>(),
                              .Place = seat->LocalPosition(),
                              .Size = seat->LocalScale(),
                              .Anims = CellAnims(Cfg(), CellType::Bird),
                              .Flying = std::make_unique<FlyingPart>(*this, *Find("flights/" + name))});
        }
    }

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        mLeft = mBirds.size();
        for (Bird& bird : mBirds) {
            // A reused nest may have been left with empty seats and birds in mid-air, so both
            // halves of each bird are put back.
            bird.Anims.Stop();
            bird.Seated->Owner().SetActive(true);
            bird.Flying->Reset();
        }
    }

    /// Its birds look as they will on the board.
    void OnInitCompleted(const Entity& pEntity) override {
        const int skin = pEntity.Get<BigCellSize>().Value2;
        // Skins outside 1 to 4 fall back to 1, so 0 and 7 both give "skin1".
        const std::string number = std::to_string(skin >= 1 && skin <= 4 ? skin : 1);
        const auto picture = LoadSprite("sprite_elicell_bird" + number);
        for (const Bird& bird : mBirds) {
            bird.Seated->SetSkin("skin" + number);
            Idle(*bird.Seated);
            bird.Flying->SetSprite(picture);
        }
    }

    void SetHp(int pHp) override {
        BigCellViewBase::SetHp(pHp);
        ShowHouse(Scheme().Hp);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        // The base goes first, so that Start({}) can then replace what it has begun for
        // CellDestroy.
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CellDestroy) {
            Start({});  // the house is gone, but the birds still sit there
            ShowHouse(0);
        }
    }

protected:
    void PlayDestroyEffect(int pHp) override {
        struct Break {
            int Effect, Sound;
        };
        static const std::array<Break, 4> sBreaks = {{{EliPoolEnum::Nest1DestroyEffectView, Sound::IglooBroken_01},
                                                      {EliPoolEnum::Nest2DestroyEffectView, Sound::IglooDoorBroken_01},
                                                      {EliPoolEnum::Nest3DestroyEffectView, Sound::IglooDoorSnow_01},
                                                      {EliPoolEnum::Nest4DestroyEffectView, Sound::IglooSnow_01}}};
        // Hit points 4 take the last entry and 1 the first. Anything outside 1 to 4 makes at()
        // throw.
        const Break& look = sBreaks.at(static_cast<size_t>(pHp - 1));
        if (mPool.PlayEffect(look.Effect, GetPos())) {
            PlaySound(look.Sound);
        }
    }

    /// The birds are shaken, too, each in its own time.
    void OnHit() override {
        BigCellViewBase::OnHit();
        const glm::vec2& delay = Look<NestLook>().Bird_HitAnimDelay;
        for (Bird& bird : mBirds) {
            // With the default delays each bird starts somewhere within 0.2 seconds.
            mPool.After(Engine::Random::Range(delay.x, delay.y),
                        InThisLife([&bird] { bird.Anims.Play(ECellAnimType::Hit); }));
        }
    }

    void OnThrow(const ViewCmd& pCmd) override {
        // Throws beyond the number of birds are ignored.
        if (mLeft == 0) {
            return;
        }
        // The last bird goes first: with four left, index 3 is taken and three remain.
        const Bird& bird = mBirds[--mLeft];
        bird.Flying->Throw(Cfg().GetThrow(CellType::Nest), bird.Seated->Owner().Position(), pCmd);
        // The seated bird is hidden when the delay ends, not at once, or the seat would be empty
        // before the flight begins.
        mPool.After(pCmd.Delay, InThisLife([seat = &bird.Seated->Owner()] { seat->SetActive(false); }));
        // Covers the flight and the trail after it, since the flying part is moved by this view's
        // AddTo().
        StayFor(pCmd.Delay + pCmd.Duration + FlyingPart::TrailTime);
    }

    void AddTo(SkinPose&, float pDeltaTime) override {
        for (Bird& bird : mBirds) {
            bird.Flying->OnEngineUpdate(pDeltaTime);
            SkinPose pose;
            bird.Anims.AddTo(pose, pDeltaTime);
            Engine::SceneObject& seat = bird.Seated->Owner();
            // The pose is always worked out from the stored seat, not from the last frame, so that
            // shakes do not add up.
            seat.SetLocalPosition(bird.Place + pose.Offset / EliScale());
            seat.SetLocalAngles({0, 0, pose.Angle});
            seat.SetLocalScale(bird.Size * pose.Scale);
        }
    }

private:
    /// One little thing after another, as birds on the board do.
    void Idle(Engine::Skeleton& pBird) {
        // The birds use the settings of the Bird kind, which must exist and be an IdlingLook.
        const auto& look = static_cast<const IdlingLook&>(*Cfg().Kinds.at(CellType::Bird));
        const size_t next = Engine::Random::Weighted(look.AnimWeight_Idle);
        // A drawn index of 0 plays "idle1". The end of the clip draws the next one, so the chain
        // goes on by itself.
        pBird.Play("idle" + std::to_string(next + 1), {.OnComplete = [this, &pBird] { Idle(pBird); }});
    }

    /// The last rest of it lies before and behind the birds.
    void ShowHouse(int pHp) {
        for (int i = 0; Go() && i <= 4; ++i) {
            // Layer and hit points have the same number: 3 shows "skin3" alone, 1 shows "skin1"
            // and "skin0", and 0 hides them all.
            Find("root/houseRoot/skin" + std::to_string(i))->SetActive(pHp > 0 && (i == pHp || (i == 0 && pHp == 1)));
        }
    }

    struct Bird {
        Engine::Skeleton* Seated;
        glm::vec3 Place, Size;  // of its seat
        CellAnims Anims;
        std::unique_ptr<FlyingPart> Flying;
    };
    std::vector<Bird> mBirds;
    size_t mLeft = 0;  // that still sit there
};

}  // namespace

const KindView NestKindView = {
    .Sounds = {.Click = Sound::IglooClick}, .Create = Make<NestView>, .Look = Make<NestLook>};

}  // namespace Tolvar::Eliminate

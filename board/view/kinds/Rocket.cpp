#include "board/model/components/Cells.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/Settings.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/FlyingPart.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct RocketLook : KindLook {
    FlyBev1Config BigRocket;              ///< out of the box
    FlyBev1Config FlyBevCfg_SmallRocket;  ///< on to what it hits
    OVERRIDE_FIELDS_AND(KindLook, BigRocket, FlyBevCfg_SmallRocket)
};

/// A box with four rockets in colours of the pieces, below a cover. One rises with each hit, bursts, and the small ones
/// out of it fly on. They do so, too, when the box has gone.
class RocketView final : public BigCellViewBase {
public:
    RocketView(EliminatePool& pPool, const EliPool& pKind) : BigCellViewBase(pPool, pKind) {
        mSkinScale = 1;
        UseSkin(Find("root"));
        for (size_t i = 0; Go() && i < mRockets.size(); ++i) {
            const std::string id = std::to_string(i + 1);
            Rocket& rocket = mRockets[i];
            rocket.InBox = Find<Engine::SpriteRenderer>("root/" + id);
            for (const char* part : {"/big", "/small0", "/small1", "/small2"}) {
                rocket.Parts.push_back(std::make_unique<FlyingPart>(*this, *Find("flights/" + id + part)));
                rocket.Parts.back()->PointsForward = true;
            }
        }
    }

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        EachPart([](FlyingPart& pPart) { pPart.Reset(); });
    }

    void OnInitCompleted(const Entity& pEntity) override {
        const std::vector<EntityRef>& parts = pEntity.Get<BigCell>().CellLst;
        for (size_t i = 0; i < std::min(parts.size(), mRockets.size()); ++i) {
            const Entity* part = Env().Context.Find(parts[i]);
            const auto* data = part ? part->TryGet<RocketData>() : nullptr;
            Paint(mRockets[i], data ? data->Color : ColorType::None);
            mRockets[i].IsThere = data && part->Get<Hp>().Value > 0;
        }
        ShowBox();
    }

    void SetHp(int pHp) override {
        BigCellViewBase::SetHp(pHp);
        ShowBox();
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::EliminateBigRocket) {
            OnHit();
            Launch(*pCmd.Rocket);
        }
    }

protected:
    void PlayDestroyEffect(int pHp) override {
        if (pHp <= OpenHp) {
            mPool.PlayEffect(EliPoolEnum::RocketBoxDestroyEffectView, GetPos());
            PlaySound(Sound::RocketBoxDestroy);
        } else if (pHp == OpenHp + 1) {
            mPool.PlayEffect(EliPoolEnum::RocketCoverDestroyEffectView, GetPos());
            PlaySound(Sound::RocketCoverDestroy);
        }
    }

    void AddTo(SkinPose&, float pDeltaTime) override {
        EachPart([=](FlyingPart& pPart) { pPart.OnEngineUpdate(pDeltaTime); });
    }

private:
    static constexpr int OpenHp = 4;

    struct Rocket {
        Engine::SpriteRenderer* InBox = nullptr;
        std::vector<std::unique_ptr<FlyingPart>> Parts;  // the big one, then the small ones
        bool IsThere = false;
    };

    template <class Action>
    void EachPart(Action pAction) {
        for (const Rocket& rocket : mRockets) {
            for (const auto& part : rocket.Parts) {
                pAction(*part);
            }
        }
    }

    static void Paint(const Rocket& pRocket, ColorType pColor) {
        const auto sprite = pColor == ColorType::None
                                ? nullptr
                                : LoadSprite("sprite_elicell_rocket_color" + std::to_string(static_cast<int>(pColor)));
        if (pRocket.InBox) {
            pRocket.InBox->Sprite = sprite;
        }
        for (const auto& part : pRocket.Parts) {
            part->SetSprite(sprite);
        }
    }

    void ShowBox() {
        if (!Go()) {
            return;
        }
        const bool isOpen = Scheme().Hp <= OpenHp;
        Find<Engine::SpriteRenderer>("root/back")->Sprite = LoadSprite(Scheme().SpriteName);
        Find("root/front1")->SetActive(isOpen);
        Find("root/front2")->SetActive(isOpen);
        for (const Rocket& rocket : mRockets) {
            rocket.InBox->Owner().SetActive(isOpen && rocket.IsThere);
        }
    }

    void Launch(const EliminateRocketDatas& pLaunch) {
        Rocket& rocket = mRockets.at(static_cast<size_t>(pLaunch.Id - 1));
        if (!rocket.InBox) {
            return;
        }
        rocket.IsThere = false;
        ShowBox();
        PlaySound(Sound::RocketBigFlyBegin);
        const float rise = static_cast<float>(Env().Settings->Cells.RocketCfg.BigRocketFlyHeight_100) / 100;
        const glm::vec3 begin = rocket.InBox->Owner().Position();
        const glm::vec3 top = begin + glm::vec3(0, rise, 0);
        rocket.Parts[0]->Fly(Look<RocketLook>().BigRocket, begin, (begin + top) / 2.0f, top, pLaunch.FlyStage1Time, 0,
                             [this, &rocket, top, targets = pLaunch.Datas] { Split(rocket, top, targets); });
        float longest = 0;
        for (const EliminateRocketData& target : pLaunch.Datas) {
            longest = std::max(longest, target.FlyStage2Time);
        }
        StayFor(pLaunch.FlyStage1Time + longest + FlyingPart::TrailTime);
    }

    void Split(const Rocket& pRocket, const glm::vec3& pPlace, const std::vector<EliminateRocketData>& pTargets) {
        mPool.PlayEffect(EliPoolEnum::RocketCellSplitBoomEffectView, pPlace);
        for (size_t i = 0; i < std::min(pTargets.size(), pRocket.Parts.size() - 1); ++i) {
            const glm::vec3 end = pTargets[i].TargetPos.ConvertViewVector3();
            pRocket.Parts[i + 1]->Fly(Look<RocketLook>().FlyBevCfg_SmallRocket, pPlace,
                                      pTargets[i].CtrlPos.ConvertViewVector3(), end, pTargets[i].FlyStage2Time, 0,
                                      [this, end] {
                                          mPool.PlayEffect(EliPoolEnum::RocketCellBoomEffectView, end);
                                          PlaySound(Sound::RocketSmallAttack);
                                      });
        }
        PlaySound(Sound::RocketSplit);
        PlaySound(Sound::RocketSmallFly);
    }

    std::array<Rocket, 4> mRockets;
};

}  // namespace

const KindView RocketKindView = {
    .Sounds = {.Click = Sound::RocketClick}, .Create = Make<RocketView>, .Look = Make<RocketLook>};

}  // namespace Tolvar::Eliminate

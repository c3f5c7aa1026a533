/*
 * Shows a cabinet whose hit points decide both the curtain and how many ducks are left. Above
 * OpenHp the curtain is closed; from there down, each lost point hides the next duck in the order
 * that the settings give. SetHp updates this state, while clicks, hits and destroy effects add
 * clips and sounds that depend on it.
 */
#include "board/model/components/Cells.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace Tolvar::Eliminate {
namespace {

constexpr size_t DuckCount = 8;

struct CabinetLook : KindLook {
    std::vector<int> DuckHideOrder;  ///< which duck goes next

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(DuckHideOrder);
        std::array<int, DuckCount> all;
        std::iota(all.begin(), all.end(), 0);
        // Guarantees exactly eight entries from 0 to 7, so SetHp can index DuckHideOrder and
        // mDucks without range checks.
        pFields.Check(std::ranges::is_permutation(DuckHideOrder, all), "needs each duck once in DuckHideOrder");
    }
};

/// Eight ducks behind a curtain. The first hit opens it, and each later one takes a duck.
class CabinetView final : public BigCellViewBase {
public:
    CabinetView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind), mCurtain(Find<Engine::Skeleton>("root/bg/front")) {
        mSkinScale = 1;
        UseSkin(Find("root"));
        for (size_t i = 0; i < DuckCount; ++i) {
            mDucks[i] = Find<Engine::Skeleton>("root/ducks/duck" + std::to_string(i));
        }
    }

    // GPosLst must not be empty, as its first position places the view. A cabinet that starts at
    // OpenHp or below shows the open curtain at once, without the opening clip.
    void OnInitCompleted(const Entity& pEntity) override {
        SetGridPos(pEntity.Get<BigCell>().GPosLst.front());
        ResetScreenLayer();
        PlayInTurn(mCurtain, {IsClosed() ? "idle" : "open_idle"});
        PlayDucks(false);
    }

    void SetHp(int pHp) override {
        // Taken before the base call, because IsClosed reads the hit points that the call updates.
        // Only the step across the limit, such as 9 to 8, plays the opening.
        const bool wasClosed = IsClosed();
        BigCellViewBase::SetHp(pHp);
        if (wasClosed && !IsClosed()) {
            PlayInTurn(mCurtain, {"open", "open_idle"});
        }
        const std::vector<int>& order = Look<CabinetLook>().DuckHideOrder;
        for (size_t i = 0; i < DuckCount; ++i) {
            if (Engine::Skeleton* duck = mDucks[static_cast<size_t>(order[i])]) {
                // At 7 hit points the limit is 8 - 7 = 1, so only the duck at order[0] hides; at 0
                // all are gone. At 9 the limit is -1 and all show, which needs the signed
                // comparison: as size_t, -1 would become huge and hide them all.
                duck->Owner().SetActive(static_cast<int>(i) >= OpenHp - Scheme().Hp);
            }
        }
    }

protected:
    int OwnScreenLayer() const override { return BigCellViewBase::OwnScreenLayer() + GetScreenLayerAdjust(); }

    void OnClick() override {
        BigCellViewBase::OnClick();
        PlaySound(IsClosed() ? Sound::CabinetCloseClick : Sound::CabinetOpenClick);
        if (IsClosed()) {
            PlayInTurn(mCurtain, {"click", "idle"});
        }
        PlayDucks(true);
    }

    void OnHit() override {
        BigCellViewBase::OnHit();
        PlayDucks(true);
    }

    // pHp counts the point being lost: 9 or more concerns the curtain and costs no duck, 8 takes
    // the first duck, and 1 takes the last one together with the cabinet.
    void PlayDestroyEffect(int pHp) override {
        if (pHp > OpenHp) {
            PlaySound(Sound::CabinetDoor);
            return;
        }
        mPool.PlayEffect(
            Engine::Random::Range(0, 2) ? EliPoolEnum::DuckDestroy2EffectView : EliPoolEnum::DuckDestroy1EffectView,
            GetPos());
        PlaySound(Sound::CabinetDrink);
        if (pHp == 1) {
            mPool.PlayEffect(EliPoolEnum::CabinetDestroyEffectView, GetPos());
            PlaySound(Sound::CabinetBox);
        }
    }

private:
    static constexpr int OpenHp = 8;  // all ducks are still there

    bool IsClosed() const { return Scheme().Hp > OpenHp; }

    /// There are four sorts, which move in their own ways.
    void PlayDucks(bool pAreStartled) {
        for (size_t i = 0; i < DuckCount; ++i) {
            // Ducks 0 and 4 share sort 1; duck 5 gives 5 % 4 + 1 = 2 and plays "hit2", then
            // "idle2".
            const std::string type = std::to_string(i % 4 + 1);
            PlayInTurn(mDucks[i], pAreStartled ? std::vector{"hit" + type, "idle" + type} : std::vector{"idle" + type});
        }
    }

    Engine::Skeleton* const mCurtain;
    std::array<Engine::Skeleton*, DuckCount> mDucks;
};

}  // namespace

// Sets no Sounds, as the view plays its own by the state of the curtain.
const KindView CabinetKindView = {.Create = Make<CabinetView>, .Look = Make<CabinetLook>};

}  // namespace Tolvar::Eliminate

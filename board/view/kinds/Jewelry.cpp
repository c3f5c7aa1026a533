#include "board/view/CellViewBase.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

/// Up to two layers of rock hide it. It sparkles on its way to the goal.
class JewelryView final : public CellViewBase {
public:
    JewelryView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mSkeleton(UseSkeleton("skeletal")) {}

    void SetHp(int pHp) override {
        CellViewBase::SetHp(pHp);
        static const std::array<std::vector<std::string>, 4> sClips = {
            {{"lv1_collect"}, {"lv2_hit", "lv1_idle"}, {"lv3_hit", "lv2_idle"}, {"lv3_idle"}}};
        PlayInTurn(mSkeleton, sClips.at(static_cast<size_t>(pHp)));
    }

    /// One that is thrown brings no rock.
    void OnInitCompleted(const Entity&) override {
        PlayInTurn(mSkeleton, {"lv" + std::to_string(Scheme().Hp) + "_idle"});
    }

protected:
    void OnHit() override {
        CellViewBase::OnHit();
        PlaySound(Scheme().Hp == 3 ? Sound::JewelryEli3 : Sound::JewelryEli2);
    }
    /// The gem has splinters, the rock on it none.
    void PlayDestroyEffect(int pHp) override {
        if (pHp == 1) {
            CellViewBase::PlayDestroyEffect(pHp);
        }
    }
    void OnCollectGoalBegin() override {
        SetHp(0);
        PlaySound(Sound::JewelryCollect);
    }

private:
    Engine::Skeleton* const mSkeleton;
};

}  // namespace

const KindView JewelryKindView = {
    .Sounds = {.Click = Sound::JewelryClick, .Break = Sound::JewelryEli1, .Goal = Sound::GoalCollected},
    .Create = Make<JewelryView>};

}  // namespace Tolvar::Eliminate

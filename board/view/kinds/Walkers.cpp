/*
 * Shows birds and bunnies, which share WalkerView for skins, falling and waiting and add their own
 * clips for leaving the board. A skin number, settled in OnInitCompleted, selects both the look of
 * the skeleton and the entry of Idles from which ChooseIdle takes its clips. Each subclass
 * supplies its table of skins and, through SkinOf, the number for a new piece.
 */
#include "board/model/components/Obstacles.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/IdlingView.h"
#include "engine/core/Random.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"

#include <array>

/// Birds and bunnies, on their ways to an exit.
namespace Tolvar::Eliminate {
namespace {

/// What one of a skin does while it waits.
struct Idles {
    std::span<const char* const> Clips;
    size_t Drawn;  ///< so many of them have weights
    // Index in Clips of the one for a calm wait; it must be less than their number.
    size_t Calm;
};

class WalkerView : public IdlingView {
public:
    // Only a view of the table is kept, so the table must outlive the walker; both subclasses pass
    // static ones.
    WalkerView(EliminatePool& pPool, const EliPool& pKind, std::span<const Idles> pSkins)
        : IdlingView(pPool, pKind, "skeletal"), mSkins(pSkins) {}

    /// One that flies to its goal takes the place of the one on the board.
    void OnInitCompleted(const Entity& pEntity) override {
        auto* original = Original<WalkerView>(pEntity);
        // SkinOf is asked only when there is no original: for a bird it may draw at random, and
        // the flying one would then change its look.
        mSkin = original ? original->mSkin : SkinOf(pEntity);
        if (original) {
            original->SetVisible(false);
        }
        // Skins count from 1. ChooseIdle indexes the table with mSkin - 1 unchecked, so a number
        // outside it falls back to the first skin here, before any clip is chosen.
        if (mSkin < 1 || mSkin > static_cast<int>(mSkins.size())) {
            ZelFramework::HLog::Error("{0} has no skin {1}", Kind().Name, mSkin);
            mSkin = 1;
        }
        if (mSkeleton) {
            mSkeleton->SetSkin("skin" + std::to_string(mSkin));
        }
        mLast = 0;
        Idle(true);
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        IdlingView::ProcessViewCmd(pCmd);
        // Loops for as long as the fall lasts; the landing clip then takes over.
        if (pCmd.Cmd == ViewCmdType::CellFallBegin) {
            Loop("down1");
        } else if (pCmd.Cmd == ViewCmdType::CellFallCompleted) {
            Do("down2");
        }
    }

protected:
    virtual int SkinOf(const Entity& pEntity) const = 0;
    void PlayDestroyEffect(int) override {}  // it only leaves
    void OnHit() override {}

    /// Never the same twice, but for the first.
    const char* ChooseIdle(bool pIsCalm) override {
        const Idles& idles = mSkins[static_cast<size_t>(mSkin - 1)];
        size_t next = idles.Calm;
        if (!pIsCalm) {
            const std::span weights = Look<IdlingLook>().AnimWeight_Idle;
            // Cut to Drawn, so that surplus weights in the look cannot pick a clip beyond the
            // weighted ones.
            next = Engine::Random::Weighted(weights.first(std::min(idles.Drawn, weights.size())));
            // A repeat moves on to the next clip, round to the start if need be: a bird with
            // glasses that draws 4 twice gets 5, "idle_glasses", and a bunny that draws 3 twice
            // gets 0. Clip 0 may repeat.
            next = next == mLast && next != 0 ? (next + 1) % idles.Clips.size() : next;
        }
        mLast = next;
        return idles.Clips[next];
    }

private:
    const std::span<const Idles> mSkins;
    int mSkin = 1;
    size_t mLast = 0;
};

class BirdView final : public WalkerView {
public:
    BirdView(EliminatePool& pPool, const EliPool& pKind) : WalkerView(pPool, pKind, Skins) {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        WalkerView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            PlayInTurn(mSkeleton, {"fly_down", "fly"});
        }
    }

protected:
    int SkinOf(const Entity& pEntity) const override {
        // The direction in the cell's parameters serves as the skin; 0 leaves it to chance, from 1
        // to 4.
        const int skin = UnpackageParams(pEntity.Get<CellParams>().Value).Dir;
        return skin == 0 ? Engine::Random::Range(1, 5) : skin;
    }

private:
    static constexpr std::array IdleClips = {"idle1", "idle2", "idle3", "idle4", "idle5", "idle_glasses"};
    // Plain stops before "idle_glasses". Both wait calmly with index 4, "idle5".
    static constexpr Idles Plain = {std::span(IdleClips).first(5), 4, 4}, WithGlasses = {IdleClips, 5, 4};
    // In the order of the skin numbers: 3 and 4 wear glasses.
    static constexpr std::array Skins = {Plain, Plain, WithGlasses, WithGlasses};
};

class BunnyView final : public WalkerView {
public:
    BunnyView(EliminatePool& pPool, const EliPool& pKind) : WalkerView(pPool, pKind, Skins) {}

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        WalkerView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnCellUp) {
            Do("jump1");
        } else if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            Loop("collect_flyidle");
        }
    }

protected:
    // The number comes from the board's data as it is; OnInitCompleted checks its range.
    int SkinOf(const Entity& pEntity) const override { return pEntity.Get<BunnyCellDataComp>().SkinIndex; }
    void OnCollectGoalBegin() override { PlaySound(Sound::BunnyBottom); }
    void OnReadyReach() override {
        if (mSkeleton) {
            mSkeleton->Play("collect_down");
        }
    }

private:
    static constexpr std::array Plain = {"idle1", "idle2", "idle3", "idle4"};
    static constexpr std::array WithGlasses = {"idle1", "idle_glasses", "idle3", "idle4"};
    static constexpr std::array WithCap = {"idle1", "idle2", "idle3", "idle_cap"};
    // Skin 1 is plain, 2 has glasses and 3 a cap, with the special clip at the same index as the
    // plain one it replaces.
    static constexpr std::array Skins = {Idles{Plain, 4, 0}, Idles{WithGlasses, 4, 0}, Idles{WithCap, 4, 0}};
};

}  // namespace

const KindView BirdKindView = {
    .Sounds = {.Click = Sound::CombatGenClick, .Break = Sound::PenguinCollection_01, .Goal = Sound::GoalCollected},
    .Create = Make<BirdView>,
    .Look = Make<IdlingLook>};
const KindView BunnyKindView = {.Sounds = {.Click = Sound::CombatGenClick, .Goal = Sound::GoalCollected},
                                .Create = Make<BunnyView>,
                                .Look = Make<IdlingLook>};

}  // namespace Tolvar::Eliminate

#pragma once

#include "board/view/ViewSettings.h"

#include <memory>
#include <span>

namespace Tolvar::Eliminate {

class CellViewBase;
class EliminatePool;
struct EliPool;

/// Sounds by their numbers, 0 for none.
struct CellSounds {
    int Click = 0;  ///< touched
    int Hit = 0;    ///< has lost hit points
    int Break = 0;
    int Goal = 0;  ///< has arrived there
};

/// What all kinds may say in their settings. A kind with more of them has a struct that adds to it.
struct KindLook {
    virtual ~KindLook() = default;

    // empty where it does as all do
    std::optional<GoalFlight> CollectGoal;
    std::optional<Eliminate::Shake> Click;
    std::optional<Eliminate::Hit> Hit;
    std::optional<ThrowBevConfig> ThrowCellCfg;  ///< of what it throws

    std::vector<CameraShakeItemCfg> Shake;     ///< of the board; one of them
    std::map<std::string, float> EffectTimes;  ///< as in ViewSettings
    virtual void Describe(Engine::Fields& pFields) {
        LIST_FIELDS(CollectGoal, Click, Hit, ThrowCellCfg, Shake, EffectTimes);
    }
};

/// What flies to the goal: a copy, while the cell breaks where it is; or what its own view, that of the whole for what
/// covers several grids, does when it hears CollectGoal, which also counts the goal; or nothing, and nothing is counted
/// then.
enum class Collected { ByCopy, ByView, Unseen };

/// All that is seen and heard of one kind of cells. It stands in this folder in the file of its kind or family:
///
///     struct CrabLook : KindLook { float MoveTime = 0; FIELDS_AND(KindLook, MoveTime) };
///     class CrabView : public CellViewBase { … Look<CrabLook>().MoveTime … };
///     const KindView CrabKindView = {
///         .Sounds = {.Click = Sound::CombatGenClick}, .Create = Make<CrabView>, .Look = Make<CrabLook>};
struct KindView {
    CellSounds Sounds = {};
    Collected IsCollected = Collected::ByCopy;
    /// Null for one that shows a picture for each number of hit points. Some kinds have several pools; pKind says
    /// which.
    std::unique_ptr<CellViewBase> (*Create)(EliminatePool& pPool, const EliPool& pKind) = nullptr;
    /// Makes what assets/GameData/Config/kinds/TYPE.json fills; null without such a file.
    std::unique_ptr<KindLook> (*Look)() = nullptr;

    /// What is seen of any kind; one without a KindView is silent and plain.
    static const KindView& Of(CellType pType);
    /// The kinds that have one.
    static std::span<const CellType> All();
};

// The usual functions for Create and Look.
template <class View>
std::unique_ptr<CellViewBase> Make(EliminatePool& pPool, const EliPool& pKind) {
    return std::make_unique<View>(pPool, pKind);
}
template <class Look>
std::unique_ptr<KindLook> Make() {
    return std::make_unique<Look>();
}

#define KIND(TYPE) extern const KindView TYPE##KindView;
#include "board/view/kinds/KindView.def"
#undef KIND

}  // namespace Tolvar::Eliminate

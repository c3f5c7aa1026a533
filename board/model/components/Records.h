#pragma once

#include "board/model/EntityRef.h"
#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

#include <glm/vec3.hpp>

#include <vector>

namespace Tolvar::Eliminate {

/// One hit on the board, from its cause to the rules of what is hit.
struct EliData {
    EliminateReason Reason = EliminateReason::None;
    ColorType Color = ColorType::None;
    Eliminate::EliType EliType = Eliminate::EliType::ColorMatch;
    EntityRef SrcEntity;  ///< what hits: the matched or triggered cell, the fly, the rainbow
    int EliIndex = 0;     ///< the wave it belongs to; a big cell takes one hit of each
    bool IsColorFul = false;
    EntityRef ParentEntity;  ///< whose hit made the source spread this one
};

/// A hit that waits.
struct DelayedEliData {
    int TargetFrame = 0;
    int CurFrame = 0;
    EliData Data;
};

/// One match found on the board.
struct MatchResult {
    Eliminate::MatchType MatchType = Eliminate::MatchType::None;  ///< the special piece that it makes
    ColorType Color = ColorType::None;
    GridPosition CombinePoint;  ///< where the pieces meet and the special piece is placed
    std::vector<GridPosition> MatchedPoints;
    bool IsAfterSwap = false;
    bool IsHorizontal = false;
    int r_up = 0, r_down = 0, c_right = 0, c_left = 0;  ///< reach from the combine point
    bool IsColorFul = false;                            ///< a piece of any colour takes part

    std::string ToString() const;
};

/// One move that a hint can show. The weightiest comes first in order.
struct HintData {
    GridPosition CurPos;
    GridPosition Dir;
    Eliminate::HintType HintType = Eliminate::HintType::Trigger_Row;
    std::vector<GridPosition> Points;  ///< all that takes part

    bool IsTriggerProp() const { return HintType <= HintType::Trigger_Rainbow; }
    bool IsSynthetiseNormal() const { return HintType == HintType::Synthetise_Normal; }
    bool IsSynthetiseSingleProp() const { return IsIn(HintType::Synthetise_Row, HintType::Synthetise_Rainbow); }
    bool IsTriggerProp2() const { return IsIn(HintType::Trigger_Line2, HintType::Trigger_RainbowBomb); }
    bool IsSwapProp() const { return IsIn(HintType::Swap_Row, HintType::Swap_Rainbow); }

    /// What such a move does for the player.
    static int CalculateHintWeight(Eliminate::HintType pType);
    bool operator<(const HintData& pOther) const {
        return CalculateHintWeight(HintType) > CalculateHintWeight(pOther.HintType);
    }
    std::string ToString() const;

private:
    bool IsIn(Eliminate::HintType pFirst, Eliminate::HintType pLast) const {
        return HintType >= pFirst && HintType <= pLast;
    }
};

/// A bomb's blast on its way over a grid, for the eye only.
struct BombWaveLogicData {
    int TargetFrame = 0;
    int CurFrame = 0;
    SkillName Skill = SkillName::Bomb;
    glm::vec3 SrcPos = glm::vec3(0);
};

/// What a skill's rules are told besides where it acts.
struct SkillArgs {
    GridPosition Pos = GridPosition::None;
    SwapDirection SwapDir = SwapDirection::None;
    ColorType Color = ColorType::None;
    CellType Prop = CellType::None;
    int Tag = 0;
    bool IsSuper = false;
};

/// The view of an entity. Copies of the entity have none.
template <class T>
class ViewLink {
public:
    ViewLink(T* pView = nullptr) : mView(pView) {}
    ViewLink(const ViewLink&) {}
    ViewLink(ViewLink&& pOther) noexcept : mView(pOther.mView) {}
    ViewLink& operator=(const ViewLink&) {
        mView = nullptr;
        return *this;
    }
    ViewLink& operator=(ViewLink&& pOther) noexcept {
        mView = pOther.mView;
        return *this;
    }

    operator T*() const { return mView; }
    T* operator->() const { return mView; }

private:
    T* mView = nullptr;
};

}  // namespace Tolvar::Eliminate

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
    EntityRef SrcEntity;     ///< what hits: the matched or triggered cell, the fly, the rainbow
    int EliIndex = 0;        ///< the wave it belongs to; a big cell takes one hit of each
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
    bool IsColorFul = false;  ///< a piece of any colour takes part
};

/// One move that a hint can show.
struct HintData {
    GridPosition CurPos;
    GridPosition Dir;
    Eliminate::HintType HintType = Eliminate::HintType::Trigger_Row;
    std::vector<GridPosition> Points;  ///< all that takes part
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
    int SwapDir = 0;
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

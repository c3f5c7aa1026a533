#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

struct SkillSequence_NonDir;
struct SkillSequence;

/// What a skill reaches around a place, and when: the grids that it hits, and those that the splash around them hits.
/// Each grid is there once.
struct SkillArea {
    struct Hit {
        Entity* Grid;
        int Tick;
        Entity* Source = nullptr;  ///< of a splash: the piece that it comes from, if there is one
    };
    std::vector<Hit> Hits;
    std::vector<Hit> Splash;
    int LastTick = 0;

    SkillArea(EcsEnv& pEnv, const SkillSequence& pSequence, GridPosition pCenter);

private:
    int TickOf(int pRow, int pColumn) const;
    void Add(GridPosition pPosition, int pTick);
    void AddSplash(GridPosition pPosition, int pTick, Entity* pSource);
    void SplashAround(GridPosition pPosition, int pTick);
    bool CheckIsValidPropRoundPoint(GridPosition pPosition) const;

    void AddCenter();
    void FillLine(GridPosition pCenter, GridPosition pFirstSide);
    void FillRectangle();
    void FillCircle();
    void FillRing(int pRing, bool pWithCorners, bool pIsCircle);
    void SplashRing(int pRing, bool pIsCircle);

    EcsEnv& mEnv;
    const SkillSequence& mSequence;
    const SkillSequence_NonDir& mShape;
    GridPosition mCenter;
};

}  // namespace Tolvar::Eliminate

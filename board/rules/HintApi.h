#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Records.h"
#include "board/rules/MatchUtil.h"

#include <optional>

namespace Tolvar::Eliminate {

/// Knows the moves that the board offers: it shows them to a player who waits, and rearranges a board that has none.
class HintApi {
public:
    explicit HintApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    struct {
        std::vector<HintData> Shown;  ///< in turn
        size_t Current = 0;
    } State;

    // ---- Moves

    struct Search {
        bool SingleProps = false;  ///< special pieces too when matches were found
        bool TwoProps = false;     ///< and two of them together
        bool All = false;          ///< and each with a plain neighbour
        bool IsAIUse = false;      ///< a lone rainbow counts as a move
    };
    std::vector<HintData> TryFindHints(const Search& pSearch);
    static bool IsSpecialHint(HintType pType) {
        return pType == HintType::Synthetise_Rainbow || pType == HintType::Synthetise_Bomb;
    }

    // ---- Showing them

    /// Chooses what to show, the best first. False when there is nothing.
    bool SelectHints(const std::vector<HintData>& pHints);
    /// Goes on to the next one.
    void SelectNextHint();
    void PlayHintAnim();
    void HintCancel();
    void EnableHint(bool pEnable);
    void StartDelayHint();

    // ---- Boards without a move

    /// The board gets a move before the level starts, unseen.
    void AdjustBoardOnLevelBefore();
    struct Arrangement {
        std::vector<EntityRef> Cells;
        std::vector<EntityRef> Grids;  ///< where each goes
    };
    /// An arrangement that offers a move. After pTryCount tries it may also contain matches.
    std::optional<Arrangement> TryGetShuffleDatas(int pTryCount);
    void ShuffleBoard(const Arrangement& pArrangement, bool pHasAnim, int pDelayTime = 0);

private:
    /// Null without a level.
    Entity* RestartDelay();
    ColorGrid GetColorMap();
    template <class Visit>
    void EachSwap(ColorGrid& pColors, Visit&& pVisit);
    bool CheckHasHints_WithoutProps(ColorGrid& pColors);
    bool CheckIsLoneRainbowAMove(const std::vector<HintData>& pHints, bool pIsAIUse);
    int GetNormalMatchScore(const HintData& pHint);
    void ArmNextHint(int pIndex);
    std::vector<GridPosition> PlacesOf(const HintData& pHint) const;

    EcsEnv& mEnv;
    ZelFramework::Utility::HRandom mOrder;  // for the eye only
};

}  // namespace Tolvar::Eliminate

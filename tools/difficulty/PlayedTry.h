#pragma once

#include "difficulty/DDASystems.h"
#include "tools/ShippedLevels.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// A casual player's try at a level, alone on its thread.
struct PlayedTry {
    struct Setup {
        const Eliminate::LevelData& Level;
        int Seed = 1;
        const DDAConfig& Config;
        DDALevel Facts = {};
        int DDAIndex = 0;
        std::string Assets = "assets/";        ///< where GameData lies
        std::optional<Vector4Int> Ratio = {};  ///< for the whole try
        int WinStreak = 0;                     ///< its stage
    };
    explicit PlayedTry(const Setup& pSetup);

    bool IsWon = false;
    int Moves = 0, Ticks = 0;
    int Pieces = 0;                ///< special ones that were left over
    std::map<int, int> Collected;  ///< cells that activities count, by their ids
    int RacePoints = 0;            ///< without those of the moves that are left
    Emotion::LevelPlayData Data;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment

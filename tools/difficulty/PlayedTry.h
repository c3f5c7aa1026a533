#pragma once

#include "difficulty/DDASystems.h"
#include "tests/board/ShippedLevels.h"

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
    };
    explicit PlayedTry(const Setup& pSetup);

    bool IsWon = false;
    Emotion::LevelPlayData Data;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
